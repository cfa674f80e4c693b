; The largest of some figures, 0 without any.
(deffunction largest ($?figures)
  (bind ?largest 0)
  (progn$ (?figure ?figures)
    (if (and (numberp ?figure) (> ?figure ?largest)) then (bind ?largest ?figure)))
  ?largest)

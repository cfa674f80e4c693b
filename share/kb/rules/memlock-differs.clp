; A limit may follow the memory's size, which isn't the same to the page on two machines. So those
; within a hundredth of the next smaller one are alike, and are shown as "about" the smallest.
(defrule memlock-differs
  "Programs can't lock the same amount of memory on all nodes of a role."
  =>
  (bind ?limits (new-list))
  (do-for-all-instances ((?node FESKER_CONFIG)) (eq ?node:error "")
    (append-to ?limits ?node:memlock))
  (bind ?limits (sort > (take-list ?limits)))
  (while (> (length$ ?limits) 0)
    (bind ?least (nth$ 1 ?limits))
    (bind ?most ?least)
    (while (and (> (length$ ?limits) 0) (<= (- (nth$ 1 ?limits) ?most) (/ (abs ?most) 100)))
      (bind ?most (nth$ 1 ?limits))
      (bind ?limits (rest$ ?limits)))
    (bind ?text (if (= ?least -1) then unlimited
                 else (str-cat (if (< ?least ?most) then "about " else "") ?least " kB")))
    (do-for-all-instances ((?node FESKER_CONFIG))
      (and (eq ?node:error "") (<= ?least ?node:memlock ?most))
      (take-in ?node (create$ "the limit") (create$ ?text))))
  (compare-contents (id "memlock-differs")))

(defrule memlock-differs
  "Programs can't lock the same amount of memory on all nodes of a role."
  =>
  (do-for-all-instances ((?node FESKER_CONFIG)) (eq ?node:error "")
    (bind ?limit (if (= ?node:memlock -1) then unlimited else (str-cat ?node:memlock " kB")))
    (take-in ?node (create$ "the limit") (create$ ?limit)))
  (compare-contents (id "memlock-differs")))

; For generated rules: whether any, all or none of a slot's values compare so with a value.
; Only numbers are greater or smaller; everything else is compared as text.
;
;   (slot-holds any < 20 (send ?o get-flops))
(deffunction slot-holds (?how ?op ?value $?v)
  (bind ?n 0)
  (progn$ (?x ?v)
    (if (and (numberp ?x) (numberp ?value))
      then (if (funcall (switch ?op (case eq then =) (case neq then <>) (default ?op)) ?x ?value) then (bind ?n (+ ?n 1)))
      else (if (and (member$ ?op (create$ eq neq)) (funcall ?op (str-cat ?x) (str-cat ?value))) then (bind ?n (+ ?n 1)))))
  (switch ?how (case all then (= ?n (length$ ?v))) (case none then (= ?n 0)) (default (> ?n 0))))

; For generated rules: whether any, all or none of a slot's values compare so with a value.
; Only numbers are greater or smaller, also those that a text holds; everything else is compared as
; text.
;
;   (slot-holds any < 20 (send ?o get-flops))
(deffunction slot-holds (?how ?op ?value $?v)
  (bind ?n 0)
  (bind ?is-text (member$ ?op (create$ eq neq)))
  (progn$ (?x ?v)
    (bind ?y (if (or ?is-text (numberp ?x) (str-index " " ?x)) then ?x else (string-to-field ?x)))
    (if (and (numberp ?y) (numberp ?value))
      then (if (funcall (switch ?op (case eq then =) (case neq then <>) (default ?op)) ?y ?value) then (bind ?n (+ ?n 1)))
      else (if (and ?is-text (funcall ?op (str-cat ?y) (str-cat ?value))) then (bind ?n (+ ?n 1)))))
  (switch ?how (case all then (= ?n (length$ ?v))) (case none then (= ?n 0)) (default (> ?n 0))))

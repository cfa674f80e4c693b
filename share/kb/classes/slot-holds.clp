; For generated rules: whether any, all or none of a slot's values compare so with a value.
; Only numbers are greater or smaller. Of equal ones a text tells: where the slot holds a number too,
; they are compared as numbers, else 1.20 isn't 1.2.
;
;   (slot-holds any < 20 (send ?o get-flops))
(deffunction slot-holds (?how ?op ?value $?v)
  (bind ?n 0)
  (progn$ (?x ?v)
    (bind ?y (if (and (numberp ?x) (lexemep ?value)) then (string-to-field ?value) else ?value))
    (if (and (numberp ?x) (numberp ?y))
      then (if (funcall (switch ?op (case eq then =) (case neq then <>) (default ?op)) ?x ?y) then (bind ?n (+ ?n 1)))
      else (if (and (member$ ?op (create$ eq neq)) (funcall ?op (str-cat ?x) (str-cat ?value))) then (bind ?n (+ ?n 1)))))
  (switch ?how (case all then (= ?n (length$ ?v))) (case none then (= ?n 0)) (default (> ?n 0))))

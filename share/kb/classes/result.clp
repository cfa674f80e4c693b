; What rules find. A rule that sees something wrong makes a SIGN; the rules in
; rules/diagnosis.clp match signs by their id and make a DIAGNOSIS of their cause.
;
;     (make-instance of SIGN
;       (id "memlock-too-small")
;       (severity 50) (node_id ?node) (row-id ?row) (row-db ?db)
;       (message-args ?found ?wanted) (remedy-id "raise-memlock"))
;
; The id names the message in the catalogue, which puts the arguments into its text. Behind those of
; a remedy it finds the database's file and the first row-id, for "gorvdb -D FILE --rowid ROW".
; Severity: 0 informational, 25 warning, 75 critical. Without a node it concerns all.
(defclass RESULT
  (is-a USER)
  (slot id)
  (slot severity (default 25))
  (slot confidence (default 100))
  (multislot node_id)
  (multislot row-id)
  (multislot row-db)
  (multislot message-args)
  (slot short-message-id (default ""))
  (multislot short-message-args)
  (slot remedy-id (default ""))
  (multislot remedy-args))

(defclass SIGN (is-a RESULT))

(defclass DIAGNOSIS (is-a RESULT))

; Names a finding where no slot does, so that it can be read from the file as well.
(deffunction id (?id) ?id)

; Makes a diagnosis of the node, unless several signs have led to it already.
(deffunction diagnose (?node ?id)
  (if (not (any-instancep ((?diagnosis DIAGNOSIS))
             (and (eq ?diagnosis:id ?id) (member$ ?node ?diagnosis:node_id))))
    then
      (make-instance of DIAGNOSIS
        (id ?id) (severity 75) (node_id ?node) (remedy-id (str-cat ?id "-remedy")))))

; Makes a SIGN of a fact that isn't what the site expects. The pieces together are the argument
; of the text ID; there is an ID-remedy too.
(deffunction unexpected (?id ?fact $?pieces)
  (make-instance of SIGN
    (id ?id)
    (severity 50)
    (node_id (send ?fact get-node_id))
    (row-id (send ?fact get-row-id)) (row-db (send ?fact get-row-db))
    (message-args (str-cat (expand$ ?pieces)))
    (remedy-id (str-cat ?id "-remedy"))))

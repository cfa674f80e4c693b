(defrule fabric-bandwidth-low
  "Two nodes exchange data more slowly than their adapters can."
  (object (is-a PAIR) (node_id $?node) (row-id $?row) (row-db $?db)
          (bandwidth ?found&:(numberp ?found))
          (expected-bandwidth ?expected&:(numberp ?expected)&:(< ?found ?expected)))
  =>
  (make-instance of SIGN
    (id "fabric-bandwidth-low")
    (severity 50)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args (round ?found) (round ?expected))
    (short-message-id "fabric-bandwidth-low-short")
    (remedy-id "fabric-slow-remedy")))

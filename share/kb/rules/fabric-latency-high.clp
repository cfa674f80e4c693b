(defrule fabric-latency-high
  "Messages between two nodes take longer than with their adapters they should."
  (object (is-a PAIR) (node_id $?node) (row-id $?row) (row-db $?db)
          (latency ?found&:(numberp ?found))
          (expected-latency ?expected&:(numberp ?expected)&:(> ?found ?expected)))
  =>
  (make-instance of SIGN
    (id "fabric-latency-high")
    (severity 50)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args ?found ?expected)
    (short-message-id "fabric-latency-high-short")
    (remedy-id "fabric-slow-remedy")))

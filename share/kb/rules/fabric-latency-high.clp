(defrule fabric-latency-high
  "Messages between two nodes take longer than with their adapters they should."
  =>
  (progn$ (?run (best-runs get-latency <))
    (bind ?found (send ?run get-latency))
    (bind ?expected (send ?run get-expected-latency))
    (if (and (numberp ?expected) (> ?found ?expected))
      then
        (make-instance of SIGN
          (id "fabric-latency-high")
          (severity 50)
          (node_id (send ?run get-node_id))
          (row-id (send ?run get-row-id)) (row-db (send ?run get-row-db))
          (message-args ?found ?expected)
          (short-message-id "fabric-latency-high-short")
          (remedy-id "fabric-slow-remedy")))))

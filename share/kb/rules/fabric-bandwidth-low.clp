(defrule fabric-bandwidth-low
  "Two nodes exchange data more slowly than their adapters can."
  =>
  (progn$ (?run (best-runs get-bandwidth >))
    (bind ?found (send ?run get-bandwidth))
    (bind ?expected (send ?run get-expected-bandwidth))
    (if (and (numberp ?expected) (< ?found ?expected))
      then
        (make-instance of SIGN
          (id "fabric-bandwidth-low")
          (severity 50)
          (node_id (send ?run get-node_id))
          (row-id (send ?run get-row-id)) (row-db (send ?run get-row-db))
          (message-args (round ?found) (round ?expected))
          (short-message-id "fabric-bandwidth-low-short")
          (remedy-id "fabric-slow-remedy")))))

; A run across nodes also leaves a fact that lists them, beside that of each node.
(defrule benchmark-without-result
  "A benchmark has run without a result."
  (object (is-a MATMUL|YARREL|CORVLE) (name ?run)
          (node_id $?node) (row-id $?row) (row-db $?db) (stderr ?error))
  (test (or (neq (class ?run) THESSEL) (= (length$ (send ?run get-nodes)) 0)))
  (test (<= (send ?run get-result) 0))
  =>
  (bind ?benchmark (lowcase (class ?run)))
  (make-instance of SIGN
    (id "benchmark-without-result")
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args ?benchmark ?error)
    (short-message-id "benchmark-without-result-short") (short-message-args ?benchmark)
    (remedy-id "benchmark-without-result-remedy")))

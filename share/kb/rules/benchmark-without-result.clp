(defrule benchmark-without-result
  "A benchmark has run without a result."
  (object (is-a FAILED_RUN) (provider ?benchmark&:(is-benchmark ?benchmark)&~:(is-mpi-benchmark ?benchmark))
          (node_id $?node) (row-id $?row) (row-db $?db) (reason ?reason&~""))
  =>
  (make-instance of SIGN
    (id "benchmark-without-result")
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args ?benchmark ?reason)
    (remedy-id "benchmark-without-result-remedy")))

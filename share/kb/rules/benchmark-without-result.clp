; A run across nodes also leaves a fact that lists them, beside that of each node.
(defrule benchmark-without-result
  "A benchmark has run without a result."
  (object (is-a MATMUL|YARREL|CORVLE) (name ?run)
          (node_id $?node) (row-id $?row) (row-db $?db) (stderr ?error))
  (test (or (neq (class ?run) THESSEL) (= (length$ (send ?run get-nodes)) 0)))
  (test (<= (send ?run get-result) 0))
  =>
  (bind ?benchmark (lowcase (class ?run)))
  (bind ?is-missing (or (is-among ?run without-program ?benchmark)
                        (and (eq ?benchmark corvle) ; its errors stand in its output
                             (str-index ": command not found" (send ?run get-stdout)))))
  (make-instance of SIGN
    (id "benchmark-without-result")
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args ?benchmark (if ?is-missing then "Its program is missing." else ?error))
    (short-message-id "benchmark-without-result-short")
    (short-message-args ?benchmark (if ?is-missing then ": its program is missing" else ""))
    (remedy-id "benchmark-without-result-remedy")))

(defrule benchmark-without-result
  "A benchmark has run without a result."
  (object (is-a MATMUL|YARREL|CORVLE) (name ?run)
          (node_id $?node) (row-id $?row) (row-db $?db) (stderr ?error))
  (test (is-without-result ?run))
  =>
  (bind ?benchmark (lowcase (class ?run)))
  (bind ?is-missing (is-without-program ?run ?benchmark))
  (if (not (leave-changed-run ?run ?benchmark))
    then
      (make-instance of SIGN
        (id "benchmark-without-result")
        (node_id ?node) (row-id ?row) (row-db ?db)
        (message-args ?benchmark (if ?is-missing then "Its program is missing." else ?error))
        (short-message-id "benchmark-without-result-short")
        (short-message-args ?benchmark (if ?is-missing then ": its program is missing" else ""))
        (remedy-id "benchmark-without-result-remedy"))))

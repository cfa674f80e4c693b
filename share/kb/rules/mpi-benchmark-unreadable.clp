; A barrier sends no messages of any size, and only tables by size are read: its provider prints
; nothing unless it has figures.
(defrule mpi-benchmark-unreadable
  "An MPI benchmark has ended well, but printed no figures."
  (object (is-a BENCH) (node_id $?node) (row-id $?row) (row-db $?db) (provider ?benchmark)
          (stderr "") (result PASS) (values) (bandwidth) (latency))
  =>
  (if (not (and (str-index "BARRIER" ?benchmark)
                (any-instancep ((?host NODE)) (and (member$ (lowcase ?benchmark) ?host:providers)
                                                   (share-a-member ?host:node_id ?node)))))
    then
      (make-instance of SIGN
        (id "mpi-benchmark-unreadable")
        (severity 50)
        (node_id ?node) (row-id ?row) (row-db ?db)
        (message-args (lowcase ?benchmark))
        (remedy-id "mpi-benchmark-unreadable-remedy"))))

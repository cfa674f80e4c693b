(defrule file-system-client
  "The client of the parallel file system isn't loaded."
  (object (is-a TAVISH) (node_id $?node) (row-id $?row) (row-db $?db)
          (kernel_modules_loaded error))
  =>
  (make-instance of SIGN
    (id "file-system-client")
    (severity 75)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (remedy-id "file-system-client-remedy")))

(defrule file-system-unmounted
  "The parallel file system isn't mounted."
  (object (is-a TAVISH_MOUNT_POINT) (node_id ?node) (row-id $?row) (row-db $?db)
          (mount_point ?place) (mounted FALSE))
  (object (is-a TAVISH) (node_id ?node) (kernel_modules_loaded ok))
  =>
  (make-instance of SIGN
    (id "file-system-unmounted")
    (severity 75)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args ?place)
    (remedy-id "file-system-unmounted-remedy") (remedy-args ?place)))

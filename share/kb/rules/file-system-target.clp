(defrule file-system-target
  "A node can't reach a server target of the parallel file system."
  (object (is-a TAVISH_TARGET) (node_id ?node) (row-id $?row) (row-db $?db)
          (target ?target) (active FALSE))
  (object (is-a TAVISH) (node_id ?node) (kernel_modules_loaded ok))
  =>
  (if (not (is-unmounted ?node ?target))
    then
      (make-instance of SIGN
        (id "file-system-target")
        (severity 75)
        (node_id ?node) (row-id ?row) (row-db ?db)
        (message-args ?target)
        (remedy-id "file-system-target-remedy"))))

; A place that fewer nodes have mounted than not is one of their own, for a node that has another one.
(defrule file-system-unmounted
  "The parallel file system isn't mounted."
  (object (is-a TAVISH_MOUNT_POINT) (node_id ?node) (row-id $?row) (row-db $?db)
          (mount_point ?place) (fs_name ?system) (mounted FALSE))
  (object (is-a TAVISH) (node_id ?node) (kernel_modules_loaded ok))
  =>
  (bind ?votes 0)
  (do-for-all-instances ((?other TAVISH_MOUNT_POINT))
    (and (eq ?other:mount_point ?place) (eq ?other:fs_name ?system))
    (bind ?votes (+ ?votes (if (eq ?other:mounted TRUE) then 1 else -1))))
  (if (or (>= ?votes 0)
          (not (any-instancep ((?own TAVISH_MOUNT_POINT))
                 (and (eq ?own:mounted TRUE) (member$ ?node ?own:node_id)))))
    then
      (make-instance of SIGN
        (id "file-system-unmounted")
        (severity 75)
        (node_id ?node) (row-id ?row) (row-db ?db)
        (message-args ?place)
        (remedy-id "file-system-unmounted-remedy") (remedy-args ?place))))

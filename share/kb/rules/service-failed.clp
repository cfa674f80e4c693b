(defrule service-failed
  "A service has failed."
  (object (is-a SYSCTL_STATUS) (node_id $?node) (row-id $?row) (row-db $?db)
          (service-names $?names) (health $?states) (descriptions $?descriptions))
  =>
  (progn$ (?state ?states)
    (if (eq ?state failed)
      then
        (bind ?name (nth$ ?state-index ?names))
        ; A session can't be started again.
        (if (str-index ".scope " (str-cat ?name " "))
          then (bind ?remedy-id "scope-failed-remedy")
          else (bind ?remedy-id "service-failed-remedy"))
        (make-instance of SIGN
          (id "service-failed")
          (severity 50)
          (node_id ?node) (row-id ?row) (row-db ?db)
          (message-args ?name (nth$ ?state-index ?descriptions) (kind-of-unit ?name))
          (short-message-id "service-failed-short") (short-message-args ?name (kind-of-unit ?name))
          (remedy-id ?remedy-id) (remedy-args ?name)))))

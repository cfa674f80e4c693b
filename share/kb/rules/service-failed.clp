(defrule service-failed
  "A service or another unit has failed, ends again and again, hangs or can't be read."
  (object (is-a SYSCTL_STATUS) (node_id $?node) (row-id $?row) (row-db $?db)
          (service-names $?names) (health $?states) (descriptions $?descriptions))
  =>
  (progn$ (?state ?states)
    (if (neq ?state ok)
      then
        (bind ?name (nth$ ?state-index ?names))
        (bind ?kind (kind-of-unit ?name))
        (switch ?state
          (case restarting then (bind ?id (id "service-restarts")))
          (case hanging then (bind ?id (id "service-hangs")))
          (case unreadable then (bind ?id (id "service-unreadable")))
          (default (bind ?id (id "service-failed"))))
        (bind ?remedy-id (str-cat ?id "-remedy"))
        ; A session can't be started again, and what is mounted stands in a table.
        (if (and (eq ?state failed) (eq ?kind scope)) then (bind ?remedy-id "scope-failed-remedy"))
        (if (member$ ?kind (create$ mount swap))
          then
            (switch ?state
              (case failed then (bind ?remedy-id "mount-failed-remedy"))
              (case hanging then (bind ?remedy-id "mount-hangs-remedy"))))
        (make-instance of SIGN
          (id ?id)
          (severity 50)
          (node_id ?node) (row-id ?row) (row-db ?db)
          (message-args ?name (nth$ ?state-index ?descriptions) ?kind)
          (short-message-id (str-cat ?id "-short")) (short-message-args ?name ?kind)
          (remedy-id ?remedy-id) (remedy-args ?name)))))

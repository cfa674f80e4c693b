(defrule memory-module-event
  "A persistent-memory module asks for attention."
  (object (is-a DALLOW_EVENTS) (node_id $?node) (row-id $?row) (row-db $?db)
          (dimm-identifier $?modules) (action-required $?required) (event-message $?messages))
  =>
  (progn$ (?needed ?required)
    (if (neq ?needed 0)
      then
        (bind ?module (nth$ ?needed-index ?modules))
        (make-instance of SIGN
          (id "memory-module-event")
          (severity 75)
          (node_id ?node) (row-id ?row) (row-db ?db)
          (message-args ?module (nth$ ?needed-index ?messages))
          (short-message-id "memory-module-event-short")
          (remedy-id "memory-module-event-remedy")))))

(defrule shell-broken
  "A shell is there, but doesn't run."
  (object (is-a SHELLS-TOOL-SET) (node_id $?node) (row-id $?row) (row-db $?db)
          (broken $? ?shell $?))
  =>
  (make-instance of SIGN
    (id "shell-broken")
    (severity 50)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args ?shell)
    (remedy-id "shell-broken-remedy") (remedy-args ?shell)))

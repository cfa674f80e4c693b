; Fabric adapters need memory that stays where it is. 64 MB is what their drivers ask for.
(defrule memlock-too-small
  "Programs can't lock the memory that a fabric adapter needs."
  (object (is-a FESKER_CONFIG) (node_id ?node) (row-id $?row) (row-db $?db) (error "")
          (memlock ?limit&:(<= 0 ?limit 65535)))
  (exists (object (is-a FABRIC_DEVICE) (node_id ?node)))
  =>
  (make-instance of SIGN
    (id "memlock-too-small")
    (severity 75)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args ?limit 65536)
    (short-message-id "memlock-too-small-short") (short-message-args ?limit)
    (remedy-id "memlock-too-small-remedy")))

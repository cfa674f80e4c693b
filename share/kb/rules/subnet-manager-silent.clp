(defrule subnet-manager-silent
  "A node gets no answer from the fabric's subnet manager."
  (object (is-a VESSICK_INFO) (node_id ?node) (row-id $?row) (row-db $?db)
          (class_version ?version&:(<= ?version 0)) (toolnames $? vessick $?))
  (exists (object (is-a TARN_PCI_DEVICE) (node_id ?node)))
  =>
  (make-instance of SIGN
    (id "subnet-manager-silent")
    (severity 50)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (remedy-id "subnet-manager-silent-remedy")))

(defrule adapter-without-driver
  "The kernel module of a fabric adapter is missing."
  (object (is-a FABRIC_DEVICE) (node_id $?node) (row-id $?row) (row-db $?db)
          (device ?device) (slot ?slot) (driver ?driver&:(eq (str-cat ?driver) "unknown")))
  =>
  (make-instance of SIGN
    (id "adapter-without-driver")
    (severity 75)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args ?device ?slot)
    (short-message-id "adapter-without-driver-short") (short-message-args ?device)
    (remedy-id "adapter-without-driver-remedy") (remedy-args ?slot)))

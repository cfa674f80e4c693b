; Only where the peak of the processor is known: see classes/processor.clp.
(defrule processor-slow
  "A node multiplies matrices more slowly than its processors can."
  (object (is-a HARLEN|MOSSEL) (node_id $?node) (row-id $?row) (row-db $?db)
          (peak-fraction ?fraction) (peak ?peak&:(> ?peak 0))
          (flops ?flops&:(> ?flops 0)&:(< ?flops (* ?peak ?fraction))))
  =>
  (make-instance of SIGN
    (id "processor-slow")
    (severity 50)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args (/ ?flops 1e9) (/ (* ?peak ?fraction) 1e9))
    (short-message-id "processor-slow-short")
    (remedy-id "processor-slow-remedy")))

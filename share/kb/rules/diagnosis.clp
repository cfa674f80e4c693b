; What explains several findings of a node at once. Which ones is also read from the lines
; of this file, so each id stands on a line of its own.

(defrule mpi-blocked-by-memlock
  (object (is-a SIGN) (node_id $? ?node $?)
    (id "memlock-too-small"))
  (object (is-a SIGN) (node_id $? ?node $?)
    (id "mpi-local-run" |
        "mpi-across-nodes" |
        "mpi-benchmark-failed"))
  =>
  (diagnose ?node
    (id "mpi-blocked-by-memlock")))

(defrule mpi-blocked-by-fabric
  (object (is-a SIGN) (node_id $? ?node $?)
    (id "fabric-down" |
        "adapter-without-driver"))
  (object (is-a SIGN) (node_id $? ?node $?)
    (id "mpi-across-nodes" |
        "mpi-benchmark-failed"))
  =>
  (diagnose ?node
    (id "mpi-blocked-by-fabric")))

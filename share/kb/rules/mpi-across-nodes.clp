; Where MPI doesn't run on one of the nodes itself, that is what must be mended: the others of
; its run aren't to blame. The facts of a run come from one row.
(defrule mpi-across-nodes
  "An MPI program doesn't run across nodes."
  =>
  (bind ?broken (create$))
  (do-for-all-instances ((?run QUARRANT)) (< ?run:valid_lines 2)
    (bind ?broken ?broken ?run:node_id))
  (bind ?explained (create$))
  (do-for-all-instances ((?run PENNICK)) (member$ (nth$ 1 ?run:node_id) ?broken)
    (bind ?explained ?explained (list-key ?run:row-id ?run:row-db)))
  (do-for-all-instances ((?run PENNICK))
    (and (or (neq ?run:stderr "") (eq ?run:status FAIL))
         (is-known ?run pennick) ; else it is of an earlier collection
         (not (member$ (list-key ?run:row-id ?run:row-db) ?explained))
         (not (is-of-former-nodes ?run pennick)))
    (make-instance of SIGN
      (id "mpi-across-nodes")
      (severity 75)
      (node_id ?run:node_id) (row-id ?run:row-id) (row-db ?run:row-db)
      (remedy-id "mpi-across-nodes-remedy"))))

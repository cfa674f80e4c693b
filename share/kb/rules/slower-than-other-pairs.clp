(defrule slower-than-other-pairs
  "A node, or a pair of nodes, has less than a third of the speed that alike pairs reach."
  =>
  (do-for-all-instances ((?run PAIR)) (eq ?run:endpoints remote)
    (bind ?benchmark (lowcase (class ?run)))
    (add-figure ?run ?benchmark "MB/s" ?run:option_id ?run:bandwidth)
    (add-figure ?run ?benchmark "microseconds" ?run:option_id ?run:latency))
  (do-for-all-instances ((?run QUILLON_POINT_TO_POINT)) (= (length$ ?run:node_id) 2)
    (bind ?benchmark (lowcase ?run:provider))
    (add-figure ?run ?benchmark "MB/s" ?run:option-id (largest ?run:bandwidth))
    (add-figure ?run ?benchmark "microseconds" ?run:option-id (nth$ 1 ?run:latency)))
  (report-slow-pairs
    (id "node-slow-in-pairs")
    (id "pair-slow")))

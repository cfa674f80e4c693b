; The margins are wide: healthy pairs differ by the switches between them and by other traffic,
; and in latency most.
(defrule slower-than-other-pairs
  "Two nodes reach less than half the bandwidth of alike pairs, or have five times their latency."
  =>
  (do-for-all-instances ((?run PAIR)) (eq ?run:endpoints remote)
    (bind ?benchmark (lowcase (class ?run)))
    (add-bandwidth ?run ?benchmark ?run:option_id ?run:bandwidth)
    (add-latency ?run ?benchmark ?run:option_id ?run:latency))
  (do-for-all-instances ((?run QUILLON_POINT_TO_POINT))
    (and (eq ?run:result PASS) (= (length$ ?run:node_id) 2))
    (bind ?benchmark (lowcase ?run:provider))
    (add-bandwidth ?run ?benchmark ?run:option-id (largest ?run:bandwidth))
    (add-latency ?run ?benchmark ?run:option-id (nth$ 1 ?run:latency)))
  ; Of a pair of sapro that has run out of time there is only the row.
  (do-for-all-instances ((?run QUILLON_POINT_TO_POINT FAILED_RUN))
    (and (eq ?run:exit-code 124) (= (length$ ?run:node_id) 2)
         (or (neq (class ?run) FAILED_RUN)
             (member$ ?run:provider (create$ sapro_pingpong sapro_uniband))))
    (add-time-out ?run (lowcase ?run:provider) ?run:option-id))
  (compare-figures)
  (report-slow-pairings
    (id "node-slow-in-pairs")
    (id "pair-slow")))

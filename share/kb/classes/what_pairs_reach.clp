; Compares what pairs of nodes reach in benchmarks. It builds on uniformity.clp.

; Some name the node that started the run first.
(deffunction nodes-in-order (?run)
  (bind ?nodes (send ?run get-node_id))
  (bind ?first (nth$ 1 ?nodes))
  (bind ?second (nth$ 2 ?nodes))
  (if (> (str-compare (sym-cat ?first) (sym-cat ?second)) 0) then (create$ ?second ?first) else ?nodes))

(defclass BEST_RUN
  (is-a USER)
  (pattern-match non-reactive)
  (slot run))

; Each pair's best run of a benchmark with the same options.
(deffunction best-runs (?get ?is-better)
  (do-for-all-instances ((?run PAIR)) (numberp (send ?run ?get))
    (bind ?name (symbol-to-instance-name (sym-cat "best " (class ?run) " " ?run:option_id " "
                                                  (implode$ (nodes-in-order ?run)))))
    (if (not (instance-existp ?name))
      then (make-instance ?name of BEST_RUN (run ?run))
      else (if (funcall ?is-better (send ?run ?get) (send (send ?name get-run) ?get))
             then (send ?name put-run ?run))))
  (bind ?runs (create$))
  (do-for-all-instances ((?best BEST_RUN)) TRUE
    (bind ?runs ?runs ?best:run)
    (unmake-instance ?best))
  ?runs)


; Runs across nodes of the program that shows whether MPI works.

; Those of the facts that no node explains: each has run programs alone in the same collection. What is
; wrong on one node must be mended there first, and whether the others can run together is unknown until
; all are tested again. A definition may be without the test of single nodes.
(deffunction explained-by-no-node (?facts)
  (bind ?is-tested (any-instancep ((?alone QUARRANT)) TRUE))
  (bind ?well (create$))
  (do-for-all-instances ((?alone QUARRANT)) (and ?alone:ends (>= ?alone:valid_lines 2))
    (bind ?well ?well (sym-cat (nth$ 1 ?alone:node_id) " " (collection-of ?alone))))
  (bind ?explained (create$))
  (progn$ (?fact ?facts)
    (if (and ?is-tested
             (not (member$ (sym-cat (nth$ 1 (send ?fact get-node_id)) " " (collection-of ?fact)) ?well)))
      then (bind ?explained ?explained (run-of ?fact))))
  (bind ?unexplained (create$))
  (progn$ (?fact ?facts)
    (if (member$ (run-of ?fact) ?explained)
      then (add-untold ?fact pennick "a node can't run programs alone, or was tested again since")
      else (bind ?unexplained ?unexplained ?fact)))
  ?unexplained)

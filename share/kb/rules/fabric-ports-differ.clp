; A port that is down everywhere isn't used.
(defrule fabric-ports-differ
  "A port of a fabric adapter is down, slower or has other firmware than on the other nodes of the role."
  =>
  (do-for-all-instances ((?port FABRIC_PORT)) TRUE
    (bind ?name (str-cat ?port:ca " port " ?port:port))
    (add-value ?port (str-cat ?name " state") ?port:state)
    (add-value ?port (str-cat ?name " rate") ?port:rate)
    (if (eq (class ?port) SORREL_HCA)
      then (add-value ?port (str-cat ?name " firmware") (send ?port get-firmware-version))))
  (compare-collected (id "fabric-ports-differ")))

; A port that is down everywhere isn't used, and the rate of one that is down means nothing.
(defrule fabric-ports-differ
  "A port of a fabric adapter is down, slower or has other firmware than on the other nodes of the role."
  =>
  (do-for-all-instances ((?port FABRIC_PORT)) TRUE
    (bind ?name (str-cat ?port:ca " port " ?port:port))
    (add-told ?port (str-cat ?name " state") (if (eq ?port:state unknown) then any else ?port:state)
              ?port:providers)
    (add-told ?port (str-cat ?name " rate") (if (eq ?port:state Active) then ?port:rate else any)
              ?port:providers)
    (if (eq (class ?port) SORREL_HCA)
      then
        (bind ?firmware (send ?port get-firmware-version)) ; virtual machines don't tell their host's
        (add-told ?port (str-cat ?name " firmware") (if (eq ?firmware unknown) then any else ?firmware)
                  ?port:providers)))
  ; An adapter that has failed to start has no ports at all.
  (do-for-all-instances ((?adapter FABRIC_DEVICE)) TRUE
    (add-value ?adapter "adapter" any))
  (compare-collected (id "fabric-ports-differ")))

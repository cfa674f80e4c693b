; What the kernel doesn't tell is unknown, and nothing to compare.
(defrule devices-differ
  "A network adapter or disk is missing, slower or in another state than on the other nodes of the role."
  =>
  (do-for-all-instances ((?node TALLEN)) TRUE
    (progn$ (?device ?node:device_names)
      (bind ?at ?device-index)
      (bind ?properties (create$ "model" "state" "speed" "size" "firmware"))
      (progn$ (?value (create$ (nth$ ?at ?node:device_model) (nth$ ?at ?node:device_state)
                               (nth$ ?at ?node:device_speed) (nth$ ?at ?node:device_size)
                               (nth$ ?at ?node:device_fw)))
        (if (not (member$ ?value (create$ 0 N/A "N/A" Unknown "Unknown")))
          then (add-told ?node (str-cat ?device " " (nth$ ?value-index ?properties)) ?value
                         (nth$ ?at ?node:providers))))))
  ; A node that has lost its last device has no such fact.
  (do-for-all-instances ((?node NODE)) TRUE
    (add-value ?node "node" any))
  (compare-collected (id "devices-differ")))

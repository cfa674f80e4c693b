; What the kernel doesn't tell is unknown, and nothing to compare.
(defrule devices-differ
  "A network adapter or disk is missing, slower or in another state than on the other nodes of the role."
  =>
  (do-for-all-instances ((?node TALLEN)) TRUE
    (bind ?names (new-list))
    (bind ?values (new-list))
    (progn$ (?device ?node:device_ids)
      (bind ?at ?device-index)
      (bind ?properties (create$ "model" "state" "speed" "size" "firmware"))
      (progn$ (?value (create$ (nth$ ?at ?node:device_model) (nth$ ?at ?node:device_state)
                               (nth$ ?at ?node:device_speed) (nth$ ?at ?node:device_size)
                               (nth$ ?at ?node:device_fw)))
        (if (not (member$ ?value (create$ 0 N/A "N/A" Unknown "Unknown")))
          then
            (append-to ?names (str-cat ?device " " (nth$ ?value-index ?properties)))
            (append-to ?values ?value))))
    (take-in ?node (take-list ?names) (take-list ?values)))
  (compare-contents (id "devices-differ")))

; The energy bias goes from 0 (speed) to 15 (saving).
(defrule power-settings
  "Processors are set to save power where they should compute."
  (object (is-a BRIMMET) (node_id $?node) (row-id $?row) (row-db $?db)
          (turbo-compliant ?turbo) (epb-settings $?biases))
  =>
  (bind ?found (create$))
  (if (eq ?turbo 0) then (bind ?found ?found "turbo mode is off"))
  (if (slot-holds any > 7 ?biases) then (bind ?found ?found "the energy bias favours saving"))
  (if (> (length$ ?found) 0)
    then
      (make-instance of SIGN
        (id "power-settings")
        (severity 10)
        (node_id ?node) (row-id ?row) (row-db ?db)
        (message-args (listed ?found 2))
        (remedy-id "power-settings-remedy"))))

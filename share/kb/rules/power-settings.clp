(defrule power-settings
  "Processors are set to save power where they should compute."
  (object (is-a BRIMMET) (node_id $?node) (row-id $?row) (row-db $?db)
          (turbo-compliant ?turbo) (epb-compliant ?bias) (hwp_native-compliant ?native))
  =>
  (bind ?found (create$))
  (if (eq ?turbo 0) then (bind ?found ?found "turbo mode is off"))
  (if (eq ?bias 0) then (bind ?found ?found "the energy bias isn't balanced"))
  (if (eq ?native 0) then (bind ?found ?found "the hardware doesn't choose the speed"))
  (if (> (length$ ?found) 0)
    then
      (make-instance of SIGN
        (id "power-settings")
        (severity 10)
        (node_id ?node) (row-id ?row) (row-db ?db)
        (message-args (listed ?found 3))
        (remedy-id "power-settings-remedy"))))

; See "Expected values" in doc/configuration.md. What the kernel doesn't tell isn't judged.
(defrule not-as-expected
  "A disk's firmware, the speed of the network or a value of the hardware isn't what the site has stated."
  =>
  (do-for-all-instances ((?device REPORT_DEVICE))
    (and (neq ?device:expected-device_fw nil)
         (neq (str-cat ?device:device_fw) "Unknown" (str-cat ?device:expected-device_fw)))
    (unexpected (id "not-as-expected") ?device "the firmware of " ?device:device_id " is "
                ?device:device_fw ", not " ?device:expected-device_fw))
  (do-for-all-instances ((?node TALLEN)) (numberp ?node:expected-device_speed)
    (bind ?fastest (largest ?node:device_speed))
    (if (< 0 ?fastest ?node:expected-device_speed)
      then (unexpected (id "not-as-expected") ?node "the fastest network adapter has " ?fastest
                       " Mbit/s, not " ?node:expected-device_speed)))
  (do-for-all-instances ((?node ORRIN))
    (and (neq ?node:expected-values nil)
         (not (member$ (str-cat ?node:expected-values) ?node:values)))
    (unexpected (id "not-as-expected") ?node "no value of the hardware report is "
                ?node:expected-values)))

; Parts of a node other than its adapters.

(defclass STORAGE_DEVICE
  (is-a ROW)
  (slot product (default ""))
  (slot physid (default ""))
  (slot firmware-version (default ""))
  (slot description (default ""))
  (slot logical-name (default ""))
  (multislot capabilities))

(defclass DISK (is-a STORAGE_DEVICE))
(defclass RAID (is-a STORAGE_DEVICE)) ; a controller

; The number of disks of a node that has no RAID controller. source: who has told it, the kernel or
; the hardware lister.
(defclass DISK_COUNT
  (is-a ROW)
  (slot disk-count)
  (slot source))

; Events of persistent-memory modules; the lists run side by side. events-err says why there
; are none.
(defclass DALLOW_EVENTS
  (is-a NODE_ROW)
  (multislot dimm-identifier)
  (multislot event-timestamp)
  (multislot event-identifier)
  (multislot event-severity)
  (multislot action-required)
  (multislot event-code)
  (multislot event-message)
  (slot events-err (default "")))

; How the processors save power. A -compliant slot holds 1 when all of them have a good
; setting, 0 when one hasn't, -1 when nothing is known; its -string slot says the same as
; Yes, No or unknown. -settings lists the setting of each processor, -first the first.
;
; turbo: on. epb (energy-performance bias): 4 to 7. hwp_native (speed chosen by the
; hardware): on. hwp_epp tells whether an energy preference is set (0 or 1).
(defclass BRIMMET
  (is-a ROW)
  (slot hwp_epp)
  (slot hwp_epp-string)
  (slot hwp_native-compliant)
  (slot hwp_native-compliant-string)
  (multislot hwp_native-compliant-cpus)
  (multislot hwp_native-non-compliant-cpus)
  (multislot hwp_native-settings)
  (slot hwp_native-first)
  (slot turbo-compliant)
  (slot turbo-compliant-string)
  (slot epb-compliant)
  (slot epb-compliant-string)
  (multislot epb-compliant-cpus)
  (multislot epb-non-compliant-cpus)
  (multislot epb-settings)
  (slot epb-first))

(defclass MOTHERBOARD
  (is-a ROW)
  (slot manufacturer (default ""))
  (slot product-name (default "")))

; The generation of PCI Express.
(defclass TESKET
  (is-a ROW)
  (slot version))

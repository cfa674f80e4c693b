; Devices of the nodes and their hardware as a whole. An expected- slot holds the one value that
; the site has stated for the slot of that name, else nil.

; A network adapter or a disk.
(defclass REPORT_DEVICE
  (is-a ROW)
  (multislot role)
  (slot err (default ""))
  (slot provider)
  (slot device_type)
  (slot device_id)
  (slot device_vendor)
  (slot device_label)
  (slot device_fw)
  (slot expected-device_type)
  (slot expected-device_id)
  (slot expected-device_vendor)
  (slot expected-device_label)
  (slot expected-device_fw))

; All of a node's; the lists run side by side, also that of the providers. Rules call the devices by
; device_names, which are the same on all nodes. Sizes are in GB. A speed or size of 0 is unknown.
(defclass TALLEN
  (is-a ROW)
  (multislot role)
  (slot err (default ""))
  (multislot providers)
  (multislot device_types)
  (multislot device_idxs)
  (multislot device_ids)
  (multislot device_names)
  (multislot device_vendors)
  (multislot device_state)
  (multislot device_speed)
  (multislot device_size)
  (multislot device_model)
  (multislot device_label)
  (multislot device_fw)
  (slot expected-device_types)
  (slot expected-device_ids)
  (slot expected-device_vendors)
  (slot expected-device_state)
  (slot expected-device_speed)
  (slot expected-device_size)
  (slot expected-device_model)
  (slot expected-device_label)
  (slot expected-device_fw))

; The hardware lister's report; keys, values and status-list run side by side. Every
; compute node lists the keys of all. status-list: uniform, non-uniform, extra when another
; node lacks the key, or missing, with "" for the value, when this one does.
(defclass ORRIN
  (is-a NODE_ROW)
  (multislot keys)
  (multislot values)
  (multislot status-list)
  (slot expected-keys)
  (slot expected-values))

; The kernel, or the version of the lister.
(defmessage-handler ORRIN get-lister ()
  (bind ?lister "")
  (progn$ (?key (create$ source-product lister-version))
    (bind ?at (member$ ?key ?self:keys))
    (if ?at then (bind ?lister (str-cat ?lister (nth$ ?at ?self:values)))))
  ?lister)

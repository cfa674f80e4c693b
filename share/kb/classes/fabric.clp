; Fabric adapters, their ports and the software around them.

; An adapter in the list of PCI devices. What the list doesn't tell is unknown.
(defclass FABRIC_DEVICE
  (is-a ROW)
  (slot class_id)
  (slot device)
  (slot device_id)
  (slot driver)
  (slot physlot)
  (slot slot)
  (slot vendor)
  (slot vendor_id))

; Lists of names differ in age, so the numbers tell which device it is. Alike ones are called by the
; first name that any node knows.
(defmessage-handler FABRIC_DEVICE get-model ()
  (bind ?maker ?self:vendor_id)
  (bind ?number ?self:device_id)
  (if (member$ ?number (create$ nil unknown)) then (return ?self:device))
  (bind ?name (do-for-instance ((?other FABRIC_DEVICE))
                (and (eq ?other:device_id ?number) (eq ?other:vendor_id ?maker)
                     (neq ?other:device "Device"))
                ?other:device))
  (if ?name then ?name else (str-cat "device " ?maker ":" ?number)))

(defclass TARN_PCI_DEVICE
  (is-a FABRIC_DEVICE))

(defclass SORREL_PCI_DEVICE
  (is-a FABRIC_DEVICE)
  (slot module)
  (slot rev))

; A port, with the providers that tell of it. ca is the name of its adapter, rate is in Gbit/s. The
; state is unknown where it couldn't be asked for.
(defclass FABRIC_PORT
  (is-a ROW)
  (multislot providers)
  (slot ca)
  (slot port)
  (slot state)
  (slot physical-state)
  (slot link-layer)
  (slot rate)
  (slot base-lid)
  (slot sm-lid)
  (slot lmc)
  (slot capability-mask)
  (slot hardware-version)
  (slot node-guid)
  (slot port-guid)
  (slot system-image-guid))

; error names the node's reports that couldn't be read; stderr has a number for each of the
; two, 0 or 75.
(defclass TARN_HFI_INFO
  (is-a FABRIC_PORT)
  (slot error (default ""))
  (multislot stderr))

(defclass SORREL_HCA
  (is-a FABRIC_PORT)
  (slot ca-type)
  (slot firmware-version)
  (slot num-ports))

; The fabric tools that a node has.
(defclass TARN_CONFIG
  (is-a ROW)
  (multislot toolnames))

; The lines that tell the adapters' firmware.
(defclass TARN_FW_VER
  (is-a ROW)
  (multislot fw_ver))

(defclass SORREL_CONFIG
  (is-a ROW)
  (slot ofed-version (default "")))

; The version in which the subnet's manager answers, -1 when it told none.
(defclass VESSICK_INFO
  (is-a ROW)
  (slot class_version)
  (multislot toolnames)
  (slot error (default "")))

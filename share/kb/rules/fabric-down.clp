; Ports that speak Ethernet are network adapters like any other. An adapter whose ports are unknown
; may have an active one. One made for InfiniBand (class 0207) has no port for it while the module that
; adds these isn't loaded; with another driver than its own it belongs to a virtual machine.
(defrule fabric-down
  "No port of a node's fabric adapters is active."
  (object (is-a NODE) (node_id ?node) (unknown $?unknown))
  (or (exists (object (is-a FABRIC_PORT) (node_id ?node) (link-layer ~Ethernet) (state ~unknown)))
      (and (exists (object (is-a SORREL_PCI_DEVICE) (node_id ?node) (class_id "0207")
                           (driver ?driver&~unknown&~vfio-pci) (module ?driver | unknown)))
           (not (object (is-a FABRIC_PORT) (node_id ?node) (link-layer ~Ethernet)))))
  (not (object (is-a FABRIC_PORT) (node_id ?node) (link-layer ~Ethernet) (state Active)))
  (not (object (is-a SORREL_PCI_DEVICE) (node_id ?node&:(member$ ibstat ?unknown))))
  (not (object (is-a TARN_PCI_DEVICE) (node_id ?node&:(member$ tarnsmaquery ?unknown))))
  =>
  (make-instance of SIGN
    (id "fabric-down")
    (severity 75)
    (node_id ?node)
    (remedy-id "fabric-down-remedy")))

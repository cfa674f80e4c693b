; Ports that speak Ethernet are network adapters like any other.
(defrule fabric-down
  "No port of a node's fabric adapters is active."
  (object (is-a NODE) (node_id ?node))
  (exists (object (is-a FABRIC_PORT) (node_id ?node) (link-layer ~Ethernet) (state ~unknown)))
  (not (object (is-a FABRIC_PORT) (node_id ?node) (link-layer ~Ethernet) (state Active)))
  =>
  (make-instance of SIGN
    (id "fabric-down")
    (severity 75)
    (node_id ?node)
    (remedy-id "fabric-down-remedy")))

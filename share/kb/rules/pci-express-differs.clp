(defrule pci-express-differs
  "Not all nodes of a role have the same generation of PCI Express."
  =>
  (compare-values (id "pci-express-differs") TESKET version "PCI Express generation"))

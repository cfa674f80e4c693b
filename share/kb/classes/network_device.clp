; What a fabric adapter should deliver. Benchmarks between nodes are compared with it;
; without an instance that fits, no value is expected. A site states its own in a file
; beside this one, whose name sorts after it (site.clp), the most special first. They act only
; where the MPI library names its fabric:
;
;     (definstances network-devices
;       (of NETWORK_DEVICE (fabric ofi) (provider "psm2") (device "Adapter 100 Series")
;         (bandwidth 12000.0) (latency 1.2)))
;
; fabric: dapl, ofa, ofi or tmi. provider: as the MPI library names it, "" for any.
; device: a text in the node's list of PCI devices, "" for every node. bandwidth is in
; MB/s, latency in microseconds.
(defclass NETWORK_DEVICE
  (is-a USER)
  (slot fabric)
  (slot provider (default ""))
  (slot device (default ""))
  (slot bandwidth)
  (slot latency))

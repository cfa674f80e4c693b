; What processors can reach. Benchmarks are compared with it; for a node whose processor
; isn't here, no peak is known. A site states its own in a file beside this one, whose name
; sorts after it (site.clp):
;
;     (definstances processors
;       (of PROCESSOR (model_name "Model A") (family 6) (model 1) (stepping 1)
;         (number-of-cores 16)
;         (double-precision-flops 1.5e12) (single-precision-flops 3.0e12)))
;
; model_name: to the letter what /proc/cpuinfo shows as "model name". Flops are those of
; one socket.
(defclass PROCESSOR
  (is-a USER)
  (slot model_name)
  (slot family)
  (slot model)
  (slot stepping)
  (slot number-of-cores)
  (slot double-precision-flops)
  (slot single-precision-flops))

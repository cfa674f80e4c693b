; Results of the benchmarks of processors, memory and file systems.

; Matrix multiplication. flops and ops are per second, 0 when the output held none. A node
; should reach peak-fraction of peak; peak is 0 when its processor isn't known.
(defclass MATMUL
  (is-a ROW)
  (slot architecture)
  (slot flops (default 0.0))
  (slot ops (default 0))
  (slot peak (default 0.0))
  (slot peak-fraction)
  (slot numactl)
  (slot taskset))

(defclass HARLEN (is-a MATMUL))     ; double precision
(defclass MOSSEL (is-a MATMUL))     ; single precision
(defclass TORVANE8 (is-a MATMUL))   ; integers of 8 bits
(defclass TORVANE16 (is-a MATMUL))  ; integers of 16 bits

; Conjugate gradients on one node. perf is the rating in Gflop/s, -1 without a valid one;
; stderr says which runtime environment was missing.
(defclass YARREL
  (is-a ROW)
  (slot perf (default -1.0)))

; The same across nodes: a fact for each node with the rating of the run, and one for the
; run itself, on the host that started it, which lists the nodes.
(defclass THESSEL
  (is-a YARREL)
  (multislot nodes))

; A file system: the bandwidth as the benchmark's table states it, 0 without a table, and
; all that it printed.
(defclass CORVLE
  (is-a ROW)
  (slot stdout (default ""))
  (slot bandwidth (default 0)))

; Whatever a benchmark measures: more is better, and none is 0 or less.
(defmessage-handler MATMUL get-result () (max ?self:flops ?self:ops))
(defmessage-handler YARREL get-result () ?self:perf)
(defmessage-handler CORVLE get-result () ?self:bandwidth)

; When nodes ran something together, in seconds, and in which collection. Its name holds the row's
; database and id: [run/gorv_default/7].
(defclass RUN_TIME
  (is-a USER)
  (slot began)
  (slot ended)
  (slot collection))

; The name for what a fact's first row tells of. For a node alone there is no such instance.
(deffunction time-of-run (?fact)
  (symbol-to-instance-name (sym-cat run/ (nth$ 1 (send ?fact get-row-db)) /
                                    (nth$ 1 (send ?fact get-row-id)))))

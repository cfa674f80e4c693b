; When nodes ran something together: in which collection, and in which round of the provider. Its
; name holds the number of the row's database, and the row's id: [run/1/7].
(defclass RUN_TIME
  (is-a USER)
  (slot collection)
  (slot round))

(defclass DATABASE
  (is-a USER)
  (slot path)
  (slot number))

; The name for what a fact's first row tells of. For a node alone there is no such instance.
(deffunction time-of-run (?fact)
  (bind ?path (sym-cat (nth$ 1 (send ?fact get-row-db))))
  (symbol-to-instance-name
    (sym-cat run/ (do-for-instance ((?database DATABASE)) (eq (sym-cat ?database:path) ?path)
                    ?database:number)
             / (nth$ 1 (send ?fact get-row-id)))))

; The collection in which nodes told it together, or 0.
(deffunction collection-of (?fact)
  (bind ?time (time-of-run ?fact))
  (if (instance-existp ?time) then (send ?time get-collection) else 0))

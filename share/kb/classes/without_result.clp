; A benchmark without a result might have found anything. Each has a rule that tells of it; where no
; definition names that rule, the engine counts the run among the checks that couldn't run.
(deffunction leave-untold (?rule ?run ?provider ?reason)
  (if (not (member$ ?rule (get-defrule-list)))
    then (add-untold ?run ?provider ?reason)))

; A run across nodes also leaves a fact that lists them, beside that of each node.
(deffunction is-without-result (?run)
  (and (<= (send ?run get-result) 0)
       (or (neq (class ?run) THESSEL) (= (length$ (send ?run get-nodes)) 0))))

(deffunction is-without-program (?run ?benchmark)
  (or (is-among ?run without-program ?benchmark)
      (and (eq ?benchmark corvle) ; its errors stand in its output
           (str-index ": command not found" (send ?run get-stdout)))))

(defrule untold-benchmark
  (object (is-a MATMUL|YARREL|CORVLE) (name ?run))
  (test (is-without-result ?run))
  =>
  (bind ?benchmark (lowcase (class ?run)))
  (leave-untold benchmark-without-result ?run ?benchmark
    (if (is-without-program ?run ?benchmark) then "its program is missing" else "no figure")))

; A barrier sends no messages of any size, and only tables by size are read: its provider prints
; nothing unless it has figures. For the actions of a rule.
(deffunction is-without-table (?run)
  (and (eq (send ?run get-result) PASS)
       (= 0 (length$ (send ?run get-values)) (length$ (send ?run get-bandwidth))
          (length$ (send ?run get-latency)))
       (not (and (str-index "BARRIER" (send ?run get-provider))
                 (any-instancep ((?host HOST))
                   (and (member$ (lowcase (send ?run get-provider)) ?host:providers)
                        (share-a-member ?host:node_id (send ?run get-node_id))))))))

(defrule untold-mpi-benchmark
  (object (is-a BENCH) (name ?run) (provider ?provider) (stderr ?error))
  =>
  (if (neq ?error "")
    then (leave-untold mpi-benchmark-missing ?run (lowcase ?provider) "its program is missing")
    else
      (if (is-without-table ?run)
        then (leave-untold mpi-benchmark-unreadable ?run (lowcase ?provider) "no figure"))))

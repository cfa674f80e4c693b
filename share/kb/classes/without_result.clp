; A benchmark that has run without a result has failed too.

(deffunction is-mpi-benchmark (?provider)
  (or (eq 1 (str-index "sapro_" ?provider)) (eq 1 (str-index "quillon_" ?provider))))

(deffunction is-benchmark (?provider)
  (or (is-mpi-benchmark ?provider)
      (member$ ?provider (create$ harlen mossel torvane8 torvane16 yarrel thessel corvle))))

(deffunction add-failed (?run ?provider ?reason)
  (make-instance of FAILED_RUN
    (provider ?provider) (reason ?reason) (node_id (send ?run get-node_id))
    (option-id (send ?run get-option-id))
    (row-id (send ?run get-row-id)) (row-db (send ?run get-row-db))))

(defrule benchmark-without-program
  (declare (salience 1000))
  (object (is-a FAILED_RUN) (name ?run) (provider ?benchmark&:(is-benchmark ?benchmark)) (reason ""))
  =>
  (send ?run put-reason "its program is missing"))

; A run across nodes also leaves a fact that lists them, beside that of each node. Without its program
; one may still have printed where it ran.
(defrule benchmark-without-figure
  (declare (salience 1000))
  (object (is-a MATMUL|YARREL|CORVLE) (name ?run) (row-id ?row $?) (row-db ?db $?))
  (not (object (is-a FAILED_RUN) (row-id ?row) (row-db ?db) (lacks-program TRUE)))
  (test (and (<= (send ?run get-result) 0)
             (or (neq (class ?run) THESSEL) (= (length$ (send ?run get-nodes)) 0))))
  =>
  (add-failed ?run (lowcase (class ?run)) "it printed no figure"))

; A barrier sends no messages of any size, and only tables by size are read: its provider prints
; nothing unless it has figures.
(defrule benchmark-without-table
  (declare (salience 1000))
  (object (is-a BENCH) (name ?run) (provider ?provider) (stderr "") (values) (bandwidth) (latency))
  =>
  (if (not (and (str-index "BARRIER" ?provider) (is-among ?run providers (lowcase ?provider))))
    then (add-failed ?run (lowcase ?provider) "it printed no table that can be read")))

; Those of the MPI suites that lack their program, or those that don't.
(deffunction failed-mpi-benchmarks (?lack-program)
  (find-all-instances ((?run FAILED_RUN))
    (and (is-mpi-benchmark ?run:provider) (eq ?run:lacks-program ?lack-program))))

; Runs on the same nodes.
(defclass FAILED_TOGETHER
  (is-a USER)
  (pattern-match non-reactive)
  (slot runs (default-dynamic (new-list))))

; One node without MPI spoils some fifty. So what has failed on the same nodes is one finding, with the
; benchmarks and the reasons.
(deffunction report-failed-together (?id ?severity ?runs)
  (bind ?names (create$))
  (bind ?reasons (create$))
  (bind ?rows (create$))
  (bind ?databases (create$))
  (progn$ (?run ?runs)
    (bind ?name (send ?run get-provider))
    (bind ?reason (send ?run get-reason))
    (bind ?rows ?rows (send ?run get-row-id))
    (bind ?databases ?databases (send ?run get-row-db))
    (if (not (member$ ?name ?names)) then (bind ?names ?names ?name))
    (if (not (member$ ?reason ?reasons)) then (bind ?reasons ?reasons ?reason)))
  (make-instance of SIGN
    (id ?id)
    (severity ?severity)
    (node_id (send (nth$ 1 ?runs) get-node_id))
    (row-id ?rows) (row-db ?databases)
    (message-args (listed ?names (length$ ?names)) (listed ?reasons (length$ ?reasons)))
    (short-message-id (str-cat ?id "-short")) (short-message-args (listed ?names 3))
    (remedy-id (str-cat ?id "-remedy"))))

(deffunction report-benchmarks (?id ?severity ?runs)
  (progn$ (?run ?runs)
    (bind ?group (symbol-to-instance-name (sym-cat "failed on " (implode$ (send ?run get-node_id)))))
    (if (not (instance-existp ?group)) then (make-instance ?group of FAILED_TOGETHER))
    (append-to (send ?group get-runs) ?run))
  (do-for-all-instances ((?group FAILED_TOGETHER)) TRUE
    (report-failed-together ?id ?severity (take-list ?group:runs))
    (unmake-instance ?group)))

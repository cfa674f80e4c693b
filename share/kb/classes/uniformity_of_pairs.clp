; Finds pairs of nodes that are much slower than alike pairs, and the node that is to blame. It
; builds on uniformity.clp. Its instances exist only while pairs are compared.

; Two nodes that have run benchmarks together, with texts of what they were slow in.
(defclass PAIRING
  (is-a USER)
  (pattern-match non-reactive)
  (multislot node_id)
  (multislot row-id)
  (multislot row-db)
  (multislot shortfalls))

; What a run has measured. Figures of the same kind are compared by their speed, which is higher
; when the value is better; one below least-share of the usual speed falls short.
(defclass FIGURE
  (is-a USER)
  (pattern-match non-reactive)
  (slot run)
  (slot kind)
  (slot benchmark)
  (slot value)
  (slot unit)
  (slot speed)
  (slot least-share))

(deffunction in-order (?a ?b)
  (if (> (str-compare ?a ?b) 0) then (create$ ?b ?a) else (create$ ?a ?b)))

(deffunction pairing-of (?run)
  (bind ?nodes (in-order (expand$ (send ?run get-node_id))))
  (bind ?name (symbol-to-instance-name (sym-cat "pairing of " (implode$ ?nodes))))
  (if (instance-existp ?name) then ?name else (make-instance ?name of PAIRING (node_id ?nodes))))

; Pairs are alike when their nodes are of the same two kinds.
(deffunction add-figure (?run ?benchmark ?option-set ?value ?unit ?speed ?least-share)
  (bind ?kinds (create$))
  (progn$ (?node (send ?run get-node_id))
    (bind ?kinds ?kinds (kind-of-node (symbol-to-instance-name (sym-cat ?node)))))
  (make-instance of FIGURE
    (run ?run) (benchmark ?benchmark) (value ?value) (unit ?unit)
    (speed ?speed) (least-share ?least-share)
    (kind (sym-cat (implode$ (create$ ?benchmark ?option-set ?unit (in-order (expand$ ?kinds))))))))

(deffunction add-bandwidth (?run ?benchmark ?option-set ?value)
  (if (and (numberp ?value) (> ?value 0))
    then (add-figure ?run ?benchmark ?option-set ?value "MB/s" ?value 0.5)))

(deffunction add-latency (?run ?benchmark ?option-set ?value)
  (if (and (numberp ?value) (> ?value 0))
    then (add-figure ?run ?benchmark ?option-set ?value "microseconds" (/ 1 ?value) 0.2)))

(deffunction is-faster (?a ?b) (> (send ?a get-speed) (send ?b get-speed)))

; A slow node spoils two pairs, which are most of those of a small cluster. So the usual figure
; isn't the middle one, but that which only a quarter of the pairs surpass.
(deffunction compare-figures-of-kind (?kind)
  (bind ?figures (sort is-faster (find-all-instances ((?figure FIGURE)) (eq ?figure:kind ?kind))))
  (bind ?usual (nth$ (- (length$ ?figures) (div (length$ ?figures) 4)) ?figures))
  (progn$ (?figure ?figures)
    (bind ?run (send ?figure get-run))
    (bind ?pairing (pairing-of ?run))
    (if (< (/ (send ?figure get-speed) (send ?usual get-speed)) (send ?figure get-least-share))
      then
        (slot-insert$ ?pairing row-id 1 (send ?run get-row-id))
        (slot-insert$ ?pairing row-db 1 (send ?run get-row-db))
        (slot-insert$ ?pairing shortfalls 1
          (format nil "%s gives %g %s (%g elsewhere)" (send ?figure get-benchmark)
                  (send ?figure get-value) (send ?figure get-unit) (send ?usual get-value)))))
  (progn$ (?figure ?figures)
    (unmake-instance ?figure)))

; Makes pairings of the figures, which are then forgotten.
(deffunction compare-figures ()
  (while (bind ?kind (do-for-instance ((?figure FIGURE)) TRUE ?figure:kind))
    (compare-figures-of-kind ?kind)))

; The catalogue has the texts ID and ID-short, which get the pair's nodes and its shortfalls.
(deffunction report-pairing (?id ?pairing ?first ?second $?nodes)
  (make-instance of SIGN
    (id ?id)
    (severity 50)
    (node_id ?nodes) (row-id (send ?pairing get-row-id)) (row-db (send ?pairing get-row-db))
    (message-args ?first ?second (listed (send ?pairing get-shortfalls) 20))
    (short-message-id (str-cat ?id "-short")) (short-message-args ?first ?second)
    (remedy-id "fabric-slow-remedy")))

; A node is to blame when it is slow with several others and fast with none, and one of these is
; fast with another: a healthy node between two slow ones is slow with both as well. Slow pairings
; without such a node are findings of their own.
(deffunction report-slow-pairings (?node-id ?pair-id)
  (bind ?slow (find-all-instances ((?pairing PAIRING)) (> (length$ ?pairing:shortfalls) 0)))
  (bind ?fast (create$))
  (do-for-all-instances ((?pairing PAIRING)) (= (length$ ?pairing:shortfalls) 0)
    (bind ?fast ?fast ?pairing:node_id))
  (bind ?once (create$))
  (bind ?shared (create$))
  (progn$ (?pairing ?slow)
    (progn$ (?node (send ?pairing get-node_id))
      (if (member$ ?node ?once) then (bind ?shared ?shared ?node) else (bind ?once ?once ?node))))

  (bind ?blamed (create$))
  (progn$ (?pairing ?slow)
    (bind ?nodes (send ?pairing get-node_id))
    (progn$ (?node ?nodes)
      (bind ?peer (nth$ (- 3 ?node-index) ?nodes))
      (if (and (member$ ?node ?shared) (not (member$ ?node ?fast)) (member$ ?peer ?fast)
               (not (member$ ?node ?blamed)))
        then
          (bind ?blamed ?blamed ?node)
          (report-pairing ?node-id ?pairing ?node ?peer ?node))))
  (progn$ (?pairing ?slow)
    (bind ?nodes (send ?pairing get-node_id))
    (if (not (or (member$ (nth$ 1 ?nodes) ?blamed) (member$ (nth$ 2 ?nodes) ?blamed)))
      then (report-pairing ?pair-id ?pairing (nth$ 1 ?nodes) (nth$ 2 ?nodes) ?nodes)))
  (do-for-all-instances ((?pairing PAIRING)) TRUE
    (unmake-instance ?pairing)))

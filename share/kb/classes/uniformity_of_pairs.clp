; Finds pairs of nodes that are much slower than alike pairs, and the node that is to blame. It
; builds on uniformity.clp. Its instances exist only while pairs are compared.

; Two nodes that have run benchmarks together, with texts of what they were slow in. What several
; benchmarks measure is one ability of the network: each run tells of it.
(defclass PAIRING
  (is-a USER)
  (pattern-match non-reactive)
  (multislot node_id)
  (multislot row-id)
  (multislot row-db)
  (slot judged) ; the last kind of figures that it was judged by
  (slot best)   ; of these
  (multislot measured)  ; the abilities, once for each run
  (multislot good)      ; those in which it is as fast as others
  (multislot shortfalls)
  (multislot lacking)   ; the ability of each shortfall
  (slot unknown (default FALSE)))

; What a run has measured. Figures of the same kind are compared by their speed, which is higher
; when the value is better, and 0 when the time ran out. One falls short below share-of-usual of the
; usual speed, or below share-of-best of the highest.
(defclass FIGURE
  (is-a USER)
  (pattern-match non-reactive)
  (slot run)
  (slot kind)
  (slot benchmark)
  (slot ability)
  (slot value)
  (slot unit)
  (slot speed)
  (slot slowest) ; the speed of the pair's slowest run, if this is its best
  (slot share-of-usual)
  (slot share-of-best))

(deffunction in-order (?a ?b)
  (if (> (str-compare ?a ?b) 0) then (create$ ?b ?a) else (create$ ?a ?b)))

(deffunction pairing-of (?run)
  (bind ?nodes (in-order (expand$ (send ?run get-node_id))))
  (bind ?name (symbol-to-instance-name (sym-cat "pairing of " (implode$ ?nodes))))
  (if (instance-existp ?name) then ?name else (make-instance ?name of PAIRING (node_id ?nodes))))

; Pairs are alike when their nodes are of the same two kinds. Those of other node groups are kinds of
; their own.
(deffunction add-figure (?run ?benchmark ?option-set ?ability ?value ?unit ?speed $?shares)
  (slot-insert$ (pairing-of ?run) measured 1 ?ability)
  (bind ?kinds (create$))
  (progn$ (?node (send ?run get-node_id))
    (bind ?name (symbol-to-instance-name (sym-cat ?node)))
    (bind ?kinds ?kinds (sym-cat (if (instance-existp ?name) then (class ?name)) (kind-of-node ?name))))
  (make-instance of FIGURE
    (run ?run) (benchmark ?benchmark) (ability ?ability) (value ?value) (unit ?unit)
    (speed ?speed) (share-of-usual (nth$ 1 ?shares)) (share-of-best (nth$ 2 ?shares))
    (kind (sym-cat (implode$ (create$ ?benchmark (str-cat ?option-set) ?unit
                                      (in-order (expand$ ?kinds))))))))

(deffunction bandwidth-of (?benchmark) (if (eq ?benchmark quillon_bibw) then both-ways else one-way))

(deffunction add-bandwidth (?run ?benchmark ?option-set ?value)
  (if (and (numberp ?value) (> ?value 0))
    then (add-figure ?run ?benchmark ?option-set (bandwidth-of ?benchmark)
                     ?value "MB/s" ?value 0.5 0.2)))

(deffunction add-latency (?run ?benchmark ?option-set ?value)
  (if (and (numberp ?value) (> ?value 0))
    then (add-figure ?run ?benchmark ?option-set latency ?value "microseconds" (/ 1 ?value) 0.2 0.125)))

(deffunction add-time-out (?run ?benchmark ?option-set)
  (if (eq ?benchmark quillon_latency)
    then (add-figure ?run ?benchmark ?option-set latency nil "microseconds" 0 0.2 0.125)
    else (add-figure ?run ?benchmark ?option-set (bandwidth-of ?benchmark) nil "MB/s" 0 0.5 0.2)))

(deffunction is-slower (?a ?b) (< (send ?a get-speed) (send ?b get-speed)))

; The first of the figures, fastest first, of which this one has a smaller share. A pair that was as
; slow itself in another run is no measure: then the nodes are busy.
(deffunction find-better (?figure ?share $?others)
  (bind ?speed (send ?figure get-speed))
  (progn$ (?other ?others)
    (if (>= (/ ?speed (send ?other get-speed)) ?share) then (return FALSE))
    (if (> (send ?other get-slowest) ?speed) then (return ?other)))
  FALSE)

(deffunction is-much-slower (?figure ?other)
  (< (send ?figure get-speed) (* (send ?figure get-share-of-usual) (send ?other get-speed))))

(deffunction ran-together (?a ?b)
  (bind ?a (time-of-run (send ?a get-run)))
  (bind ?b (time-of-run (send ?b get-run)))
  (and (instance-existp ?a) (instance-existp ?b) (= (send ?a get-round) (send ?b get-round))))

; Whether other pairs ran at the same time, and none was much faster then.
(deffunction is-as-all-then (?figure ?figures)
  (bind ?pairing (pairing-of (send ?figure get-run)))
  (bind ?is-alone TRUE)
  (progn$ (?other ?figures)
    (if (and (neq (pairing-of (send ?other get-run)) ?pairing) (ran-together ?figure ?other))
      then
        (bind ?is-alone FALSE)
        (if (is-much-slower ?figure ?other) then (return FALSE))))
  (not ?is-alone))

; Whether nothing tells a pair that is slow from a time at which the network was busy.
(deffunction may-be-busy (?figure ?figures)
  (bind ?runs 0)
  (progn$ (?ability (send (pairing-of (send ?figure get-run)) get-measured))
    (if (eq ?ability (send ?figure get-ability)) then (bind ?runs (+ ?runs 1))))
  (and (= ?runs 1) (is-as-all-then ?figure ?figures)))

; The text of what a figure falls short in, else FALSE. The pairs' best figures come fastest first.
(deffunction shortfall (?figure ?usual ?pairs)
  (bind ?speed (send ?figure get-speed))
  (if (= ?speed 0)
    then (return (format nil "%s runs out of time (%g %s elsewhere)" (send ?figure get-benchmark)
                         (send (nth$ ?usual ?pairs) get-value)
                         (send (nth$ ?usual ?pairs) get-unit))))
  (bind ?better (find-better ?figure (send ?figure get-share-of-usual)
                             (subseq$ ?pairs ?usual (length$ ?pairs))))
  (if (not ?better) then (bind ?better (find-better ?figure (send ?figure get-share-of-best) ?pairs)))
  (if ?better
    then (format nil "%s gives %g %s (%g elsewhere)" (send ?figure get-benchmark)
                 (send ?figure get-value) (send ?figure get-unit) (send ?better get-value))))

; A pair may be measured several times, and other jobs may use the network meanwhile: its best figure
; counts. The fastest pair comes first.
(deffunction best-of-pairs (?figures ?kind)
  (bind ?best (create$))
  (progn$ (?figure (sort is-slower ?figures))
    (bind ?pairing (pairing-of (send ?figure get-run)))
    (if (neq (send ?pairing get-judged) ?kind)
      then
        (send ?pairing put-judged ?kind)
        (send ?pairing put-best ?figure)
        (bind ?best ?best ?figure))
    (send (send ?pairing get-best) put-slowest (send ?figure get-speed)))
  ?best)

; A slow node spoils two pairs, which are most of those of a small cluster. So the usual figure
; isn't the middle one, but that which only a quarter of the pairs surpass. Several slow nodes spoil
; that one too: then the best tells, with a margin that a lucky pair doesn't reach. Where all have
; run out of time, none is slower than others.
(deffunction compare-figures-of-kind (?kind)
  (bind ?figures (find-all-instances ((?figure FIGURE)) (eq ?figure:kind ?kind)))
  (bind ?pairs
    (if (any-instancep ((?figure FIGURE)) (and (eq ?figure:kind ?kind) (> ?figure:speed 0)))
      then (best-of-pairs ?figures ?kind) else (create$)))
  (bind ?measured 0)
  (progn$ (?figure ?pairs)
    (if (> (send ?figure get-speed) 0) then (bind ?measured ?figure-index)))
  (bind ?usual (+ 1 (div ?measured 4)))
  (progn$ (?figure ?pairs)
    (bind ?run (send ?figure get-run))
    (bind ?pairing (pairing-of ?run))
    (bind ?text (shortfall ?figure ?usual ?pairs))
    (if (and (not (is-much-slower ?figure (nth$ ?usual ?pairs)))
             (>= (send ?figure get-speed)
                 (* (send ?figure get-share-of-best) (send (nth$ 1 ?pairs) get-speed))))
      then (slot-insert$ ?pairing good 1 (send ?figure get-ability)))
    (if (and ?text (may-be-busy ?figure ?figures))
      then
        (send ?pairing put-unknown TRUE)
        (make-instance of UNTOLD_RUN
          (provider (send ?figure get-benchmark))
          (reason "all pairs were slow while it ran, so run it again")
          (row-id (send ?run get-row-id)) (row-db (send ?run get-row-db)))
      else
        (if (and ?text (not (member$ ?text (send ?pairing get-shortfalls))))
          then
            (slot-insert$ ?pairing row-id 1 (send ?run get-row-id))
            (slot-insert$ ?pairing row-db 1 (send ?run get-row-db))
            (slot-insert$ ?pairing shortfalls 1 ?text)
            (slot-insert$ ?pairing lacking 1 (send ?figure get-ability)))))
  (progn$ (?figure ?figures)
    (unmake-instance ?figure)))

; Makes pairings of the figures, which are then forgotten. A pair that is as fast as others by one
; benchmark was kept busy during the rest.
(deffunction compare-figures ()
  (while (bind ?kind (do-for-instance ((?figure FIGURE)) TRUE ?figure:kind))
    (compare-figures-of-kind ?kind))
  (do-for-all-instances ((?pairing PAIRING)) TRUE
    (bind ?slow (create$))
    (progn$ (?text ?pairing:shortfalls)
      (if (not (member$ (nth$ ?text-index ?pairing:lacking) ?pairing:good))
        then (bind ?slow ?slow ?text)))
    (send ?pairing put-shortfalls ?slow)))

; The catalogue has the texts ID and ID-short, which get the pair's nodes and its shortfalls.
(deffunction report-pairing (?id ?pairing ?first ?second $?nodes)
  (make-instance of SIGN
    (id ?id)
    (severity 50)
    (node_id ?nodes) (row-id (send ?pairing get-row-id)) (row-db (send ?pairing get-row-db))
    (message-args ?first ?second (listed (send ?pairing get-shortfalls) 20))
    (short-message-id (str-cat ?id "-short")) (short-message-args ?first ?second)
    (remedy-id "fabric-slow-remedy")))

; Reports the nodes that are to blame for slow pairings, and returns them. Such a node is slow with
; several others and fast with none, and one of these is fast with another or slow with no other: a
; healthy node between two slow ones is slow with both as well.
(deffunction blame-nodes (?id ?slow ?fast)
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
      (if (and (member$ ?node ?shared) (not (member$ ?node ?fast))
               (or (member$ ?peer ?fast) (not (member$ ?peer ?shared)))
               (not (member$ ?node ?blamed)))
        then
          (bind ?blamed ?blamed ?node)
          (report-pairing ?id ?pairing ?node ?peer ?node))))
  ?blamed)

; A node that is to blame explains its pairings, and among the others the next may show. Slow
; pairings without such a node are findings of their own.
(deffunction report-slow-pairings (?node-id ?pair-id)
  (bind ?fast (create$))
  (do-for-all-instances ((?pairing PAIRING)) (= (length$ ?pairing:shortfalls) 0)
    (if (not ?pairing:unknown) then (bind ?fast ?fast ?pairing:node_id))
    (unmake-instance ?pairing))
  (while (> (length$ (bind ?blamed (blame-nodes ?node-id (find-all-instances ((?slow PAIRING)) TRUE)
                                                ?fast)))
            0)
    (do-for-all-instances ((?pairing PAIRING)) (share-a-member ?pairing:node_id ?blamed)
      (unmake-instance ?pairing)))
  (do-for-all-instances ((?pairing PAIRING)) TRUE
    (report-pairing ?pair-id ?pairing (nth$ 1 ?pairing:node_id) (nth$ 2 ?pairing:node_id)
                    ?pairing:node_id)
    (unmake-instance ?pairing)))

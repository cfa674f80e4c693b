; Finds pairs of nodes that are much slower than alike pairs, and the node that is to blame. It
; builds on uniformity.clp. Its instances exist only while pairs are compared.
;
; Speeds are only compared within a kind of pairs. Beyond that a speed counts by its pace, the share of
; what is usual for its kind: so the pairs of a round tell whether the network was busy.

; Two nodes that have run benchmarks together, with texts of what they were slow in. What several
; benchmarks measure is one ability of the network.
(defclass PAIRING
  (is-a USER)
  (pattern-match non-reactive)
  (multislot node_id)
  (multislot row-id)
  (multislot row-db)
  (multislot figures)
  (slot is-good (default FALSE)) ; as fast as others in something
  (multislot bad)        ; those in which it is known to be slow
  (multislot shortfalls)
  (slot run)             ; that shows the last of these
  (slot benchmark)
  (slot collection (default 0)) ; the last one that it ran in
  (slot kind)            ; the last one that it was ranked in
  (slot best (default FALSE))) ; its best figure there

; Pairs that ran at the same time, by what they measured.
(defclass ROUND
  (is-a USER)
  (pattern-match non-reactive)
  (multislot pairings)
  (multislot fastest)) ; the best figure of each kind

; Pairs of one benchmark whose nodes are of the same two kinds.
(defclass KIND
  (is-a USER)
  (pattern-match non-reactive)
  (slot benchmark)   ; with its options and what it measures
  (multislot ends)
  (multislot best)   ; the best figure of each pair, fastest first
  (slot usual))      ; the place of the usual one

; What a run has measured. The speed is higher when the value is better, and 0 when the time ran out.
(defclass FIGURE
  (is-a USER)
  (pattern-match non-reactive)
  (slot run)
  (slot pairing)
  (slot collection)
  (slot round)
  (slot kind)
  (slot benchmark)
  (slot ability)
  (slot value)
  (slot speed)
  (slot pace)
  (slot slowest) ; the speed of the pair's slowest run, if this is its best
  (slot better)) ; a figure that shows it to be slow, FALSE if it is known to be well

; A node may be called by a number.
(deffunction is-after (?a ?b) (> (str-compare (sym-cat ?a) (sym-cat ?b)) 0))

; The instance of this name, which is made if it's new.
(deffunction get-instance (?class $?names)
  (bind ?name (symbol-to-instance-name (sym-cat ?class " " (implode$ ?names))))
  (if (instance-existp ?name) then ?name else (make-instance ?name of ?class)))

; Each pair's best run of a benchmark with the same options.
(deffunction best-runs (?get ?is-better)
  (do-for-all-instances ((?run PAIR)) (numberp (send ?run ?get))
    (bind ?pair (get-instance PAIRING (class ?run) (str-cat ?run:option_id)
                              (sort is-after ?run:node_id)))
    (bind ?best (send ?pair get-best))
    (if (or (not ?best) (funcall ?is-better (send ?run ?get) (send ?best ?get)))
      then (send ?pair put-best ?run)))
  (bind ?runs (create$))
  (do-for-all-instances ((?pair PAIRING)) TRUE
    (bind ?runs ?runs ?pair:best)
    (unmake-instance ?pair))
  ?runs)

(deffunction add-figure (?run ?benchmark ?option-set ?ability ?value)
  (bind ?nodes (sort is-after (send ?run get-node_id)))
  (bind ?pairing (get-instance PAIRING ?nodes))
  (send ?pairing put-node_id ?nodes)
  (bind ?ends (create$))
  (progn$ (?node ?nodes)
    (bind ?ends ?ends (kind-in-run (symbol-to-instance-name (sym-cat ?node)))))
  (bind ?measure (str-cat ?benchmark " " ?option-set " " ?ability))
  (bind ?kind (get-instance KIND ?measure (sort is-after ?ends)))
  (send ?kind put-benchmark ?measure)
  (send ?kind put-ends ?ends)
  (bind ?time (time-of-run ?run))
  (bind ?is-timed (instance-existp ?time))
  (bind ?round (get-instance ROUND ?ability (if ?is-timed then (send ?time get-round) else ?run)))
  (bind ?collection (if ?is-timed then (send ?time get-collection) else 0))
  (send ?pairing put-collection (max ?collection (send ?pairing get-collection)))
  (slot-insert$ ?pairing figures 1
    (make-instance of FIGURE
      (run ?run) (pairing ?pairing) (collection ?collection) (round ?round) (kind ?kind)
      (benchmark ?benchmark) (ability ?ability) (value ?value)
      (speed (if (not ?value) then 0 else (if (eq ?ability latency) then (/ 1 ?value) else ?value))))))

(deffunction bandwidth-of (?benchmark) (if (eq ?benchmark quillon_bibw) then both-ways else one-way))

(deffunction add-bandwidth (?run ?benchmark ?option-set ?value)
  (if (and (numberp ?value) (> ?value 0))
    then (add-figure ?run ?benchmark ?option-set (bandwidth-of ?benchmark) ?value)))

(deffunction add-latency (?run ?benchmark ?option-set ?value)
  (if (and (numberp ?value) (> ?value 0))
    then (add-figure ?run ?benchmark ?option-set latency ?value)))

(deffunction add-time-out (?run ?benchmark ?option-set)
  (add-figure ?run ?benchmark ?option-set
              (if (eq ?benchmark quillon_latency) then latency else (bandwidth-of ?benchmark)) FALSE))

; A figure is slow below these shares of the usual speed, or of the highest.
(deffunction share-of-usual (?figure) (if (eq (send ?figure get-ability) latency) then 0.2 else 0.5))
(deffunction share-of-best (?figure) (if (eq (send ?figure get-ability) latency) then 0.125 else 0.2))

(deffunction is-slower (?a ?b) (< (send ?a get-speed) (send ?b get-speed)))

; A pair may be measured several times, and other jobs may use the network meanwhile: its best figure
; counts. A slow node spoils two pairs, which are most of those of a small cluster. So the usual
; figure isn't the middle one, but that which only a quarter of the pairs surpass.
(deffunction rank-pairs (?kind)
  (bind ?best (create$))
  (bind ?measured 0)
  (progn$ (?figure (sort is-slower (find-all-instances ((?figure FIGURE)) (eq ?figure:kind ?kind))))
    (bind ?pairing (send ?figure get-pairing))
    (if (neq (send ?pairing get-kind) ?kind)
      then
        (send ?pairing put-kind ?kind)
        (send ?pairing put-best ?figure)
        (bind ?best ?best ?figure)
        (if (> (send ?figure get-speed) 0) then (bind ?measured (+ ?measured 1))))
    (send (send ?pairing get-best) put-slowest (send ?figure get-speed)))
  (send ?kind put-best ?best)
  (send ?kind put-usual (+ 1 (div ?measured 4))))

; The kinds that show what one should reach. Alike nodes should be as fast with each other as with
; others, but not the other way round: those may have a slower network.
(deffunction measures-of (?kind)
  (bind ?ends (send ?kind get-ends))
  (bind ?benchmark (send ?kind get-benchmark))
  (if (neq (nth$ 1 ?ends) (nth$ 2 ?ends)) then (return (create$ ?kind)))
  (create$ ?kind (find-all-instances ((?other KIND))
                   (and (neq (instance-name ?other) ?kind) (eq ?other:benchmark ?benchmark)
                        (member$ (nth$ 1 ?ends) ?other:ends)))))

(deffunction usual-speed ($?kinds)
  (bind ?speed 0)
  (progn$ (?kind ?kinds)
    (bind ?speed (max ?speed (send (nth$ (send ?kind get-usual) (send ?kind get-best)) get-speed))))
  ?speed)

; Gives a kind's figures their pace, and tells their rounds of them. What all ran in one round isn't
; known to be usual: then other kinds tell.
(deffunction rate-rounds (?kind)
  (bind ?measures (measures-of ?kind))
  (bind ?round (send (nth$ 1 (send ?kind get-best)) get-round))
  (if (not (any-instancep ((?figure FIGURE))
             (and (neq ?figure:round ?round) (member$ ?figure:kind ?measures))))
    then
      (bind ?benchmark (send ?kind get-benchmark))
      (bind ?measures (find-all-instances ((?other KIND)) (eq ?other:benchmark ?benchmark))))
  (bind ?usual (usual-speed ?measures))
  (do-for-all-instances ((?figure FIGURE)) (eq ?figure:kind ?kind)
    (send ?figure put-pace (if (= ?usual 0) then 0 else (/ ?figure:speed ?usual)))
    (bind ?round ?figure:round)
    (bind ?fastest (send ?round get-fastest))
    (if (or (= (length$ ?fastest) 0) (neq (send (nth$ 1 ?fastest) get-kind) ?kind))
      then (slot-insert$ ?round fastest 1 ?figure)
      else (if (is-slower (nth$ 1 ?fastest) ?figure) then (slot-replace$ ?round fastest 1 1 ?figure)))
    (if (not (member$ ?figure:pairing (send ?round get-pairings)))
      then (slot-insert$ ?round pairings 1 ?figure:pairing))))

; The first of the figures, fastest first, of which this one has a smaller share. A pair that was as
; slow itself in another run is no measure: then the nodes are busy.
(deffunction find-better (?figure ?share $?others)
  (bind ?speed (send ?figure get-speed))
  (progn$ (?other ?others)
    (if (>= ?speed (* ?share (send ?other get-speed))) then (return FALSE))
    (if (> (send ?other get-slowest) ?speed) then (return ?other)))
  FALSE)

; A figure that shows this one to be slow, else FALSE. Of few pairs, two slow nodes spoil the usual
; figure too: then the best tells, with a margin that a lucky pair doesn't reach. Among more pairs one
; may be far better than all others, as virtual nodes of the same host are.
(deffunction find-measure (?figure $?measures)
  (progn$ (?measure ?measures)
    (bind ?best (send ?measure get-best))
    (bind ?better (find-better ?figure (share-of-usual ?figure)
                               (subseq$ ?best (send ?measure get-usual) (length$ ?best))))
    (if (and (not ?better) (<= (length$ ?best) 5))
      then (bind ?better (find-better ?figure (share-of-best ?figure) ?best)))
    (if ?better then (return ?better)))
  FALSE)

; Whether a pair ran in this round that is usually much faster than this figure.
(deffunction is-usually-faster (?pairing ?round ?figure)
  (progn$ (?run (send ?pairing get-figures))
    (if (and (eq (send ?run get-round) ?round)
             (or (= (send ?run get-pace) 0)
                 (< (send ?figure get-speed)
                    (* (share-of-usual ?figure) (/ (send ?run get-speed) (send ?run get-pace))))))
      then (return TRUE)))
  FALSE)

; Whether other pairs ran in the round of this figure, and none was much faster. A pair with a slower
; network may keep its pace in a busy one, so it must also have the higher speed; nor does it show
; that a time was busy. A pair that is known to be slow tells neither.
(deffunction was-busy (?figure)
  (bind ?round (send ?figure get-round))
  (bind ?share (share-of-usual ?figure))
  (progn$ (?other (send ?round get-fastest))
    (if (and (< (send ?figure get-pace) (* ?share (send ?other get-pace)))
             (< (send ?figure get-speed) (* ?share (send ?other get-speed))))
      then (return FALSE)))
  (progn$ (?other (send ?round get-pairings))
    (if (and (neq ?other (send ?figure get-pairing))
             (not (member$ (send ?figure get-ability) (send ?other get-bad)))
             (is-usually-faster ?other ?round ?figure))
      then (return TRUE)))
  FALSE)

; Whether nothing tells a pair that is slow from times at which the network was busy.
(deffunction may-be-busy (?figure)
  (progn$ (?run (send (send ?figure get-pairing) get-figures))
    (if (and (eq (send ?run get-ability) (send ?figure get-ability)) (not (was-busy ?run)))
      then (return FALSE)))
  TRUE)

(deffunction describe-shortfall (?figure)
  (bind ?better (send ?figure get-better))
  (bind ?benchmark (send ?figure get-benchmark))
  (bind ?unit (if (eq (send ?figure get-ability) latency) then "microseconds" else "MB/s"))
  (if (send ?figure get-value)
    then (format nil "%s gives %g %s (%g elsewhere)" ?benchmark (send ?figure get-value) ?unit
                 (send ?better get-value))
    else (format nil "%s runs out of time (%g %s elsewhere)" ?benchmark (send ?better get-value) ?unit)))

(deffunction add-shortfall (?figure)
  (bind ?pairing (send ?figure get-pairing))
  (bind ?run (send ?figure get-run))
  (slot-insert$ ?pairing bad 1 (send ?figure get-ability))
  (slot-insert$ ?pairing row-id 1 (send ?run get-row-id))
  (slot-insert$ ?pairing row-db 1 (send ?run get-row-db))
  (slot-insert$ ?pairing shortfalls 1 (describe-shortfall ?figure))
  (send ?pairing put-run ?run)
  (send ?pairing put-benchmark (send ?figure get-benchmark)))

(deffunction add-unknown (?figure)
  (add-untold (send ?figure get-run) (send ?figure get-benchmark)
              "all alike pairs were slow while it ran, so run it again"))

; Whether the pair was well in another benchmark, then or later.
(deffunction is-well-elsewhere (?figure)
  (progn$ (?other (send (send ?figure get-pairing) get-figures))
    (if (and (eq (send ?other get-better) FALSE)
             (eq (send ?other get-ability) (send ?figure get-ability))
             (>= (send ?other get-collection) (send ?figure get-collection)))
      then (return TRUE)))
  FALSE)

; Notes which pairs are slow, unless another benchmark shows that they were only busy. Returns the
; figures that a busy network may explain.
(deffunction add-shortfalls ($?slow)
  (bind ?unknown (create$))
  (progn$ (?figure ?slow)
    (if (not (is-well-elsewhere ?figure))
      then (if (may-be-busy ?figure) then (bind ?unknown ?unknown ?figure) else (add-shortfall ?figure))))
  ?unknown)

; Makes pairings of the figures, which are then forgotten.
(deffunction compare-figures ()
  (bind ?slow (create$))
  (bind ?kinds (find-all-instances ((?kind KIND)) TRUE))
  (progn$ (?kind ?kinds) (rank-pairs ?kind))
  (progn$ (?kind ?kinds)
    (rate-rounds ?kind)
    (bind ?measures (measures-of ?kind))
    (progn$ (?figure (send ?kind get-best))
      (bind ?better (find-measure ?figure ?measures))
      (send ?figure put-better ?better)
      (if ?better
        then (bind ?slow ?slow ?figure)
        else (send (send ?figure get-pairing) put-is-good TRUE))))
  (while (< (length$ (bind ?unknown (add-shortfalls ?slow))) (length$ ?slow))
    (bind ?slow ?unknown)) ; a pair that is now known to be slow may settle another
  (progn$ (?figure ?slow) (add-unknown ?figure))
  (do-for-all-instances ((?instance FIGURE KIND ROUND)) TRUE
    (unmake-instance ?instance)))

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

; The nodes of a fast pairing, but for those that were slow in a later collection.
(deffunction still-fast (?pairing ?slow)
  (bind ?nodes (send ?pairing get-node_id))
  (progn$ (?other ?slow)
    (if (> (send ?other get-collection) (send ?pairing get-collection))
      then
        (progn$ (?node (send ?other get-node_id))
          (if (member$ ?node ?nodes) then (bind ?nodes (delete-member$ ?nodes ?node))))))
  ?nodes)

; What a node that is to blame explains tells nothing of the others. Those that ran with no other nodes
; may be slow as well.
(deffunction leave-unknown (?pairing ?blamed ?well)
  (progn$ (?node (send ?pairing get-node_id))
    (if (not (or (member$ ?node ?blamed) (member$ ?node ?well)
                 (any-instancep ((?other PAIRING))
                   (and (member$ ?node ?other:node_id) (not (share-a-member ?other:node_id ?blamed))))))
      then
        (add-untold (send ?pairing get-run) (send ?pairing get-benchmark)
                    "a node ran only with slow ones, so run it again when these are mended"))))

; A node that is to blame explains its pairings, and among the others the next may show. Slow
; pairings without such a node are findings of their own.
(deffunction report-slow-pairings (?node-id ?pair-id)
  (bind ?fast (create$))
  (bind ?well (create$)) ; also those that were slow later with a node that is to blame
  (bind ?slow (find-all-instances ((?pairing PAIRING)) (> (length$ ?pairing:shortfalls) 0)))
  (do-for-all-instances ((?pairing PAIRING)) (= (length$ ?pairing:shortfalls) 0)
    (if ?pairing:is-good
      then
        (bind ?well ?well ?pairing:node_id)
        (bind ?fast ?fast (still-fast ?pairing ?slow)))
    (unmake-instance ?pairing))
  (while (> (length$ (bind ?blamed (blame-nodes ?node-id (find-all-instances ((?slow PAIRING)) TRUE)
                                                ?fast)))
            0)
    (do-for-all-instances ((?pairing PAIRING)) (share-a-member ?pairing:node_id ?blamed)
      (leave-unknown ?pairing ?blamed ?well))
    (do-for-all-instances ((?pairing PAIRING)) (share-a-member ?pairing:node_id ?blamed)
      (unmake-instance ?pairing)))
  (do-for-all-instances ((?pairing PAIRING)) TRUE
    (report-pairing ?pair-id ?pairing (nth$ 1 ?pairing:node_id) (nth$ 2 ?pairing:node_id)
                    ?pairing:node_id)
    (unmake-instance ?pairing)))

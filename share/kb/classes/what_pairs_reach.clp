; Compares what pairs of nodes reach in benchmarks. It builds on uniformity.clp.

; Some name the node that started the run first.
(deffunction nodes-in-order (?run)
  (bind ?nodes (send ?run get-node_id))
  (bind ?first (nth$ 1 ?nodes))
  (bind ?second (nth$ 2 ?nodes))
  (if (> (str-compare (sym-cat ?first) (sym-cat ?second)) 0) then (create$ ?second ?first) else ?nodes))

(defclass BEST_RUN
  (is-a USER)
  (pattern-match non-reactive)
  (slot run))

; Each pair's best run of a benchmark with the same options.
(deffunction best-runs (?get ?is-better)
  (do-for-all-instances ((?run PAIR)) (numberp (send ?run ?get))
    (bind ?name (symbol-to-instance-name (sym-cat "best " (class ?run) " " ?run:option_id " "
                                                  (implode$ (nodes-in-order ?run)))))
    (if (not (instance-existp ?name))
      then (make-instance ?name of BEST_RUN (run ?run))
      else (if (funcall ?is-better (send ?run ?get) (send (send ?name get-run) ?get))
             then (send ?name put-run ?run))))
  (bind ?runs (create$))
  (do-for-all-instances ((?best BEST_RUN)) TRUE
    (bind ?runs ?runs ?best:run)
    (unmake-instance ?best))
  ?runs)

; What a benchmark with its options has measured in one collection. The lists have a value for each
; run, or two: of its nodes. The speed is higher when the figure is better.
(defclass PAIR_FIGURES
  (is-a USER)
  (pattern-match non-reactive)
  (slot benchmark)
  (slot unit)
  (slot runs (default-dynamic (new-list)))
  (slot rows (default-dynamic (new-list)))
  (slot nodes (default-dynamic (new-list)))
  (slot kinds (default-dynamic (new-list)))
  (slot speeds (default-dynamic (new-list))))

; A node that is to blame, or two whose pair is slow, with texts of what it was slow in.
(defclass SLOW_PAIR
  (is-a USER)
  (pattern-match non-reactive)
  (multislot node_id)
  (slot first)
  (slot second)
  (multislot row-id)
  (multislot row-db)
  (multislot shortfalls))

(deffunction add-figure (?run ?benchmark ?unit ?option-set ?value)
  (if (not (and (numberp ?value) (> ?value 0))) then (return))
  (bind ?name (symbol-to-instance-name
                (sym-cat "pairs " ?benchmark " " ?option-set " " ?unit " " (collection-of ?run))))
  (if (not (instance-existp ?name))
    then (make-instance ?name of PAIR_FIGURES (benchmark ?benchmark) (unit ?unit)))
  (bind ?figures (instance-address ?name))
  (append-to (send ?figures get-runs) ?run)
  (append-to (send ?figures get-rows) (nth$ 1 (send ?run get-row-id)))
  (append-to (send ?figures get-speeds) (if (eq ?unit "MB/s") then ?value else (/ 1 ?value)))
  (progn$ (?node (send ?run get-node_id))
    (append-to (send ?figures get-nodes) ?node)
    (append-to (send ?figures get-kinds) (kind-in-run (symbol-to-instance-name (sym-cat ?node))))))

(deffunction describe-shortfall (?figures ?speed ?usual)
  (bind ?benchmark (send ?figures get-benchmark))
  (bind ?unit (send ?figures get-unit))
  (bind ?power (if (eq ?unit "MB/s") then 1 else -1))
  (format nil "%s gives %g %s (%g elsewhere)" ?benchmark (** ?speed ?power) ?unit (** ?usual ?power)))

; blame: 1 or 2 for one of the nodes, 0 for the pair.
(deffunction add-shortfall (?run ?blame ?text)
  (bind ?nodes (if (= ?blame 0) then (nodes-in-order ?run) else (send ?run get-node_id)))
  (bind ?first (nth$ (max 1 ?blame) ?nodes))
  (bind ?second (nth$ (- 3 (max 1 ?blame)) ?nodes))
  (bind ?named (if (= ?blame 0) then ?nodes else (create$ ?first)))
  (bind ?name (symbol-to-instance-name (sym-cat "slow " (length$ ?named) " " ?first " " ?second)))
  (if (not (instance-existp ?name))
    then (make-instance ?name of SLOW_PAIR (node_id ?named) (first ?first) (second ?second)))
  (send ?name put-row-id (send ?name get-row-id) (send ?run get-row-id))
  (send ?name put-row-db (send ?name get-row-db) (send ?run get-row-db))
  (send ?name put-shortfalls (send ?name get-shortfalls) ?text))

(deffunction judge-figures (?figures)
  (bind ?runs (take-list (send ?figures get-runs)))
  (bind ?speeds (take-list (send ?figures get-speeds)))
  (bind ?found (find-slow-pairs (take-list (send ?figures get-rows)) (take-list (send ?figures get-nodes))
                                (take-list (send ?figures get-kinds)) ?speeds))
  (loop-for-count (?i 1 (div (length$ ?found) 3))
    (bind ?place (nth$ (- (* 3 ?i) 2) ?found))
    (bind ?run (nth$ ?place ?runs))
    (bind ?blame (nth$ (* 3 ?i) ?found))
    (if (= ?blame 3)
      then
        (add-untold ?run (send ?figures get-benchmark)
                    (str-cat "slow, but too few others were fast to tell why, perhaps as other jobs used the network: "
                             "run it again without them, after repairs, or with more nodes"))
      else
        (add-shortfall ?run ?blame
                       (describe-shortfall ?figures (nth$ ?place ?speeds) (nth$ (- (* 3 ?i) 1) ?found))))))

; The catalogue has the texts ID and ID-short, which get the pair's nodes and its shortfalls.
(deffunction report-slow-pairs (?node-id ?pair-id)
  (do-for-all-instances ((?figures PAIR_FIGURES)) TRUE
    (judge-figures ?figures)
    (unmake-instance ?figures))
  (do-for-all-instances ((?slow SLOW_PAIR)) TRUE
    (bind ?id (if (= (length$ ?slow:node_id) 1) then ?node-id else ?pair-id))
    (make-instance of SIGN
      (id ?id)
      (severity 50)
      (node_id ?slow:node_id) (row-id ?slow:row-id) (row-db ?slow:row-db)
      (message-args ?slow:first ?slow:second (listed ?slow:shortfalls 20))
      (short-message-id (str-cat ?id "-short")) (short-message-args ?slow:first ?slow:second)
      (remedy-id "fabric-slow-remedy"))
    (unmake-instance ?slow)))

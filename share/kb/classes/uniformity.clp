; Finds what differs between nodes that should be alike: those with the same roles, the
; same architecture and the same subcluster. A rule says what is compared:
;
;     (defrule pci-express-differs
;       "Not all nodes of a role have the same generation of PCI Express."
;       =>
;       (compare-values (id "pci-express-differs") TESKET version "PCI Express generation"))
;
; That makes a SIGN for each node that isn't like most others; where no value is more
; frequent than all others, none is. The catalogue has three texts for it:
;
;     pci-express-differs         gets "PCI Express generation is 3 (4 elsewhere)"
;     pci-express-differs-short   gets "PCI Express generation"
;     pci-express-differs-remedy
;
; The value `any` differs from no other. A node takes no part in what is compared from a provider
; that is unknown there: it has no such fact, or `any` for these values (add-told).
;
; A list with a value for each line of an output is made with new-list, append-to and take-list:
; `bind` and `slot-insert$` copy the whole list for each value that they add.

; What some nodes of a kind have in common: names with their values, side by side. It exists
; only while they are compared.
(defclass CONTENT
  (is-a USER)
  (pattern-match non-reactive)
  (slot kind)
  (multislot names)
  (multislot values)
  (multislot facts)
  (multislot items)
  (multislot details))

; Single values of a node before they are one content.
(defclass COLLECTED
  (is-a USER)
  (pattern-match non-reactive)
  (slot fact)
  (slot names (default-dynamic (new-list)))
  (slot values (default-dynamic (new-list))))

(defmessage-handler COLLECTED add (?name ?value)
  (append-to ?self:names ?name)
  (append-to ?self:values ?value))

; A name under which some node has a value, with the providers that tell it.
(defclass TOLD
  (is-a USER)
  (pattern-match non-reactive)
  (slot what)
  (multislot providers))

; The name of a node's COLLECTED.
(deffunction values-of (?node)
  (symbol-to-instance-name (sym-cat "values of " ?node)))

; "a, b, c and 4 more"
(deffunction listed (?items ?shown)
  (bind ?text "")
  (progn$ (?item (subseq$ ?items 1 ?shown))
    (bind ?text (str-cat ?text (if (= ?item-index 1) then "" else ", ") ?item)))
  (if (> (length$ ?items) ?shown)
    then (str-cat ?text " and " (- (length$ ?items) ?shown) " more")
    else ?text))

; Facts are compared when their nodes are of the same kind.
(deffunction kind-of-node (?name)
  (if (instance-existp ?name)
    then (sym-cat (send ?name get-subcluster) " " (send ?name get-architecture) " "
                  (implode$ (send ?name get-role)))
    else unknown))

; In a run across nodes, those of other node groups are kinds of their own.
(deffunction kind-in-run (?name)
  (sym-cat (if (instance-existp ?name) then (class ?name)) (kind-of-node ?name)))

(deffunction kind-of (?fact) (kind-of-node (node-of ?fact)))

(deffunction take-in-as (?kind ?fact ?names ?values)
  (bind ?content (symbol-to-instance-name (sym-cat ?kind " " (list-key ?names ?values))))
  (if (instance-existp ?content)
    then (slot-insert$ ?content facts 1 ?fact)
    else (make-instance ?content of CONTENT (kind ?kind) (names ?names) (values ?values) (facts ?fact))))

; What one provider has told with the same option set on nodes of the same kind.
(deffunction kind-of-result (?fact) (sym-cat (kind-of ?fact) " " (send ?fact get-option-id) " "))

; Takes in what a node has. Only what has the same mark, if there is one, is compared.
(deffunction take-in (?fact ?names ?values $?mark)
  (take-in-as (sym-cat (kind-of-result ?fact) (implode$ ?mark)) ?fact ?names ?values))

; A node lacks or has something, which the details describe and the items name.
(deffunction report-difference (?id ?fact ?items ?details)
  (make-instance of SIGN
    (id ?id)
    (node_id (send ?fact get-node_id)) (row-id (send ?fact get-row-id)) (row-db (send ?fact get-row-db))
    (message-args (listed ?details 20))
    (short-message-id (str-cat ?id "-short")) (short-message-args (listed ?items 3))
    (remedy-id (str-cat ?id "-remedy"))))

; Compares the nodes of each kind by what was taken in, which is then forgotten. Options:
; settings  of identities and counters, which most nodes have values of their own for, only the
;           presence is compared.
; needed    what one node has all must have: a node that lacks it differs also where most do. So
;           does one with a symbol in place of a string.
(deffunction compare-contents (?id $?options)
  (bind ?kinds (create$))
  (do-for-all-instances ((?content CONTENT)) (not (member$ ?content:kind ?kinds))
    (bind ?kinds ?kinds ?content:kind))
  (progn$ (?kind ?kinds)
    (progn$ (?content (find-differences
                        (find-all-instances ((?content CONTENT)) (eq ?content:kind ?kind))
                        (member$ settings ?options) (member$ needed ?options)))
      (progn$ (?fact (send ?content get-facts))
        (report-difference ?id ?fact (send ?content get-items) (send ?content get-details)))))
  (do-for-all-instances ((?content CONTENT)) TRUE
    (unmake-instance ?content)))

; The functions for rules. The first takes facts that hold two lists side by side: one of
; names, one of values.
(deffunction compare-lists (?id ?class ?names ?values $?options)
  (do-for-all-instances ((?fact ?class)) TRUE
    (take-in ?fact (send ?fact (sym-cat get- ?names)) (send ?fact (sym-cat get- ?values))))
  (compare-contents ?id ?options))

; What is in a list.
(deffunction compare-members (?id ?class ?slot)
  (do-for-all-instances ((?fact ?class)) TRUE
    (bind ?members (send ?fact (sym-cat get- ?slot)))
    (bind ?present (new-list))
    (progn$ (?member ?members)
      (append-to ?present present))
    (take-in ?fact ?members (take-list ?present)))
  (compare-contents ?id))

; One value a node, which the message calls by the label; a list counts as one.
(deffunction compare-values (?id ?class ?slot ?label)
  (do-for-all-instances ((?fact ?class)) TRUE
    (bind ?values (create$ (send ?fact (sym-cat get- ?slot))))
    (take-in ?fact (create$ ?label) (create$ (listed ?values (length$ ?values)))))
  (compare-contents ?id))

; Single values, which compare-collected puts together for each node. Of two with the same name the
; first counts.
(deffunction add-value (?fact ?name ?value)
  (bind ?node (values-of (nth$ 1 (send ?fact get-node_id))))
  (if (not (instance-existp ?node))
    then (make-instance ?node of COLLECTED (fact ?fact)))
  (send (instance-address ?node) add ?name ?value))

; The same where the values of a node come from several providers: it is still compared by those
; that are known.
(deffunction add-told (?fact ?name ?value $?providers)
  (if (is-known ?fact ?providers)
    then
      (add-value ?fact ?name ?value)
      (bind ?told (symbol-to-instance-name (sym-cat "told " ?name)))
      (if (not (instance-existp ?told))
        then (make-instance ?told of TOLD (what ?name) (providers ?providers)))))

(deffunction compare-collected (?id $?options)
  (do-for-all-instances ((?node NODE))
    (and (> (length$ ?node:unknown) 0) (instance-existp (values-of (nth$ 1 ?node:node_id))))
    (do-for-all-instances ((?told TOLD)) (share-a-member ?told:providers ?node:unknown)
      (add-value ?node ?told:what any)))
  (do-for-all-instances ((?told TOLD)) TRUE
    (unmake-instance ?told))
  (do-for-all-instances ((?node COLLECTED)) TRUE
    ; A run across nodes tells only of those that it had: what it says is compared within it.
    (take-in-as (sym-cat (kind-of ?node:fact) " " (run-of ?node:fact)) ?node:fact
                (take-list ?node:names) (take-list ?node:values))
    (unmake-instance ?node))
  (compare-contents ?id ?options))

; Facts that hold a name with its value, on the nodes where the provider has told something, be it
; nothing: some may have no such fact. A condition is a slot and the value it must have; options may follow.
(deffunction compare-facts (?id ?provider ?class ?name ?value $?condition)
  (do-for-all-instances ((?node NODE)) (not (member$ ?provider ?node:unknown))
    (make-instance (values-of (nth$ 1 ?node:node_id)) of COLLECTED (fact ?node)))
  (bind ?get-name (sym-cat get- ?name))
  (bind ?get-value (sym-cat get- ?value))
  (bind ?get-condition (sym-cat get- (nth$ 1 ?condition)))
  ; Among many facts a name is slow to find: addresses are kept, a node's while its facts last.
  (bind ?node FALSE)
  (do-for-all-instances ((?found ?class)) TRUE
    (if (neq ?node ?found:node_id)
      then
        (bind ?node ?found:node_id)
        (bind ?collected (values-of (nth$ 1 ?node)))
        (bind ?collected (if (instance-existp ?collected) then (instance-address ?collected))))
    (bind ?fact (instance-address ?found))
    (if (and ?collected
             (or (= (length$ ?condition) 0) (eq (send ?fact ?get-condition) (nth$ 2 ?condition))))
      then (send ?collected add (send ?fact ?get-name) (send ?fact ?get-value))))
  (compare-collected ?id (rest$ (rest$ ?condition))))

; The versions of components. A compiler and its runtime library bear the same name.
(deffunction compare-components (?id ?class)
  (do-for-all-instances ((?node ?class)) TRUE
    (progn$ (?tool ?node:toolnames)
      (bind ?is-library (and (eq ?class PARVEX_VERSIONS)
                             (eq (nth$ ?tool-index ?node:types) SHARED_OBJECT)))
      (add-told ?node (str-cat ?tool (if ?is-library then " library" else ""))
                (nth$ ?tool-index ?node:versions) (nth$ ?tool-index ?node:providers))))
  (compare-collected ?id))

; Tells which units of a type, ".service" or ".mount", run on half of the alike nodes or more,
; but not on one.
(deffunction compare-units (?id ?type)
  (do-for-all-instances ((?fact SYSCTL_STATUS)) TRUE
    (bind ?items (create$))
    (bind ?details (create$))
    (progn$ (?name ?fact:missing)
      (if (str-index ?type ?name)
        then
          (bind ?items ?items ?name)
          (bind ?details ?details (str-cat ?name " is missing (active elsewhere)"))))
    (if (> (length$ ?items) 0) then (report-difference ?id ?fact ?items ?details))))

; Finds nodes whose result is below a share of the middle one of their kind. Subclasses are other
; benchmarks; each is called as its provider.
(deffunction find-slow (?id ?class ?label ?lowest)
  (bind ?unjudged (find-all-instances ((?fact ?class))
                    (and (eq (class ?fact) ?class) (> (send ?fact get-result) 0))))
  (while (> (length$ ?unjudged) 0)
    (bind ?kind (kind-of-result (nth$ 1 ?unjudged)))
    (bind ?peers (create$))
    (bind ?results (create$))
    (bind ?others (create$))
    (progn$ (?run ?unjudged)
      (if (eq (kind-of-result ?run) ?kind)
        then (bind ?peers ?peers ?run) (bind ?results ?results (send ?run get-result))
        else (bind ?others ?others ?run)))
    (bind ?usual (nth$ (+ 1 (div (length$ ?results) 2)) (sort > ?results)))
    (progn$ (?run ?peers)
      (bind ?share (/ (send ?run get-result) ?usual))
      (if (< ?share ?lowest)
        then
          (make-instance of SIGN
            (id ?id)
            (node_id (send ?run get-node_id))
            (row-id (send ?run get-row-id)) (row-db (send ?run get-row-db))
            (message-args ?label (round (* 100 ?share)))
            (short-message-id (str-cat ?id "-short")) (short-message-args ?label)
            (remedy-id (str-cat ?id "-remedy")))))
    (bind ?unjudged ?others)))

; What a node saw of its peers in one run: their names with their addresses. All views of a run are
; compared with each other, and not with those of another: addresses may have changed between.
(defclass VIEW
  (is-a CONTENT ROW)
  (pattern-match non-reactive)
  (slot viewer)
  (slot run)
  (slot peers (default-dynamic (new-list)))
  (slot addresses (default-dynamic (new-list))))

(deffunction view-of (?node ?run)
  (symbol-to-instance-name (sym-cat "view of " ?node " in " ?run)))

; The peers know the node "localhost" by its alias.
(deffunction is-called (?node ?name)
  (bind ?host (symbol-to-instance-name (sym-cat ?node)))
  (or (eq ?name ?node)
      (and (eq ?node localhost) (instance-existp ?host) (member$ ?name (send ?host get-alias)))))

(deffunction address-seen (?view ?peer)
  (bind ?at (member$ ?peer (send ?view get-names)))
  (if ?at then (nth$ ?at (send ?view get-values))))

; Whether the view has an address by which nodes reach others: those are strings.
(deffunction finds-some (?view)
  (progn$ (?address (send ?view get-values))
    (if (stringp ?address) then (return TRUE)))
  FALSE)

(deffunction runs-programs (?name)
  (bind ?host (symbol-to-instance-name (sym-cat ?name)))
  (and (instance-existp ?host)
       (share-a-member (create$ compute enhanced) (send ?host get-role))))

; Whether others of the run have seen the peer too. Its own view is none of them, so two are asked.
(deffunction is-seen-by (?others ?peer)
  (progn$ (?other (subseq$ ?others 1 2))
    (if (and (neq (send ?other get-viewer) ?peer) (address-seen ?other ?peer))
      then (return TRUE)))
  FALSE)

; Of a kind with two views of a peer, neither is usual: then others of the run tell which is right,
; unless they know the peer by another network than both.
(deffunction witnesses-of (?view)
  (bind ?kind (send ?view get-kind))
  (subseq$ (find-all-instances ((?other VIEW))
             (and (neq ?other:kind ?kind) (= ?other:run (send ?view get-run))))
           1 4))

(deffunction views-without (?views ?peer)
  (bind ?others (create$))
  (progn$ (?view ?views)
    (if (neq (send ?view get-viewer) ?peer) then (bind ?others ?others ?view)))
  ?others)

(deffunction agrees-elsewhere (?view ?other ?peer)
  (progn$ (?name (send ?view get-names))
    (bind ?address (nth$ ?name-index (send ?view get-values)))
    (if (and (neq ?name ?peer) (neq ?address any) (eq ?address (address-seen ?other ?name)))
      then (return TRUE)))
  FALSE)

; A witness counts for each of the two with which it agrees on another peer, as it knows their network
; then; a single one must know that of both.
(deffunction is-confirmed-by (?witnesses ?two ?peer ?address)
  (bind ?votes 0)
  (progn$ (?looker ?two)
    (progn$ (?other (views-without ?witnesses ?peer))
      (if (agrees-elsewhere ?looker ?other ?peer)
        then (bind ?votes (+ ?votes (if (eq (address-seen ?other ?peer) ?address) then 1 else -1))))))
  (> ?votes 1))

; A difference lasts until the node sees another address, or the same one is compared anew: a later
; run may have been without that peer, or without a third node.
(defmessage-handler VIEW forget-outdated ()
  (bind ?gone (new-list))
  (bind ?kind (send ?self get-kind))
  (bind ?alike (find-all-instances ((?other VIEW)) (eq ?other:kind ?kind)))
  (if (<= (length$ ?alike) 3)
    then
      (bind ?witnesses (witnesses-of ?self))
      (progn$ (?item (send ?self get-items))
        (bind ?peer (sym-cat ?item))
        (bind ?lookers (views-without ?alike ?peer))
        (if (and (= 2 (length$ ?lookers))
                 (stringp (address-seen ?self ?peer))
                 (is-confirmed-by ?witnesses ?lookers ?peer (address-seen ?self ?peer)))
          then (append-to ?gone ?item))))
  (do-for-all-instances ((?later VIEW))
    (and (eq ?later:viewer ?self:viewer) (> ?later:run (send ?self get-run)))
    (bind ?others (find-all-instances ((?other VIEW))
                    (and (eq ?other:kind ?later:kind) (neq ?other:viewer ?later:viewer))))
    (progn$ (?item (send ?self get-items))
      (bind ?peer (sym-cat ?item))
      (bind ?address (address-seen ?later ?peer))
      (if (or (and ?address (neq ?address (address-seen ?self ?peer)))
              (is-seen-by ?others ?peer))
        then (append-to ?gone ?item))))
  (bind ?gone (take-list ?gone))
  (bind ?items (new-list))
  (bind ?details (new-list))
  (bind ?all-details (send ?self get-details))
  (progn$ (?item (send ?self get-items))
    (if (not (member$ ?item ?gone))
      then
        (append-to ?items ?item)
        (append-to ?details (nth$ ?item-index ?all-details))))
  (send ?self put-items (take-list ?items))
  (send ?self put-details (take-list ?details)))

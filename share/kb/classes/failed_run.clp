; What is unknown is no fault. The engine reports it as missing data.

; A result that a rule can't judge, with the reason.
(defclass UNTOLD_RUN
  (is-a ROW)
  (slot provider)
  (slot reason (default "")))

; One of which the provider has failed, or has looked for its program in vain. For many that is an
; answer, so there is no reason to call it unknown.
(defclass FAILED_RUN
  (is-a UNTOLD_RUN)
  (slot exit-code (default 0)) ; 124 where it ran out of time
  (slot lacks-program (default FALSE)))

(deffunction add-untold (?fact ?provider ?reason)
  (make-instance of UNTOLD_RUN
    (provider ?provider) (reason ?reason) (node_id (send ?fact get-node_id))
    (row-id (send ?fact get-row-id)) (row-db (send ?fact get-row-db))))

(deffunction share-a-member (?some ?others)
  (progn$ (?one ?some)
    (if (member$ ?one ?others) then (return TRUE)))
  FALSE)

; Generated rules and classes of a site may be older than this file, and name these.
(deffunction has-failed (?fact) FALSE)
(defclass LASTING_ROW (is-a ROW))

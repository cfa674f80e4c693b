; What is unknown is no fault. What a provider printed before it failed may lack anything, so the
; facts that were made of it give no verdict and have no vote on what is usual.

; A row whose provider has failed, or couldn't look; the engine reports it as missing data.
(defclass FAILED_RUN
  (is-a USER)
  (multislot node_id)
  (slot provider)
  (slot option-id)
  (slot exit-code)
  (multislot row-id)
  (multislot row-db))

; A row that a rule can't judge; the engine reports it likewise, with the reason.
(defclass UNTOLD_RUN
  (is-a USER)
  (slot provider)
  (slot reason)
  (multislot row-id)
  (multislot row-db))

(deffunction add-untold (?run ?provider ?reason)
  (make-instance of UNTOLD_RUN
    (provider ?provider) (reason ?reason)
    (row-id (send ?run get-row-id)) (row-db (send ?run get-row-db))))

; Row ids count within one database only.
(deffunction row-keys (?ids ?databases)
  (bind ?keys (create$))
  (progn$ (?id ?ids)
    (bind ?keys ?keys (sym-cat ?id " of " (nth$ ?id-index ?databases))))
  ?keys)

(deffunction share-a-member (?some ?others)
  (progn$ (?one ?some)
    (if (member$ ?one ?others) then (return TRUE)))
  FALSE)

; For rules on facts that outlast that, as generated ones may be: whether anything that the fact rests
; on has failed. The runs are known only when rules act.
(deffunction has-failed (?fact)
  (if (not (subclassp (class ?fact) LASTING_ROW)) then (return FALSE))
  (bind ?databases (send ?fact get-row-db))
  (progn$ (?id (send ?fact get-row-id))
    (bind ?database (nth$ ?id-index ?databases))
    (if (any-instancep ((?run FAILED_RUN))
          (and (member$ ?id ?run:row-id) (member$ ?database ?run:row-db)))
      then (return TRUE)))
  FALSE)

; It comes before all other rules. As a pattern the facts would cost time also where nothing failed.
(defrule forget-failed-runs
  (declare (salience 10000))
  (exists (object (is-a FAILED_RUN)))
  =>
  (bind ?failed (new-list))
  (do-for-all-instances ((?run FAILED_RUN)) TRUE
    (append-to ?failed (expand$ (row-keys ?run:row-id ?run:row-db))))
  (bind ?failed (take-list ?failed))
  (do-for-all-instances ((?fact ROW))
    (and (share-a-member (row-keys ?fact:row-id ?fact:row-db) ?failed)
         (not (subclassp (class ?fact) LASTING_ROW)))
    (unmake-instance ?fact)))

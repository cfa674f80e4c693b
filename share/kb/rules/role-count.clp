; The site's configuration says how many there should be. The facts count the nodes of a node group.
(defrule role-count
  "There aren't as many nodes of a role as expected."
  =>
  (progn$ (?role (create$ application control storage))
    (bind ?others (length$ (find-all-instances ((?host HOST))
                             (and (eq (class ?host) HOST) (member$ ?role ?host:role)))))
    (bind ?class (sym-cat ROLES- ?role))
    (bind ?count (sym-cat get-node-count- ?role))
    (bind ?expected (sym-cat get-expected-node-count- ?role))
    (do-for-instance ((?roles ?class))
      (and (numberp (send ?roles ?expected))
           (<> (send ?roles ?expected) (+ ?others (send ?roles ?count))))
      (make-instance of SIGN
        (id "role-count")
        (severity 50)
        (message-args ?role (+ ?others (send ?roles ?count)) (send ?roles ?expected))
        (short-message-id "role-count-short") (short-message-args ?role)
        (remedy-id "role-count-remedy")))))

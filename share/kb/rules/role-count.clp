; The site's configuration says how many there should be.
(defrule role-count
  "There aren't as many nodes of a role as expected."
  =>
  (progn$ (?role (create$ application control storage))
    (bind ?class (sym-cat ROLES- ?role))
    (bind ?count (sym-cat get-node-count- ?role))
    (bind ?expected (sym-cat get-expected-node-count- ?role))
    (do-for-instance ((?roles ?class))
      (and (numberp (send ?roles ?expected)) (<> (send ?roles ?expected) (send ?roles ?count)))
      (make-instance of SIGN
        (id "role-count")
        (severity 50)
        (message-args ?role (send ?roles ?count) (send ?roles ?expected))
        (short-message-id "role-count-short") (short-message-args ?role)
        (remedy-id "role-count-remedy")))))

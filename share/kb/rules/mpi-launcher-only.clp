; The provider tells it behind the launcher's path: "/usr/bin/mpirun (alone: there is no mpicc)". A real
; program that another node has built, and that ran here too, has tested the library.
(defrule mpi-launcher-only
  "No MPI program could be built on a node, so only its launcher was tested."
  (object (is-a QUARRANT) (node_id $?node) (row-id $?row) (row-db $?db)
          (stderr "") (mpi_path ?path&:(str-index "(alone: " ?path)))
  =>
  (if (not (any-instancep ((?run PENNICK))
             (and (eq ?run:node_id ?node) (eq ?run:status PASS) (eq ?run:stderr "")
                  (neq (str-cat ?run:velloc_fabrics) "no"))))
    then
      (make-instance of SIGN
        (id "mpi-launcher-only")
        (node_id ?node) (row-id ?row) (row-db ?db)
        (message-args (sub-string (+ (str-index "(alone: " ?path) 8) (- (str-length ?path) 1) ?path))
        (remedy-id "mpi-launcher-only-remedy"))))

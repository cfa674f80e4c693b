(defrule benchmark-without-result
  "A benchmark has run without a result."
  =>
  (progn$ (?slot (create$ flops ops perf bandwidth))
    (progn$ (?class (switch ?slot
                      (case flops then (create$ HARLEN MOSSEL))
                      (case ops then (create$ TORVANE8 TORVANE16))
                      (case perf then (create$ YARREL THESSEL))
                      (default (create$ CORVLE))))
      (do-for-all-instances ((?result ?class)) (<= (send ?result (sym-cat get- ?slot)) 0)
        (make-instance of SIGN
          (id "benchmark-without-result")
          (node_id ?result:node_id) (row-id ?result:row-id) (row-db ?result:row-db)
          (message-args (lowcase ?class) ?result:stderr)
          (short-message-id "benchmark-without-result-short") (short-message-args (lowcase ?class))
          (remedy-id "benchmark-without-result-remedy"))))))

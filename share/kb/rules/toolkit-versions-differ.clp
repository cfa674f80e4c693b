; A compiler and its runtime library bear the same name.
(defrule toolkit-versions-differ
  "Compilers and their libraries don't have the same versions on all nodes of a role."
  =>
  (do-for-all-instances ((?node PARVEX_VERSIONS)) TRUE
    (progn$ (?tool ?node:toolnames)
      (bind ?is-library (eq (nth$ ?tool-index ?node:types) SHARED_OBJECT))
      (add-value ?node (str-cat ?tool (if ?is-library then " library" else ""))
                 (nth$ ?tool-index ?node:versions))))
  (compare-collected (id "toolkit-versions-differ")))

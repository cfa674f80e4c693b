; A node without a result of the system's cache has a fact all the same, of LD_LIBRARY_PATH alone.
(defrule libraries-differ
  "Programs don't find the same shared libraries on all nodes of a role."
  =>
  (do-for-all-instances ((?node MARROCK)) (is-known ?node marrock)
    ; A file may have no version in its name.
    (take-in ?node ?node:libraries (replace-member$ ?node:versions "present" "none")))
  (compare-contents (id "libraries-differ")))

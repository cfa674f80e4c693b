; Without a figure of the maker's the other nodes show what is possible.
(defrule slower-than-others
  "A node's benchmark results are more than a tenth below those of most nodes of its role."
  =>
  (find-slow (id "slower-than-others") HARLEN "matrix multiplication (double precision)")
  (find-slow (id "slower-than-others") MOSSEL "matrix multiplication (single precision)")
  (find-slow (id "slower-than-others") TORVANE8 "matrix multiplication (8-bit integers)")
  (find-slow (id "slower-than-others") TORVANE16 "matrix multiplication (16-bit integers)")
  (find-slow (id "slower-than-others") YARREL "conjugate gradients")
  (find-slow (id "slower-than-others") CORVLE "file system bandwidth"))

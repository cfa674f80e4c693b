; Without a figure of the maker's the other nodes show what is possible. When all use a shared file
; system at once, healthy nodes get unequal parts of it.
(defrule slower-than-others
  "A node's benchmark results are far below those of most nodes of its role."
  =>
  (find-slow (id "slower-than-others") HARLEN "matrix multiplication (double precision)" 0.9)
  (find-slow (id "slower-than-others") MOSSEL "matrix multiplication (single precision)" 0.9)
  (find-slow (id "slower-than-others") TORVANE8 "matrix multiplication (8-bit integers)" 0.9)
  (find-slow (id "slower-than-others") TORVANE16 "matrix multiplication (16-bit integers)" 0.9)
  (find-slow (id "slower-than-others") YARREL "conjugate gradients" 0.9)
  (find-slow (id "slower-than-others") CORVLE "file system bandwidth" 0.5))

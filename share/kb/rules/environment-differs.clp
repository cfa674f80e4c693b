(defrule environment-differs
  "A login shell doesn't get the same environment on all nodes of a role."
  =>
  (compare-facts (id "environment-differs") printenv ENVIRONMENT variable shown-value
                 require-uniformity TRUE settings))

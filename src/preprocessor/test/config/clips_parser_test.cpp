#include "installation.h"
#include "preprocessor/clips_parser.h"

using namespace gorv;
using testing::ElementsAre;
using testing::Pair;

TEST_F(Installation, DiagnosesKnowTheSignsThatLeadToThem) {
    const std::string path = write("diagnosis.clp", R"re(
; (defrule old
(defrule first
  "Two signs, and one that must be absent."
  (SIGN (id "s1") (node_id ?n))
  (SIGN (id "s2"))
  (not (SIGN (id "s3")))
  =>
  (make-instance of DIAGNOSIS
    (id "d1")
    (severity "80")))
( defrule alternatives
  (SIGN (id "a"|"b" |
            "c"))
  =>
  (make-instance of DIAGNOSIS
    (id "d2")))
(defrule unknown
  (SIGN (id ?id))
  =>
  (make-instance of DIAGNOSIS
    (id "d3")))
(defrule more
  (SIGN (id "s4:eth0"))
  =>
  (make-instance of DIAGNOSIS
    (id (str-cat "d1:" ?n))))
)re");
    preproc::clips_parser::parse_diagnoses(path, config);
    preproc::clips_parser::parse_diagnoses(root + "/missing.clp", config);
    EXPECT_THAT(config.post_opts.mapped_diagnoses,
                ElementsAre(Pair("d1", ElementsAre("s1", "s2", "s4")),
                            Pair("d2", ElementsAre("a", "b", "c")), Pair("d3", ElementsAre())));
}

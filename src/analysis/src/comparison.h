// Functions for the rules that compare nodes. Written as rules themselves, they would take
// hours for a thousand nodes that all differ.
#pragma once

namespace gorv::analysis {

// (list-key LIST...)  a number that is the same for equal lists only
// (find-differences CONTENTS ONLY-SETTINGS ALL-NEED)  the CONTENTs that have other values under
// their
//     names than most nodes have, with the slots "items" and "details" filled. What differs only by
//     the names of its nodes is divided; see kb/classes/uniformity.clp
// (find-slow-pairs ROWS NODES KINDS SPEEDS)  judges runs of pairs by lists that hold a value for
// each
//     run, or two of its nodes. Returns three numbers for each pair that isn't well, as SlowPair
//     has them: the place of its best run, the usual speed, and what is to blame
void add_comparison_functions(void* clips_env);

} // namespace gorv::analysis

#pragma once
// Parameters of the comparison with ground truth.
#include "host/base/parameter.h"

namespace tevk {

inline ARRAY_THRESHOLD _arg_gt{"_arg_gt", ""};  // where a page goes that was read again with the help of its reference
inline INT_THRESHOLD diffstr_beamsize{"diffstr_beamsize", 30};
// Largest gap, in characters, that string matching closes; 0 turns it off.
inline INT_THRESHOLD diffstr_cfs_enabled{"diffstr_cfs_enabled", 0};
inline DOUBLE_THRESHOLD diffstr_width_threshold{"diffstr_width_threshold", 1.5};
// Line candidates for each reference line above which matching turns strict.
inline DOUBLE_THRESHOLD diffstr_linematch_limit{"diffstr_linematch_limit", 1.75};
inline DOUBLE_THRESHOLD diffstr_yfilter_fraction{"diffstr_yfilter_fraction", 0.7};
inline INT_THRESHOLD diffstr_refine_noise{"diffstr_refine_noise", 0};
// Reads the page once more with the letters of the box file that `arg_p` names, into files that begin as `arg_o` tells.
inline INT_THRESHOLD teeout_cheats{"teeout_cheats", 0};
inline INT_THRESHOLD teeout_txt{"teeout_txt", 0};  // as texts, too

}  // namespace tevk

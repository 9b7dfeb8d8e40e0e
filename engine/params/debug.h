#pragma once
// Parameters of the debug displays.
#include "host/base/host_parameters.h"

namespace tevk {

inline ARRAY_THRESHOLD debugLogFname{"debugLogFname", "", 260, "debug log filename"};
inline ARRAY_THRESHOLD debug_focus{"debug_focus", "", 32, "LEFT,TOP,RIGHT,BOTTOM in pixels of the file"};
inline ARRAY_THRESHOLD page_saveall{"page_saveall", ""};
inline ARRAY_THRESHOLD page_saveallruntest{"page_saveallruntest", ""};
inline INT_THRESHOLD word_debug_classifier{
    "word_debug_classifier", 0,
    "bits:CSEL,PCC,SISITS,FWX,STPM,AMM,OLC,SYSTEM,WILDCARD,AMBI,GROUNDTRUTH,UNKNOWN,RCOMB,RCOMBA,PDF,COUNT"};

// Patterns of a classifier.
inline INT_THRESHOLD pattern_loadall{"pattern_loadall", 0, bool_};
inline INT_THRESHOLD filter_patterns{"filter_patterns", 0, bool_};
inline ARRAY_THRESHOLD pattern_current{"pattern_current", "", 4};  // kind, low and high byte of the code, flags
inline INT_THRESHOLD pattern_actid{"pattern_actid", 0};
inline INT_THRESHOLD pattern_show_id{"pattern_show_id", -1};
inline INT_THRESHOLD pattern_show_code{"pattern_show_code", 32};

}  // namespace tevk

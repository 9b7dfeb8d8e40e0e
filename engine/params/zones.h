#pragma once
// Parameters of zone post-processing.
#include "host/base/parameter.h"

namespace tevk {

inline INT_THRESHOLD _Disable_TextZoneConv{"_Disable_TextZoneConv", 0};
inline INT_THRESHOLD zone_NewCon{"zone_NewCon", 1};                      // zones are simplified
inline DOUBLE_THRESHOLD zone_minrulelength{"zone_minrulelength", 0.25};  // in inches
inline INT_THRESHOLD zconv_convertinframes{"zconv_convertinframes", 1};
inline INT_THRESHOLD cpparse_frameequalrate{"cpparse_frameequalrate",
                                            80};  // percent: frames that fill so much of another
inline INT_THRESHOLD title_on{"title_on", 1};
inline DOUBLE_THRESHOLD postprocess_bullets_similarity{"postprocess_bullets_similarity", 0.15};
inline INT_THRESHOLD cpparse_writeoutlinetree{"cpparse_writeoutlinetree", 0};  // back to 0 once it is written

// What is shown.
inline INT_THRESHOLD zone_Display{"zone_Display", 0};
inline INT_THRESHOLD zconv_debug_displaypcon{"zconv_debug_displaypcon", 0};
inline INT_THRESHOLD zconv_debug_PDF{"zconv_debug_PDF", 0};
inline INT_THRESHOLD title_displayrect{"title_displayrect", 0};
inline INT_THRESHOLD title_debug_log{"title_debug_log", 0};
inline INT_THRESHOLD postprocess_display_bullets{"postprocess_display_bullets", 0};

}  // namespace tevk

#pragma once
// Parameters of font attributes.
#include "host/base/parameter.h"

namespace tevk {

inline INT_THRESHOLD fcon_attrib_flag{"fcon_attrib_flag", 21};   // which attributes letters get
inline INT_THRESHOLD fcon_bold_new{"fcon_bold_new", 0};          // boldness by stroke width
inline INT_THRESHOLD fcon_bold_context{"fcon_bold_context", 0};  // words further away have a say, too
inline INT_THRESHOLD fcon_bold_linewidth{"fcon_bold_linewidth", 0};
inline INT_THRESHOLD zconv_debug_italic{"zconv_debug_italic", 1};  // italics are looked for
inline INT_THRESHOLD fcon_bold_display{"fcon_bold_display", 0};
inline INT_THRESHOLD fcon_bold_dump{"fcon_bold_dump", 0};

}  // namespace tevk

#pragma once
// Parameters of the page model.
#include "host/base/parameter.h"

namespace tevk {

inline INT_THRESHOLD polyvect_fix_subboxtbchop{"polyvect_fix_subboxtbchop", 0};
inline INT_THRESHOLD cpparse_scannedimage{"cpparse_scannedimage", 10};          // pixels for a change of colour
inline INT_THRESHOLD zconv_retainrulelines{"zconv_retainrulelines", 1};         // 0: user zones leave out known rules
inline ARRAY_THRESHOLD _save_image_file_in_cot{"_save_image_file_in_cot", ""};  // path of a dump

}  // namespace tevk

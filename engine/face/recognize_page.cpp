/*
 * Answers each call with 0 and uses none of its arguments.
 */
#include "engine/face/recognize_page.h"

namespace tevk {

RECERR recognize_page(CPage&, const CLetterCont*, CLetterCont&, ProgressListener) { return 0; }

}  // namespace tevk

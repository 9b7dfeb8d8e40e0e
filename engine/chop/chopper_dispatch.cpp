/*
 * Answers 0 for each cell and job, and changes nothing.
 */
#include "engine/chop/chopper.h"

namespace tevk {

int dispatch_chopper(CHAR_RESULT&, const PieceJob&, int) { return 0; }

}  // namespace tevk

/*
 * Answers an attempt at line removal with 0 and leaves its arguments as they were.
 */
#include "engine/lines/removal_attempt.h"

namespace tevk {

int attempt_line_removal(TOUCHCHAR_WORK&, POLY_STEP&, const RemovalAttempt&, const LineSeparation&, SegmentLines&,
                         RemovedLines&) {
  return 0;
}

}  // namespace tevk

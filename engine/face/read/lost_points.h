#pragma once
#include "host/page/letter.h"

namespace tevk {

/// Writes the decimal points that poor scans have lost: where others of the page have one, and its room is left.
/// Letters before `first` stay.
void restore_points(CLetterCont& letters, int first);

}  // namespace tevk

#pragma once
// Which of several ways to find the ink suits the print of a page.
#include <optional>

#include "host/image/ink/binarise.h"

namespace tevk {

struct ScannedPrint {
  const LitImage& scan;
  const LitImage& sized;      // the same in the size that it is read in
  double factor;              // by which that is larger, or smaller when it is less than 1
  std::optional<int> letter;  // its height in the scan, in pixels; nothing with hardly any print

  /// The same in the size that it is read in; 0 for nothing.
  int letter_read() const { return static_cast<int>(letter.value_or(0) * factor); }
};

/// Takes the usual ink unless letters hang together clearly better in another one.
CImage soundest_ink(const ScannedPrint& print);

}  // namespace tevk

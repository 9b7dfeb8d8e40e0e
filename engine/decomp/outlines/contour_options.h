#pragma once
#include "host/base/parameter.h"

namespace tevk {

inline DOUBLE_THRESHOLD contour_tolerance{14.5};
inline INT_THRESHOLD contour_length{0};

/// Which sides of an outline count as a rule's, so that characters which touch it are separated there. A new record
/// holds the tuned values.
struct CONTOUR_OPTIONS {
  double tolerance = contour_tolerance;  // the least length, for the rule's thickness
  int length = contour_length;           // the least in pixels; 0: derived from the image
};

}  // namespace tevk

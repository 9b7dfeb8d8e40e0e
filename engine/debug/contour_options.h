#pragma once
namespace tevk {

/// How characters are separated from a rule that touches them. A new record holds the tuned values.
struct CONTOUR_OPTIONS {
  CONTOUR_OPTIONS();

  double tolerance;
  int length;  // 0: derived from the image
};

}  // namespace tevk

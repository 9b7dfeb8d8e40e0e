#pragma once
namespace tevk {

/// Which sides of an outline count as a rule's, so that characters which touch it are separated there.
struct CONTOUR_OPTIONS {
  double tolerance = 14.5;  // the least length, for the rule's thickness
  int length = 0;           // the least in pixels; 0: derived from the image
};

}  // namespace tevk

/*
 * Fills new records from two file-wide thresholds, declared with 14.5 and 0.
 */
#include "engine/debug/contour_options.h"

#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD default_tolerance(14.5);
INT_THRESHOLD default_length(0);

}  // namespace

CONTOUR_OPTIONS::CONTOUR_OPTIONS() : tolerance(default_tolerance), length(default_length) {}

}  // namespace tevk

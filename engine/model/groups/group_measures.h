#pragma once
// What can be measured on the outlines of a character group.
#include <cstdint>

#include "engine/model/outlines/axis.h"
#include "host/base/geometry.h"

namespace tevk {

class CHAR_GROUP;
class POLY_STEP;

/// Length of all outlines, inner ones included.
int group_perimeter(const CHAR_GROUP& group);
/// Ink less holes, signed as the outlines are.
int group_area(const CHAR_GROUP& group);
/// 1 for a filled square, larger for thin or ragged shapes.
float group_compactness(const CHAR_GROUP& group);
/// Mean width of the strokes.
double group_stroke_ratio(const CHAR_GROUP& group);
/// How wide the ink mostly is along rows or columns, and the share of runs that are about so wide.
struct RunWidths {
  double mean = 0;
  double share = 0;
};
RunWidths group_run_width_stats(const CHAR_GROUP& group, Axis lines);
/// The larger side of the box over the width of the thickest stroke.
double group_stroke_depth_ratio(const CHAR_GROUP& group);
int group_inner_outline_count(const CHAR_GROUP& group);
int group_upper_reference_row(CHAR_GROUP& group);
int group_lower_reference_row(CHAR_GROUP& group);
/// A mean column of the outlines' vertices and the box.
double group_mean_outline_measure(const CHAR_GROUP& group);
/// A point inside the first outline, or the centre of the box.
I2COORD group_point(const CHAR_GROUP& group);

/// Joins to `box` what the group covers within the columns or rows from a to b.
void group_vertical_extent_in_columns(const CHAR_GROUP& group, int x0, int x1, I2BOX& box);
void group_horizontal_extent_in_rows(const CHAR_GROUP& group, int y0, int y1, I2BOX& box);

/// The nearest vertices of two groups, and the square of their distance.
struct OutlineDistance {
  int square = 0x7FFFFFFF;
  I2COORD here;
  I2COORD there;
};
OutlineDistance group_outline_distance(const CHAR_GROUP& group, const CHAR_GROUP& other);

/// The gap to another group across the direction of the strokes.
int group_centre_gap(const CHAR_GROUP& group, const CHAR_GROUP& other, I2COORD direction);

/// The gap on the row where another group to the right comes nearest; 32767 when they share no row.
int group_row_gap(const CHAR_GROUP& group, const CHAR_GROUP& other);
/// Orders groups from top to bottom.
int group_vertical_centre_compare(const CHAR_GROUP* a, const CHAR_GROUP* b);

/// Few and plain outlines for so much ink, as letters have them.
bool is_compact_shape(int area, int perimeter);
bool group_is_compact(const CHAR_GROUP& group);
/// Reads as a letter or digit, none of "1Il", and isn't compact.
bool group_is_complex_alnum(const CHAR_GROUP& group);
/// Width of the first outline's parts above (a <= b) or below the row that divides the box as a : b.
int group_halves_measure(const CHAR_GROUP& group, int a, int b);
/// -1 for a quote that is wider below, 1 for one that is wider above, 0 for neither.
int group_quote_orientation(const CHAR_GROUP& group);

/// Direction of the group's strokes: (0, -1) upright, (1, -s) leaning by one column in s rows, (-1, 0) unknown.
/// Measured once, unless `recompute` is set.
I2COORD group_slant(CHAR_GROUP& group, bool recompute = false);
I2COORD group_cached_slant(const CHAR_GROUP& group);

}  // namespace tevk

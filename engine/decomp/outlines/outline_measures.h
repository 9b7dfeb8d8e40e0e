#pragma once
// Measures and marks of outlines and the trees below them.
#include <cstdint>
#include <vector>

#include "engine/model/outlines/axis.h"
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/base/statistics.h"

namespace tevk {

class CHAR_GROUP;
class POLY_BASE;
class POLY_STEP;

/// Height of the tree below a node, 0 for a leaf; stored in every node of it.
int outline_tree_depth(POLY_BASE& node);

/// Deletes the shortest outlines of a list and measures the height of the others' trees; whether some are left and none
/// has anything inside.
bool prune_short_outlines(DLIST<POLY_BASE>& outlines);

/// How many outlines lie directly inside the group's own.
int child_outline_count(const CHAR_GROUP& group);

/// An outline with its holes, measured once for all that is computed from it.
struct InkShape {
  explicit InkShape(const POLY_BASE& node);

  /// Squared perimeter to area: 1 for a filled square, more for thin and ragged ink.
  double raggedness() const;
  /// The same less the offset that limits are given with: a filled square has -16.
  double compactness() const;
  /// Mean stroke width in pixels; 0 without a perimeter.
  double stroke_width() const;

  float perimeter;  // of the holes only a share counts
  int area;         // signed, without the holes
};

/// `InkShape::compactness`, leaving out holes and specks whose area is at most `smallest_child`.
double outline_node_compactness_at(const POLY_BASE& node, int smallest_child);
/// The compactness of a group's outlines together.
double outline_metric_base(const CHAR_GROUP& group);

/// Mean stroke width inside a box; the largest double when no step lies in it. Negative for holes: there it measures
/// paper.
double stroke_width_in_box(const POLY_STEP& outline, const I2BOX& box);

/// How far a chain goes to and fro along rows and columns, to twice the sides of its box: 1 for a convex outline.
double step_run_length_ratio(const POLY_STEP& outline);

/// A straight stretch of an outline, as a line across over along the axis.
struct OutlineRun {
  Axis axis;
  LINLSQ line = {};
};
std::vector<OutlineRun> fit_outline_runs(const POLY_STEP& outline);

}  // namespace tevk

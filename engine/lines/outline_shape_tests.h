#pragma once
// What an outline looks like to the line removal.
#include "engine/lines/line_records.h"

namespace tevk {

/// An outline with more steps is a grid or a drawing.
constexpr int kManySteps = 5000;

/// 9 for an outline that is long and thin enough for a line, otherwise 0. It is added to the outline's compactness.
double line_aspect_bonus(const POLY_STEP& outline);
/// A strip of at least four table cells.
bool is_cell_strip(const POLY_STEP& outline, int resolution);
/// Whether both ends of an outline touch lines that run across it.
bool ends_touch_crossing_lines(const POLY_STEP& outline, const SegmentLines& lines, int distance);
/// A straight-sided outline that doesn't run along all four sides of its box.
bool is_not_box_frame(const POLY_STEP& outline);
bool has_only_tiny_holes(const POLY_STEP& outline);
bool is_character_sized(const POLY_STEP& outline, int resolution);
/// Whether an outline with straight edges holds text rather than table cells. `sides`: how many sides of its box it
/// runs along.
bool holds_text(const POLY_STEP& outline, const PIXELS& image, int sides);

}  // namespace tevk

#pragma once
// What an outline looks like to the line removal.
#include "engine/lines/line_records.h"
#include "host/base/numbers.h"

namespace tevk {

class CPage;

/// An outline with more steps is a grid or a drawing.
constexpr int kManySteps = 5000;
/// Outlines whose `line_measure` is lower aren't lines even when they lie between two others.
constexpr double kFarFromLine = -15;
/// How near the end of a line comes to one that it touches.
constexpr int touching_distance(int resolution) { return static_cast<int>(dblmuldbl(resolution, 0.05)); }

/// How line-like an outline is: above 0 for lines and for what they are part of, far below it for solid ink.
double line_measure(const POLY_STEP& outline);
/// A strip of at least four table cells.
bool is_cell_strip(const POLY_STEP& outline, int resolution);
/// Whether both ends of an outline touch lines that run across it. `lines`: their edges that run in one direction.
bool ends_touch_crossing_lines(const POLY_STEP& outline, const DLIST<SEGMENT_LINE>& lines, int distance);
/// Whether an outline runs along its box; `sides` gets along how many sides it does.
bool is_thin_box_frame(const POLY_STEP& outline, int* sides = nullptr);
/// A straight-sided outline that doesn't run along all four sides of its box.
bool is_not_box_frame(const POLY_STEP& outline);
/// Holes that hold nothing and are hardly more than a pixel.
bool has_only_tiny_holes(const POLY_STEP& outline);
bool is_character_sized(const POLY_STEP& outline, int resolution);
/// Whether an outline with straight edges holds table cells rather than text. `sides`: along how many sides of its box
/// it runs.
bool holds_cells(const POLY_STEP& outline, const PIXELS& image, int sides);
/// Whether one of the letters that a PDF page tells stands on the box.
bool is_pdf_text_underline(const I2BOX& box, const CPage* page);

}  // namespace tevk

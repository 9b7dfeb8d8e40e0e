#pragma once
// What the rules of many characters measure to judge the face.
#include "engine/fcon/records.h"
#include "engine/sisits/rule_notation.h"

namespace tevk {

/// The longest straight run of a side.
struct StemEdge {
  PolylineStretch stretch;
  int length = 0;  // percent of the height
  int angle = 0;
};
StemEdge stem_edge(const POLYLINE& line, int height, int tolerance = 15);

/// Sets the form that a rule has found.
void set_form(ShapeContext& shape, FaceForm form);
/// Without serifs the second column lies in the stem.
bool has_plain_stem(const GlyphView& view);
/// Sets the form by what the rule found; without serifs only when the stem shows it, or leans so that it can't.
void judge_form(ShapeContext& shape, const GlyphView& view, bool has_serifs, bool leans = false);
/// Serifs when the rows below `foot` are wider than the stem from `first` on.
bool has_wider_foot(const GlyphView& view, int first, int foot, int mode);

/// Sets the slant of a left stem; false when there is none, or when it leans otherwise than the letter may.
struct StemLimits {
  int least;
  int most;
  int tolerance = 15;
  bool by_longest_piece = false;  // of a stem that stands upright
};
bool find_left_stem(ShapeContext& shape, const GlyphView& view, const StemLimits& limits);

}  // namespace tevk

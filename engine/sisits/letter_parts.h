#pragma once
// Parts of letters as the rules find them. Who knows the letter already asks for them to judge its font, on a context
// of its own.
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {

// b, d, p

/// The white beside an ascender: vertices, from where the outline has stepped in to where it comes out again.
struct Recess {
  int first = 0;
  int last = 0;  // 0 when it doesn't come out
  bool is_plain = true;
};
/// None when the outline never steps in.
std::optional<Recess> find_recess(const POLYLINE& line);

/// The bowl's end on the right and the white below it.
struct BowlOfP {
  const POLYLINE* line = nullptr;
  int end = 0;  // vertex
  int row = 0;
  int stem = 0;  // how far the stem is from the right
  int foot = 0;  // the vertex where the outline comes back
};
/// On the right outline or its coarse form; sets `rule_variant` for a hook.
std::optional<BowlOfP> find_bowl_on(ShapeContext& shape, const GlyphView& view, const POLYLINE& line);

struct BowlOfD {
  int row = 0;
  int ascender = 0;  // how far it is from the left
};
bool find_bowl_of_d(const GlyphView& view, BowlOfD& bowl);

// c

/// Whether the top or bottom is an arc that may end in a beak; sets `rule_variant` for one on top.
bool is_arc_with_beak(ShapeContext& shape, const GlyphView& view, const SIDE_PROFILE& side);
void tell_slant_of_c(ShapeContext& shape, const GlyphView& view);
/// Sets `rule_variant` when the back is thicker than the arcs.
void tell_contrast_of_c(ShapeContext& shape, const GlyphView& view);

// r

/// What the dents of the outlines are like.
struct DentsOfR {
  int top = 0;  // the deepest one's depth
  int right = 0;
  int left_vertex = 0;
  bool comes_back = false;  // the right outline, below the arm
};
/// Where the arm leaves the stem. Answers its lowest row; 0 when there is no arm.
int find_arm_of_r(const GlyphView& view, DentsOfR& dents);

// t

/// The end of a peak in a direction: where the line stops falling. Long level pieces end it, too.
int peak_end(const POLYLINE& line, int peak, int step);
/// Where the line begins to come out for the last time, after a vertex; 0 when it doesn't.
int start_of_hook(const POLYLINE& line, int from);

// u

/// One side: a long stem.
struct LegOfU {
  bool is_convex = false;
  int longest = 0;  // piece
  int angle = 0;    // of that
  int bend = 0;     // the side's deviation from it
};
std::optional<LegOfU> left_leg_of_u(const GlyphView& view);
std::optional<LegOfU> right_leg_of_u(const GlyphView& view);

// w, y

/// How the notches on top were found: at once, or when a bar was cut off or the letter set upright.
enum class TopNotches { none, plain, mended };
TopNotches find_notches_of_w(ShapeContext& shape, const GlyphView& view);
TopNotches find_notch_of_y(ShapeContext& shape, const GlyphView& view);
/// The row where a flat bar on top of the strokes ends, as the ink of the rows shows it; -1 for none.
int step_below_serif(const GlyphView& view);
/// Whether it ends near the top.
bool has_serifs_on_top(const GlyphView& view);

}  // namespace tevk

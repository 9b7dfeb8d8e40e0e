/*
 * Draws a text line in layers: its groups first, then over them whatever the options ask for of
 * members, ink profile and pitch gaps. Box and baseline have entries of their own. The figures
 * come from two records, the line with its box and curve and the blocking record with what was
 * measured, and profile and gaps both find their foot through one helper, so they stand on the
 * same line. Pen and brush are state of the shared window, so a colour is set just before the
 * strokes that need it.
 */
#include "engine/face/viewer/text_line_drawing.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/blocking/block_records.h"
#include "engine/debug/dump_text.h"
#include "engine/face/viewer/group_drawing.h"

namespace tevk {
namespace {

// The curve counts as soon as it has a piece; until then the straight line of blocking is used.
// With slope 0.01 and baseline 200 that gives 205 at x = 500.
float baseline_at(const TEXT_LINE& line, const BK_LINE& blocking, double x) {
  return static_cast<float>(line.baseline.piece_count > 0 ? baseline_curve_value(line.baseline, x)
                                                          : x * blocking.slope + blocking.baseline);
}

// Brings classes and indices of different types to one int, which draw_members adds to a pen
// number. A mode that isn't listed falls to the height class.
int member_value(const COMPONENT_INFO& info, uint32_t mode) {
  switch (mode) {
    case MemberColour::baseline:
      return info.baseline_index;
    case MemberColour::side:
      return static_cast<int>(info.baseline_side);
    case MemberColour::sure_bottom:
      return static_cast<int>(info.sure_bottom_class);
    case MemberColour::sure_height:
      return static_cast<int>(info.sure_height_class);
    case MemberColour::bottom:
      return static_cast<int>(info.bottom_class);
    default:
      return static_cast<int>(info.height_class);
  }
}

void draw_members(View& view, const BK_LINE& blocking) {
  const uint32_t mode = view.options.member_colour;
  int number = 0;
  for (const COMPONENT_INFO* info : blocking.infos) {
    const int value = member_value(*info, mode);
    // Modes up to `side` count from red, the later ones from green, so value 0 takes the start pen
    // and value 2 the second one after it. The cap at salmon lets all higher values share that
    // pen; the legend then gives their range.
    const int colour = std::min(value + (mode <= MemberColour::side ? pen::red : pen::green), pen::salmon);
    view.explain(colour, mode_name(kMemberColourModes, mode), value);
    view.window.pen_color(colour);
    view.box(info->box);
    // The label is the place in `infos`, counted from 0, so a box can be matched with its record.
    view.label(info->box.left, info->box.top, pen::gold, 4, std::to_string(number++));
  }
}

/// How much ink stands above each pixel of the baseline, and where cells of fixed pitch are cut.
void draw_profile(View& view, const TEXT_LINE& line, const BK_LINE& blocking) {
  for (std::size_t i = 0; i < blocking.ink_profile.size(); ++i) {
    const float x = static_cast<float>(blocking.left) + static_cast<float>(i);
    const float base = baseline_at(line, blocking, x);
    const int height = blocking.ink_profile[i];
    // The chop profile may be shorter than the ink profile; columns behind its end count as not
    // cut.
    const bool is_cut = i < blocking.chop_profile.size() && blocking.chop_profile[i].is_marked;
    if (height == 0 && !is_cut) continue;
    view.window.pen_color(height >= 1 ? pen::cyan : height != 0 ? pen::red : pen::green);
    // Y grows downwards, so ink of 12 on a base of 200 is drawn from 200 to 188, and a negative
    // height goes below the baseline. A cut without ink gets a stub of 10 below it; where there is
    // ink, only the ink is drawn.
    view.line(x, base, x, height != 0 ? base - static_cast<float>(height) : base + 10);
  }
}

void draw_gaps(View& view, const TEXT_LINE& line, const BK_LINE& blocking) {
  constexpr std::array<int, 6> kColours = {pen::black, pen::gold, pen::blue, pen::cyan, pen::green, pen::red};
  for (const PITCH_GAP& gap : blocking.pitch_gaps) {
    const float base = baseline_at(line, blocking, gap.x);
    // Kinds outside of 0 to 5 take the colour of the nearest end, which keeps the index within the
    // table.
    view.window.pen_color(kColours[std::clamp<int>(gap.kind, 0, 5)]);
    view.line(gap.x, base, gap.x, base - static_cast<float>(blocking.height_estimate));
  }
}

}  // namespace

void draw_text_line(View& view, const TEXT_LINE& line, const BK_LINE& blocking, const POLY_BASE* selected, int index) {
  // Runs through 7, 6, 5, 4, 3, 2 and begins again at the seventh line, so neighbouring lines
  // differ. The 1 for held out groups never comes up among them.
  for (const CHAR_GROUP* group : blocking.members) draw_group(view, *group, selected, 7 - index % 6);
  for (const CHAR_GROUP* group : blocking.held_out) draw_group(view, *group, selected, 1);
  if (view.options.line_members) draw_members(view, blocking);
  if (view.options.line_profiles) draw_profile(view, line, blocking);
  if (view.options.pitch_gaps) draw_gaps(view, line, blocking);
}

void draw_line_box(View& view, const TEXT_LINE& line, bool is_vertical) {
  const I2BOX& box = line.box;
  // A left edge beyond the right one marks an empty box, which has nothing to show.
  if (box.left > box.right) return;
  view.explain(pen::cyan, "text line");
  view.window.brush_color(pen::none);
  view.window.pen_color(pen::cyan);
  view.box(box);
  // The order matters where two places coincide: the aligned edge comes after the outer one of its
  // side and is drawn over it.
  const std::pair<int, int> edges[] = {{line.outer_left, pen::red},
                                       {line.aligned_left, pen::blue},
                                       {line.outer_right, pen::red},
                                       {line.aligned_right, pen::blue}};
  for (const auto& [place, colour] : edges) {
    const float at = static_cast<float>(place);
    view.explain(colour, colour == pen::red ? "how far the line may reach" : "edge shared with other lines");
    view.window.pen_color(colour);
    // In vertical text the places are y values, so the edges run across the box instead of down
    // it.
    if (is_vertical) {
      view.line(box.left, at, box.right, at);
    } else {
      view.line(at, box.top, at, box.bottom);
    }
  }
}

void draw_baseline(View& view, const TEXT_LINE& line, int index) {
  constexpr int kStep = 32;  // pixels; straight in between
  // Without a fitted curve nothing is drawn, not even the straight line that baseline_at would
  // use.
  if (line.baseline.piece_count == 0) return;
  view.explain(pen::gold, "baseline, with how far letters lie from it");
  view.window.pen_color(pen::gold);
  const auto y_at = [&line](int x) { return static_cast<float>(baseline_curve_value(line.baseline, x)); };
  view.window.move(line.box.left, y_at(line.box.left));
  for (int x = line.box.left + kStep; x < line.box.right; x += kStep) {
    view.window.draw(static_cast<float>(x), y_at(x));
  }
  // The steps stop short of the right edge, so the last stretch is drawn apart. A box from 100 to
  // 180 gets points at 100, 132, 164 and 180.
  view.window.draw(line.box.right, y_at(line.box.right));
  if (!view.is_close()) return;
  view.label(line.box.right + 4.0F, line.box.bottom, pen::gold, 4,
             formatted("%d: %.3f/%d", index, line.baseline.fit_error, line.baseline.piece_count));
}

}  // namespace tevk

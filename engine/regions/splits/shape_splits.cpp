// Cuts text regions whose lines change their place sideways all at once.
#include "engine/regions/splits/shape_splits.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/outlines/region_boxes.h"
#include "host/image/image.h"

namespace tevk {
namespace {

using Lines = std::vector<const TEXT_LINE*>;

constexpr int kLeastLineWidth = 6;  // pixels
constexpr std::size_t kFewestLines = 7;
constexpr std::size_t kFewestSeen = 3;  // before a line can stick out
constexpr double kOutreach = 0.7;       // of the width of the lines before
constexpr double kWidePitch = 1.3;      // mean pitches

bool sticks_out(const I2BOX& line, const I2BOX& others) {
  // If the lines before span columns 300 to 700, the reach is 280: a line sticks out when it ends
  // beyond 980 or starts before 20.
  const double reach = kOutreach * others.width();
  return line.right > others.right + reach || line.left < others.left - reach;
}

// Measured from bottom to bottom, so a tall line doesn't count as a wide gap below it.
int pitch(const TEXT_LINE& upper, const TEXT_LINE& lower) { return lower.box.bottom - upper.box.bottom; }

/// Where a line sticks out of all before it, and the lines are further apart as well.
std::optional<LineStretch> find_jump_downwards(const Lines& lines, double wide_pitch) {
  I2BOX seen;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const TEXT_LINE& line = *lines[i];
    if (i >= kFewestSeen && sticks_out(line.box, seen)) {
      const TEXT_LINE& above = *lines[i - 1];
      // A negative overlap means that there are free rows between the two lines; touching isn't
      // enough.
      if (line.box.v_overlap(above.box) < 0 && pitch(above, line) > wide_pitch) return LineStretch{&above, &line};
    }
    // Added only after the test, so that a line is never measured against itself.
    seen |= line.box;
  }
  return std::nullopt;
}

/// The same from below; the wide gap may also lie one line further down.
std::optional<LineStretch> find_jump_upwards(const Lines& lines, double wide_pitch) {
  I2BOX seen;
  for (std::size_t i = lines.size(); i-- > 0;) {
    const TEXT_LINE& line = *lines[i];
    // Three lines must lie below this one, which also ensures that the lines at i + 1 and i + 2
    // used in the loop exist.
    if (i + kFewestSeen < lines.size() && sticks_out(line.box, seen) && line.box.v_overlap(lines[i + 1]->box) < 0) {
      for (std::size_t upper : {i, i + 1}) {
        // The cut goes where the wide pitch is. If that is one line further down, the line below
        // the one that sticks out stays with the upper part.
        if (pitch(*lines[upper], *lines[upper + 1]) > wide_pitch) return LineStretch{lines[upper], lines[upper + 1]};
      }
    }
    seen |= line.box;
  }
  return std::nullopt;
}

/// All lines of at least that width.
Lines lines_of(const POLY_REGN& region, int least_width) {
  Lines lines;
  for (const TEXT_LINE* line : region.text_lines) {
    if (line->box.width() >= least_width) lines.push_back(line);
  }
  return lines;
}

bool overlaps_another(const POLY_REGN& region, const ISLIST<POLY_REGN>& regions) {
  for (const POLY_REGN* other : regions) {
    if (other != &region && other->box.overlaps(region.box)) return true;
  }
  return false;
}

bool stand_side_by_side(const I2BOX& a, const I2BOX& b) {
  // Boxes 100 and 300 wide may share up to 19 columns. Boxes that lie apart have no positive
  // overlap and pass as well.
  return a.h_overlap(b) < 0.2 * std::min(a.width(), b.width());
}

/// Where a line and all after it stand beside those before.
std::optional<LineStretch> find_side_shift(const Lines& lines) {
  // Filled from the bottom up, so that each box needs just one union and the loop below can ask
  // for all remaining lines at once. The last entry stays empty.
  std::vector<I2BOX> from(lines.size() + 1);  // each line on
  for (std::size_t i = lines.size(); i-- > 0;) {
    from[i] = from[i + 1];
    from[i] |= lines[i]->box;
  }
  I2BOX before;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const I2BOX& box = lines[i]->box;
    if (i > 0) {
      const I2BOX& previous = lines[i - 1]->box;
      I2BOX row = box;
      // Pieces of the same row are judged together. `before` holds the previous piece already, so
      // the joint row shares its columns and as a rule fails the test: a row isn't torn apart.
      if (box.v_overlap(previous) > 0.8 * std::min(box.height(), previous.height())) row |= previous;
      // The row must stand beside all earlier lines and reach out of their rows, and all that
      // follows must stand beside them too. A single indented line with normal lines after it is
      // therefore no shift.
      if (stand_side_by_side(row, before) && row.v_overlap(before) < row.height() &&
          stand_side_by_side(before, from[i])) {
        return LineStretch{lines[i - 1], lines[i]};
      }
    }
    before |= box;
  }
  return std::nullopt;
}

bool is_candidate(const POLY_REGN& region, double least_width) {
  return region.text_hint() == Hint::undecided && region.parent && region.box.width() >= least_width;
}

}  // namespace

void split_regions_at_width_jumps(BlockingPage& page) {
  bool changed = false;
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  for (POLY_REGN* region = at.begin(); region; region = at.next()) {
    if (!is_candidate(*region, 2 * page.image.x_resolution())) continue;
    const Lines lines = lines_of(*region, kLeastLineWidth);
    if (lines.size() < kFewestLines || !overlaps_another(*region, page.text_regions)) continue;
    // The inner division is one of whole numbers: seven lines whose bottoms span 410 pixels have a
    // mean pitch of 410 / 6 = 68, and a gap is wide above 88.4. At least seven lines are certain
    // here, so the divisor isn't zero.
    const double wide_pitch = kWidePitch * (pitch(*lines.front(), *lines.back()) / static_cast<int>(lines.size() - 1));
    for (auto find_jump : {find_jump_downwards, find_jump_upwards}) {
      // The lines are collected anew for each search, because a cut downwards has taken some out
      // of the region. The wide pitch remains that of the uncut region.
      const std::optional<LineStretch> jump = find_jump(lines_of(*region, kLeastLineWidth), wide_pitch);
      if (!jump) continue;
      at.insert(split_region_at_widest_gap(*region, *jump, page.skew));
      changed = true;
    }
  }
  if (changed) boxup_text_regions(page);
}

void split_regions_at_side_shifts(BlockingPage& page) {
  constexpr std::size_t kFewest = 4;
  const int resolution = page.image.x_resolution();
  bool changed = false;
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  for (POLY_REGN* region = at.begin(); region; region = at.next()) {
    if (!is_candidate(*region, 1.5 * resolution) || region->box.height() < resolution) continue;
    // A least width of 0 keeps even the narrowest lines, unlike in the search for width jumps.
    const Lines lines = lines_of(*region, 0);
    const std::optional<LineStretch> shift = lines.size() < kFewest ? std::nullopt : find_side_shift(lines);
    if (!shift) continue;
    at.insert(split_region_at_widest_gap(*region, *shift, page.skew));
    changed = true;
  }
  if (changed) boxup_text_regions(page);
}

}  // namespace tevk

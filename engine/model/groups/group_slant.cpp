// The slant of a character group: by what the group was read as, the sides or strokes that tell it best are measured.
#include <algorithm>
#include <array>
#include <cstdlib>
#include <string_view>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/stroke_slant.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Rows a column: what leans less stands upright.
INT_THRESHOLD upright_limit{8};
// When 0, single letters of kTwoBowls are still measured by their sides, and everything else by
// strokes.
INT_THRESHOLD use_letter_sides{1};

// While use_letter_sides is on, x, X, y, 3 and 5 never get as far as this list in lean_by_letter,
// because earlier tests there take them.
constexpr std::string_view kTwoBowls = "gsxyz2358SXZ";
constexpr std::string_view kRoundLetters = "ceoCO";

bool is_one_of(char16_t code, std::string_view codes) {
  // Without the limit, the cast would cut off high bits and let U+0161 match 'a', which is 0x61.
  return code < 128 && codes.find(static_cast<char>(code)) != codes.npos;
}

/// What the group alone was read as.
struct Reading {
  char16_t code = kRejectCode;
  bool is_single = false;  // the reading is this one code
};
Reading reading_of(const CHAR_GROUP& group) {
  const CHAR_RESULT* result = result_list_find_single(group.starting_results);
  const CHOICE* choice = result ? result->choices.front() : nullptr;
  return choice ? Reading{choice->codes[0], choice->code_count == 1} : Reading{};
}

/// A direction as in stroke_slant.h, and how many rows a column more than usual still count as a slant.
struct Lean {
  // Zeros stand for no lean found, which slant_of turns into upright.
  int64_t dx = 0;
  int64_t dy = 0;
  int extra_limit = 0;
};

/// The holes lean with their letter; broad and tiny ones tell nothing.
void add_holes(const CHAR_GROUP& group, int factor, SlantSum& sum) {
  for (const POLY_STEP* outline : group.outlines) {
    for (const POLY_BASE* child : outline->children) {
      const POLY_STEP* hole = as_chain(child);
      if (!hole || hole->box.width() <= 2 || hole->box.height() <= hole->box.width()) continue;
      const I2COORD slant = centroid_slant(*hole);
      // Weighted by area, so larger holes count for more; `factor` sets their weight against
      // strokes in the same sum.
      sum.add(slant.x, slant.y, static_cast<int64_t>(factor) * std::abs(hole->area));
    }
  }
}

enum class Side { steeper, right, left };

/// From the outermost points below the middle to those above it.
Lean lean_of_sides(const CHAR_GROUP& group, Side side) {
  const I2COORD centre = group.box.centre();
  // All points start at the centre, so a side on which nothing is found has no height and loses
  // below.
  SIDE_EXTREMES extremes{centre, centre, centre, centre};
  for (const POLY_STEP* outline : group.outlines) outline->side_extremes(centre.y, extremes, false);
  const I2COORD right = extremes.upper_right - extremes.lower_right;
  const I2COORD left = extremes.upper_left - extremes.lower_left;
  if (side == Side::steeper) {
    // A side whose points lie close together tells nothing.
    const int height = group.box.height();
    // A side must span a third of the height. In a group 30 high, 9 rows give 27 and the left side
    // is taken; 10 rows give 30 and the right one stays in the choice.
    if (right.y * -3 < height) {
      side = Side::left;
    } else if (left.y * -3 < height) {
      side = Side::right;
    } else {
      // Compares the slopes without dividing; both y are negative here. For right (2, -20) and
      // left (5, -20), -40 exceeds -100, so the steeper right side is chosen.
      side = right.x * left.y > left.x * right.y ? Side::right : Side::left;
    }
  }
  const I2COORD chosen = side == Side::right ? right : left;
  if (!is_plausible_slant(chosen.x, -chosen.y)) return {};
  // The factor doesn't affect the slant, since slant_of uses the ratio of the two.
  return {chosen.x * 10, chosen.y * 10};
}

struct LetterSides {
  std::string_view letters;
  SlantSides sides;
};
constexpr std::array kLetterSides = {
    LetterSides{"vVY", SlantSides::all},
    LetterSides{"npkbrhEGFPDKLRB", SlantSides::left},
    LetterSides{"qldJ1", SlantSides::right},
    LetterSides{"uxwNAUHIXTW0/", SlantSides::outer},
};

Lean lean_of_crossings(const CHAR_GROUP& group, char16_t code, SlantSides sides) {
  // The letter's body: no accent, no descender.
  const int top = std::max(group.rows.top, group.box.top);
  const int bottom = group.rows.base == kUnsetRow ? group.box.bottom : std::min(group.rows.base, group.box.bottom);
  const float box_area = static_cast<float>(group.box.width()) * static_cast<float>(group.box.height());
  // The share of ink in the box, less holes: an area of 300 in a box of 20 by 30 gives 0.5, which
  // counts as an open letter.
  const float ink = box_area > 0 ? static_cast<float>(group_area(group)) / box_area : 0;
  const bool is_open_letter = !is_one_of(code, "lIJ1ij") && ink > 0.45f && ink < 0.7f;
  const CrossingRows rows = is_open_letter ? CrossingRows{top, bottom, 0.65f, 0.35f}  //
                                           : CrossingRows{top, bottom, 0.75f, 0.25f};
  Lean lean;
  // Kept in the result because slant_of must apply the same wider limit as crossing_slant does
  // here, or it would turn such leans back into upright.
  lean.extra_limit = is_open_letter ? 4 : 0;
  for (const POLY_STEP* outline : group.outlines) {
    const I2COORD slant =
        crossing_slant(*outline, rows, sides, upright_limit + lean.extra_limit, is_one_of(code, "krh"));
    lean.dx += slant.x;
    lean.dy += slant.y;
  }
  if (const auto count = static_cast<int64_t>(group.outlines.size()); count > 1) {
    lean.dx /= count;
    lean.dy /= count;
  }
  return lean;
}

/// By the sides that tell a letter's slant best; false for letters without such sides.
bool lean_by_letter(const CHAR_GROUP& group, const Reading& reading, Lean& lean) {
  const auto [code, is_single] = reading;
  // Readings of several codes, or none, have no letter to go by, so holes decide.
  if (!is_single || is_one_of(code, "Q69")) {
    SlantSum holes;
    add_holes(group, 1, holes);
    // Without usable holes, Q, 6 and 9 are settled as upright: true is returned with a zero lean.
    // Other readings return false and go on to the strokes.
    if (holes.weight == 0) return is_one_of(code, "Q69");
    lean = {holes.dx / holes.weight, holes.dy / holes.weight};
    return true;
  }
  for (const auto& [letters, sides] : kLetterSides) {
    if (is_one_of(code, letters)) {
      lean = lean_of_crossings(group, code, sides);
      return true;
    }
  }
  if (is_one_of(code, "7y")) {
    lean = lean_of_sides(group, Side::left);
  } else if (is_one_of(code, "35")) {
    lean = lean_of_sides(group, Side::right);
  } else if (is_one_of(code, kTwoBowls)) {
    lean = lean_of_sides(group, Side::steeper);
  } else {
    return false;
  }
  return true;
}

Lean lean_of_strokes(CHAR_GROUP& group, const Reading& reading) {
  int top = group.rows.mean;
  int bottom = group.rows.base;
  // Equal rows leave no band to measure in, so rows taken from the first outline stand in. These
  // are cached in the group, which is why it isn't const.
  if (top == bottom) {
    top = group_upper_reference_row(group);
    bottom = group_lower_reference_row(group);
  }
  // Capitals fill the whole box, not just the band between mean and base row.
  if (is_one_of(reading.code, "CO")) {
    top = group.box.top;
    bottom = group.box.bottom;
  }
  SlantSum sum;
  for (const POLY_STEP* outline : group.outlines) {
    if (!is_one_of(reading.code, kRoundLetters)) {
      add_stroke_slant(*outline, top, bottom, 4, sum);
      continue;
    }
    add_round_side_slant(*outline, top, bottom, true, sum);
    // Only o and O are measured on both round sides; c, e and C have a single one.
    if (is_one_of(reading.code, "oO")) add_round_side_slant(*outline, top, bottom, false, sum);
  }
  if (!(reading.is_single && is_one_of(reading.code, "ae4"))) add_holes(group, 4, sum);
  return {sum.dx, sum.dy};
}

Lean measure_lean(CHAR_GROUP& group) {
  const Reading reading = reading_of(group);
  Lean lean;
  // A true return settles the matter even when the lean is zero; false falls through to the
  // strokes.
  if (use_letter_sides && lean_by_letter(group, reading, lean)) return lean;
  if (reading.is_single && is_one_of(reading.code, kTwoBowls)) return lean_of_sides(group, Side::steeper);
  return lean_of_strokes(group, reading);
}

/// Rows a column, 0 for upright.
uint8_t slant_of(const Lean& lean) {
  // Leaning backwards counts as upright, and this also keeps zero out of the division.
  if (lean.dx <= 0) return 0;
  // Adding a half rounds to the nearest row, and the limit applies after that. With a limit of 8,
  // a lean of (10, -75) gives 8 rows, while (10, -76) gives 8.1 and becomes upright.
  const float rows = 0.5f - static_cast<float>(lean.dy) / static_cast<float>(lean.dx);
  const int limit = upright_limit + lean.extra_limit;
  return rows > static_cast<float>(limit) ? 0 : static_cast<uint8_t>(std::clamp(static_cast<int>(rows), 0, 127));
}

}  // namespace

I2COORD group_cached_slant(const CHAR_GROUP& group) {
  // Never measures: a group not yet measured gives (-1, 0), which callers must tell from a real
  // direction.
  if (group.slant == CHAR_GROUP::kSlantUnknown) return {-1, 0};
  return group.slant == 0 ? I2COORD(0, -1) : I2COORD(1, -group.slant);
}

I2COORD group_slant(CHAR_GROUP& group, bool recompute) {
  // The slant depends on the group's reading as well as its shape, so after a new reading a kept
  // value stays as it was unless `recompute` is set or the slant is reset to unknown.
  if (recompute || group.slant == CHAR_GROUP::kSlantUnknown) group.slant = slant_of(measure_lean(group));
  return group_cached_slant(group);
}

}  // namespace tevk

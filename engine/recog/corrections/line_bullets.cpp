/*
 * Checks the first group of each text line for a bullet: by its outline, by its height and place
 * between the lines of the row, and by the gap behind it. Only when all of these agree are the
 * codes of its first result replaced.
 */
#include "engine/recog/corrections/line_bullets.h"

#include <cstdlib>

#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/recog/classification.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr char16_t kBullet = u'•';

bool is_solid_disc(const CHAR_GROUP& group) {
  constexpr double kLeastFill = 0.7;  // a disc fills 0.785 of its box
  constexpr double kSameSide = 1.25;
  const POLY_STEP* outline = group.outlines.front();
  // One outline without children means neither separate parts nor a hole, which rules out an "o"
  // or a ring.
  if (!outline || group.outlines.size() > 1 || !outline->children.empty()) return false;
  const int width = group.box.width(), height = group.box.height();
  // A box of 10 by 10 needs an area of 70. The sign of the area doesn't matter.
  return approximately_equal_int(width, height, kSameSide) && std::abs(outline->area) >= kLeastFill * width * height;
}

/// Neither on the base line, as a full stop, nor as high as a small letter or a quotation mark.
bool floats_in_line(const CHAR_GROUP& group) {
  // With an x-height of 20, the height must be 5 to 18, the top at most 5 above the mean line and
  // the bottom at least 2 above the base line.
  constexpr double kLeastHeight = 0.25, kLargestHeight = 0.9, kLeastRise = 0.1, kMostAbove = 0.25;  // x-heights
  const int x_height = group.rows.base - group.rows.mean;
  const int height = group.box.height();
  return height >= kLeastHeight * x_height && height <= kLargestHeight * x_height &&
         group.rows.mean - group.box.top <= kMostAbove * x_height &&
         group.rows.base - group.box.bottom >= kLeastRise * x_height;
}

bool stands_apart(const CHAR_GROUP& group, const CHAR_GROUP* next) {
  // The gap must exceed half the width, rounded down: at a width of 9, at least 5 pixels. A group
  // with nothing behind it is no bullet.
  return next && next->space_kind == BreakKind::none && next->box.left - group.box.right > group.box.width() / 2;
}

}  // namespace

void fix_bullets(POLY_REGN& region) {
  for (const TEXT_LINE* line : region.text_lines) {
    const CHAR_GROUP* group = line->first_group;
    if (!group || !is_solid_disc(*group) || !floats_in_line(*group)) continue;
    CHAR_RESULT* result = group->starting_results.front();
    if (result && stands_apart(*group, region.groups.next_of(group))) set_result_codes(*result, {&kBullet, 1}, region);
  }
}

}  // namespace tevk

/*
 * Finds rule lines through a tree of traced outlines and, in a 1-bit image, redraws the searched
 * area without them. `line_removal` turns known lines into clumps relative to that area, has the
 * tree traced and separated, and turns the lines found back into image coordinates. The later
 * steps point to clumps reached through the tree, so it must live until the end. The image stays
 * unchanged up to the last copy, so an early return leaves it as it was.
 */
#include "engine/lines/rule_removal.h"

#include <algorithm>
#include <cmath>

#include "engine/lines/line_removal_trace.h"
#include "engine/lines/page/tree_lines.h"
#include "engine/model/outlines/node_colour.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/run/run_state.h"
#include "host/base/host_settings.h"
#include "host/image/scale.h"

namespace tevk {
namespace {

using OwnedClumps = OwningList<DLIST<CLUMP>, delete_clump_list>;

// The caller owns the new clump; `line_removal` hands it at once to an owning list, which frees it
// on early returns too.
CLUMP* to_clump(const RLINE& line, I2COORD origin) {
  CLUMP* clump = new CLUMP;
  clump->end_a = F4COORD(static_cast<float>(line.x1 - origin.x), static_cast<float>(line.y1 - origin.y));
  clump->end_b = F4COORD(static_cast<float>(line.x2 - origin.x), static_cast<float>(line.y2 - origin.y));
  clump->thickness = line.width;
  clump->kind = line.is_horizontal() ? ClumpKind::row : ClumpKind::column;
  return clump;
}

/// Of the first outline that belongs to the line.
Colour colour_of(const CLUMP& line, const CImage& image) {
  // A line without members counts as having no colour number, and so gets the default colour
  // instead of a palette entry.
  const int number = line.members.empty() ? kNoColour : line.members.front()->get_color();
  if (image.bits_per_pixel() == 1 || number >= kNoColour) return kDefaultColour;
  return palette_colour(image.palette(), number);
}

RLINE to_page_line(const CLUMP& line, I2COORD origin, const CImage& image) {
  const auto rounded = [](float value) { return static_cast<int>(value + 0.5); };
  RLINE result;
  result.x1 = rounded(line.end_a.x) + origin.x;
  result.y1 = rounded(line.end_a.y) + origin.y;
  result.x2 = rounded(line.end_b.x) + origin.x;
  result.y2 = rounded(line.end_b.y) + origin.y;
  result.width = static_cast<uint16_t>(line.thickness);
  result.style = PageLineStyle::Simple;
  result.colour = colour_of(line, image);
  const bool is_level = result.x2 - result.x1 > result.y2 - result.y1;
  result.flags = is_level ? PageLineFlag::Horizontal : PageLineFlag::Vertical;
  return result;
}

/// Whether a box lies all in a line.
bool lies_in(const CLUMP& line, const I2BOX& box) {
  const F4COORD way = line.end_b - line.end_a;
  const float reach = 1.5F * line.thickness, length = std::hypot(way.x, way.y);
  const auto lies_near = [&](int x, int y) {
    const F4COORD from_end = F4COORD(static_cast<float>(x), static_cast<float>(y)) - line.end_a;
    const float along = F4COORD::dot(from_end, way) / length;
    // The cross product is the distance from the line times its length, so the limit is multiplied
    // by the length too. With a thickness of 4 the reach is 6: a level line from x 0 to 100 holds
    // corners up to 6 pixels above or below it, from x -6 to 106. For a line of no length `along`
    // is not a number, and the answer is false.
    return std::abs(F4COORD::cross(from_end, way)) <= reach * length && along >= -reach && along <= length + reach;
  };
  return lies_near(box.left, box.top) && lies_near(box.right, box.top) && lies_near(box.left, box.bottom) &&
         lies_near(box.right, box.bottom);
}

}  // namespace

RemovedRules line_removal(CImage& image, const RuleRemoval& how) {
  if (image.bits_per_pixel() > 8) return {kErrWrongDepth, {}};
  const tagRECT whole{0, 0, image.x_size(), image.y_size()};
  const tagRECT area = image.clip(how.area.value_or(whole));
  if (area.is_empty()) return {};
  const I2COORD origin(area.left, area.top);
  std::optional<CImage> part;
  if (area != whole) part = GetImageArea(image, area);
  CImage& searched = part ? *part : image;

  OwnedClumps known;
  for (const RLINE& line : how.known_lines) known.append_at_end(to_clump(line, origin));
  OwnedNodes tree = make_text_page(searched.x_size(), searched.y_size());
  // `kOnlyFindLines` is masked out because it is dealt with below, once the lines have been
  // collected.
  trace_and_separate_lines(PIXELS(&searched), tree,
                           {how.mode & ~kOnlyFindLines, how.min_size, known.empty() ? nullptr : &known});
  if (run_is_cancelled()) return {kErrCoreStopped, {}};

  std::vector<const CLUMP*> lines;
  for_rule_lines(tree, [&lines](const CLUMP& line) { lines.push_back(&line); });
  RemovedRules removed;
  for (const CLUMP* line : lines) removed.lines.push_back(to_page_line(*line, origin, image));
  const bool only_find = sts_imgLineRemovalDetectOnly || (how.mode & kOnlyFindLines);
  if (lines.empty() || only_find || image.bits_per_pixel() != 1) return removed;
  // Where lines cross, splinters of them are cut off as if they were characters.
  const auto is_splinter = [&lines](const POLY_BASE& node) {
    // The test for the cut keeps untouched small outlines near a line, such as dots, from being
    // taken for splinters.
    return node.test_flag(NodeFlag::made_by_cut) &&
           std::ranges::any_of(lines, [&node](const CLUMP* line) { return lies_in(*line, node.box); });
  };
  const CImage rest = ink_of_chains(tree, searched, [&is_splinter](const POLY_BASE& node) {
    return !node.test_flag(NodeFlag::line_part) && !is_splinter(node);
  });
  image.CopyRect(origin, rest, {0, 0, rest.x_size(), rest.y_size()});
  return removed;
}

}  // namespace tevk

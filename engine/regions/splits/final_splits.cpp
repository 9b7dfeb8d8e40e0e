// What closes the tidying of text regions: too small ones go, and too long ones and those that jut into graphics are
// cut.
#include "engine/regions/splits/final_splits.h"

#include <cstdlib>
#include <optional>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/member_shapes.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/outlines/region_boxes.h"
#include "engine/regions/outlines/region_trimming.h"
#include "engine/regions/outlines/text_polygon.h"
#include "host/base/list_moves.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// Groups count only when both sides are at least 5 pixels long, so dots and thin strokes such as 3
// by 20 add nothing.
int sizeable_member_count(const POLY_REGN& region) {
  constexpr int kSpeckSize = 4;  // pixels
  int count = 0;
  for (const TEXT_LINE* line : region.text_lines) {
    for (const CHAR_GROUP* group : bk_line_of(*line)->members) {
      count += group->box.width() > kSpeckSize && group->box.height() > kSpeckSize;
    }
  }
  return count;
}

/// A long line with few blots among its letters.
bool is_text_row(const TEXT_LINE& line) {
  constexpr int kFewestLetters = 30;
  const MemberShapes shapes = member_shapes(line);
  const int letters = shapes.letters + shapes.others, height = line.box.height();
  return height != 0 && shapes.blots + letters <= 4 * line.box.width() / height && shapes.blots <= letters &&
         letters >= kFewestLetters;
}

/// Where the lines of a region that reach into the graphic begin or end.
std::optional<LineStretch> edge_in_text(const POLY_REGN& region, const I2BOX& graphic) {
  constexpr int kMostInside = 2;
  const DLIST<TEXT_LINE>& lines = region.text_lines;
  // The walk starts at the first line and goes down if the graphic holds that line; otherwise it
  // starts at the last line and goes up. A first line that is only partly inside gives no clear
  // edge.
  const bool starts_inside = graphic.contains(lines.front()->box);
  if (!starts_inside && graphic.overlaps(lines.front()->box)) return std::nullopt;

  const auto next = [&](const TEXT_LINE* line) {
    return starts_inside ? lines.next_of(line) : lines.previous_of(line);
  };
  int count = 0;
  const TEXT_LINE* inside = nullptr;
  const TEXT_LINE* outside = starts_inside ? lines.front() : lines.back();
  // A line belongs to the graphic's rows when they share at least half its height. One such line
  // that sticks out sideways or is a long row of text calls off the whole cut.
  while (outside && 2 * outside->box.v_overlap(graphic) >= outside->box.height()) {
    const bool sticks_out = outside->box.left < graphic.left || outside->box.right > graphic.right;
    if (sticks_out || is_text_row(*outside)) return std::nullopt;
    ++count;
    inside = outside;
    outside = next(outside);
  }
  // At least two lines must remain outside: with 2 lines inside, a region of 3 gives up and one of
  // 4 is cut. This also ensures that `outside` isn't null below.
  if (count < 1 || count > kMostInside || count + 1 >= static_cast<int>(lines.size())) return std::nullopt;
  // The stretch names the upper line first, whichever way the walk went.
  return starts_inside ? LineStretch{inside, outside} : LineStretch{outside, inside};
}

/// Whether the region juts out of the graphic above or below, but not both.
bool crosses_one_edge(const I2BOX& region, const I2BOX& graphic) {
  // A region over rows 100 to 300 crosses the top of a graphic over rows 200 to 600. One over rows
  // 100 to 700 crosses both edges and fails, and so does one that shares its top or bottom row
  // with the graphic.
  return region.overlaps(graphic) && !graphic.contains(region) &&
         ((region.top < graphic.top && region.bottom < graphic.bottom) ||
          (region.top > graphic.top && region.bottom > graphic.bottom));
}

}  // namespace

void drop_small_text_regions(BlockingPage& page, int min_characters) {
  // Both counts must fall short: with a minimum of 10, three lines with 12 sizeable groups stay.
  // Lines are counted first, so the groups are gone through only in regions with few lines.
  const auto is_small = [min_characters](const POLY_REGN& region) {
    return region.text_hint() == Hint::undecided && region.parent &&
           static_cast<int>(region.text_lines.size()) < min_characters &&
           sizeable_member_count(region) < min_characters;
  };
  take_matching(page.text_regions, is_small, [](POLY_REGN* region) { region->region_type = NOISE_REGN; });
}

void split_regions_by_line_count(BlockingPage& page) {
  constexpr std::size_t kShortLine = 14;  // members; one such line may be too many
  // A limit of zero or less turns the step off, and then the regions aren't numbered either.
  const auto limit = static_cast<std::size_t>(std::max(page.max_line_count, 0));
  if (limit == 0) return;
  uint16_t number = 0;
  for (POLY_REGN* region : page.text_regions) region->list_number = ++number;

  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  for (POLY_REGN* region = at.begin(); region; region = at.next()) {
    const DLIST<TEXT_LINE>& lines = region->text_lines;
    if (region->text_hint() != Hint::undecided || !region->parent || lines.size() <= limit) continue;
    // One line too many is let through when it is short: with a limit of 20, a region of 21 lines
    // is left whole if the last has 14 members, and cut if it has 15.
    if (lines.size() == limit + 1 && bk_line_of(*lines.back())->members.size() <= kShortLine) continue;
    const TEXT_LINE* last = lines.front();
    // From the first line, limit - 1 steps lead to the last one allowed, so a limit of 3 stops at
    // the third line. It has a next line because the region has more lines than the limit.
    for (std::size_t i = 1; i < limit; ++i) last = lines.next_of(last);
    at.insert(split_region_at_widest_gap(*region, {last, lines.next_of(last)}, page.skew));
  }
}

void split_regions_at_graphic_edges(BlockingPage& page) {
  const int resolution = page.image.x_resolution();
  bool changed = false;
  for (const POLY_REGN* graphic : page.other_regions) {
    // At a resolution of 300, graphics less than 300 pixels wide or high cut nothing.
    if (graphic->box.width() < resolution || graphic->box.height() < resolution) continue;
    ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
    for (POLY_REGN* region = at.begin(); region; region = at.next()) {
      if (region->text_hint() != Hint::undecided || region->text_lines.empty() || !region->parent) continue;
      if (!crosses_one_edge(region->box, graphic->box) || find_enclosing_zone(*region, page)) continue;
      const std::optional<LineStretch> edge = edge_in_text(*region, graphic->box);
      if (!edge) continue;
      POLY_REGN* upper = split_region_at_widest_gap(*region, *edge, page.skew);
      // Both parts get new outlines from the lines that they have left, which may cut off further
      // regions. The lower part is in the list already, so only the upper one and the pieces cut
      // off are added.
      for (POLY_REGN* part : {upper, region}) {
        if (part == upper) at.insert(part);
        for (POLY_REGN* cut_off : polygon_from_lines(*part, page.skew)) at.insert(cut_off);
      }
      changed = true;
    }
  }
  if (changed) boxup_text_regions(page);
}

}  // namespace tevk

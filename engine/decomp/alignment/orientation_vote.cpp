/*
 * Settles for each group whether it reads in a row or in a column, starting from the spacing of
 * its linked neighbours and correcting that with ever wider evidence. Small cells take one common
 * direction, while elsewhere linked neighbours smooth the marks. Then dotted lines overwrite the
 * marks near them, the areas around each group vote, and the majority takes what is left. The
 * passes share the `direction` of the links and change it in place, so a group sees what was just
 * decided for those before it. Links and twins must be set up beforehand.
 */
#include "engine/decomp/alignment/orientation_vote.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "engine/decomp/alignment/group_grid.h"
#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/base/statistics.h"

namespace tevk {
namespace {

using Links = std::vector<CLUMP_LINK*>;

constexpr int kFew = 7;          // so few groups that read otherwise are a mistake
constexpr int kFewShare = 25;    // when the others are so many times as many
constexpr int kFewestLines = 3;  // dotted lines that make a list or a form

constexpr TextDirection direction_of(Axis axis) {
  return axis == Axis::horizontal ? TextDirection::horizontal : TextDirection::vertical;
}
constexpr Axis kBothAxes[] = {Axis::horizontal, Axis::vertical};

// A negative step leads left or up, any other right or down. Null means that the chain ends there.
CLUMP_LINK* next_link(const CLUMP_LINK& link, Axis axis, int step) {
  if (axis == Axis::horizontal) return step < 0 ? link.left : link.right;
  return step < 0 ? link.up : link.down;
}

/// Visits up to two links on each side with the one before it on the way.
template <class Visit>
void for_each_neighbour(const CLUMP_LINK& link, Axis axis, Visit visit) {
  for (const int step : {-1, 1}) {
    const CLUMP_LINK* from = &link;
    // The second link is reached through the first, so a side without a first link gets no visit.
    // An axis yields four visits at most.
    for (int i = 0; i < 2; ++i) {
      const CLUMP_LINK* next = next_link(*from, axis, step);
      if (!next) break;
      visit(*next, *from);
      from = next;
    }
  }
}

/// What the neighbours in a row or column look like.
struct Neighbourhood {
  int count = 0;
  double gap = 0;         // means
  double difference = 0;  // of both edges
  // Mean extent along the axis with the group itself included: widths for a row, heights for a
  // column.
  double size = 0;

  double unevenness() const { return 2 * gap + difference; }
  /// A row by itself needs close neighbours of like height.
  bool is_row(int others) const {
    // Full weight takes at least three neighbours more than the other axis has. With 4 against 1
    // and a size of 20, gaps below 20 pass; with 4 against 2 they must stay below 15.
    const double weight = count > others + 2 ? 1 : 0.75;
    return weight * size > gap && size / 2 > difference;
  }
};

Neighbourhood neighbourhood(const CLUMP_LINK& link, Axis axis) {
  const Axis across = cross_axis(axis);
  // The group's own size starts the sum, which is why the mean below divides by one more than the
  // count. Sizes 10, 12 and 14 give 36 / 3 = 12.
  int count = 0, gaps = 0, differences = 0, sizes = extent(link.clump->box, axis);
  for_each_neighbour(link, axis, [&](const CLUMP_LINK& next, const CLUMP_LINK& from) {
    const I2BOX &box = next.clump->box, &other = from.clump->box;
    // Measured from the previous link on the way, not from the group, so the second neighbour's
    // gap doesn't include the first one's width.
    const int gap = -overlap(box, other, axis);
    // Boxes that touch or overlap along the axis tell nothing about spacing. They are left out of
    // the count too, but the walk still goes on past them.
    if (gap <= 0) return;
    ++count;
    gaps += gap;
    differences += std::abs(low_side(box, across) - low_side(other, across)) +
                   std::abs(high_side(box, across) - high_side(other, across));
    sizes += extent(box, axis);
  });
  // Avoids the division by zero; a count of 0 then keeps this axis from being chosen.
  if (count == 0) return {};
  const double n = count;
  return {count, gaps / n, differences / n, sizes / (n + 1)};
}

TextDirection initial_orientation_mark(const CLUMP_LINK& link) {
  constexpr double kMostGap = 0.6;  // sizes: page numbers and the like stand further apart than letters of a line
  const Neighbourhood row = neighbourhood(link, Axis::horizontal), column = neighbourhood(link, Axis::vertical);
  if (row.count >= 2 && column.count >= 2) {
    // The tighter and straighter axis wins, and a tie goes to the row. A row with gap 4 and
    // difference 2 has 10, a column with gap 6 and difference 1 has 13, so the group is
    // horizontal.
    return row.unevenness() <= column.unevenness() ? TextDirection::horizontal : TextDirection::vertical;
  }
  const bool is_below_each_other = column.gap > kMostGap * column.size;
  // At most one axis has two neighbours by now, so the order of these two tests doesn't matter.
  // The column has the stricter gap limit: at size 20 a gap of 13 passes `is_row` but exceeds 12,
  // and the group stays undecided.
  if (column.count >= 2 && column.is_row(row.count) && !is_below_each_other) return TextDirection::vertical;
  if (row.count >= 2 && row.is_row(column.count)) return TextDirection::horizontal;
  return TextDirection::undecided;
}

/// Follows neighbours that agree.
void smooth_orientation_mark(CLUMP_LINK& link) {
  int row = 0, column = 0, horizontal = 0, vertical = 0;
  for (const Axis axis : kBothAxes) {
    for_each_neighbour(link, axis, [&](const CLUMP_LINK& next, const CLUMP_LINK&) {
      ++(axis == Axis::horizontal ? row : column);
      horizontal += next.direction == TextDirection::horizontal;
      vertical += next.direction == TextDirection::vertical;
    });
  }
  if (link.direction == TextDirection::horizontal) {
    // A mark that is already set yields only when no visited neighbour on either axis shares it
    // and at least four have the other.
    if (horizontal == 0 && vertical >= 4) link.direction = TextDirection::vertical;
  } else if (link.direction == TextDirection::vertical) {
    if (vertical == 0 && horizontal >= 4) link.direction = TextDirection::horizontal;
  } else if (column == 0 || row == 0) {
    // With neighbours on one axis alone, just the direction along that axis can be taken.
    if (column == 0 && horizontal > vertical) link.direction = TextDirection::horizontal;
    if (row == 0 && vertical > horizontal) link.direction = TextDirection::vertical;
  } else if (horizontal > 3 * vertical / 4) {
    link.direction = TextDirection::horizontal;
  } else if (vertical > 3 * horizontal / 4) {
    link.direction = TextDirection::vertical;
  }
}

/// A direction that no neighbour along it shares is taken back.
void withdraw_unshared_mark(CLUMP_LINK& link) {
  for (const Axis axis : kBothAxes) {
    if (link.direction != direction_of(axis)) continue;
    // Neighbours across the reading direction don't count here: a horizontal group whose only
    // horizontal neighbours are above and below loses its mark.
    bool is_shared = false;
    for_each_neighbour(
        link, axis, [&](const CLUMP_LINK& next, const CLUMP_LINK&) { is_shared |= next.direction == link.direction; });
    if (!is_shared) link.direction = TextDirection::undecided;
  }
}

/// Takes over the other direction when the neighbours on all four sides have it.
void relabel_by_direct_neighbours(CLUMP_LINK& link) {
  const std::array sides = {link.left, link.right, link.up, link.down};
  if (link.direction == TextDirection::undecided) return;
  const TextDirection other =
      link.direction == TextDirection::horizontal ? TextDirection::vertical : TextDirection::horizontal;
  // One missing side is enough to keep the direction, so groups at the edge of a block aren't
  // turned here.
  if (std::ranges::all_of(sides, [other](const CLUMP_LINK* side) { return side && side->direction == other; })) {
    link.direction = other;
  }
}

int chain_length(const CLUMP_LINK& link, Axis axis) {
  int length = 0;
  for (const int step : {-1, 1}) {
    // Counts to the very end of the chain, unlike the two links visited elsewhere. The links must
    // not form a ring, or this wouldn't end.
    for (const CLUMP_LINK* next = next_link(link, axis, step); next; next = next_link(*next, axis, step)) ++length;
  }
  return length;
}

int count(const Links& links, TextDirection direction) {
  return static_cast<int>(std::ranges::count(links, direction, &CLUMP_LINK::direction));
}

/// All text of a small cell reads the same way.
TextDirection common_direction(const Links& links) {
  for (CLUMP_LINK* link : links) {
    if (link->direction != TextDirection::undecided) continue;
    const int row = chain_length(*link, Axis::horizontal), column = chain_length(*link, Axis::vertical);
    // Equal lengths leave the link undecided and without a vote below. That includes a group with
    // no links at all, where both are 0.
    if (row != column) link->direction = direction_of(row > column ? Axis::horizontal : Axis::vertical);
  }
  const int horizontal = count(links, TextDirection::horizontal), vertical = count(links, TextDirection::vertical);
  if (horizontal == vertical) return TextDirection::undecided;
  return horizontal > vertical ? TextDirection::horizontal : TextDirection::vertical;
}

void mark_near(const CLUMP_BUCKETS& grid, const ClumpWindow& window, TextDirection direction) {
  // Overwrites any earlier mark, decided or not.
  grid.for_each_near(window, [direction](const FiledClump& near) { near.clump->link->direction = direction; });
}

/// Lets the groups at dotted lines read along them.
void mark_at_lines(const std::vector<const CLUMP*>& lines, const CLUMP_BUCKETS& grid, Axis axis) {
  // The reach is longer along the line than beside it: at 300 dpi 50 pixels past its ends, but 15
  // to either side.
  const int beyond = grid.dpi() / 6, beside = grid.dpi() / 20;
  for (const CLUMP* line : lines) {
    I2BOX box = line->box;
    if (axis == Axis::horizontal) {
      box.outset(beyond, beside);
    } else {
      box.outset(beside, beyond);
    }
    mark_near(grid, grid.window(box, 0, 0), direction_of(axis));
  }
}

std::vector<const CLUMP*> dotted_lines(const POLY_REGN& region, ClumpKind kind) {
  std::vector<const CLUMP*> lines;
  for (const CLUMP* line : region.rule_lines) {
    if (line->kind == kind && line->style == ClumpStyle::dotted) lines.push_back(line);
  }
  return lines;
}

/// Leaders of a list end below each other.
bool are_leaders(const std::vector<const CLUMP*>& rows, int dpi) {
  if (rows.size() < kFewestLines) return false;
  CMean ends;
  for (const CLUMP* line : rows) ends.Add(line->end_b.x);
  const double end = ends.Get(10, 2);
  // Two rows that end within a sixth of an inch of the common end are enough, so a stray row
  // doesn't spoil a list.
  return std::ranges::count_if(rows, [&](const CLUMP* line) { return std::abs(line->end_b.x - end) < dpi / 6; }) >= 2;
}

/// Between the lines of vertical writing there is room for one character. The lines come sorted from left to right.
bool are_writing_lines(const std::vector<const CLUMP*>& columns, int dpi) {
  if (columns.size() < kFewestLines) return false;
  // One pair of adjacent lines that is close enough and shares some height will do; at 300 dpi
  // close means less than 75 pixels. Unsorted lines could give a negative distance, which would
  // pass as close.
  return std::ranges::adjacent_find(columns, [dpi](const CLUMP* a, const CLUMP* b) {
           return b->end_a.x - a->end_a.x < static_cast<float>(dpi / 4) && b->end_b.y > a->end_a.y &&
                  a->end_b.y > b->end_a.y;
         }) != columns.end();
}

void mark_at_dotted_lines(const Links& links, const CLUMP_BUCKETS& grid) {
  // The first group stands for all: its outline leads to the region whose lines are used.
  const POLY_STEP* outline = links.empty() ? nullptr : links.front()->clump->outlines.front();
  const POLY_REGN* region = outline ? enclosing_region(*outline) : nullptr;
  if (!region) return;
  const std::vector<const CLUMP*> rows = dotted_lines(*region, ClumpKind::row);
  if (are_leaders(rows, grid.dpi())) mark_at_lines(rows, grid, Axis::horizontal);
  std::vector<const CLUMP*> columns = dotted_lines(*region, ClumpKind::column);
  std::ranges::stable_sort(columns, {}, [](const CLUMP* line) { return line->end_a.x; });
  // Comes after the rows, so a group near lines of both kinds ends up vertical.
  if (are_writing_lines(columns, grid.dpi())) mark_at_lines(columns, grid, Axis::vertical);
}

/// Follows the larger part of what touches the group. Towards a side with a like neighbour, all groups near count.
void window_orientation_vote(const CLUMP_BUCKETS& grid, CHAR_GROUP& clump, bool is_small_cell) {
  const I2BOX& box = clump.box;
  // The twin has its axes exchanged, so what is above and below it lies left and right on the
  // page.
  const Flags<GroupFlag> likes = clump.flags, turned_likes = clump.link->twin->flags;
  const bool is_open_above = is_small_cell || likes.has(GroupFlag::like_above);
  const bool is_open_below = is_small_cell || likes.has(GroupFlag::like_below);
  const bool is_open_left = is_small_cell || turned_likes.has(GroupFlag::like_above);
  const bool is_open_right = is_small_cell || turned_likes.has(GroupFlag::like_below);

  std::array<int64_t, 3> areas{};
  grid.for_each_near(grid.window(box, 2.0, 2.0), [&](const FiledClump& other) {
    const I2BOX& b = other.box;
    // Drops a box that lies wholly beyond a closed side. One off a corner needs both of its sides
    // open, while one that reaches over the group's edge still counts.
    if ((b.right < box.left && !is_open_left) || (b.left > box.right && !is_open_right) ||
        (b.bottom < box.top && !is_open_above) || (b.top > box.bottom && !is_open_below)) {
      return;
    }
    // The direction serves as index, and the names unpacked below rely on the order undecided,
    // horizontal, vertical.
    areas[static_cast<int>(other.clump->link->direction)] += b.width() * b.height();
  });
  const auto [undecided, horizontal, vertical] = areas;
  TextDirection& direction = clump.link->direction;
  if (direction == TextDirection::horizontal) {
    // Turning a decided group takes more than twice the area of all the rest: vertical 900 beats
    // undecided 100 and horizontal 300, as 900 > 800. An undecided group just follows the larger
    // area.
    if (vertical > 2 * (undecided + horizontal)) direction = TextDirection::vertical;
  } else if (direction == TextDirection::vertical) {
    if (horizontal > 2 * (undecided + vertical)) direction = TextDirection::horizontal;
  } else if (horizontal != vertical) {
    direction = horizontal > vertical ? TextDirection::horizontal : TextDirection::vertical;
  }
}

/// Turns groups, at most so many, that read along an axis with no neighbour in it that does; answers how many.
int turn_lone_groups(const Links& links, Axis axis, int most) {
  int turned = 0;
  for (CLUMP_LINK* link : links) {
    const auto agrees = [&](int step) {
      const CLUMP_LINK* next = next_link(*link, axis, step);
      return next && next->direction == direction_of(axis);
    };
    // Two adjacent groups that agree protect each other, so even a short run of the rarer
    // direction stays.
    if (turned == most || link->direction != direction_of(axis) || agrees(-1) || agrees(1)) continue;
    link->direction = direction_of(cross_axis(axis));
    ++turned;
  }
  return turned;
}

/// Gives the undecided groups the direction of most, then those few that differ from all others and stand alone.
void follow_majority(const Links& links) {
  int horizontal = count(links, TextDirection::horizontal), vertical = count(links, TextDirection::vertical);
  // A tie, even with no marks at all, counts as horizontal, so no group is left undecided after
  // this loop.
  const bool is_horizontal = horizontal >= vertical;
  const TextDirection most = direction_of(is_horizontal ? Axis::horizontal : Axis::vertical);
  for (CLUMP_LINK* link : links) {
    if (link->direction != TextDirection::undecided) continue;
    link->direction = most;
    ++(is_horizontal ? horizontal : vertical);
  }

  const int few = std::min(horizontal, vertical), many = std::max(horizontal, vertical);
  // The share is a whole number: 3 odd groups need at least 100 others, since 99 / 25 is 3 and
  // isn't more than 3.
  if (few < 1 || few > kFew || few >= many / kFewShare) return;
  turn_lone_groups(links, is_horizontal ? Axis::vertical : Axis::horizontal, few);
}

}  // namespace

// Must come after `vote_orientation` on the same groups, which starts by giving every link a new
// mark.
void mark_beside_point(const CLUMP_BUCKETS& grid, I2COORD point, TextDirection direction) {
  const int dpi = grid.dpi();
  mark_near(grid, grid.window({point.x, point.y - dpi / 6, point.x + dpi / 3, point.y + dpi / 6}, 1.0, 0), direction);
}

bool vote_orientation(const POLY_REGN* region, const CLUMP_BUCKETS& grid) {
  const int dpi = grid.dpi();
  // Small means less than four square inches: at 300 dpi below 360000 pixels, so 500 by 700 still
  // is.
  const bool is_small_cell =
      region && region->region_type == CELL_REGN && region->box.width() * region->box.height() < 4 * dpi * dpi;
  Links links;
  for (CHAR_GROUP* clump : grid.clumps()) links.push_back(clump->link);
  // Looks at boxes alone, so the order of the links doesn't matter yet. It does in the passes that
  // read the neighbours' marks.
  for (CLUMP_LINK* link : links) link->direction = initial_orientation_mark(*link);

  bool is_decided = true;
  if (is_small_cell) {
    const TextDirection common = common_direction(links);
    // Without a common direction this clears all marks, and the steps below start from undecided
    // groups.
    for (CLUMP_LINK* link : links) link->direction = common;
    // Fixed here: the later steps still give every group a direction, but the caller learns that
    // the cell itself didn't tell it.
    is_decided = common != TextDirection::undecided;
  } else {
    for (int pass = 0; pass < 2; ++pass) {
      // Smoothing twice lets a mark travel further along the links before unshared ones are
      // withdrawn. The second pass can fill such gaps again.
      for (int i = 0; i < 2; ++i)
        std::ranges::for_each(links, [](CLUMP_LINK* link) { smooth_orientation_mark(*link); });
      for (CLUMP_LINK* link : links) {
        withdraw_unshared_mark(*link);
        relabel_by_direct_neighbours(*link);
      }
    }
  }
  // Follows the smoothing, which could otherwise undo these marks. The area vote below may still
  // overrule them.
  mark_at_dotted_lines(links, grid);
  for (int pass = 0; pass < 2; ++pass) {
    for (CHAR_GROUP* clump : grid.clumps()) window_orientation_vote(grid, *clump, is_small_cell);
  }
  follow_majority(links);
  return is_decided;
}

}  // namespace tevk

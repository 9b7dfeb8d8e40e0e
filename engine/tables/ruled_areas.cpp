/*
 * Sorts the ruled lines of a page into areas where a table may stand. Starting from an upright
 * rule, it gathers by turns what crosses the rules found so far, and boxes the result as a grid.
 * Low grids that look like the head of a longer table give their level rules back, and then grids
 * beside each other are merged. The list of level rules is shared: take_grids takes from it and
 * release_heads adds to it, so both must run before it is moved on to areas_between_levels.
 */
#include "engine/tables/ruled_areas.h"

#include <algorithm>
#include <cstdlib>

#include "engine/tables/areas_between_levels.h"

namespace tevk {
namespace {

/// Moves the rules that meet another one from `rest` to `met`.
void take_crossing(std::vector<RuleLine>& rest, const RuleLine& rule, std::vector<RuleLine>& met, int near) {
  // A rule that meets is moved, not copied, so it belongs to one grid only and the search in
  // take_grids comes to an end. Ends may fall short by `near`: at 3, a level starting at 103 still
  // reaches an upright at 100, one starting at 104 doesn't.
  std::erase_if(rest, [&](const RuleLine& other) {
    const bool meets = rule.place >= other.from - near && rule.place <= other.to + near &&
                       other.place >= rule.from - near && other.place <= rule.to + near;
    if (meets) met.push_back(other);
    return meets;
  });
}

/// Leaves the level rules that no upright one meets.
std::vector<RuledArea> take_grids(RuleLines& rules, int near) {
  constexpr std::size_t kFewestLevels = 2;
  std::vector<RuledArea> grids;
  while (!rules.uprights.empty()) {
    RuledArea grid;
    auto& [uprights, levels] = grid.rules;
    uprights.push_back(rules.uprights.front());
    rules.uprights.erase(rules.uprights.begin());
    // `u` and `l` count the rules already searched from, while both lists may still grow. The rule
    // passed on lies in one list and finds go into the other, so its reference stays valid.
    for (std::size_t u = 0, l = 0; u < uprights.size() || l < levels.size();) {
      if (u < uprights.size()) {
        take_crossing(rules.levels, uprights[u++], levels, near);
      } else {
        take_crossing(rules.uprights, levels[l++], uprights, near);
      }
    }
    // With fewer than two levels the whole group is dropped, and a single level it took isn't
    // handed back.
    if (levels.size() < kFewestLevels) continue;
    grid.fit_to_rules();
    grids.push_back(std::move(grid));
  }
  return grids;
}

/// The sides of a dark head are no grid of their own when level rules as long go on below it.
void release_heads(std::vector<RuledArea>& grids, std::vector<RuleLine>& levels, int letter_height) {
  constexpr int kHighest = 5, kFurthest = 6;  // letter heights
  const int near = same_place(letter_height);
  // Kept apart until all grids are judged: added to `levels` at once, the rules of one head could
  // release another grid.
  std::vector<RuleLine> released;
  std::erase_if(grids, [&](const RuledArea& grid) {
    const I2BOX& box = grid.box;
    const auto goes_on = [&](const RuleLine& rule) {
      // With letters 20 high, the level lies at most 120 below the box and its ends within 20 of
      // the box's sides.
      return rule.place > box.bottom && rule.place - box.bottom <= kFurthest * letter_height &&
             std::max(std::abs(rule.from - box.left), std::abs(rule.to - box.right)) <= letter_height;
    };
    if (box.height() > kHighest * letter_height || places_of(grid.rules.uprights, near).size() > 2) return false;
    if (std::ranges::none_of(levels, goes_on)) return false;
    released.insert(released.end(), grid.rules.levels.begin(), grid.rules.levels.end());
    return true;
  });
  levels.insert(levels.end(), released.begin(), released.end());
}

bool share_levels(const RuledArea& a, const RuledArea& b, int near) {
  constexpr int kFewest = 4;
  const auto has_beside = [&](const RuleLine& rule) {
    return std::ranges::any_of(b.rules.levels,
                               [&](const RuleLine& other) { return std::abs(other.place - rule.place) <= near; });
  };
  const auto common = std::ranges::count_if(a.rules.levels, has_beside);
  // Four of five levels are enough (20 >= 20), four of six are not (20 < 24).
  return common >= kFewest && 5 * common >= 4 * std::max(std::ssize(a.rules.levels), std::ssize(b.rules.levels));
}

/// Frames round groups of columns are as high as each other, and hardly apart.
bool are_frames_of_columns(const RuledArea& a, const RuledArea& b, int near, int letter_height) {
  return std::max(std::abs(a.box.top - b.box.top), std::abs(a.box.bottom - b.box.bottom)) <= near &&
         b.box.left - a.box.right <= 2 * letter_height;
}

/// A table of its own has names in its first column.
bool begins_with_names(const RuledArea& area, const std::vector<TextPiece>& pieces, int near) {
  I2BOX column = area.box;
  for (const RuleLine& rule : area.rules.uprights) {
    // Narrows the column to the nearest upright beyond the left side. Without one, the whole area
    // counts as the first column.
    if (rule.place > area.box.left + near && rule.place < column.right) column.right = clamp_coordinate(rule.place);
  }
  int names = 0, entries = 0;
  for (const TextPiece& piece : pieces) {
    if (!column.contains(piece.box.centre())) continue;
    ++entries;
    names += !piece.is_number();
  }
  // A tie or an empty column is no sign of names, so the grids may still be joined.
  return 2 * names > entries;
}

/// Whether two grids are parts of one table.
bool are_side_by_side(const RuledArea& left, const RuledArea& right, const std::vector<TextPiece>& pieces,
                      int letter_height) {
  constexpr int kFurthest = 8;  // letter heights
  const int near = same_place(letter_height), gap = right.box.left - left.box.right;
  // A negative gap also turns down `left` itself, which the caller doesn't leave out of its
  // search.
  if (gap < 0 || gap > kFurthest * letter_height) return false;
  if (!share_levels(left, right, near) && !are_frames_of_columns(left, right, near, letter_height)) return false;
  if (begins_with_names(right, pieces, near)) return false;
  const I2BOX between(left.box.right, std::max(left.box.top, right.box.top), right.box.left,
                      std::min(left.box.bottom, right.box.bottom));
  return std::ranges::none_of(pieces, [&](const TextPiece& p) { return between.contains(p.box.centre()); });
}

void join_side_by_side(std::vector<RuledArea>& grids, const std::vector<TextPiece>& pieces, int letter_height) {
  for (std::size_t i = 0; i < grids.size(); ++i) {
    RuledArea& left = grids[i];
    const auto right = std::ranges::find_if(
        grids, [&](const RuledArea& other) { return are_side_by_side(left, other, pieces, letter_height); });
    if (right == grids.end()) continue;
    const auto append = [](std::vector<RuleLine>& rules, const std::vector<RuleLine>& more) {
      rules.insert(rules.end(), more.begin(), more.end());
    };
    append(left.rules.uprights, right->rules.uprights);
    append(left.rules.levels, right->rules.levels);
    left.fit_to_rules();
    grids.erase(right);
    // Wraps round to the largest value, and ++i brings it back to 0. `left` and `right` mustn't be
    // used after the erase, which may have moved the grids.
    i = -1;  // what was too far away may be beside it now
  }
}

}  // namespace

void RuledArea::fit_to_rules() {
  // Starts from an empty box, since the rules may have changed since the last fit.
  box = {};
  for (const RuleLine& level : rules.levels) box |= to_box({level.from, level.place, level.to, level.place});
  for (const RuleLine& upright : rules.uprights) {
    box |= to_box({upright.place, upright.from, upright.place, upright.to});
  }
}

std::vector<RuledArea> ruled_areas(RuleLines rules, const std::vector<TextPiece>& pieces, int letter_height) {
  std::vector<RuledArea> areas = take_grids(rules, same_place(letter_height));
  release_heads(areas, rules.levels, letter_height);
  join_side_by_side(areas, pieces, letter_height);
  for (RuledArea& area : areas_between_levels(std::move(rules.levels), areas, pieces, letter_height)) {
    areas.push_back(std::move(area));
  }
  return areas;
}

}  // namespace tevk

/*
 * Sets the places where the rows and columns of a TableDraft begin and end. place_rules runs
 * first: it takes them from the rules and adds outer ones for text beyond. add_lost_rules then
 * refines the rows, and expects at least two places in `ys` and a filled `xs`. rule_xs and rule_ys
 * keep the places of the drawn rules.
 */
#include "engine/tables/rule_places.h"

#include <cstdlib>

#include "host/base/statistics.h"

namespace tevk {
namespace {

/// Two frames side by side leave a gap that is no column.
void drop_gaps_of_frames(TableDraft& table) {
  for (std::size_t i = 0; i + 1 < table.rule_xs.size(); ++i) {
    const int left = table.rule_xs[i], right = table.rule_xs[i + 1];
    const bool has_text = std::ranges::any_of(table.rows, [=](const TextRow& row) {
      return std::ranges::any_of(row.pieces,
                                 [=](const TextPiece* p) { return p->middle() > left && p->middle() < right; });
    });
    const bool has_rules = std::ranges::any_of(table.whole.rules.levels, [=](const RuleLine& rule) {
      return std::min(rule.to, right) - std::max(rule.from, left) > (right - left) / 2;
    });
    const bool is_narrow = 2 * (right - left) <= 3 * table.letter_height;
    // Without its right side the gap falls to the column behind it: of rules at 0, 100, 110 and
    // 200 with letters 20 high and an empty gap, the columns 0 to 100 and 100 to 200 remain.
    if (!has_text && (!has_rules || is_narrow)) std::erase(table.xs, right);
  }
}

}  // namespace

void place_rules(TableDraft& table) {
  const int near = table.near;
  table.rule_xs = table.xs = places_of(table.area.rules.uprights, near);
  table.rule_ys = places_of(table.area.rules.levels, near);
  // Rows are taken from `whole`, which also has the rules between sums.
  table.ys = places_of(table.whole.rules.levels, near);
  I2BOX box = table.whole.box;
  if (!table.xs.empty()) {
    // Level rules may reach past the last upright one.
    box.left = clamp_coordinate(table.xs.front());
    box.right = clamp_coordinate(table.xs.back());
  }
  for (const TextRow& row : table.rows) {
    box.left = std::min(box.left, row.pieces.front()->box.left);
    box.right = std::max(box.right, row.pieces.back()->box.right);
  }
  const auto add_ends = [near](std::vector<int>& places, int first, int last) {
    // With near 5, places 100 and 300 and text from 40 to 303 give 40, 100 and 300. An empty list
    // gets `first`, so that back() is valid below.
    if (places.empty() || first < places.front() - near) places.insert(places.begin(), first);
    if (last > places.back() + near) places.push_back(last);
  };
  add_ends(table.xs, box.left, box.right);
  add_ends(table.ys, box.top, box.bottom);
  drop_gaps_of_frames(table);
}

void add_lost_rules(TableDraft& table) {
  constexpr std::size_t kFewestRows = 3;
  std::vector<int>& ys = table.ys;
  std::vector<std::vector<const TextRow*>> lines(ys.size() - 1);  // of each row
  for (const TextRow& line : table.rows) {
    // Lifted by a third of a letter height, a baseline slightly below a rule still belongs to the
    // row above it.
    const auto row = std::ranges::upper_bound(ys, line.baseline - table.letter_height / 3) - ys.begin() - 1;
    if (row >= 0 && row < std::ssize(lines)) lines[row].push_back(&line);
  }
  std::vector<int> heights;
  for (std::size_t row = 0; row < lines.size(); ++row) {
    if (lines[row].size() == 1) heights.push_back(ys[row + 1] - ys[row]);
  }
  if (heights.size() < kFewestRows || 2 * heights.size() < lines.size()) return;
  const int usual = ranked_value(heights);
  std::vector<int> lost;
  for (std::size_t row = 0; row < lines.size(); ++row) {
    const int count = static_cast<int>(lines[row].size()), height = ys[row + 1] - ys[row];
    const auto has_entries = [](const TextRow* line) { return line->pieces.size() >= 2; };
    // With a usual height of 20, three lines fit a row 63 high, as this is within 5 of 60. It is
    // cut at 21 and 42 from its top.
    if (count < 2 || 4 * std::abs(height - count * usual) > usual) continue;
    if (std::ranges::none_of(lines[row], has_entries)) continue;
    // Lines of one entry stand closer than rows do, unless these are tight.
    const int reach = (count - 1) * usual, distance = lines[row].back()->baseline - lines[row].front()->baseline;
    if (8 * std::abs(distance - reach) > reach && !std::ranges::all_of(lines[row], has_entries)) continue;
    for (int i = 1; i < count; ++i) lost.push_back(ys[row] + height * i / count);
  }
  // Without these rules grid_of would join the new rows again. `ys` changes after the loop, which
  // still counts by its old indices.
  for (const int y : lost) table.whole.rules.levels.push_back({y, table.xs.front(), table.xs.back()});
  ys.insert(ys.end(), lost.begin(), lost.end());
  std::ranges::sort(ys);
}

}  // namespace tevk

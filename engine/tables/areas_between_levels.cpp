/*
 * Groups level rules into areas that may hold a ruled table, with the text between the rules as
 * evidence. The entry point sorts the rules by place, then repeatedly takes the widest one left,
 * lets area_below collect rules with the same ends downwards, and strikes the used ones off the
 * list until none remain. area_below looks at one strip of text between neighbouring rules at a
 * time and stops at the first that breaks the columns. An area is kept only if it is tall enough
 * and its rules don't merely enclose sums.
 */
#include "engine/tables/areas_between_levels.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

#include "engine/tables/text_rows.h"
#include "engine/tables/white_gaps.h"

namespace tevk {
namespace {

/// For the text between the first two rules of an area.
bool begins_columns(const std::vector<TextRow>& rows) {
  const auto parted = std::ranges::count_if(rows, [](const TextRow& row) { return row.pieces.size() >= 2; });
  // At least two fifths of the rows need two pieces: 2 of 5 are enough, 1 of 3 is not, as 5 < 6.
  return parted > 0 && 5 * parted >= 2 * std::ssize(rows);
}

/// Whether rows keep to the columns of those above. Captions and text don't.
bool keeps_columns(const std::vector<TextRow>& above, const std::vector<TextRow>& rows, const I2BOX& strip,
                   int letter_height) {
  // Integer division makes the first argument 0 for fewer than seven rows above, and 1 from seven
  // to thirteen.
  const std::vector<TextSpan> gaps =
      RowCover(above, strip.left, strip.right, 0).gaps(static_cast<int>(above.size()) / 7, letter_height / 2);
  int parted = 0, crossing = 0;
  for (const TextRow& row : rows) {
    const auto is_parted = [&](const TextSpan& gap) {
      return row.spans.front().right <= gap.right && row.spans.back().left >= gap.left;
    };
    const auto is_crossed = [&](const TextSpan& gap) {
      return std::ranges::any_of(row.spans, [&](auto& s) { return s.left <= gap.left && s.right >= gap.right; });
    };
    if (row.is_formula || std::ranges::any_of(gaps, is_crossed)) {
      ++crossing;
    } else {
      parted += std::ranges::any_of(gaps, is_parted);
    }
  }
  // One row in five may cross. A row that stays within one column counts neither way.
  return parted > 0 && 5 * crossing <= static_cast<int>(rows.size());
}

/// Rules above and below sums are no wider than the numbers: names stand left of them, in the same rows.
bool are_rules_of_sums(const I2BOX& box, const std::vector<TextPiece>& pieces, int letter_height) {
  int rows = 0, numbers = 0, named = 0;
  // The strip starts at the left edge of the page, not of the box, so that names outside the rules
  // fall into the same rows.
  for (const TextRow& row : text_rows(pieces, to_box({0, box.top, box.right + letter_height, box.bottom}))) {
    const auto first = std::ranges::find_if(
        row.pieces, [&](const TextPiece* piece) { return piece->middle() > box.left - letter_height; });
    if (first == row.pieces.end()) continue;
    ++rows;
    numbers += (*first)->is_number();
    named += first != row.pieces.begin() &&
             std::abs((*first)->baseline - (*(first - 1))->baseline) <= std::max(3, letter_height / 6);
  }
  // If no row was counted, both sides are 0 and the answer is yes, so an area without text in
  // reach of its rules is dropped as well.
  return 3 * numbers >= 2 * rows && 2 * named >= rows;
}

bool have_same_ends(const RuleLine& a, const RuleLine& b, int letter_height) {
  return std::max(std::abs(a.from - b.from), std::abs(a.to - b.to)) <= 2 * letter_height;
}

/// Whether the next rows are those of another table, whose first rule stands below its first row.
bool begin_another_table(const std::vector<TextRow>& rows, int rule_above, const std::vector<TextRow>& passed,
                         int passed_height) {
  constexpr std::size_t kFewestRows = 3;
  constexpr double kMostWhite = 1.6;  // usual rows
  if (passed.size() < kFewestRows || rows.empty()) return false;
  // The height runs from the area's first rule to the latest one: ten rows over 300 pixels give
  // 30, and a next row whose top is more than 48 below the rule begins another table.
  const double usual = static_cast<double>(passed_height) / static_cast<double>(passed.size());
  return rows.front().top - rule_above > kMostWhite * usual || rows.front().is_title_beside(passed.back());
}

/// The area that begins with a rule and goes on with those of the same width below it, in their order.
RuledArea area_below(const RuleLine& first, const std::vector<RuleLine>& below, const std::vector<RuledArea>& grids,
                     const std::vector<TextPiece>& pieces, int letter_height) {
  RuledArea area;
  area.rules.levels.push_back(first);
  std::vector<TextRow> passed;
  for (const RuleLine& rule : below) {
    const RuleLine& above = area.rules.levels.back();
    // A rule with other ends is passed over without ending the area.
    if (!have_same_ends(rule, above, letter_height)) continue;
    // Rules closer than this, such as a double one, join the area without a look at the text.
    if (rule.place - above.place > same_place(letter_height)) {
      const I2BOX strip = to_box({above.from - letter_height, above.place, above.to + letter_height, rule.place});
      const std::vector<TextRow> rows = rows_of_words(pieces, strip);
      // The first strip has nothing above to compare with; later ones are held against all rows
      // passed so far. A strip without rows fails either test and ends the area.
      const bool has_columns =
          passed.empty() ? begins_columns(rows) : keeps_columns(passed, rows, strip, letter_height);
      const auto is_between = [&](const RuledArea& grid) {
        return grid.rules.uprights.size() >= 3 && grid.box.overlaps(strip);
      };
      if (!has_columns || std::ranges::any_of(grids, is_between)) break;
      if (begin_another_table(rows, above.place, passed, above.place - first.place)) break;
      passed.insert(passed.end(), rows.begin(), rows.end());
    }
    // `above` refers into this vector, so it must not be used after the push.
    area.rules.levels.push_back(rule);
  }
  area.fit_to_rules();
  return area;
}

}  // namespace

std::vector<RuledArea> areas_between_levels(std::vector<RuleLine> levels, const std::vector<RuledArea>& grids,
                                            const std::vector<TextPiece>& pieces, int letter_height) {
  constexpr int kLeastHeight = 2;  // letter heights
  std::vector<RuledArea> areas;
  std::ranges::sort(levels, {}, &RuleLine::place);
  while (!levels.empty()) {
    // Wide rules go first: shorter ones stand between them, under the heads of some columns.
    const RuleLine widest = std::ranges::max(levels, {}, &RuleLine::length);
    // The topmost rule with the ends of the widest. The search can't fail, as the widest matches
    // itself.
    const auto first =
        std::ranges::find_if(levels, [&](const RuleLine& rule) { return have_same_ends(rule, widest, letter_height); });
    const RuledArea area = area_below(*first, {first + 1, levels.end()}, grids, pieces, letter_height);
    const bool is_area = area.rules.levels.size() >= 2 && area.box.height() > kLeastHeight * letter_height &&
                         !are_rules_of_sums(area.box, pieces, letter_height);
    if (is_area) areas.push_back(area);
    // A rejected area gives up only its own rules, so shorter ones inside it may still begin areas
    // in later passes. area_below puts its first rule into the area, so the list shrinks each time
    // and the loop ends.
    std::erase_if(levels, [&](const RuleLine& rule) {
      const bool is_inside = rule.place > area.box.top && rule.place < area.box.bottom &&
                             rule.from >= area.box.left - letter_height && rule.to <= area.box.right + letter_height;
      const auto is_same = [&](const RuleLine& own) {
        return own.place == rule.place && own.from == rule.from && own.to == rule.to;
      };
      return (is_area && is_inside) || std::ranges::any_of(area.rules.levels, is_same);
    });
  }
  return areas;
}

}  // namespace tevk

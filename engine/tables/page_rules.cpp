/*
 * Turns the drawn lines of a page into upright and level rules, and answers where these lie.
 * rule_lines takes out the slant, drops underlines and leaders, and mends breaks with join_broken.
 * The other functions work on such rules: places_of groups them into sides of columns and rows,
 * while is_covered and is_touched tell whether a stretch of a side is drawn.
 */
#include "engine/tables/page_rules.h"

#include <algorithm>
#include <cstdlib>

namespace tevk {
namespace {

/// Rules of poor scans come in pieces. They are one where the gap is small, or where a rule close by has none. A gap
/// from one crossing rule to another belongs to a merged cell.
void join_broken(std::vector<RuleLine>& rules, const std::vector<RuleLine>& crossing, int letter_height) {
  constexpr std::size_t kMost = 2000;  // hatching
  constexpr int kReach = 12;           // letter heights, to a rule that has no gap
  // Each pair may look through the whole list, so the work would grow too fast; so many rules stay
  // in pieces.
  if (rules.size() > kMost) return;
  std::ranges::sort(rules, {}, &RuleLine::from);
  const auto ends_at_rule = [&](int end, int place) {
    return std::ranges::any_of(crossing, [&](const RuleLine& rule) {
      return std::abs(rule.place - end) <= same_place(letter_height) && rule.from <= place + letter_height &&
             rule.to >= place - letter_height;
    });
  };
  const auto goes_on = [&](const RuleLine& a, const RuleLine& b) {
    if (std::abs(a.place - b.place) > std::max(3, letter_height / 5)) return false;
    // Overlapping rules make the difference negative and are joined as well.
    if (b.from - a.to <= letter_height) return true;
    if (ends_at_rule(a.to, a.place) && ends_at_rule(b.from, b.place)) return false;
    return std::ranges::any_of(rules, [&](const RuleLine& rule) {
      return rule.from <= a.to && rule.to >= b.from && std::abs(rule.place - a.place) <= kReach * letter_height;
    });
  };
  for (std::size_t i = 0; i < rules.size(); ++i) {
    for (std::size_t k = i + 1; k < rules.size();) {
      if (goes_on(rules[i], rules[k])) {
        rules[i].to = std::max(rules[i].to, rules[k].to);
        rules.erase(rules.begin() + static_cast<std::ptrdiff_t>(k));
        // The longer rule may now reach one that was passed over before. Its start stays, so the
        // list remains sorted.
        k = i + 1;
      } else {
        ++k;
      }
    }
  }
}

/// Lines that run close under words belong to these, and part no rows.
class Underlines {
 public:
  // Keeps pointers to the page's letters, so the page must outlive it. The order by baseline lets
  // `contain` start at the line and stop early.
  explicit Underlines(const CPage& page) {
    for (const LETTER& letter : page.GetLetters().GetText()) {
      if (letter.is_space()) continue;
      by_baseline_.push_back(&letter);
      largest_ = std::max<int>(largest_, letter.font_size);
    }
    std::ranges::sort(by_baseline_, {}, &LETTER::baseline);
  }

  bool contain(const RLINE& line) const {
    const auto [left, right] = std::minmax(line.x1, line.x2);
    const int y = (line.y1 + line.y2) / 2;
    int covered = 0;
    for (auto at = std::ranges::upper_bound(by_baseline_, y, {}, &LETTER::baseline); at != by_baseline_.begin();) {
      const LETTER& letter = **--at;
      const int twice_below = 2 * (y - letter.baseline);
      // Goes from the line upwards. A letter counts if the line is at most half its font size
      // below its baseline. Beyond half the largest size, no letter further up can count: with 12
      // as the largest, a distance of 7 gives 14 and ends the search.
      if (twice_below > largest_) break;
      if (twice_below > letter.font_size) continue;
      covered += std::max(0, std::min<int>(letter.right(), right) - std::max<int>(letter.left, left));
    }
    // The letters must fill more than half of the line, so a long rule below one short word stays
    // a rule.
    return 2 * covered > right - left;
  }

 private:
  std::vector<const LETTER*> by_baseline_;
  int largest_ = 0;  // font size
};

}  // namespace

RuleLines rule_lines(const CPage& page, const Slant& slant, const std::vector<TextPiece>& pieces, int letter_height) {
  RuleLines rules;
  const Underlines underlines(page);
  for (const RLINE& line : page.Lines()) {
    const int x = (line.x1 + line.x2) / 2, y = (line.y1 + line.y2) / 2;
    // The offset at the line's middle serves both ends, so that the rule has a single place.
    const int down = -slant.fall(x), right = slant.shift(y);
    const bool is_dashed = line.style == PageLineStyle::Dashed;
    const auto [left_end, right_end] = std::minmax(line.x1, line.x2);
    const auto [top, bottom] = std::minmax(line.y1, line.y2);
    const bool is_upright = right_end - left_end < bottom - top;
    // Letters have page coordinates, so the line is compared as drawn; leaders are compared after
    // the slant is taken out.
    if (!is_upright && underlines.contain(line)) continue;
    const RuleLine rule = is_upright ? RuleLine{x + right, top + down, bottom + down, is_dashed}
                                     : RuleLine{y + down, left_end + right, right_end + right, is_dashed};
    const auto is_leader_of = [&](const TextPiece& piece) { return piece.leads_into(rule.from, rule.place); };
    if (!is_upright && std::ranges::any_of(pieces, is_leader_of)) continue;
    if (rule.length() >= letter_height) (is_upright ? rules.uprights : rules.levels).push_back(rule);
  }
  join_broken(rules.levels, rules.uprights, letter_height);
  // Uprights come second and are checked against level rules that are already joined.
  join_broken(rules.uprights, rules.levels, letter_height);
  return rules;
}

std::vector<int> places_of(const std::vector<RuleLine>& rules, int near) {
  std::vector<int> all;
  for (const RuleLine& rule : rules) all.push_back(rule.place);
  std::ranges::sort(all);
  std::vector<int> places;
  for (auto first = all.begin(); first != all.end();) {
    // Groups are chains and may be wider than `near`: with near 5, the places 10, 13, 17 and 40
    // give 13, the middle of 10 and 17, and 40.
    const auto last = std::adjacent_find(first, all.end(), [near](int a, int b) { return b - a > near; });
    const auto end = last == all.end() ? last : last + 1;
    places.push_back((*first + *(end - 1)) / 2);
    first = end;
  }
  return places;
}

bool is_covered(const std::vector<RuleLine>& rules, int place, int from, int to, int near) {
  std::vector<RuleLine> there;
  std::ranges::copy_if(rules, std::back_inserter(there),
                       [=](const RuleLine& rule) { return std::abs(rule.place - place) <= near; });
  std::ranges::sort(there, {}, &RuleLine::from);
  // `end` keeps overlaps from counting twice: rules from 0 to 40 and from 30 to 60 cover 60 of
  // 100.
  int covered = 0, end = from;
  for (const RuleLine& rule : there) {
    covered += std::max(0, std::min(to, rule.to) - std::max(end, rule.from));
    end = std::max(end, rule.to);
  }
  return 2 * covered > to - from;
}

bool is_touched(const std::vector<RuleLine>& rules, int place, int from, int to, int near) {
  return std::ranges::any_of(rules, [=](const RuleLine& rule) {
    // One rule has to do it alone. With near 3 it needs more than 20 of a stretch of 100, and more
    // than 6 of a stretch of 20.
    const int common = std::min(to, rule.to) - std::max(from, rule.from);
    return std::abs(rule.place - place) <= near && common > 2 * near && 5 * common > to - from;
  });
}

}  // namespace tevk

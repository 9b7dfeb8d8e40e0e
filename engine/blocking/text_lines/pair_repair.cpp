/*
 * Decides how two lines that lie in each other's way should be repaired, and changes neither of
 * them. Separators rule out a repair; then come a merge by size and overlap, sub- and
 * superscripts, and last accents, and the first test that settles the case wins. The script tests
 * walk both lines' members together by their left edges, let each change of line vote on which
 * stands higher, and use counts of character kinds to choose the main line.
 */
#include "engine/blocking/text_lines/pair_repair.h"

#include <algorithm>
#include <string_view>

#include "engine/blocking/member_letter.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/groups/choice.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// In x-heights of the first line
constexpr double kLargestGap = 0.75;
// Also the least height, in the same unit, at which an overlapping member spoils an interlock.
constexpr double kLargestOverlap = 0.25;

/// Walks the members of both lines from left to right, and shows `visit` each one that follows one of the other line,
/// with that one. It ends when `visit` answers false.
template <class Visit>
void for_each_change(const BK_LINE& first, const BK_LINE& second, Visit visit) {
  const CHAR_GROUP* a = first.members.front();
  const CHAR_GROUP* b = second.members.front();
  const CHAR_GROUP* previous = nullptr;
  bool previous_is_first = false;
  while (a || b) {
    const bool takes_first = a && (!b || a->box.left <= b->box.left);
    const CHAR_GROUP* member = takes_first ? a : b;
    // Neighbours from the same line are passed over. With left edges 10 and 40 in the first line,
    // 20 and 30 in the second, the visits are 10 with 20 and 30 with 40.
    if (previous && takes_first != previous_is_first && !visit(*previous, *member, takes_first)) return;
    previous = member;
    previous_is_first = takes_first;
    (takes_first ? a : b) = (takes_first ? first : second).members.next_of(member);
  }
}

struct Census {
  explicit Census(const BK_LINE& line) {
    constexpr std::u16string_view kFormulaSigns = u"()[]{}+";
    for (const CHAR_GROUP* member : line.members) {
      const CHOICE* choice = first_choice(*member);
      const char16_t code = first_code(*member);
      const bool is_read = choice && !choice->flags.has(ChoiceFlag::misfit);
      // The order matters: digits and crosses count even when their reading is a misfit, and so do
      // formula signs below, which pass for letters. A misfit letter lands among the others.
      if (ChrUIsDigit(code)) {
        ++digits;
      } else if (code == u'x' || code == u'X') {
        ++crosses;
      } else if ((is_read && !ChrUIsPunct(code)) || (choice && kFormulaSigns.find(code) != kFormulaSigns.npos)) {
        ++letters;
      } else {
        ++others;
      }
    }
  }
  int members() const { return digits + crosses + letters + others; }
  bool is_mostly_signs() const { return others > digits + letters; }

  int digits = 0;
  int crosses = 0;  // as in formulas, where they take exponents
  int letters = 0;
  int others = 0;
};

// Short lines need a clearer lead: 7 members are much longer than 3, but against 2 it takes 8, and
// against 1 it takes 4.
bool is_much_longer(int members, int others) { return members > 2 * others && (others > 2 || members >= 4 * others); }
bool is_a_size_larger(double size, double other) {
  constexpr double kStep = 1.25;
  // Larger by one step, not by two: against a size of 20, 26 passes but 32 doesn't, so a very
  // different size decides nothing here.
  return kStep * other < size && size < kStep * kStep * other;
}

/// Which line is the text that the other one belongs to.
bool first_is_main(const Census& first, double first_size, const Census& second, double second_size) {
  if (is_much_longer(first.members(), second.members())) return true;
  if (is_much_longer(second.members(), first.members())) return false;
  if (is_a_size_larger(first_size, second_size)) return true;
  if (is_a_size_larger(second_size, first_size)) return false;
  if (first.digits > 0 && second.digits > 0 && (first.crosses > 0) != (second.crosses > 0)) return first.crosses > 0;
  // The line with fewer digits per other character is the main one, and a tie goes to the first.
  // Multiplying crosswise avoids a division by zero for lines without digits.
  return (second.crosses + second.others + second.letters) * first.digits <=
         (first.crosses + first.others + first.letters) * second.digits;
}

bool stands_higher(const CHAR_GROUP& group, const CHAR_GROUP& other) {
  // Rows grow downwards, so the base must lie above the middle of the other's x-height: with base
  // 100 and mean 80 there, a base of 85 is higher and 95 isn't.
  return 2 * group.rows.base < other.rows.base + other.rows.mean;
}

/// Tells subscripts and superscripts from text, by the characters and by which line stands higher.
PairRepair classify_pair_by_characters(const BK_LINE& first, const BK_LINE& second) {
  int first_higher = 0, second_higher = 0, level = 0;
  for_each_change(first, second, [&](const CHAR_GROUP& previous, const CHAR_GROUP& member, bool member_is_first) {
    const CHAR_GROUP& of_first = member_is_first ? member : previous;
    const CHAR_GROUP& of_second = member_is_first ? previous : member;
    ++(stands_higher(of_first, of_second) ? first_higher : stands_higher(of_second, of_first) ? second_higher : level);
    return true;
  });

  const Census first_census(first), second_census(second);
  const bool to_first =
      first_is_main(first_census, line_size(first).x_height, second_census, line_size(second).x_height);
  const int main_higher = to_first ? first_higher : second_higher;
  const int main_lower = to_first ? second_higher : first_higher;
  const bool is_signs = (to_first ? second_census : first_census).is_mostly_signs();
  // One direction must outvote level and opposite changes together: 2 against 1 level is enough, 2
  // against 1 level and 1 opposite isn't. Signs below the main text are left alone, as they are no
  // subscripts.
  if (main_higher > level + main_lower) {
    if (is_signs) return {};
    return {PairRepair::script, to_first, GroupFlag::subscript};
  }
  if (main_lower > level + main_higher) {
    // Raised signs are moved without a superscript flag.
    if (is_signs) return {PairRepair::take, to_first};
    return {PairRepair::script, to_first, GroupFlag::superscript};
  }
  return {};
}

/// Whether the lines fill each other's gaps, with one wide gap at most.
bool interlock(const BK_LINE& first, const BK_LINE& second, double x_height) {
  int wide_gaps = 0;
  bool fits = true;
  for_each_change(first, second, [&](const CHAR_GROUP& previous, const CHAR_GROUP& member, bool) {
    const int gap = member.box.left - previous.box.right;
    if (gap > kLargestGap * x_height) ++wide_gaps;
    // A negative gap is an overlap. At an x-height of 20, more than 5 pixels of it end the walk,
    // unless the member is lower than 5 pixels, as a dash may be.
    const bool overlaps = -gap > kLargestOverlap * x_height && member.box.height() >= kLargestOverlap * x_height;
    return fits = wide_gaps <= 1 && !overlaps;
  });
  return fits;
}

/// Whether a line consists of accents of the one below. Members beside that line are left to themselves.
PairRepair find_accents(const BK_LINE& accents, const BK_LINE& letters) {
  int outside = 0, over_letters = 0;
  for (const CHAR_GROUP* member : accents.members) {
    if (member->box.right < letters.left || member->box.left > letters.right) {
      ++outside;
      continue;
    }
    bool stands_on_letter = false;
    for (const CHAR_GROUP* letter : letters.members) {
      // Letters run from left to right, so none after one that starts at the member's right edge
      // can lie under it.
      if (letter->box.left >= member->box.right || stands_on_letter) break;
      const double ascender = letter->rows.mean - letter->rows.top;
      // The ascender sets the reach: for a letter top at 100 and an ascender of 10, the member's
      // bottom must be at 90 or lower and its top at 85 or lower.
      stands_on_letter = letter->box.right > member->box.left && member->box.bottom >= letter->box.top - ascender &&
                         member->box.top >= letter->box.top - 1.5 * ascender;
    }
    // A single member within the letters' span that stands on no letter rules out the whole line.
    if (!stands_on_letter) return {};
    ++over_letters;
  }
  if (over_letters == 0) return {};
  return outside > 0 ? PairRepair{PairRepair::take, false} : PairRepair{PairRepair::merge};
}

bool may_hold_scripts(const BK_LINE& first, const BK_LINE& second, double overlap) {
  constexpr double kLeastOverlap = 0.75;
  constexpr std::size_t kMostMembers = 12;
  const TEXT_SIZE& a = line_size(first);
  const TEXT_SIZE& b = line_size(second);
  // The larger of the descenders and ascenders sets the bar: if the largest is 10, the overlap
  // must exceed 7.5.
  const double least =
      kLeastOverlap * std::max({a.descender, b.descender, a.cap_height - a.x_height, b.cap_height - b.x_height});
  return overlap > least && a.x_height <= 2 * b.cap_height && b.x_height <= 2 * a.cap_height &&
         std::min(first.members.size(), second.members.size()) <= kMostMembers;
}

}  // namespace

PairRepair find_pair_repair(const BK_LINE& first, const BK_LINE& second, double overlap) {
  const TEXT_SIZE& a = line_size(first);
  const TEXT_SIZE& b = line_size(second);
  const int top = static_cast<int>(std::max(first.top, second.top));
  const int bottom = static_cast<int>(std::min(first.bottom, second.bottom));
  // Either line may be the left one, so the gap is tried in both directions.
  if (has_separator_between(first.right, second.left, top, bottom)) return {};
  if (has_separator_between(second.right, first.left, top, bottom)) return {};

  const double largest = std::max(a.x_height, b.x_height);
  // Without the test for zero, two lines of unknown size would merge at any overlap.
  const bool have_like_sizes = largest > 0 && a.x_height <= b.cap_height && b.x_height <= a.cap_height;
  if (have_like_sizes && overlap >= largest) return {PairRepair::merge};
  if (may_hold_scripts(first, second, overlap)) {
    const int common = std::min(first.right, second.right) - std::max(first.left, second.left);
    // The lines stand nearly end to end. The answer is final even when it is no repair, so accents
    // aren't tried.
    if (-common < kLargestGap * a.x_height && common < kLargestOverlap * a.x_height) {
      return classify_pair_by_characters(first, second);
    }
    if (common > 0 && interlock(first, second, a.x_height)) {
      const PairRepair repair = classify_pair_by_characters(first, second);
      if (repair.kind != PairRepair::none) return repair;
    }
  }
  // Only the first line is tried as the accents, so the upper line has to be passed first.
  return find_accents(first, second);
}

}  // namespace tevk

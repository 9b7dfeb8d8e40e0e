/*
 * Gathers the letters of single-line regions, has them arranged in rows, cuts the rows into
 * stretches of wide and even steps, and merges the regions of a stretch into its first one. A map
 * leads from each letter back to its region. It is filled once and not updated by merges, which is
 * why the stretches of a row share no letters and a region is joined only when all its letters are
 * in the stretch.
 */
#include "engine/regions/joins/spaced_headings.h"

#include <algorithm>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/text_lines/assignment_steps.h"
#include "engine/model/groups/spaced_rows.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/joins/region_pair_tests.h"
#include "engine/regions/obstacles.h"

namespace tevk {
namespace {

using Letters = std::span<CHAR_GROUP* const>;

constexpr std::size_t kFewestLetters = 3;
constexpr double kWidestGap = 6.0;  // letter heights

int step_between(const CHAR_GROUP* left, const CHAR_GROUP* right) {
  return right->box.centre().x - left->box.centre().x;
}

bool are_wide_apart(const CHAR_GROUP* left, const CHAR_GROUP* right) {
  constexpr double kLeastGap = 1.5;  // heights; nearer letters are parts of words
  // A letter 20 high needs a gap of 30 or more to the next one.
  return right->box.left - left->box.right >= kLeastGap * left->box.height();
}

bool are_even(int step, int other_step) {
  constexpr double kEven = 1.5;
  // Steps of 40 and 60 are still even, 40 and 61 aren't.
  return std::max(step, other_step) <= kEven * std::min(step, other_step);
}

/// The parts of a row whose letters are wide and evenly apart.
std::vector<Letters> spaced_stretches(const LetterRow& row) {
  std::vector<Letters> stretches;
  std::size_t start = 0;
  // The round past the last letter closes the stretch that is still open.
  for (std::size_t i = 1; i <= row.size(); ++i) {
    // Each step is held against the first of the stretch, not the one before, so the spacing can't
    // drift: after 40 and 50, a step of 62 ends it. Start is less than i here, so the letter after
    // start exists.
    const bool goes_on = i < row.size() && are_wide_apart(row[i - 1], row[i]) &&
                         are_even(step_between(row[start], row[start + 1]), step_between(row[i - 1], row[i]));
    if (goes_on) continue;
    const bool is_stretch = i - start >= kFewestLetters;
    // The span only views the row and must not outlive it.
    if (is_stretch) stretches.push_back(Letters(row).subspan(start, i - start));
    // The last two letters may begin another word, which is spaced in another way.
    const bool may_begin_next = !is_stretch && i < row.size() && are_wide_apart(row[i - 1], row[i]);
    // Wide steps of 100, 40, 40 and 40 break at the third letter; starting again from the second
    // one yields a stretch of four. After a stretch that was kept, the next starts behind it.
    start = may_begin_next ? i - 1 : i;
  }
  return stretches;
}

class HeadingJoiner {
 public:
  explicit HeadingJoiner(BlockingPage& page) : page_(page) {
    for (POLY_REGN* region : page.text_regions) {
      if (region->text_lines.size() != 1 || region->text_hint() == Hint::yes) continue;
      for (CHAR_GROUP* letter : bk_line_of(*region->text_lines.front())->members) {
        letters_.push_back(letter);
        regions_[letter] = region;
      }
    }
  }

  int run() {
    int joins = 0;
    for (const LetterRow& row : find_spaced_rows(letters_, kWidestGap)) {
      for (const Letters stretch : spaced_stretches(row)) joins += join(stretch);
    }
    return joins;
  }

 private:
  // Answers the joins made, also when it stops early: of four regions, a refusal at the third
  // leaves one join. Later regions aren't tried then, as they would skip over a part of the
  // heading.
  int join(Letters letters) {
    const std::vector<POLY_REGN*> regions = regions_with_only(letters);
    for (std::size_t i = 1; i < regions.size(); ++i) {
      if (!may_join(*regions[0], *regions[i])) return static_cast<int>(i) - 1;
      merge_regions(page_, *regions[0], regions[i]);
      // Brings the survivor back to one line before the next region comes in.
      unite_lines(*regions[0]);
    }
    return std::max(static_cast<int>(regions.size()) - 1, 0);
  }

  /// From left to right; none when other letters stand among these.
  std::vector<POLY_REGN*> regions_with_only(Letters letters) const {
    std::vector<POLY_REGN*> regions;
    std::size_t letter_count = 0;
    for (const CHAR_GROUP* letter : letters) {
      POLY_REGN* region = regions_.at(letter);
      if (!regions.empty() && regions.back() == region) continue;
      regions.push_back(region);
      letter_count += bk_line_of(*region->text_lines.front())->members.size();
    }
    // Regions of 1, 1 and 3 letters count 5; if the stretch has only 3 letters, some stand outside
    // it and nothing is joined. A region met again after another one is counted twice, which fails
    // as well.
    if (letter_count != letters.size()) regions.clear();
    return regions;
  }

  static void unite_lines(POLY_REGN& region) {
    TEXT_LINE* first = region.text_lines.front();
    TEXT_LINE* second = region.text_lines.next_of(first);
    if (second) merge_text_lines(*first, *second, region, blocking_of(region).line_spacing);
  }

  static bool may_join(const POLY_REGN& left, const POLY_REGN& right) {
    // Stricter than the general test, for which a shared cell would do in place of a shared
    // parent.
    return left.parent == right.parent && regions_may_join(left, right) &&
           !rule_between_regions(left, right, Axis::horizontal);
  }

  BlockingPage& page_;
  std::vector<CHAR_GROUP*> letters_;                           // of single lines
  std::unordered_map<const CHAR_GROUP*, POLY_REGN*> regions_;  // that they stand in
};

}  // namespace

int join_spaced_headings(BlockingPage& page) { return HeadingJoiner(page).run(); }

}  // namespace tevk

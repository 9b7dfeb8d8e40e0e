/*
 * Measures how far regions consist of letters, digits or figures. The test for mostly letters
 * takes its totals from one of two counters, by shape or by reading, which answer in the same form
 * so that one comparison serves both. It and the share of figures go through the members of the
 * text lines, whereas the orientation record is filled from the region's own list of groups.
 */
#include "engine/blocking/letter_share.h"

#include <memory>

#include "engine/blocking/block_records.h"
#include "engine/blocking/member_letter.h"
#include "engine/blocking/member_shapes.h"
#include "engine/model/codes/char_classes.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/known_letters.h"
#include "engine/model/groups/line_fit.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// Only regions with letters that are known to stand there tell how the page lies.
INT_THRESHOLD votes_by_known_letters{0};

struct LetterCounts {
  int letters = 0;  // and digits
  int others = 0;
};

// Only blots count against the region here: shapes that are neither letters nor blots are added to
// the letters. With 30 letters, 5 others and 10 blots the answer is 35 and 10.
LetterCounts count_by_shape(const POLY_REGN& region) {
  MemberShapes shapes;
  for (const TEXT_LINE* line : region.text_lines) shapes += member_shapes(*line);
  return {shapes.letters + shapes.others, shapes.blots};
}

/// Whether a member was read as a letter or a digit, and is as high and stands where such a one does.
bool is_letter(const CHAR_GROUP& member) {
  if (!reads_as_alnum(member)) return false;
  const CHAR_RESULT& result = *member.starting_results.front();
  // Without a baseline row the member's place can't be tested, and its reading alone decides.
  return member.rows.base == kUnsetRow || !choice_misfits_line(*result.choices.front(), result, true, member.rows);
}

LetterCounts count_by_reading(const POLY_REGN& region) {
  LetterCounts counts;
  for (const TEXT_LINE* line : region.text_lines) {
    for (const CHAR_GROUP* member : bk_line_of(*line)->members) {
      ++(is_letter(*member) ? counts.letters : counts.others);
    }
  }
  return counts;
}

/// Of the groups of a region that were read as a letter or digit of a shape of its own.
double regular_share(const DLIST<CHAR_GROUP>& groups) {
  int regular = 0;
  for (const CHAR_GROUP* group : groups) {
    const char16_t code = first_code(*group);
    regular += code != kEmptyCode && code != kRejectCode && !is_ambiguous_sign(code);
  }
  // A region without groups gets 0 instead of a division by zero.
  return groups.empty() ? 0 : static_cast<float>(regular) / static_cast<float>(groups.size());
}

bool holds_known_letter(const DLIST<CHAR_GROUP>& groups) {
  for (const CHAR_GROUP* group : groups) {
    if (!box_file_letters().overlapping(group->box).empty()) return true;
  }
  return false;
}

}  // namespace

// A tie is enough: 5 letters and 5 others pass when `min_groups` is 5. An empty region passes only
// if `min_groups` is 0 or less.
bool region_mostly_alnum(const POLY_REGN& region, int min_groups, bool by_shape) {
  const LetterCounts counts = by_shape ? count_by_shape(region) : count_by_reading(region);
  return counts.letters >= counts.others && counts.letters >= min_groups;
}

// A member can count both ways: one that may be a digit or a comma adds nothing. Ten members with
// 6 digits and 2 commas give 0.4, and a region with more signs than figures goes below zero.
// Members without a result still count in the divisor.
double numeric_share(const POLY_REGN& region) {
  constexpr std::u16string_view kLikeFigures = u"ol", kSigns = u":,.;!";
  int members = 0, figures = 0;
  for (const TEXT_LINE* line : region.text_lines) {
    for (const CHAR_GROUP* member : bk_line_of(*line)->members) {
      ++members;
      if (member->starting_results.empty()) continue;
      // Looks at all choices of the first result, not just the best, but only at the first
      // character of each.
      const auto may_be = [&choices = member->starting_results.front()->choices](auto test) {
        for (const CHOICE* choice : choices) {
          if (test(choice_code_at(*choice, 0))) return true;
        }
        return false;
      };
      figures += may_be([&](char16_t code) { return ChrUIsDigit(code) || is_one_of(code, kLikeFigures); });
      figures -= may_be([&](char16_t code) { return is_one_of(code, kSigns); });
    }
  }
  return members == 0 ? 0 : static_cast<double>(figures) / members;
}

void screen_narrow_components(const ISLIST<POLY_REGN>& regions, bool textual_pdf) {
  for (POLY_REGN* region : regions) {
    if (!region->blocking_record) region->blocking_record = std::make_unique<BK_REGN>();
    BK_REGN& figures = blocking_of(*region);
    // Regions can lose their vote only when the parameter is switched on, the text isn't from a
    // textual PDF and there are known letters to compare with; otherwise each region votes.
    const bool looks_for_letters = votes_by_known_letters && !textual_pdf && !box_file_letters().is_empty();
    figures.votes = !looks_for_letters || holds_known_letter(region->groups);
    figures.regular_share = textual_pdf ? 1 : regular_share(region->groups);
  }
}

}  // namespace tevk

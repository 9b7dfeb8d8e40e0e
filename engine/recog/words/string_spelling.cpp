/*
 * Two recursive searches go from group to group through the results of a span, and each result
 * takes some codes off the front of the text or is skipped. SpellingSearch only grades: a way is
 * as good as its worst step, and the best way counts. PathSearch takes the first way that has the
 * same codes and keeps its results and choices. In both, the text must be used up exactly where
 * the span ends, and a limit on steps stops the search in long spans.
 */
#include "engine/recog/words/string_spelling.h"

#include <algorithm>

#include "engine/model/groups/choice.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr std::size_t kLongestChoice = 3;  // codes of one character that a text is compared with
constexpr int kMaxSkipsInRow = 2;
constexpr int kMaxSkips = 4;
constexpr int kMaxSteps = 100000;  // long spans that read as nothing of the kind have no end of ways

constexpr std::u16string_view kSmallMarks = u"'`-_,.\"";

SpellingGrade grade_code(char16_t read, char16_t wanted, CHOICE_SOURCE source) {
  if (read == wanted) {
    return source == CHOICE_SOURCE::AMBI       ? SpellingGrade::ambiguity
           : source == CHOICE_SOURCE::WILDCARD ? SpellingGrade::wildcard
                                               : SpellingGrade::exact;
  }
  // Comes before the comparison of cases. An 'l' read for 'I' is a stroke, while an 'o' read for
  // '0' is in neither group and does not fit.
  for (const std::u16string_view alike : {u"0O", u"1Il"}) {
    if (is_one_of(read, alike) && is_one_of(wanted, alike)) return SpellingGrade::stroke_or_round;
  }
  return ChrUConv2Upper(read) == ChrUConv2Upper(wanted) ? SpellingGrade::other_case : SpellingGrade::none;
}

/// How well a choice reads as a text of the same length.
SpellingGrade grade_choice(const CHOICE& choice, std::u16string_view text) {
  // Without a score nothing but the same codes counts, and even those are graded below exact.
  if (!choice.flags.has(ChoiceFlag::scored)) {
    return choice_codes(choice) == text ? SpellingGrade::exact_by_one_source : SpellingGrade::none;
  }
  SpellingGrade grade = SpellingGrade::exact;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // Grades go from best to worst, so the maximum is the weakest code. "l0" for "lO" is exact and
    // then stroke_or_round, which makes it stroke_or_round.
    grade = std::max(grade, grade_code(choice.codes[i], text[i], choice.source));
  }
  return grade;
}

SpellingGrade grade_result(const CHAR_RESULT& result, std::u16string_view text) {
  SpellingGrade best = SpellingGrade::none;
  for (const CHOICE* choice : result.choices) {
    if (best == SpellingGrade::exact) break;
    // The equal length also keeps grade_choice within the codes of the choice.
    if (choice->code_count != text.size() || choice->flags.has(ChoiceFlag::duplicate)) continue;
    best = std::min(best, grade_choice(*choice, text));
  }
  return best;
}

bool can_read_as(const CHAR_RESULT& result, std::u16string_view codes) {
  for (const CHOICE* choice : result.choices) {
    if (!choice->flags.has(ChoiceFlag::scored)) break;
    if (choice->code_count == 1 && is_one_of(choice->codes[0], codes)) return true;
  }
  return false;
}

/// What it costs to leave a character out.
SpellingGrade grade_skip(const CHAR_RESULT& result, bool first_in_row) {
  constexpr char16_t kNothing[] = {kEmptyCode, kNoSpaceChoice, kRejectCode};
  // The third code, kRejectCode, counts only for the first character of a row of skips.
  if (can_read_as(result, {kNothing, first_in_row ? 3u : 2u})) return SpellingGrade::skipped_space;
  if (can_read_as(result, kSmallMarks)) return SpellingGrade::skipped_mark;
  // A character that reads as something else may be left out, but not directly behind another
  // skip.
  return first_in_row ? SpellingGrade::skipped_character : SpellingGrade::none;
}

struct Skips {
  int in_row = 0;
  int all = 0;
};

/// Tries all ways through the results of a span.
class SpellingSearch {
 public:
  explicit SpellingSearch(const CHAR_GROUP* end) : end_(end) {}

  SpellingGrade grade_from(const CHAR_GROUP* group, std::u16string_view text, Skips skips) {
    SpellingGrade best = SpellingGrade::none;
    // The steps are counted over the whole search, not for each way. Once they are used up, what
    // was found before still stands.
    if (!group || --steps_left_ < 0) return best;
    // In such a row only the first result is followed, and none is skipped.
    const bool in_dotted_row = group->flags.has(GroupFlag::row_repeat);
    for (const CHAR_RESULT* result : group->starting_results) {
      bool is_read = false;
      for (std::size_t length = 1; length <= std::min(kLongestChoice, text.size()); ++length) {
        const SpellingGrade read = grade_result(*result, text.substr(0, length));
        if (read == SpellingGrade::none) continue;
        is_read = true;
        // Reading a character ends the row of skips, but the total of the way goes on.
        best = std::min(best, std::max(read, grade_behind(*result, text.substr(length), {0, skips.all})));
      }
      if (best == SpellingGrade::exact) break;
      // A result that fits the text here is not skipped, even if the rest behind it fails.
      if (!is_read && !in_dotted_row && skips.in_row < kMaxSkipsInRow && skips.all < kMaxSkips) {
        const SpellingGrade skip = grade_skip(*result, skips.in_row == 0);
        // A way cannot be better than its skip, so the rest is not searched when the best is
        // already as good.
        if (skip < best) {
          best = std::min(best, std::max(skip, grade_behind(*result, text, {skips.in_row + 1, skips.all + 1})));
        }
      }
      if (in_dotted_row) break;
    }
    return best;
  }

 private:
  /// The rest of the text must fill the rest of the span.
  SpellingGrade grade_behind(const CHAR_RESULT& result, std::u16string_view text, Skips skips) {
    // The last result of the span must read the last codes. A skip there leaves text over, and a
    // text that ends earlier leaves results over; both are no fit.
    if (result.end_group == end_) return text.empty() ? SpellingGrade::exact : SpellingGrade::none;
    return text.empty() ? SpellingGrade::none : grade_from(result.end_group, text, skips);
  }

  const CHAR_GROUP* end_;
  int steps_left_ = kMaxSteps;
};

/// Finds the results and choices whose codes are exactly the text.
class PathSearch {
 public:
  explicit PathSearch(const CHAR_GROUP* end) : end_(end) {}

  bool find(const CHAR_GROUP* group, std::u16string_view text, int skips) {
    if (!group || --steps_left_ < 0) return false;
    for (CHAR_RESULT* result : group->starting_results) {
      for (CHOICE* choice : result->choices) {
        // Guesses do not count as spelling the text, though the grading above accepts them with a
        // lower grade.
        const bool is_guess = choice->source == CHOICE_SOURCE::AMBI || choice->source == CHOICE_SOURCE::WILDCARD;
        if (is_guess || choice->flags.has(ChoiceFlag::duplicate)) continue;
        const int length = choice_matches_codes(*choice, text);
        if (length > 0 && take(*result, *choice, text.substr(length), skips)) return true;
      }
      // Skips are tried only after no choice of this result has led to the end.
      for (CHOICE* choice : result->choices) {
        if (may_skip(*choice, skips) && take(*result, *choice, text, skips + 1)) return true;
      }
    }
    return false;
  }
  std::vector<WORD_ENTRY> path;

 private:
  static bool may_skip(const CHOICE& choice, int skips) {
    if (choice.code_count != 1) return false;
    const char16_t code = choice.codes[0];
    // The count covers the whole way. kNoSpaceChoice can be skipped at any count, kEmptyCode while
    // fewer than two skips were made, and kRejectCode only as the first.
    return code == kNoSpaceChoice || (code == kEmptyCode && skips < 2) || (code == kRejectCode && skips == 0);
  }
  bool take(CHAR_RESULT& result, CHOICE& choice, std::u16string_view rest, int skips) {
    // Skipped results are put on the path too. A way that fails takes its entry back, so the path
    // holds just the current way.
    path.push_back({&result, &choice});
    if (result.end_group == end_ ? rest.empty() : find(result.end_group, rest, skips)) return true;
    path.pop_back();
    return false;
  }

  const CHAR_GROUP* end_;
  int steps_left_ = kMaxSteps;
};

}  // namespace

SpellingGrade enumerate_choice_combinations(const WordSpan& span, std::u16string_view text) {
  return SpellingSearch(span.end).grade_from(span.first, text, {});
}

std::vector<WORD_ENTRY> find_string_path(const WordSpan& span, std::u16string_view text) {
  PathSearch search(span.end);
  // The answer is not needed: after a failure all entries have been taken back and the path is
  // empty.
  search.find(span.first, text, 0);
  return std::move(search.path);
}

std::unique_ptr<WORD_CHOICE> word_choice_from_string(const WordSpan& span, std::u16string_view text) {
  const std::vector<WORD_ENTRY> path = find_string_path(span, text);
  if (path.empty()) return nullptr;
  auto reading = std::make_unique<WORD_CHOICE>();
  word_set_entries(*reading, path);
  return reading;
}

}  // namespace tevk

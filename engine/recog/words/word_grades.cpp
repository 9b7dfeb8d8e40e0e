/*
 * Grades the characters of a reading by their cost and by how well their cut fits, and leaves
 * split and join marks on the results for a later repair. The marks belong to the results, so
 * readings that share one share its marks. Grading takes a mark that is already there as bad, so
 * old marks have to be cleared before a fresh start; verifying needs them left in place.
 */
#include "engine/recog/words/word_grades.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <string_view>

#include "engine/model/words/word.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/recog_context.h"

namespace tevk {
namespace {

/// Costs below which a choice has the grades 1, 2 and 3, by how often its word has failed.
constexpr std::array<std::array<int, 3>, 5> kGradeLimits = {{
    {-50, -100, -10000},
    {-50, -100, -10000},
    {-50, -100, -5000},
    {-50, -250, -5000},
    {-50, -1000, -1000},
}};
/// As likely wrong as right.
constexpr int kEvenOdds = -24660;
// A grade is the number of limits that the cost falls below, so bad means all three.
constexpr int kBad = 3;
constexpr int kDoubtful = 2;

constexpr std::u16string_view kNarrowCodes = u"IJLfijlrt!()1'`\"=[]{}<>/\\,-._:;~*|+^#$&@%\u00A1mMwW";

void mark_both(CHAR_RESULT& result) { result.flags.set(Flags(ResultFlag::split_mark) | ResultFlag::join_mark); }
void clear_marks(CHAR_RESULT& result) { result.flags.clear(Flags(ResultFlag::split_mark) | ResultFlag::join_mark); }

/// Whether its shape and neighbours speak against a result; not without a model.
bool looks_too_long(const CHAR_RESULT& result) {
  // A low context_cost speaks for several characters in one result, a low second_context_cost for
  // a part of one.
  return recog_context().model_loaded && result.context_cost < kEvenOdds;
}
bool looks_too_short(const CHAR_RESULT& result) {
  return recog_context().model_loaded && result.second_context_cost < kEvenOdds;
}

struct GradeCounts {
  int bad = 0;
  int doubtful = 0;
  // A reading without characters gives -1 too, since nothing counts against it.
  int verdict() const { return bad > 0 ? bad : doubtful > 0 ? 0 : -1; }
};

template <class Visit>
void for_characters(const WORD_CHOICE& reading, Visit visit) {
  for (const auto& [result, choice] : reading.entries) {
    if (result && choice && !is_space(*result)) visit(*result, *choice);
  }
}

/// Whether a marked result stays one that has to be repaired.
bool stays_marked(CHAR_RESULT& result, const CHOICE& choice, int grade) {
  if (grade == kBad) return true;
  const bool too_long = looks_too_long(result);
  const bool too_short = looks_too_short(result);
  const bool unlikely = recog_context().model_loaded && choice_cost(choice) < kEvenOdds;
  // Leaves the marks as they were, since the evidence doesn't favour one repair.
  if ((too_long && too_short) || unlikely) return true;
  // From here the costs alone decide: the old marks go, and one returns only for the side that is
  // still unlikely.
  clear_marks(result);
  if (too_long) result.flags.set(ResultFlag::split_mark);
  if (too_short) result.flags.set(ResultFlag::join_mark);
  return too_long || too_short;
}

}  // namespace

bool is_cut_doubtful(const WORD_CHOICE& reading) {
  bool doubtful = false;
  for_characters(reading, [&](const CHAR_RESULT& result, const CHOICE&) {
    doubtful = doubtful || looks_too_long(result) || looks_too_short(result);
  });
  return doubtful;
}

bool is_junk_code(char16_t code) { return code >= kJoinCode && code <= kRejectCode; }
bool is_narrow_code(char16_t code) { return kNarrowCodes.find(code) != kNarrowCodes.npos; }

int choice_grade(const CHOICE& choice, int failed_level, const CHAR_RESULT& result) {
  const char16_t code = choice_code_at(choice, 0);
  if (is_junk_code(code)) return kBad;
  // A held result is graded half as strictly. At level 0 a cost of -150 is below -50 and -100,
  // grade 2; held, it is below -100 but not -200, grade 1.
  const int scale = result.flags.has(ResultFlag::held) ? 2 : 1;
  const int cost = choice_cost(choice);
  int grade = 0;
  // The limits must not rise along a row, as the first one that isn't passed ends the count.
  // Levels above 4 use the last row; a negative level would index outside the table.
  for (int limit : kGradeLimits[static_cast<std::size_t>(std::min(failed_level, 4))]) {
    if (cost >= scale * limit) break;
    ++grade;
  }
  const bool is_sure_of_itself = choice.source == CHOICE_SOURCE::RCOMB || choice.source == CHOICE_SOURCE::RCOMBA ||
                                 choice.source == CHOICE_SOURCE::GTRUTH;
  // A narrow code is bad however good its cost, unless it comes from one of these sources.
  return is_narrow_code(code) && !is_sure_of_itself ? kBad : grade;
}

void clear_entry_marks(const WORD_CHOICE& reading) {
  for (const WORD_ENTRY& entry : reading.entries) {
    if (entry.result) clear_marks(*entry.result);
  }
}

int grade_word_entries(const WORD_ARC& word, const WORD_CHOICE& reading) {
  GradeCounts counts;
  for_characters(reading, [&](CHAR_RESULT& result, const CHOICE& choice) {
    if (looks_too_long(result)) result.flags.set(ResultFlag::split_mark);
    if (looks_too_short(result)) result.flags.set(ResultFlag::join_mark);
    // Marks from before this call count as well, and a marked result isn't graded by its cost any
    // more.
    if (result.flags.has_any(Flags(ResultFlag::split_mark) | ResultFlag::join_mark)) {
      ++counts.bad;
      return;
    }
    const int grade = choice_grade(choice, word.state.level, result);
    if (grade == kBad) mark_both(result);
    counts.bad += grade == kBad;
    counts.doubtful += grade == kDoubtful;
  });
  return counts.verdict();
}

int verify_entry_grades(const WORD_ARC& word, const WORD_CHOICE& reading) {
  GradeCounts counts;
  for_characters(reading, [&](CHAR_RESULT& result, const CHOICE& choice) {
    const int grade = choice_grade(choice, word.state.level, result);
    // The test for marks has to come first: stays_marked rewrites them and would put new ones on a
    // result that had none.
    if (result.flags.has_any(Flags(ResultFlag::split_mark) | ResultFlag::join_mark) &&
        stays_marked(result, choice, grade)) {
      ++counts.bad;
    } else {
      counts.doubtful += grade == kDoubtful;
    }
  });
  return counts.verdict();
}

int mark_junk_entries(const WORD_ARC& word, const WORD_CHOICE& reading) {
  int count = 0;
  for (const auto& [result, choice] : reading.entries) {
    if (!result || !choice) continue;
    const char16_t code = choice_code_at(*choice, 0);
    // Junk codes pass the grade test anyway. It spares narrow ones from the sources that
    // choice_grade trusts, if their cost is good.
    if ((is_junk_code(code) || is_narrow_code(code)) && choice_grade(*choice, word.state.level, *result) > 0) {
      mark_both(*result);
      ++count;
    }
    // A result that was marked just above isn't counted a second time.
    if (result->group_count != 1 || result->flags.has(ResultFlag::split_mark)) continue;
    for (const CHOICE* other : result->choices) {
      if (choice_code_at(*other, 0) != kJoinCode) continue;
      // One of its choices takes the single group for a part of a character, so its cut is put in
      // question even if the chosen reading is good.
      result->flags.set(ResultFlag::split_mark);
      ++count;
    }
  }
  return count;
}

}  // namespace tevk

#include "engine/recog/words/word_repairs.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

#include "engine/chop/chopper.h"
#include "engine/chop/stem_chopper.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word_letters.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/choices/confusable_choices.h"
#include "engine/recog/pieces/chopper_dispatch.h"
#include "engine/recog/pieces/join_recognition.h"
#include "engine/recog/words/word_grades.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// In mean character widths of the region.
DOUBLE_THRESHOLD watch_min_piece_factor{0.5};  // pieces up to this aren't cut again
DOUBLE_THRESHOLD watch_narrow_factor{1.5};     // what is narrower may be a piece of a character

constexpr char16_t kAnyCharacter = u'\u03E7';

bool is_junk_or_narrow(char16_t code) { return is_junk_code(code) || is_narrow_code(code); }

bool reads_as_character(const CHAR_RESULT& result) {
  const CHOICE* choice = result.choices.front();
  return choice && !is_junk_code(choice_code_at(*choice, 0));
}

/// Whether neither its shape nor its neighbours leave a doubt.
bool reads_well(const CHAR_RESULT& result) {
  constexpr int kSure = -1825;  // right in nineteen of twenty cases
  return reads_as_character(result) && choice_word_cost(*result.choices.front(), result) > kSure;
}

/// A stroke no higher than small letters is a part of one, such as the last third of an "m".
bool is_bare_stem(const CHAR_RESULT& piece) {
  const LineRows& rows = piece.first_group->rows;
  const CHOICE* choice = piece.choices.front();
  return choice && is_one_of(*choice, u"1lIi") && 2 * piece.box.top > rows.top + rows.mean;
}

/// Whether two neighbours may be pieces of one character: one of them hardly reads then, and those that read well are
/// no part of a wide one, unless the other is a bare stem.
bool may_be_pieces(const CHAR_RESULT& left, const CHAR_RESULT& right) {
  if (!hardly_reads(left) && !hardly_reads(right)) return false;
  constexpr double kNarrow = 0.8;  // by the height, as two dots or strokes are
  I2BOX box = left.box;
  box |= right.box;
  const LineRows& rows = left.first_group->rows;
  return box.width() <= kNarrow * std::max(box.height(), rows.base - rows.mean) ||
         (!reads_well(left) && !reads_well(right)) || is_bare_stem(left) || is_bare_stem(right);
}

template <class List>
std::vector<CHAR_RESULT*> copy_of(const List& results) {
  std::vector<CHAR_RESULT*> copy;
  for (CHAR_RESULT* result : results) copy.push_back(result);
  return copy;
}

/// Repairs the characters of one reading. Results that a repair put out of use are passed over.
class WordRepair {
 public:
  WordRepair(const WORD_ARC& word, const WORD_CHOICE& reading, const PieceJob& job)
      : entries_(reading.entries),
        job_(job),
        failed_level_(word.state.level),
        min_width_(static_cast<int>(watch_min_piece_factor * job.region.char_width)),
        narrow_width_(watch_narrow_factor * job.region.char_width) {}

  int run() {
    for (std::size_t i = 0; i < entries_.size(); ++i) {
      CHAR_RESULT* result = usable(i);
      if (result && result->flags.has(ResultFlag::join_mark)) join(i, *result);
      if (result && !result->retired && result->flags.has(ResultFlag::split_mark) && !is_space(*result)) {
        cut(i, *result);
      }
    }
    return joins_ + pieces_;
  }

 private:
  /// Null past the ends of the word too.
  CHAR_RESULT* usable(std::size_t i) const {
    CHAR_RESULT* result = i < entries_.size() ? entries_[i].result : nullptr;
    return result && !result->retired ? result : nullptr;
  }
  CHAR_RESULT* before(std::size_t i) const { return usable(i - 1); }
  CHAR_RESULT* behind(std::size_t i) const { return usable(i + 1); }

  // A piece may be up to twice as wide where it reaches under its neighbour.
  bool fits_left(const CHAR_RESULT& piece, const CHAR_RESULT* left) const {
    const int width = piece.box.width();
    const bool fits =
        left && (width < narrow_width_ || (width < 2 * narrow_width_ && piece.box.left <= left->box.right));
    return fits && may_be_pieces(*left, piece);
  }
  bool fits_right(const CHAR_RESULT& piece, const CHAR_RESULT* right) const {
    const int width = piece.box.width();
    const bool fits =
        right && (width < narrow_width_ || (width < 2 * narrow_width_ && piece.box.right >= right->box.left));
    return fits && may_be_pieces(piece, *right);
  }

  /// Answers the result that both became, if any.
  CHAR_RESULT* join_to_left(CHAR_RESULT& piece, CHAR_RESULT* left) {
    if (!fits_left(piece, left)) return nullptr;
    const JoinedPieces joined = vp_join_from_piece(piece, left, job_);
    joins_ += joined.count;
    return joined.count > 0 ? joined.cell : nullptr;
  }
  void join_to_right(CHAR_RESULT& piece, CHAR_RESULT* right) {
    if (fits_right(piece, right)) joins_ += vp_join_to_piece(piece, right, job_);
  }

  void join(std::size_t i, CHAR_RESULT& result) {
    const int joins_before = joins_;
    CHAR_RESULT* left = before(i);
    CHAR_RESULT* right = behind(i);
    CHAR_RESULT* joined = join_to_left(result, left);
    if (fits_right(result, right)) {
      joins_ += vp_join_to_piece(result, right, job_);
      if (joined) joins_ += vp_join_to_piece(*joined, right, job_);
    }
    if (result.group_count > 1) {
      for (CHAR_RESULT* piece : copy_of(result.first_group->starting_results)) join_to_left(*piece, left);
      if (result.end_group) {
        for (CHAR_RESULT* piece : copy_of(result.end_group->ending_results)) join_to_right(*piece, right);
      }
    }
    if (joins_ == joins_before && result.box.width() < narrow_width_) chop_entry_neighbours(i, result);
  }

  /// A narrow result may be a piece that its neighbours hold the rest of.
  void chop_entry_neighbours(std::size_t i, CHAR_RESULT& result) {
    constexpr double kLetterAndPiece = 0.8;  // the least width of both, in mean character widths
    const double least_width = kLetterAndPiece * job_.region.char_width;
    auto cut_neighbour = [&](CHAR_RESULT* neighbour) {
      if (!neighbour || neighbour->box.width() < least_width || is_space(*neighbour)) return false;
      return !reads_well(*neighbour) && chop(*neighbour);
    };
    if (i > 0 && cut_neighbour(single_before(result))) {
      joins_ += vp_join_from_piece(result, single_before(result), job_).count;
    }
    if (i + 1 < entries_.size() && cut_neighbour(single_after(result))) {
      joins_ += vp_join_to_piece(result, single_after(result), job_);
    }
  }

  /// Whether its shape and its neighbours show one character, which reads no better in two.
  static bool is_surely_one(const CHAR_RESULT& result) {
    constexpr int kSure = -500;  // no more than one, in 98 of 100 cases
    const bool may_be_miscut = result.first_group->split_marks.any();
    return result.context_cost >= kSure && reads_as_character(result) && !may_be_miscut;
  }

  /// Whether there are pieces now.
  bool chop(CHAR_RESULT& result) {
    if (is_surely_one(result)) return false;
    const int pieces = dispatch_chopper(result, job_, min_width_);
    pieces_ += pieces;
    return pieces > 0;
  }

  void cut(std::size_t i, CHAR_RESULT& result) {
    const CHOICE* choice = entries_[i].choice;
    const bool is_part = choice && choice_code_at(*choice, 0) == kJoinCode;
    const bool is_narrow = result.box.width() <= min_width_ && !is_part;
    if (is_narrow && !(result.chop_tries <= kStemChop && has_double_stem(result, job_.region.groups))) return;
    if ((result.group_count == 1 || chopper_may_retry(result)) && chop(result)) {
      if (CHAR_RESULT* first = result_list_find_single(result.first_group->starting_results)) {
        join_to_left(*first, before(i));
        if (CHAR_RESULT* second = single_after(*first)) join_to_right(*second, behind(i));
      }
    }
    if (pieces_ == 0) chop_span_results(GroupRun(result, job_.region.groups));
  }

  void chop_span_results(const GroupRun& span) {
    std::vector<CHAR_RESULT*> results;
    for (CHAR_GROUP* group : span) {
      CHAR_RESULT* single = result_list_find_single(group->starting_results);
      if (single && group->box.width() > min_width_ && is_doubtful(*single)) results.push_back(single);
    }
    for (CHAR_RESULT* result : results) chop(*result);
  }

  bool is_doubtful(const CHAR_RESULT& result) const {
    const CHOICE* top = result.choices.front();
    if (!top) return true;
    const char16_t code = choice_code_at(*top, 0);
    const int grade = choice_grade(*top, failed_level_, result);
    if (is_junk_code(code) || grade == 3 || (is_narrow_code(code) && grade > 0)) return true;
    for (const CHOICE* choice : result.choices) {
      if (choice_code_at(*choice, 0) == kJoinCode) return true;
    }
    return false;
  }

  const std::vector<WORD_ENTRY>& entries_;
  const PieceJob& job_;
  int failed_level_;
  int min_width_;
  double narrow_width_;
  int joins_ = 0;
  int pieces_ = 0;
};

PieceJob job_for(const WORD_ARC& word, int stamp, POLY_REGN& region) {
  return {region, static_cast<int>(word.start->font), stamp};
}

/// The signs for yen, percent and the like, of which classifiers see letters.
bool is_sign_in_pieces(char16_t left, char16_t right) {
  constexpr std::u16string_view kRings = u"o0\u00B0";
  return (left == u'Y' && right == u'o') || (right == u'/' && kRings.find(left) != kRings.npos);
}

/// The foot of a "л" or "д" whose thin stroke has faded, and the rest of it.
bool is_foot_of_letter(char16_t left, char16_t right) {
  return left == u'.' && ChrUIsLower(right) && special_language_enabled();
}

/// Reads each run of the pieces of a cut character that may be a letter. Cuts are made one after the other, each in
/// only one of the ways to join the pieces of those before it. Pieces that read well are in no run.
void read_piece_runs(const WORD_ARC& word, const PieceJob& job) {
  const DLIST<CHAR_GROUP>& groups = job.region.groups;
  const auto is_letter = [](const CHAR_GROUP& group) {
    const CHAR_RESULT* single = result_list_find_single(group.starting_results);
    return single && reads_well(*single);
  };
  for (CHAR_GROUP* first : GroupRun(word.start->first_group, word.last->end_group, groups)) {
    if (is_letter(*first)) continue;
    I2BOX box = first->box;
    const CHAR_GROUP* last = first;
    while (last->split_marks.has(SplitMark::right_cut)) {
      last = groups.next_of(last);
      if (!last || last == word.last->end_group || is_letter(*last)) break;
      box |= last->box;
      if (is_wider_than_letters(box, first->rows)) break;
      CHAR_GROUP* const end = groups.next_of(last);
      CHAR_RESULT* run = result_over(*first, end) ? nullptr : result_make_span(first, end, groups, false);
      if (!run) continue;
      result_set_chop_score(*run, job.stamp);
      recognize_piece(*run, job.font_id, job.region);
    }
  }
}

void add_wildcards(CHAR_RESULT& result, int count) {
  constexpr std::array kWildcards = {kAnyCharacter, kAnyCharacter};
  const std::u16string_view codes(kWildcards.data(), static_cast<std::size_t>(count));
  choice_list_insert(choice_new(choice_init_codes(CHOICE_SOURCE::WILDCARD, 126, codes)), result.choices);
}

}  // namespace

int repair_marked_entries(WORD_ARC& word, const WORD_CHOICE& reading, int stamp, POLY_REGN& region) {
  const PieceJob job = job_for(word, stamp, region);
  const int repairs = WordRepair(word, reading, job).run();
  if (repairs > 0) read_piece_runs(word, job);
  prune_line_words(word, region);
  return repairs;
}

int join_narrow_pairs(WORD_ARC& word, const WORD_CHOICE& reading, POLY_REGN& region) {
  const std::vector<WORD_ENTRY>& entries = reading.entries;
  if (entries.size() < 2) return 0;
  const int stamp = wordgraph_arc_max_node_stamp(word, region.graph_nodes) + 1;
  const PieceJob job = job_for(word, stamp, region);
  const double narrow_width = watch_narrow_factor * region.char_width;
  int joins = 0;
  for (std::size_t i = 0; i + 1 < entries.size(); ++i) {
    CHAR_RESULT* left = entries[i].result;
    CHAR_RESULT* right = entries[i + 1].result;
    if (!left || !right) continue;
    const bool is_sign = is_sign_in_pieces(code_of(entries[i]), code_of(entries[i + 1]));
    const bool is_foot = is_foot_of_letter(code_of(entries[i]), code_of(entries[i + 1]));
    const bool both_may_be_pieces =
        is_junk_or_narrow(code_of(entries[i])) && is_junk_or_narrow(code_of(entries[i + 1]));
    const bool are_narrow = left->box.width() < narrow_width && right->box.width() < narrow_width;
    if (!is_sign && !is_foot && !(both_may_be_pieces && are_narrow)) continue;
    CHAR_RESULT* joined = result_over(*left->first_group, right->end_group);
    if (!joined) {
      joined = vp_join_recognize(*left, *right, job);
      if (!joined) continue;
      ++joins;
    }
    if (i + 2 == entries.size() || !entries[i + 2].result) continue;
    CHAR_RESULT* third = entries[i + 2].result;
    const char16_t code = code_of(entries[i + 2]);
    if (!is_junk_or_narrow(code) && !(is_sign && code == u'o')) continue;
    if (!result_over(*left->first_group, third->end_group) && vp_join_recognize(*joined, *third, job)) ++joins;
  }
  prune_line_words(word, region);
  if (joins > 0) wordgraph_arc_set_node_stamp(word, stamp, region.graph_nodes);
  return joins;
}

int add_wildcard_choices(const WORD_CHOICE& reading, POLY_REGN& region) {
  const int limit = static_cast<int>(reading.entries.size() + 1) / 5;
  const double min_width = watch_min_piece_factor * region.char_width;
  int singles = 0;
  int doubles = 0;
  for (std::size_t i = reading.entries.size(); i-- > 0;) {
    CHAR_RESULT* result = reading.entries[i].result;
    if (!result) continue;
    const bool to_cut = result->flags.has(ResultFlag::split_mark);
    const bool may_be_two = result->box.width() > min_width || code_of(reading.entries[i]) == kJoinCode;
    if (to_cut && !is_space(*result) && may_be_two) {
      add_wildcards(*result, 2);
      ++doubles;
    }
    if (to_cut || result->flags.has(ResultFlag::join_mark)) {
      add_wildcards(*result, 1);
      ++singles;
    }
    if (doubles >= limit || singles >= limit) break;
  }
  return singles + doubles;
}

bool add_word_confusables(WORD_ARC& word, POLY_REGN& region) {
  bool added = false;
  for_word_results(word, region, [&](CHAR_RESULT& result) {
    added |= add_confusable_alternatives(result, static_cast<int>(word.start->font), region);
  });
  return added;
}

}  // namespace tevk

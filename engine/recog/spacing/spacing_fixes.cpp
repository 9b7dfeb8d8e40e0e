/*
 * Walks the path of a region word by word, has the gaps between and inside words judged again, and
 * marks the words anew if something changed. run() holds the common course: it passes over words
 * of fixed pitch, lets visit_word() judge the others, and closes with end_region() and finish().
 * The kinds of walk differ in the tests that they hand a gap to. They share the cells, read once
 * at the start, and the edits, whose finish() tells whether words have changed.
 */
#include "engine/recog/spacing/spacing_fixes.h"

#include <span>
#include <vector>

#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "engine/recog/spacing/digit_spaces.h"
#include "engine/recog/spacing/digit_spacing.h"
#include "engine/recog/spacing/joined_words.h"
#include "engine/recog/spacing/space_tests.h"
#include "engine/recog/spacing/spaced_letters.h"
#include "engine/recog/spacing/two_gap_rule.h"
#include "engine/run/run_state.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// While this is 0, the plain walk keeps no width of figures and hands 0 to test_space().
INT_THRESHOLD spacing_keep_digit_space{1};

bool is_number_sign(const PathCell& cell) { return cell.code() == u'.' || cell.code() == u',' || cell.code() == u'-'; }
bool is_digit(const PathCell* cell) { return cell && ChrUIsDigit(cell->code()); }
bool is_text(const PathCell& cell) { return ChrUIsAlNum(cell.code()); }
bool is_fixed(const PathCell& cell) { return cell.word.flags.has(ArcFlag::fixed); }

/// A space that was settled when the parts of a compound were looked at.
bool is_settled_space(const PathCell& left) {
  const CHAR_GROUP* space = SPACE_EDITS::space_behind(left.result);
  return space && space->starting_results.front()->flags.has(ResultFlag::set_by_hand);
}

/// Nothing is to be measured where a character lies before the one it follows.
bool can_be_parted(const PathCell& left, const PathCell& right) {
  // Overlapping boxes pass. With the left box from 40 to 60, a right box from 55 to 80 is
  // measured, but one from 10 to 35 is not, since 35 lies before 40.
  return !ends_line(left) && right.result.box.right > left.result.box.left;
}

/// Goes from gap to gap along the chosen words of a region. What was found out of one word changes none of the others.
class SpacingWalk {
 public:
  explicit SpacingWalk(POLY_REGN& region) : cells_(path_cells(region)), edits_(region) {}
  virtual ~SpacingWalk() = default;

  /// Whether words have changed.
  bool run() {
    // The edits are finished even when the run was cancelled.
    for (std::size_t begin = 0, end; begin < cells_.size() && !run_is_cancelled(); begin = end) {
      // Cells of one word lie side by side, so a change of word_index ends it. As `end` starts
      // behind `begin`, a word has at least one cell and the outer loop moves on.
      for (end = begin + 1; end < cells_.size() && cells_[end].word_index == cells_[begin].word_index;) ++end;
      // This also leaves out the gap before such a word. The gap behind it is still judged if the
      // next word has no fixed pitch.
      if (has_fixed_pitch(cells_[begin].word)) continue;
      visit_word(begin, end);
    }
    // Has to come before finish(), as it may still add edits of its own.
    end_region();
    return edits_.finish();
  }

 protected:
  virtual void visit_word(std::size_t begin, std::size_t end) = 0;
  virtual void end_region() { check_letter_spaced_line(cells_, edits_); }

  /// Null outside of the path.
  const PathCell* cell(std::size_t i) const { return i < cells_.size() ? &cells_[i] : nullptr; }
  // Guards the first cell, where `i - 1` would wrap around. There is no check at the upper end, so
  // `i` must not exceed the number of cells.
  const PathCell* cell_before(std::size_t i) const { return i > 0 ? &cells_[i - 1] : nullptr; }

  // Judges the gap before cell `right`, which must be at least 1. The outer neighbours go along
  // only where no space parts them from the pair; otherwise the test gets null for them.
  bool test_parts(std::size_t right) {
    const PathCell* before =
        right >= 2 && !SPACE_EDITS::space_behind(cells_[right - 2].result) ? cell(right - 2) : nullptr;
    const PathCell* behind = SPACE_EDITS::space_behind(cells_[right].result) ? nullptr : cell(right + 1);
    return test_bar_split(before, cells_[right - 1], cells_[right], behind, edits_);
  }

  std::vector<PathCell> cells_;
  SPACE_EDITS edits_;
};

/// By the gaps of the fonts alone.
class FontSpacingWalk : public SpacingWalk {
 public:
  using SpacingWalk::SpacingWalk;

 private:
  // The width of figures is taken from the word's font before any gap is judged, so the gap before
  // the word is measured by this word's font too, not by that of the word before.
  void visit_word(std::size_t begin, std::size_t end) override {
    const PathCell& first = cells_[begin];
    digit_width_ = digit_width_of(first.word);
    bool made_space = false;
    // Inside a fixed word no gap is touched; only the gap before it is still looked at, for
    // leaders.
    if (!is_fixed(first)) {
      for (std::size_t i = begin + 1; i < end; ++i) {
        if (can_be_parted(cells_[i - 1], cells_[i])) made_space |= test_inside(i, begin);
      }
    }
    if (begin > 0 && !ends_line(cells_[begin - 1])) made_space |= test_before(begin, end);
    const bool is_english = edits_.region().language == 0;
    // A last attempt on the word as a whole, made only when none of the tests above has put in a
    // space, be it inside the word or before it.
    if (!is_fixed(first) && is_english && spacing_multiword_fix && !made_space) {
      test_multiword_split(std::span(cells_).subspan(begin, end - begin), edits_);
    }
  }

  static float digit_width_of(const WORD_ARC& word) {
    const FONT_RECORD* font = fonttab_get(page_fonts(), word.font);
    // 0 stands for a width that is not known: no font, a negative vote, or no figures measured.
    // is_sign_in_number() then finds no signs.
    return font && font->digit_gap_vote >= 0 && font->digit_distance.count > 0 ? font->digit_distance.mean : 0;
  }

  bool test_inside(std::size_t right, std::size_t begin) {
    if (cells_[right].begins_part && spacing_compound_fix) return test_parts(right);
    // `right - 2` must still lie in this word. In "3.5" the gap before the point goes to
    // test_space() at first; one step later the point is `right - 1`, and both of its gaps are
    // looked at together with the figures.
    if (right >= begin + 2 && is_sign_in_number(right - 1)) {
      return test_digit_punctuation(cells_[right - 2], cells_[right - 1], cells_[right], digit_width_, edits_);
    }
    return test_space(cells_[right - 1], cells_[right], digit_width_, edits_);
  }

  /// Between the word before and the one that begins here.
  bool test_before(std::size_t begin, std::size_t end) {
    const PathCell& left = cells_[begin - 1];
    const PathCell& right = cells_[begin];
    // Beside a fixed word only the leader test applies. Its outcome is not reported as a space
    // made.
    if (is_fixed(left) || is_fixed(right)) {
      if (spacing_leader_fix) test_leader_space(left, right, edits_.region());
      return false;
    }
    if (is_settled_space(left)) return false;
    // The sign ends the word before, as in "3." and "5". is_sign_in_number() is false for cell 0,
    // so `begin - 2` exists here.
    if (is_sign_in_number(begin - 1)) {
      return test_digit_punctuation(cells_[begin - 2], left, right, digit_width_, edits_);
    }
    // The sign begins this word, as in "3" and ".5". The figure behind it must belong to the same
    // word.
    if (begin + 1 < end && is_sign_in_number(begin)) {
      return test_digit_punctuation(left, right, cells_[begin + 1], digit_width_, edits_);
    }
    return test_space(left, right, digit_width_, edits_);
  }

  // The figures may stand in neighbouring words, as the cells run on across spaces. Whether the
  // sign itself ends a line is not asked here; the callers have ruled that out.
  bool is_sign_in_number(std::size_t i) const {
    return spacing_punc_fix && digit_width_ > 0 && i > 0 && is_number_sign(cells_[i]) && is_digit(cell(i - 1)) &&
           is_digit(cell(i + 1)) && !ends_line(cells_[i - 1]) && !is_fixed(cells_[i - 1]);
  }

  float digit_width_ = 0;  // of the word's font
};

/// Signs go with the nearer word.
class PlainSpacingWalk : public SpacingWalk {
 public:
  using SpacingWalk::SpacingWalk;

 private:
  void visit_word(std::size_t begin, std::size_t end) override {
    for (std::size_t i = begin + 1; i < end && !is_fixed(cells_[begin]); ++i) {
      if (!can_be_parted(cells_[i - 1], cells_[i])) continue;
      // Must come before the tests, which use digit_width_. It is given the left cell of each gap,
      // so the last cell of a word is not followed.
      follow_digits(cells_[i - 1]);
      if (cells_[i].begins_part && spacing_compound_fix) {
        test_parts(i);
      } else {
        test_inside(i, begin);
      }
    }
    // Comes after the inner gaps, so digit_width_ is the one that follow_digits() left behind
    // there. A word of one cell uses what was carried over from earlier words.
    if (begin > 0 && !ends_line(cells_[begin - 1])) test_before(begin, end);
  }

  /// The width of figures is found out at the first one of a run, and holds until a letter follows.
  void follow_digits(const PathCell& cell) {
    const WORD_ARC& word = cell.word;
    // A new font or a new text line begins a new run, even when no letter came between.
    const bool goes_on = run_ && run_->font == word.font && run_->start->text_line == word.start->text_line;
    // Signs fall through both branches and leave the width as it is. In "12.50" it is found at the
    // 1 and still holds at the 5.
    if (!spacing_keep_digit_space || ChrUIsAlpha(cell.code())) {
      digit_width_ = 0;
      run_ = nullptr;
    } else if (is_digit(&cell) && !goes_on) {
      digit_width_ = digit_pitch_for_word(edits_.region(), cell.word_index, cell.entry);
      run_ = &word;
    }
  }

  void test_inside(std::size_t right, std::size_t begin) {
    // With a sign to the right nothing is done yet. In "a,b" the step at the comma is passed over,
    // and the step at the b settles both gaps of the comma at once.
    if (!spacing_punc_fix || (is_text(cells_[right - 1]) && is_text(cells_[right]))) {
      test_space(cells_[right - 1], cells_[right], digit_width_, edits_);
    } else if (!is_text(cells_[right - 1]) && right >= begin + 2) {
      apply_two_gap_rule(cells_[right - 2], cells_[right - 1], cells_[right], edits_);
    }
  }

  void test_before(std::size_t begin, std::size_t end) {
    const PathCell& left = cells_[begin - 1];
    const PathCell& right = cells_[begin];
    if (is_fixed(left) || is_fixed(right)) {
      if (spacing_leader_fix) test_leader_space(left, right, edits_.region());
      return;
    }
    if (is_settled_space(left)) return;
    // Null if the word has one cell only or a space already follows its first one; the rule for
    // two gaps then has no second gap to compare.
    const PathCell* next = begin + 1 < end && !SPACE_EDITS::space_behind(right.result) ? cell(begin + 1) : nullptr;
    const PathCell* before = cell_before(begin - 1);
    // A gap across a line end or beside a fixed word says nothing about the sign, so `before`
    // counts as missing.
    if (before && (ends_line(*before) || is_fixed(*before))) before = nullptr;
    // A sign without a usable cell before it has only one gap to go by. Past this branch `before`
    // is not null whenever `left` is a sign, which the calls below rely on.
    if (!spacing_punc_fix || (is_text(left) && is_text(right)) || (!is_text(left) && !before)) {
      test_space(left, right, digit_width_, edits_);
    } else if (!is_text(left) && is_text(right)) {
      apply_two_gap_rule(*before, left, right, edits_);
    } else if (begin + 1 == end) {
      if (is_text(left) && ends_line(right)) test_space(left, right, digit_width_, edits_);
    } else if (next && is_text(left)) {
      apply_two_gap_rule(left, right, *next, edits_);
    } else if (next) {
      apply_two_gap_rule_across(*before, left, right, *next, edits_);
    }
  }

  float digit_width_ = 0;
  const WORD_ARC* run_ = nullptr;  // where the run of figures began
};

/// Only looks at the parts of compounds.
class CompoundWalk : public SpacingWalk {
 public:
  using SpacingWalk::SpacingWalk;

 private:
  void visit_word(std::size_t begin, std::size_t end) override {
    for (std::size_t i = begin + 1; i < end && spacing_compound_fix && !is_fixed(cells_[begin]); ++i) {
      if (cells_[i].begins_part && can_be_parted(cells_[i - 1], cells_[i])) test_parts(i);
    }
  }
  // Leaves out the check for lines of single letters that the other walks end with.
  void end_region() override {}
};

void mark_new_words(const ISLIST<POLY_REGN>& regions) {
  // A cancelled walk still finishes its edits, so the run may arrive here cancelled, before the
  // costly steps.
  end_if_cancelled();
  regions_walk_words(regions);
  regions_mark_words(2, regions);
  words_mark_italic(regions);
  words_mark_numeric(regions);
}

}  // namespace

void fix_spacing_with_fonts(const ISLIST<POLY_REGN>& regions) {
  bool changed = false;
  // `|=` does not cut short, so the regions behind the first changed one are walked as well.
  for (POLY_REGN* region : regions) changed |= FontSpacingWalk(*region).run();
  if (changed) mark_new_words(regions);
}

void fix_spacing(const ISLIST<POLY_REGN>& regions) {
  bool changed = false;
  for (POLY_REGN* region : regions) changed |= PlainSpacingWalk(*region).run();
  if (changed) mark_new_words(regions);
}

bool fix_compounds(const ISLIST<POLY_REGN>& regions) {
  bool changed = false;
  for (POLY_REGN* region : regions) changed |= CompoundWalk(*region).run();
  if (changed) mark_new_words(regions);
  return changed;
}

}  // namespace tevk

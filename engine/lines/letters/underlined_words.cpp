/*
 * Makes underlining even within runs of letters, each going from a letter to the next end of a
 * word or line. RunConsolidation walks once over the letters, settles the runs unless partly
 * underlined ones are to be kept, and carries the underline over line ends and out along the rule
 * line. Whether the last two runs began underlined is remembered, so the result depends on going
 * through the letters in order. Putting in a space shifts the letter indices kept in the line
 * records, which are corrected at once.
 */
#include "engine/lines/letters/underlined_words.h"

#include <algorithm>

#include "engine/lines/letters/letter_surroundings.h"
#include "engine/lines/letters/underline_records.h"
#include "host/page/page.h"

namespace tevk {
namespace {

bool is_underlined(const LETTER& letter) { return letter.style.has(LetterStyle::Underlined); }
bool is_line_end(const LETTER& letter) { return letter.is_space() && letter.is_line_end(); }
Dashes dashes_of(const LETTER& letter) { return {letter.dash_length, letter.dash_gap}; }
bool has_dashes(const LETTER& letter) { return letter.dash_length != 0 || letter.dash_gap != 0; }

/// Letters from a first one to the next end of a word or line.
struct LetterRun {
  std::span<LETTER> letters;
  Dashes dashes;
  int underlined = 0;
  bool all_serif = true;  // those that are underlined
};

LetterRun make_run(std::span<LETTER> letters) {
  // The run must not be empty. Dashes come from its first letter or, if that has none, from the
  // first underlined letter that has some.
  LetterRun run{.letters = letters, .dashes = dashes_of(letters.front())};
  for (const LETTER& letter : letters) {
    if (!is_underlined(letter)) continue;
    ++run.underlined;
    run.all_serif = run.all_serif && letter.style.has(LetterStyle::Serif);
    if (run.dashes.length == 0 && run.dashes.gap == 0 && has_dashes(letter)) run.dashes = dashes_of(letter);
  }
  return run;
}

/// False when the underline was taken from the run.
bool settle_run(LetterRun& run) {
  constexpr double kSerifShare = 0.6, kShare = 0.33;
  const int count = static_cast<int>(run.letters.size());
  if (run.underlined == 0 || run.underlined == count) return true;
  // The share is taken of one letter less than the run has. With 7 letters, 2 underlined ones are
  // enough (more than 1.98), but 4 are needed when all the underlined ones are serif (more than
  // 3.6).
  const bool whole = run.underlined > (count - 1) * (run.all_serif ? kSerifShare : kShare);
  for (LETTER& letter : run.letters) {
    if (whole) {
      set_underline(letter, run.dashes);
    } else {
      clear_underline(letter);
    }
  }
  return whole;
}

class RunConsolidation {
 public:
  RunConsolidation(CPage& page, std::vector<UL_HLINE>& lines, bool keep_partly_underlined)
      : page_(page), letters_(page.GetLetters()), lines_(lines), keep_partly_underlined_(keep_partly_underlined) {}

  void run();

 private:
  LETTER& letter_at(int index) { return letters_.GetText()[index]; }

  bool look_at_space(int index);
  int find_run_end(int first);
  void close_run(int first, int last);
  void lengthen_to_margin(int last);
  void underline_line_end_before(int first, int last, Dashes dashes);

  CPage& page_;
  CLetterCont& letters_;
  std::vector<UL_HLINE>& lines_;
  const bool keep_partly_underlined_;
  // Once set, it stays set for the rest of the walk.
  bool met_underlined_space_ = false;
  // Whether the last run, and the one before it, began with an underlined letter.
  bool last_underlined_ = false;
  bool second_last_underlined_ = false;
};

void RunConsolidation::run() {
  for (int i = 0; i < letters_.size(); ++i) {
    if (letter_at(i).is_space()) {
      look_at_space(i);
      continue;
    }
    const int last = find_run_end(i);
    // Letters after the last end are not settled, since no run is complete.
    if (last == letters_.size()) return;
    close_run(i, last);
    i = last;
  }
}

/// Answers whether the space is a line end between underlined lines; then it gets their underline.
bool RunConsolidation::look_at_space(int index) {
  LETTER& space = letter_at(index);
  const bool bridged = is_line_end(space) && last_underlined_ && second_last_underlined_ && met_underlined_space_;
  if (bridged) set_underline(space, dashes_of(letter_at(index - 1)));
  met_underlined_space_ = met_underlined_space_ || is_underlined(space);
  return bridged;
}

/// The count of letters when nothing ends the run.
int RunConsolidation::find_run_end(int first) {
  for (int i = first; i < letters_.size(); ++i) {
    // A bridged line end does not stop the run, so the run goes on into the next text line.
    const bool bridged = letter_at(i).is_space() && look_at_space(i);
    if (!bridged && ends_word(letter_at(i))) return i;
  }
  return letters_.size();
}

void RunConsolidation::close_run(int first, int last) {
  LetterRun run = make_run(letters_.GetText().subspan(first, last - first + 1));
  // When the underline is taken away, the steps below are skipped and both flags keep the values
  // of the runs before.
  if (!keep_partly_underlined_ && !settle_run(run)) return;
  const Dashes dashes = run.dashes;
  // Must come before last_underlined_ is updated, since it asks about the run before this one.
  underline_line_end_before(first, last, dashes);
  lengthen_to_margin(last);
  second_last_underlined_ = last_underlined_;
  last_underlined_ = is_underlined(letter_at(first));
}

/// A line that goes on behind the last word of a text line becomes an underlined space.
void RunConsolidation::lengthen_to_margin(int last) {
  constexpr int kNarrow = 4;  // pixels
  if (last + 1 >= letters_.size() || !is_line_end(letter_at(last + 1))) return;
  const LETTER letter = letter_at(last);
  const int margin = area_of_letter(page_, letter).right;
  if (margin - letter.right() < kNarrow) return;
  for (const UL_HLINE& line : lines_) {
    if (line.last_letter != last || line.x2 <= letter.right()) continue;
    LETTER& line_end = letter_at(last + 1);
    // The line end keeps its width inside the margin: with a margin of 1000 and a width of 8, it
    // starts at 991 at most.
    const int end = std::min(line.x2, margin - line_end.width - 1);
    line_end.left = static_cast<uint16_t>(end);
    letters_.InsertSpace(last + 1, end, 1, true);
    // Records that name letters from last + 1 on would otherwise point one letter too early.
    shift_underlined_letters(lines_, last + 1);
    return;
  }
}

/// When the line before ended underlined as well.
void RunConsolidation::underline_line_end_before(int first, int last, Dashes dashes) {
  if (first == 0 || !is_line_end(letter_at(first - 1)) || !last_underlined_ || !is_underlined(letter_at(first))) return;
  letter_at(first - 1).style.set(LetterStyle::Underlined);
  set_dashes(letter_at(last), dashes);
}

}  // namespace

void consolidate_underline_runs(CPage& page, std::vector<UL_HLINE>& lines, bool keep_partly_underlined) {
  RunConsolidation(page, lines, keep_partly_underlined).run();
}

}  // namespace tevk

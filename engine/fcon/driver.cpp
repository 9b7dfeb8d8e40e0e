/*
 * Feeds the recogniser's records into batches of letters, finds the fonts of each batch and writes
 * them to the page's letters. fconForLETTER hands the records word by word to a FontPass, which
 * marks where words and lines begin and end and runs a batch when its list is full and once more
 * at the end. Fonts found in one batch stay in the state for the next. Pages with letters of
 * another script get only their spaces and zones written.
 */
#include "engine/fcon/driver.h"

#include <algorithm>
#include <functional>

#include "engine/fcon/bold/bold.h"
#include "engine/fcon/dumps.h"
#include "engine/fcon/groups/font_groups.h"
#include "engine/fcon/groups/font_matching.h"
#include "engine/fcon/groups/pitch.h"
#include "engine/fcon/shapes/run_measures.h"
#include "engine/fcon/words.h"
#include "engine/model/codes/engine_codes.h"
#include "host/base/log.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

using StreamLetters = std::span<const CPS_RECORD>;

/// What a character that was read as several ones leaves: all of them lie in its box.
bool share_one_box(StreamLetters word) {
  // A single letter would match its own box and be dropped.
  if (word.size() < 2) return false;
  const auto has_same_box = [&first = word.front()](const CPS_RECORD& letter) {
    return letter.left == first.left && letter.top == first.top && letter.width == first.width &&
           letter.height == first.height;
  };
  return std::ranges::all_of(word, has_same_box);
}

/// To stop at with a debugger before a page's first letters are judged.
void fcon_trace_hook(const FCON_STATE&) {}

// Collects letters and judges them in batches. Callers add the records in reading order and then
// call run() for what is left.
class FontPass {
 public:
  FontPass(CPage& page, const CImage& ink, const LETTER_STREAM& stream, Flags<FontAttribute> attributes)
      : page_(page), attributes_(attributes), state_(page, ink) {
    state_.dot_matrix = stream.dot_matrix;
    // The list opens with a line end, so the first letter finds one before it.
    add_line_end();
  }

  void add(const CPS_RECORD& record);
  void run() { run_batch(static_cast<int>(letters_.size())); }

 private:
  void add_line_end() { letters_.emplace_back().code = kLineEndCode; }
  void add_separator(const CPS_RECORD& separator);
  void add_letter(const CPS_RECORD& record);
  int whole_lines() const;
  void run_batch(int size);

  CPage& page_;
  Flags<FontAttribute> attributes_;
  FCON_STATE state_;
  // Refers into `state_`, so it must be declared behind it.
  std::vector<FCON_LETTER>& letters_ = state_.galley.letters;
};

void FontPass::add(const CPS_RECORD& record) { record.is_letter() ? add_letter(record) : add_separator(record); }

void FontPass::add_separator(const CPS_RECORD& separator) {
  const bool ends_line = separator.ends_line || separator.is_line_end();
  // After a line end there is no letter to mark, so further separators leave the finished line as
  // it is.
  if (!letters_.empty() && !letters_.back().is_line_end()) {
    Flags<LetterStatus>& status = letters_.back().status;
    status.set(LetterStatus::word_end);
    status.set(LetterStatus::line_end, ends_line);
    status.set(LetterStatus::marked_space, separator.ends_line);
  }
  if (ends_line) add_line_end();
}

void FontPass::add_letter(const CPS_RECORD& record) {
  constexpr int kMostLetters = 10000;
  // Line ends count towards the limit. The line that is still open stays behind as the head of the
  // next batch, so it isn't torn apart.
  if (letters_.size() >= kMostLetters) run_batch(whole_lines());
  // Must be asked before the new letter is added, because `back()` is that letter afterwards.
  const bool begins_word =
      letters_.empty() || letters_.back().is_line_end() || letters_.back().status.has(LetterStatus::word_end);
  FCON_LETTER& letter = letters_.emplace_back(record);
  letter.punctuation = engine_code_kind(record.code) & kSignCode;
  letter.status.set(LetterStatus::word_start, begins_word);
  letter.status.set(LetterStatus::for_bold, record.begins_unknown_word);
  measure_letter_ink(letter, state_.image);
}

/// How many letters there are up to the last line end; all when there is none behind others.
int FontPass::whole_lines() const {
  // `base()` of the reverse search points just behind the last line end, so the count includes it.
  // If it stands at index 7999, the batch has 8000 entries; if there is none, the count is 0.
  const auto behind = std::find_if(letters_.rbegin(), letters_.rend(), std::mem_fn(&FCON_LETTER::is_line_end)).base();
  const auto count = static_cast<int>(behind - letters_.begin());
  // A count of 1 is only a line end at the very front. Running that alone would free a single
  // place, so one overlong line is run as it is.
  return count > 1 ? count : static_cast<int>(letters_.size());
}

void FontPass::run_batch(int size) {
  // Set first, as the list may hold letters of the next batch behind it.
  state_.galley.batch_size = size;
  mark_small_capital_words(state_.galley);
  build_fcon_words(state_);
  if (state_.fonts.empty()) fcon_trace_hook(state_);
  fcon_build_font_groups(state_);
  detect_pitch_all_groups(state_);
  assign_page_fonts(state_);
  CBold(state_).classify(attributes_);
  dump_batch(state_);
  write_back_batch(state_, page_.GetLetters().GetText(), attributes_);
  // Only after writing back, since the steps above read these letters. The rest moves to the
  // front.
  letters_.erase(letters_.begin(), letters_.begin() + size);
}

// Spaces are passed over; a page without letters has no other script.
bool has_other_script(std::span<const LETTER> letters) {
  return std::ranges::any_of(
      letters, [](const LETTER& letter) { return !letter.is_space() && !ChrUIsAlphabeticScript(letter.code); });
}

}  // namespace

void fconForLETTER(CPage& page, const CImage& ink, const LETTER_STREAM& stream, Flags<FontAttribute> attributes) {
  constexpr StepLog log_step{LogModule::engine, "fcon_new"};
  if (const std::span<LETTER> letters = page.GetLetters().GetText(); has_other_script(letters)) {
    log_step("fcon: atmflag4LETTER\n");
    write_spaces_and_zones(page);
    write_leading_spaces(letters);
  } else {
    log_step("fcon: serve cps\n");
    FontPass pass(page, ink, stream, attributes);
    const StreamLetters records = stream.records;
    for (auto word = records.begin(); word != records.end();) {
      // A word reaches to the next separator. Two separators in a row give an empty word, which
      // adds nothing.
      const auto end = std::ranges::find(word, records.end(), false, &CPS_RECORD::is_letter);
      if (!share_one_box({word, end})) std::for_each(word, end, [&](const CPS_RECORD& letter) { pass.add(letter); });
      // The separator is added even if its word was dropped, so word and line ends aren't lost.
      if (end != records.end()) pass.add(*end);
      word = end == records.end() ? end : end + 1;
    }
    // Takes the remaining letters, also those of a last line without an end.
    pass.run();
    write_spaces_and_zones(page);
  }
  log_step("fcon: quit\n");
}

}  // namespace tevk

/*
 * Lets the PCC library take part as a classifier. The functions share one State: pcc_plugin finds
 * the library, pcc_open starts it once and begins pages, and pcc_close ends both. For classifying,
 * show hands over the bitmap and the line positions before the library is asked, and add_choice
 * turns its codes into Unicode choices with a distance taken from the score.
 */
#include <algorithm>
#include <vector>

#include "engine/fwx/fwx_source.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "host/base/log.h"
#include "host/base/parameter.h"
#include "host/text/pcc_library.h"

namespace tevk {
namespace {

INT_THRESHOLD pcc_classify_mode{0};

constexpr int kGuess = 100;
constexpr int kNoOpinion = 125;

// library must be set before is_open can become true, and in_page holds between page_init and
// page_end.
struct State {
  const PCC_LIBRARY* library = nullptr;
  bool is_open = false;
  bool in_page = false;
};
State& state() {
  static State pcc;
  return pcc;
}
const PCC_LIBRARY& library() { return *state().library; }

bool start_library(const ClassifierSetup& setup) {
  library().set_path(setup.data_path.c_str());
  // init answers 0 for success. After a failure is_open stays false, so the next pcc_open tries
  // again.
  if (library().init() == 0) return true;
  global_log.logger("Can't initialize PCC: (%d) %s\n", library().error_code(), library().error_text());
  global_log.log_action(1, library().error_family(), "pcc_open", library().error_code());
  return false;
}

void end_page() {
  if (state().in_page) library().page_end();
  state().in_page = false;
}

CHOICE_SOURCE pcc_open(const ClassifierSetup& setup) {
  if (!state().is_open) state().is_open = start_library(setup);
  if (!state().is_open) return CHOICE_SOURCE::UNKNOWN;
  if (!setup.languages.empty()) library().set_langs(setup.languages.data(), static_cast<int>(setup.languages.size()));
  // With neither languages nor a resolution the current page goes on; otherwise it is ended and a
  // new one begun.
  if (setup.languages.empty() && setup.resolution == 0) return CHOICE_SOURCE::PCC;
  end_page();
  library().page_init();
  state().in_page = true;
  return CHOICE_SOURCE::PCC;
}

void pcc_close() {
  if (!state().is_open) return;
  end_page();
  library().end();
  state().is_open = false;
}

PCC_BITMAP bitmap_of(const PIXELS& image, const I2BOX& box) {
  // Points to the image's own pixels instead of copying them, so the image has to live as long as
  // the library works on it.
  return {box.top, box.left, image.image_data(0, 0), image.x_size(), image.y_size(), image.bytes_per_line()};
}

void tell_lines(const CHAR_RESULT& result) {
  const LineRows& rows = result.first_group->rows;
  // The first two are heights above the base line, the third is its row: top 10, mean 20 and base
  // 40 give 30, 20 and 40.
  library().set_sublines(rows.base - rows.top, rows.base - rows.mean, rows.base);
}

/// Whether there is something to be classified.
bool show(const ClassifierInput& input) {
  if (!state().is_open || input.image->is_empty()) return false;
  library().set_bitmap(bitmap_of(*input.image, input.result.box));
  tell_lines(input.result);
  return true;
}

std::u16string text_of(uint16_t code) {
  // The first slot holds the code itself, which serves when it has no several parts.
  std::array<uint16_t, 20> codes{code};
  const int count = library().length(code) > 1 ? library().decompose(code, codes.data()) : 1;
  std::u16string text;
  // A count of 0 still yields one part, and parts beyond 20 are cut off.
  for (const uint16_t part : std::span(codes).first(std::clamp<std::size_t>(count, 1, codes.size()))) {
    const char16_t unit = library().int_2_U(part);
    text += unit != 0 ? unit : kRejectCode;
  }
  return text;
}

void add_choice(SLIST<CHOICE>& choices, uint16_t code, int distance) {
  choice_list_insert(choice_new(choice_init_codes(CHOICE_SOURCE::PCC, distance, text_of(code))), choices);
}

void pcc_classify(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  if (!show(input)) return;
  const PCC_ANSWER* answer = library().classify_bitmap1(pcc_classify_mode);
  if (answer == nullptr) return;
  for (const PCC_CANDIDATE& candidate : answer->candidates) {
    const bool is_first = &candidate == answer->candidates.data();
    // Scores of 40, 90 and 120 leave two choices. Scores of 120 and 130 leave one, at
    // kRefusedDistance, so that the first candidate isn't lost.
    if (candidate.score >= kGuess && !is_first) continue;
    add_choice(choices, candidate.code, candidate.score > kGuess ? +kRefusedDistance : candidate.score);
  }
  if (answer->is_junk != 0) input.result.flags.set(ResultFlag::pcc_junk);
}

void pcc_score_code(const ClassifierInput& input, CHOICE& expected, SLIST<CHOICE>& choices) {
  constexpr int kScoreMode = 5;
  // An empty text is turned away first, as codes[0] below needs an element.
  if (expected.code_count == 0 || !show(input)) return;
  std::vector<uint16_t> codes;
  for (const char16_t unit : choice_codes(expected)) {
    codes.push_back(library().U_2_int(unit, static_cast<int>(codes.size())));
  }
  const uint16_t code = codes.size() > 1 ? library().compose(codes.data(), static_cast<int>(codes.size())) : codes[0];
  const PCC_ANSWER* answer = library().classify_bitmap2(kScoreMode, code);
  if (answer == nullptr) return;
  const PCC_CANDIDATE& first = answer->candidates[0];
  // The choice takes its code from the answer, not from expected. A score of 100 stays, 101
  // becomes 125.
  add_choice(choices, first.code, first.score > kGuess ? kNoOpinion : first.score);
}

}  // namespace

ClassifierPlugin pcc_plugin() {
  // A library that is open is kept, so its pages aren't cut off from pcc_close.
  if (!state().is_open) state().library = pcc_library();
  if (state().library == nullptr) return {};
  return {.open = pcc_open,
          .classify = pcc_classify,
          .score_code = pcc_score_code,
          .join_strokes = pcc_join_bitmap,
          .close = pcc_close};
}

bool pcc_join_bitmap(PIXELS& image, const CHAR_RESULT& result) {
  if (!state().is_open || image.is_empty()) return false;
  const PCC_BITMAP bitmap = bitmap_of(image, result.box);
  if (library().set_bitmap(bitmap) == 0) return false;
  tell_lines(result);
  constexpr int kJoinMode = 1;
  // Just the low byte tells whether anything was joined: 0x100 would count as no.
  if ((library().join_bitmap(kJoinMode) & 0xFF) == 0) return false;
  // bitmap still points at the image, so the joined picture lands there.
  library().get_bitmap(bitmap);
  return true;
}

}  // namespace tevk

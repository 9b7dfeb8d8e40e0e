// The outlines of upright letters have long straight runs, those of slanted ones are stairs.
#include <algorithm>
#include <array>

#include "engine/fcon/bold/bold.h"
#include "engine/fcon/bold/word_slant.h"
#include "engine/fcon/shapes/run_measures.h"
#include "engine/params/fcon.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

/// How many long runs the outline of an upright character has; 0 when it tells nothing.
int runs_of_upright(uint16_t code) {
  if (is_one_of(code, "04569BDEFGKPbdkpq")) return 1;
  if (is_one_of(code, "1HIJLMNTUaghijlrt")) return 2;
  return is_one_of(code, "mnu") ? 4 : 0;
}

/// Counts the stretches of the outline around `start`, the left end of a run of ink, that go on in rows or columns for
/// more than half of `height`.
int count_long_runs(const CImage& image, I2COORD start, int height) {
  constexpr int kMostSteps = 1000;
  // Clockwise from the right; even ones lead along rows and columns
  constexpr std::array<I2COORD, 8> kSteps = {{{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}}};
  int runs = 0, run = 0;
  int first_direction = -1;
  int paper = 4;  // direction in which there is none of the letter
  I2COORD at = start;
  for (int step = 0; step < kMostSteps; ++step) {
    int direction = -1;
    for (int turn = 1; turn < 8 && direction < 0; ++turn) {
      const int next = (paper + turn) % 8;
      const I2COORD to = at + kSteps[next];
      if (image.GetPixel(to.x, to.y)) direction = next;
    }
    if (direction < 0 || (at == start && direction == first_direction)) break;
    if (first_direction < 0) first_direction = direction;
    if (2 * run > height) {
      ++runs;
      run = 0;
    }
    run = direction % 2 == 0 ? run + 1 : 0;
    at += kSteps[direction];
    // Of the neighbours around the new place, the last one that was passed on the way here.
    paper = (direction + (direction % 2 == 0 ? 6 : 5)) % 8;
  }
  return runs;
}

}  // namespace

void CBold::classifyItalic() {
  for (FCON_LETTER& letter : letters()) {
    const int expected = runs_of_upright(letter.code);
    if (expected == 0) continue;
    letter.slant_state = SlantState::undecided;
    FCON_LETTER with_margin = letter;  // the outline is followed from ink behind paper
    --with_margin.left;
    ++with_margin.width;
    const std::optional<I2COORD> start = contour_start_point(with_margin, state_.image);
    if (!start) continue;
    letter.slant_state.set(SlantState::measured);
    // Dark letters have grown together.
    const int runs =
        count_long_runs(state_.image, *start, letter.height) + (letter.ink_percent > 80) + (letter.ink_percent > 85);
    if (runs >= expected) letter.slant_state.set(SlantState::upright);
  }
  for (int i = 0; i < static_cast<int>(state_.galley.words.size()); ++i) word_upright_from_stems(state_.galley, i);
  if (fcon_bold_display) showItalicEvidence();
}

void CBold::showItalicEvidence() const {
  const auto window = open_view("Non italic:green");
  if (!window) return;
  for (const FCON_LETTER& letter : letters()) {
    window->pen_color(letter.slant_state.has(SlantState::upright) ? pen::green : pen::grey);
    const auto left = static_cast<float>(letter.left), top = static_cast<float>(letter.top);
    window->rectangle(left, top, left + letter.width, top + letter.height);
  }
  window->update();
}

}  // namespace tevk

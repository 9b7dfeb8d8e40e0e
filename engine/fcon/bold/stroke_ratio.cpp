// Bold letters have little white between their strokes. How little depends on the character.
#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>

#include "engine/fcon/bold/bold.h"
#include "engine/fcon/shapes/run_measures.h"
#include "engine/fcon/words.h"
#include "engine/params/fcon.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

constexpr int kUsualDensity = 45;  // percent of ink, of a page's letters

/// Percent of white to ink: regular letters have more than the first, bold ones less than the second.
struct RatioLimits {
  char character;
  int regular;
  int bold;
  // Narrower letters aren't told bold
  int least_width;
  // The width must be at least least_width / per_height of the height: with 2 and 5, an 'F' 30
  // pixels high must be 12 wide.
  int per_height;
};
constexpr RatioLimits kRatioLimits[] = {
    {'0', 74, 43, 2, 4},   {'2', 111, 64, 2, 4},  {'3', 100, 68, 3, 6},  {'4', 30, 12, 2, 4},  {'5', 97, 65, 2, 4},
    {'6', 55, 30, 2, 4},   {'8', 64, 33, 3, 6},   {'9', 60, 30, 3, 6},   {'A', 124, 31, 2, 4}, {'B', 53, 38, 2, 4},
    {'C', 191, 11, 2, 4},  {'D', 96, 38, 2, 4},   {'E', 144, 65, 2, 4},  {'F', 124, 29, 2, 5}, {'G', 145, 68, 2, 4},
    {'H', 100, 60, 2, 4},  {'O', 123, 60, 2, 4},  {'P', 74, 20, 2, 4},   {'Q', 103, 68, 2, 4}, {'R', 90, 22, 2, 4},
    {'S', 121, 55, 1, 20}, {'U', 160, 90, 1, 20}, {'V', 139, 55, 1, 20}, {'X', 139, 30, 2, 4}, {'Y', 139, 29, 2, 4},
    {'Z', 139, 85, 2, 4},  {'a', 56, 18, 2, 5},   {'b', 48, 33, 1, 20},  {'d', 69, 30, 1, 20}, {'e', 75, 24, 2, 5},
    {'g', 65, 23, 1, 20},  {'h', 53, 34, 1, 20},  {'k', 39, 20, 1, 20},  {'n', 70, 31, 2, 5},  {'o', 77, 44, 2, 5},
    {'p', 88, 32, 1, 20},  {'q', 45, 38, 1, 20},  {'u', 63, 40, 2, 5},   {'v', 70, 33, 2, 5},  {'y', 96, 25, 1, 20},
};
/// Those whose strokes lie above each other.
constexpr std::string_view kMeasuredInColumns = "235CEFGSZe";

/// Tenths of height to line width: regular letters have more than the first, bold ones less than the second.
struct LineLimits {
  char character;
  int regular;
  int bold;
};
constexpr LineLimits kLineLimits[] = {
    {'q', 60, 40}, {'o', 59, 38}, {'u', 52, 40}, {'c', 58, 36}, {'b', 76, 20}, {'n', 50, 32}, {'2', 88, 37},
    {'0', 66, 40}, {'Q', 77, 68}, {'U', 65, 56}, {'O', 70, 48}, {'D', 64, 52}, {'C', 64, 53}, {'V', 64, 56},
    {'Z', 57, 48}, {'i', 76, 38}, {'I', 70, 40}, {'l', 80, 50}, {'L', 65, 53}, {'T', 80, 43}, {'1', 66, 37},
};

template <class Limits, std::size_t N>
const Limits* limits_of(const Limits (&table)[N], uint16_t code) {
  // The cast keeps just the low byte, so code 0x0141 finds the entry of 'A'. The test for 128
  // below rejects such codes.
  const auto* limits = std::ranges::find(table, static_cast<char>(code), &Limits::character);
  return code < 128 && limits != std::end(table) ? limits : nullptr;
}

std::optional<int> stroke_ratio(const FCON_LETTER& letter, const CImage& image) {
  // Both callers have found the letter in kRatioLimits before, so its code is below 128 and the
  // cast loses nothing.
  const bool in_columns = kMeasuredInColumns.find(static_cast<char>(letter.code)) != kMeasuredInColumns.npos;
  return letter_stroke_ratio(letter, image, in_columns ? GapDirection::along_columns : GapDirection::along_rows);
}

/// Slanted letters have less white in a row.
double slant_factor(int slant) { return slant < 2 ? 1.0 : slant == 2 ? 1.1 : slant == 3 ? 1.15 : 1.2; }

}  // namespace

// The order matters. Marks of an earlier pass go first, and line widths must be there before the
// two marking passes read them. Regular letters are marked before bold ones, because the bold pass
// skips what is against_bold and adapts its scale to regular_marks_.
void CBold::mark_by_strokes() {
  base_density_ = pageBaseDensity();
  // A density of 55 gives a shift of 10. A page without telling letters has density -1, which the
  // clamp turns into -20.
  const int shift = std::clamp(base_density_ - kUsualDensity, -20, 20);
  for (FCON_LETTER& letter : letters()) letter.status.clear(Flags(LetterStatus::against_bold) | LetterStatus::for_bold);
  if (fcon_bold_linewidth) measureLineWidths();
  markDefinitelyRegular(shift);
  // Place 0 of the fonts stands for none, so a size of 2 means a single font. If no letter of it
  // was marked regular, the bold pass works without a shift.
  has_one_weight_ = state_.fonts.size() == 2 && regular_marks_ == 0;
  markDefinitelyBold(has_one_weight_ ? 0 : shift);
  if (fcon_bold_display) showBoldMarks();
}

// Averages the ink of the words, weighted by their letters other than '1' and 'I'. Six letters at
// 40 percent and two at 48 give 336 / 8 = 42; with three capitals among them, more than a quarter,
// it becomes 47.
int CBold::pageBaseDensity() const {
  int ink = 0, telling = 0, capitals = 0;
  for (const FCON_WORD& word : state_.galley.words) {
    const int letters =
        word.alphanumeric - word_code_count(state_.galley, word, '1') - word_code_count(state_.galley, word, 'I');
    ink += word.ink_percent * letters;
    telling += letters;
    capitals += word.capitals;
  }
  if (telling == 0) return -1;
  return ink / telling + (4 * capitals > telling ? 5 : 0);
}

// 0 stands for a width that couldn't be measured. The marking passes test for it before they
// divide by the width.
void CBold::measureLineWidths() {
  for (FCON_LETTER& letter : letters()) letter.line_width = letter_line_width(letter, state_.image).value_or(0);
}

// Line width is tried first, the ratio of white to ink only when that doesn't show a regular
// letter. The shift moves the limit for line width alone. A mark here also takes away a bold
// status the letter had before.
void CBold::markDefinitelyRegular(int shift) {
  for (FCON_LETTER& letter : letters()) {
    const LineLimits* line = letter.line_width > 0 ? limits_of(kLineLimits, letter.code) : nullptr;
    bool is_regular = line && line->regular * (shift + 100) / 100 < 10 * letter.height / letter.line_width;
    if (!is_regular) {
      const RatioLimits* limits = limits_of(kRatioLimits, letter.code);
      const std::optional<int> ratio = limits ? stroke_ratio(letter, state_.image) : std::nullopt;
      is_regular = ratio && *ratio > limits->regular;
      if (is_regular) letter.margin = *ratio - limits->regular;
    }
    if (!is_regular) continue;
    letter.status.clear(LetterStatus::bold);
    letter.status.set(LetterStatus::against_bold);
    ++regular_marks_;
  }
}

void CBold::markDefinitelyBold(int shift) {
  constexpr int kLeastHeight = 15;  // pixels
  const int count = static_cast<int>(letters().size());
  const double caution = regular_marks_ > count / 8 ? 0.8 : regular_marks_ > count / 10 ? 0.9 : 1;
  const double scale = (shift + 100) / 100.0 * caution;
  for (FCON_LETTER& letter : letters()) {
    // What the regular pass has marked stays regular, so a letter never gets both marks.
    if (letter.height < kLeastHeight || letter.status.has(LetterStatus::against_bold)) continue;
    const LineLimits* line = letter.line_width > 0 ? limits_of(kLineLimits, letter.code) : nullptr;
    bool is_bold = line && line->bold * (100 - shift) / 100 > 10 * letter.height / letter.line_width;
    // A letter that is bold already gets for_bold by its line width or not at all; the ratio isn't
    // measured for it.
    if (!is_bold && !letter.status.has(LetterStatus::bold)) {
      const RatioLimits* limits = limits_of(kRatioLimits, letter.code);
      if (!limits || letter.width * limits->per_height < limits->least_width * letter.height) continue;
      const std::optional<int> ratio = stroke_ratio(letter, state_.image);
      // An upright 'e' with ratio 20 and scale 1.1 has 24 - 22 = 2 left and is bold. Slant raises
      // the limit, by a fifth at most. Without a ratio the margin is 0 and the letter stays as it
      // is.
      const double margin = ratio ? limits->bold * slant_factor(letter.slant) - *ratio * scale : 0;
      is_bold = margin > 0;
      if (is_bold) letter.margin = static_cast<int>(margin);
    }
    if (!is_bold) continue;
    letter.status.set(Flags(LetterStatus::bold) | LetterStatus::for_bold);
    ++bold_marks_;
  }
}

void CBold::showBoldMarks() const {
  const auto window = open_view("Bold: blue, Regular:red");
  if (!window) return;
  window->text_size(4);
  for (const FCON_LETTER& letter : letters()) {
    const bool is_bold = letter.status.has(LetterStatus::for_bold);
    const bool is_marked = is_bold || letter.status.has(LetterStatus::against_bold);
    window->pen_color(is_bold ? pen::blue : is_marked ? pen::red : pen::grey);
    const auto left = static_cast<float>(letter.left), top = static_cast<float>(letter.top);
    window->rectangle(left, top, left + letter.width, top + letter.height);
    // The margin is how far the ratio passed its limit; the test by line width doesn't set it.
    if (is_marked) window->text(left, top, std::to_string(letter.margin));
  }
  window->update();
}

}  // namespace tevk

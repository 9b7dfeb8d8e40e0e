/*
 * Measures in the text fonts how much white each character leaves at its sides and stores how far
 * this is from the usual. For upright and italic fonts in turn, each font is drawn character by
 * character, its mean over the letters of the text is taken off, and the rest goes into a running
 * mean over the fonts. Classes that too few fonts tell of are set back to zero at the end.
 */
#include "tools/models/costs/side_bearings.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <vector>

#include "host/text/characters.h"
#include "tools/models/costs/font_styles.h"
#include "tools/models/printing/text_fonts.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

constexpr double kItalicLean = 0.2;  // columns a row
constexpr uint16_t kFewestFonts = 5;

/// White columns inside a character's own room, measured along its slant.
struct Bearings {
  double left = 0;
  double right = 0;
};
std::optional<Bearings> measure(const Face& face, char32_t character, double lean) {
  // Half an em of room on both sides keeps ink that reaches beyond the character's width inside
  // the image.
  const int margin = kMeasuredEm / 2;
  const int baseline = 3 * kMeasuredEm / 2;
  const int width = face.width({&character, 1});
  if (!face.ink_box(character)) return {};
  CImage image(width + 2 * margin, 2 * kMeasuredEm, 1);
  face.draw(image, margin, baseline, {&character, 1});
  double left = 1e9, right = -1e9;
  for (int y = 0; y < image.y_size(); ++y) {
    const uint8_t* row = image.row(y);
    for (int x = 0; x < image.x_size(); ++x) {
      if (!(row[x / 8] & (0x80 >> x % 8))) continue;
      // Sets slanted strokes upright about the baseline: with a lean of 0.2, ink 50 rows above it
      // moves 10 columns to the left.
      const double column = x - margin + (y - baseline) * lean;
      left = std::min(left, column);
      right = std::max(right, column + 1);
    }
  }
  if (left > right) return {};
  // Ink in columns 4 to 44 of a width of 50 gives 4 on the left and 50 - 45 = 5 on the right. Ink
  // beyond the width gives negative numbers.
  return Bearings{left, width - right};
}

/// How often each character occurs among the letters of a text.
std::vector<int64_t> letter_counts(const Prose& text) {
  // One place for each value of a char16_t, so that a code can serve as the index.
  std::vector<int64_t> counts(0x10000);
  for (const std::u16string& paragraph : text) {
    for (const char16_t code : paragraph) counts[code] += ChrUIsAlpha(code);
  }
  return counts;
}

/// Adds what one font says of each class, against its usual letter.
void add_font(const Face& face, double lean, const CLASSIND& classes, const std::vector<int64_t>& frequency,
              std::vector<CLASS_MODEL_RECORD>& records) {
  std::vector<std::optional<Bearings>> of_class;
  Bearings sum;
  double count = 0;
  for (const CHOICE& character : classes.classes) {
    // The entry is made before anything is skipped, so that places in the list remain class
    // numbers.
    std::optional<Bearings>& bearings = of_class.emplace_back();
    if (character.code_count != 1) continue;
    bearings = measure(face, character.codes[0], lean);
    if (!bearings) continue;
    // Characters that aren't letters weigh nothing: they don't shift what is usual, but are
    // compared with it below.
    const auto weight = static_cast<double>(frequency[character.codes[0]]);
    sum.left += weight * bearings->left;
    sum.right += weight * bearings->right;
    count += weight;
  }
  // Without a weighted letter there is no usual side to compare with, and the division below would
  // be by zero.
  if (count == 0) return;
  const auto add = [](PairSide& side, double excess) {
    // A running mean that needs no list of fonts: after 2, a value of 4 gives 2 + (4 - 2) / 2 = 3.
    const double mean = side.mean + (excess * kUsualEm / kMeasuredEm - side.mean) / ++side.count;
    side.mean = static_cast<float>(mean);
  };
  for (std::size_t id = 0; id < std::min(records.size(), of_class.size()); ++id) {
    if (!of_class[id]) continue;
    // The sides cross over: the left character of a pair faces its neighbour with its right side.
    add(records[id].on_left, of_class[id]->right - sum.right / count);
    add(records[id].on_right, of_class[id]->left - sum.left / count);
  }
}

}  // namespace

void set_side_bearings(COMBINATION_MODEL& model, const Prose& text) {
  const std::vector<int64_t> frequency = letter_counts(text);
  for (const ClassTable table : {kPairTable, kItalicPairTable}) {
    const bool italic = table == kItalicPairTable;
    std::vector<CLASS_MODEL_RECORD>& records = model.class_tables[table];
    records.assign(model.class_count(), {});
    for (const std::string& file : text_fonts()) {
      if (has_fixed_pitch(file) || leans(file) != italic) continue;
      add_font(Face(file, kMeasuredEm), italic ? kItalicLean : 0, model.classes, frequency, records);
    }
    for (CLASS_MODEL_RECORD& record : records) {
      // Both sides are always added together, so the count of one holds for the other.
      if (record.on_left.count < kFewestFonts) record.on_left = record.on_right = {};
    }
  }
}

}  // namespace tevk

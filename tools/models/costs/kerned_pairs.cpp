/*
 * Gives the model offsets for pairs of letters that fonts kern, in one table for upright fonts and
 * one for italics. Kerning is summed over the fonts of a table, averaged, and turned into entries
 * that all lie in one vector; each left letter's record then gets its own stretch of it.
 */
#include "tools/models/costs/kerned_pairs.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>
#include <vector>

#include "host/text/characters.h"
#include "tools/models/costs/font_styles.h"
#include "tools/models/printing/text_fonts.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

constexpr double kShareOfPages = 0.5;  // that are set with kerning
constexpr double kLeastShift = 1;      // pixels; less isn't worth an entry

/// By the classes of both letters: how much closer or further apart fonts set them, in pixels of usual print.
using KerningSums = std::map<std::pair<std::size_t, std::size_t>, double>;

/// Whether the font has any kerning that can be read.
bool add_font(const Face& face, const std::vector<std::pair<std::size_t, char16_t>>& letters, KerningSums& sums) {
  bool has_any = false;
  for (const auto& [left_class, left] : letters) {
    for (const auto& [right_class, right] : letters) {
      const double kerning = face.kerning(left, right);
      if (kerning == 0) continue;
      // Scales from the size of the face to usual print: -8 pixels at an em of 160 become -2.2 at
      // 44.
      sums[{left_class, right_class}] += kerning * kUsualEm / face.pixels();
      has_any = true;
    }
  }
  return has_any;
}

}  // namespace

void set_kerned_pairs(COMBINATION_MODEL& model) {
  std::vector<std::pair<std::size_t, char16_t>> letters;
  for (std::size_t id = 0; id < model.classes.classes.size() && id < static_cast<std::size_t>(model.class_count());
       ++id) {
    const CHOICE& character = model.classes.classes[id];
    // Only classes of a single letter take part; the class id is kept, as it is also the index
    // into the class tables.
    if (character.code_count == 1 && ChrUIsAlpha(character.codes[0])) letters.emplace_back(id, character.codes[0]);
  }
  std::vector<std::pair<CLASS_MODEL_RECORD*, std::size_t>> entry_counts;
  model.class_entries.clear();
  for (const ClassTable table : {kPairTable, kItalicPairTable}) {
    KerningSums sums;
    int font_count = 0;
    for (const std::string& file : text_fonts()) {
      if (has_fixed_pitch(file) || leans(file) != (table == kItalicPairTable)) continue;
      // Adds 1 only for a font with kerning, so fonts without any don't dilute the mean.
      font_count += add_font(Face(file, kMeasuredEm), letters, sums);
    }
    // The map is sorted by left class, then right, so the entries of one record are neighbours.
    for (const auto& [pair, sum] : sums) {
      // A sum of -22 over 5 fonts gives a mean of -4.4 and a shift of -2.2. Means under 2 pixels
      // are dropped below.
      const double shift = kShareOfPages * sum / std::max(font_count, 1);
      if (std::abs(shift) < kLeastShift) continue;
      CLASS_MODEL_RECORD& record = model.class_tables[table][pair.first];
      const double sides = record.on_left.mean + model.class_tables[table][pair.second].on_right.mean;
      model.class_entries.push_back(
          {.key = static_cast<int32_t>(pair.second), .offset = static_cast<float>(sides + shift)});
      if (entry_counts.empty() || entry_counts.back().first != &record) entry_counts.emplace_back(&record, 0);
      ++entry_counts.back().second;
    }
  }
  // Handed out only now, because push_back may move the vector and leave earlier views dangling.
  // The counts must be taken in the order the entries were added.
  std::span<const CLASS_MODEL_ENTRY> entries = model.class_entries;
  for (const auto& [record, count] : entry_counts) {
    record->entries = entries.first(count);
    entries = entries.subspan(count);
  }
}

}  // namespace tevk

/*
 * Works out, for each rule that is not rare, which levels of each glyph feature go with its
 * characters, and writes them as a table of bit masks. Each font is a job of its own: it prints a
 * rule's characters with random flaws, runs the rule on the glyph, and counts the feature levels
 * only where the answer is right. The counts of all fonts are then summed, and levels with too
 * small a share are dropped. Random numbers are seeded from font, character and print number, so
 * the order in which jobs run doesn't change the table.
 */
#include "tools/models/sisits/rule_levels_file.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <fstream>
#include <memory>
#include <stdexcept>
#include <vector>

#include "engine/model/codes/choice_codes.h"
#include "engine/model/codes/internal_codes.h"
#include "engine/sisits/glyph_loader.h"
#include "engine/sisits/glyph_transforms.h"
#include "engine/sisits/likely_rules.h"
#include "engine/sisits/rule_table.h"
#include "engine/sisits/shape_classes.h"
#include "host/base/task.h"
#include "tools/models/printing/printed_letter.h"
#include "tools/models/printing/text_fonts.h"

namespace tevk {
namespace {

// Also a factor in the seeds of the prints, so another number changes the prints themselves and
// not just how many there are.
constexpr int kPrintsOfLetter = 24;  // in each font
/// Levels with a smaller share of a rule's letters are left to chance.
constexpr int kRarest = 50;

/// How often a rule knew its letters at each level of each feature.
using LevelCounts = std::array<std::array<int, kFeatureLevels>, kShapeFeatures>;
using CountsOfRules = std::array<LevelCounts, kRuleCount>;

Printing random_printing(Random& random) {
  Printing printing;
  printing.em = 64 * random.between(20, 70);
  printing.x_shift = random.between(0, 63);
  printing.y_shift = random.between(0, 63);
  printing.spread = random.between(-19, 51);
  printing.blur = random.between(0, 40);
  printing.noise = random.between(0, 17);
  printing.threshold = random.between(64, 200);
  return printing;
}

/// What the ligatures are called in fonts.
struct Ligature {
  std::u16string_view letters;
  char32_t character;
};
constexpr Ligature kLigatures[] = {
    {u"ff", 0xFB00}, {u"fi", 0xFB01}, {u"fl", 0xFB02}, {u"ffi", 0xFB03}, {u"ffl", 0xFB04}};

/// The character that an internal code stands for.
char32_t character_of(uint8_t code) {
  // Only the first choice counts. Fonts have one character for a ligature such as "ffi", so its
  // letters are looked up as a whole before the first one is taken.
  SLIST<CHOICE> choices;
  internal_code_to_choices(choices, code, 0, CHOICE_SOURCE::SISITS);
  const std::u16string_view letters = choice_codes(**choices.begin());
  for (const Ligature& ligature : kLigatures)
    if (ligature.letters == letters) return ligature.character;
  return letters[0];
}

// An answer from kFirstShapeClass on names a class and is right if the class contains the
// character; a lower one is the code itself. The cast matters where char is signed: code 0xE9
// would be -23 there and never equal the answer 233.
bool knows(int answer, char code) {
  if (answer >= kFirstShapeClass) return shape_class(answer).characters.find(code) != std::string_view::npos;
  return answer == static_cast<uint8_t>(code);
}

void count_prints(PrintFont& font, int rule, uint64_t seed, LevelCounts& counts) {
  const auto shape = std::make_unique<ShapeContext>();
  // Both pointers lead into the shape itself, so it can be refilled for each print without setting
  // them again.
  shape->glyph = &shape->source_glyph;
  shape->glyph_t = &shape->source_glyph_t;
  for (const char code : rule_entry(rule).characters) {
    const char32_t character = character_of(code);
    for (int n = 0; n < kPrintsOfLetter; ++n) {
      // The rule has no part in the seed: rules that share a character get the same random numbers
      // for it in the same font.
      Random random((seed * kFirstShapeClass + static_cast<uint8_t>(code)) * kPrintsOfLetter + n);
      const Printing printing = random_printing(random);
      auto letter = font.print(character, printing, random);
      if (!letter || !sisits_glyph_from_pixels(PIXELS(&letter->image), shape->source_glyph)) continue;
      // The turned glyph is made from the new source glyph and must be renewed before the setup,
      // or it would still be that of the print before.
      glyph_transpose(shape->source_glyph_t, shape->source_glyph);
      sisits_feature_setup(*shape);
      const auto levels = feature_levels(*shape);
      if (!knows(rule_entry(rule).rule(*shape), code)) continue;
      for (int feature = 0; feature < kShapeFeatures; ++feature)
        if (levels[feature] != kUnknownLevel) ++counts[feature][levels[feature]];
    }
  }
}

CountsOfRules count_levels() {
  const std::vector<std::string> fonts = text_fonts();
  // Sized before the jobs start, so that each writes only to its own element and no lock is
  // needed.
  std::vector<CountsOfRules> counts_of_font(fonts.size());
  run_parallel(static_cast<int>(fonts.size()), [&](int i) {
    PrintFont font(fonts[i]);
    for (int rule = 0; rule < kRuleCount; ++rule)
      if (!kRareRules.has(rule)) count_prints(font, rule, i, counts_of_font[i][rule]);
  });
  CountsOfRules sums{};
  for (const CountsOfRules& counts : counts_of_font)
    for (int rule = 0; rule < kRuleCount; ++rule)
      for (int feature = 0; feature < kShapeFeatures; ++feature)
        for (int level = 0; level < kFeatureLevels; ++level) sums[rule][feature][level] += counts[rule][feature][level];
  return sums;
}

/// The levels that occur, with their neighbours, as bits.
uint32_t seen_levels(const std::array<int, kFeatureLevels>& counts) {
  int64_t sum = 0;
  for (const int count : counts) sum += count;
  // Without any count nothing is known about the feature, so all levels are allowed rather than
  // none.
  if (sum == 0) return (1u << kFeatureLevels) - 1;
  uint32_t seen = 0;
  for (int level = 0; level < kFeatureLevels; ++level)
    if (int64_t{counts[level]} * kRarest >= sum) seen |= 1u << level;
  // Counts of 0, 1, 99, 0 sum to 100: level 1 fails, as 1 * 50 < 100, and level 2 passes. Its
  // neighbours join it, which gives binary 1110. The mask removes the bit that a seen top level
  // shifts beyond the last one.
  return (seen | seen << 1 | seen >> 1) & ((1u << kFeatureLevels) - 1);
}

}  // namespace

void make_rule_levels(const std::string& header) {
  // Counted before the file is opened, so an old header stays whole until the new numbers are
  // there.
  const CountsOfRules counts = count_levels();
  std::ofstream file(header);
  file << "#pragma once\n"
          "// Made by make_sisits: for each rule, and each feature of a glyph, the levels at which its characters are\n"
          "// found; the lowest level is the lowest bit.\n"
          "#include <cstdint>\n\n#include \"engine/sisits/likely_rules.h\"\n\nnamespace tevk {\n\n"
          "inline constexpr uint32_t kRuleLevels[kRuleCount][kShapeFeatures] = {\n"
       << std::hex;
  for (int rule = 0; rule < kRuleCount; ++rule) {
    file << "    {";
    // A rare rule still gets its row, as rows are found by rule number; its empty braces make all
    // its masks 0.
    if (!kRareRules.has(rule)) {
      for (const auto& levels : counts[rule]) file << "0x" << seen_levels(levels) << ", ";
    }
    file << "},\n";
  }
  file << "};\n\n}  // namespace tevk\n";
  // A stream stays failed once it has failed, so this one check also covers the opening.
  if (!file) throw std::runtime_error("can't write " + header);
}

}  // namespace tevk

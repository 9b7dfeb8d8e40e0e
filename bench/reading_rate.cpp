// Prints pages of known text in the fonts that it is given, reads them, and tells how many words are right, how many of
// those that the engine is sure of, and which letters each classifier reads wrong:
// bench_reading_rate [--close PIXELS] TEXT FONT...
// With --close, small letters stand that much closer than designed, so that many touch.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "bench/judged_word.h"
#include "bench/rate.h"
#include "bench/read_page.h"
#include "engine/face/engine_context.h"
#include "host/base/settings.h"
#include "host/page/page.h"
#include "host/text/utf8.h"
#include "tools/models/language/figures.h"
#include "tools/models/language/prose.h"
#include "tools/run_tool.h"

namespace {

using namespace tevk;

/// What was printed, and what was read in its place.
using Misreading = std::pair<std::u16string, std::u16string>;

// Tallies one reader against the printed text. Each answer counts in the rate, and a wrong one is
// also filed under its pair of printed and read text, so that equal mistakes add up.
struct Reader {
  Rate letters;
  std::map<Misreading, int> misreadings;

  void add(std::u16string_view read, const std::u16string& printed) {
    const bool is_right = is_right_reading(read, printed);
    letters.add(is_right);
    if (!is_right) ++misreadings[{printed, std::u16string(read)}];
  }
};

struct Measured {
  // The sure words are counted in both rates, so the two don't add up to a total.
  Rate words, sure_words;
  // A wrong word goes into one of these lists only: the second if the engine was sure of it, else
  // the first.
  std::vector<Misreading> wrong_words, wrong_sure_words;
  Reader table_classifier, cell_classifier, engine;
};

// Judges the raw answers of the two classifiers, cell by cell, and not what the engine made of
// them in the end. A cell without a printed letter at its box is in no rate, and one with several
// choices of the same source counts once for each.
void measure_cells(const POLY_REGN& region, const PageTruth& truth, Measured& measured) {
  for (const CHAR_GROUP* group : region.groups) {
    if (group->space_kind != BreakKind::none) continue;
    for (const CHAR_RESULT* result : group->starting_results) {
      const CoveredLetters covered = truth.covered_by(result->box);
      if (!covered.letter) continue;
      for (const CHOICE* choice : result->choices) {
        // Choices that are already scored, or whose R isn't 0, count for neither classifier.
        if (choice->flags.has(ChoiceFlag::scored) || choice->R != 0) continue;
        if (choice->source == CHOICE_SOURCE::CSEL)
          measured.table_classifier.add(choice_codes(*choice), covered.letter->text);
        if (choice->source == CHOICE_SOURCE::FWX)
          measured.cell_classifier.add(choice_codes(*choice), covered.letter->text);
      }
    }
  }
}

// Judges what the engine settled on: first each word as a whole, then the letters of its reading,
// each against the printed letter that its own box covers.
void measure_words(const POLY_REGN& region, const PageTruth& truth, Measured& measured) {
  for (const WORD_POSITION& position : region.word_positions) {
    const JudgedWord word(position, truth);
    measured.words.add(word.is_right);
    if (word.is_sure) measured.sure_words.add(word.is_right);
    if (!word.is_right) {
      (word.is_sure ? measured.wrong_sure_words : measured.wrong_words).emplace_back(word.printed, word.reading.text);
    }
    for (const WORD_ENTRY& entry : word.reading.entries) {
      if (const CoveredLetters covered = truth.covered_by(entry.result->box); covered.letter)
        measured.engine.add(choice_codes(*entry.choice), covered.letter->text);
    }
  }
}

// The regions are reached through the page, which ends with this function. What is returned holds
// its own copies of the texts, so it may outlive them.
Measured measure(const PrintedPage& printed) {
  PageRead page(printed.image);
  const PageTruth truth(printed.letters);
  Measured measured;
  for (const POLY_REGN* region : page.context().text_regions) {
    measure_cells(*region, truth, measured);
    measure_words(*region, truth, measured);
  }
  return measured;
}

void print_misreadings(const char* name, const Reader& reader) {
  constexpr std::size_t kMost = 12;
  std::vector<std::pair<int, Misreading>> by_count;
  // Negative counts let the ascending sort put the most frequent mistakes first: 3 and 7 become -3
  // and -7, so -7 leads and is printed as 7 again. Equal counts go by the printed text, then by
  // the read one.
  for (const auto& [misreading, count] : reader.misreadings) by_count.emplace_back(-count, misreading);
  std::ranges::sort(by_count);
  std::printf("  %-16s %6.2f %%  ", name, reader.letters.percent());
  for (std::size_t i = 0; i < std::min(kMost, by_count.size()); ++i) {
    const auto& [count, misreading] = by_count[i];
    std::printf(" %s>%s:%d", utf8_from_utf16(misreading.first).c_str(), utf8_from_utf16(misreading.second).c_str(),
                -count);
  }
  std::puts("");
}

void print_words(const char* name, std::span<const Misreading> words) {
  std::printf("  %s:", name);
  for (const auto& [printed, read] : words)
    std::printf(" %s>%s", utf8_from_utf16(printed).c_str(), utf8_from_utf16(read).c_str());
  std::puts("");
}

// The seed comes from the name of the font and not from a clock, so the look of the page and its
// place in the text hang on the font.
PrintedPage print(const char* font, const Prose& prose, double closeness) {
  Random random(static_cast<uint64_t>(std::hash<std::string_view>()(font)));
  PagePrinting printing{.font = font,
                        .em = random.between(38, 61),
                        .tightness = random.between(0, 100) / 100.0,
                        .blur = random.between(50, 86) / 100.0,
                        .noise = random.between(20, 110) / 1000.0,
                        .ink_level = random.between(26, 40) / 100.0};
  if (closeness > 0) {
    // This draws one number more than a run without --close does, so the same font may then begin
    // at another place in the text.
    printing.em = random.between(36, 46);
    printing.tightness = closeness;
  }
  // The page begins in the first half of the prose and takes an eighth of its paragraphs: of 80,
  // it starts at 40 at the latest and takes 10. With fewer than 8 paragraphs nothing is left to
  // print.
  const std::size_t start = random.between(0, static_cast<int>(prose.size() / 2));
  return print_page(with_figures(std::span(prose).subspan(start, prose.size() / 8), random), printing, random);
}

}  // namespace

int main(int count, char** arguments) {
  double closeness = 0;
  // Moving both by two puts TEXT at arguments[1] and the fonts after it, just as without the
  // option. atof answers 0 for what isn't a number, and print then keeps its usual spacing.
  if (count > 2 && std::string_view(arguments[1]) == "--close") {
    closeness = std::atof(arguments[2]);
    count -= 2;
    arguments += 2;
  }
  return run_tool("bench_reading_rate [--close PIXELS] TEXT FONT...", count >= 3, [=] {
    const Prose prose = read_prose(arguments[1]);
    for (int i = 2; i < count; ++i) {
      const Measured measured = measure(print(arguments[i], prose, closeness));
      std::printf("%s: %d words, %.1f %% right; %d sure ones, %.2f %% right\n", arguments[i], measured.words.all,
                  measured.words.percent(), measured.sure_words.all, measured.sure_words.percent());
      print_misreadings("table classifier", measured.table_classifier);
      print_misreadings("cell classifier", measured.cell_classifier);
      print_misreadings("engine", measured.engine);
      print_words("sure but wrong", measured.wrong_sure_words);
      print_words("wrong", measured.wrong_words);
    }
  });
}

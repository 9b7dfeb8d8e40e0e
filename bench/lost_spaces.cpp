// Prints pages in several styles and tells which spaces between their words were lost, and where words were parted:
// bench_lost_spaces TEXT [FONT...]
#include <algorithm>
#include <array>
#include <cstdio>
#include <map>
#include <string>
#include <vector>

#include "bench/read_page.h"
#include "bench/text_and_fonts.h"
#include "engine/face/engine_context.h"
#include "engine/recog/spacing/path_cells.h"
#include "engine/recog/spacing/space_edits.h"
#include "host/page/page.h"
#include "host/text/characters.h"
#include "host/text/utf8.h"
#include "tools/models/language/figures.h"
#include "tools/models/language/prose.h"
#include "tools/models/printing/printed_page.h"
#include "tools/run_tool.h"

namespace {

using namespace tevk;

constexpr const char* kFonts[] = {
    "truetype/liberation/LiberationSerif-Regular.ttf",
    "truetype/liberation/LiberationSerif-Italic.ttf",
    "truetype/liberation/LiberationSans-Regular.ttf",
    "truetype/liberation/LiberationSans-Bold.ttf",
    "truetype/liberation/LiberationSansNarrow-Regular.ttf",
    "truetype/dejavu/DejaVuSansCondensed.ttf",
    "truetype/dejavu/DejaVuSerif-Italic.ttf",
    "truetype/dejavu/DejaVuSerifCondensed-Bold.ttf",
    "truetype/freefont/FreeSansOblique.ttf",
    "truetype/freefont/FreeSerifBoldItalic.ttf",
    "truetype/lato/Lato-Medium.ttf",
    "truetype/lato/Lato-BlackItalic.ttf",
    "truetype/open-sans/OpenSans-Semibold.ttf",
    "truetype/paratype/PTF56F.ttf",
};

/// Lengths are in ems.
struct Style {
  const char* name;
  int least_em;
  int largest_em;
  bool capitals = false;
  // A share of the em. printing_in multiplies it by the em and turns the sign: 0.06 at an em of 50
  // becomes a tightness of -3.
  double tracking = 0;  // how much further apart letters stand than designed
  double space = 1;     // against the designed one
  // printing_in shifts this by up to 0.07 either way, so even the lowest level here, 0.12, stays
  // above zero.
  double ink_level = 0.33;
};
constexpr std::array kStyles = {
    Style{"text", 38, 56},
    Style{"small text", 20, 28},
    Style{"close words", 30, 56, false, 0, 0.7},
    Style{"wide text", 30, 56, false, 0.06},
    Style{"tight text", 30, 56, false, -0.02},
    Style{"capitals", 30, 56, true},
    Style{"wide capitals", 30, 56, true, 0.1},
    Style{"thin print", 30, 44, false, 0, 1, 0.6},
    Style{"fat print", 30, 44, false, 0, 1, 0.12},
};

// Replaces one code unit by one, so the text keeps its length and its spaces stay where they were.
void make_capital(std::u16string& text) {
  for (char16_t& code : text) code = ChrUConv2Upper(code);
}

PagePrinting printing_in(const Style& style, const std::string& font, Random& random) {
  // The em is drawn first, then the blur, then the ink level. Changing this order, or adding a
  // draw, changes what everything after it gets from the same Random.
  const int em = random.between(style.least_em, style.largest_em);
  return {.font = font,
          .em = em,
          .tightness = -style.tracking * em,
          .kerned = true,
          .space = style.space,
          .blur = random.between(50, 86) / 100.0,
          .ink_level = style.ink_level + random.between(-7, 7) / 100.0};
}

PrintedPage print_text(const Style& style, const std::string& font, std::span<const std::u16string> prose,
                       Random& random) {
  constexpr std::size_t kLength = 3000;
  std::size_t paragraphs = 0;
  // Takes whole paragraphs until they reach kLength or run out. With paragraphs of 1400 code
  // units, the sum is 2800 after two, so a third is taken and the text has 4200.
  for (std::size_t length = 0; paragraphs < prose.size() && length < kLength; ++paragraphs)
    length += prose[paragraphs].size();
  Prose text = with_figures(prose.first(paragraphs), random);
  // Comes after with_figures, so that whatever that puts into the text is in capitals too.
  if (style.capitals) std::ranges::for_each(text, make_capital);
  return print_page(text, printing_in(style, font, random), random);
}

/// Adds what is printed on another page below that of this one, as long as there is room.
void add_below(const PrintedPage& other, PrintedPage& page) {
  constexpr int kGap = 20;
  if (other.letters.empty()) return;
  I2BOX ink, above;
  for (const PlacedLetter& letter : other.letters) ink |= letter.box;
  for (const PlacedLetter& letter : page.letters) above |= letter.box;
  // The first part decides the size of the page, so the parts that follow should be as wide.
  if (page.letters.empty()) page.image = CImage(other.image.x_size(), other.image.y_size(), 1);
  // Puts the top of the ink 2 * kGap below the lowest letter so far. If that ends at 500 and the
  // new ink starts at 150, the shift is 390 and the ink lands at 540. On an empty page it lands at
  // 40.
  const int shift = (page.letters.empty() ? 0 : above.bottom) + 2 * kGap - ink.top;
  // A part that doesn't fit is dropped whole, image and letters alike, so that the letters still
  // tell exactly what is printed. A lower part may still find room later.
  if (ink.bottom + shift + kGap > page.image.y_size()) return;
  // Copies kGap rows more on either side of the ink, so the other image needs that much margin
  // above and below it. A pixel takes one bit, so the width has to be a multiple of 8 for whole
  // rows to be copied.
  for (int row = ink.top - kGap; row < ink.bottom + kGap; ++row)
    std::copy_n(other.image.row(row), other.image.x_size() / 8, page.image.row(row + shift));
  // Word numbers go on from the last letter: after word 11, word 0 of the other page becomes 12.
  // Without this, words of two parts could share a number, and the space between them would not
  // count as one.
  const int words = page.letters.empty() ? 0 : page.letters.back().word + 1;
  for (PlacedLetter letter : other.letters) {
    letter.box.top += shift;
    letter.box.bottom += shift;
    letter.word += words;
    page.letters.push_back(std::move(letter));
  }
}

/// A few words a line, as headings, labels and addresses have them, in two fonts and several styles.
PrintedPage print_labels(std::span<const std::string> fonts, std::span<const std::u16string> prose, Random& random) {
  constexpr int kParts = 6;
  // The last part takes paragraphs 35 to 41, so the prose handed in must have at least 42.
  constexpr std::size_t kLabels = 7;
  const int last = static_cast<int>(fonts.size()) - 1;
  // Both draws may give the same font. The parts of the page use the two in turn.
  const std::array two_fonts{random.between(0, last), random.between(0, last)};
  PrintedPage page;
  for (int part = 0; part < kParts; ++part) {
    const Style& style = random.one_of(kStyles);
    Prose labels;
    for (const std::u16string& paragraph : prose.subspan(part * kLabels, kLabels)) {
      // Cuts at the first space at or after the drawn position, so no word is broken: 12 makes
      // "The old house" of "The old house stood". Where no space follows, the whole paragraph
      // stays.
      labels.push_back(paragraph.substr(0, paragraph.find(u' ', random.between(5, 30))));
      if (style.capitals) make_capital(labels.back());
    }
    const std::string& font = fonts[two_fonts[part % 2]];
    add_below(print_page(labels, printing_in(style, font, random), random), page);
  }
  return page;
}

/// What stands between two letters that were read beside each other.
struct Place {
  // Both point into the letters of the printed page, which must outlive the place and not grow
  // meanwhile.
  const PlacedLetter* left;
  const PlacedLetter* right;
  bool is_parted;
  BreakKind kind;  // of the engine's space
};

/// The letter of a page whose middle a box holds: the first or last one.
const PlacedLetter* letter_in(const PrintedPage& page, const I2BOX& box, bool last) {
  const PlacedLetter* found = nullptr;
  for (const PlacedLetter& letter : page.letters) {
    if (!box.contains(letter.box.centre())) continue;
    // Keeps the first match unless `last` is set, when each later match replaces it. Null is left
    // if the box holds no letter's middle.
    if (!found || last) found = &letter;
  }
  return found;
}

std::vector<Place> read(const PrintedPage& printed) {
  PageRead page(printed.image);
  std::vector<Place> places;
  for (const POLY_REGN* region : page.context().text_regions) {
    const std::vector<PathCell> cells = path_cells(*region);
    for (std::size_t i = 1; i < cells.size(); ++i) {
      // Neighbours across the end of a line have no space between them to judge.
      if (ends_line(cells[i - 1])) continue;
      const CHAR_GROUP* space = SPACE_EDITS::space_behind(cells[i - 1].result);
      // Without a space group there is no choice, and the two letters count as not parted.
      const CHOICE* choice = space ? space->starting_results.front()->choices.front() : nullptr;
      // If both cells belong to one word, the entry before that of the right cell tells how the
      // space was finally read, and this replaces the starting choice. Between two words the
      // starting choice stands.
      if (space && cells[i - 1].word_index == cells[i].word_index)
        choice = region->word_positions[cells[i].word_index].choice->entries[cells[i].entry - 1].choice;
      const bool is_parted = choice && choice->codes[0] == kSpaceChoice;
      // A cell may cover several printed letters, so this takes the last one of the left cell and
      // the first of the right one: those next to the gap.
      const PlacedLetter* left = letter_in(printed, cells[i - 1].result.box, true);
      const PlacedLetter* right = letter_in(printed, cells[i].result.box, false);
      // The pointers compare by position in the printed letters. This drops pairs where a cell
      // matches nothing, where both match the same letter, or where the reading goes against the
      // order of print.
      if (left && right && left < right)
        places.push_back({left, right, is_parted, space ? space->space_kind : BreakKind::none});
    }
  }
  return places;
}

struct Mistakes {
  int count = 0;
  std::vector<std::string> examples;
};
struct Measured {
  // Counts the printed spaces at places that were matched, not all on the page, so `lost` is to be
  // held against this.
  int spaces = 0;
  int lost = 0;
  int added = 0;
  std::map<std::string, Mistakes> by_letters;
};

/// The two words or the parts of one, with the gap in pixels.
std::string text_around(const PrintedPage& page, const Place& place) {
  std::u16string text;
  for (const PlacedLetter& letter : page.letters) {
    if (letter.word < place.left->word || letter.word > place.right->word) continue;
    // The bar marks the judged gap: a word "the" that was parted behind its first letter gives
    // "t|he". The number added at the end is below zero where the boxes overlap.
    if (&letter == place.right) text += u'|';
    text += letter.text;
  }
  return utf8_from_utf16(text) + " " + std::to_string(place.right->box.left - place.left->box.right);
}

void measure(const PrintedPage& page, Measured& measured) {
  for (const Place& place : read(page)) {
    const bool is_space = place.left->word != place.right->word;
    measured.spaces += is_space;
    // Right if a printed space was read as one, or if neither is there. What goes on from here is
    // either lost or added.
    if (is_space == place.is_parted) continue;
    ++(is_space ? measured.lost : measured.added);
    // Indexed by the value of BreakKind, so the names must keep the order of that enum.
    constexpr const char* kKinds[] = {"none", "thin", "thick", "real"};
    const std::string letters = utf8_from_utf16(place.left->text + (is_space ? u" " : u"") + place.right->text);
    // Mistakes are gathered by sort, letters and kind of break, as in "lost e t thin" or "added rn
    // thick".
    Mistakes& mistakes =
        measured.by_letters[(is_space ? "lost " : "added ") + letters + " " + kKinds[static_cast<int>(place.kind)]];
    ++mistakes.count;
    mistakes.examples.push_back(text_around(page, place));
  }
}

void print(const Measured& measured, const std::string& name) {
  std::printf("%6d spaces, %4d lost, %4d added  %s\n", measured.spaces, measured.lost, measured.added, name.c_str());
}

void print_commonest(const Measured& measured) {
  constexpr std::size_t kMost = 12, kExamples = 4;
  std::vector<std::pair<int, std::string>> sorted;
  // Counts are negated so that an ascending sort puts the commonest first, with equal counts in
  // the order of their letters. Printing turns the sign back.
  for (const auto& [letters, mistakes] : measured.by_letters) sorted.emplace_back(-mistakes.count, letters);
  std::ranges::sort(sorted);
  for (std::size_t i = 0; i < std::min(kMost, sorted.size()); ++i) {
    const std::string& letters = sorted[i].second;
    const std::vector<std::string>& examples = measured.by_letters.at(letters).examples;
    std::printf("%10d %s:", -sorted[i].first, letters.c_str());
    for (std::size_t k = 0; k < std::min(kExamples, examples.size()); ++k) std::printf("  %s", examples[k].c_str());
    std::puts("");
  }
}

}  // namespace

int main(int count, char** arguments) {
  // Writes out each line as it ends, even into a pipe or file, so that results show while later
  // styles are still being measured.
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  return run_tool("bench_lost_spaces TEXT [FONT...]", count >= 2, [=] {
    const auto [prose, fonts] = TextAndFonts(count, arguments, kFonts);
    const auto part = [&](std::size_t i) {
      // Makes one part more than there are fonts: with 14 fonts and 3000 paragraphs, each has 200
      // and part(2) starts at 400. As print_labels needs 42 paragraphs a part, 14 fonts call for
      // at least 630.
      return std::span(prose).subspan(prose.size() * i / (fonts.size() + 1), prose.size() / (fonts.size() + 1));
    };
    const auto measure_pages = [&](const std::string& name, const auto& print_one) {
      Measured all;
      for (std::size_t i = 0; i < fonts.size(); ++i) {
        // Starts anew from the index, so the draws for one page don't depend on how many the pages
        // before it made.
        Random random(i);
        measure(print_one(i, random), all);
      }
      print(all, name);
      print_commonest(all);
    };
    // Labels pick their own fonts from the whole list; here `i` only chooses the prose and the
    // start of the random numbers.
    measure_pages("labels", [&](std::size_t i, Random& random) { return print_labels(fonts, part(i), random); });
    for (const Style& style : kStyles)
      measure_pages(style.name,
                    [&](std::size_t i, Random& random) { return print_text(style, fonts[i], part(i), random); });
  });
}

/*
 * Reads lines of doubtful words from the grey scan with a small network, without the ink.
 * Neighbouring words of one line are joined into a stretch, whose rows come from the letter groups
 * the engine found there. Each stretch is cut from the grey as a strip and read on a free
 * processor; the calling thread then adds the results in order. Coordinates go from ink to scan
 * for the strip and back for the letters. has_soft_print() has to hold first, as the colours and
 * the engine context are used without a check.
 */
#include "engine/face/read/soft_look.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/face/engine_context.h"
#include "engine/model/codes/page_languages.h"
#include "engine/run/run_state.h"
#include "engine/soft/strip_reading.h"
#include "host/base/settings.h"
#include "host/base/statistics.h"
#include "host/base/task.h"
#include "host/image/ink/binarise.h"
#include "host/text/code_pages.h"
#include "host/text/dictionary.h"
#include "host/text/languages.h"

namespace tevk {
namespace {

struct TextRows {
  int mean = 0;
  int base = 0;

  int x_height() const { return base - mean; }
};

/// Of the groups that lie there.
std::optional<TextRows> rows_at(const I2BOX& box, const PPARSE_CONTEXT& context) {
  std::vector<int> means, bases;
  for (const POLY_REGN* region : context.text_regions) {
    if (!region->box.overlaps(box)) continue;
    for (const CHAR_GROUP* group : region->groups) {
      const LineRows& rows = group->rows;
      // Groups without usable rows would spoil the height of x, by which widths are limited and
      // margins set.
      if (rows.base == kUnsetRow || rows.mean >= rows.base || !group->box.overlaps(box)) continue;
      means.push_back(rows.mean);
      bases.push_back(rows.base);
    }
  }
  if (means.empty()) return {};
  // Each mean lies above its base, so values of equal rank do too, and the height stays positive:
  // means 10, 30, 12 and bases 20, 40, 25 rank as 10 and 20, 12 and 25, 30 and 40.
  return TextRows{ranked_value(std::move(means)), ranked_value(std::move(bases))};
}

/// A stretch of a text line, in pixels of the ink.
struct Stretch {
  I2BOX box;
  TextRows rows;
};

/// Those of words that count as one line. Longer ones than text has are left out, as they would take long.
std::vector<Stretch> stretches_of(std::span<const ReadWord> words, const PPARSE_CONTEXT& context) {
  constexpr int kLongest = 400;  // times the height of x
  std::vector<Stretch> stretches;
  for (std::size_t first = 0, end = 0; first < words.size(); first = end) {
    I2BOX box = words[first].box;
    for (end = first + 1; end < words.size() && words[end].line == words[first].line; ++end) box |= words[end].box;
    const std::optional<TextRows> rows = rows_at(box, context);
    // With a height of x of 20 pixels, up to 8000 pixels of width are read. Words without rows get
    // no reading at all.
    if (rows && box.width() <= kLongest * rows->x_height()) stretches.push_back({box, *rows});
  }
  return stretches;
}

/// What is read in a strip of the scan, as letters of the ink.
class SoftLine {
 public:
  SoftLine(const CImage& grey, double factor, const Stretch& stretch, const StripNetwork& network)
      : factor_(factor),
        rows_(stretch.rows),
        strip_(grey, place_of(stretch.box)),
        words_(read_strip(strip_, network)) {}

  void add_to(CLetterCont& letters) const {
    letters.AddLineEnd();
    bool is_first = true;
    for (const StripWord& word : words_) {
      if (!is_first) letters.AddSpace(column(word.letters.front().column - kHalfLetter), 1, false);
      is_first = false;
      add(word, letters);
    }
  }

 private:
  static constexpr double kHalfLetter = 2.5;  // columns

  // In pixels of the scan, with an eighth of the height of x to spare on both sides. At factor 2
  // and height 24, a box from 100 to 500 becomes 48.5 to 251.5.
  StripPlace place_of(const I2BOX& box) const {
    const double margin = rows_.x_height() / 8.0;
    return {(box.left - margin) / factor_, (box.right + margin) / factor_, rows_.mean / factor_, rows_.base / factor_};
  }
  /// In pixels of the ink.
  int column(double of_strip) const { return std::max(0, static_cast<int>(strip_.place(of_strip) * factor_)); }

  // The network tells one column for each letter, so edges are put halfway between neighbours, and
  // half a letter out at the ends of the word. Columns 10, 16 and 20 give 7.5 to 13, 13 to 18 and
  // 18 to 22.5.
  void add(const StripWord& word, CLetterCont& letters) const {
    const std::span<const StripLetter> read = word.letters;
    for (std::size_t i = 0; i < read.size(); ++i) {
      const double left = i > 0 ? (read[i - 1].column + read[i].column) / 2 : read[i].column - kHalfLetter;
      const double right =
          i + 1 < read.size() ? (read[i].column + read[i + 1].column) / 2 : read[i].column + kHalfLetter;
      LETTER letter;
      letter.code = read[i].code;
      // All letters of a line share top and bottom, whatever their shape: mean 60 and base 90 give
      // 50 to 90.
      letter.set_box({column(left), std::max(rows_.mean - rows_.x_height() / 3, 0), column(right), rows_.base});
      // Less is surer here: a chance of 1 gives 0, one of 0.75 gives 24.
      letter.set_confidence(static_cast<int>(99 * (1 - read[i].chance)));
      letter.set_in_dictionary(word.is_known);
      if (i + 1 == read.size()) letter.ends = LetterEnd::Word;
      letters.AddLetter(letter);
    }
  }

  // The order of these members matters: the strip is placed by factor and rows, and the words are
  // read from the strip.
  double factor_;  // pixels of the ink to one of the scan
  TextRows rows_;
  LineStrip strip_;
  std::vector<StripWord> words_;
};

/// Whether much of a text is known words that aren't short by chance.
bool makes_sense(const CLetterCont& letters) {
  constexpr int kShort = 3;  // letters
  constexpr int kLeastPart = 10;
  int all = 0, known = 0;
  for (const ReadWord& word : words_of(letters.GetText())) {
    const int length = word.end - word.first;
    all += length;
    // The first letter speaks for the word, as add() marks all its letters alike.
    if (length > kShort && letters.GetText()[word.first].in_dictionary()) known += length;
  }
  // Whole numbers: of 95 letters, 9 have to be in known words. Fewer than 10 letters always pass.
  return known >= all / kLeastPart;
}

/// The dictionaries of the page's languages until the end of the scope.
class Dictionaries {
 public:
  Dictionaries() {
    const std::vector<int> languages(enabled_languages().begin(), enabled_languages().end());
    dict_mgr().set_langs(languages, run_is_cancelled);
  }
  ~Dictionaries() { dict_mgr().clear(); }
  // A copy would clear the shared dictionaries at its end while the other is still in use.
  Dictionaries(const Dictionaries&) = delete;
  Dictionaries& operator=(const Dictionaries&) = delete;
};

}  // namespace

// One character outside Windows-1252 in any enabled language, such as ł, rules the page out, and
// so does a language without information.
bool has_soft_print(const CPage& page) {
  const auto is_western = [](uint32_t language) {
    const LanguageInfo* info = ChrGetLanguageInfo(static_cast<int>(language));
    return info && std::ranges::all_of(info->characters, [](char16_t character) {
             return ChrConvUnicode2CP(character, CodePage::kWindows1252).has_value();
           });
  };
  return std::ranges::all_of(enabled_languages(), is_western) && page.GetColours() && page.GetEngineContext();
}

CLetterCont read_soft_words(CPage& page, std::span<const ReadWord> words) {
  constexpr int kNearlyDone = 99;  // percent
  constexpr int kAtOnce = 40;      // lines; when the first ones make no sense, the others are left alone
  CLetterCont letters;
  const StripNetwork network = load_strip_network(data_file("soft.net"));
  if (network.layers.empty()) return letters;
  const Dictionaries dictionaries;
  const CImage grey = grey_for_reading(*page.GetColours());
  // Serves for rows as well as columns, so ink and grey must be scaled alike both ways.
  const double factor = static_cast<double>(page.GetImage(kOcrImage)->x_size()) / grey.x_size();
  const std::vector<Stretch> stretches = stretches_of(words, *page.GetEngineContext());
  const int count = static_cast<int>(stretches.size());
  for (int first = 0; first < count; first += kAtOnce) {
    // Each task fills a slot of its own, so no lock is needed and the lines keep their order.
    std::vector<std::optional<SoftLine>> lines(std::min(kAtOnce, count - first));
    run_on_free_processors(static_cast<int>(lines.size()),
                           [&](int i) { lines[i].emplace(grey, factor, stretches[first + i], network); });
    for (const std::optional<SoftLine>& line : lines) {
      report_progress(kNearlyDone);
      end_if_cancelled();
      line->add_to(letters);
    }
    // Drops the lines already read too. Of 200 lines, 160 are spared; a text of 39 lines is kept
    // unjudged.
    if (first == 0 && count >= kAtOnce && !makes_sense(letters)) return {};
  }
  return letters;
}

}  // namespace tevk

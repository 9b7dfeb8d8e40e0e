#include "engine/face/read/soft_look.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/face/engine_context.h"
#include "engine/model/codes/page_languages.h"
#include "engine/run/run_state.h"
#include "engine/soft/strip_reading.h"
#include "host/base/settings.h"
#include "host/image/ink/binarise.h"
#include "host/text/dictionary.h"
#include "host/text/languages.h"

namespace tevk {
namespace {

struct TextRows {
  int mean = 0;
  int base = 0;

  int x_height() const { return base - mean; }
};

int middle(std::vector<int>& rows) {
  const auto at = rows.begin() + std::ssize(rows) / 2;
  std::ranges::nth_element(rows, at);
  return *at;
}

/// Of the groups that lie there.
std::optional<TextRows> rows_at(const I2BOX& box, const PPARSE_CONTEXT& context) {
  std::vector<int> means, bases;
  for (const POLY_REGN* region : context.text_regions) {
    if (!region->box.overlaps(box)) continue;
    for (const CHAR_GROUP* group : region->groups) {
      const LineRows& rows = group->rows;
      if (rows.base == kUnsetRow || rows.mean >= rows.base || !group->box.overlaps(box)) continue;
      means.push_back(rows.mean);
      bases.push_back(rows.base);
    }
  }
  if (means.empty()) return {};
  return TextRows{middle(means), middle(bases)};
}

/// A strip of the scan, read into letters of the ink.
class SoftLine {
 public:
  SoftLine(const CImage& grey, double factor, const I2BOX& box, const TextRows& rows)
      : factor_(factor), rows_(rows), strip_(grey, place_of(box)) {}

  void read(const StripNetwork& network, CLetterCont& letters) const {
    bool is_first = true;
    for (const StripWord& word : read_strip(strip_, network)) {
      if (!is_first) letters.AddSpace(column(word.letters.front().column - kHalfLetter), 1, false);
      is_first = false;
      add(word, letters);
    }
  }

 private:
  static constexpr double kHalfLetter = 2.5;  // columns

  StripPlace place_of(const I2BOX& box) const {
    const double margin = rows_.x_height() / 8.0;
    return {(box.left - margin) / factor_, (box.right + margin) / factor_, rows_.mean / factor_, rows_.base / factor_};
  }
  /// In pixels of the ink.
  int column(double of_strip) const { return std::max(0, static_cast<int>(strip_.place(of_strip) * factor_)); }

  void add(const StripWord& word, CLetterCont& letters) const {
    const std::span<const StripLetter> read = word.letters;
    for (std::size_t i = 0; i < read.size(); ++i) {
      const double left = i > 0 ? (read[i - 1].column + read[i].column) / 2 : read[i].column - kHalfLetter;
      const double right =
          i + 1 < read.size() ? (read[i].column + read[i + 1].column) / 2 : read[i].column + kHalfLetter;
      LETTER letter;
      letter.code = read[i].code;
      letter.set_box({column(left), std::max(rows_.mean - rows_.x_height() / 3, 0), column(right), rows_.base});
      letter.set_confidence(static_cast<int>(99 * (1 - read[i].chance)));
      letter.set_in_dictionary(word.is_known);
      if (i + 1 == read.size()) letter.ends = LetterEnd::Word;
      letters.AddLetter(letter);
    }
  }

  double factor_;  // pixels of the ink to one of the scan
  TextRows rows_;
  LineStrip strip_;
};

/// Whether much of a text is known words that aren't short by chance.
bool makes_sense(const CLetterCont& letters) {
  constexpr int kShort = 3;  // letters
  constexpr int kLeastPart = 10;
  int all = 0, known = 0;
  for (const ReadWord& word : words_of(letters.GetText())) {
    const int length = word.end - word.first;
    all += length;
    if (length > kShort && letters.GetText()[word.first].in_dictionary()) known += length;
  }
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
  Dictionaries(const Dictionaries&) = delete;
  Dictionaries& operator=(const Dictionaries&) = delete;
};

}  // namespace

bool has_soft_print(const CPage& page) {
  const auto is_western = [](uint32_t language) {
    const LanguageInfo* info = ChrGetLanguageInfo(static_cast<int>(language));
    return info && info->code_page == CodePage::kWindows1252;
  };
  return std::ranges::all_of(enabled_languages(), is_western) && page.GetColours() && page.GetEngineContext();
}

CLetterCont read_soft_words(CPage& page, std::span<const ReadWord> words) {
  constexpr int kNearlyDone = 99;  // percent
  constexpr int kTrial = 40;       // lines, after which patterns and dirt are left alone
  constexpr int kLongest = 400;    // times the height of x: longer ones aren't text, and would take long
  CLetterCont letters;
  const StripNetwork network = load_strip_network(data_file("soft.net"));
  if (network.layers.empty()) return letters;
  const Dictionaries dictionaries;
  const CImage grey = grey_for_reading(*page.GetColours());
  const double factor = static_cast<double>(page.GetImage(kOcrImage)->x_size()) / grey.x_size();
  int read = 0;
  for (int first = 0, end = 0; first < std::ssize(words); first = end) {
    report_progress(kNearlyDone);
    end_if_cancelled();
    I2BOX box = words[first].box;
    for (end = first + 1; end < std::ssize(words) && words[end].line == words[first].line; ++end) box |= words[end].box;
    const std::optional<TextRows> rows = rows_at(box, *page.GetEngineContext());
    if (!rows || box.width() > kLongest * rows->x_height()) continue;
    letters.AddLineEnd();
    SoftLine(grey, factor, box, *rows).read(network, letters);
    if (++read == kTrial && !makes_sense(letters)) return {};
  }
  return letters;
}

}  // namespace tevk

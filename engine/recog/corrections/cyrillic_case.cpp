#include "engine/recog/corrections/cyrillic_case.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/words/word.h"
#include "engine/slots/position_fixes.h"
#include "host/base/statistics.h"
#include "host/text/characters.h"
#include "host/text/code_set.h"
#include "host/text/dictionary.h"

namespace tevk {
namespace {

using Letters = std::span<const WORD_ENTRY>;

bool is_letter(const WORD_ENTRY& entry) {
  const char16_t code = code_of(entry);
  return entry.result && entry.choice && entry.choice->code_count == 1 && code >= kFirstNonLatin && ChrUIsAlpha(code);
}
bool is_small(const WORD_ENTRY& entry) { return is_letter(entry) && ChrUIsLower(code_of(entry)); }

/// How far it reaches up from the base line.
int height_of(const WORD_ENTRY& entry) { return entry.result->first_group->rows.base - entry.result->box.top; }

/// From which height on the Cyrillic letters of a line are capitals. So few small ones reach up that the rows of a line
/// may be those of its capitals; but "а" and "е" look unlike theirs, and "р" and "у" reach down.
class CapitalHeights {
 public:
  explicit CapitalHeights(const ISLIST<POLY_REGN>& regions) {
    for (const POLY_REGN* region : regions) {
      for (const WORD_POSITION& position : region->word_positions) {
        Line& line = lines_[position.word->start->text_line];
        for (const WORD_ENTRY& entry : position.choice->entries)
          if (is_letter(entry)) add(line, entry);
      }
    }
    for (auto& [start, line] : lines_) {
      if (!line.small.empty()) small_.push_back(ranked_value(line.small));
      if (!line.capital.empty()) capital_.push_back(ranked_value(line.capital));
    }
    for (auto& [start, line] : lines_) line.least = least_capital(line);
  }

  void fix_case(const WORD_POSITION& position) const {
    const std::optional<double> least = lines_.at(position.word->start->text_line).least;
    if (!least) return;
    for (const WORD_ENTRY& entry : position.choice->entries) {
      const char16_t code = code_of(entry);
      if (!is_letter(entry)) continue;
      if (kHanging.has(code)) set_case(entry, !hangs(entry));
      if (kWithBreve.has(code)) set_case(entry, height_of(entry) > kRatio * kRatio * *least);
      if (looks_like_its_other_case(code) || has_feet(entry)) set_case(entry, height_of(entry) > *least);
    }
  }

 private:
  struct Line {
    std::vector<int> small, capital, either;  // heights of its letters
    std::optional<double> least;
  };

  static constexpr double kRatio = 7.0 / 6;  // half the way from small letters to capitals
  static constexpr CodeSet kHanging{u"рРуУ"}, kWithBreve{u"йЙ"};

  /// Only the italic "д" stands on the base line, and reaches up.
  static bool has_feet(const WORD_ENTRY& entry) { return ChrUConv2Lower(code_of(entry)) == u'д' && hangs(entry); }
  static bool hangs(const WORD_ENTRY& entry) {
    return 6 * (entry.result->box.bottom - entry.result->first_group->rows.base) > height_of(entry);
  }
  static void set_case(const WORD_ENTRY& entry, bool is_capital) {
    const char16_t code = code_of(entry);
    choice_set_code(*entry.choice, is_capital ? ChrUConv2Upper(code) : ChrUConv2Lower(code));
  }
  static void add(Line& line, const WORD_ENTRY& entry) {
    const char16_t code = code_of(entry);
    if (looks_like_its_other_case(code) || has_feet(entry)) line.either.push_back(height_of(entry));
    if (code == u'а' || code == u'е' || (kHanging.has(code) && hangs(entry))) line.small.push_back(height_of(entry));
    if (code == u'А' || code == u'Е' || (kHanging.has(code) && !hangs(entry))) line.capital.push_back(height_of(entry));
  }
  static int count_near(const std::vector<int>& heights, int height) {
    return static_cast<int>(
        std::ranges::count_if(heights, [=](int other) { return 12 * std::abs(other - height) <= height; }));
  }

  /// Where nothing else tells, letters of one height are what most others of this height on the page are.
  std::optional<double> least_capital(const Line& line) const {
    if (!line.small.empty()) return kRatio * ranked_value(line.small);
    if (!line.capital.empty()) return ranked_value(line.capital) / kRatio;
    if (line.either.empty()) return {};
    const auto [low, high] = std::ranges::minmax(line.either);
    if (high > kRatio * low) return high / kRatio;
    const int small = count_near(small_, high), capital = count_near(capital_, high);
    if (small == capital) return {};
    return small > capital ? high : high / kRatio;
  }

  std::map<const TEXT_LINE*, Line> lines_;
  std::vector<int> small_, capital_;  // of lines that tell them
};

/// The word "о" is wider than a figure.
void write_ring_as_letter(const WORD_POSITION& position, const WORD_POSITION& next) {
  constexpr double kWidthOfFigure = 0.8;  // of its height
  const Letters word = position.choice->entries;
  if (word.size() != 1 || code_of(word[0]) != u'0' || !is_letter(next.choice->entries.front())) return;
  const bool is_beside = next.word->start->text_line == position.word->start->text_line;
  if (is_beside && word[0].result->box.width() > kWidthOfFigure * height_of(word[0]))
    choice_set_code(*word[0].choice, u'о');
}

/// Behind a small letter there is no capital.
void lower_inner_capitals(Letters word) {
  for (std::size_t i = 1; i < word.size(); ++i) {
    const char16_t code = code_of(word[i]);
    if (is_small(word[i - 1]) && is_letter(word[i])) choice_set_code(*word[i].choice, ChrUConv2Lower(code));
  }
}

bool is_in_dictionary(Letters word) {
  PFSM machine = dict_mgr().get_dict_machine();
  for (const WORD_ENTRY& entry : word) {
    if (machine.is_set()) machine = machine.advance(ChrUConv2Lower(code_of(entry)));
  }
  return machine.is_set() && machine.at_end();
}

/// Figures are the letters that they look like where these make a word, or where a single one stands among letters.
void write_figures_as_letters(Letters word) {
  constexpr std::u16string_view kFigures = u"0361", kLetters = u"озбі";
  std::vector<std::pair<CHOICE*, char16_t>> figures;  // as they were read
  bool is_beside_letter = false;
  for (std::size_t i = 0; i < word.size(); ++i) {
    if (!ChrUIsDigit(code_of(word[i]))) continue;
    figures.emplace_back(word[i].choice, code_of(word[i]));
    is_beside_letter = i + 1 < word.size() ? is_letter(word[i + 1]) : i > 0 && is_small(word[i - 1]);
  }
  const auto has_letter = [=](const auto& figure) { return kFigures.find(figure.second) != kFigures.npos; };
  if (figures.empty() || std::ranges::none_of(word, is_letter) || !std::ranges::all_of(figures, has_letter)) return;
  // Codes have fewer letters, and "Б" looks like no figure.
  const auto small = std::ranges::count_if(word, is_small), letters = std::ranges::count_if(word, is_letter);
  const char16_t first = figures.front().second;
  const bool is_among_letters =
      figures.size() == 1 && is_beside_letter && first != u'1' && (small > 1 || (letters > 3 && first != u'6'));
  for (const auto& [choice, figure] : figures) choice_set_code(*choice, kLetters[kFigures.find(figure)]);
  if (is_among_letters || is_in_dictionary(word)) return;
  for (const auto& [choice, figure] : figures) choice_set_code(*choice, figure);
}

}  // namespace

void correct_cyrillic_case(const ISLIST<POLY_REGN>& regions) {
  for (const POLY_REGN* region : regions) {
    const auto& positions = region->word_positions;
    for (std::size_t i = 1; i < positions.size(); ++i) write_ring_as_letter(positions[i - 1], positions[i]);
    for (const WORD_POSITION& position : positions) write_figures_as_letters(position.choice->entries);
  }
  const CapitalHeights heights(regions);
  for (const POLY_REGN* region : regions) {
    for (const WORD_POSITION& position : region->word_positions) {
      heights.fix_case(position);
      lower_inner_capitals(position.choice->entries);
    }
  }
}

}  // namespace tevk

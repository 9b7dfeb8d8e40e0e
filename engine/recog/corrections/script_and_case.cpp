#include "engine/recog/corrections/script_and_case.h"

#include <algorithm>
#include <map>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/words/word.h"
#include "engine/slots/position_fixes.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kEnglish = 0;

using Letters = std::span<const WORD_ENTRY>;

char16_t code_of(const WORD_ENTRY& entry) { return entry.choice ? entry.choice->codes[0] : kEmptyCode; }
bool is_letter(const WORD_ENTRY& entry) {
  return entry.result && entry.choice && entry.choice->code_count == 1 && ChrUIsAlpha(entry.choice->codes[0]);
}
bool is_small_cyrillic(const WORD_ENTRY& entry) {
  return is_letter(entry) && code_of(entry) >= kFirstNonLatin && ChrUIsLower(code_of(entry));
}

/// How far it reaches up from the base line.
int height_of(const WORD_ENTRY& entry) { return entry.result->first_group->rows.base - entry.result->box.top; }

/// The language whose script has all of the letters; none when both have.
std::optional<int> script_of(Letters letters) {
  const auto has_only = [letters](int language, bool is_latin) {
    return std::ranges::any_of(letters, [=](const WORD_ENTRY& entry) {
      return is_letter(entry) && (ChrPageModify2Language(code_of(entry), language) < kFirstNonLatin) == is_latin;
    });
  };
  if (has_only(kEnglish, false)) return special_language_code();
  if (has_only(special_language_code(), true)) return kEnglish;
  return {};
}

/// Small Latin letters that are left among Cyrillic ones are what these look like in italics.
char16_t in_script(char16_t letter, int language) {
  constexpr std::u16string_view kLatin = u"numrkbg", kCyrillic = u"питгкьд";
  const std::size_t i = kLatin.find(letter);
  const bool is_italic = i != kLatin.npos && language != kEnglish && (language_group_flags() & kCyrillicLanguages);
  return is_italic ? kCyrillic[i] : ChrPageModify2Language(letter, language);
}

/// Parts are what signs and figures divide, as in "IP-адрес". Neighbours may have left letters of another reading.
void write_parts_in_one_script(Letters word) {
  const int script_of_word = script_of(word).value_or(special_language_code());
  for (auto first = word.begin(); first != word.end();) {
    const auto end = std::find_if_not(first, word.end(), is_letter);
    const int script = script_of({first, end}).value_or(script_of_word);
    for (; first != end; ++first) choice_set_code(*first->choice, in_script(code_of(*first), script));
    if (first != word.end()) ++first;
  }
}

/// How high small Cyrillic letters stand in each line of a region. So few of them reach up that the rows of a line may
/// be those of its capitals; but "а" and "е" look unlike theirs.
class SmallLetterHeights {
 public:
  explicit SmallLetterHeights(const POLY_REGN& region) {
    constexpr std::u16string_view kUnlikeCapitals = u"ае";
    for (const auto& [word, reading] : region.word_positions) {
      for (const WORD_ENTRY& entry : reading->entries) {
        if (is_letter(entry) && is_one_of(*entry.choice, kUnlikeCapitals))
          heights_[word->start->text_line].push_back(height_of(entry));
      }
    }
    for (auto& [line, heights] : heights_) std::ranges::nth_element(heights, heights.begin() + std::ssize(heights) / 2);
  }

  void fix_case(const WORD_POSITION& position) const {
    const auto line = heights_.find(position.word->start->text_line);
    if (line == heights_.end()) return;
    const int small = line->second[line->second.size() / 2];
    for (const WORD_ENTRY& entry : position.choice->entries) {
      const char16_t code = code_of(entry);
      if (!is_letter(entry) || code < kFirstNonLatin || !looks_like_its_other_case(code)) continue;
      const bool is_capital = 6 * height_of(entry) > 7 * small;
      choice_set_code(*entry.choice, is_capital ? ChrUConv2Upper(code) : ChrUConv2Lower(code));
    }
  }

 private:
  std::map<const TEXT_LINE*, std::vector<int>> heights_;
};

/// A letter as high as the capital before it is one, too, if its cases look alike: "Ы" is mostly read as "ы".
void raise_letters_behind_capitals(Letters word) {
  for (std::size_t i = 1; i < word.size(); ++i) {
    if (!is_small_cyrillic(word[i]) || !is_letter(word[i - 1]) || !ChrUIsUpper(code_of(word[i - 1]))) continue;
    if (looks_like_its_other_case(code_of(word[i])) && 7 * height_of(word[i]) > 6 * height_of(word[i - 1]))
      choice_set_code(*word[i].choice, ChrUConv2Upper(code_of(word[i])));
  }
}

/// Behind a small letter there is no capital.
void lower_inner_capitals(Letters word) {
  for (std::size_t i = 1; i < word.size(); ++i) {
    const char16_t code = code_of(word[i]);
    if (is_small_cyrillic(word[i - 1]) && is_letter(word[i]) && code >= kFirstNonLatin)
      choice_set_code(*word[i].choice, ChrUConv2Lower(code));
  }
}

/// A single figure in a word is the letter that it looks like.
void write_figure_as_letter(Letters word) {
  constexpr std::u16string_view kFigures = u"036", kLetters = u"озб";
  const auto is_figure = [](const WORD_ENTRY& entry) { return ChrUIsDigit(code_of(entry)); };
  if (std::ranges::count_if(word, is_small_cyrillic) < 2 || std::ranges::count_if(word, is_figure) != 1) return;
  const auto figure = std::ranges::find_if(word, is_figure);
  const std::size_t i = kFigures.find(code_of(*figure));
  const bool is_beside = figure + 1 != word.end() ? is_small_cyrillic(figure[1]) : is_small_cyrillic(figure[-1]);
  if (i != kFigures.npos && is_beside) choice_set_code(*figure->choice, kLetters[i]);
}

}  // namespace

void correct_script_and_case(const ISLIST<POLY_REGN>& regions) {
  if (!special_language_enabled()) return;
  const bool is_cyrillic = language_group_flags() & kCyrillicLanguages;
  for (const POLY_REGN* region : regions) {
    for (const WORD_POSITION& position : region->word_positions) write_parts_in_one_script(position.choice->entries);
    const SmallLetterHeights heights(*region);
    for (const WORD_POSITION& position : region->word_positions) {
      if (is_cyrillic) {
        heights.fix_case(position);
        raise_letters_behind_capitals(position.choice->entries);
        lower_inner_capitals(position.choice->entries);
        write_figure_as_letter(position.choice->entries);
      }
      word_rebuild_text(*position.choice);
    }
  }
}

}  // namespace tevk

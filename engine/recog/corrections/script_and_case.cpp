#include "engine/recog/corrections/script_and_case.h"

#include <algorithm>
#include <optional>
#include <span>
#include <string_view>

#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/words/word.h"
#include "engine/recog/corrections/cyrillic_case.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kEnglish = 0;

using Letters = std::span<const WORD_ENTRY>;

bool is_letter(const WORD_ENTRY& entry) {
  return entry.result && entry.choice && entry.choice->code_count == 1 && ChrUIsAlpha(entry.choice->codes[0]);
}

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

}  // namespace

void correct_script_and_case(const ISLIST<POLY_REGN>& regions) {
  if (!special_language_enabled()) return;
  for (const POLY_REGN* region : regions) {
    for (const WORD_POSITION& position : region->word_positions) write_parts_in_one_script(position.choice->entries);
  }
  if (language_group_flags() & kCyrillicLanguages) correct_cyrillic_case(regions);
  for (const POLY_REGN* region : regions) {
    for (const WORD_POSITION& position : region->word_positions) word_rebuild_text(*position.choice);
  }
}

}  // namespace tevk

#include "engine/recog/corrections/latin_abbreviations.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "engine/model/codes/page_languages.h"
#include "engine/model/words/word.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kEnglish = 0;

using Letters = std::span<const WORD_ENTRY>;

/// Those that are often misread, as some of their characters look like letters or figures of the other script. "IT"
/// isn't among them: Ukrainian writes it in its own letters, too.
constexpr std::u16string_view kAbbreviations[] = {u"BIOS", u"DVD", u"HDMI", u"HTML", u"IP",  u"ISP", u"MP3",
                                                  u"MP4",  u"PDF", u"PIN",  u"SIM",  u"SQL", u"TV",  u"USB"};

bool is_plain(const WORD_ENTRY& entry) { return entry.choice->code_count == 1 && ChrUIsAlNum(code_of(entry)); }

bool looks_like(const WORD_ENTRY& entry, char16_t letter) {
  constexpr std::u16string_view kRead = u"1l0Зvν", kPrinted = u"IIO3VV";
  const std::size_t i = kRead.find(code_of(entry));
  return letter == (i != kRead.npos ? kPrinted[i] : ChrPageModify2Language(code_of(entry), kEnglish));
}

/// The abbreviation that the characters look like; empty if there is none.
std::u16string_view abbreviation_like(Letters part) {
  const auto like = std::ranges::find_if(
      kAbbreviations, [part](std::u16string_view text) { return std::ranges::equal(part, text, looks_like); });
  return like != std::end(kAbbreviations) ? *like : u"";
}

/// Parts are what signs divide.
void write_abbreviations(Letters word) {
  for (auto first = word.begin(); first != word.end();) {
    const auto end = std::find_if_not(first, word.end(), is_plain);
    const std::u16string_view text = abbreviation_like({first, end});
    const bool is_before_hyphen = end != word.end() && code_of(*end) == u'-';
    // "1Р" alone is a price.
    if (!text.empty() && (is_before_hyphen || !ChrUIsDigit(code_of(*first)))) {
      for (std::size_t i = 0; i < text.size(); ++i) choice_set_code(*first[i].choice, text[i]);
    }
    first = end != word.end() ? end + 1 : end;
  }
}

/// Another reading whose part before a hyphen is an abbreviation, and which is the same behind it.
const WORD_CHOICE* find_abbreviated(const WORD_POSITION& position) {
  const auto rest_of = [](const WORD_CHOICE& reading) {
    const auto hyphen = std::ranges::find(reading.entries, u'-', code_of);
    return Letters(hyphen, reading.entries.end());
  };
  const Letters rest = rest_of(*position.choice);
  if (rest.empty()) return nullptr;
  for (const WORD_CHOICE* reading : position.word->words) {
    const Letters others = rest_of(*reading);
    const Letters front(reading->entries.data(), reading->entries.size() - others.size());
    if (std::ranges::equal(rest, others, {}, code_of, code_of) && !abbreviation_like(front).empty()) return reading;
  }
  return nullptr;
}

}  // namespace

void correct_latin_abbreviations(const ISLIST<POLY_REGN>& regions) {
  if (!special_language_enabled()) return;
  for (const POLY_REGN* region : regions) {
    for (const WORD_POSITION& position : region->word_positions) {
      if (const WORD_CHOICE* reading = find_abbreviated(position)) word_set_entries(*position.choice, reading->entries);
      write_abbreviations(position.choice->entries);
      word_rebuild_text(*position.choice);
    }
  }
}

}  // namespace tevk

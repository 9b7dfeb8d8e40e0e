#include "engine/recog/corrections/tailless_commas.h"

#include <algorithm>
#include <ranges>
#include <string_view>
#include <vector>

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// Full stops are seldom taken for commas: a few of these say more than many full stops.
constexpr std::size_t kFewestCommas = 3;
constexpr std::size_t kMostFullStops = 3;  // for each comma

struct Mark {
  WORD_CHOICE* reading;
  WORD_ENTRY entry;
};

char16_t code_at(const WORD_CHOICE& reading, std::size_t i) {
  const CHOICE* choice = i < reading.entries.size() ? reading.entries[i].choice : nullptr;
  return choice && choice->code_count == 1 ? choice->codes[0] : kEmptyCode;
}

/// Whether one to three figures stand before the mark, and three behind it. Rates have three decimals as well.
bool may_part_thousands(const WORD_CHOICE& reading, std::size_t mark) {
  std::size_t first = mark, end = mark + 1;
  while (first > 0 && ChrUIsDigit(code_at(reading, first - 1))) --first;
  while (ChrUIsDigit(code_at(reading, end))) ++end;
  return first < mark && mark - first <= 3 && end - mark == 4 && code_at(reading, first) != u'0' &&
         code_at(reading, end) != u'%';
}

std::vector<Mark> find_marks(const ISLIST<POLY_REGN>& regions, char16_t code) {
  std::vector<Mark> marks;
  for (const POLY_REGN* region : regions) {
    for (const auto& [word, reading] : region->word_positions) {
      for (std::size_t i = 0; i < reading->entries.size(); ++i) {
        if (code_at(*reading, i) == code && may_part_thousands(*reading, i)) {
          marks.push_back({reading, reading->entries[i]});
        }
      }
    }
  }
  return marks;
}

/// Full stops behind words of several letters, no abbreviations, before small letters.
std::vector<Mark> find_stops_within_sentences(const ISLIST<POLY_REGN>& regions) {
  constexpr std::size_t kLeastLetters = 4;
  std::vector<Mark> stops;
  for (const POLY_REGN* region : regions) {
    const WORD_CHOICE* next = nullptr;
    for (const auto& [word, reading] : region->word_positions | std::views::reverse) {
      const std::u16string_view text = reading->text;
      const bool goes_on = next && !next->text.empty() && ChrUIsLower(next->text[0]);
      next = reading;
      if (!goes_on || text.size() <= kLeastLetters || code_at(*reading, reading->entries.size() - 1) != u'.') continue;
      if (std::ranges::all_of(text.substr(0, text.size() - 1), ChrUIsAlpha))
        stops.push_back({reading, reading->entries.back()});
    }
  }
  return stops;
}

std::size_t count_commas(const ISLIST<POLY_REGN>& regions) {
  std::size_t commas = 0;
  for (const POLY_REGN* region : regions) {
    for (const auto& [word, reading] : region->word_positions) commas += reading->text.ends_with(u',');
  }
  return commas;
}

/// Its reading as a comma, if there is one, changes places with it.
void read_as_comma(const Mark& mark) {
  for (CHOICE* other : mark.entry.result->choices) {
    if (choice_codes(*other) == u",") choice_set_code(*other, u'.');
  }
  choice_set_code(*mark.entry.choice, u',');
  word_rebuild_text(*mark.reading);
}

}  // namespace

void correct_thousands_marks(const ISLIST<POLY_REGN>& regions) {
  const std::size_t commas = find_marks(regions, u',').size();
  const std::vector<Mark> full_stops = find_marks(regions, u'.');
  if (commas < kFewestCommas || full_stops.size() > kMostFullStops * commas) return;
  for (const Mark& mark : full_stops) read_as_comma(mark);
}

void correct_commas_of_sentences(const ISLIST<POLY_REGN>& regions) {
  constexpr std::size_t kFewestStops = 3;
  constexpr std::size_t kMostCommas = 2;  // for each stop; more in lists of sources, with their abbreviations
  const std::vector<Mark> stops = find_stops_within_sentences(regions);
  if (stops.size() < kFewestStops || count_commas(regions) > kMostCommas * stops.size()) return;
  for (const Mark& stop : stops) read_as_comma(stop);
}

}  // namespace tevk

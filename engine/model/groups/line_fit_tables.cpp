#include "engine/model/groups/line_fit_tables.h"

#include <array>
#include <string_view>

#include "data/code_lists.h"
#include "engine/model/codes/engine_codes.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

using LineFits = std::array<uint16_t, kEngineCodeCount>;

/// An accent raises the top of a small letter to the top of capitals, a cedilla takes its bottom below the base line.
uint16_t with_accent(uint16_t lines, char accent) {
  if (accent == ' ' || lines == 0) return lines;
  if (accent == ',' || accent == '.') return lines | kBottomAtSecond;
  return (lines & kBottomEdge) | kTopAtCapitals;
}

LineFits make_line_fits() {
  LineFits fits{};
  for (const auto& [top, bottom, characters] : engine_code_list::lines)
    for (const char16_t unit : characters) fits[engine_code_of(unit)] = static_cast<uint16_t>(top | bottom);
  for (uint16_t code = 0; code < kEngineCodeCount; ++code) {
    const std::u16string_view text = engine_code_text(code);
    const auto [base, accent] = U2I(text[0]);
    if (accent != ' ') fits[code] = with_accent(fits[engine_code_of(base)], accent);
    if (text.size() > 1)
      for (const char16_t letter : text) fits[code] |= fits[letter];
  }
  return fits;
}

}  // namespace

uint16_t line_fit_of_code(uint16_t engine_code) {
  static const LineFits fits = make_line_fits();
  return engine_code < kEngineCodeCount ? fits[engine_code] : 0;
}

uint16_t line_fit_of_unit(char16_t unit) {
  if (const uint16_t lines = line_fit_of_code(engine_code_of(unit))) return lines;
  // Cyrillic letters that only some languages have stand as the Latin ones that they look like.
  constexpr int kEnglish = 0;
  const char16_t latin = ChrPageModify2Language(unit, kEnglish);
  if (latin != unit) return line_fit_of_unit(latin);
  const auto [base, accent] = U2I(unit);
  if (accent != ' ') return with_accent(line_fit_of_unit(base), accent);
  return ChrUIsUpper(unit) ? kTopAtCapitals | kBottomAtBase : ChrUIsLower(unit) ? kTopAtMean | kBottomAtBase : 0;
}

uint16_t next_look_alike(uint16_t engine_code) {
  uint16_t next = engine_code_next_similar(engine_code);
  while (next != engine_code && line_fit_of_code(next) == 0) next = engine_code_next_similar(next);
  return next;
}

}  // namespace tevk

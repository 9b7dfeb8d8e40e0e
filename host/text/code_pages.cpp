/*
 * Converts single characters between UTF-16 and either the 8-bit Windows pages or the engine's own
 * page. The Windows pages are strings indexed by code and searched for the way back, while the
 * engine's page has a compile-time table for each direction. Codes below 128 are the same in all
 * pages and never reach the tables. The active page is only stored here: the conversions take
 * their page as an argument and don't look at it.
 */
#include "host/text/code_pages.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <string>

#include "data/code_lists.h"

namespace tevk {
namespace {

/// The upper half of an 8-bit page, 16 codes a line; a space stands for no character.
struct Chart {
  CodePage page;
  int windows_number;
  std::u16string_view upper_half;
};
constexpr Chart charts[] = {
    {CodePage::kWindows1250, 1250,
     u"€ ‚ „…†‡ ‰Š‹ŚŤŽŹ"
     u" ‘’“”•–— ™š›śťžź"
     u"\u00A0ˇ˘Ł¤Ą¦§¨©Ş«¬\u00AD®Ż"
     u"°±˛ł´µ¶·¸ąş»Ľ˝ľż"
     u"ŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎ"
     u"ĐŃŇÓÔŐÖ×ŘŮÚŰÜÝŢß"
     u"ŕáâăäĺćçčéęëěíîď"
     u"đńňóôőö÷řůúűüýţ˙"},
    {CodePage::kWindows1251, 1251,
     u"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏ"
     u"ђ‘’“”•–— ™љ›њќћџ"
     u"\u00A0ЎўЈ¤Ґ¦§Ё©Є«¬\u00AD®Ї"
     u"°±Ііґµ¶·ё№є»јЅѕї"
     u"АБВГДЕЖЗИЙКЛМНОП"
     u"РСТУФХЦЧШЩЪЫЬЭЮЯ"
     u"абвгдежзийклмноп"
     u"рстуфхцчшщъыьэюя"},
    {CodePage::kWindows1252, 1252,
     u"€ ‚ƒ„…†‡ˆ‰Š‹Œ Ž "
     u" ‘’“”•–—˜™š›œ žŸ"
     u"\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯"
     u"°±²³´µ¶·¸¹º»¼½¾¿"
     u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏ"
     u"ÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞß"
     u"àáâãäåæçèéêëìíîï"
     u"ðñòóôõö÷øùúûüýþÿ"},
    {CodePage::kWindows1253, 1253,
     u"€ ‚ƒ„…†‡ ‰ ‹    "
     u" ‘’“”•–— ™ ›    "
     u"\u00A0΅Ά£¤¥¦§¨© «¬\u00AD®―"
     u"°±²³΄µ¶·ΈΉΊ»Ό½ΎΏ"
     u"ΐΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟ"
     u"ΠΡ ΣΤΥΦΧΨΩΪΫάέήί"
     u"ΰαβγδεζηθικλμνξο"
     u"πρςστυφχψωϊϋόύώ "},
    {CodePage::kWindows1254, 1254,
     u"€ ‚ƒ„…†‡ˆ‰Š‹Œ   "
     u" ‘’“”•–—˜™š›œ  Ÿ"
     u"\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯"
     u"°±²³´µ¶·¸¹º»¼½¾¿"
     u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏ"
     u"ĞÑÒÓÔÕÖ×ØÙÚÛÜİŞß"
     u"àáâãäåæçèéêëìíîï"
     u"ğñòóôõö÷øùúûüışÿ"},
    {CodePage::kWindows1257, 1257,
     u"€ ‚ „…†‡ ‰ ‹ ¨ˇ¸"
     u" ‘’“”•–— ™ › ¯˛ "
     u"\u00A0 ¢£¤ ¦§Ø©Ŗ«¬\u00AD®Æ"
     u"°±²³´µ¶·ø¹ŗ»¼½¾æ"
     u"ĄĮĀĆÄÅĘĒČÉŹĖĢĶĪĻ"
     u"ŠŃŅÓŌÕÖ×ŲŁŚŪÜŻŽß"
     u"ąįāćäåęēčéźėģķīļ"
     u"šńņóōõö÷ųłśūüżž˙"},
};

// The conversions index with code - 128 and don't check the length, so a chart that is one
// character short must not compile.
static_assert(std::ranges::all_of(charts, [](const Chart& chart) { return chart.upper_half.size() == 128; }));

// Matched by index: Ș with Ş, ț with ţ.
constexpr std::u16string_view kWithComma = u"ȘșȚț", kWithCedilla = u"ŞşŢţ";

// Gives null for a page without a chart, the engine's included.
const Chart* chart_of(CodePage page) {
  const auto chart = std::ranges::find(charts, page, &Chart::page);
  return chart == std::end(charts) ? nullptr : &*chart;
}

constexpr int kEngineCodeCount = 479;
constexpr char16_t kEngineUnitEnd = 0x2200;  // no character of the engine's page lies further on

/// The engine's own page, both ways; 0 where there is nothing.
struct EnginePage {
  std::array<char16_t, kEngineCodeCount> unit_of{};
  std::array<uint16_t, kEngineUnitEnd> code_of{};

  // Gives consecutive codes to the characters, starting at `first`. As the page is built at
  // compile time, a run that leaves either array is a compile error.
  constexpr void add(int first, std::u16string_view characters) {
    for (const char16_t unit : characters) {
      unit_of[first] = unit;
      code_of[unit] = static_cast<uint16_t>(first++);
    }
  }
};
constexpr EnginePage make_engine_page() {
  EnginePage page;
  for (const auto& [first, characters] : engine_code_list::runs) page.add(first, characters);
  return page;
}
constexpr EnginePage engine_page = make_engine_page();

// Atomic, so that threads may set and read it at the same time.
std::atomic<CodePage> active_page = CodePage::kWindows1252;

std::optional<char16_t> found(char16_t unit, char16_t nothing) {
  return unit == nothing ? std::nullopt : std::optional(unit);
}

}  // namespace

std::optional<char16_t> ChrConvCP2Unicode(uint16_t code, CodePage page) {
  if (code < 128) return code;
  if (page == CodePage::kEngine) return found(code < kEngineCodeCount ? engine_page.unit_of[code] : 0, 0);
  const Chart* chart = chart_of(page);
  // On page 1251, code 192 is index 64, the start of the fifth line: А. The no-break space at 160
  // is a different unit from the filler and is found.
  return found(chart && code < 256 ? chart->upper_half[code - 128] : u' ', u' ');
}

std::optional<uint16_t> ChrConvUnicode2CP(char16_t unit, CodePage page) {
  if (unit < 128) return unit;
  if (page == CodePage::kEngine) return found(unit < kEngineUnitEnd ? engine_page.code_of[unit] : 0, 0);
  const Chart* chart = chart_of(page);
  if (!chart) return {};
  // The filler is never hit, since a space is below 128 and has been answered above.
  std::size_t i = chart->upper_half.find(unit);
  // Pages older than the Romanian letters with commas have them with cedillas.
  if (const std::size_t letter = kWithComma.find(unit); i == chart->upper_half.npos && letter != kWithComma.npos)
    i = chart->upper_half.find(kWithCedilla[letter]);
  if (i == chart->upper_half.npos) return {};
  // On page 1250, ș is not found, so ş is looked up instead: index 58, code 186. Converting back
  // gives ş.
  return static_cast<uint16_t>(128 + i);
}

// Compares only the end of the name, so any prefix will do. The engine's page has no chart and
// can't be found by name.
std::optional<CodePage> ChrFindCodePage(std::string_view name) {
  for (const Chart& chart : charts)
    if (name.ends_with(std::to_string(chart.windows_number))) return chart.page;
  return {};
}

void ChrSetActCP(CodePage page) { active_page = page; }
CodePage ChrGetActCP() { return active_page; }

}  // namespace tevk

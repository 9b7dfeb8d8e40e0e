#pragma once
// Code pages: 8-bit ones, and the engine's own character codes.
#include <cstdint>
#include <optional>
#include <string_view>

namespace tevk {

/// The numbers are those that the classifiers' data files and callers use.
enum class CodePage : uint8_t {
  kWindows1252 = 2,  // Western
  kWindows1253 = 5,  // Greek
  kWindows1250 = 6,  // Central European
  kWindows1254 = 7,  // Turkish
  kWindows1257 = 8,  // Baltic
  kWindows1251 = 9,  // Cyrillic
  kEngine = 21,      // codes 128..478 of the engine, each one UTF-16 unit
};

std::optional<char16_t> ChrConvCP2Unicode(uint16_t code, CodePage page);
std::optional<uint16_t> ChrConvUnicode2CP(char16_t unit, CodePage page);

/// By a name such as "windows-1252" or "1252".
std::optional<CodePage> ChrFindCodePage(std::string_view name);

/// The 8-bit page that texts without a page of their own are in: Western unless set.
void ChrSetActCP(CodePage page);
CodePage ChrGetActCP();

}  // namespace tevk

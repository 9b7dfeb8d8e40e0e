#pragma once
// The engine's own character codes, 0 to 478. Below 128 they are ASCII; some stand for two or three letters that are
// printed as one. What each code is stands in data/code_lists.h.
#include <cstdint>
#include <string_view>

namespace tevk {

constexpr int kEngineCodeCount = 479;
constexpr uint16_t kRejectEngineCode = 15;

/// One to three units; the reject code for codes that no character has.
std::u16string_view engine_code_text(uint16_t code);
/// The code whose text is just this unit, or the reject code.
uint16_t engine_code_of(char16_t unit);

enum EngineCodeKind : uint16_t {
  kDigitCode = 1,
  kLowerCode = 2,
  kUpperCode = 4,
  kSignCode = 8,
  kQuoteCode = 16,
};
/// A sum of EngineCodeKind bits; quotation marks are signs as well.
uint16_t engine_code_kind(uint16_t code);

/// A letter and its accent as two codes; the accent is 0 when there is none. A stroke through a letter counts as one.
struct EngineCodeParts {
  uint16_t base;
  uint16_t accent;
};
EngineCodeParts engine_code_parts(uint16_t code);

/// Codes that look alike form a ring; this is the next one in it, or the code itself when it looks like no other.
uint16_t engine_code_next_similar(uint16_t code);

/// The languages that data files are made for, in the order of their bits and file names.
constexpr int kEngineLanguageCount = 19;
/// Three letters, such as "eng".
std::string_view engine_language_name(int language);
/// Bit L is set when general text in language L uses the code.
uint32_t engine_code_languages(uint16_t code);

}  // namespace tevk

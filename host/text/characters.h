#pragma once
// What a UTF-16 unit is, whatever the locale: Latin, Greek, Cyrillic, digits, punctuation and signs.
// The engine's own marks (0, 2, 13, 14, 15, 31 and the wildcard U+03E7) are nothing at all: every test answers false.
#include <cstdint>
#include <optional>

namespace tevk {

bool ChrUIsAlpha(char16_t unit);
bool ChrUIsUpper(char16_t unit);
bool ChrUIsLower(char16_t unit);
bool ChrUIsDigit(char16_t unit);
bool ChrUIsAlNum(char16_t unit);
bool ChrUIsPunct(char16_t unit);
/// Signs that are no punctuation: currency, mathematics, fractions, arrows, boxes.
bool ChrUIsMisc(char16_t unit);

/// The other case of a letter; anything else comes back as it is.
char16_t ChrUConv2Upper(char16_t unit);
char16_t ChrUConv2Lower(char16_t unit);

/// A letter taken apart. The accent is one of ' (acute) ` ^ ~ : (diaeresis) " (double acute) o (ring) v (caron)
/// ( (breve) * (dot above) - (macron) , (cedilla, comma or ogonek) . (dot below) ; (diaeresis and acute), or a space.
struct AccentedCharacter {
  char16_t base = u' ';
  char accent = ' ';
  friend bool operator==(const AccentedCharacter&, const AccentedCharacter&) = default;
};
AccentedCharacter U2I(char16_t unit);
/// Puts the two together again; 0 when there is no such letter.
char16_t qI2U(AccentedCharacter character);

constexpr char16_t kFirstNonLatin = 880;  // Greek begins here
/// The letter of the language's script that looks like this one, or the letter itself.
char16_t ChrPageModify2Language(char16_t unit, int language);

/// Which parts of a text line a character covers.
enum SizeAttribute : uint8_t {
  kSizeDescender = 1,
  kSizeBelowBase = 2,
  kSizeBody = 4,
  kSizeAscender = 8,
  kSizeAboveCapitals = 16,
};
/// A sum of SizeAttribute bits; none for characters of no fixed size.
std::optional<uint8_t> ChrUSizeAttrib(char16_t unit);

/// False for scripts whose letters don't stand on a common base line one after another, left to right.
bool ChrUIsAlphabeticScript(char16_t unit);

}  // namespace tevk

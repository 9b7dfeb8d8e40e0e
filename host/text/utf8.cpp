/*
 * Converts text between UTF-16 and UTF-8 without ever failing: what can't be read becomes U+FFFD
 * and the loop goes on behind it. One direction joins surrogate pairs and hands each character to
 * `add_utf8`. The other copies runs of ASCII whole and calls `decode` just for what lies between
 * them.
 */
#include "host/text/utf8.h"

#include <algorithm>
#include <cstdint>

namespace tevk {
namespace {

constexpr char16_t kReplacement = 0xFFFD;

void add_utf8(std::string& out, uint32_t c) {
  if (c < 0x80) {
    out += static_cast<char>(c);
    return;
  }
  const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
  constexpr uint8_t lead[] = {0, 0xC0, 0xE0, 0xF0};
  // The lead byte takes the topmost bits, the loop six bits for each further byte: U+20AC gives E2
  // 82 AC.
  out += static_cast<char>(lead[more] | c >> 6 * more);
  for (int shift = 6 * (more - 1); shift >= 0; shift -= 6) out += static_cast<char>(0x80 | (c >> shift & 0x3F));
}

/// How many bytes the character beyond ASCII at the start takes; 0 when there is none.
std::size_t decode(std::string_view bytes, uint32_t& c) {
  // Needs at least one byte; the caller leaves its loop before this when nothing is left.
  const auto lead = static_cast<uint8_t>(bytes[0]);
  const std::size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
  if (lead < 0xC2 || lead > 0xF4 || bytes.size() < length) return 0;
  c = lead & (0x7F >> length);
  for (std::size_t i = 1; i < length; ++i) {
    const auto byte = static_cast<uint8_t>(bytes[i]);
    if ((byte & 0xC0) != 0x80) return 0;
    c = c << 6 | (byte & 0x3F);
  }
  // Refuses characters written longer than needed: E0 80 80 gives 0, below 0x800.
  constexpr uint32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};  // by length
  const bool surrogate = c >= 0xD800 && c < 0xE000;
  return c < smallest[length] || c > 0x10FFFF || surrogate ? 0 : length;
}

}  // namespace

std::string utf8_from_utf16(std::u16string_view text) {
  std::string out;
  out.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char16_t unit = text[i];
    const bool surrogate = unit >= 0xD800 && unit < 0xE000;
    if (!surrogate) {
      add_utf8(out, unit);
    } else if (unit < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00) {
      // `++i` steps over the second half, which is used up here: D83D DE00 gives U+1F600.
      add_utf8(out, 0x10000 + ((unit & 0x3FFu) << 10 | (text[++i] & 0x3FFu)));
    } else {
      add_utf8(out, kReplacement);
    }
  }
  return out;
}

std::u16string utf16_from_utf8(std::string_view text) {
  std::u16string out;
  out.reserve(text.size());
  while (!text.empty()) {
    const auto ascii_end = std::ranges::find_if(text, [](char byte) { return (byte & 0x80) != 0; });
    out.append(text.begin(), ascii_end);
    text.remove_prefix(ascii_end - text.begin());
    if (text.empty()) break;

    uint32_t c = 0;
    const std::size_t length = decode(text, c);
    if (length == 0) {
      out += kReplacement;
    } else if (c < 0x10000) {
      out += static_cast<char16_t>(c);
    } else {
      out += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
      out += static_cast<char16_t>(0xDC00 + (c & 0x3FF));
    }
    // After a failure just one byte goes, so a good character behind it survives: E2 82 41 gives
    // two U+FFFD and an A.
    text.remove_prefix(length ? length : 1);
  }
  return out;
}

}  // namespace tevk

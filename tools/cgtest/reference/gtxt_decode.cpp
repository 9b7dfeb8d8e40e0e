/*
 * Turns the bytes of a reference file into two parallel strings in work, codes of the code page
 * and UTF-16 units, and logs what can't be converted. Files with a Unicode mark first become
 * UTF-16 units and get their codes from those; other files keep their bytes as codes and get their
 * units from them. Either way one code goes with one unit, so the same index fits both strings.
 */
#include "tools/cgtest/reference/gtxt_decode.h"

#include <bit>
#include <optional>

#include "host/text/code_pages.h"

namespace tevk {
namespace {

constexpr char kNoCode = '~';

// The mark in front comes out as the unit U+FEFF, and an odd last byte is dropped.
std::u16string units_from_pairs(std::string_view bytes, bool high_byte_first) {
  std::u16string units;
  for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
    const uint8_t first = bytes[i], second = bytes[i + 1];
    units += static_cast<char16_t>(high_byte_first ? first << 8 | second : second << 8 | first);
  }
  return units;
}

/// Also takes the long forms that Unicode gave up. What has no single unit becomes U+FFFD.
std::optional<std::u16string> units_from_utf8(std::string_view bytes, GTXT_LOG& log) {
  constexpr int kLongestForm = 6;
  constexpr char16_t kUnknown = 0xFFFD;
  std::u16string units;
  bool has_long_ones = false;
  for (std::size_t i = 0; i < bytes.size();) {
    const uint8_t lead = bytes[i++];
    const int length = std::countl_one(lead);
    if (length == 0) {
      units += lead;
      continue;
    }
    // A byte 10xxxxxx counts as length 1 and can't begin a character; 0xFE and 0xFF count as 7 and
    // 8. The last test keeps the loop below inside the bytes.
    if (length == 1 || length > kLongestForm || bytes.size() - i < static_cast<std::size_t>(length) - 1)
      return std::nullopt;
    // For E2 82 AC the length is 3 and the mask 0x0F, which leaves 2; the next two bytes make that
    // 0x82 and then 0x20AC.
    uint32_t value = lead & (0x7F >> length);
    for (int k = 1; k < length; ++k) {
      const uint8_t next = bytes[i++];
      if (next >> 6 != 2) return std::nullopt;
      value = value << 6 | (next & 0x3F);
    }
    const bool is_long = value > 0xFFFF;
    if (is_long && !has_long_ones) log.line_about("\t\t\t\tlong unicode", bytes, i);
    has_long_ones |= is_long;
    units += is_long ? kUnknown : static_cast<char16_t>(value);
  }
  return units;
}

/// The marks at the start of a file are counted, but no part of the text.
void take_units(std::u16string_view file, GTXT_LOG& log, GTXT_WORK& work) {
  // Unit 0 is the mark, which both decoders leave in place.
  for (std::size_t i = 1; i < file.size(); ++i) {
    const auto code = ChrConvUnicode2CP(file[i], ChrGetActCP());
    if (!code) {
      log.line_about(
          "+++ Unrecognized Unicode character: 0x" + gtxt_hex(file[i]) + " at 0x" + gtxt_hex(static_cast<unsigned>(i)),
          file, i);
    }
    work.text += code ? static_cast<char>(*code) : kNoCode;
  }
  work.units += file.substr(1);
}

void take_bytes(std::string_view file, GTXT_LOG& log, GTXT_WORK& work) {
  for (std::size_t i = 0; i < file.size(); ++i) {
    const uint8_t byte = file[i];
    const auto unit = ChrConvCP2Unicode(byte, ChrGetActCP());
    if (!unit) {
      log.line_about("+++ Unrecognized character: 0x" + gtxt_hex(byte) + " at 0x" + gtxt_hex(static_cast<unsigned>(i)),
                     file, i);
    }
    // Only the unit is replaced; the text keeps the byte as it was.
    work.units += unit.value_or(kNoCode);
  }
  work.text += file;
}

}  // namespace

bool gtxt_decode(std::string_view file, std::string_view code_page, GTXT_LOG& log, GTXT_WORK& work) {
  work.text.assign(kGtxtPadding, ' ');
  work.units.assign(kGtxtPadding, u' ');
  const std::string page_name(code_page.empty() ? "???" : code_page);
  const bool low_byte_first = file.starts_with("\xFF\xFE"), high_byte_first = file.starts_with("\xFE\xFF");
  if (low_byte_first || high_byte_first || file.starts_with("\xEF\xBB\xBF")) {
    log.line("\t\t\t\tUnicode file, converting to " + page_name);
    const auto units =
        low_byte_first || high_byte_first ? units_from_pairs(file, high_byte_first) : units_from_utf8(file, log);
    // Work then has its front padding alone, so its end() lies before its start().
    if (!units) return false;
    take_units(*units, log, work);
  } else {
    log.line("\t\t\t\t" + page_name + " file, converting to unicode");
    take_bytes(file, log, work);
  }
  work.text.append(kGtxtPadding, ' ');
  work.units.append(kGtxtPadding, u' ');
  return true;
}

}  // namespace tevk

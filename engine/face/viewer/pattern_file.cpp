/*
 * Reads pattern files into a map from 16-bit codes to bitmaps, and turns such codes into text. A
 * name goes through load_any, which either walks a list, coming back here for each of its lines,
 * or reads one file record by record. Each record is a two-byte length and that many bytes,
 * checked before they are used. A failure ends the reading and is passed up through the lists,
 * while patterns already added stay.
 */
#include "engine/face/viewer/pattern_file.h"

#include <algorithm>
#include <fstream>
#include <optional>
#include <ranges>
#include <span>

#include "engine/params/debug.h"
#include "host/base/file_bytes.h"
#include "host/base/log.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// Byte 1 is the kind, 2 and 3 the code, 4 the flags, 7 and 8 the width, 9 and 10 the height; the
// bitmap follows.
constexpr std::size_t kHeaderSize = 11;
constexpr std::size_t kNumbersSize = 8;  // in front of the header, in files of version 2
constexpr uint8_t kNoPattern = 7;        // a kind of record
constexpr int kDeepestList = 8;

// The lowest byte comes first: 0x34, 0x12 gives 0x1234. Four bytes are the most that fit.
uint32_t little_endian(std::span<const uint8_t> bytes) {
  uint32_t number = 0;
  for (const uint8_t byte : bytes | std::views::reverse) number = number << 8 | byte;
  return number;
}

/// None when the record is too short for its own bitmap.
std::optional<PATTERN> parse_pattern(std::span<const uint8_t> record, bool has_numbers) {
  PATTERN pattern;
  if (has_numbers) {
    if (record.size() < kNumbersSize) return {};
    pattern.id = static_cast<int32_t>(little_endian(record.first(4)));
    pattern.second = static_cast<int32_t>(little_endian(record.subspan(4, 4)));
    record = record.subspan(kNumbersSize);
  }
  if (record.size() < kHeaderSize) return {};
  pattern.kind = record[1];
  pattern.low = record[2];
  pattern.high = record[3];
  pattern.flags = record[4];
  const std::size_t width = little_endian(record.subspan(7, 2)), height = little_endian(record.subspan(9, 2));
  // Rows fill whole bytes: a width of 13 takes 2.
  const std::size_t row_size = (width + 7) / 8;
  const std::span<const uint8_t> bits = record.subspan(kHeaderSize);
  // The sides are checked first, so the product stays small and no bitmap is made for a record
  // that can't fill it.
  if (width > kMaxImageSide || height > kMaxImageSide || bits.size() < row_size * height) return {};
  pattern.bitmap = CImage(static_cast<int>(width), static_cast<int>(height), 1);
  for (std::size_t y = 0; y < height; ++y) {
    uint8_t* row = pattern.bitmap.row(static_cast<int>(y));
    // Rows are packed in the file, while the image may space its own differently, so they are
    // copied one by one.
    std::ranges::copy(bits.subspan(y * row_size, row_size), row);
    // Clears the bits behind the last pixel. With a width of 13, 0xFF00 >> 5 is 0x7F8, whose low
    // byte 0xF8 keeps the five leftmost bits.
    if (width % 8 != 0) row[row_size - 1] &= static_cast<uint8_t>(0xFF00 >> width % 8);
  }
  return pattern;
}

/// The combining accent that a code's high byte tells; 0 for none.
char16_t accent_of(uint8_t high) {
  constexpr std::pair<uint8_t, char16_t> kAccents[] = {
      {0x20, 0x36F}, {0x22, 0x30B}, {0x27, 0x301}, {0x2A, 0x307}, {0x2C, 0x326},
      {0x2D, 0x304}, {0x2E, 0x323}, {0x3A, 0x096}, {0x3B, 0x344}, {0x5E, 0x302},
      {0x5F, 0x331}, {0x60, 0x300}, {0x6F, 0x30A}, {0x76, 0x30C}, {0x7E, 0x303},
  };
  const auto found = std::ranges::find(kAccents, high, &std::pair<uint8_t, char16_t>::first);
  return found == std::end(kAccents) ? 0 : found->second;
}

// Bytes 33 to 126 stand for themselves; others are looked up with a blank as their second byte.
char16_t character_of(uint8_t byte) { return byte >= 33 && byte <= 126 ? byte : qI2U({byte, ' '}); }

}  // namespace

// The high byte is a second character when kPair is set and an accent otherwise. A blank is
// handled before that flag is looked at, and an accent on it stands behind a space.
std::u16string PATTERN::text() const {
  const char16_t accent = accent_of(high);
  if (low == ' ') return accent ? std::u16string{u' ', accent} : u" ";
  if (flags & kPair) {
    if (high == 0x81 && low == 0x89) return u"ffi";
    const char16_t first = character_of(low), second = character_of(high);
    return second ? std::u16string{first, second} : std::u16string(1, first);
  }
  return accent ? std::u16string{character_of(low), accent} : std::u16string(1, character_of(low));
}

bool CHPATTERN::load(const std::string& name) { return load_any(name, 0); }

bool CHPATTERN::load_any(const std::string& name, int depth) {
  return name.starts_with('@') ? load_list(name.substr(1), depth) : load1(name);
}

bool CHPATTERN::load_list(const std::string& name, int depth) {
  std::ifstream list(name);
  // The first list has depth 0 and each list inside it one more. A list that names itself
  // therefore ends in a failure at depth 9 instead of running on.
  if (!list || depth > kDeepestList) {
    log_text(LogModule::engine, 1, "display_pav", __LINE__, "CHPATTERN::load: Unable to load pattern list [%s]",
             name.c_str());
    return false;
  }
  for (std::string line; std::getline(list, line);) {
    // A line of blanks alone is erased whole and then skipped as empty.
    line.erase(0, line.find_first_not_of(" \t\r"));
    if (line.empty() || line.starts_with('#')) continue;
    if (!load_any(line, depth + 1)) return false;
  }
  return true;
}

bool CHPATTERN::load1(const std::string& file) {
  const FileBytes content = read_bytes(file, [](std::span<const uint8_t>) { return true; });
  std::span<const uint8_t> rest = content.bytes;
  bool has_numbers = false, is_sound = content.error.empty();
  while (is_sound && !rest.empty()) {
    const std::size_t size = rest.size() < 2 ? rest.size() : little_endian(rest.first(2));
    // A single byte left at the end also lands here: its size counts as 1, and 1 is less than 3.
    if (rest.size() < 2 + size) {
      is_sound = false;
      break;
    }
    const std::span<const uint8_t> record = rest.subspan(2, size);
    rest = rest.subspan(2 + size);
    // A two-byte record of this form announces the numbers for the records after it, not for those
    // before.
    if (size == 2) has_numbers |= (record[0] == 'P' || record[0] == 'p') && record[1] == '2';
    if (size <= 2) continue;
    std::optional<PATTERN> pattern = parse_pattern(record, has_numbers);
    if (!pattern) {
      is_sound = false;
      break;
    }
    // Such a record is dropped only after parsing, so a broken one still fails the file.
    if (pattern->kind == kNoPattern) continue;
    // When filtering, patterns get running numbers that go on from file to file, and lose their
    // mark, so marked ones are kept too. Otherwise marked ones are left out unless they are also
    // kKept or everything is asked for.
    if (filter_patterns) {
      pattern->id = pattern_actid;
      pattern_actid = pattern_actid + 1;
      pattern->flags &= static_cast<uint8_t>(~PATTERN::kMarked);
    } else if (!pattern_loadall && pattern->flags & PATTERN::kMarked && !(pattern->flags & PATTERN::kKept)) {
      continue;
    }
    pattern->file = file;
    // High 0x27 and low 0x61 give the key 0x2761. Equal keys keep the order in which they were
    // added.
    patterns_.emplace(static_cast<uint16_t>(pattern->high << 8 | pattern->low), std::move(*pattern));
  }
  if (!is_sound) {
    log_text(LogModule::engine, 1, "display_pav", __LINE__, "CHPATTERN::load1: Unable to load patternfile [%s]",
             file.c_str());
  }
  return is_sound;
}

}  // namespace tevk

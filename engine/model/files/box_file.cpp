/*
 * Packs character records into a bit-serial file, reads them back, and fills a record from a
 * character result. The file is a 90-byte header followed by 36-byte records. Writer and reader
 * share the tables of places and part widths, and must go through the other fields in the same
 * order. Reading doesn't use the record count in the header but goes by the bits that are left.
 */
#include "engine/model/files/box_file.h"

#include <string_view>

#include "engine/model/codes/choice_codes.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "host/base/bit_serial.h"

namespace tevk {
namespace {

// The length is given because a string_view made from the pointer alone would end before the zero,
// which is the last of the 20 bytes.
constexpr std::string_view kTitle("This is an xy file\n\0", 20);
constexpr int kFormat = 2;
constexpr int kHeaderBits = 90 * 8;
// The fields before the reserved bytes take 28 bytes, which leaves 8 for those. A field that
// changes its width must change this number too.
constexpr int kRecordBits = 36 * 8;

constexpr int16_t XY_RECORD::*kPlaces[] = {
    &XY_RECORD::left,    &XY_RECORD::right,    &XY_RECORD::top,      &XY_RECORD::bottom,
    &XY_RECORD::top_row, &XY_RECORD::mean_row, &XY_RECORD::base_row, &XY_RECORD::second_row,
};

// The parts of a word, from its lowest bits up. In the file the first part stands highest.
constexpr uint8_t kAttributesA[] = {1, 1, 1, 1, 4};
constexpr uint8_t kAttributesB[] = {1, 3, 4};
constexpr uint8_t kFlags[] = {3, 5, 2, 1, 2, 1, 2};
constexpr uint8_t kKind[] = {2, 2, 1, 1, 1, 1, 1, 1, 1, 1, 4};

// Takes the parts off the low end: with widths 1, 3, 4 the word 0x57 gives 1, 3 and 5, which stand
// in the file as 0xB5.
void write_parts(BIT_SERIAL& file, unsigned word, std::span<const uint8_t> widths) {
  for (int width : widths) {
    file.write_bits(word, width);
    word >>= width;
  }
}

uint16_t read_parts(BIT_SERIAL& file, std::span<const uint8_t> widths) {
  unsigned word = 0;
  int at = 0;
  for (int width : widths) {
    // Each part goes back above those before it: 1, 3 and 5 give 1 + (3 << 1) + (5 << 4) = 0x57.
    word |= file.read_bits(width) << at;
    at += width;
  }
  return static_cast<uint16_t>(word);
}

// The parts are 20 + 1 + 9 + 4 + 20 + 4 + 32 = 90 bytes, which must agree with kHeaderBits, since
// the reader skips that much.
void write_header(BIT_SERIAL& file, uint32_t records) {
  const auto write_zeros = [&file](int bytes) {
    for (; bytes > 0; --bytes) file.write_bits(0, 8);
  };
  file.write_bytes(kTitle.data(), 8 * kTitle.size());
  file.write_bits(kFormat, 8);
  write_zeros(9);
  file.write_bits(records, 32);
  write_zeros(20);
  file.write_bits(records, 32);
  write_zeros(32);
}

void write_record(BIT_SERIAL& file, const XY_RECORD& record) {
  for (auto place : kPlaces) file.write_bits(static_cast<uint32_t>(record.*place), 16);
  write_parts(file, record.attributes_a, kAttributesA);
  write_parts(file, record.attributes_b, kAttributesB);
  file.write_bits(record.code, 16);
  write_parts(file, record.flags.word(), kFlags);
  write_parts(file, record.kind, kKind);
  file.write_bits(record.advance, 16);
  file.write_bits(record.zone, 16);
  file.write_bytes(record.reserved.data(), 8 * record.reserved.size());
}

XY_RECORD read_record(BIT_SERIAL& file) {
  XY_RECORD record;
  for (auto place : kPlaces) record.*place = static_cast<int16_t>(file.read_bits(16));
  record.attributes_a = static_cast<uint8_t>(read_parts(file, kAttributesA));
  record.attributes_b = static_cast<uint8_t>(read_parts(file, kAttributesB));
  record.code = static_cast<uint16_t>(file.read_bits(16));
  record.flags = Flags<XyFlag>(read_parts(file, kFlags));
  record.kind = read_parts(file, kKind);
  record.advance = static_cast<uint16_t>(file.read_bits(16));
  record.zone = static_cast<uint16_t>(file.read_bits(16));
  file.read_bytes(record.reserved.data(), 8 * record.reserved.size());
  return record;
}

}  // namespace

// Takes the code at `position` in the choice, then moves `position` to the next place while text
// units are left, or sets it to -1. Without a usable choice the code stays kRejectCode and
// `position` becomes -1 as well. Right and bottom are stored inclusive, so a box from 10 to 30 is
// stored as 10 to 29, and the rows count from the box's top.
XY_RECORD make_xy_record(const CHAR_RESULT& result, XyBreak before, const CHOICE* choice, int& position) {
  const CHAR_GROUP& group = *result.first_group;
  const int top = result.box.top;
  const auto from_top = [top](int row) { return static_cast<int16_t>(row - top); };
  XY_RECORD record{
      .left = result.box.left,
      .right = static_cast<int16_t>(result.box.right - 1),
      .top = result.box.top,
      .bottom = static_cast<int16_t>(result.box.bottom - 1),
      .top_row = from_top(group.rows.top),
      .mean_row = from_top(group.rows.mean),
      .base_row = from_top(group.rows.base),
      .second_row = from_top(group.rows.second),
      .code = kRejectCode,
      .kind = static_cast<uint16_t>(before),
  };
  record.flags.set(XyFlag::marked, group.flags.has(GroupFlag::pitch_cell));
  record.flags.set(XyFlag::underlined, group.underline_width != 0);

  int units_left = 0;
  if (choice && choice_code_at(*choice, position) != kRejectCode && !choice->flags.has(ChoiceFlag::rejected)) {
    const EngineCodeInText found = choice_text_to_code(*choice, position, true);
    record.code = found.code;
    units_left = found.units_left;
  }
  position = units_left > 0 ? position + 1 : -1;
  return record;
}

std::optional<std::vector<XY_RECORD>> read_xy_file(const std::string& path) {
  BIT_SERIAL file;
  if (!file.open(path)) return std::nullopt;
  file.skip_bytes(kHeaderBits);
  if (file.short_read()) return std::nullopt;
  std::vector<XY_RECORD> records;
  // An incomplete record at the end is left out, and a file with nothing after the header gives an
  // empty list.
  while (file.bits_left() >= kRecordBits) {
    const XY_RECORD record = read_record(file);
    // A marked record's advance can be worked out only once the next one is read: lefts of 100 and
    // 130 give 30, or 0 when a break comes between. Unmarked records and the last one keep the
    // value from the file.
    if (!records.empty() && records.back().flags.has(XyFlag::marked)) {
      XY_RECORD& previous = records.back();
      const bool goes_on = record.break_before() == XyBreak::none;
      previous.advance = static_cast<uint16_t>(goes_on ? record.left - previous.left : 0);
    }
    records.push_back(record);
  }
  return records;
}

bool write_xy_record_list(const std::string& path, std::span<const XY_RECORD> records) {
  BIT_SERIAL file;
  if (!file.create(path)) return false;
  write_header(file, static_cast<uint32_t>(records.size()));
  for (const XY_RECORD& record : records) write_record(file, record);
  return file.close();
}

}  // namespace tevk

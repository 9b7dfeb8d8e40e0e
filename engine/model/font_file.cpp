/*
 * Stores a font table and restores it: first the table's classes, then the count, then the fonts
 * from id 1 on. Reading and writing share the transfer functions, so the order of their calls is
 * the file's field order.
 */
#include "engine/model/font_file.h"

#include "engine/model/font_record.h"
#include "engine/model/tree_records.h"

namespace tevk {

static void transfer(auto& io, RecordOf<StatBlock> auto& block) {
  // Holds the place of a number in the file that has no member: 0 when written, dropped when read.
  float unused = 0;
  RecordFields(io, kStatistic)(block.mean, block.count, unused, block.spread, block.square_sum);
}

template <class Io>
static void transfer(Io& io, RecordOf<FONT_RECORD> auto& font) {
  RecordFields fields(io, kFont);
  fields(font.reference_size, font.digit_distance.mean, font.digit_distance.count, font.style_balance,
         font.italic_balance);
  for (auto& height : font.heights) fields(height);
  for (auto* gap : {&font.word_gap, &font.letter_gap}) fields(gap->mean, gap->spread, gap->count);
  fields(font.stroke_width, font.slant);
  if (!fields.next()) return;
  if constexpr (Io::kReads) {
    font.classes.resize(io.count(24));
    for (auto& letters : font.classes) {
      StatBlock width;
      transfer(io, width);
      // The pointer stays null for a class without samples, and the class keeps its place.
      if (width.count == 0) continue;
      letters = std::make_unique<FONT_CLASS_STATS>();
      letters->width = width;
    }
  } else {
    io.number(font.classes.size(), 24);
    const StatBlock none;
    for (const auto& letters : font.classes) transfer(io, letters ? letters->width : none);
  }
}

void fonttab_write(const FONT_TABLE& table, RecordWriter& out) {
  classind_write(table.classes, out.file);
  out.number(table.count(), 16);
  // Slot 0 is part of the count but has no record: a count of 3 is followed by fonts 1 and 2.
  for (int id = 1; id < table.count(); ++id) transfer(out, std::as_const(*table.fonts[id]));
}

bool fonttab_read(FONT_TABLE& table, RecordReader& in) {
  // The old contents go first, so a failed read doesn't leave the former table in place.
  fonttab_clear(table);
  if (!classind_read(table.classes, in.file)) return false;
  const uint32_t count = in.count(16);
  table.fonts.resize(count);
  // Stops at the first failure, which leaves null pointers in the slots after it; a table is
  // complete only when the result is true.
  for (uint32_t id = 1; id < count && in.ok(); ++id) {
    table.fonts[id] = std::make_unique<FONT_RECORD>();
    transfer(in, *table.fonts[id]);
  }
  return in.ok();
}

}  // namespace tevk

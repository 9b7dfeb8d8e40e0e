/*
 * Stores the font table in a tree file as its classes, a 16-bit table size and one record per
 * font, and reads them back in the same order.
 */
#include "engine/model/files/font_file.h"

#include "engine/model/files/tree_records.h"
#include "engine/model/fonts/font_record.h"

namespace tevk {

void fonttab_write(const FONT_TABLE& table, RecordWriter& out) {
  classind_write(table.classes, out.file);
  out.number(table.count(), 16);
  for (int id = 1; id < table.count(); ++id) transfer(out, std::as_const(*table.fonts[id]));
}

bool fonttab_read(FONT_TABLE& table, RecordReader& in) {
  fonttab_clear(table);
  if (!classind_read(table.classes, in.file)) return false;
  const uint32_t count = in.count(16);
  table.fonts.resize(count);
  // Id 0 has no record: a size of 3 means fonts 1 and 2.
  for (uint32_t id = 1; id < count && in.ok(); ++id) {
    table.fonts[id] = std::make_unique<FONT_RECORD>();
    transfer(in, *table.fonts[id]);
  }
  return in.ok();
}

}  // namespace tevk

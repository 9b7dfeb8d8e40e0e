#pragma once
// The font table in outline-tree files.

namespace tevk {

class FONT_TABLE;
class RecordReader;
class RecordWriter;

void fonttab_write(const FONT_TABLE& table, RecordWriter& out);
/// False for a damaged file; the table then holds what was read.
bool fonttab_read(FONT_TABLE& table, RecordReader& in);

}  // namespace tevk

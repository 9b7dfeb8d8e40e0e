#include "engine/chop/class_table.h"

namespace tevk {

CLASS_LOOKUP_TABLE& class_lookup_table() {
  static CLASS_LOOKUP_TABLE table;
  return table;
}

void classind_table_clear(CLASS_LOOKUP_TABLE&) {}
bool classind_table_read(CLASS_LOOKUP_TABLE&, BIT_SERIAL&) { return false; }
bool classind_table_write(const CLASS_LOOKUP_TABLE&, BIT_SERIAL&) { return false; }

}  // namespace tevk

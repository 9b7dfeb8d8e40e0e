#pragma once
#include <string>

#include "host/page/table.h"
#include "tools/tevk/text/printed_line.h"

namespace tevk {

/// A row a line, with its columns aligned as on the page. Empty cells keep their room, and the lines of a cell stand
/// below each other.
std::u16string printed_table(const CTable& table, PrintedZone lines);

}  // namespace tevk

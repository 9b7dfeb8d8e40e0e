#pragma once
// What the engine's data of a page tell a host.
#include <optional>
#include <vector>

#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

struct PPARSE_CONTEXT;

/// The area inside the margins; none unless there is exactly one.
std::optional<tagRECT> page_margins(const PPARSE_CONTEXT& context);
/// Frames found on the page, those inside others included.
std::vector<CELL_INFO> page_frames(const PPARSE_CONTEXT& context);
/// Lines of text in a zone; none for a zone of another kind or without engine data.
std::optional<int> zone_line_count(const CPage& page, int zone);

/// Looks for a table in the first user zone and puts the letters into its cells.
RECERR parse_table(CPage& page);

}  // namespace tevk

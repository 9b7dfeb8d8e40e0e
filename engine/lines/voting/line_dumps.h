#pragma once
// The page's lines for the developer.
#include <string>
#include <vector>

#include "host/page/page_line.h"

namespace tevk {

class CPage;

/// Draws the lines over the page when `postprocess_display_linevoting` is set, and lists them in the log.
void show_page_lines(const CPage& page, const char* caption);
/// Writes lines to a file, vertical ones first.
void save_lines_xml(const std::string& path, std::vector<RLINE> lines);

}  // namespace tevk

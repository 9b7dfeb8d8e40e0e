#pragma once
// The page's lines for the developer.
#include <string>

namespace tevk {

class CPage;

/// Draws the lines over the page when `postprocess_display_linevoting` is set, and lists them in the log.
void show_page_lines(const CPage& page, const char* caption);
/// Writes the lines to a file, vertical ones first.
void save_lines_xml(const std::string& path, const CPage& page);

}  // namespace tevk

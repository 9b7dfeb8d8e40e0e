#pragma once
// References without places: their characters get boxes as on a typewriter.
#include <string>

#include "tools/cgtest/reference/test_page.h"

namespace tevk {

// False, and a line in the log, for a file that can't be read.
/// Plain text in UTF-16, in UTF-8 or in the 8-bit code page. An empty line ends a block.
bool read_txt_file(TEST_PAGE& page, const std::string& path);
/// Text with marks for its fonts.
bool read_gtxt_file(TEST_PAGE& page, const std::string& path);

}  // namespace tevk

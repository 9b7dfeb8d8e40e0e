#pragma once
// References that tell where each letter stands.
#include <optional>
#include <string>
#include <vector>

#include "tools/cgtest/reference/test_page.h"

namespace tevk {

// False, and a line in the log, for a file that can't be read.
bool read_box_file(TEST_PAGE& page, const std::string& path);
bool load_lcs_file(TEST_PAGE& page, const std::string& path);

/// The letters of a letter file; none when it is damaged or empty.
std::optional<std::vector<LETTER>> read_lcs_file(const std::string& path);

}  // namespace tevk

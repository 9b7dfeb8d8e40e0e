#pragma once
#include <filesystem>

namespace tevk {

/// Learns the letters of printed text and writes the cell classifier's data files for each code page with Latin
/// letters.
void make_cell_files(const std::filesystem::path& folder);

}  // namespace tevk

#pragma once
#include <filesystem>

namespace tevk {

/// Learns the letters of printed text and writes the cell classifier's data files for Western languages.
void make_cell_files(const std::filesystem::path& folder);

}  // namespace tevk

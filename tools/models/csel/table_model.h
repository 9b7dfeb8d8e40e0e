#pragma once
// Makes the data files of the table classifier.
#include <filesystem>
#include <span>
#include <string>
#include <string_view>

namespace tevk {

/// Learns each language from letters printed in these fonts. The files are the same each time.
void make_csel_files(const std::filesystem::path& folder, std::span<const std::string_view> languages,
                     std::span<const std::string> fonts);

}  // namespace tevk

#pragma once
#include <filesystem>

namespace tevk {

/// Learns to tell И, Н and П apart in all fonts that have them, and writes the network down as a header.
void make_cyrillic_weights(const std::filesystem::path& path);

}  // namespace tevk

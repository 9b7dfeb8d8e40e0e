#pragma once
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <ios>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tevk {

struct FileBytes {
  std::vector<uint8_t> bytes;
  std::string error;  // continues a sentence that begins with the file's name; empty on success
};

/// Reads a file or pipe. One that `is_wanted` refuses by its beginning isn't read to its end, which it may not have.
FileBytes read_bytes(const std::filesystem::path& path, bool (*is_wanted)(std::span<const uint8_t> beginning));
/// The same for one that is open, as standard input is.
FileBytes read_bytes(FILE* file, bool (*is_wanted)(std::span<const uint8_t> beginning));

/// Writes a text, or puts it behind what stands in the file. False, and a line in the log, when that fails.
bool write_text(const std::filesystem::path& path, std::string_view text, std::ios::openmode mode = std::ios::trunc);

}  // namespace tevk

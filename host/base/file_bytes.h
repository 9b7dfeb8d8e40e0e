#pragma once
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <span>
#include <string>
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

}  // namespace tevk

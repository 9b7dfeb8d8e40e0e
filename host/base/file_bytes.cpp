#include "host/base/file_bytes.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <memory>
#include <new>

namespace tevk {
namespace {

constexpr std::size_t kBlock = 1 << 16;

/// Saves moving a large file again and again while it is read.
void make_room(std::vector<uint8_t>& bytes, const std::filesystem::path& path) {
  constexpr std::size_t kMostRoom = std::size_t{1} << 30;
  std::error_code error;
  const std::uintmax_t size = std::filesystem::file_size(path, error);
  if (!error && size <= kMostRoom) bytes.reserve(size + kBlock);
}

}  // namespace

FileBytes read_bytes(const std::filesystem::path& path, bool (*is_wanted)(std::span<const uint8_t> beginning)) try {
  const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
  if (!file) return {{}, std::string("can't be opened: ") + std::strerror(errno)};
  std::vector<uint8_t> bytes;
  std::size_t got = 0;
  do {
    bytes.resize(bytes.size() + kBlock);
    got = std::fread(bytes.data() + bytes.size() - kBlock, 1, kBlock, file.get());
    bytes.resize(bytes.size() - kBlock + got);
    if (bytes.size() != kBlock) continue;
    if (!is_wanted(bytes)) break;
    make_room(bytes, path);
  } while (got == kBlock);
  if (std::ferror(file.get())) return {{}, std::string("can't be read: ") + std::strerror(errno)};
  return {std::move(bytes), {}};
} catch (const std::bad_alloc&) {
  return {{}, "needs more memory than there is"};
}

}  // namespace tevk

/*
 * Reads whole files or pipes into memory block by block, and writes texts. The overload for a path
 * opens the file, hands it to the one for a stream and closes it afterwards; a stream passed in
 * stays open. Failed reads return no bytes, only the reason.
 */
#include "host/base/file_bytes.h"

#include <sys/stat.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <memory>
#include <new>

#include "host/base/log.h"

namespace tevk {
namespace {

constexpr std::size_t kBlock = 1 << 16;

/// Saves moving a large file again and again while it is read.
void make_room(std::vector<uint8_t>& bytes, FILE* file) {
  constexpr off_t kMostRoom = off_t{1} << 30;
  struct stat status;
  // The extra block is for the loop, which grows by a full block before each read, even the last,
  // short one.
  if (fstat(fileno(file), &status) == 0 && status.st_size <= kMostRoom) bytes.reserve(status.st_size + kBlock);
}

}  // namespace

FileBytes read_bytes(const std::filesystem::path& path, bool (*is_wanted)(std::span<const uint8_t> beginning)) {
  const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
  if (!file) return {{}, std::string("can't be opened: ") + std::strerror(errno)};
  return read_bytes(file.get(), is_wanted);
}

FileBytes read_bytes(FILE* file, bool (*is_wanted)(std::span<const uint8_t> beginning)) try {
  std::vector<uint8_t> bytes;
  std::size_t got = 0;
  do {
    bytes.resize(bytes.size() + kBlock);
    got = std::fread(bytes.data() + bytes.size() - kBlock, 1, kBlock, file);
    bytes.resize(bytes.size() - kBlock + got);
    // A file shorter than one block is never put to is_wanted; a refused one returns its first
    // 65536 bytes without an error.
    if (bytes.size() != kBlock) continue;
    if (!is_wanted(bytes)) break;
    make_room(bytes, file);
  } while (got == kBlock);
  if (std::ferror(file)) return {{}, std::string("can't be read: ") + std::strerror(errno)};
  return {std::move(bytes), {}};
} catch (const std::bad_alloc&) {
  return {{}, "needs more memory than there is"};
}

bool write_text(const std::filesystem::path& path, std::string_view text, std::ios::openmode mode) {
  std::ofstream file(path, std::ios::binary | mode);
  file << text;
  // Flushing first brings out write errors that the buffer would still hide.
  return log_unless_written(file.flush().good(), path);
}

}  // namespace tevk

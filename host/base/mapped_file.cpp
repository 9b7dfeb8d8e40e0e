/*
 * Maps a whole regular file read-only and unmaps it when the object goes.
 */
#include "host/base/mapped_file.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace tevk {

MappedFile::MappedFile(const std::string& path) {
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return;
  struct stat status;
  if (fstat(file, &status) == 0 && S_ISREG(status.st_mode)) {
    const auto size = static_cast<std::size_t>(status.st_size);
    // mmap refuses a length of zero, so an empty file counts as open but has no bytes.
    void* const start = size > 0 ? mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0) : nullptr;
    is_open_ = start != MAP_FAILED;
    if (is_open_) bytes_ = {static_cast<const uint8_t*>(start), size};
  }
  // The mapping stays valid without the descriptor.
  close(file);
}

MappedFile::~MappedFile() {
  if (!bytes_.empty()) munmap(const_cast<uint8_t*>(bytes_.data()), bytes_.size());
}

}  // namespace tevk

/*
 * Loads one data file whole: the constructor maps it, finds the list of blocks behind the lines of
 * text and copies each block into memory of its own, so the mapping can end with the constructor.
 * bytes_at then serves table and record with pointers into these copies. Each check goes through
 * require, which halts with the path of the file.
 */
#include "engine/csel/csel_files.h"

#include <cstring>

#include "engine/model/codes/engine_codes.h"
#include "host/base/errors.h"
#include "host/base/mapped_file.h"
#include "host/base/settings.h"

namespace tevk {
namespace {

/// A block's place in the file.
struct BlockEntry {
  int32_t offset;
  int16_t size;
};
// As on disk, without the padding that BlockEntry may have; hence the fields are read one by one.
constexpr std::size_t kEntryBytes = 6;

template <class T>
T read_number(std::string_view file, std::size_t at) {
  // Copied because the number can stand at an odd address. The caller makes sure that it lies
  // within the file.
  T number;
  std::memcpy(&number, file.data() + at, sizeof number);
  return number;
}

/// Where the number of blocks stands; npos when the lines of text don't end in time.
std::size_t find_block_count(std::string_view header) {
  std::size_t at = 0;
  for (int line = 0; line < kCselHeaderLines; ++line) {
    at = header.find('\r', at);
    if (at == header.npos) return at;
    at += line + 1 < kCselHeaderLines ? 2 : 1;  // the line feed after the last one counts among what is skipped
  }
  // With the last CR at 100, at is 101 here and the count stands at 112.
  return at + kCselCountAfterHeader;
}

std::string file_name(CselFileKind kind, int language) {
  return "tv" + std::string(engine_language_name(language)) + static_cast<char>(kind) + ".bin";
}

}  // namespace

CselFile::CselFile(CselFileKind kind, int language) : kind_(kind), path_(data_file(file_name(kind, language))) {
  const MappedFile mapped(path_);
  require(mapped.is_open(), "can't be opened");
  const std::string_view file(reinterpret_cast<const char*>(mapped.bytes().data()), mapped.bytes().size());
  const std::string_view header = file.substr(0, kCselHeaderBytes);

  const std::size_t count_at = find_block_count(header);
  // npos has to fail the first test, since npos + 4 would wrap round to 3 and pass the second.
  require(count_at < header.size() && count_at + 4 <= header.size(), "has no header");
  const auto count = read_number<int32_t>(file, count_at);
  require(count >= 1 && count <= kMaxCselBlocks, "has a wrong number of blocks");
  // 50 blocks take 300 bytes, so with the count at 200 the list ends at 504 of 512.
  require(count_at + 4 + count * kEntryBytes <= header.size(), "has no room for its list of blocks");

  for (int i = 0; i < count; ++i) {
    const std::size_t entry = count_at + 4 + i * kEntryBytes;
    const BlockEntry block{read_number<int32_t>(file, entry), read_number<int16_t>(file, entry + 4)};
    require(block.offset >= 0 && block.size >= 0 && block.offset + std::size_t(block.size) <= file.size(),
            "is cut short");
    const auto* bytes = reinterpret_cast<const std::byte*>(file.data()) + block.offset;
    blocks_.emplace_back(bytes, bytes + block.size);
  }
}

const std::byte* CselFile::bytes_at(CSEL_PLACE place, std::size_t size, std::size_t alignment) const {
  require(place.block >= 0 && place.block < static_cast<int>(blocks_.size()), "refers to a block that it hasn't got");
  const auto& block = blocks_[place.block];
  require(place.offset >= 0 && place.offset + size <= block.size(), "has a table that ends outside its block");
  // A block's copy starts at an aligned address, so the offset within it is enough to tell.
  require(place.offset % alignment == 0, "has a table at an odd place");
  return block.data() + place.offset;
}

void CselFile::halt(const char* why) const {
  const bool tells_features = kind_ == CselFileKind::candidates || kind_ == CselFileKind::features;
  s_halt(tells_features ? 672 : 760,
         (tells_features ? "0672 fxem_chlang: cannot open binary: " : "csem_init: cannot open binary: ") + path_ + ' ' +
             why);
}

}  // namespace tevk

/*
 * Puts a data file together in memory and writes it in one go: a text header, the number of
 * blocks, a table of their places, then the blocks themselves in the same order.
 */
#include "tools/models/csel/csel_block.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

namespace tevk {
namespace {

template <class T>
void put(std::string& file, T number) {
  // The bytes go out in the order that the machine keeps them in.
  file.append(reinterpret_cast<const char*>(&number), sizeof number);
}

}  // namespace

void write_csel_file(const std::filesystem::path& path, std::span<const CselBlock> blocks) {
  std::string file = "Table classifier, " + path.stem().string() + "\r\n\r\n\r\n\r\n\r";
  static_assert(kCselHeaderLines == 5);
  file.append(kCselCountAfterHeader, '\0');
  // Completes the fifth line end, whose '\r' closes the text above; the rest of the gap stays
  // zero.
  file[file.size() - kCselCountAfterHeader] = '\n';
  put(file, static_cast<int32_t>(blocks.size()));

  constexpr std::size_t kPlaceSize = 6;
  // The first block begins behind the table, which takes 4 bytes of offset and 2 of size for each
  // block.
  std::size_t offset = file.size() + kPlaceSize * blocks.size();
  // Checked before the sizes are narrowed to 16 bits below.
  if (blocks.size() > kMaxCselBlocks || offset > kCselHeaderBytes ||
      std::ranges::any_of(blocks, [](const CselBlock& block) { return block.size() > kMaxCselBlockSize; }))
    throw std::runtime_error("too much for " + path.string());
  for (const CselBlock& block : blocks) {
    put(file, static_cast<int32_t>(offset));
    put(file, static_cast<int16_t>(block.size()));
    offset += block.size();
  }
  for (const CselBlock& block : blocks)
    file.append(reinterpret_cast<const char*>(block.bytes().data()), block.bytes().size());
  // Flushed here so that an error in writing out the buffer is still noticed.
  if (!std::ofstream(path, std::ios::binary).write(file.data(), static_cast<std::streamsize>(file.size())).flush())
    throw std::runtime_error("can't write " + path.string());
}

}  // namespace tevk

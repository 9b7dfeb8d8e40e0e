#include "host/text/packed_words.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <stdexcept>

namespace tevk {
namespace {

/// Each word starts with how many bytes it shares with the last one; a word itself has no bytes as low as that.
constexpr std::size_t kMostShared = 31;
bool starts_word(char byte) { return static_cast<unsigned char>(byte) <= kMostShared; }

constexpr std::string_view kGzipMark = "\x1F\x8B";
constexpr int kGzipWindow = MAX_WBITS + 16;

std::string deflated(std::string text) {
  z_stream stream{};
  if (deflateInit2(&stream, Z_BEST_COMPRESSION, Z_DEFLATED, kGzipWindow, MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY) != Z_OK)
    throw std::runtime_error("can't pack words");
  std::string bytes(deflateBound(&stream, text.size()), '\0');
  stream.next_in = reinterpret_cast<Bytef*>(text.data());
  stream.avail_in = static_cast<uInt>(text.size());
  stream.next_out = reinterpret_cast<Bytef*>(bytes.data());
  stream.avail_out = static_cast<uInt>(bytes.size());
  deflate(&stream, Z_FINISH);
  bytes.resize(stream.total_out);
  deflateEnd(&stream);
  return bytes;
}

/// What could be read.
std::string inflated(std::string bytes) {
  z_stream stream{};
  if (inflateInit2(&stream, kGzipWindow) != Z_OK) return {};
  stream.next_in = reinterpret_cast<Bytef*>(bytes.data());
  stream.avail_in = static_cast<uInt>(bytes.size());
  std::string text;
  std::array<char, 1 << 16> part;
  for (int status = Z_OK; status == Z_OK;) {
    stream.next_out = reinterpret_cast<Bytef*>(part.data());
    stream.avail_out = part.size();
    status = inflate(&stream, Z_NO_FLUSH);
    text.append(part.data(), part.size() - stream.avail_out);
  }
  inflateEnd(&stream);
  return text;
}

}  // namespace

std::string pack_words(std::string_view lines) {
  std::string text;
  std::string_view last;
  while (!lines.empty()) {
    const std::string_view word = lines.substr(0, lines.find('\n'));
    lines.remove_prefix(std::min(word.size() + 1, lines.size()));
    const std::size_t most = std::min({last.size(), word.size(), kMostShared});
    const std::size_t shared = std::mismatch(word.begin(), word.begin() + most, last.begin()).first - word.begin();
    text += static_cast<char>(shared);
    text += word.substr(shared);
    last = word;
  }
  return deflated(std::move(text));
}

std::string unpack_words(std::string bytes) {
  if (!bytes.starts_with(kGzipMark)) return bytes;
  const std::string text = inflated(std::move(bytes));
  std::string lines;
  lines.reserve(4 * text.size());
  std::size_t last = 0;
  for (auto start = text.begin(); start != text.end();) {
    const auto end = std::find_if(start + 1, text.end(), starts_word);
    const std::size_t line = lines.size();
    lines.append(lines, last, *start).append(start + 1, end) += '\n';
    last = line;
    start = end;
  }
  return lines;
}

}  // namespace tevk

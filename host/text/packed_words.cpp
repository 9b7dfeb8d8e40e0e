/*
 * Packs a word list by storing, for each word, a count of the bytes it shares with the one before
 * and then the rest, all under gzip; the reader turns this back into words. It tells packed lists
 * from plain ones by the gzip mark and walks both through the same `read`. Either way it reports
 * how much of the last word comes again, so a caller can keep its work on that part.
 */
#include "host/text/packed_words.h"

#include <libdeflate.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <memory>
#include <stdexcept>

namespace tevk {
namespace {

/// Each word starts with how many bytes it shares with the last one; a word itself has no bytes as low as that.
constexpr std::size_t kMostShared = 31;
bool starts_word(char byte) { return static_cast<unsigned char>(byte) <= kMostShared; }

constexpr std::string_view kGzipMark = "\x1F\x8B";
constexpr int kGzipWindow = MAX_WBITS + 16;

/// How many bytes of a word come again at a place behind it, where so many are left.
std::size_t shared_bytes(std::string_view word, const char* place, std::size_t left) {
  std::size_t i = 0;
  // Compares eight bytes at a time, and may read past the end of the word. That stays inside the
  // text because the word lies before the place in the same buffer, so checking what is left at
  // the place covers both.
  for (uint64_t here, there; i < word.size() && i + sizeof here <= left; i += sizeof here) {
    std::memcpy(&here, word.data() + i, sizeof here);
    std::memcpy(&there, place + i, sizeof there);
    // On a little-endian machine the lowest differing bit lies in the first differing byte:
    // "walking" and "walked" part at bit 32 or above, which gives 4. The bytes behind the word may
    // match too, hence the limit.
    if (here != there) return std::min(i + std::countr_zero(here ^ there) / 8, word.size());
  }
  while (i < std::min(word.size(), left) && word[i] == place[i]) ++i;
  return std::min(i, word.size());
}

std::string deflated(std::string text) {
  z_stream stream{};
  if (deflateInit2(&stream, Z_BEST_COMPRESSION, Z_DEFLATED, kGzipWindow, MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY) != Z_OK)
    throw std::runtime_error("can't pack words");
  // With room for the worst case, a single call of `deflate` can finish the stream.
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

/// Empty when the bytes are damaged.
std::string inflated_at_once(std::string_view bytes) {
  constexpr std::size_t kBestPacked = 1032;
  uint32_t size = 0;  // which the last bytes tell
  if (bytes.size() >= sizeof size) std::memcpy(&size, bytes.end() - sizeof size, sizeof size);
  // Deflate can't shrink data further than about 1032 to 1, so a larger claim is false and mustn't
  // cost the memory: 1000 bytes that claim 2000000 give 1937, more than 1000.
  if (size / kBestPacked > bytes.size()) return {};
  std::string text(size, '\0');
  const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> inflater(
      libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
  const bool is_whole = inflater && libdeflate_gzip_decompress(inflater.get(), bytes.data(), bytes.size(), text.data(),
                                                               size, nullptr) == LIBDEFLATE_SUCCESS;
  return is_whole ? text : std::string();
}

/// What could be read.
std::string inflated(std::string bytes) {
  if (std::string text = inflated_at_once(bytes); !text.empty()) return text;
  z_stream stream{};
  if (inflateInit2(&stream, kGzipWindow) != Z_OK) return {};
  stream.next_in = reinterpret_cast<Bytef*>(bytes.data());
  stream.avail_in = static_cast<uInt>(bytes.size());
  std::string text;
  std::array<char, 1 << 16> part;
  // Ends at the end of the stream as well as at damaged or missing input, and keeps what came out
  // before.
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
    // `last` stays as it is, since the reader won't see this word and counts from the one before
    // it.
    if (word.size() > WordReader::kLongestWord) continue;
    // A higher count would look like a letter to the reader. Of 40 shared bytes, 31 are counted
    // and 9 written again.
    const std::size_t most = std::min({last.size(), word.size(), kMostShared});
    const std::size_t shared = std::mismatch(word.begin(), word.begin() + most, last.begin()).first - word.begin();
    text += static_cast<char>(shared);
    text += word.substr(shared);
    last = word;
  }
  return deflated(std::move(text));
}

// The order of the members matters: `text_` may point into `unpacked_`, which has to be filled
// first.
WordReader::WordReader(std::string_view file)
    : is_packed_(file.starts_with(kGzipMark)),
      unpacked_(is_packed_ ? inflated(std::string(file)) : std::string()),
      text_(is_packed_ ? unpacked_ : file) {}

bool WordReader::read() {
  while (place_ < text_.size()) {
    const std::string_view word = is_packed_ ? next_packed() : next_line();
    // A skipped line leaves `word_` alone, so `shared_` still refers to the last word handed out.
    if (word.empty() || word.size() > kLongestWord) continue;
    word_ = word;
    return true;
  }
  return false;
}

std::string_view WordReader::next_line() {
  const char* const line = text_.data() + place_;
  const std::size_t left = text_.size() - place_;
  const void* const end = std::memchr(line, '\n', left);
  std::size_t length = end ? static_cast<const char*>(end) - line : left;
  shared_ = shared_bytes(word_, line, left);  // no further than the line, as no word has a line end
  place_ += length + 1;
  // The first condition also keeps an empty line from reading the byte before it.
  if (length > shared_ && line[length - 1] == '\r') --length;
  return {line, length};
}

std::string_view WordReader::next_packed() {
  // `letters_` still holds the last word, so its shared front is already in place: after "walk", a
  // 4 and "ing" make "walking". The limit keeps a damaged count within that word.
  shared_ = std::min<std::size_t>(text_[place_++], word_.size());
  std::size_t length = shared_;
  for (; place_ < text_.size() && !starts_word(text_[place_]); ++place_) {
    if (length < letters_.size()) letters_[length++] = text_[place_];
  }
  return {letters_.data(), length};
}

}  // namespace tevk

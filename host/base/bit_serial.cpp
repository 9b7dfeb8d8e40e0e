/*
 * Packs numbers into a stream of bits and takes them out again, highest bit first. Reading moves a
 * bit position over a mapped file or the caller's bytes; writing gathers bits until they fill
 * bytes, which wait in a buffer for the file or for take_written(). Failures are kept in flags
 * until the next reset(). Each create() or open goes through reset(), which first closes and so
 * completes the previous stream.
 */
#include "host/base/bit_serial.h"

#include <algorithm>
#include <cassert>
#include <cstring>
#include <utility>

#include "host/base/log.h"

namespace tevk {
namespace {

constexpr std::size_t kFlushSize = 1 << 16;

/// Numbers of 32 bits, behind `shift` bits of the first byte. They are read from four bytes more.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
void copy_words(const uint8_t* from, int shift, std::span<uint32_t> words) {
  for (std::size_t i = 0; i < words.size(); ++i) {
    uint32_t first, next;
    std::memcpy(&first, from + 4 * i, sizeof first);
    std::memcpy(&next, from + 4 * i + 4, sizeof next);
    // Shifted in two steps because a shift by 32 is undefined: with shift 0 the second number adds
    // nothing, with shift 3 its top 3 bits.
    words[i] = __builtin_bswap32(first) << shift | __builtin_bswap32(next) >> 1 >> (31 - shift);
  }
}

constexpr uint64_t low_bits(int count) { return (uint64_t{1} << count) - 1; }

}  // namespace

void BIT_SERIAL::reset() {
  // Comes first, as it still needs the old file and buffer. It also leaves no pending bits behind.
  close();
  source_ = {};
  position_ = 0;
  short_read_ = false;
  buffer_.clear();
  write_failed_ = false;
}

bool BIT_SERIAL::create(const std::string& path) {
  reset();
  path_ = path;
  file_.reset(std::fopen(path.c_str(), "wb"));
  return log_unless_written(file_ != nullptr, path_);
}

void BIT_SERIAL::create() { reset(); }

bool BIT_SERIAL::open(const std::string& path) {
  reset();
  mapped_ = MappedFile(path);
  source_ = mapped_.bytes();
  return mapped_.is_open();
}

void BIT_SERIAL::open_array(std::span<const uint8_t> bytes) {
  reset();
  source_ = bytes;
}

bool BIT_SERIAL::close() {
  // With 3 bits pending, 5 zeros fill the byte. This has to precede the flush.
  if (pending_count_ > 0) write_bits(0, 8 - pending_count_);
  if (file_) {
    flush();
    // Closing can fail too, since stdio may write its own buffer only now.
    if (std::fclose(file_.release()) != 0) write_failed_ = true;
    log_unless_written(!write_failed_, path_);
  }
  return !write_failed_;
}

uint32_t BIT_SERIAL::read_bits(int width) {
  assert(width >= 0 && width <= 32);
  if (width == 0) return 0;
  const std::size_t byte = position_ / 8;
  if (position_ + width > source_.size() * 8) {
    // A number that doesn't fit whole moves the position to the end, so later reads fail as well.
    position_ = source_.size() * 8;
    short_read_ = true;
    return 0;
  }
  uint64_t word = 0;
  if (byte + 8 <= source_.size()) {
    std::memcpy(&word, source_.data() + byte, 8);
    word = __builtin_bswap64(word);
  } else {
    for (std::size_t i = byte; i < source_.size(); ++i) word |= uint64_t{source_[i]} << (56 - 8 * (i - byte));
  }
  const int shift = static_cast<int>(position_ % 8);
  position_ += width;
  // At most 7 + 32 bits are needed of the 64. For 6 bits from position 5, the word moves down by
  // 53.
  return static_cast<uint32_t>(word >> (64 - shift - width) & low_bits(width));
}

int32_t BIT_SERIAL::read_signed_bits(int width) {
  if (width == 0) return 0;
  const int unused = 32 - width;
  // Moves the sign bit to the top and back: 5 bits of ones give -1.
  return static_cast<int32_t>(read_bits(width) << unused) >> unused;
}

void BIT_SERIAL::read_words(std::span<uint32_t> words) {
  const std::span<const uint8_t> rest = source_.subspan(position_ / 8);
  const int shift = static_cast<int>(position_ % 8);
  // Each word needs 8 bytes from its start, so 12 bytes allow 2 words here. The check for fewer
  // than 8 keeps the subtraction from wrapping; read_bits() does the rest.
  const std::size_t in_reach = rest.size() < 8 ? 0 : std::min(words.size(), rest.size() / 4 - 1);
  copy_words(rest.data(), shift, words.first(in_reach));
  position_ += 32 * in_reach;
  for (uint32_t& word : words.subspan(in_reach)) word = read_bits(32);
}

void BIT_SERIAL::read_bytes(void* to, std::size_t bit_count) {
  uint8_t* bytes = static_cast<uint8_t*>(to);
  if (bit_count >= 8 && position_ % 8 == 0 && position_ + bit_count <= source_.size() * 8) {
    std::memcpy(bytes, source_.data() + position_ / 8, bit_count / 8);
    position_ += bit_count / 8 * 8;
    bytes += bit_count / 8;
    bit_count %= 8;
  }
  for (; bit_count >= 32 && bit_count <= bits_left(); bit_count -= 32, bytes += 4) {
    // Swapped back so that the bytes land in stream order.
    const uint32_t word = __builtin_bswap32(read_bits(32));
    std::memcpy(bytes, &word, sizeof word);
  }
  for (; bit_count >= 8; bit_count -= 8) *bytes++ = static_cast<uint8_t>(read_bits(8));
  if (bit_count > 0) *bytes = static_cast<uint8_t>(read_bits(static_cast<int>(bit_count)));
}

void BIT_SERIAL::skip_bytes(std::size_t bit_count) {
  const std::size_t end = source_.size() * 8;
  // Compared with what is left, so that a huge count can't overflow the position.
  if (bit_count > end - position_) {
    position_ = end;
    short_read_ = true;
  } else {
    position_ += bit_count;
  }
}

void BIT_SERIAL::write_bits(uint32_t value, int width) {
  assert(width >= 0 && width <= 32);
  // At most 7 bits wait from before, so 32 more fit. Bits already written stay above and are cut
  // off by the cast.
  pending_ = pending_ << width | (value & low_bits(width));
  pending_count_ += width;
  while (pending_count_ >= 8) {
    pending_count_ -= 8;
    buffer_.push_back(static_cast<uint8_t>(pending_ >> pending_count_));
  }
  if (file_ && buffer_.size() >= kFlushSize) flush();
}

void BIT_SERIAL::write_bytes(const void* from, std::size_t bit_count) {
  const uint8_t* bytes = static_cast<const uint8_t*>(from);
  for (; bit_count >= 8; bit_count -= 8) write_bits(*bytes++, 8);
  if (bit_count > 0) write_bits(*bytes, static_cast<int>(bit_count));
}

std::vector<uint8_t> BIT_SERIAL::take_written() {
  close();
  return std::exchange(buffer_, {});
}

void BIT_SERIAL::flush() {
  if (std::fwrite(buffer_.data(), 1, buffer_.size(), file_.get()) != buffer_.size()) write_failed_ = true;
  // Cleared even after a failure, which write_failed_ remembers.
  buffer_.clear();
}

}  // namespace tevk

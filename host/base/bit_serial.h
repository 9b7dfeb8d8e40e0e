#pragma once
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "host/base/mapped_file.h"

namespace tevk {

/// A stream of numbers of any width from 0 to 32 bits, the highest bit first. It either reads or writes, on a file or
/// in memory. Readers needn't check each number: past the end everything is 0 and short_read() stays true.
class BIT_SERIAL {
 public:
  BIT_SERIAL() = default;
  ~BIT_SERIAL() { close(); }
  BIT_SERIAL(const BIT_SERIAL&) = delete;
  BIT_SERIAL& operator=(const BIT_SERIAL&) = delete;

  /// Starts to write a file; without a path, a stream in memory that take_written() hands out.
  bool create(const std::string& path);
  void create();
  /// Starts to read a file or bytes in memory, which must outlive the reading.
  bool open(const std::string& path);
  void open_array(std::span<const uint8_t> bytes);
  /// Pads the last byte with zeros. False when something didn't reach the file, now or before.
  bool close();

  uint32_t read_bits(int width);
  /// A number in two's complement of the given width.
  int32_t read_signed_bits(int width);
  /// As many numbers of 32 bits as there is room for.
  void read_words(std::span<uint32_t> words);
  /// Bytes in the order of the memory. Of a last byte that isn't whole, the low bits are kept.
  void read_bytes(void* to, std::size_t bit_count);
  void skip_bytes(std::size_t bit_count);
  /// Everything was read, but for the bits that fill the last byte.
  bool eof() const { return position_ + 8 > source_.size() * 8; }
  bool short_read() const { return short_read_; }
  std::size_t bits_left() const { return source_.size() * 8 - position_; }

  void write_bits(uint32_t value, int width);
  void write_bytes(const void* from, std::size_t bit_count);
  std::vector<uint8_t> take_written();

 private:
  struct FileCloser {
    void operator()(std::FILE* file) const { std::fclose(file); }
  };
  void reset();
  void flush();

  MappedFile mapped_;
  std::span<const uint8_t> source_;
  std::size_t position_ = 0;  // in bits
  bool short_read_ = false;
  std::vector<uint8_t> buffer_;  // what isn't written yet
  std::string path_;             // of the file that is written
  std::unique_ptr<std::FILE, FileCloser> file_;
  uint64_t pending_ = 0;  // bits that don't fill a byte yet, in the low end
  int pending_count_ = 0;
  bool write_failed_ = false;
};

}  // namespace tevk

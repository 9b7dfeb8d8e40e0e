#pragma once
// Records in self-describing bit files. What a record consists of is told once and serves both ways:
//   void transfer(auto& io, RecordOf<I2COORD> auto& point) { RecordFields(io, kPoint)(point.x, point.y); }
// With a RecordWriter for `io` the record is const, with a RecordReader it is filled.
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <span>
#include <type_traits>

#include "engine/model/files/serial_schema.h"
#include "host/base/bit_serial.h"

namespace tevk {

template <class T, class Record>
concept RecordOf = std::same_as<std::remove_const_t<T>, Record>;

class RecordWriter {
 public:
  static constexpr bool kReads = false;

  RecordWriter(BIT_SERIAL& to, std::span<const SerialType> record_types) : file(to), types(record_types) {}

  BIT_SERIAL& file;
  const std::span<const SerialType> types;
  bool has(std::size_t, std::size_t) const { return true; }
  void skip_retired(std::size_t, std::size_t) {}

  template <class T>
  void number(const T& value, int width) {
    file.write_bits(static_cast<uint32_t>(value), width);
  }
  void bytes(const void* data, std::size_t bit_count) { file.write_bytes(data, bit_count); }

  /// The records can't be stored.
  void fail() { failed_ = true; }
  bool ok() const { return !failed_; }

 private:
  bool failed_ = false;
};

/// Reads what the file has. After a failure nothing makes sense any more, but all loops end soon.
class RecordReader {
 public:
  static constexpr bool kReads = true;

  RecordReader(BIT_SERIAL& from, const SERIAL_SCHEMA& schema, std::span<const SerialType> record_types)
      : file(from), types(record_types), schema_(schema), records_left_(from.bits_left() / kLeastRecordBits) {}

  BIT_SERIAL& file;
  const std::span<const SerialType> types;
  bool has(std::size_t type, std::size_t field) const { return schema_.width(type, field) > 0; }
  /// Files from before its retirement have it.
  void skip_retired(std::size_t type, std::size_t field) { file.skip_bytes(schema_.width(type, field)); }

  template <class T>
  void number(T& value, int width) {
    constexpr int kValueBits = 8 * sizeof(T);
    const uint32_t bits = file.read_bits(width);
    value = static_cast<T>(bits);
    if (width > kValueBits && bits >> kValueBits % 32 != 0) fail();
  }
  void bytes(void* data, std::size_t bit_count) { file.read_bytes(data, bit_count); }

  /// How many records follow: none, and a failure, when they are more than the file can hold.
  uint32_t count(int width) { return expect(file.read_bits(width)); }
  uint32_t expect(uint32_t records) {
    if (records > records_left_) {
      fail();
      return 0;
    }
    records_left_ -= records;
    return records;
  }

  void fail() { failed_ = true; }
  bool ok() const { return !failed_ && !file.short_read(); }

 private:
  // No file has smaller ones on average. This bounds the memory that a damaged file can ask for.
  static constexpr std::size_t kLeastRecordBits = 16;

  const SERIAL_SCHEMA& schema_;
  std::size_t records_left_;
  bool failed_ = false;
};

/// Makes the records that are read into lists; those that live in pools have versions of their own.
template <class Record>
Record* new_record() {
  return new Record;
}

/// The fields of one record, in the order of its type.
template <class Io>
class RecordFields {
 public:
  RecordFields(Io& io, std::size_t type, std::size_t first = 0) : io_(io), type_(type), at_(first) {}

  /// Goes on to the next field that isn't retired. Its width, or 0 when the file leaves it out.
  int next() {
    const SerialType fields = io_.types[type_];
    for (; fields[at_].width <= 0; ++at_) io_.skip_retired(type_, at_);
    const int width = io_.has(type_, at_) ? fields[at_].width : 0;
    ++at_;
    return width;
  }

  /// A field for each value: whole and real numbers, and records.
  template <class... Values>
  void operator()(Values&... values) {
    (one(values), ...);
  }
  /// A number that is negative now and then in fewer bits than its type has.
  void signed_number(auto& value) {
    const int width = next();
    if (width == 0) return;
    io_.number(value, width);
    if constexpr (Io::kReads) {
      if (value >> (width - 1) & 1) value -= 1 << width;
    }
  }
  /// A number or enumerator from 0 to `last`.
  template <class T>
  void limited(T& value, std::type_identity_t<std::remove_const_t<T>> last) {
    const int width = next();
    if (width == 0) return;
    io_.number(value, width);
    if constexpr (Io::kReads) {
      if (value > last) io_.fail();
    }
  }
  /// A field for each bit.
  template <class... Bits>
  void flags(auto& word, Bits... bits) {
    (flag(word, bits), ...);
  }
  void list(auto& records) {
    if (next() == 0) return;
    if constexpr (Io::kReads) {
      using Record = typename std::remove_reference_t<decltype(records)>::Item;
      for (uint32_t left = io_.count(32); left > 0 && io_.ok(); --left) {
        Record* record = new_record<Record>();
        records.append_at_end(record);
        transfer(io_, *record);
      }
    } else {
      io_.number(records.size(), 32);
      for (const auto* record : records) transfer(io_, *record);
    }
  }

 private:
  template <class T>
  void one(T& value) {
    const int width = next();
    if (width == 0) return;
    if constexpr (std::is_floating_point_v<T>) {
      width == 64 ? image<double>(value) : image<float>(value);
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
      io_.number(value, width);
    } else {
      transfer(io_, value);
    }
  }
  template <class Image>
  void image(auto& value) {
    Image bits = static_cast<Image>(value);
    io_.bytes(&bits, 8 * sizeof bits);
    if constexpr (Io::kReads) value = bits;
  }
  template <class E>
  void flag(auto& word, E bit) {
    const int width = next();
    if (width == 0) return;
    bool is_set = word.has(bit);
    io_.number(is_set, width);
    if constexpr (Io::kReads) word.set(bit, is_set);
  }

  Io& io_;
  std::size_t type_;
  std::size_t at_;
};

}  // namespace tevk

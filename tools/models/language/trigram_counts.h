#pragma once
// Counts which characters follow each other in text, and makes "vtdata.bin" of that.
#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tevk {

/// How often any three classes of an alphabet stand side by side.
class TrigramTable {
 public:
  explicit TrigramTable(std::size_t class_count)
      : class_count_(class_count), counts_(class_count * class_count * class_count) {}

  std::size_t class_count() const { return class_count_; }
  /// By class of the third.
  std::span<double> row(std::size_t first, std::size_t second) {
    return std::span(counts_).subspan((first * class_count_ + second) * class_count_, class_count_);
  }
  std::span<const double> row(std::size_t first, std::size_t second) const {
    return const_cast<TrigramTable*>(this)->row(first, second);
  }

 private:
  std::size_t class_count_;
  std::vector<double> counts_;
};

class TrigramCounts {
 public:
  /// Each character counts `weight` times. White space of any length and kind is one space.
  void add(std::u16string_view text, double weight);
  bool write(const std::string& path) const;

 private:
  TrigramTable shapes_{25}, letters_{67}, coarse_{35};
};

}  // namespace tevk

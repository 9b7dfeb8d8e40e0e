#pragma once
#include <bit>
#include <cstdint>
#include <iterator>
#include <span>
#include <utility>

namespace tevk {

/// Random numbers that are the same on every machine. Neighbouring seeds give unrelated ones.
class Random {
 public:
  explicit Random(uint64_t seed) : state_(seed) {}

  uint64_t next() {
    uint64_t z = state_ += 0x9E3779B97F4A7C15;
    z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9;
    z = (z ^ z >> 27) * 0x94D049BB133111EB;
    return z ^ z >> 31;
  }
  /// Both ends included.
  int between(int least, int most) {
    return least + static_cast<int>(next() % static_cast<uint64_t>(most - least + 1));
  }
  /// True once in so many times.
  bool one_in(int times) { return between(1, times) == 1; }
  /// Around 0, normally distributed: the ones among 64 random bits have a standard deviation of 4.
  int normal(int deviation) { return (std::popcount(next()) - 32) * deviation / 4; }
  template <class Items>
  const auto& one_of(const Items& items) {
    return items[next() % std::size(items)];
  }
  template <class Item>
  void shuffle(std::span<Item> items) {
    for (std::size_t left = items.size(); left > 1; --left) std::swap(items[left - 1], items[next() % left]);
  }

 private:
  uint64_t state_;
};

}  // namespace tevk

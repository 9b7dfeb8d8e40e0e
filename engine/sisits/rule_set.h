/*
 * A set of rule numbers, one bit each in two 64-bit words, so that adding, testing, intersecting
 * and subtracting need no loop over the rules, even at compile time.
 */
#pragma once
#include <bit>
#include <cstdint>
#include <initializer_list>

namespace tevk {

constexpr int kRuleCount = 89;

class RuleSet {
 public:
  constexpr RuleSet() = default;
  constexpr RuleSet(std::initializer_list<int> rules) {
    for (const int rule : rules) add(rule);
  }
  static constexpr RuleSet all() {
    RuleSet set;
    for (int rule = 0; rule < kRuleCount; ++rule) set.add(rule);
    return set;
  }

  // The range isn't checked: a number has to lie between 0 and 127. Rule 70 goes to bit 6 of
  // words_[1].
  constexpr void add(int rule) { words_[rule / 64] |= bit_of(rule); }
  constexpr RuleSet& operator&=(const RuleSet& other) {
    for (int i = 0; i < 2; ++i) words_[i] &= other.words_[i];
    return *this;
  }
  // `other` is a copy, so narrowing it leaves both operands as they were.
  constexpr RuleSet operator&(RuleSet other) const { return other &= *this; }
  constexpr RuleSet without(const RuleSet& other) const {
    RuleSet set;
    for (int i = 0; i < 2; ++i) set.words_[i] = words_[i] & ~other.words_[i];
    return set;
  }
  constexpr bool has(int rule) const { return (words_[rule / 64] & bit_of(rule)) != 0; }
  /// The one with the lowest number; -1 when there is none.
  constexpr int first() const {
    if (words_[0] != 0) return std::countr_zero(words_[0]);
    return words_[1] != 0 ? 64 + std::countr_zero(words_[1]) : -1;
  }

 private:
  static constexpr uint64_t bit_of(int rule) { return uint64_t{1} << (rule % 64); }

  uint64_t words_[2] = {};
};

}  // namespace tevk

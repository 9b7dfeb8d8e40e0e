#pragma once
// A word of named bits. The enumerators of E are the bits; the word has the size of E's type, so that it can stand in
// stored records.
#include <type_traits>

namespace tevk {

template <class E>
class Flags {
 public:
  using Word = std::underlying_type_t<E>;

  constexpr Flags() = default;
  constexpr Flags(E bit) : word_(static_cast<Word>(bit)) {}
  constexpr explicit Flags(Word word) : word_(word) {}

  constexpr Word word() const { return word_; }
  constexpr bool any() const { return word_ != 0; }
  constexpr bool has(E bit) const { return has_any(bit); }
  /// Whether at least one of the bits is set.
  constexpr bool has_any(Flags bits) const { return (word_ & bits.word_) != 0; }
  constexpr void set(Flags bits, bool on = true) {
    word_ = static_cast<Word>(on ? word_ | bits.word_ : word_ & ~bits.word_);
  }
  constexpr void clear(Flags bits) { set(bits, false); }

  constexpr Flags operator|(Flags b) const { return Flags(static_cast<Word>(word_ | b.word_)); }
  constexpr Flags operator&(Flags b) const { return Flags(static_cast<Word>(word_ & b.word_)); }
  constexpr bool operator==(const Flags&) const = default;

 private:
  Word word_ = 0;
};

}  // namespace tevk

#pragma once
// Set operators for enum classes whose values are bits.
#include <type_traits>

namespace tevk {

/// Specialise as true next to the enum that is to get the operators.
template <class E>
inline constexpr bool kIsFlagSet = false;

template <class E>
concept FlagSet = std::is_enum_v<E> && kIsFlagSet<E>;

template <FlagSet E>
constexpr auto flag_bits(E flags) {
  return static_cast<std::underlying_type_t<E>>(flags);
}
template <FlagSet E>
constexpr E operator|(E a, E b) {
  return static_cast<E>(flag_bits(a) | flag_bits(b));
}
template <FlagSet E>
constexpr E operator&(E a, E b) {
  return static_cast<E>(flag_bits(a) & flag_bits(b));
}
template <FlagSet E>
constexpr E operator~(E a) {
  return static_cast<E>(~flag_bits(a));
}
template <FlagSet E>
constexpr E& operator|=(E& a, E b) {
  return a = a | b;
}
template <FlagSet E>
constexpr E& operator&=(E& a, E b) {
  return a = a & b;
}

/// True when any of the bits is set.
template <FlagSet E>
constexpr bool has_any(E flags, E mask) {
  return flag_bits(flags & mask) != 0;
}
template <FlagSet E>
constexpr void set_flags(E& flags, E mask, bool on) {
  flags = on ? flags | mask : flags & ~mask;
}

}  // namespace tevk

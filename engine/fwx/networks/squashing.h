#pragma once
#include <cstdint>
#include <span>

namespace tevk {

/// -499..499 for any value, in an S: what a unit of a network hands on.
int fwx_squash(int value);
/// The same for many values.
void fwx_squash(std::span<const int> values, std::span<int16_t> squashed);

}  // namespace tevk

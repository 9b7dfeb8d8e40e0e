/*
 * Looks the squashing curve up in a table that is computed once at program start. make_table fills
 * the half from 0 to 511, kSquashed mirrors it with the sign turned, and both forms of fwx_squash
 * find their entry through place_of.
 */
#include "engine/fwx/networks/squashing.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace tevk {
namespace {

constexpr int kValues = 512;

struct FixedValue {
  int at;
  int squashed;
};
// The curve is that of tanh, moved a little to run through these.
constexpr FixedValue kFixed[] = {{0, 0},     {1, 2},     {2, 5},     {10, 29},   {50, 143},  {100, 264},
                                 {200, 414}, {250, 451}, {300, 473}, {400, 492}, {500, 499}, {511, 499}};

double plain_curve(int value) { return 500 * std::tanh(value / 170.0); }

std::array<int, kValues> make_table() {
  std::array<int, kValues> table{};
  for (std::size_t i = 1; i < std::size(kFixed); ++i) {
    const FixedValue from = kFixed[i - 1], to = kFixed[i];
    // How far the curve misses the fixed points at both ends; between them the correction runs in
    // a straight line. At 150 it is halfway between -0.31 and 0.83, so 353.80 + 0.26 rounds to
    // 354.
    const double move_from = from.squashed - plain_curve(from.at), move_to = to.squashed - plain_curve(to.at);
    for (int at = from.at; at <= to.at; ++at) {
      const double move = move_from + (move_to - move_from) * (at - from.at) / (to.at - from.at);
      table[at] = std::min(static_cast<int>(std::lround(plain_curve(at) + move)), 499);
    }
  }
  return table;
}

/// From -511 on.
const std::array<int, 2 * kValues> kSquashed = [] {
  const std::array<int, kValues> table = make_table();
  std::array<int, 2 * kValues> squashed{};
  for (int i = 0; i < kValues; ++i) {
    // The value for 0 stands at 511 and the one for -511 at 0.
    squashed[kValues - 1 + i] = table[i];
    squashed[kValues - 1 - i] = -table[i];
  }
  return squashed;
}();

/// Where the value for it stands.
int place_of(int value) { return std::clamp(value, 1 - kValues, kValues - 1) + kValues - 1; }

}  // namespace

int fwx_squash(int value) { return kSquashed[place_of(value)]; }

#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
void fwx_squash(std::span<const int> values, std::span<int16_t> squashed) {
  const int* const from = values.data();
  int16_t* const to = squashed.data();
  // squashed needs room for as many numbers as values has.
  for (std::size_t i = 0; i < values.size(); ++i) to[i] = static_cast<int16_t>(kSquashed[place_of(from[i])]);
}

}  // namespace tevk

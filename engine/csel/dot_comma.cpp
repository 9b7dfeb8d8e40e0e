/*
 * Tells a full stop from a comma by multiplying, for each mark, how often five features of the
 * glyph are seen with it. Upper share, busy zones and asymmetry come from the zones, depth and
 * slimness from the glyph's size and lines. csel_dot_comma looks each feature up in its table,
 * csel_posterior turns the two products into shares of 1000, and a mark is answered only from 981
 * on.
 */
#include "engine/csel/dot_comma.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <optional>
#include <span>

namespace tevk {
namespace {

/// How often a value of a feature is seen with each mark.
struct Likelihoods {
  int full_stop = 0;
  int comma = 0;
};

template <std::size_t N>
struct LikelihoodTable {
  std::array<uint16_t, N> full_stop;
  std::array<uint16_t, N> comma;

  Likelihoods operator[](int value) const {
    // Values past the end share the last entry; a negative one must not get here.
    const int i = std::min(value, static_cast<int>(N) - 1);
    return {full_stop[i], comma[i]};
  }
};

constexpr LikelihoodTable<14> kUpperShare{{0, 0, 0, 1, 1, 1, 21, 196, 569, 187, 23, 1, 1, 0},
                                          {0, 0, 0, 0, 1, 1, 1, 7, 138, 393, 313, 121, 23, 1}};
constexpr LikelihoodTable<12> kDepth{{515, 43, 16, 6, 4, 3, 1, 1, 1, 1, 1, 1},
                                     {31, 32, 134, 417, 307, 39, 8, 2, 2, 1, 1, 1}};
constexpr Likelihoods kAboveBaseline{394, 8};
constexpr LikelihoodTable<19> kSlimness{{0, 1, 2, 191, 498, 271, 25, 7, 3, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0},
                                        {0, 1, 1, 5, 14, 99, 249, 330, 151, 72, 46, 10, 11, 3, 2, 1, 1, 1, 1}};
constexpr int kFewestBusyZones = 15;  // fewer are seen with neither
constexpr LikelihoodTable<26> kBusyZones{
    {0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 8, 9, 30, 19, 71, 51, 122, 102, 219, 117, 134, 34, 73},
    {1, 1, 1, 1, 2, 1, 4, 4, 9, 14, 15, 26, 35, 53, 71, 90, 99, 123, 104, 101, 76, 72, 47, 24, 14, 3}};
constexpr LikelihoodTable<26> kAsymmetry{
    {146, 141, 206, 115, 120, 96, 56, 35, 40, 17, 8, 3, 4, 4, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0},
    {2, 2, 10, 17, 22, 35, 33, 30, 43, 42, 40, 47, 48, 57, 51, 51, 51, 51, 48, 43, 31, 26, 22, 20, 23, 20}};

/// Zones that mirror each other, from top to bottom or from left to right.
constexpr uint8_t kMirroredZones[][2] = {{2, 37},  {7, 32},  {12, 27}, {17, 22}, {11, 26}, {10, 25}, {0, 35},  {1, 3},
                                         {13, 28}, {5, 30},  {6, 31},  {14, 29}, {26, 28}, {8, 33},  {1, 36},  {25, 29},
                                         {9, 34},  {31, 33}, {3, 38},  {30, 34}, {4, 39},  {36, 38}, {35, 39}, {16, 18},
                                         {15, 19}, {16, 21}, {15, 20}, {18, 23}, {21, 23}, {11, 13}, {19, 24}, {10, 14},
                                         {20, 24}, {0, 4},   {5, 9},   {6, 8}};

/// The share of the ink in the upper half, in 16ths.
int csel_upper_share(const GlyphZones& zones) {
  const auto middle = zones.begin() + kZoneCount / 2;
  const int upper = std::accumulate(zones.begin(), middle, 0);
  const int all = std::accumulate(middle, zones.end(), upper);
  // Rounded: 300 of 1000 gives (500 + 4800) / 1000 = 5. Ink in the upper half alone gives 16,
  // which the table reads as its last entry.
  return all ? (all / 2 + 16 * upper) / all : 0;
}

int csel_busy_zones(const GlyphZones& zones) {
  return static_cast<int>(std::ranges::count_if(zones, [](uint8_t zone) { return zone > 5; }));
}

int csel_symmetry_level(const GlyphZones& zones) {
  int squares = 0;
  for (const auto [one, other] : kMirroredZones) {
    const int difference = zones[one] - zones[other];
    squares += difference * difference;
  }
  // Grows as the mirrored zones differ: ten pairs that are 64 apart sum to 40960, which is level
  // 20.
  return squares >> 11;
}

/// By how far it hangs below the baseline, in 8ths of its height.
std::optional<Likelihoods> depth_likelihoods(const CSEL_GLYPH& glyph) {
  if (!glyph.lines_known) return {};
  // With height 8 and baseline 5, two rows hang below: (16 + 4) / 8 = 2. The division rounds
  // towards 0, so a glyph that ends just above the baseline still gets 0. A negative depth can't
  // index the table and takes kAboveBaseline.
  const int depth = (8 * (glyph.height - glyph.lines.baseline - 1) + glyph.height / 2) / glyph.height;
  return depth < 0 ? kAboveBaseline : kDepth[depth];
}

/// A product that stays small: what would make it too large is kept apart.
struct LikelihoodProduct {
  int product = 1;
  int factor = 1;

  void multiply(int likelihood) {
    // Fits an int, so that the product can't overflow.
    constexpr int limit = 1'600'000'000;
    if (!product) return;
    if (likelihood <= limit / product)
      product *= likelihood;
    else
      factor *= likelihood;
  }
};

/// In per mille; 0 for both when neither is likely at all.
Likelihoods csel_posterior(std::span<const Likelihoods> features) {
  LikelihoodProduct full_stop, comma;
  for (const Likelihoods& feature : features) {
    full_stop.multiply(feature.full_stop);
    comma.multiply(feature.comma);
  }
  const auto without = [](int product, int factor) { return factor > 1 ? (product + factor / 2) / factor : product; };
  // Dividing each product by the other mark's factor, rather than multiplying it by its own, keeps
  // the ratio of the two and stays within an int.
  const int stops = without(full_stop.product, comma.factor);
  const int commas = without(comma.product, full_stop.factor);
  // In thousandths, so that the divisions below give per mille: 1,200,000 against 20,000 makes
  // 1220, and shares of 983 and 16. Two products below 500 make 0, and so no answer.
  const int sum = (stops + 500) / 1000 + (commas + 500) / 1000;
  return sum ? Likelihoods{stops / sum, commas / sum} : Likelihoods{};
}

}  // namespace

uint16_t csel_dot_comma(const CSEL_GLYPH& glyph, const GlyphZones& zones) {
  const int busy_zones = csel_busy_zones(zones);
  // Also keeps the index into kBusyZones from falling below 0; its 26 entries stand for 15 to 40
  // zones.
  if (busy_zones < kFewestBusyZones) return 0;
  // Four times the height for the width, rounded: 10 wide and 12 high gives (5 + 48) / 10 = 5.
  const int slimness = (glyph.width / 2 + 4 * glyph.height) / glyph.width;
  // Without known lines, depth counts 1 for both marks and leaves their ratio alone.
  const std::array features{kUpperShare[csel_upper_share(zones)], depth_likelihoods(glyph).value_or(Likelihoods{1, 1}),
                            kSlimness[slimness], kBusyZones[busy_zones - kFewestBusyZones],
                            kAsymmetry[csel_symmetry_level(zones)]};
  const Likelihoods posterior = csel_posterior(features);
  if (posterior.comma >= 981) return ',';
  return posterior.full_stop > 980 ? '.' : 0;
}

}  // namespace tevk

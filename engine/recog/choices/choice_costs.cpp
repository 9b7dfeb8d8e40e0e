/*
 * Puts the distances of different classifiers on one logarithmic cost scale, so that their
 * readings can be compared. Known shares of right choices at a few distances are spread into
 * tables when the program starts; choice_cost then looks up a raw choice's distance, or unpacks
 * the cost that a scored choice carries. choice_word_cost adds what the context says, and
 * cost_band coarsens a cost to a digit for the model's trees.
 */
#include "engine/recog/choices/choice_costs.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstddef>
#include <initializer_list>

#include "engine/model/groups/char_group.h"

namespace tevk {
namespace {

constexpr int kFirstSpecialDistance = 125;  // no opinion, reject, none
// Both lie far below the worst cost in the tables, about -124750 for 3 right of 100. A reference
// reading comes just behind a look-alike.
constexpr int kLookAlikeCost = -561151;
constexpr int kReferenceCost = -561152;
constexpr unsigned kFirstBand = 2500;

/// How many of a hundred first choices are right at a distance.
struct Share {
  int distance;
  int right;
};

/// The costs of the distances 0 to 124, straight lines between the known shares.
class CostTable {
 public:
  // Shares must rise by distance and begin at 0, as the entry before `next` is read. CSEL has -358
  // at 0 and -1452 at 2, so 1 gets -905. Beyond the last share its cost stays.
  CostTable(std::initializer_list<Share> shares) {
    const Share* next = shares.begin();
    for (int distance = 0; distance < kFirstSpecialDistance; ++distance) {
      while (next != shares.end() && next->distance < distance) ++next;
      if (next == shares.end()) {
        costs_[distance] = cost_of(next[-1]);
      } else if (next->distance == distance) {
        costs_[distance] = cost_of(*next);
      } else {
        const Share& last = next[-1];
        const double part = static_cast<double>(distance - last.distance) / (next->distance - last.distance);
        costs_[distance] = static_cast<int>(std::lerp(cost_of(last), cost_of(*next), part));
      }
    }
  }
  int operator[](int distance) const { return costs_[static_cast<std::size_t>(std::max(distance, 0))]; }

 private:
  static int cost_of(const Share& share) {
    return static_cast<int>(std::lround(81920 * std::log10(share.right / 100.0)));
  }

  std::array<int, kFirstSpecialDistance> costs_{};
};

const CostTable csel_costs{{0, 99}, {2, 96}, {5, 89}, {9, 74}, {13, 63}, {19, 40}, {27, 20}, {36, 8}};
// Of all its readings: the second ones lie near
const CostTable fwx_costs{{0, 99},  {10, 98}, {14, 96}, {19, 90}, {24, 83}, {29, 73},
                          {39, 47}, {49, 26}, {59, 11}, {69, 6},  {79, 3}};
const CostTable sisits_costs{{0, 96}, {16, 89}, {63, 20}};
const CostTable stpm_costs{{0, 99}, {63, 89}};
const CostTable amm_costs{{0, 99}, {63, 96}};

// The pieces meet at their borders: at 40 both (16 - 40) * 10 and 3760 - 4000 give -240.
int pcc_cost(int distance) {
  if (distance < 10) return -distance;
  if (distance < 20) return 20 - 3 * distance;
  if (distance < 40) return (16 - distance) * 10;
  if (distance < 70) return 3760 - 100 * distance;
  return 66760 - 1000 * distance;
}

}  // namespace

int choice_cost(const CHOICE& choice) {
  // Kept in tenths: -12345 is stored as -1234 and comes back as -12340.
  if (choice.flags.has(ChoiceFlag::scored)) return choice.CLP * 10;
  // Also keeps the lookups below within the tables, which end at 124.
  if (choice.D >= kFirstSpecialDistance) return kNoCost;
  switch (choice.source) {
    case CHOICE_SOURCE::CSEL:
      return csel_costs[choice.D];
    case CHOICE_SOURCE::PCC:
      return pcc_cost(choice.D);
    case CHOICE_SOURCE::SISITS:
      return sisits_costs[choice.D];
    case CHOICE_SOURCE::FWX:
      return fwx_costs[choice.D];
    case CHOICE_SOURCE::STPM:
      return stpm_costs[choice.D];
    case CHOICE_SOURCE::AMM:
      return amm_costs[choice.D];
    case CHOICE_SOURCE::WILDCARD:
    case CHOICE_SOURCE::AMBI:
      return kLookAlikeCost;
    case CHOICE_SOURCE::GTRUTH:
      return kReferenceCost;
    default:
      return -choice.D;
  }
}

int choice_word_cost(const CHOICE& choice, const CHAR_RESULT& result) {
  if (!result.first_group || !result.end_group || result.first_group->space_kind != BreakKind::none) return 0;
  if (choice.flags.has(ChoiceFlag::scored)) return result.least_context_cost + choice_cost(choice);
  return choice_cost(choice) + result.context_cost + result.second_context_cost;
}

int cost_band(int cost, int bands) {
  // A limit itself belongs to the better band.
  const auto beyond = static_cast<unsigned>(std::max(-1 - cost, 0));
  // -2500 gives band 0, -2501 band 1, -5001 band 2 and -10001 band 3; with six bands, whatever is
  // below -40000 falls into band 5.
  return std::min(static_cast<int>(std::bit_width(beyond / kFirstBand)), bands - 1);
}

}  // namespace tevk

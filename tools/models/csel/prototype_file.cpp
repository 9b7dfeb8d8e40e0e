/*
 * Writes the learnt prototypes of each class together with limits on their distances. The first
 * block holds one record for each class, and the blocks after it hold the lists that these records
 * point to by block and offset. The records are therefore added last, when all places are known.
 */
#include <algorithm>
#include <cmath>

#include "tools/models/csel/csel_block.h"
#include "tools/models/csel/language_files.h"
#include "tools/models/csel/text_shares.h"

namespace tevk {
namespace {

// Distances
constexpr int kNear = 220;  // what is farther isn't the character
constexpr int kSure = 70;   // what is nearer surely is, unless letters of other classes come as near
constexpr int kJoin = 120;  // what is farther may be a part of a character

// Expects a shape in whole steps, with zones from 0 to 15, since two of them share a byte: a low
// zone of 3 and a high one of 10 give 0xA3.
CSEL_PROTOTYPE stored_prototype(const Shape& shape) {
  CSEL_PROTOTYPE stored;
  stored.aspect = static_cast<uint8_t>(shape.back() / (kShapeUnit / 2));
  const auto step = [&](int zone) { return static_cast<int>(shape[zone] / kShapeUnit); };
  std::ranges::transform(kZonePairs, stored.zone_pairs.begin(), [&](const ZonePair& pair) {
    return static_cast<uint8_t>(step(pair.low) | step(pair.high) << 4);
  });
  return stored;
}

// The rarer the character, the nearer a glyph must come to be sure. With a share of 750,
// log2(12000 / 750) is 4, so 70 shrinks by 12 to 58, if no foreign letter is nearer than 70. The
// limits are then -220, 162 and 62, each times 64.
CSEL_LIMITS limits(const LearntPrototype& prototype, uint16_t code) {
  // Nothing but a sure match overrules a dash
  const bool is_against_dash = code == '~' || code == '=';
  const double rarity = std::log2(12000.0 / text_share(code));
  const int sure = is_against_dash
                       ? std::min(2 * kSure, prototype.nearest_foreign)
                       : std::min(kSure, prototype.nearest_foreign) - static_cast<int>(std::lround(3 * rarity));
  const auto stored = [](int distance) { return static_cast<int16_t>(64 * distance); };
  return {stored(-kNear), stored(kNear - sure), stored(std::max(0, kJoin - sure))};
}

}  // namespace

void write_prototype_file(const std::filesystem::path& path, std::span<const LearntPrototype> prototypes,
                          std::span<const LearnedClass> classes) {
  std::vector<CselBlock> blocks(2);
  std::vector<CSEL_CLASS> records(classes.size());
  for (std::size_t i = 0; i < classes.size(); ++i) {
    std::vector<CSEL_PROTOTYPE> stored;
    std::vector<CSEL_LIMITS> stored_limits;
    for (const LearntPrototype& prototype : prototypes) {
      if (prototype.shape_class != static_cast<int>(i)) continue;
      stored.push_back(stored_prototype(prototype.shape));
      stored_limits.push_back(limits(prototype, classes[i][0]));
    }
    // Counts both lists of the class, so that a new block is opened before the first of them and
    // the two never end up in different blocks.
    const std::size_t size = stored.size() * (sizeof(CSEL_PROTOTYPE) + sizeof(CSEL_LIMITS)) + 8;
    if (blocks.back().size() + size > kMaxCselBlockSize) blocks.emplace_back();
    const auto add = [&](const auto& list) {
      return CSEL_PLACE{static_cast<int16_t>(blocks.size() - 1), blocks.back().add(list).offset};
    };
    records[i].prototypes = add(stored);
    records[i].limits = add(stored_limits);
    records[i].count = static_cast<int16_t>(stored.size());
  }
  blocks[0].add(records);
  write_csel_file(path, blocks);
}

}  // namespace tevk

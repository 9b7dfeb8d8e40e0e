/*
 * Gives a size record the heights and the descender it lacks, first from measured records nearby
 * and only then by fixed ratios. Both entry points look for the closest record in one place after
 * another and stop at the first top-up that leaves nothing unknown; samples gained on the way
 * stay. Derived values are stored with kKnownCount samples, so later checks take them for known
 * ones. best_text_size_of_chain changes the record inside its list, and complete_text_size turns
 * to it when its search has settled no x-height.
 */
#include <algorithm>
#include <array>
#include <utility>

#include "engine/blocking/sizes/text_size.h"

namespace tevk {
namespace {

/// A height without a sample of its own, as certain as a known one.
void derive_height(TEXT_SIZE& size, SizeHeight which, double height) {
  // The extra 1 keeps the sum of squares above the count times the squared height: 20 gives 10 *
  // 400 + 1 = 4001.
  set_samples(size, which, {height, height * height * kKnownCount + 1, kKnownCount});
}

void fill_descender(TEXT_SIZE& size) {
  // A tentative count is negative, so such a descender is replaced too. The half is taken of the
  // final x-height, which must be settled first.
  if (size.descender_count > 0) return;
  size.descender = size.x_height / 2;
  size.descender_count = kKnownCount;
}

void finish_from(TEXT_SIZE& size, SizeHeight known) {
  const SizeHeight other = known == SizeHeight::x ? SizeHeight::cap : SizeHeight::x;
  // The other height stays only if it is known and the pair is plausible: beside a known x-height
  // of 20, a cap height below 23.8 is replaced by 27.
  const bool agree = samples_of(size, other).count >= kKnownCount && size.cap_height >= kLeastCapToX * size.x_height;
  if (!agree) {
    derive_height(size, other, known == SizeHeight::x ? size.x_height * kCapToX : size.cap_height / kCapToX);
  }
  fill_descender(size);
}

TEXT_SIZE* best_supported(const DLIST<TEXT_SIZE>& sizes) {
  TEXT_SIZE* best = nullptr;
  int most = 0;
  for (TEXT_SIZE* size : sizes) {
    // Tentative counts are negative and never exceed 0, so a list with nothing else yields null.
    // Equal counts keep the earlier record.
    const int count = std::max(size->x_height > 0 ? size->x_count : 0, size->cap_height > 0 ? size->cap_count : 0);
    if (count <= most) continue;
    most = count;
    best = size;
  }
  return best;
}

bool is_supported(const TEXT_SIZE& size) { return std::max(size.x_count, size.cap_count) >= kKnownCount; }

/// The sizes around a line, from near to far.
using Surroundings = std::array<SizePlace, 5>;

bool top_up_from_closest(TEXT_SIZE& size, SizeHeight by, const Surroundings& places) {
  const SizeValue value = by == SizeHeight::x ? SizeValue::x_height : SizeValue::cap_height;
  return std::ranges::any_of(places, [&](SizePlace place) {
    // The height is read anew for every place, since a partial top-up may have moved it.
    const TEXT_SIZE* closest = closest_text_size(place, value, samples_of(size, by).height);
    return closest && top_up_text_size(size, *closest);
  });
}

TEXT_SIZE* match_of_doubtful(TEXT_SIZE& size, SizePlace place) {
  if (size.cap_count < 0 || size.x_count < 0) return fitting_text_size(size, place);
  if (size.x_count > 0 && size.cap_count <= size.x_count) {
    return closest_text_size(place, SizeValue::x_height, size.x_height);
  }
  return closest_text_size(place, SizeValue::cap_height, size.cap_height);
}

void confirm_heights(TEXT_SIZE& size) {
  size.x_count = -size.x_count;
  size.cap_count = -size.cap_count;
}

/// For a record without a confirmed height.
bool top_up_doubtful(TEXT_SIZE& size, const Surroundings& places) {
  constexpr int kFirstWide = 3;  // of the places beyond the region
  for (int i = 0; i < static_cast<int>(places.size()); ++i) {
    const bool is_tentative = size.x_count < 0 || size.cap_count < 0;
    // Before the search goes beyond the region, enough tentative samples together vouch for the
    // heights: counts of -6 and -5 make 11 and become 6 and 5.
    if (i == kFirstWide && is_tentative && -(size.x_count + size.cap_count) >= kKnownCount) confirm_heights(size);
    const TEXT_SIZE* match = match_of_doubtful(size, places[i]);
    if (match && top_up_text_size(size, *match)) return true;
  }
  return false;
}

}  // namespace

BestTextSize best_text_size_of_chain(const TextSizeChain& chain) {
  TEXT_SIZE* best = nullptr;
  int level = 0;
  for (; level < static_cast<int>(chain.size()); ++level) {
    best = best_supported(*chain[level]);
    if (best && is_supported(*best)) break;
  }
  // Without a break, level is 3 and best comes from the last list alone. The new record belongs to
  // that list and ends up with heights of 20 and 27 and a descender of 10.
  if (!best) {
    best = new TEXT_SIZE;
    derive_height(*best, SizeHeight::x, kDefaultXHeight);
    chain.back()->append_at_end(best);
  }
  if (text_size_has_heights(*best)) return {best, level};

  for (int later = level + 1; later < static_cast<int>(chain.size()); ++later) {
    const bool by_cap = best->x_count < best->cap_count;
    const TEXT_SIZE* closest = closest_text_size(chain[later], by_cap ? SizeValue::cap_height : SizeValue::x_height,
                                                 by_cap ? best->cap_height : best->x_height);
    if (closest && top_up_text_size(*best, *closest)) return {best, level};
  }
  // A record of capitals alone keeps their height.
  if (best->cap_count < kKnownCount && best->x_height > 0) {
    derive_height(*best, SizeHeight::cap, best->x_height * kCapToX);
  }
  // An x-height of 20 with only 4 samples has just given a cap height of 27, which now gives back
  // 20 as a known x-height.
  if (best->x_count < kKnownCount) derive_height(*best, SizeHeight::x, best->cap_height / kCapToX);
  fill_descender(*best);
  return {best, level};
}

void complete_text_size(TEXT_SIZE& size, const TextSizeChain& chain, const DLIST<TEXT_LINE>& lines,
                        const ISLIST<POLY_REGN>& regions) {
  constexpr int kMostRounds = 4;
  const Surroundings places{chain[0], &lines, chain[1], &regions, chain[2]};
  for (int round = 0; round < kMostRounds; ++round) {
    if (text_size_is_known(size) && size.cap_height >= kLeastCapToX * size.x_height) return;
    if (size.x_count >= kKnownCount || (size.x_count >= 1 && size.x_count > size.cap_count)) {
      if (!top_up_from_closest(size, SizeHeight::x, places)) finish_from(size, SizeHeight::x);
      return;
    }
    if (size.cap_count > 0) {
      if (!top_up_from_closest(size, SizeHeight::cap, places)) finish_from(size, SizeHeight::cap);
      return;
    }
    if (top_up_doubtful(size, places)) return;
    if (size.cap_count < 0 || size.x_count < 0) {
      // With positive counts the next round takes one of the two branches above.
      confirm_heights(size);
    } else if (size.x_count == 0) {
      const BestTextSize best = best_text_size_of_chain(chain);
      if (best.level < 2) {
        top_up_text_size(size, *best.size);
      } else {
        finish_from(size, SizeHeight::cap);
      }
      return;
    }
  }
}

}  // namespace tevk

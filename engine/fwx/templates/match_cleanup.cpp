/*
 * Lowers the scores of matches whose size class is off, then drops those that don't fit a low
 * cell, those below half the best score and all but the best of each class, and sorts the rest.
 * The best score is taken after the penalties and the low-cell test, so matches removed there
 * don't raise the floor.
 */
#include "engine/fwx/templates/match_cleanup.h"

#include <algorithm>
#include <cstdlib>

#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

constexpr int kLowCell = 6;
constexpr int kLowestLetter = 4;
constexpr int kLeastFloor = 160;

/// By how much a size gap exceeds what may be.
constexpr double kSizePenalties[] = {1, 0.885, 0.84, 0.79, 0.745, 0.56, 0.5, 0.4};

void lower_scores_of_other_sizes(std::vector<FWX_MATCH>& matches, int size_class) {
  if (matches.size() < 2) return;
  const auto gap = [size_class](const FWX_MATCH& match) { return std::abs(size_class - match.size_class); };
  const int least_gap = gap(*std::ranges::min_element(matches, {}, gap));
  for (FWX_MATCH& match : matches) {
    // The nearest match's gap is free for all. With least gap 1, tolerance 2 and gap 8 the excess
    // is 6, and a score of 600 becomes 300.
    const int excess = gap(match) - std::max<int>(least_gap, match.size_tolerance);
    if (excess > 0) match.score = static_cast<int>(match.score * kSizePenalties[std::min(excess, 7)]);
  }
}

/// Low cells hold marks, and letters without accents.
bool fits_low_cell(int character_class, int rows) {
  if (rows < kLowestLetter && character_class != '.' && character_class != '-') return false;
  const FWX_MODEL& model = fwx_current_model();
  // Codes from kFwxCodes on aren't looked up; they pass, as do classes that the model lacks.
  const FWX_CLASS* known = character_class < kFwxCodes ? model.classes[character_class].get() : nullptr;
  return known == nullptr || (known->attributes & (kFwxAccents | kFwxAlwaysMatch)) == 0;
}

/// Keeps the best match of each class; of equal ones the first.
void keep_best_of_classes(std::vector<FWX_MATCH>& matches) {
  std::array<int16_t, 512> best_of_class;
  best_of_class.fill(-1);
  std::size_t kept = 0;
  for (const FWX_MATCH& match : matches) {
    int16_t& best = best_of_class[match.character_class];
    if (best >= 0 && matches[best].score >= match.score) continue;
    // A beaten match stays in place, marked by -1, so that the indexes in best_of_class remain
    // right until the end.
    if (best >= 0) matches[best].score = -1;
    best = static_cast<int16_t>(kept);
    matches[kept++] = match;
  }
  matches.resize(kept);
  std::erase_if(matches, [](const FWX_MATCH& match) { return match.score < 0; });
}

}  // namespace

void fwx_clean_matches(FWX_MATCHES& found, int size_class, int rows) {
  std::vector<FWX_MATCH>& matches = found.matches;
  lower_scores_of_other_sizes(matches, size_class);
  if (rows < kLowCell) {
    std::erase_if(matches, [rows](const FWX_MATCH& match) { return !fits_low_cell(match.character_class, rows); });
  }
  int best = 0;
  for (const FWX_MATCH& match : matches) best = std::max(best, match.score);
  // A best of 900 gives 225, one of 500 gives 160, and so does an empty list.
  found.floor = std::max(best / 4, kLeastFloor);
  std::erase_if(matches, [best](const FWX_MATCH& match) { return 2 * match.score < best; });
  keep_best_of_classes(matches);
  std::ranges::stable_sort(matches, std::ranges::greater(), &FWX_MATCH::score);
}

}  // namespace tevk

/*
 * Groups the letters of each class around centres, as k-means does, to give prototypes a start.
 * cluster_templates sorts the samples by class and shares out the centres, then cluster_class
 * works on each class as a task of its own. Each round sends letters to their nearest centre by
 * black and white pixels, then moves the centres to the mean ink of their letters.
 */
#include "tools/models/fwx/template_clusters.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "host/base/task.h"
#include "tools/models/numbers/random.h"

namespace tevk {
namespace {

constexpr int kRounds = 4;
// Rare classes get this many centres too, even if their share of the letters is less.
constexpr int kLeastOfClass = 4;

/// Letters that went to one centre.
struct Members {
  int count = 0;
  int size_classes = 0;
  std::array<int, kTemplatePixels> ink{};
};

LearningTemplate template_of(const CellSample& sample) {
  LearningTemplate made{
      .bits = sample.bits, .character_class = sample.character_class, .size_class = sample.size_class};
  std::ranges::copy(fwx_template_unpack(sample.bits), made.ink.begin());
  return made;
}

// Sizes one class apart cost nothing, each further one as much as 6 in distance: a gap of 3 adds
// 12. Of equally near centres the first wins.
std::size_t nearest_centre(const CellSample& sample, std::span<const LearningTemplate> centres) {
  constexpr int kSizeStep = 6;
  std::size_t nearest = 0;
  int least = std::numeric_limits<int>::max();
  for (std::size_t i = 0; i < centres.size(); ++i) {
    const int size_gap = std::abs(sample.size_class - centres[i].size_class);
    const int distance = fwx_template_distance(sample.bits, centres[i].bits) + kSizeStep * std::max(size_gap - 1, 0);
    if (distance < least) {
      least = distance;
      nearest = i;
    }
  }
  return nearest;
}

// Needs at least one member, as it divides by their count. The size class is rounded to the
// nearest: 2, 3 and 3 add up to 8, and (8 + 1) / 3 is 3. settle has to follow, since
// nearest_centre compares the bits and not the ink.
void move_to_middle(LearningTemplate& centre, const Members& members) {
  const auto count = static_cast<float>(members.count);
  std::ranges::transform(members.ink, centre.ink.begin(), [count](int ink) { return static_cast<float>(ink) / count; });
  centre.size_class = (members.size_classes + members.count / 2) / members.count;
  centre.settle();
}

std::vector<LearningTemplate> cluster_class(std::span<const CellSample* const> samples, int count) {
  // The seed depends on the class alone, so the order in which tasks run doesn't change the
  // result.
  Random random(samples.front()->character_class);
  const auto any_sample = [&] { return template_of(*random.one_of(samples)); };
  std::vector<LearningTemplate> centres;
  for (int i = 0; i < count; ++i) centres.push_back(any_sample());
  for (int round = 0; round < kRounds; ++round) {
    std::vector<Members> members(centres.size());
    for (const CellSample* sample : samples) {
      Members& joined = members[nearest_centre(*sample, centres)];
      ++joined.count;
      joined.size_classes += sample->size_class;
      const FWX_TEMPLATE_PIXELS pixels = fwx_template_unpack(sample->bits);
      for (int i = 0; i < kTemplatePixels; ++i) joined.ink[i] += pixels[i];
    }
    for (std::size_t i = 0; i < centres.size(); ++i) {
      if (members[i].count > 0) {
        move_to_middle(centres[i], members[i]);
      } else {
        // A centre without letters starts again from a random one. This also parts equal centres:
        // the first of them takes all their letters, the second stays empty.
        centres[i] = any_sample();
      }
    }
  }
  return centres;
}

}  // namespace

void LearningTemplate::settle() {
  FWX_TEMPLATE_PIXELS pixels;
  std::ranges::transform(ink, pixels.begin(), [](float part) { return part >= 0.5F; });
  bits = fwx_template_pack(pixels);
}

std::vector<LearningTemplate> cluster_templates(std::span<const CellSample> samples, int count) {
  std::map<uint16_t, std::vector<const CellSample*>> classes;
  for (const CellSample& sample : samples) classes[sample.character_class].push_back(&sample);
  std::vector<std::span<const CellSample* const>> samples_of_class;
  for (const auto& [character_class, members] : classes) samples_of_class.emplace_back(members);

  std::vector<std::vector<LearningTemplate>> centres_of_class(samples_of_class.size());
  run_parallel(static_cast<int>(samples_of_class.size()), [&](int i) {
    const auto& members = samples_of_class[i];
    // Rounded to the nearest: with a count of 1000, a class with 30 of 20000 letters gets (30000 +
    // 10000) / 20000 = 2, which kLeastOfClass raises to 4. So the sum can exceed `count`.
    const auto share = static_cast<int>((count * members.size() + samples.size() / 2) / samples.size());
    centres_of_class[i] = cluster_class(members, std::max(share, kLeastOfClass));
  });
  std::vector<LearningTemplate> centres;
  for (const auto& part : centres_of_class) centres.insert(centres.end(), part.begin(), part.end());
  return centres;
}

}  // namespace tevk

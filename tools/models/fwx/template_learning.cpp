/*
 * Improves prototypes by letting them compete for letters, in the manner of learning vector
 * quantization. cluster_templates supplies the start; then learn finds the nearest right and wrong
 * prototype for each letter of a batch in parallel, and teach moves the two one letter after
 * another. After that the prototypes are sorted by the frequency of their class, and only then
 * drop_misleading counts wins, because ties depend on the order. What is left is packed for the
 * classifier.
 */
#include "tools/models/fwx/template_learning.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "host/base/task.h"
#include "tools/models/fwx/template_clusters.h"
#include "tools/models/numbers/exponential.h"
#include "tools/models/numbers/random.h"

namespace tevk {
namespace {

constexpr int kPasses = 5;
constexpr int kBatch = 2048;  // letters that look for their prototypes at the same time
constexpr int kChunk = 128;   // of them, a task's
constexpr int kMostSizeGap = 2;

// Further than any distance found, so a rival that is missing loses every comparison.
constexpr float kFar = 1e9F;

/// The prototypes nearest to a letter, with their distances.
struct Rivals {
  int right = -1;  // of the letter's class
  int wrong = -1;  // of another one
  float right_distance = kFar;
  float wrong_distance = kFar;
};

/// What a search needs of a prototype, close together.
struct Target {
  explicit Target(const LearningTemplate& from)
      : bits(from.bits),
        character_class(from.character_class),
        size_class(from.size_class),
        nearness(1 / from.threshold) {}

  FWX_TEMPLATE bits;
  uint16_t character_class;
  int size_class;
  // The inverse of the threshold: with a threshold of 40, a distance of 20 counts as 0.5. A higher
  // threshold thus makes a prototype win more letters.
  float nearness;  // what a distance is multiplied with
};

Rivals find_rivals(const CellSample& sample, std::span<const Target> targets) {
  Rivals rivals;
  for (int i = 0; i < static_cast<int>(targets.size()); ++i) {
    const Target& target = targets[i];
    if (std::abs(target.size_class - sample.size_class) > kMostSizeGap) continue;
    const float distance = static_cast<float>(fwx_template_distance(sample.bits, target.bits)) * target.nearness;
    const bool is_right = target.character_class == sample.character_class;
    float& least = is_right ? rivals.right_distance : rivals.wrong_distance;
    // An equal distance doesn't replace the earlier prototype, so the order of the targets decides
    // ties.
    if (distance >= least) continue;
    least = distance;
    (is_right ? rivals.right : rivals.wrong) = i;
  }
  return rivals;
}

std::vector<Rivals> find_all_rivals(std::span<const CellSample* const> samples,
                                    std::span<const LearningTemplate> templates) {
  // A copy of what the search needs, which holds only as long as the templates don't change. Each
  // call makes it anew.
  const std::vector<Target> targets(templates.begin(), templates.end());
  const int count = static_cast<int>(samples.size());
  std::vector<Rivals> rivals(samples.size());
  run_parallel((count + kChunk - 1) / kChunk, [&](int chunk) {
    const int end = std::min((chunk + 1) * kChunk, count);
    for (int i = chunk * kChunk; i < end; ++i) rivals[i] = find_rivals(*samples[i], targets);
  });
  return rivals;
}

/// How much a letter teaches: most where it's in doubt, nothing where it's clear.
float weight_of(const Rivals& rivals) {
  constexpr float kHopeless = 0.3F;
  constexpr float kLeast = 0.02F;
  const float sum = rivals.right_distance + rivals.wrong_distance;
  // From -1 to 1, and above 0 where the wrong prototype is nearer. Two distances of 0 count as
  // full doubt, without a division by 0.
  const float doubt = sum > 0 ? (rivals.right_distance - rivals.wrong_distance) / sum : 0;
  // Letters that are far on the wrong side keep a fixed weight. The curve below would give them
  // about 0.1 at this point and ever less beyond it.
  if (doubt > kHopeless) return 0.3F;
  const double share = 1 / (1 + exponential(-12.0 * doubt));
  // 1 at doubt 0, falling to both sides. Distances of 0.5 to the right and 1.5 to the wrong one
  // make a doubt of -0.5 and a weight of about 0.01, which is below kLeast and becomes 0.
  const auto weight = static_cast<float>(4 * share * (1 - share));
  return weight < kLeast ? 0 : weight;
}

/// Moves the ink of a prototype towards a letter's, or away from it where the step is below 0.
void move_ink(LearningTemplate& moved, const FWX_TEMPLATE_PIXELS& pixels, float step) {
  for (int i = 0; i < kTemplatePixels; ++i) {
    // A step below 0 can lead out of the range: ink 0.02 moved away from a black pixel by 0.06
    // would be -0.039, and the clamp makes it 0.
    moved.ink[i] = std::clamp(moved.ink[i] + step * (static_cast<float>(pixels[i]) - moved.ink[i]), 0.0F, 1.0F);
  }
  moved.settle();
}

void teach(const CellSample& sample, const Rivals& rivals, float rate, std::span<LearningTemplate> templates) {
  constexpr float kLeastThreshold = 8;
  constexpr float kMostThreshold = 120;
  // A letter teaches only if both rivals were found within the size gap.
  if (rivals.right < 0 || rivals.wrong < 0) return;
  const float step = rate * weight_of(rivals);
  if (step == 0) return;
  const FWX_TEMPLATE_PIXELS pixels = fwx_template_unpack(sample.bits);
  LearningTemplate& right = templates[rivals.right];
  LearningTemplate& wrong = templates[rivals.wrong];
  move_ink(right, pixels, 0.12F * step);
  move_ink(wrong, pixels, -0.06F * step);
  // The right prototype reaches further from now on, the wrong one less far. The limits keep the
  // threshold above 0, as Target divides by it, and low enough for the byte in prototype_of.
  right.threshold = std::min(right.threshold * (1 + 0.02F * step), kMostThreshold);
  wrong.threshold = std::max(wrong.threshold * (1 - 0.02F * step), kLeastThreshold);
}

void learn(std::vector<const CellSample*>& samples, std::span<LearningTemplate> templates) {
  Random random(samples.size());
  for (int pass = 0; pass < kPasses; ++pass) {
    random.shuffle(std::span(samples));
    // Falls from 1 by 0.2 with each pass, down to 0.2 in the last.
    const float rate = 1 - static_cast<float>(pass) / kPasses;
    for (std::size_t first = 0; first < samples.size(); first += kBatch) {
      const std::span batch = std::span(samples).subspan(first, std::min<std::size_t>(kBatch, samples.size() - first));
      // The whole batch is searched before any of it teaches, so the result doesn't depend on how
      // the tasks are spread. Later letters of a batch may therefore move prototypes by slightly
      // old distances.
      const std::vector<Rivals> rivals = find_all_rivals(batch, templates);
      for (std::size_t i = 0; i < batch.size(); ++i) teach(*batch[i], rivals[i], rate, templates);
    }
  }
}

/// Drops those that win at least as often for wrong letters as for right ones. Of equally near ones the first wins.
void drop_misleading(std::span<const CellSample* const> samples, std::vector<LearningTemplate>& templates) {
  for (const Rivals& rivals : find_all_rivals(samples, templates)) {
    // On a tie the lower index wins. If neither rival was found, both are -1 and nothing is
    // counted.
    const bool is_tie = rivals.right_distance == rivals.wrong_distance;
    if (is_tie ? rivals.right < rivals.wrong : rivals.right_distance < rivals.wrong_distance) {
      ++templates[rivals.right].balance;
    } else if (rivals.wrong >= 0) {
      --templates[rivals.wrong].balance;
    }
  }
  // A prototype that never wins has balance 0 and goes too. The others keep their order.
  std::erase_if(templates, [](const LearningTemplate& learnt) { return learnt.balance <= 0; });
}

FWX_PROTOTYPE prototype_of(const LearningTemplate& learnt) {
  constexpr int kSizeTolerance = 4;
  return {.code = learnt.character_class,
          .threshold = static_cast<uint8_t>(std::lround(1.5F * learnt.threshold)),
          .size = static_cast<uint8_t>(learnt.size_class | kSizeTolerance << 4),
          .bits = learnt.bits};
}

}  // namespace

std::vector<FWX_PROTOTYPE> learn_templates(std::span<const CellSample> samples, int count,
                                           const CellAlphabet& alphabet) {
  std::vector<LearningTemplate> templates = cluster_templates(samples, count);
  std::vector<const CellSample*> order;
  for (const CellSample& sample : samples) order.push_back(&sample);
  learn(order, templates);
  std::ranges::stable_sort(templates, std::ranges::greater(), [&](const LearningTemplate& learnt) {
    return alphabet.class_share(learnt.character_class);
  });
  drop_misleading(order, templates);
  std::vector<FWX_PROTOTYPE> prototypes;
  std::ranges::transform(templates, std::back_inserter(prototypes), prototype_of);
  return prototypes;
}

}  // namespace tevk

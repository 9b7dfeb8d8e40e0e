/*
 * Learns the prototypes in three stages. Each class is first clustered on its own, which gives the
 * starting prototypes. Then batches of letters shift these to make the borders between classes
 * sharper. Last, the shapes are rounded to the steps that can be stored, and the nearest letter of
 * another class is measured for each. Prototypes keep their place in the list from the first stage
 * on, so they stay grouped by class.
 */
#include "tools/models/csel/prototype_learning.h"

#include <algorithm>
#include <cmath>

#include "host/base/task.h"
#include "tools/models/csel/shape_clusters.h"
#include "tools/models/csel/text_shares.h"
#include "tools/models/numbers/random.h"

namespace tevk {
namespace {

constexpr int kRareShare = 100;  // signs below it need few prototypes
constexpr int kFrequentShare = 700;
constexpr int kPrototypes = 96;
constexpr int kPrototypesOfRare = 12;

constexpr int kRounds = 2;
constexpr std::size_t kBatch = 8192;  // letters between two changes of the prototypes
constexpr double kFirstRate = 0.3;

// Distances
constexpr float kDistance = kShapeUnit * kShapeUnit;
// Distances here are squared. The border lies where the own prototype is nearer than the foreign
// one by 10 squared units.
constexpr float kBorder = -10 * kDistance;  // where a letter's own prototype isn't yet the nearest by enough
constexpr float kReach = 70 * kDistance;    // how far from there letters still count

int prototype_count(const LearnedClass& shape_class) {
  return text_share(shape_class[0]) < kRareShare ? kPrototypesOfRare : kPrototypes;
}

int importance(const LearnedClass& shape_class) {
  const int share = text_share(shape_class[0]);
  return share >= kFrequentShare ? 4 : share >= kRareShare ? 2 : 1;
}

// Each task writes only its own stretch of the result, so no lock is needed. 300 shapes make three
// parts, of 128, 128 and 44.
std::vector<Neighbours> nearest_in_parallel(const ShapeIndex& index, std::span<const ClassedShape> wanted) {
  constexpr std::size_t kPart = 128;
  std::vector<Neighbours> found(wanted.size());
  run_parallel(static_cast<int>((wanted.size() + kPart - 1) / kPart), [&](int i) {
    const std::size_t first = i * kPart;
    std::ranges::copy(index.nearest(wanted.subspan(first, std::min(kPart, wanted.size() - first))),
                      found.begin() + static_cast<std::ptrdiff_t>(first));
  });
  return found;
}

// A class without letters gets no prototypes, and one with few or very similar letters may get
// fewer than its count.
std::vector<ClassedShape> first_prototypes(std::span<const ClassedShape> letters,
                                           std::span<const LearnedClass> classes) {
  std::vector<std::vector<ClassedShape>> of_class(classes.size());
  for (const ClassedShape& letter : letters) of_class[letter.shape_class].push_back(letter);
  run_parallel(static_cast<int>(classes.size()),
               [&](int i) { of_class[i] = cluster_centres(of_class[i], prototype_count(classes[i])); });
  std::vector<ClassedShape> prototypes;
  for (const auto& centres : of_class) prototypes.insert(prototypes.end(), centres.begin(), centres.end());
  return prototypes;
}

/// What letters near a border do to a prototype. Whole numbers, so that their order doesn't matter.
struct Pull {
  std::array<double, kShapeSize> sum{};
  double weight = 0;

  void add(const Shape& letter, const Shape& prototype, double by) {
    for (int i = 0; i < kShapeSize; ++i) sum[i] += by * (letter[i] - prototype[i]);
    weight += std::abs(by);
  }
  // The sum is divided by the weights, so many letters don't move a prototype farther than a few
  // that agree; the inertia holds back one with little evidence. A single letter of weight 128 at
  // an offset of 100 moves it by 0.3 * 12800 / 256 = 15. Rounding keeps the shape in whole numbers
  // for the next batch.
  void move(Shape& prototype, double rate) const {
    constexpr double kInertia = 128;  // the weight of two letters on the border
    for (int i = 0; i < kShapeSize; ++i)
      prototype[i] += static_cast<float>(std::round(rate * sum[i] / (weight + kInertia)));
  }
};

/// Letters pull their nearest prototype and push the nearest one of another class.
void learn_batch(std::vector<ClassedShape>& prototypes, std::span<const ClassedShape> letters,
                 std::span<const int> weights, double rate) {
  // All neighbours and pulls of a batch are taken from the same unmoved prototypes; the moves come
  // after the loop.
  const auto neighbours = nearest_in_parallel(ShapeIndex(prototypes), letters);
  std::vector<Pull> pulls(prototypes.size());
  for (std::size_t i = 0; i < letters.size(); ++i) {
    const auto& [own, foreign] = neighbours[i];
    const float from_border = std::abs(own.distance - foreign.distance - kBorder);
    // Letters far on either side of the border are left out: those that are surely right and those
    // hopelessly wrong. Put as a negation, the test also skips a NaN, which infinity minus
    // infinity would give.
    if (!(from_border < kReach)) continue;
    // On the border the second factor is 64, and halfway to the reach, 35 squared units away, it
    // is 32. A frequent class with importance 4 then has a weight of 128.
    const double weight = weights[letters[i].shape_class] * std::round(64 * (1 - from_border / kReach));
    pulls[own.index].add(letters[i].shape, prototypes[own.index].shape, weight);
    pulls[foreign.index].add(letters[i].shape, prototypes[foreign.index].shape, -weight);
  }
  for (std::size_t i = 0; i < prototypes.size(); ++i) pulls[i].move(prototypes[i].shape, rate);
}

// Takes its own copy of the letters because it shuffles them. The fixed seed makes each run the
// same, and the rate falls from 0.3 in the first round to 0.15 in the second.
void part_classes(std::vector<ClassedShape>& prototypes, std::vector<ClassedShape> letters,
                  std::span<const LearnedClass> classes) {
  std::vector<int> weights;
  for (const LearnedClass& shape_class : classes) weights.push_back(importance(shape_class));
  Random random(0);
  for (int round = 0; round < kRounds; ++round) {
    const std::span all(letters);
    random.shuffle(all);
    for (std::size_t first = 0; first < all.size(); first += kBatch)
      learn_batch(prototypes, all.subspan(first, std::min(kBatch, all.size() - first)), weights,
                  kFirstRate * (kRounds - round) / kRounds);
  }
}

// Pushes can drive a value below zero or beyond the greatest step, hence the clamp. The limit of
// 15 lets a zone fit in four bits when it is stored.
void round_to_steps(Shape& shape) {
  const auto to_steps = [](float value, int step, int most) {
    return static_cast<float>(step * std::clamp(static_cast<int>(std::floor(value / step + 0.5f)), 0, most));
  };
  for (int i = 0; i < kZoneCount; ++i) shape[i] = to_steps(shape[i], kShapeUnit, 15);
  shape.back() = to_steps(shape.back(), kShapeUnit / 2, kMaxAspect);
}

}  // namespace

std::vector<LearntPrototype> learn_prototypes(std::span<const ClassedShape> letters,
                                              std::span<const LearnedClass> classes) {
  std::vector<ClassedShape> prototypes = first_prototypes(letters, classes);
  part_classes(prototypes, {letters.begin(), letters.end()}, classes);
  for (ClassedShape& prototype : prototypes) round_to_steps(prototype.shape);

  // Measured after the rounding, so that the distance is that of the shape which is stored. Here
  // the letters are indexed and the prototypes look for them.
  const auto nearest_letters = nearest_in_parallel(ShapeIndex(letters), prototypes);
  std::vector<LearntPrototype> learnt;
  for (std::size_t i = 0; i < prototypes.size(); ++i) {
    // The limit keeps the conversion to int defined even for an infinite distance.
    const float foreign = std::min(nearest_letters[i].foreign.distance / kDistance, 32767.0f);
    learnt.push_back({prototypes[i].shape, prototypes[i].shape_class, static_cast<int>(foreign)});
  }
  return learnt;
}

}  // namespace tevk

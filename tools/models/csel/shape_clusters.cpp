/*
 * Finds typical shapes among the letters of one class. Starting with a single cluster of all
 * shapes, it splits the one with the greatest spread until there are enough or the widest isn't
 * worth splitting. Some rounds of k-means over all centres then even out the borders that the
 * splits left. Clusters hold only pointers, so the shapes passed in must stay where they are
 * during the call.
 */
#include "tools/models/csel/shape_clusters.h"

#include <algorithm>
#include <cmath>

namespace tevk {
namespace {

constexpr int kSplitRounds = 4;
constexpr int kFinalRounds = 5;
constexpr std::size_t kFewestToSplit = 4;
constexpr float kLeastSpread = 4 * kShapeUnit * kShapeUnit;  // of a shape on average

using Members = std::vector<const Shape*>;

float distance(const Shape& a, const Shape& b) {
  float sum = 0;
  for (int i = 0; i < kShapeSize; ++i) sum += (a[i] - b[i]) * (a[i] - b[i]);
  return sum;
}

// Needs at least one member, as it divides by their number. The centre is rounded to whole
// numbers.
Shape mean(const Members& members) {
  std::array<double, kShapeSize> sums{};
  for (const Shape* member : members)
    for (int i = 0; i < kShapeSize; ++i) sums[i] += (*member)[i];
  Shape centre;
  for (int i = 0; i < kShapeSize; ++i) centre[i] = static_cast<float>(std::round(sums[i] / members.size()));
  return centre;
}

struct Cluster {
  Members members;
  Shape centre;
  double spread = 0;

  // The centre is made from the member list, not from the emptied argument; this relies on members
  // being declared before centre.
  explicit Cluster(Members taken) : members(std::move(taken)), centre(mean(members)) {
    for (const Shape* member : members) spread += distance(*member, centre);
  }
  const Shape& farthest_from(const Shape& from) const {
    return **std::ranges::max_element(members, {}, [&](const Shape* member) { return distance(*member, from); });
  }
  // The spread is a sum over the members, so it is compared with the least average times their
  // number: 10 shapes need 40 squared units.
  bool can_be_split() const { return members.size() >= kFewestToSplit && spread >= kLeastSpread * members.size(); }
};

/// Splits between the two shapes that lie farthest apart; the second part may be empty.
std::pair<Members, Members> split(const Cluster& cluster) {
  Shape a = cluster.farthest_from(cluster.centre);
  Shape b = cluster.farthest_from(a);
  Members near_a, near_b;
  for (int round = 0; round < kSplitRounds; ++round) {
    near_a.clear();
    near_b.clear();
    for (const Shape* member : cluster.members)
      (distance(*member, a) <= distance(*member, b) ? near_a : near_b).push_back(member);
    // Ties go to the first part, so equal shapes all land there. Stopping here avoids the mean of
    // an empty list.
    if (near_b.empty()) break;
    a = mean(near_a);
    b = mean(near_b);
  }
  return {std::move(near_a), std::move(near_b)};
}

/// Splits the widest cluster again and again.
std::vector<ClassedShape> first_centres(std::span<const ClassedShape> shapes, int count) {
  Members all;
  for (const ClassedShape& one : shapes) all.push_back(&one.shape);
  std::vector<Cluster> clusters{Cluster(std::move(all))};
  while (static_cast<int>(clusters.size()) < count) {
    Cluster& widest = *std::ranges::max_element(clusters, {}, &Cluster::spread);
    if (!widest.can_be_split()) break;
    auto [one, other] = split(widest);
    if (other.empty()) {
      // With no spread the cluster fails can_be_split and is passed over while any other has some.
      // If it is still the widest, none has any left and the loop ends.
      widest.spread = 0;
      continue;
    }
    // This must come before emplace_back, which may move the clusters and leave the reference
    // dangling.
    widest = Cluster(std::move(one));
    clusters.emplace_back(std::move(other));
  }
  std::vector<ClassedShape> centres;
  for (const Cluster& cluster : clusters) centres.push_back({cluster.centre, shapes[0].shape_class});
  return centres;
}

/// Moves each centre to the middle of the shapes that are nearest to it.
void settle(std::vector<ClassedShape>& centres, std::span<const ClassedShape> shapes) {
  std::vector<Members> members(centres.size());
  const std::vector<Neighbours> nearest = ShapeIndex(centres).nearest(shapes);
  for (std::size_t i = 0; i < shapes.size(); ++i) members[nearest[i].own.index].push_back(&shapes[i].shape);
  // A centre that no shape is nearest to stays where it was.
  for (std::size_t i = 0; i < centres.size(); ++i)
    if (!members[i].empty()) centres[i].shape = mean(members[i]);
}

}  // namespace

std::vector<ClassedShape> cluster_centres(std::span<const ClassedShape> shapes, int count) {
  // The steps below need a first shape, both for the mean and for the class of the centres.
  if (shapes.empty()) return {};
  std::vector<ClassedShape> centres = first_centres(shapes, count);
  for (int round = 0; round < kFinalRounds; ++round) settle(centres, shapes);
  return centres;
}

}  // namespace tevk

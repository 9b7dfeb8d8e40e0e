#include "engine/chop/vector/chop_clusters.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numeric>
#include <tuple>
#include <vector>

#include "engine/chop/vector/inner_outlines.h"

namespace tevk {
namespace {

constexpr double kClusterRadius = 0.225;  // of the height of small letters
constexpr int kYWeight = 4;

constexpr int kNone = -1;

/// A chop, or the middle of a cluster.
struct ClusterPoint {
  I2COORD at;
  int side;
  int count = 0;  // of the chops that a middle stands for; 1 when it lies on a paired one; 0 for a chop
  int cluster;    // for a chop: a number of its own
  bool is_paired;
  bool is_chosen;
  int nearest = kNone;
  bool is_gone = false;
};

I2COORD weighted_middle(const ClusterPoint& a, const ClusterPoint& b) {
  const int count = a.count + b.count;
  return {(a.at.x * a.count + b.at.x * b.count) / count, (a.at.y * a.count + b.at.y * b.count) / count};
}

/// Joins points that are nearest to each other, until none are close enough.
class Clustering {
 public:
  Clustering(const DLIST<CHOP>& chops, int height)
      : reach_(static_cast<int>(height * kClusterRadius)),
        square_end_(static_cast<int>(std::ceil(square(height * kClusterRadius)))) {
    points_.reserve(chops.size());
    for (const CHOP* chop : chops) {
      const bool is_chosen = chop->flags.has(ChopFlag::chosen);
      const int number = static_cast<int>(points_.size());
      points_.push_back({chop->point, chop->side, 0, number, chop_is_mutual(*chop), is_chosen});
    }
    std::ranges::sort(points_, {}, [](const ClusterPoint& p) { return std::tuple(p.side, p.at.x, p.cluster); });
    joined_to_.resize(points_.size());
    std::iota(joined_to_.begin(), joined_to_.end(), 0);
  }

  /// Answers the cluster of each chop, in the order of the list.
  std::vector<int> run() {
    while (merge_nearest()) std::erase_if(points_, [](const ClusterPoint& point) { return point.is_gone; });
    for (std::size_t i = 0; i < joined_to_.size(); ++i) {
      int root = static_cast<int>(i);
      while (joined_to_[root] != root) root = joined_to_[root];
      joined_to_[i] = root;
    }
    return std::move(joined_to_);
  }

 private:
  bool merge_nearest() {
    const int count = static_cast<int>(points_.size());
    for (int i = 0; i < count; ++i) points_[i].nearest = nearest_to(i);
    bool has_merged = false;
    for (int i = 0; i < count; ++i) {
      const int other = points_[i].nearest;
      if (points_[i].is_gone || other == kNone || points_[other].is_gone || points_[other].nearest != i) continue;
      merge(points_[i], points_[other]);
      has_merged = true;
    }
    return has_merged;
  }

  int nearest_to(int index) const {
    const ClusterPoint& point = points_[index];
    int least = square_end_;
    int nearest = kNone;
    const auto search = [&](int way) {
      const int count = static_cast<int>(points_.size());
      for (int i = index + way; i >= 0 && i < count; i += way) {
        const ClusterPoint& other = points_[i];
        const int dx = other.at.x - point.at.x;
        const int dy = other.at.y - point.at.y;
        if (other.side != point.side || std::abs(dx) > reach_) return;
        const int distance = kYWeight * dy * dy + dx * dx;
        if (distance >= least || (point.is_chosen && other.is_chosen)) continue;
        least = distance;
        nearest = i;
      }
    };
    search(-1);
    search(+1);
    return nearest;
  }

  /// The first point becomes the middle of both.
  void merge(ClusterPoint& a, ClusterPoint& b) {
    if (a.count == 0 && b.count == 0) {
      merge_chops(a, b);
    } else if (a.count == 0 || b.count == 0) {
      ClusterPoint middle = a.count > 0 ? a : b;
      ClusterPoint chop = a.count > 0 ? b : a;
      if (middle.count > 1) {
        chop.count = 1;
        middle.at = weighted_middle(middle, chop);
        ++middle.count;
      }
      a.at = middle.at;
      a.count = middle.count;
    } else {
      merge_middles(a, b);
    }
    a.is_chosen = a.is_chosen || b.is_chosen;
    a.nearest = kNone;
    b.is_gone = true;
    joined_to_[b.cluster] = a.cluster;
  }
  static void merge_chops(ClusterPoint& a, const ClusterPoint& b) {
    if (a.is_paired == b.is_paired) {
      a.at = {(a.at.x + b.at.x) / 2, (a.at.y + b.at.y) / 2};
      a.count = 2;
    } else {
      if (b.is_paired) a.at = b.at;
      a.count = 1;
    }
  }
  static void merge_middles(ClusterPoint& a, const ClusterPoint& b) {
    if (a.count == 1 && b.count > 1) return;
    if (b.count == 1 && a.count > 1) {
      a.at = b.at;
      a.count = 1;
      return;
    }
    a.at = weighted_middle(a, b);
    if (a.count > 1) a.count += b.count;
  }

  static constexpr double square(double length) { return length * length; }

  int reach_;                         // the furthest that points may lie apart, in columns
  int square_end_;                    // their squared distance is less
  std::vector<ClusterPoint> points_;  // by side, then from left to right
  std::vector<int> joined_to_;        // by cluster
};

/// Lets no cluster lie on both ends of the list, and numbers them by its order.
void number_clusters(DLIST<CHOP>& chops) {
  const auto is_split = [&chops] { return chops.front()->cluster == chops.back()->cluster; };
  for (std::size_t left = chops.size(); left > 0 && is_split(); --left) chops.append_at_end(chops.pop_front());
  std::vector<int> numbers(chops.size(), kNone);
  int count = 0;
  for (CHOP* chop : chops) {
    int& number = numbers[chop->cluster];
    if (number == kNone) number = count++;
    chop->cluster = number;
  }
}

}  // namespace

void cluster_chops(POLY_STEP& outline, int height) {
  DLIST<CHOP>& chops = outline.chop_list();
  if (!chops.empty()) {
    const std::vector<int> clusters = Clustering(chops, height).run();
    auto cluster = clusters.begin();
    for (CHOP* chop : chops) chop->cluster = *cluster++;
    number_clusters(chops);
  }
  for_inner_outlines(outline, [height](POLY_STEP& inner) { cluster_chops(inner, height); });
}

}  // namespace tevk

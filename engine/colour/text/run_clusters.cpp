/*
 * Groups runs whose inks are nearly alike and gives each group one colour. Both entry points find
 * the clusters, take their means, refine them if the page is a scan, and write the colours back;
 * words are also parted by light on dark and drawn to plain greys. Clusters hold pointers into the
 * caller's runs, whose inks stay as measured until write_back, so the runs must not move
 * meanwhile.
 */
#include "engine/colour/text/run_clusters.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <vector>

#include "engine/colour/colour_mean.h"
#include "engine/params/colour.h"

namespace tevk {
namespace {

constexpr int kBlackLevel = 68;  // greys up to it are black ink
// Radii are squared by are_close before they are compared, so 30 means a redmean distance below
// 900 and 55 one below 3025.
constexpr int kCloseRadius = 30;
constexpr int kGreyRadius = 50;
constexpr int kMergeRadius = 55;
constexpr std::size_t kMostClusters = 64;

// The first member leads: newcomers are compared with its ink, and its is_inverse answers for the
// cluster. There must be at least one member, which the constructor sees to.
struct FG_CLUSTER {
  std::vector<FG_RUN*> members;
  RGB8 colour;
  bool is_plain = false;

  FG_CLUSTER(FG_RUN& leader) : members{&leader}, colour(leader.ink), is_plain(leader.has_plain_ink) {}

  bool is_inverse() const { return members.front()->is_inverse; }
  int size() const { return static_cast<int>(members.size()); }
};
using Clusters = std::vector<FG_CLUSTER>;

bool are_close(RGB8 a, RGB8 b, int radius) { return redmean_distance(a, b) < radius * radius; }

/// The grey that looks most like a colour, if one does.
std::optional<int> nearest_grey(RGB8 colour) {
  std::optional<int> nearest;
  // Starting from the limit instead of a huge number leaves the result empty when no grey is near
  // enough.
  int least = kGreyRadius * kGreyRadius;
  for (int level = 0; level < 256; ++level) {
    const int apart = redmean_distance(colour, rgb_of(make_colour(level, level, level)));
    if (apart < least) least = apart, nearest = level;
  }
  return nearest;
}

// Callers treat such a colour as black ink. (50, 30, 35) passes; (30, 30, 20) doesn't, as red must
// exceed both others.
bool is_dark_red(RGB8 c) { return c.red < 60 && c.green < 40 && c.blue < 40 && c.red > std::max(c.green, c.blue); }

Clusters find_clusters(std::span<FG_RUN> runs, int tolerance) {
  constexpr int kFarthest = 2700;
  Clusters clusters;
  for (FG_RUN& run : runs) {
    // Measured against the leader and not a running mean, so a cluster can't drift as it grows.
    // The result does depend on the order of the runs.
    const auto distance = [&run](const FG_CLUSTER& c) { return rgb_sq_distance(run.ink, c.members.front()->ink); };
    const auto nearest = std::ranges::min_element(clusters, {}, distance);
    // The nearest cluster is the one candidate; if it fails, no other is tried. An ink that is
    // plain must equal the leader's exactly, while a measured one may differ within the tolerance.
    const bool belongs_there =
        nearest != clusters.end() &&
        (run.has_plain_ink ? distance(*nearest) == 0
                           : may_be_one_print(run.ink, nearest->members.front()->ink, kFarthest, tolerance));
    if (belongs_there) {
      // When all 64 clusters are taken, a run that fits nowhere belongs to none and keeps its
      // measured ink.
      nearest->members.push_back(&run);
    } else if (clusters.size() < kMostClusters) {
      clusters.emplace_back(run);
    }
  }
  return clusters;
}

/// Light words on dark ground leave those of dark words on light.
void part_inverse_words(Clusters& clusters) {
  // The count is fixed beforehand because clusters added here hold one kind already.
  for (std::size_t i = 0, count = clusters.size(); i < count && clusters.size() < kMostClusters; ++i) {
    std::vector<FG_RUN*>& members = clusters[i].members;
    const auto is_like_leader = [leads = clusters[i].is_inverse()](const FG_RUN* run) {
      return run->is_inverse == leads;
    };
    // Stable, so the leader stays in front and goes on leading the words like it.
    const auto others = std::ranges::stable_partition(members, is_like_leader);
    if (others.empty()) continue;
    FG_CLUSTER parted(*others.front());
    parted.members.assign(others.begin(), others.end());
    members.erase(others.begin(), others.end());
    // Must come last: adding may move all clusters, after which `members` and `others` would point
    // nowhere.
    clusters.push_back(std::move(parted));
  }
}

void take_means(Clusters& clusters) {
  for (FG_CLUSTER& cluster : clusters) {
    ColourMean mean;
    // Each word counts once, however long it is.
    for (const FG_RUN* run : cluster.members) mean.add(run->ink, 1);
    cluster.colour = mean.truncated();
  }
}

/// A plain grey, when a colour looks the same.
RGB8 best_colour(RGB8 colour) {
  constexpr int kSame = 80, kGreyStep = 17;
  if (!foreground_bestcolor) return colour;
  for (int grey = 0; grey < 256; grey += kGreyStep) {
    const RGB8 level = rgb_of(make_colour(grey, grey, grey));
    // Tries 0, 17, 34 and so on to 255. A grey of 51 matches its own step and turns black, as
    // steps up to 68 do; a grey of 102 stays 102.
    if (redmean_distance(colour, level) < kSame) return grey <= kBlackLevel ? rgb_of(kBlack) : level;
  }
  return colour;
}

RGB8 snap_black_white(RGB8 colour) {
  for (const RGB8 extreme : {rgb_of(kBlack), rgb_of(kWhite)}) {
    if (are_close(colour, extreme, kCloseRadius)) return extreme;
  }
  return colour;
}

/// What clusters have in common: which are black ink, which white, and which one colour.
class Refinement {
 public:
  // Keeps pointers to the clusters, so none may be added or removed before apply.
  explicit Refinement(Clusters& clusters) : clusters_(clusters), merges_(clusters.size()) {}

  void add_dark(FG_CLUSTER& cluster) { dark_.push_back(&cluster); }
  void add_light(FG_CLUSTER& cluster) { light_.push_back(&cluster); }

  /// Whether cluster j has the colour of cluster i as far as hues tell.
  bool share_hue(std::size_t i, std::size_t j, int radius) const {
    constexpr int kLeastChroma = 30, kGreyish = 40;
    // Cluster j must have some colour of its own, and both must lie on the same side of 40:
    // chromas of 35 and 45 stay apart however close the colours are.
    const int chroma = colour_chroma(clusters_[j].colour);
    return are_close(clusters_[i].colour, clusters_[j].colour, radius) && chroma >= kLeastChroma &&
           (chroma <= kGreyish) == (colour_chroma(clusters_[i].colour) <= kGreyish);
  }
  void merge(std::size_t i, std::size_t j) { merges_[i].push_back(&clusters_[j]); }
  void merge_close(std::size_t i) {
    for (std::size_t j = i; j < clusters_.size(); ++j) {
      if (share_hue(i, j, kCloseRadius)) merge(i, j);
    }
  }
  /// Merges the first one that shares the hue, if there is one.
  bool merge_first(std::size_t i, bool also_plain) {
    for (std::size_t j = i; j < clusters_.size(); ++j) {
      if ((clusters_[j].is_plain && !also_plain) || !share_hue(i, j, kMergeRadius)) continue;
      merge(i, j);
      return true;
    }
    return false;
  }

  void apply() {
    const auto brightness = [](const FG_CLUSTER* c) { return c->colour.red + c->colour.green + c->colour.blue; };
    // The darkest of the dark ones wins, not their mean, since blurred edges make ink paler.
    if (!dark_.empty()) paint(dark_, (*std::ranges::min_element(dark_, {}, brightness))->colour);
    if (!light_.empty()) paint(light_, (*std::ranges::max_element(light_, {}, brightness))->colour);
    for (const Group& group : merges_) {
      if (group.empty()) continue;
      ColourMean mean;
      // Weighted by words: a red of 100 in 30 words and one of 120 in 10 give 105. Groups may
      // share clusters, and a later group then reads what an earlier one painted.
      for (const FG_CLUSTER* cluster : group) mean.add(cluster->colour, cluster->size());
      paint(group, mean.truncated());
    }
  }

 private:
  using Group = std::vector<FG_CLUSTER*>;
  static void paint(const Group& group, RGB8 colour) {
    for (FG_CLUSTER* cluster : group) cluster->colour = colour;
  }

  Clusters& clusters_;
  std::vector<Group> merges_;
  Group dark_;
  Group light_;
};

constexpr int kMostTint = 30;  // chroma of black and white ink, which take on something of the paper

/// Grey notes beside black text stay grey.
bool is_black_ink(RGB8 c) {
  // A grey of 68 is still black, one of 69 isn't.
  const bool is_dark = std::max({c.red, c.green, c.blue}) <= kBlackLevel && colour_chroma(c) < kMostTint;
  return is_dark || is_dark_red(c);
}

bool is_white_ink(RGB8 c) {
  // The mirror of the black limit: each channel has to reach 187.
  return std::min({c.red, c.green, c.blue}) >= 255 - kBlackLevel && colour_chroma(c) < kMostTint;
}

void refine_inks(Clusters& clusters) {
  Refinement refined(clusters);
  for (std::size_t i = 0; i < clusters.size(); ++i) {
    FG_CLUSTER& cluster = clusters[i];
    // Light words can turn white and dark ones black, but not the other way round.
    if (cluster.is_inverse() ? is_white_ink(cluster.colour) : is_black_ink(cluster.colour)) {
      cluster.colour = rgb_of(cluster.is_inverse() ? kWhite : kBlack);
      continue;
    }
    const auto on_white = std::ranges::count_if(cluster.members, is_white_ground, &FG_RUN::paper);
    // Half isn't enough: of 4 words, 3 must stand on white ground.
    if (2 * on_white > cluster.size()) {
      refined.merge_first(i, true);
      continue;
    }
    refined.merge_close(i);
  }
  refined.apply();
}

/// The same without a look at what the words stand on: each greyish or dark red one is black ink, or white.
void refine_inks_plainly(Clusters& clusters) {
  Refinement refined(clusters);
  for (std::size_t i = 0; i < clusters.size(); ++i) {
    FG_CLUSTER& cluster = clusters[i];
    const bool is_grey = nearest_grey(cluster.colour).has_value();
    // Any grey will do here, however light: dark words in greys of 40 and 150 both leave apply as
    // 40. Dark red joins them even when it is inverse.
    if ((is_grey && !cluster.is_inverse()) || is_dark_red(cluster.colour)) {
      refined.add_dark(cluster);
    } else if (is_grey) {
      refined.add_light(cluster);
    } else {
      refined.merge_close(i);
    }
  }
  refined.apply();
}

void refine_cells(Clusters& clusters, Colour zone_colour) {
  constexpr int kSameAsZone = 20, kDarkest = 50, kLightest = 240;
  for (FG_CLUSTER& cluster : clusters) {
    const bool is_zone = is_defined(zone_colour) && are_close(cluster.colour, rgb_of(zone_colour), kSameAsZone);
    // Done before the merging, which compares the colours set here.
    if (is_zone) cluster.colour = rgb_of(zone_colour);
  }
  Refinement refined(clusters);
  for (std::size_t i = 0; i < clusters.size(); ++i) {
    FG_CLUSTER& cluster = clusters[i];
    if (cluster.is_plain || refined.merge_first(i, false)) continue;
    const std::optional<int> grey = nearest_grey(cluster.colour);
    // Greys from 51 to 240 that get this far keep their colour, so shaded cells don't turn black
    // or white.
    if ((grey && *grey <= kDarkest) || is_dark_red(cluster.colour)) {
      refined.add_dark(cluster);
    } else if (grey && *grey > kLightest) {
      refined.add_light(cluster);
    }
  }
  refined.apply();
}

void write_back(const Clusters& clusters) {
  for (const FG_CLUSTER& cluster : clusters) {
    // Plain colours are exact and stay as they are; measured ones close to black or white become
    // just that.
    const RGB8 colour = cluster.is_plain ? cluster.colour : snap_black_white(cluster.colour);
    for (FG_RUN* run : cluster.members) run->ink = colour;
  }
}

}  // namespace

bool may_be_one_print(RGB8 a, RGB8 b, int farthest, int tolerance) {
  constexpr int kNearGrey = 10;
  if (rgb_sq_distance(a, b) >= farthest || max_channel_difference(a, b) > tolerance) return false;
  const int chroma_a = colour_chroma(a), chroma_b = colour_chroma(b);
  // Two chromas on either side of the tolerance may still pass if they are at most 10 apart: with
  // 38, the pair 35 and 42 does, 30 and 45 doesn't.
  return (chroma_a > tolerance) == (chroma_b > tolerance) || std::abs(chroma_a - chroma_b) <= kNearGrey;
}

void consolidate_inks(std::span<FG_RUN> words, bool is_scan) {
  constexpr int kTolerance = 38;
  Clusters clusters = find_clusters(words, kTolerance);
  // Ahead of the means, or light and dark words would be averaged together.
  part_inverse_words(clusters);
  take_means(clusters);
  const auto take_best = [&] {
    for (FG_CLUSTER& cluster : clusters) cluster.colour = best_colour(cluster.colour);
  };
  take_best();
  if (is_scan) refine_cluster_colours_plain ? refine_inks_plainly(clusters) : refine_inks(clusters);
  // Once more, because refining makes new means that may lie near a plain grey.
  take_best();
  write_back(clusters);
}

void consolidate_cells(std::span<FG_RUN> cells, Colour zone_colour, bool is_scan) {
  // Stricter than for words, 15 steps a channel and not 38, so that pale shades of neighbouring
  // cells stay distinct.
  Clusters clusters = find_clusters(cells, kCellTolerance);
  take_means(clusters);
  if (is_scan) refine_cells(clusters, zone_colour);
  write_back(clusters);
}

}  // namespace tevk

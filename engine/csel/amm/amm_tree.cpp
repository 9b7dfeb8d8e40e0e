/*
 * Sorts the prototypes of `bl` into nodes of similar ones, so that a search can pass over a whole
 * node after one comparison. The builder links each prototype to its nearest neighbour, starts
 * nodes from pairs and lets them grow by one leaf at a time. Each finished node gets a summary of
 * its members, from which a bound is worked out. The search looks at a node's own members first
 * and then enters the children whose bound is below the limit.
 */
#include "engine/csel/amm/amm_tree.h"

#include <algorithm>
#include <utility>

#include "engine/csel/amm/amm_distance.h"
#include "engine/csel/amm/amm_parameters.h"

namespace tevk {
namespace {

INT_THRESHOLD amm_node_capacity{8};

/// Makes the node no larger than what it and the prototype have in common.
void take_in(AMM_NODE& node, const AMM_PROTO& proto) {
  AMM_PROTO& common = node.common;
  // The first prototype sets the minima outright, since the initial zeros would otherwise win each
  // `std::min`.
  const bool is_first = common.sample_count == 0;
  node.least_normaliser = is_first ? proto.normaliser : std::min(node.least_normaliser, proto.normaliser);
  common.width = is_first ? proto.width : std::min(common.width, proto.width);
  common.height = is_first ? proto.height : std::min(common.height, proto.height);
  node.most_width = std::max(node.most_width, proto.width);
  node.most_height = std::max(node.most_height, proto.height);

  const auto old_count = static_cast<float>(common.sample_count);
  const auto count = static_cast<float>(proto.sample_count);
  // Means are weighted by samples: 0.2 from three samples and 0.6 from one make 0.3.
  const auto add = [&](float& mean, float value) { mean = (old_count * mean + count * value) / (old_count + count); };
  add(common.horizontal_fraction, proto.horizontal_fraction);
  add(common.vertical_fraction, proto.vertical_fraction);
  common.centroid_row = common.vertical_fraction;
  common.sample_count += proto.sample_count;
  bitimg_merge(common.masks, proto.masks);
  // Brings the pixel counts up to date. The summary has no `size_weight`, so its own normaliser
  // comes out as 1, and `node_bound` uses `least_normaliser` instead.
  amm_measure_masks(common);
}

/// Groups prototypes with those that they are nearest to.
class TreeBuilder {
 public:
  TreeBuilder() {
    for (const auto& group : amm_state().bl)
      for (const auto& proto : group->protos()) leaves_.push_back({.proto = proto.get()});
    // Leaves point to each other, so this has to wait until `leaves_` has its final size.
    for (Leaf& leaf : leaves_) find_nearest(leaf);
  }

  std::unique_ptr<AMM_NODE> build() {
    // Two leaves that are each other's nearest start a node. `make_pair` clears both links, so the
    // pair isn't made again when its second leaf comes up.
    for (Leaf& leaf : leaves_)
      if (leaf.nearest && leaf.nearest->nearest == &leaf) make_pair(leaf);
    // Leaves that wait for one another in a ring or chain are reached by no node; pairing the
    // closest of them gives growth a new start. Each round places at least one leaf, so this ends.
    do {
      while (grow_nodes()) {
      }
    } while (make_closest_pair());
    return make_root();
  }

 private:
  struct Node;
  struct Leaf {
    AMM_PROTO* proto = nullptr;
    Leaf* nearest = nullptr;  // until one of them has a node
    int distance = 0;
    Node* node = nullptr;

    bool is_waiting() const { return nearest && !node; }
  };
  struct Node {
    std::vector<Leaf*> leaves;
    Leaf* candidate = nullptr;
    Node* overflow = nullptr;  // where others go once it is full
  };

  void find_nearest(Leaf& leaf) {
    // A leaf with no other below this distance keeps a null `nearest`, never waits and ends up as
    // a member of the root.
    float least = amm_match_distance();
    for (Leaf& other : leaves_) {
      if (&other == &leaf) continue;
      // The smaller of both directions makes the distance the same from either side.
      const float distance =
          std::min(amm_proto_to_proto(*leaf.proto, *other.proto), amm_proto_to_proto(*other.proto, *leaf.proto));
      if (distance >= least) continue;
      least = distance;
      leaf.nearest = &other;
      leaf.distance = static_cast<int>(distance);
    }
  }

  static void add(Leaf& leaf, Node& node) {
    leaf.node = &node;
    node.leaves.push_back(&leaf);
  }
  void make_pair(Leaf& leaf) {
    Node& node = *nodes_.emplace_back(std::make_unique<Node>());
    Leaf& other = *leaf.nearest;
    for (Leaf* each : {&leaf, &other}) {
      each->nearest = nullptr;
      add(*each, node);
    }
  }

  /// Lets each node take the nearest of those that are nearest to its members; false when there were none.
  bool grow_nodes() {
    for (const auto& node : nodes_) node->candidate = nullptr;
    for (Leaf& leaf : leaves_) {
      Node* node = leaf.is_waiting() ? leaf.nearest->node : nullptr;
      if (node && (!node->candidate || leaf.distance < node->candidate->distance)) node->candidate = &leaf;
    }
    bool has_grown = false;
    // By index, because `take_candidate` may insert a node right after this one; the new node has
    // no candidate and is passed over.
    for (std::size_t i = 0; i < nodes_.size(); ++i) {
      if (!nodes_[i]->candidate) continue;
      take_candidate(i);
      has_grown = true;
    }
    return has_grown;
  }
  void take_candidate(std::size_t i) {
    Leaf& leaf = *std::exchange(nodes_[i]->candidate, nullptr);
    Node* node = nodes_[i].get();
    while (node->overflow) node = node->overflow;
    // With a capacity of 8 the ninth leaf opens a new node, and later ones follow `overflow` to
    // it. Inserting moves the owning pointers but not the nodes, so `node` stays valid.
    if (std::ssize(node->leaves) >= amm_node_capacity) {
      auto place = nodes_.insert(nodes_.begin() + static_cast<std::ptrdiff_t>(i) + 1, std::make_unique<Node>());
      node = node->overflow = place->get();
    }
    add(leaf, *node);
  }

  bool make_closest_pair() {
    Leaf* closest = nullptr;
    for (Leaf& leaf : leaves_)
      if (leaf.is_waiting() && (!closest || leaf.distance < closest->distance)) closest = &leaf;
    if (closest) make_pair(*closest);
    return closest != nullptr;
  }

  std::unique_ptr<AMM_NODE> make_root() const {
    auto root = std::make_unique<AMM_NODE>();
    // Leaves without a node have no summary to be ruled out by, so a search compares the usable
    // ones one by one.
    for (const Leaf& leaf : leaves_)
      if (!leaf.node) root->members.push_back(leaf.proto);
    for (const auto& node : nodes_) {
      AMM_NODE& child = *root->children.emplace_back(std::make_unique<AMM_NODE>());
      for (const Leaf* leaf : node->leaves) {
        child.members.push_back(leaf->proto);
        take_in(child, *leaf->proto);
      }
    }
    return root;
  }

  std::vector<Leaf> leaves_;
  std::vector<std::unique_ptr<Node>> nodes_;
};

/// Whether a size lies far outside of what the members have.
bool is_outside(float size, float least, float most, float tolerance) {
  // Both limits must be passed: at a least width of 20 and a tolerance of 0.25, 16 is still inside
  // and 14 is outside. For small sizes the slack in pixels decides.
  const auto is_beyond = [&](float by, float edge) { return by > edge * tolerance && by > amm_size_slack; };
  return is_beyond(least - size, least) || is_beyond(size - most, most);
}

/// No member is nearer than about this.
float node_bound(const AMM_NODE& node, const AMM_IMAGE& image, float limit) {
  if (node.common.sample_count == 0) return kNoDistance;
  if (is_outside(image.height, node.common.height, node.most_height, amm_height_tolerance)) return kNoDistance;
  if (is_outside(image.width, node.common.width, node.most_width, amm_width_tolerance)) return kWidthMisfit;
  // The limit as a count of pixels, rounded up past it: 1.25 at a normaliser of 0.02 is 62.5 and
  // gives 63, since 62 would still be below the limit.
  const int budget = static_cast<int>(limit / node.least_normaliser) + 1;
  return static_cast<float>(amm_compare(image, node.common, budget) * node.least_normaliser);
}

}  // namespace

// Nodes copy masks and sizes as they are now but only point to their members, which must outlive
// the tree.
void amm_build_tree() { amm_state().tree = TreeBuilder().build(); }

void amm_search_tree(const AMM_IMAGE& image, const AMM_NODE& node, float limit, const OtherChoices& others,
                     AMM_CANDIDATES& candidates) {
  for (AMM_PROTO* proto : node.members) {
    if (!proto->usable) continue;
    const auto known = std::ranges::find_if(
        candidates, [&](const AMM_CANDIDATE& candidate) { return candidate.proto->group == proto->group; });
    // A group that already has a candidate must beat it; the others have the full limit.
    const float group_limit = known == candidates.end() ? limit : known->distance;
    const float distance = amm_proto_distance(*proto, image, group_limit);
    others.tell_distance(proto->group->class_id, distance);
    if (distance < group_limit) amm_candidates_insert({distance, proto}, candidates);
  }
  for (const auto& child : node.children)
    if (node_bound(*child, image, limit) < limit) amm_search_tree(image, *child, limit, others, candidates);
}

}  // namespace tevk

#include "tools/models/costs/cost_tree.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <span>

namespace tevk {
namespace {

constexpr double kCostOfFactorTen = 81920;
constexpr int kLowestCost = -327670;
constexpr int64_t kFewestForSplit = 40;
constexpr int64_t kFewestForClass = 10;
/// How much likelier a split must make what was seen, as a logarithm. Cases of one page are alike: a lower limit fits
/// the pages that were counted better, and others worse.
constexpr double kLeastGain = 30;

int cost_of(double chance) {
  return std::max(kLowestCost, static_cast<int>(std::lround(kCostOfFactorTen * std::log10(chance))));
}

/// How likely outcomes are when this chance holds, as a logarithm.
double likelihood(const OutcomeCount& outcome, double chance) {
  const auto part = [](int64_t count, double p) { return count == 0 ? 0 : static_cast<double>(count) * std::log(p); };
  return part(outcome.right, chance) + part(outcome.all - outcome.right, 1 - chance);
}

struct Case {
  int class_id;
  int key;
  OutcomeCount outcome;
};

/// A place in a tree that is still to be stored.
struct Branch {
  int digit = -1;  // that tells the children apart; none for a leaf
  std::vector<std::unique_ptr<Branch>> children;
  double chance = 0;
};

class TreeMaker {
 public:
  TreeMaker(const TreeCounts& counts, const TreePrior& prior, int ignored_digits)
      : radices_(counts.radices.begin(), counts.radices.end()), prior_weight_(prior.weight) {
    int64_t unit = 1;
    units_.resize(radices_.size());
    for (std::size_t i = radices_.size(); i-- > 0; unit *= radices_[i]) units_[i] = unit;
    cell_count_ = static_cast<int>(unit);
    asked_digits_ = radices_.size() - ignored_digits;
    for (const auto& [key, outcome] : counts.outcomes) cases_.push_back({key.class_id, key.number, outcome});
    common_ = grow(cases_, prior.chance);
  }

  DIM_TREE make() {
    DIM_TREE tree;
    tree.radices = radices_;
    tree.cell_count = cell_count_;
    store(*common_, tree);
    int class_count = 0;
    for (const Case& each : cases_) class_count = std::max(class_count, each.class_id + 1);
    tree.roots.assign(class_count + 1, 0);
    tree.default_root = class_count;
    // Cases stand in the order of their classes.
    for (auto first = cases_.begin(); first != cases_.end();) {
      const auto last = std::find_if(first, cases_.end(), [&](const Case& c) { return c.class_id != first->class_id; });
      const std::span<const Case> own(first, last);
      if (first->class_id >= 0 && total(own).all >= kFewestForClass) {
        tree.roots[first->class_id] = static_cast<uint32_t>(tree.pool.size());
        store(*for_class(*common_, own), tree);
      }
      first = last;
    }
    dimtree_prepare(tree);
    return tree;
  }

 private:
  static OutcomeCount total(std::span<const Case> cases) {
    OutcomeCount sum;
    for (const Case& each : cases) sum.add(each.outcome);
    return sum;
  }
  double smoothed(const OutcomeCount& outcome, double chance) const {
    return (static_cast<double>(outcome.right) + prior_weight_ * chance) /
           (static_cast<double>(outcome.all) + prior_weight_);
  }
  int digit_of(const Case& each, std::size_t digit) const {
    return static_cast<int>(each.key / units_[digit] % radices_[digit]);
  }
  std::vector<std::vector<Case>> split(std::span<const Case> cases, std::size_t digit) const {
    std::vector<std::vector<Case>> parts(radices_[digit]);
    for (const Case& each : cases) parts[digit_of(each, digit)].push_back(each);
    return parts;
  }

  std::unique_ptr<Branch> grow(std::span<const Case> cases, double chance) const {
    auto branch = std::make_unique<Branch>();
    const OutcomeCount all = total(cases);
    branch->chance = smoothed(all, chance);
    if (all.all < kFewestForSplit) return branch;
    double best_gain = kLeastGain;
    for (std::size_t digit = 0; digit < asked_digits_; ++digit) {
      double gain = -likelihood(all, branch->chance);
      std::vector<OutcomeCount> sums(radices_[digit]);
      for (const Case& each : cases) sums[digit_of(each, digit)].add(each.outcome);
      for (const OutcomeCount& sum : sums) gain += likelihood(sum, smoothed(sum, branch->chance));
      if (gain <= best_gain) continue;
      best_gain = gain;
      branch->digit = static_cast<int>(digit);
    }
    if (branch->digit < 0) return branch;
    for (const std::vector<Case>& part : split(cases, branch->digit))
      branch->children.push_back(grow(part, branch->chance));
    return branch;
  }

  /// The common tree with the chances of one class.
  std::unique_ptr<Branch> for_class(const Branch& common, std::span<const Case> cases) const {
    auto branch = std::make_unique<Branch>();
    branch->digit = common.digit;
    branch->chance = smoothed(total(cases), common.chance);
    if (common.digit < 0) return branch;
    const std::vector<std::vector<Case>> parts = split(cases, common.digit);
    for (std::size_t i = 0; i < parts.size(); ++i) branch->children.push_back(for_class(*common.children[i], parts[i]));
    return branch;
  }

  /// Puts a root behind those that are there.
  static void store(const Branch& root, DIM_TREE& tree) {
    const std::size_t start = tree.pool.size();
    if (root.digit >= 0) return store_node(root, start, tree);
    // A root can't be a leaf: it asks for the first digit, and the answer is always the same.
    tree.pool.push_back(0);
    tree.pool.insert(tree.pool.end(), tree.radices[0], leaf(root));
  }
  static uint32_t leaf(const Branch& branch) { return kDimLeaf | static_cast<uint32_t>(-cost_of(branch.chance)); }
  static void store_node(const Branch& branch, std::size_t start, DIM_TREE& tree) {
    const std::size_t place = tree.pool.size();
    tree.pool.push_back(static_cast<uint32_t>(branch.digit));
    tree.pool.resize(tree.pool.size() + branch.children.size());
    for (std::size_t i = 0; i < branch.children.size(); ++i) {
      const Branch& child = *branch.children[i];
      tree.pool[place + 1 + i] = child.digit < 0 ? leaf(child) : static_cast<uint32_t>(tree.pool.size() - start);
      if (child.digit >= 0) store_node(child, start, tree);
    }
  }

  std::vector<int32_t> radices_;
  double prior_weight_;
  std::vector<int64_t> units_;  // what a digit counts for in a key
  int cell_count_ = 0;
  std::size_t asked_digits_ = 0;  // the first ones
  std::vector<Case> cases_;
  std::unique_ptr<Branch> common_;
};

}  // namespace

DIM_TREE make_cost_tree(const TreeCounts& counts, const TreePrior& prior, int ignored_digits) {
  return TreeMaker(counts, prior, ignored_digits).make();
}

}  // namespace tevk

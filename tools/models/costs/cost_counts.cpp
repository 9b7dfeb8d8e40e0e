/*
 * Gathers outcomes by tree, class and key, and widths by class, and carries them between processes
 * as a flat list of records. Counts from several sources are merged by adding. write and read
 * mirror each other: both must agree on the meaning of each place in a record.
 */
#include "tools/models/costs/cost_counts.h"

#include <algorithm>
#include <cmath>

namespace tevk {
namespace {

// Numbers must stay below 100, or they would run into the next group: tree 5 of context is 205.
int32_t tree_id(TreeGroup group, int number) { return static_cast<int32_t>(group) * 100 + number; }

enum RecordKind : int64_t { kRadix, kOutcome, kWidth };
/// A kind, and what belongs to it.
using Record = std::array<int64_t, 6>;

}  // namespace

void CostCounts::add(TreeGroup group, int tree, int class_id, const TREE_KEY& key, bool right) {
  TreeCounts& counts = trees_[tree_id(group, tree)];
  // The first key of a tree sets its radices, up to the first zero. Later keys must have the same
  // ones, since their numbers are stored without them.
  if (counts.radices.empty()) counts.radices.assign(key.radices.begin(), std::ranges::find(key.radices, 0));
  counts.outcomes[{class_id, key.number()}].add({right, 1});
}

void CostCounts::add_width(int class_id, double width) {
  // Rounded to whole units, so that the order of adding can't change the sums: a width of 1.25
  // counts as 1250.
  const int64_t units = std::llround(width * kWidthUnit);
  WidthCount& count = widths_[class_id];
  ++count.count;
  count.sum += units;
  count.squares += units * units;
}

void CostCounts::add(const CostCounts& more) {
  for (const auto& [id, tree] : more.trees_) {
    TreeCounts& counts = trees_[id];
    counts.radices = tree.radices;
    for (const auto& [key, outcome] : tree.outcomes) counts.outcomes[key].add(outcome);
  }
  for (const auto& [class_id, width] : more.widths_) {
    WidthCount& count = widths_[class_id];
    count.count += width.count;
    count.sum += width.sum;
    count.squares += width.squares;
  }
}

const TreeCounts* CostCounts::tree(TreeGroup group, int number) const {
  const auto found = trees_.find(tree_id(group, number));
  return found == trees_.end() ? nullptr : &found->second;
}

bool CostCounts::write(std::FILE* file) const {
  std::vector<Record> records;
  for (const auto& [id, tree] : trees_) {
    // Records of radices have no index; read appends them in the order they are written in.
    for (const uint8_t radix : tree.radices) records.push_back({kRadix, id, radix});
    for (const auto& [key, outcome] : tree.outcomes)
      records.push_back({kOutcome, id, key.class_id, key.number, outcome.right, outcome.all});
  }
  for (const auto& [class_id, width] : widths_)
    records.push_back({kWidth, class_id, width.count, width.sum, width.squares});
  const std::size_t count = records.size();
  // With nothing counted, only the count of 0 is written, and zero records written equals zero
  // wanted.
  return std::fwrite(&count, sizeof count, 1, file) == 1 &&
         std::fwrite(records.data(), sizeof(Record), count, file) == count;
}

bool CostCounts::read(std::FILE* file) {
  *this = {};
  std::size_t count = 0;
  if (std::fread(&count, sizeof count, 1, file) != 1) return false;
  std::vector<Record> records(count);
  // A short read returns before anything is stored, which leaves the counts empty.
  if (std::fread(records.data(), sizeof(Record), count, file) != count) return false;
  for (const auto& [kind, id, a, b, c, d] : records) {
    const auto number = static_cast<int32_t>(id);
    if (kind == kRadix) {
      trees_[number].radices.push_back(static_cast<uint8_t>(a));
    } else if (kind == kOutcome) {
      trees_[number].outcomes[{static_cast<int32_t>(a), static_cast<int32_t>(b)}] = {c, d};
    } else {
      widths_[number] = {a, b, c};
    }
  }
  return true;
}

}  // namespace tevk

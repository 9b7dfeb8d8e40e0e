/*
 * Writes outline trees as text, either with all nodes or with regions only. Nodes are first
 * numbered by add, which writes nothing; the caller then puts the start of the header into out(),
 * and write_nodes adds the node count and one block for each node. All roots must be added before
 * write_nodes, since the count comes first and parents and children are named by number.
 */
#include "engine/model/files/tree_text.h"

#include <algorithm>
#include <fstream>
#include <unordered_map>
#include <vector>

#include "engine/model/regions/region.h"
#include "host/base/log.h"

namespace tevk {
namespace {

enum class Content { all_nodes, regions };

class TreeTextWriter {
 public:
  TreeTextWriter(const std::string& path, Content content) : path_(path), out_(path), content_(content) {}

  /// Numbers the node and what is written of its subtree, parents first.
  void add(const POLY_BASE& root);
  /// The rest of the header, then the nodes.
  bool write_nodes();

  std::ostream& out() { return out_; }

 private:
  // Nodes that fail this test are left out with everything below them, so in a file of regions a
  // region inside another kind of node doesn't appear.
  bool is_written(const POLY_BASE& node) const { return content_ == Content::all_nodes || node.kind == POLYT_REGN; }
  /// From 1 on; 0 for no node, one past the last for a node that isn't written.
  int number_of(const POLY_BASE* node) const;
  void write_names(const POLY_BASE& node);
  void write_outline(const POLY_BASE& node);
  void write_children(const POLY_BASE& node);

  // Only a reference: the caller's string has to outlive the writer.
  const std::string& path_;
  std::ofstream out_;
  Content content_;
  std::vector<const POLY_BASE*> nodes_;
  std::unordered_map<const POLY_BASE*, int> numbers_;
};

void TreeTextWriter::add(const POLY_BASE& root) {
  // A stack of its own instead of recursion, so a deep tree doesn't use up the call stack.
  std::vector<const POLY_BASE*> open;
  if (is_written(root)) open.push_back(&root);
  while (!open.empty()) {
    const POLY_BASE* node = open.back();
    open.pop_back();
    nodes_.push_back(node);
    numbers_.emplace(node, static_cast<int>(nodes_.size()));
    const auto first = static_cast<std::ptrdiff_t>(open.size());
    for (const POLY_BASE* child : node->children) {
      if (is_written(*child)) open.push_back(child);
    }
    // The last entry is taken first, so the children are turned round to come out in list order. A
    // root with children A and B, where A has a child C, is numbered root 1, A 2, C 3, B 4.
    std::reverse(open.begin() + first, open.end());
  }
}

int TreeTextWriter::number_of(const POLY_BASE* node) const {
  if (!node) return 0;
  auto entry = numbers_.find(node);
  // With 4 nodes in the file, a parent outside it is given as 5, which keeps it apart from 0 for
  // no parent. The value is final only once all roots are added.
  return entry != numbers_.end() ? entry->second : static_cast<int>(nodes_.size()) + 1;
}

void TreeTextWriter::write_names(const POLY_BASE& node) {
  static constexpr const char* kinds[] = {"POLYT_BASE", "POLYT_STEP", "POLYT_VECT", "POLYT_REGN"};
  // The region pointer can't be null here, as add lets nothing but regions through in this mode.
  // These files have one name line for a node, the others two.
  if (content_ == Content::regions) {
    out_ << region_type_name(as_region(&node)->region_type) << '\n';
    return;
  }
  // The kind itself is the index, so the names must stay in the order of the kinds' values.
  out_ << kinds[node.kind] << '\n';
  // Rectangular is asked first, so a shape with both flags is called RECTANGULAR.
  out_ << (node.test_shape(ShapeFlag::rectangular) ? "RECTANGULAR"
           : node.test_shape(ShapeFlag::regular)   ? "REGULAR"
                                                   : "ANOTHER")
       << '\n';
}

void TreeTextWriter::write_outline(const POLY_BASE& node) {
  const I2BOX& box = node.box;
  out_ << "Box(" << box.left << ',' << box.top << ',' << box.right << ',' << box.bottom << ")\n";
  out_ << "Start(" << node.start.x << ',' << node.start.y << ")\nnsteps:" << node.step_count << '\n';
  for (int i = 0; i < node.step_count; ++i) {
    const I2COORD step = node.step_at(i);
    out_ << ' ' << step.x << ',' << step.y << '\n';
  }
}

void TreeTextWriter::write_children(const POLY_BASE& node) {
  // Collected before anything is written, because the count stands in front of the numbers and
  // leaves out children that aren't in the file. Without children only the count line is written.
  std::vector<int> numbers;
  for (const POLY_BASE* child : node.children) {
    if (is_written(*child)) numbers.push_back(number_of(child));
  }
  out_ << "nchildren:" << numbers.size() << '\n';
  for (int number : numbers) out_ << ' ' << number;
  if (!numbers.empty()) out_ << '\n';
}

bool TreeTextWriter::write_nodes() {
  out_ << "nPoly:" << nodes_.size() << '\n';
  for (const POLY_BASE* node : nodes_) {
    out_ << "Id:" << number_of(node) << ",parent:" << number_of(node->parent) << '\n';
    write_names(*node);
    write_outline(*node);
    if (content_ == Content::all_nodes) out_ << "Color=" << node->get_color() << '\n';
    write_children(*node);
  }
  // Closing flushes what is still buffered, so an error at that point shows in fail() too. A file
  // that couldn't be opened is noticed here as well.
  out_.close();
  return log_unless_written(!out_.fail(), path_);
}

}  // namespace

bool write_outline_tree_text(const std::string& path, const POLY_BASE& root) {
  TreeTextWriter writer(path, Content::all_nodes);
  writer.add(root);
  writer.out() << "Ver0\n";
  return writer.write_nodes();
}

bool write_polygon_file(const std::string& path, const DLIST<POLY_BASE>& regions, const DLIST<POLY_BASE>* more_regions,
                        int dpi) {
  // Both lists go into one writer, so the numbers run on from the first list to the second and are
  // unique in the file.
  TreeTextWriter writer(path, Content::regions);
  for (const POLY_BASE* region : regions) writer.add(*region);
  if (more_regions) {
    for (const POLY_BASE* region : *more_regions) writer.add(*region);
  }
  writer.out() << "Ver0\ndpi:" << dpi << '\n';
  return writer.write_nodes();
}

}  // namespace tevk

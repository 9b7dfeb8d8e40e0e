/*
 * Reads and writes the template groups of the shape file, each a list of prototypes with an
 * optional decision tree. A tree is stored as a node followed by its children's whole trees, and
 * its leaves name prototypes by index. It stands before the list, so the indices are checked once
 * the list is there. A group is replaced only after it was read in full.
 */
#include "engine/fwx/files/template_section.h"

#include <algorithm>
#include <array>

namespace tevk {
namespace {

constexpr int kVersion = 5;  // later ones tell the size of a template
// Limits how deep read_tree recurses and how much a file can make it allocate.
constexpr int kMostNodes = 2000;

enum NodeFlag : uint8_t { kLeaf = 1, kByProbability = 4 };

void require_template_size(std::istream& file) {
  const int width = fwx_read_byte(file);
  const int height = fwx_read_byte(file);
  fwx_require(width == kTemplateSide && height == kTemplateSide);
}

std::unique_ptr<FWX_TREE_NODE> read_tree(std::istream& file, int& nodes_left) {
  // One count runs by reference through the whole tree: a root with two leaves needs 3.
  fwx_require(--nodes_left >= 0);
  auto node = std::make_unique<FWX_TREE_NODE>();
  const int flags = fwx_read_byte(file);
  if ((flags & kLeaf) != 0) {
    node->prototypes.resize(fwx_read_be16(file));
    for (uint16_t& prototype : node->prototypes) prototype = fwx_read_be16(file);
  } else {
    node->weights.resize(kTemplatePixels);
    fwx_read_bytes(file, std::span(node->weights));
    node->by_probability = (flags & kByProbability) != 0;
    node->base = static_cast<int>(fwx_read_be32(file));
    if (node->by_probability) node->centre = static_cast<int>(fwx_read_be32(file));
  }
  // Tested before the children, since past the end flags read as 0, which looks like one more
  // inner node.
  fwx_require(!file.fail());
  if ((flags & kLeaf) == 0) {
    for (auto& child : node->children) child = read_tree(file, nodes_left);
  }
  return node;
}

void require_prototypes(const FWX_TREE_NODE& node, std::size_t count) {
  // Inner nodes have no prototypes and leaves no children, so both loops suit either kind.
  for (const uint16_t prototype : node.prototypes) fwx_require(prototype < count);
  for (const auto& child : node.children) {
    if (child) require_prototypes(*child, count);
  }
}

FWX_PROTOTYPE read_prototype(std::istream& file) {
  std::array<uint8_t, 2 * (1 + kTemplateBlocks) + 2> bytes{};  // at once: there are thousands of them
  fwx_read_bytes(file, std::span<uint8_t>(bytes));
  fwx_require(!file.fail());
  // number(0) is the code and the next ones are the blocks; the last two bytes stand alone. With
  // 16 blocks there would be 36 bytes, the threshold at 34 and the size at 35.
  const auto number = [&](int i) { return static_cast<uint16_t>(bytes[2 * i] << 8 | bytes[2 * i + 1]); };
  FWX_PROTOTYPE prototype;
  prototype.code = number(0);
  for (int block = 0; block < kTemplateBlocks; ++block) prototype.bits.set_block(block, number(1 + block));
  prototype.threshold = bytes[bytes.size() - 2];
  prototype.size = bytes.back();
  return prototype;
}

FWX_TEMPLATE_GROUP read_group(std::istream& file) {
  FWX_TEMPLATE_GROUP group;
  const bool has_tree = fwx_read_byte(file) != 0;
  fwx_read_byte(file);  // its kind
  if (has_tree) {
    require_template_size(file);
    fwx_read_byte(file);
    int nodes = fwx_read_be16(file);
    fwx_require(nodes <= kMostNodes);
    group.tree = read_tree(file, nodes);
  }
  for (int count = fwx_read_be16(file); count > 0; --count) group.prototypes.push_back(read_prototype(file));
  fwx_require(!file.fail());
  if (group.tree) require_prototypes(*group.tree, group.prototypes.size());
  return group;
}

// Relies on a node having both children or none, as read_tree makes them.
int node_count(const FWX_TREE_NODE& node) {
  return node.children[0] ? 1 + node_count(*node.children[0]) + node_count(*node.children[1]) : 1;
}

void write_tree(std::ostream& file, const FWX_TREE_NODE& node) {
  if (!node.children[0]) {
    fwx_write_byte(file, kLeaf);
    fwx_write_be16(file, static_cast<int>(node.prototypes.size()));
    for (const uint16_t prototype : node.prototypes) fwx_write_be16(file, prototype);
    return;
  }
  fwx_write_byte(file, node.by_probability ? kByProbability : 0);
  fwx_write_bytes(file, std::span(node.weights));
  fwx_write_be32(file, node.base);
  if (node.by_probability) fwx_write_be32(file, node.centre);
  for (const auto& child : node.children) write_tree(file, *child);
}

}  // namespace

void fwx_read_templates(std::istream& file, FWX_TEMPLATE_GROUPS& groups) {
  const uint32_t version = fwx_read_be32(file);
  fwx_require(version >= kVersion);
  if (version != kVersion) require_template_size(file);
  for (uint32_t count = fwx_read_be32(file); count > 0; --count) {
    const uint32_t group = fwx_read_be32(file);
    fwx_require(!file.fail() && group < groups.size());
    // Groups that the section doesn't name keep what they had; of one named twice the later stays.
    groups[group] = read_group(file);
  }
  // A count that is cut off reads as 0 and skips the loop; this catches it.
  fwx_require(!file.fail());
}

void fwx_write_templates(std::ostream& file, const FWX_TEMPLATE_GROUPS& groups) {
  // In this version the reader expects no template size here, only one in front of each tree.
  fwx_write_be32(file, kVersion);
  fwx_write_be32(file, static_cast<uint32_t>(groups.size()));
  for (std::size_t i = 0; i < groups.size(); ++i) {
    const FWX_TEMPLATE_GROUP& group = groups[i];
    // Groups without content are written too, in 8 bytes: 4 of index, 1 for the tree, 1 of kind, 2
    // of count.
    fwx_write_be32(file, static_cast<uint32_t>(i));
    fwx_write_byte(file, group.tree != nullptr);
    fwx_write_byte(file, 0);
    if (group.tree) {
      for (const int value : {kTemplateSide, kTemplateSide, 0}) fwx_write_byte(file, value);
      // Must not exceed kMostNodes, or read_group refuses the file.
      fwx_write_be16(file, node_count(*group.tree));
      write_tree(file, *group.tree);
    }
    // The count has two bytes, which limits a group to 65535 prototypes.
    fwx_write_be16(file, static_cast<int>(group.prototypes.size()));
    for (const FWX_PROTOTYPE& prototype : group.prototypes) {
      fwx_write_be16(file, prototype.code);
      for (int block = 0; block < kTemplateBlocks; ++block) fwx_write_be16(file, prototype.bits.block(block));
      fwx_write_byte(file, prototype.threshold);
      fwx_write_byte(file, prototype.size);
    }
  }
}

}  // namespace tevk

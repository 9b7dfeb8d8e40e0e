/*
 * Rebuilds a page tree from a bit file without recursion. A stack holds the nodes whose children
 * are still due: begin() reads a node's outline and pushes it, and once its children are in,
 * finish() reads the rest, links it and leaves it ready for its parent. The file has numbers and
 * counts in place of pointers; they are collected while records are read and turned into pointers
 * when all they refer to is there. Nodes and fonts reach the caller only after everything was
 * read.
 */
#include <algorithm>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "engine/model/files/font_file.h"
#include "engine/model/files/tree_file.h"
#include "engine/model/files/tree_records.h"
#include "engine/model/fonts/font_record.h"

namespace tevk {
namespace {

/// Added to a 0 or 1 that isn't a colour.
constexpr int kNotAColour = 256;

/// A node whose children are being read.
struct OpenNode {
  std::unique_ptr<POLY_BASE> node;  // null for the top of the tree
  uint32_t children_left = 0;
  // Where the links of the chops in and below this node start in chop_links_.
  std::size_t first_chop_link = 0;
};

/// The chops that a chop is linked to, by their numbers; 0 for none.
struct ChopLinks {
  CHOP* chop;
  uint16_t partner = 0;
  uint16_t next = 0;
};

/// Whether the chain is closed and lies in its box.
bool is_sound(const POLY_STEP& chain) {
  // All four edges count as inside. A chain without steps passes, as its end is its start.
  const I2BOX& box = chain.box;
  int end_x = chain.start.x, end_y = chain.start.y;
  for (ChainStep step : chain.steps()) {
    if (step.x < box.left || step.x > box.right || step.y < box.top || step.y > box.bottom) return false;
    end_x = step.x + step.dx();
    end_y = step.y + step.dy();
  }
  return end_x == chain.start.x && end_y == chain.start.y;
}

template <class List>
std::vector<typename List::Item*> items_of(const List& list) {
  std::vector<typename List::Item*> items;
  items.reserve(list.size());
  for (auto* item : list) items.push_back(item);
  return items;
}

/// Finds the ends of the results by their counts.
void link_results(const std::vector<CHAR_GROUP*>& groups) {
  for (std::size_t i = 0; i < groups.size(); ++i) {
    for (CHAR_RESULT* result : groups[i]->starting_results) {
      // A result of 3 groups that starts at group 2 ends at group 5, the first one after it. One
      // that reaches the end of the region gets no end here.
      const std::size_t end = i + result->group_count;
      if (end > i && end < groups.size()) result_set_end(*result, groups[end]);
    }
  }
}

class TreeReader : public RecordReader {
 public:
  TreeReader(BIT_SERIAL& file, const SERIAL_SCHEMA& schema) : RecordReader(file, schema, tree_record_types()) {}

  void read_nodes(DLIST<POLY_BASE>& tree);

  // The fields that depend on a record's neighbours
  void chop_links(CHOP& chop, int width);
  void starting_results(CHAR_GROUP& group, int width);
  void outline_count(CHAR_GROUP&, int width);

 private:
  void begin();
  std::unique_ptr<POLY_BASE> read_chain(const OutlineRecord& outline);
  std::unique_ptr<POLY_BASE> read_region(const OutlineRecord& outline);
  void finish(OpenNode& open, const POLY_BASE* parent);
  void link_chops(POLY_STEP& outline, std::size_t first_link);
  void link_outlines(POLY_REGN& region);
  void link_words(POLY_REGN& region, const std::vector<CHAR_GROUP*>& groups);

  // The path from the top of the tree to the node being read.
  std::vector<OpenNode> open_;
  std::vector<ChopLinks> chop_links_;
  std::vector<std::pair<CHAR_GROUP*, int>> outline_counts_;
};

void TreeReader::read_nodes(DLIST<POLY_BASE>& tree) {
  // The entry without a node stands for the top and holds the number of root nodes. It is popped
  // last, which ends the loop.
  open_.push_back({nullptr, count(32)});
  while (ok()) {
    if (open_.back().children_left > 0) {
      --open_.back().children_left;
      begin();
      continue;
    }
    OpenNode read = std::move(open_.back());
    open_.pop_back();
    if (!read.node) return;
    POLY_BASE* parent = open_.back().node.get();
    finish(read, parent);
    if (parent) {
      parent->add_child(read.node.release());
    } else {
      tree.append_at_end(read.node.release());
    }
  }
}

/// Reads a node's outline; its children are next.
void TreeReader::begin() {
  uint8_t kind = 0;
  number(kind, 4);
  // Another kind uses up a child's place but no more than these four bits, and no node comes of
  // it.
  if (kind != POLYT_STEP && kind != POLYT_REGN) return;
  const TreeRecord type = kind == POLYT_STEP ? kChain : kRegion;
  OutlineRecord outline;
  transfer(*this, outline, type);
  std::unique_ptr<POLY_BASE> node = kind == POLYT_STEP ? read_chain(outline) : read_region(outline);
  node->set_tag(outline.tag);
  // Stored 0 and 1 become 256 and 257, while 7 stays 7.
  node->set_color(outline.colour > 1 ? outline.colour : kNotAColour + outline.colour);
  node->set_flag(NodeFlag::hole, outline.is_hole);
  const uint32_t children = has(type, kChildrenField) ? count(32) : 0;
  open_.push_back({std::move(node), children, chop_links_.size()});
}

std::unique_ptr<POLY_BASE> TreeReader::read_chain(const OutlineRecord& outline) {
  auto chain = std::make_unique<POLY_STEP>();
  const auto steps = static_cast<uint32_t>(outline.step_count);
  // Checked before memory is taken: a step needs two bits, so the rest of the file must hold them
  // all, and a negative count has become too large by the cast.
  if (steps > INT32_MAX || steps > file.bits_left() / 2) {
    fail();
    return chain;
  }
  // Four steps share a byte, so 5 steps take 2 bytes.
  std::vector<uint8_t> codes((steps + 3) / 4);
  bytes(codes.data(), 8 * codes.size());
  chain->init(outline.start, outline.box, outline.area, outline.perimeter, outline.step_count);
  chain->set_packed_codes(codes);
  if (!is_sound(*chain)) fail();
  return chain;
}

std::unique_ptr<POLY_BASE> TreeReader::read_region(const OutlineRecord& outline) {
  auto region = std::make_unique<POLY_REGN>();
  if (!has(kRegion, kOutlineField)) return region;
  if (outline.step_count < 1 || !expect(static_cast<uint32_t>(outline.step_count))) {
    fail();
    return region;
  }
  region->init(outline.start, outline.box, outline.area, outline.perimeter, outline.step_count);
  for (int i = 0; i < outline.step_count && ok(); ++i) {
    I2COORD step;
    transfer(*this, step);
    region->set_step(i, step);
  }
  return region;
}

/// Reads what follows the children, and links what was read.
void TreeReader::finish(OpenNode& open, const POLY_BASE* parent) {
  if (POLY_STEP* chain = as_chain(open.node.get())) {
    RecordFields(*this, kChain, kFirstOwnField).list(chain->chop_list());
    for (CHOP* chop : chain->chop_list()) {
      chop->outline = chain;
      // Step 0 is allowed even in a chain without steps.
      if (chop->step >= std::max(chain->step_count, 1)) fail();
    }
    // Chops are numbered through a chain and the chains nested in it, so links wait for the
    // outermost one, when its inner chains are attached.
    if (!parent || parent->kind != POLYT_STEP) link_chops(*chain, open.first_chop_link);
    return;
  }
  POLY_REGN& region = *as_region(open.node.get());
  transfer(*this, region);
  // The transfer has filled the lists and outline_counts_, and the children were attached before;
  // the links below need both.
  const std::vector<CHAR_GROUP*> groups = items_of(region.groups);
  link_results(groups);
  link_outlines(region);
  link_words(region, groups);
  for (TEXT_LINE* line : region.text_lines) line->region = &region;
}

void TreeReader::chop_links(CHOP& chop, int width) {
  // Only noted, as the chops named here may come later in the file.
  ChopLinks links{&chop};
  number(links.partner, width);
  number(links.next, width);
  chop_links_.push_back(links);
}

void TreeReader::link_chops(POLY_STEP& outline, std::size_t first_link) {
  const std::vector<CHOP*> chops = numbered_chops(outline);
  auto chop_numbered = [&](std::size_t number) -> CHOP* {
    if (number > chops.size()) fail();
    // Numbers start at 1: 3 means chops[2], and 0 means none. One past the last chop fails the
    // file.
    return number == 0 || number > chops.size() ? nullptr : chops[number - 1];
  };
  for (const ChopLinks& links : std::span(chop_links_).subspan(first_link)) {
    links.chop->partner = chop_numbered(links.partner);
    links.chop->next = chop_numbered(links.next);
  }
  // Drops the links that are done, so that the next outermost chain doesn't meet them.
  chop_links_.resize(first_link);
}

void TreeReader::starting_results(CHAR_GROUP& group, int width) {
  for (uint32_t left = width > 0 ? count(width) : 0; left > 0 && ok(); --left) {
    CHAR_RESULT* result = result_init();
    group.starting_results.append_at_end(result);
    transfer(*this, *result);
    result->first_group = &group;
    for (CHOICE* choice : result->choices) {
      // The CSEL choice with the lowest D becomes current; of equal ones the first stays. With D
      // of 30, 20 and 20 it is the second.
      CHOICE*& current = result->current_choice;
      if (choice->source == CHOICE_SOURCE::CSEL && (!current || choice->D < current->D)) current = choice;
      CHOICE*& adaptive = result->adaptive_choice;
      if (choice->AMA < (adaptive ? adaptive->AMA : kNoScore)) adaptive = choice;
    }
  }
}

void TreeReader::outline_count(CHAR_GROUP& group, int width) {
  uint16_t count = 0;
  number(count, width);
  outline_counts_.emplace_back(&group, count);
}

/// Gives the groups their outlines, which are the region's first children.
void TreeReader::link_outlines(POLY_REGN& region) {
  POLY_BASE* child = region.children.front();
  // With counts of 2 and 1 the first group gets the first two chains and the next group the third.
  // Other children are passed over without being counted. Counting down works on a copy of the
  // pair.
  for (auto [group, count] : outline_counts_) {
    for (; count > 0 && child; child = region.children.next_of(child)) {
      POLY_STEP* outline = as_chain(child);
      if (!outline) continue;
      group->outlines.append_at_end(outline);
      --count;
    }
  }
  outline_counts_.clear();
}

void TreeReader::link_words(POLY_REGN& region, const std::vector<CHAR_GROUP*>& groups) {
  const std::vector<WORD_GRAPH_NODE*> nodes = items_of(region.graph_nodes);
  std::size_t first = 0;
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    WORD_GRAPH_NODE& node = *nodes[i];
    for (WORD_ARC* arc : node.outgoing) {
      // The span counts nodes: from node 2 a span of 3 covers nodes 2 to 4 and leads to node 5. A
      // span of 0 would lead back to the node itself and fails.
      const std::size_t target = i + arc->span;
      if (target == i || target >= nodes.size()) return fail();
      arc->start = &node;
      arc->last = nodes[target - 1];
      wordgraph_arc_set_target(*arc, nodes[target]);
    }
    if (node.group_count == 0) continue;
    const std::size_t end = first + node.group_count;
    if (end > groups.size()) return fail();
    node.first_group = groups[first];
    if (end < groups.size()) {
      node.end_group = groups[end];
      node.break_kind = groups[end]->space_kind;
    }
    // Groups with a space kind belong to no word. If a word covers groups 0 to 2 and only group 3
    // is such a space, the next word starts at group 4.
    for (first = end; first < groups.size() && groups[first]->space_kind != BreakKind::none;) ++first;
    for (TEXT_LINE* line : region.text_lines) {
      if (!line->box.contains(node.box)) continue;
      node.text_line = line;
      break;
    }
  }
}

}  // namespace

bool load_outline_tree(const std::string& path, DLIST<POLY_BASE>& tree) {
  BIT_SERIAL file;
  const std::optional<SERIAL_SCHEMA> schema = serial_file_open(file, path);
  if (!schema) return false;
  TreeReader reader(file, *schema);
  OwnedNodes nodes;
  reader.read_nodes(nodes);
  FONT_TABLE fonts;
  // A file whose header lacks the font table leaves page_fonts() as it is.
  const bool has_fonts = reader.has(kFontTable, 0);
  if (!reader.ok() || (has_fonts && !fonttab_read(fonts, reader))) return false;
  tree.splice_back(nodes);
  if (has_fonts) page_fonts() = std::move(fonts);
  return true;
}

}  // namespace tevk

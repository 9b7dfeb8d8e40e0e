/*
 * Saves a list of outline trees as a bit file, followed by the page's fonts. TreeWriter goes depth
 * first with a stack of OpenNodes: begin writes a node's outline and the number of its children,
 * and finish writes the node's own fields once the last child is done. Two things are prepared on
 * the way down for use on the way up: the numbers of the chops, given when an outermost chain
 * begins, and the outline counts of groups, taken while a region's children are put in order.
 */
#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/model/files/font_file.h"
#include "engine/model/files/tree_file.h"
#include "engine/model/files/tree_records.h"
#include "engine/model/fonts/font_record.h"
#include "host/base/log.h"

namespace tevk {
namespace {

// Chops past this number are still written, but links to them and from them become 0.
constexpr int kHighestChopNumber = 1023;

// Regions count unless they are noise. Of the other kinds only chains count, and only inside a
// text region or another chain, so a chain that is written has a parent.
bool is_written(const POLY_BASE& node) {
  if (const POLY_REGN* region = as_region(&node)) return region->region_type != NOISE_REGN;
  if (node.kind != POLYT_STEP || !node.parent) return false;
  const POLY_REGN* around = as_region(node.parent);
  return around ? around->region_type == TEXT_REGN : node.parent->kind == POLYT_STEP;
}

/// A node whose children are being written.
struct OpenNode {
  POLY_BASE* node = nullptr;         // null for the top of the tree
  std::vector<POLY_BASE*> children;  // in the order of the file
  std::size_t next = 0;
  // Each group has an entry, even when it is 0, because the counts are handed out by position.
  std::vector<int> outline_counts;  // of a region's groups, then of its split-off groups

  void add(POLY_BASE* child) {
    if (is_written(*child)) children.push_back(child);
  }
};

/// The outlines of groups come first, group by group, so that their numbers tell whose they are.
void add_children(OpenNode& open, const POLY_REGN& region) {
  // An outline that several groups share goes to the first of them. In a text region whose groups
  // have 2 and 1 outlines, children 0 and 1 belong to the first group, child 2 to the second, and
  // the rest to none.
  std::unordered_set<const POLY_BASE*> placed;
  for (const DLIST<CHAR_GROUP>* groups : {&region.groups, &region.noise_groups}) {
    for (const CHAR_GROUP* group : *groups) {
      int& count = open.outline_counts.emplace_back(0);
      for (POLY_STEP* outline : group->outlines) {
        // Outlines that hang below another node are written there, so they neither join this
        // region's children nor count for the group.
        if (outline->parent != &region || !placed.insert(outline).second) continue;
        open.add(outline);
        ++count;
      }
    }
  }
  for (POLY_BASE* child : region.children) {
    if (!placed.contains(child)) open.add(child);
  }
}

class TreeWriter : public RecordWriter {
 public:
  TreeWriter(BIT_SERIAL& file, Flags<ResultFlag> filter) : RecordWriter(file, tree_record_types()), filter_(filter) {}

  void write_nodes(const DLIST<POLY_BASE>& tree);

  // The fields that depend on a record's neighbours
  void chop_links(const CHOP& chop, int width);
  void starting_results(const CHAR_GROUP& group, int width);
  // Each call uses up one count, so it must be called once for each group, in the order
  // add_children went through them.
  void outline_count(const CHAR_GROUP&, int width) { number(*outline_count_++, width); }

 private:
  void begin(POLY_BASE& node);
  void write_outline(const POLY_BASE& node);
  void finish(const OpenNode& open);
  void number_chops(const POLY_STEP& outline);
  int link_number(const CHOP& chop, const CHOP* other);

  struct ChopNumber {
    const POLY_STEP* numbered_by;
    int number;
  };

  Flags<ResultFlag> filter_;
  std::vector<OpenNode> open_;
  std::unordered_map<const CHOP*, ChopNumber> chop_numbers_;
  // Points into the OpenNode that is being finished and is of no use after that node leaves the
  // stack.
  std::vector<int>::const_iterator outline_count_;
};

void TreeWriter::write_nodes(const DLIST<POLY_BASE>& tree) {
  OpenNode top;
  for (POLY_BASE* node : tree) top.add(node);
  number(top.children.size(), 32);
  open_.push_back(std::move(top));
  while (!open_.empty() && ok()) {
    OpenNode& last = open_.back();
    if (last.next < last.children.size()) {
      // The call pushes onto open_, which may move its elements, so last mustn't be used after it.
      // The index is advanced before the call begins.
      begin(*last.children[last.next++]);
    } else {
      // The top entry has no node and so nothing to finish. The others are finished before the
      // pop, as finish still needs their counts.
      if (last.node) finish(last);
      open_.pop_back();
    }
  }
}

/// Writes the outline; the children are next.
void TreeWriter::begin(POLY_BASE& node) {
  write_outline(node);
  OpenNode open;
  open.node = &node;
  if (const POLY_REGN* region = as_region(&node)) {
    add_children(open, *region);
  } else {
    for (POLY_BASE* child : node.children) open.add(child);
  }
  number(open.children.size(), 32);
  open_.push_back(std::move(open));
}

void TreeWriter::write_outline(const POLY_BASE& node) {
  const POLY_STEP* chain = as_chain(&node);
  // Only an outermost chain starts the numbering, which covers the chains inside it as well.
  // Starting again at an inner chain would give its chops other numbers than the links from
  // outside expect.
  if (chain && chain->parent->kind != POLYT_STEP) number_chops(*chain);
  number(node.kind, 4);
  const OutlineRecord outline{
      .tag = static_cast<uint8_t>(node.get_tag()),
      .colour = static_cast<uint8_t>(node.get_color()),
      .is_hole = node.test_flag(NodeFlag::hole),
      .start = node.start,
      .box = node.box,
      .area = node.area,
      .perimeter = chain ? chain->corner_count() : node.perimeter(),
      .step_count = node.step_count,
  };
  if (chain) {
    transfer(*this, outline, kChain);
    // The length is given in bits, hence the 8.
    bytes(chain->packed_codes().data(), 8 * chain->packed_codes().size());
  } else {
    transfer(*this, outline, kRegion);
    for (const I2COORD step : as_region(&node)->steps()) transfer(*this, step);
  }
}

/// Writes what follows the children.
void TreeWriter::finish(const OpenNode& open) {
  // A chain's chops come after its inner chains, but all of them were numbered when the outermost
  // chain began, so links between the levels can be written.
  if (const POLY_STEP* chain = as_chain(open.node)) {
    RecordFields(*this, kChain, kFirstOwnField).list(chain->chop_list());
    return;
  }
  // Whatever isn't a chain must be a region, as is_written lets no other kind through.
  POLY_REGN& region = *as_region(open.node);
  // Has to come before the transfer, which writes these nodes.
  for (WORD_GRAPH_NODE* node : region.graph_nodes) wordgraph_node_reindex(*node, region);
  outline_count_ = open.outline_counts.begin();
  transfer(*this, region);
}

void TreeWriter::number_chops(const POLY_STEP& outline) {
  check_chops(outline);
  int number = 0;
  for (const CHOP* chop : numbered_chops(outline)) chop_numbers_[chop] = {&outline, ++number};
  if (number > kHighestChopNumber) {
    global_log.logger("%d chops on outline at (%d,%d): links past number %d are lost\n", number, outline.start.x,
                      outline.start.y, kHighestChopNumber);
  }
}

/// 0 for no chop, and for chops whose numbers don't fit.
int TreeWriter::link_number(const CHOP& chop, const CHOP* other) {
  if (!other) return 0;
  // A chop that was never numbered gets an empty entry here, with no outline and number 0.
  const ChopNumber own = chop_numbers_[&chop], theirs = chop_numbers_[other];
  // Numbers mean something only within one outermost chain, so a link that leaves it can't be
  // stored and fails the whole file.
  if (own.numbered_by != theirs.numbered_by) {
    global_log.log_action(-1, 0, "", 278);
    fail();
  }
  // Both ends are tested so that a pair loses its link on both sides: between chops 5 and 1024,
  // each is written with 0.
  return std::max(own.number, theirs.number) <= kHighestChopNumber ? theirs.number : 0;
}

void TreeWriter::chop_links(const CHOP& chop, int width) {
  number(link_number(chop, chop.partner), width);
  number(link_number(chop, chop.next), width);
}

void TreeWriter::starting_results(const CHAR_GROUP& group, int width) {
  std::vector<const CHAR_RESULT*> results;
  // The filter thins out only groups whose space kind is none; without a filter all results are
  // kept.
  const bool all = !filter_.any() || group.space_kind != BreakKind::none;
  for (const CHAR_RESULT* result : group.starting_results) {
    if (all || result->flags.has_any(filter_)) results.push_back(result);
  }
  // The results are gathered first because their number, after filtering, goes in front of them.
  number(results.size(), width);
  for (const CHAR_RESULT* result : results) transfer(*this, *result);
}

}  // namespace

bool save_outline_tree(const std::string& path, const DLIST<POLY_BASE>& tree, Flags<ResultFlag> filter) {
  BIT_SERIAL file;
  if (!serial_file_create(file, path, tree_record_types())) return false;
  TreeWriter writer(file, filter);
  writer.write_nodes(tree);
  if (!writer.ok()) return false;
  fonttab_write(page_fonts(), writer);
  return file.close();
}

}  // namespace tevk

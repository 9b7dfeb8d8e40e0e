/*
 * Turns page images into trees of outline nodes and builds the region nodes that they hang under.
 * The bit depth picks the way: 1-bit ink is traced block by block, nested blocks included, while
 * an 8-bit image fills the first block alone. Both ways, and the retracing of inverted paper, end
 * in hang_contours, which makes the nodes and links them. The blocks need their boxes and hints
 * beforehand, since these decide what is traced. group_from_image runs the same path on a
 * temporary page and then takes the outlines out of it.
 */
#include "engine/model/outlines/page_tracing.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <ranges>
#include <string_view>
#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/model/regions/region_image.h"
#include "engine/params/model.h"
#include "engine/params/pipeline.h"
#include "engine/run/debug_log.h"
#include "engine/run/run_state.h"
#include "host/image/debug_window.h"
#include "host/image/files.h"
#include "host/image/shapes/contour_areas.h"

namespace tevk {
namespace {

/// Blocks nested deeper than this aren't traced.
constexpr int kDeepestBlock = 100;

/// Makes a node of each contour and hangs them under the block, in front of what it holds already.
/// `finish(node, contour)` may add to a node.
template <class Finish>
void hang_contours(const CONTOUR_TREE& tree, POLY_BASE& block, Finish finish) {
  // Runs parallel to tree.contours, so that `enclosing` serves as an index here. This needs each
  // contour to come after the one that encloses it.
  std::vector<POLY_BASE*> nodes;
  nodes.reserve(tree.contours.size());
  // Stays at the child that was first on entry, which marks the border between new and old
  // children.
  DLIST_ITERATOR<POLY_BASE> first_present(block.children);
  first_present.begin();
  CancelPoll poll;
  for (const CONTOUR& contour : tree.contours) {
    // After a cancel the nodes made so far stay linked, and the loop below still sets their
    // depths.
    if (poll.is_cancelled()) break;
    POLY_STEP* node = new POLY_STEP;
    nodes.push_back(node);
    if (contour.enclosing == kNoContour) {
      first_present.insert(node);
    } else {
      nodes[contour.enclosing]->children.append_at_end(node);
    }
    node->set_from_contour(contour, tree.steps_of(contour));
    node->parent = contour.enclosing == kNoContour ? &block : nodes[contour.enclosing];
    finish(*node, contour);
  }
  // Inner nodes stand behind those that hold them, so backwards every depth is complete before it counts.
  for (std::size_t i = nodes.size(); i-- > 0;) {
    POLY_BASE& above = *nodes[i]->parent;
    // A contour with one hole: the hole has depth 0, the contour gets 1 and the block 2. The
    // maximum keeps a greater depth that comes from older children.
    above.set_depth(std::max<int>(above.depth, nodes[i]->depth + 1));
  }
}

void trace_colours(const PIXELS& image, POLY_BASE& block, bool use_zone_mask) {
  if (use_zone_mask) {
    if (const std::optional<CImage> mask = make_user_zone_mask(image)) mask_colour_image(image, *mask);
  }
  hang_contours(trace_areas(image, block.box), block, [&image](POLY_STEP& node, const CONTOUR& contour) {
    // The value is read one row above the start vertex, so start.y must be at least 1.
    const int value = *image.image_data(contour.start.x, contour.start.y - 1);
    // Only areas inside the zones get a colour. A hole is marked as colour_hole whatever value was
    // read, and holes and masked areas alike count as pattern.
    if (!contour.is_hole && value != kMaskedOut) return node.set_color(value);
    node.set_flag(contour.is_hole ? NodeFlag::colour_hole : NodeFlag::masked_out, true);
    node.set_flag(NodeFlag::pattern, true);
  });
}

int size_of(const I2BOX& box) { return box.width() + box.height(); }

/// Whether a hole repeats the outline of a region. The contour around the hole must differ from it clearly.
bool repeats_outline(const POLY_BASE& node, const POLY_REGN& region) {
  constexpr int kEdgeTolerance = 8;
  // For a region of 200 by 100 pixels the areas may differ by 16 * 300 = 4800, while each side of
  // the box may be off by 8.
  constexpr int kAreaTolerance = 16;  // pixels for each pixel of width and height
  if (node.kind != POLYT_STEP || !node.test_flag(NodeFlag::hole)) return false;
  // Holes have negative areas, so only the magnitudes can be compared.
  const auto area_difference = [&node](const POLY_BASE& other) {
    return std::abs(std::abs(node.area) - std::abs(other.area));
  };
  const auto is_near = [](int a, int b) { return std::abs(a - b) <= kEdgeTolerance; };
  return is_near(node.box.left, region.box.left) && is_near(node.box.top, region.box.top) &&
         is_near(node.box.right, region.box.right) && is_near(node.box.bottom, region.box.bottom) &&
         area_difference(*node.parent) > kAreaTolerance * size_of(node.parent->box) &&
         area_difference(region) <= kAreaTolerance * size_of(region.box);
}

/// The node after this one in the tree below `top`: parents first, siblings in order.
POLY_BASE* next_in_tree(const POLY_BASE* node, const POLY_BASE& top, bool enter) {
  // Without `enter` the node's own subtree is passed over. The climb follows the parent pointers,
  // so the node must be `top` or lie below it; null ends the walk.
  if (enter && !node->children.empty()) return node->children.front();
  for (; node != &top; node = node->parent) {
    if (POLY_BASE* sibling = node->parent->children.next_of(node)) return sibling;
  }
  return nullptr;
}

/// A framed region that stood in the block before is found again as the hole of its frame.
void remove_duplicate_holes(POLY_BASE& block) {
  // The search begins at the front, where the new contours stand, and passes over the region's own
  // subtree. Each boxed region removes one hole at most, the first that matches.
  for (POLY_BASE* child : block.children) {
    const POLY_REGN* region = as_region(child);
    if (!region || !region->test_flags(RegionFlag::boxed)) continue;
    POLY_BASE* node = block.children.front();
    while (node && (node == region || !repeats_outline(*node, *region))) {
      node = next_in_tree(node, block, node != region);
    }
    if (!node) continue;
    // The hole goes with everything traced inside it, while the region keeps its own children. It
    // has to leave the list before it is deleted.
    node->parent->children.remove(node);
    delete_poly(node);
  }
}

/// Regions that are known to hold neither text nor tables nor graphics.
bool is_without_content(const POLY_BASE& block) {
  // The graphic hint only has to be decided, either way, whereas text and table must both be `no`.
  // Blocks that aren't regions are never left out.
  const POLY_REGN* region = as_region(&block);
  return region && region->text_hint() == Hint::no && region->table_hint() == Hint::no &&
         region->graphic_hint() != Hint::undecided;
}

void show_while_wanted(CImage& image, std::string_view caption) {
  if (!zconv_debug_displaytempimage) return;
  if (const auto window = MANWIN::create_over(PIXELS(&image), caption)) window->update();
}

void trace_ink(const PIXELS& image, DLIST<POLY_BASE>& blocks, bool use_zone_mask, int level) {
  // Made once for the outermost blocks; the recursion passes false and starts again from the full
  // image.
  std::optional<CImage> in_zones;
  if (use_zone_mask) {
    in_zones = make_user_zone_mask(image);
    if (in_zones) {
      show_while_wanted(*in_zones, "Mask image");
      keep_common_ink(*in_zones, image);
      show_while_wanted(*in_zones, "Pageparse image");
    }
  }
  for (POLY_BASE* block : blocks) {
    if (run_is_cancelled()) return;
    if (debug_log_is_on()) {
      const I2BOX& box = block->box;
      debug_log_line("block coords: %d, %d, %d, %d\n", box.left, box.top, box.right, box.bottom);
    }
    // Nested blocks come first: once this block's own contours hang among its children, the
    // recursion would take them for blocks too. It also runs for blocks that are themselves left
    // out below.
    if (!block->children.empty() && level < kDeepestBlock) trace_ink(image, block->children, false, level + 1);
    if (is_without_content(*block)) continue;

    std::optional<CImage> in_region;
    // Tracing is limited to the block's box, so a rectangle without children needs no image of its
    // own.
    const bool is_plain_rectangle = block->children.empty() && block->step_count <= 4;
    if (!use_zone_mask && !is_plain_rectangle && block->kind != POLYT_STEP) {
      in_region = cut_out_region_image(image, static_cast<const POLY_VECT&>(*block));
    }
    CImage* ink = in_region ? &*in_region : in_zones ? &*in_zones : nullptr;
    hang_contours(trace_contours(ink ? PIXELS(ink) : image, block->box, run_is_cancelled), *block,
                  [](POLY_STEP&, const CONTOUR&) {});
    remove_duplicate_holes(*block);
  }
}

void retrace_inside_node(const PIXELS& image, POLY_BASE& node) {
  constexpr int kLeastSide = 3;
  if (std::min(node.box.width(), node.box.height()) < kLeastSide) return;
  POLY_REGN inside;
  // Cutting out takes a vector outline, so a chain is converted first; any other kind is treated
  // as a vector outline already.
  if (const POLY_STEP* chain = as_chain(&node)) {
    outline_to_region_polygon(inside, *chain, 1);
  } else {
    inside.copy(static_cast<const POLY_VECT&>(node));
  }
  CImage part = cut_out_region_image(image, inside);
  hang_contours(trace_contours(PIXELS(&part), node.box, run_is_cancelled), node, [](POLY_STEP&, const CONTOUR&) {});
}

}  // namespace

POLY_REGN& make_region_outline(const I2BOX& box, DLIST<POLY_BASE>& list) {
  POLY_REGN* region = new POLY_REGN;
  // The list holds the region from here on, and the returned reference lasts as long as the region
  // does.
  list.append_at_end(region);
  region->set_box(box);
  return *region;
}

POLY_REGN& make_page_outline(int width, int height, DLIST<POLY_BASE>& nodes) {
  DLIST<POLY_BASE> content(std::move(nodes));
  const I2BOX page(0, 0, width, height);
  POLY_REGN& root = make_region_outline(page, nodes);
  root.adopt_children(content);
  // Taking over children can widen the box, for instance when a node reaches to x = 1010 on a page
  // 1000 wide. The root keeps the exact page rectangle.
  root.box = page;
  return root;
}

OwnedNodes make_text_page(int width, int height) {
  const auto set_hints = [](POLY_REGN& region, Hint text) {
    region.set_text_hint(text);
    region.set_table_hint(Hint::no);
    region.set_graphic_hint(Hint::no);
  };
  OwnedNodes tree;
  // The text region must exist before the root, which then takes it over as its child. With all
  // hints at `no` the root gets no ink contours of its own, so they all go to the text region.
  set_hints(make_region_outline(I2BOX(0, 0, width, height), tree), Hint::yes);
  set_hints(make_page_outline(width, height, tree), Hint::no);
  return tree;
}

void trace_block_contours(const PIXELS& image, DLIST<POLY_BASE>& blocks, bool use_zone_mask) {
  if (!_save_image_file_in_cot.empty() && image.get_cimage()) {
    save_image(*image.get_cimage(), _save_image_file_in_cot.c_str());
  }
  // Images of other depths leave the blocks unchanged. On 8-bit images neither hints nor nested
  // blocks play a part.
  if (image.bits_per_pixel() == 1) trace_ink(image, blocks, use_zone_mask, 0);
  if (image.bits_per_pixel() == 8 && !blocks.empty()) trace_colours(image, *blocks.front(), use_zone_mask);
}

void retrace_holes_inverted(const CImage& image, DLIST<POLY_BASE>& nodes) {
  // Inverting a copy makes the paper traceable as ink and leaves the caller's image alone.
  CImage paper(image);
  paper.InvertRect();
  // Collected before anything is hung, because the walk would otherwise run into the new contours
  // and trace inside them as well.
  std::vector<POLY_BASE*> open;
  for (POLY_BASE* root : nodes) {
    for_subtree(*root, [&open](POLY_BASE& node) {
      if (!is_without_content(node)) open.push_back(&node);
    });
  }
  for (POLY_BASE* node : open | std::views::reverse) retrace_inside_node(PIXELS(&paper), *node);
}

CHAR_GROUP* group_from_image(const PIXELS& image, I2COORD offset, const CHAR_GROUP* model) {
  OwnedNodes page;
  POLY_REGN& root = make_page_outline(image.x_size(), image.y_size(), page);
  trace_block_contours(image, page, false);
  CHAR_GROUP* group = model ? group_init_copy(*model) : group_init();
  // A copied model brings its own box along, which must not be joined with that of the new
  // outlines.
  group->box = I2BOX();
  // Popping takes each outline away from the page, which deletes what it still holds on return.
  // Holes stay below their outlines and move with them.
  while (POLY_STEP* outline = as_chain(root.children.pop_front())) {
    outline->parent = nullptr;
    outline->set_flag(NodeFlag::clump, true);
    outline->translate(offset);
    // Joined after the move, so the group's box is in page coordinates: column 3 with an offset of
    // 100 counts as 103.
    group->box |= outline->box;
    group->outlines.append_at_end(outline);
  }
  return group;
}

}  // namespace tevk

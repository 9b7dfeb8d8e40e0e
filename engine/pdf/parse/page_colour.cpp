/*
 * Finds the colour that prevails along the edges of an image and takes the outlines of paper in
 * that colour out of the tree. find_border_colour gives a value from 0 to 255 or kNoPageColour,
 * with which apply_page_colour does nothing. Otherwise the colour is stored on the page and in
 * root regions without one, before PaperRemoval walks the tree. What lay on a removed sheet of
 * paper moves up to the level where the paper was.
 */
#include "engine/pdf/parse/page_colour.h"

#include <algorithm>
#include <array>

#include "engine/model/outlines/chain_outline.h"
#include "engine/pdf/parse/outline_regions.h"
#include "host/image/image.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr I2COORD kFrameMargin{3, 3};

/// How often each value occurs along the edges of an image; its corners count twice.
std::array<int, 256> border_histogram(const PIXELS& image) {
  std::array<int, 256> counts{};
  const int right = image.x_size() - 1, bottom = image.y_size() - 1;
  const auto count = [&](int x, int y) {
    const int byte = *image.image_data(x, y);
    // In a 1-bit image a byte holds eight pixels, the leftmost in the highest bit: for x = 10 the
    // shift is 7 - 2 = 5.
    ++counts[image.bits_per_pixel() == 1 ? byte >> (7 - x % 8) & 1 : byte];
  };
  for (int x = 0; x <= right; ++x) count(x, 0), count(x, bottom);
  for (int y = 0; y <= bottom; ++y) count(0, y), count(right, y);
  return counts;
}

bool has_palette(const PIXELS& image) { return image.get_cimage() && image.get_cimage()->palette(); }

Colour colour_at(const PIXELS& image, int index) {
  if (!has_palette(image)) return make_colour(index, index, index);
  // An entry takes three bytes, so index 10 starts at byte 30. Without a palette the index is a
  // level of grey.
  const uint8_t* entry = image.get_cimage()->palette()->data() + 3 * index;
  return make_colour(entry[0], entry[1], entry[2]);
}

bool is_hole(const POLY_BASE& node) { return node.test_flag(NodeFlag::colour_hole); }

class PaperRemoval {
 public:
  PaperRemoval(const PIXELS& image, int colour)
      : page_(0, 0, image.x_size(), image.y_size()),
        resolution_(image.x_resolution(), image.y_resolution()),
        bits_per_pixel_(image.bits_per_pixel()),
        colour_(colour) {}

  // Goes down through regions but not into outlines that stay. Lifted nodes wait in a list of
  // their own until the walk is over, so that they aren't tested as paper themselves, and then get
  // the parent of this level.
  void run(DLIST<POLY_BASE>& nodes, POLY_BASE* parent) const {
    DLIST<POLY_BASE> lifted;
    DLIST_ITERATOR<POLY_BASE> at(nodes);
    at.begin();
    while (POLY_BASE* node = *at) {
      const POLY_STEP* chain = as_chain(node);
      if (!chain) run(node->children, node);
      if (!chain || !is_paper(*chain)) {
        at.next();
        continue;
      }
      // Ends the walk of this level with the framed page left in place; what was lifted before is
      // still hung in below.
      if (surrounds_framed_page(*chain)) break;
      at.remove();
      lift_contents(*node, lifted);
      delete_poly(node);
    }
    for (POLY_BASE* node : lifted) node->parent = parent;
    nodes.splice_back(lifted);
  }

 private:
  // Paper must reach an edge of the page; an outline that lies wholly inside it is content, even
  // in the same colour.
  bool is_paper(const POLY_STEP& chain) const {
    const bool is_inside =
        chain.box.left > 0 && chain.box.top > 0 && chain.box.right < page_.right && chain.box.bottom < page_.bottom;
    return !is_inside && colour_of(chain, bits_per_pixel_) == colour_ && !is_hole(chain) &&
           !chain.test_flag(NodeFlag::line_part);
  }
  /// A page that is one large frame keeps its paper.
  bool surrounds_framed_page(const POLY_STEP& chain) const {
    if (chain.area != page_.area() || chain.children.size() != 1) return false;
    const POLY_STEP* const frame = as_chain(chain.children.front());
    if (!frame || !is_hole(*frame)) return false;
    I2BOX reached = frame->box;
    // At a resolution of 300 the frame may stay 12 pixels short of the page on each side.
    reached.outset(resolution_.x / 25, resolution_.x / 25);
    return reached.contains(page_) && frame->is_box_frame(kFrameMargin);
  }
  /// A hole goes with the paper around it, and what fills it stays. Only a large frame stays itself.
  void lift_contents(POLY_BASE& paper, DLIST<POLY_BASE>& lifted) const {
    // Empties the paper, so that deleting it afterwards takes none of the lifted nodes with it.
    while (POLY_BASE* node = paper.children.pop_front()) {
      const POLY_STEP* const chain = as_chain(node);
      const bool is_large_frame = chain && node->children.size() > 1 && node->box.width() > 2 * resolution_.x &&
                                  node->box.height() > 2 * resolution_.y && chain->is_box_frame(kFrameMargin);
      if (!is_hole(*node) || is_large_frame) {
        // The paper around the node is going, so it is no longer a hole in anything.
        node->set_flag(NodeFlag::colour_hole, false);
        lifted.append_at_end(node);
      } else {
        lifted.splice_back(node->children);
        delete_poly(node);
      }
    }
  }

  I2BOX page_;
  I2COORD resolution_;
  int bits_per_pixel_;
  int colour_;
};

}  // namespace

int find_border_colour(const PIXELS& image) {
  // An empty image must leave here, before the histogram reads pixels at its edges.
  if (image.is_empty() || image.bits_per_pixel() > 8) return kNoPageColour;
  const std::array<int, 256> counts = border_histogram(image);
  // More set than clear bits along the edges give 0, the value that colour_of has for ink. A tie
  // or a majority of clear bits gives no page colour.
  if (image.bits_per_pixel() == 1) return counts[0] < counts[1] ? 0 : kNoPageColour;
  const int last = has_palette(image) ? 253 : 255;  // the others stand for what is no colour
  // The end is exclusive, hence the + 1. Of values that occur equally often the lowest wins.
  const auto most = std::max_element(counts.begin(), counts.begin() + last + 1);
  // The count is zero when the whole border consists of the two palette values left out above.
  return *most > 0 ? static_cast<int>(most - counts.begin()) : kNoPageColour;
}

void apply_page_colour(DLIST<POLY_BASE>& tree, const PIXELS& image, int page_colour) {
  if (page_colour == kNoPageColour) return;
  if (CPage* page = image.get_cpage()) page->SetPageColor(colour_at(image, page_colour));
  for (POLY_BASE* root : tree) {
    // A root region with a colour of its own keeps it.
    if (root->kind == POLYT_REGN && root->get_color() >= kNoPageColour) root->set_color(page_colour);
  }
  PaperRemoval(image, page_colour).run(tree, nullptr);
}

}  // namespace tevk

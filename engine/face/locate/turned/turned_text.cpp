/*
 * Sets vertical text aside while the upright text is blocked, then blocks it on a turned page. The
 * TurnedText constructor swaps such regions for obstacles, each linked to its text by
 * source_outline, and must run before the upright blocking. Afterwards block() puts the texts back
 * into the tree and makes one TurnedPage for each region that holds some. That object moves them
 * under a frame, turns it, runs the same blocking, turns the result back and hands it to the page.
 */
#include "engine/face/locate/turned/turned_text.h"

#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/line_ops.h"
#include "engine/blocking/region_tree.h"
#include "engine/face/locate/blocking_driver.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"
#include "host/image/rotate.h"

namespace tevk {
namespace {

/// Nothing is joined across it, and no step takes it for content.
POLY_REGN* make_obstacle(const I2BOX& box) {
  auto* obstacle = new POLY_REGN;
  obstacle->region_type = IGNORE_REGN;
  // Together with the type these flags are the mark that is_obstacle looks for, so a change here
  // needs the same change there.
  obstacle->set_flags(Flags(RegionFlag::keep) | RegionFlag::vertical_text, true);
  obstacle->set_graphic_hint(Hint::yes);
  obstacle->set_box(box);
  return obstacle;
}

bool is_obstacle(const POLY_REGN& region) {
  return region.region_type == IGNORE_REGN && region.test_flags(RegionFlag::keep) &&
         region.test_flags(RegionFlag::vertical_text);
}

// Gathers them before anything is done to them, so that callers can dissolve obstacles without
// changing a tree that is being walked.
std::vector<POLY_REGN*> find_obstacles(const DLIST<POLY_BASE>& tree) {
  std::vector<POLY_REGN*> obstacles;
  for (POLY_BASE* root : tree) {
    for_subtree(*root, [&](POLY_BASE& node) {
      POLY_REGN* region = as_region(&node);
      if (region && is_obstacle(*region)) obstacles.push_back(region);
    });
  }
  return obstacles;
}

DLIST<POLY_BASE>& nodes_in(BlockingPage& page, POLY_REGN* holder) { return holder ? holder->children : page.tree; }

/// What a region holds, or the top of the tree without one, on a page turned to the left.
class TurnedPage {
 public:
  /// Takes over those of the text regions that lie there. The page's other regions there become obstacles.
  TurnedPage(BlockingPage& page, POLY_REGN* holder, std::vector<POLY_REGN*>& texts) : page_(page), holder_(holder) {
    // The turned page gets tree_ as its tree, so the frame has to be its root.
    tree_.append_at_end(&frame_);
    if (holder) {
      frame_.copy_attributes(*holder);
      // The frame heads a tree of its own: a walk up through the parents must end here and not go
      // on into the page.
      frame_.parent = nullptr;
      // Lent to the frame for the turned blocking; hand_over gives them back.
      frame_.rule_lines.splice_back(holder->rule_lines);
    }
    frame_.region_type = CONT_REGN;
    // Taking these out of the caller's list is what ends the loop in TurnedText::block: the holder
    // is the parent of the first text, so at least one goes each time.
    std::erase_if(texts, [&](POLY_REGN* text) {
      if (text->parent != holder) return false;
      nodes_in(page, holder).remove(text);
      add(*text, text_regions_);
      return true;
    });
    // Regions on the page stay where they are, and just their boxes are copied. The texts taken
    // above aren't among them, as their parent is now the frame.
    for (const ISLIST<POLY_REGN>* regions : {&page.text_regions, &page.other_regions}) {
      for (const POLY_REGN* region : *regions) {
        if (region->parent == holder) add(*make_obstacle(region->box), other_regions_);
      }
    }
  }

  void block(const PIXELS& image) {
    // A turn needs the size of the page before it. Here that is the upright page, say 2000 by
    // 3000; for the way back it is the turned one, 3000 by 2000.
    frame_.rotate_left(page_.image.size(), true);
    BlockingPage turned{.image = image,
                        .slot = page_.slot,
                        .tree = tree_,
                        .text_regions = text_regions_,
                        .other_regions = other_regions_,
                        .text_sizes = page_.text_sizes,
                        .margins = margins_,
                        .palette = page_.palette,
                        .options = page_.options,
                        .textual_pdf = page_.textual_pdf,
                        .sure_text = page_.sure_text,
                        .max_line_count = page_.max_line_count,
                        .turned = true};
    run_blocking(turned);
    // A cancelled run hands nothing back: the texts stay in this object's tree, and the page is
    // left without them.
    if (run_is_cancelled()) return;
    make_polygons(turned);
    // Before the way back, since the regions that the obstacles stand for never left the page.
    for (POLY_REGN* obstacle : find_obstacles(tree_)) dissolve_region(turned, obstacle);
    turn_back(image.size());
    hand_over();
  }

 private:
  void add(POLY_REGN& region, ISLIST<POLY_REGN>& regions) {
    region.parent = &frame_;
    frame_.children.append_at_end(&region);
    regions.append_at_end(&region);
  }

  void turn_back(I2COORD size) {
    frame_.rotate_right(size, true);
    for_subtree<POLY_BASE>(frame_, [size](POLY_BASE& node) {
      const POLY_REGN* region = as_region(&node);
      if (!region) return;
      for (const TEXT_LINE* line : region->text_lines) line_rotate(*bk_line_of(*line), Turn::Right, size);
    });
  }

  void hand_over() {
    if (holder_) holder_->rule_lines.splice_back(frame_.rule_lines);
    // Before the splice, which empties the list that is walked here.
    for (POLY_BASE* node : frame_.children) node->parent = holder_;
    nodes_in(page_, holder_).splice_back(frame_.children);
    page_.text_regions.splice_back(text_regions_);
    page_.other_regions.splice_back(other_regions_);
  }

  BlockingPage& page_;
  POLY_REGN* holder_;
  POLY_REGN& frame_ = *new POLY_REGN;
  OwnedNodes tree_;
  OwnedNodes margins_;
  ISLIST<POLY_REGN> text_regions_;
  ISLIST<POLY_REGN> other_regions_;
};

}  // namespace

// Without the option regions_ stays empty, and block() then returns at once.
TurnedText::TurnedText(BlockingPage& page) : page_(page) {
  if (!(page.options & page_option::rotated_text)) return;
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    if (!region->test_flags(RegionFlag::vertical_text)) {
      at.next();
      continue;
    }
    POLY_REGN* obstacle = make_obstacle(region->box);
    // The one link from the obstacle to its text; put_back finds the text again through it.
    obstacle->source_outline = region;
    obstacle->parent = region->parent;
    DLIST<POLY_BASE>& siblings = siblings_of(page, *region);
    siblings.append_at_end(obstacle);
    siblings.remove(region);
    page.other_regions.append_at_end(obstacle);
    regions_.append_at_end(region);
    // This also moves the iterator on, so next() is called just for regions that stay.
    at.remove();
  }
}

// Hangs each text into the region that encloses its obstacle now, which needn't be the old parent,
// as the blocking in between may have rebuilt the tree. The texts aren't in the page's region
// lists until a TurnedPage hands them over.
std::vector<POLY_REGN*> TurnedText::put_back() {
  std::vector<POLY_REGN*> texts;
  const auto put = [&](POLY_BASE* text, POLY_REGN* holder) {
    regions_.remove(text);
    text->parent = holder;
    nodes_in(page_, holder).append_at_end(text);
    texts.push_back(as_region(text));
  };
  for (POLY_REGN* obstacle : find_obstacles(page_.tree)) {
    put(obstacle->source_outline, enclosing_region(*obstacle));
    dissolve_region(page_, obstacle);
  }
  while (POLY_BASE* text = regions_.front()) put(text, nullptr);  // what it lay in is gone
  return texts;
}

// One turned image serves all rounds, as they differ in the holder alone. Texts with the parents
// A, B and A take two rounds: the first takes both of A, the second the one of B.
void TurnedText::block() {
  if (regions_.empty()) return;
  CImage image = rotated(*page_.image.get_cimage(), 3);
  std::vector<POLY_REGN*> texts = put_back();
  while (!texts.empty()) TurnedPage(page_, as_region(texts.front()->parent), texts).block(PIXELS(&image));
}

}  // namespace tevk

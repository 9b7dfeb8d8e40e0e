// Frames that were found by their colour, once it is known what stands in them.
#include "engine/regions/graphics/boxed_regions.h"

#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/regions/region.h"
#include "host/image/image.h"

namespace tevk {
namespace {

/// Whether a region is a frame that still has to become a box or a picture.
bool is_undecided_frame(const POLY_REGN& region) {
  // Each decision gives the frame one of these two types or dissolves it, which is what brings the
  // loops over undecided frames to an end.
  return region.test_flags(RegionFlag::boxed) && region.region_type != BOX_REGN && region.region_type != PICTURE_REGN;
}

// The answer is a list of its own, so callers can destroy regions or move them in the tree while
// they walk through it.
std::vector<POLY_REGN*> inner_regions(const POLY_REGN& region) {
  std::vector<POLY_REGN*> regions;
  for (POLY_BASE* child : region.children) {
    if (POLY_REGN* inner = as_region(child)) regions.push_back(inner);
  }
  return regions;
}

/// What must not vanish in a picture.
bool is_no_graphic(const POLY_REGN& region) {
  switch (region.region_type) {
    case TEXT_REGN:
    case BOX_REGN:
      return true;
    case NOISE_REGN:
    case IGNORE_REGN:
      // Noise and ignored regions may vanish unless they are marked to be kept.
      return region.test_flags(RegionFlag::keep);
    default:
      return false;
  }
}

// Goes down through nested graphics, so a text deep inside one is found too. A region without
// inner regions passes.
bool holds_only_graphics(const POLY_REGN& region) {
  for (const POLY_REGN* inner : inner_regions(region)) {
    if (is_no_graphic(*inner) || (inner->is_graphic() && !holds_only_graphics(*inner))) return false;
  }
  return true;
}

// Settles one frame at a time as a picture, as a box, or by leaving its place to a box that fills
// it. Frames inside it are settled first, through the mutual calls of decide and is_picture,
// because the answer for the outer one depends on their types.
class FrameDecision {
 public:
  explicit FrameDecision(BlockingPage& page) : page_(page) {}

  void decide(POLY_REGN& frame) {
    if (is_picture(frame)) {
      make_picture(frame);
    } else if (POLY_REGN* box = box_filling(frame)) {
      // The inner box takes over the frame's role, so flags and colour are passed on before the
      // frame is dissolved.
      mark(*box);
      box->set_color(frame.get_color());
      dissolve_region(page_, &frame);
    } else {
      make_box(frame);
    }
  }

  // Also called for frames that are pictures already, when text turns up in them. The old lines
  // give way to a single one as large as the frame.
  void make_box(POLY_REGN& frame) {
    frame.region_type = BOX_REGN;
    frame.set_box(frame.box);
    frame.set_flags(RegionFlag::trimming, true);
    drop_all_lines(frame);
    add_plain_line(frame, frame.box);
    list_once(frame);
  }

 private:
  static void mark(POLY_REGN& region) {
    region.set_flags(RegionFlag::boxed, true);
    region.set_flags(RegionFlag::trimming, true);
  }

  /// Decides on the frames inside first.
  bool is_picture(const POLY_REGN& frame) {
    // Stays false when there is no graphic inside, so an empty frame never becomes a picture.
    bool is_graphic = false;
    for (POLY_REGN* inner : inner_regions(frame)) {
      if (is_undecided_frame(*inner)) {
        decide(*inner);
        // The decision may have dissolved the inner frame or changed the children, so the list at
        // hand is out of date and the test starts afresh. The inner frame is no longer undecided
        // then, which ends the recursion.
        return is_picture(frame);
      }
      if (is_no_graphic(*inner)) return false;
      if (inner->is_graphic()) is_graphic = holds_only_graphics(*inner);
    }
    return is_graphic;
  }

  void make_picture(POLY_REGN& frame) {
    for (POLY_REGN* part : inner_regions(frame)) {
      // Only parts that are listed among the other regions are merged and destroyed.
      if (!page_.other_regions.contains(part)) continue;
      frame.merge(*part);
      destroy_region(page_, part);
    }
    frame.region_type = PICTURE_REGN;
    frame.set_box(frame.box);
    mark(frame);
    // Later merges pass over graphics with this hint as places to put other content.
    frame.set_graphic_hint(Hint::yes);
    list_once(frame);
  }

  /// The box that is all there is in a frame, and nearly as large.
  POLY_REGN* box_filling(const POLY_REGN& frame) const {
    // At a resolution of 300 the margin is 15, so in a frame of 300 by 200 the box must be wider
    // than 285 and higher than 185.
    const int margin = page_.image.y_resolution() / 20;
    POLY_BASE* only = nullptr;
    for (POLY_BASE* child : frame.children) {
      const int width = child->box.width(), height = child->box.height();
      // Specks don't count as content: a child of 5 by 8 does, one of 6 by 6 doesn't.
      if (!(width > 6 && height > 3) && !(height >= 7 && width >= 4)) continue;
      if (only) return nullptr;
      only = child;
    }
    POLY_REGN* box = as_region(only);
    const bool fills = box && box->region_type == BOX_REGN && box->box.width() > frame.box.width() - margin &&
                       box->box.height() > frame.box.height() - margin;
    // Without a parent, nothing stands around the frame that could take over the box when it is
    // dissolved.
    return fills && frame.parent ? box : nullptr;
  }

  // A frame may be listed already, and taking it out first keeps it from standing there twice.
  void list_once(POLY_REGN& region) {
    page_.other_regions.remove(&region);
    page_.other_regions.append_at_end(&region);
  }

  BlockingPage& page_;
};

// Pictures are let through here, since the pass over the texts must be able to turn them into
// boxes.
POLY_REGN* frame_around(const POLY_REGN& region) {
  POLY_REGN* frame = as_region(region.parent);
  return frame && frame->test_flags(RegionFlag::boxed) && frame->region_type != BOX_REGN ? frame : nullptr;
}

// Frames are found through the parents of listed regions, so a frame needn't be listed itself.
POLY_REGN* find_undecided_frame(const ISLIST<POLY_REGN>& regions) {
  for (const POLY_REGN* region : regions) {
    POLY_REGN* frame = frame_around(*region);
    if (frame && frame->region_type != PICTURE_REGN) return frame;
  }
  return nullptr;
}

bool holds_text(const I2BOX& box, const BlockingPage& page) {
  for (const POLY_REGN* text : page.text_regions) {
    if (box.overlaps(text->box)) return true;
  }
  return false;
}

/// Whether a dark area was a box for its print alone, and that turned out to be none: it is a photograph with spots.
bool is_empty_dark_box(const POLY_REGN& region, const BlockingPage& page) {
  return region.region_type == BOX_REGN && region.test_flags(RegionFlag::inverse) && region.frame_width == 0 &&
         region.children.empty() && !holds_text(region.box, page);
}

}  // namespace

bool retype_boxed_regions(BlockingPage& page) {
  FrameDecision decision(page);
  bool has_changed = false;
  // This has to come before the frames are decided: an inner region that is still a box would keep
  // the frame around it from becoming a picture.
  for (POLY_REGN* region : page.other_regions) {
    if (!is_empty_dark_box(*region, page)) continue;
    region->region_type = PICTURE_REGN;
    has_changed = true;
  }
  // Each decision can change the list, so the search begins at its front again instead of going on
  // from the old place.
  while (POLY_REGN* frame = find_undecided_frame(page.other_regions)) {
    decision.decide(*frame);
    has_changed = true;
  }
  // Frames around text are boxes whatever was decided before. A second text in the same frame
  // finds it done, because frame_around passes over boxes.
  for (const POLY_REGN* text : page.text_regions) {
    POLY_REGN* frame = frame_around(*text);
    if (!frame) continue;
    decision.make_box(*frame);
    has_changed = true;
  }
  return has_changed;
}

}  // namespace tevk

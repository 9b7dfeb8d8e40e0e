/*
 * Turns large rectangular colour areas that hold letters into boxed regions of the page's tree.
 * BoxFitter walks the colour outlines from the top down, fits a rectangle to each that qualifies
 * and nests these under its own page rectangle. After the walk, insert_colour_region carries that
 * nesting over to the tree and moves regions lying in a box below it. The fitter must live until
 * then: it owns the rectangles, which point to the outlines.
 */
#include "engine/colour/areas/coloured_boxes.h"

#include <algorithm>

#include "engine/colour/areas/area_views.h"
#include "engine/colour/areas/outline_dumps.h"
#include "engine/colour/areas/rect_edges.h"
#include "engine/colour/areas/rect_nesting.h"
#include "engine/colour/areas/rect_sides.h"
#include "engine/colour/palette_views.h"
#include "engine/model/outlines/node_colour.h"
#include "engine/model/regions/region.h"
#include "engine/params/colour.h"
#include "host/image/depth.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Fits rectangles to the large rectangular areas of a page.
class BoxFitter {
 public:
  // Without PDF letters the span is empty, and then no area passes holds_letters.
  BoxFitter(const CPage& page, const ColourRegions& colours)
      : colours_(colours), letters_(page.GetPdfLetters() ? page.GetPdfLetters()->GetText() : std::span<LETTER>()) {
    const CImage& ink = *page.GetImage(kBilevelImage);
    smallest_ = {ink.x_resolution() / 5, ink.y_resolution() / 5};
    page_.box = {0, 0, ink.x_size(), ink.y_size()};
    const CImage* image = page.GetImage(kColourImage);
    // Boxes are in pixels of the bilevel image, so a colour image of another size can't serve;
    // image_ then stays empty and the sides keep what the outline gave.
    const bool lies_on_ink = image && image->x_size() == ink.x_size() && image->y_size() == ink.y_size();
    if (lies_on_ink && cpparse_runfitrect2) image_ = to_colour(*image);
  }

  void fit(const POLY_BASE& above) {
    for (POLY_BASE* node : above.children) {
      auto& area = static_cast<POLY_VECT&>(*node);
      // At a resolution of 300 both sides must exceed 60 pixels. stands_out has to come before
      // add, which takes for granted that the area has a colour.
      const bool is_box = area.box.width() > smallest_.x && area.box.height() > smallest_.y &&
                          area.test_shape(ShapeFlag::rectangular) && stands_out(area) && holds_letters(area);
      if (is_box) area.set_shape(ShapeFlag::rectangular, add(area));
      fit(area);
    }
  }
  const FittedRect& page() const { return page_; }
  void show_moved_sides() const {
    if (cpparse_display_fitrect2 && !moved_.empty()) show_image(image_, "fit_rect2", moved_);
  }

 private:
  std::optional<RGB8> colour_of(const POLY_BASE& area) const {
    const Colour colour = palette_colour(&colours_.palette, area.get_color());
    return is_defined(colour) ? std::optional(rgb_of(colour)) : std::nullopt;
  }
  /// What black rules enclose has the colour behind them: it is a frame or a table cell, which others find.
  bool stands_out(const POLY_BASE& area) const {
    constexpr int kSame = 400;
    const std::optional<RGB8> own = colour_of(area);
    // Climbs past black ancestors: for a cell in a black frame on a white page, white is what the
    // cell's colour is compared with. If no colour is known behind an area, it stands out; if it
    // has none itself, it doesn't.
    const POLY_BASE* ground = area.parent;
    while (ground->parent && colour_of(*ground) == rgb_of(kBlack)) ground = ground->parent;
    const std::optional<RGB8> behind = colour_of(*ground);
    return own && (!behind || redmean_distance(*own, *behind) >= kSame);
  }
  /// Others belong to pictures.
  bool holds_letters(const POLY_BASE& area) const {
    return std::ranges::any_of(letters_, [&area](const LETTER& letter) { return area.box.contains(letter.box()); });
  }
  bool add(POLY_VECT& area) {
    auto rect = std::make_unique<FittedRect>();
    rect->area = &area;
    rect->box = fit_rect_sides(area);
    if (!image_.is_empty()) {
      constexpr int kBefore = 3, kAfter = 6;
      moved_.push_back({rect->box, kBefore});
      rect->box = fit_sides_to_colour(rect->box, image_, *colour_of(area));
      moved_.push_back({rect->box, kAfter});
    }
    // The outline takes the fitted box even if the insertion then fails.
    area.set_box(rect->box);
    return insert_fitted_rect(page_, std::move(rect), letters_);
  }

  const ColourRegions& colours_;
  std::span<const LETTER> letters_;
  I2COORD smallest_;
  CImage image_;
  FittedRect page_;
  std::vector<ShownBox> moved_;  // boxes as the outlines told them, each before what the image made of it
};

POLY_REGN& make_colour_region(const FittedRect& rect, POLY_REGN& parent) {
  auto* box = new POLY_REGN;
  box->set_box(rect.box);
  box->set_color(rect.area->get_color());
  box->set_shape_flags(rect.area->shape_flags());
  box->region_type = CONT_REGN;
  box->set_flags(RegionFlag::boxed, true);
  box->set_text_hint(parent.text_hint());
  box->set_table_hint(parent.table_hint());
  box->set_graphic_hint(parent.graphic_hint());
  parent.add_child(box);
  rect.area->set_flag(NodeFlag::made_region, true);
  return *box;
}

/// Puts a rectangle among the children of a region: into one of them, round some of them, or beside them. One that cuts
/// any of them is left out, not what lies in it.
void insert_colour_region(POLY_REGN& parent, const FittedRect& rect) {
  // Known content takes neither the rectangle nor those nested in it.
  if (parent.is_known_content()) return;
  const auto insert_inner = [&rect](POLY_REGN& into) {
    for (const auto& inner : rect.children) insert_colour_region(into, *inner);
  };
  POLY_REGN* around = nullptr;
  std::vector<POLY_BASE*> inside;
  for (POLY_BASE* child : parent.children) {
    // Take a rectangle of 100 x 50, so 5000 in area. A child sharing all 5000 lies around it, even
    // if their boxes are equal. One wholly within it is gathered. One that shares 300 but sticks
    // out ends the search: the rectangle is dropped, and its inner ones try this parent instead.
    const int64_t common = std::abs(child->box_overlap_area(rect.box));
    if (common == rect.box.area()) {
      around = as_region(child);
    } else if (rect.box.contains(child->box)) {
      inside.push_back(child);
    } else if (common > 0) {
      return insert_inner(parent);
    }
  }
  if (inside.empty() && around) return insert_colour_region(*around, rect);
  POLY_REGN& box = make_colour_region(rect, parent);
  // Moved only now, as taking children out during the loop above would disturb its walk over the
  // same list.
  for (POLY_BASE* child : inside) {
    parent.children.remove(child);
    box.add_child(child);
  }
  // The inner rectangles come last, so that they can gather the regions just moved into this box.
  insert_inner(box);
}

}  // namespace

void new_outlines_from_pdf_letters(const CPage& page, DLIST<POLY_BASE>& tree, const ColourRegions& colours) {
  POLY_REGN* root = as_region(tree.front());
  if (!root || colours.outlines.empty()) return;
  dump_outlines("po0.out", tree);
  dump_outlines("co1.out", colours.outlines);
  BoxFitter fitter(page, colours);
  // The first outline is only the starting point and isn't fitted itself. Though colours is const,
  // the outlines below it change: their boxes, the rectangular flag and the mark for a made
  // region.
  fitter.fit(*colours.outlines.front());
  fitter.show_moved_sides();
  show_areas(*colours.outlines.front(), "Rectangulare color regions", cpparse_drawcolorregions, root);
  for (const auto& rect : fitter.page().children) insert_colour_region(*root, *rect);
  dump_outlines("po1.out", tree);
  dump_outlines("co2.out", colours.outlines);
}

}  // namespace tevk

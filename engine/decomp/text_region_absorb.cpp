#include "engine/decomp/text_region_absorb.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/model/regions/region.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD reach_by_size{0.05};
DOUBLE_THRESHOLD caption_height{1.5};  // times the reach
constexpr double kWidestLabel = 5.5;   // times the reach
constexpr double kPageShare = 0.9;
constexpr double kLineDistance = 1.5;  // times the height of a text that has other text above or below
constexpr std::size_t kMostGroups = 30;

class LabelSearch {
 public:
  LabelSearch(const I2BOX& box, int resolution) : box_(box), resolution_(resolution), reach_(resolution / 10) {
    const int by_size = static_cast<int>(dblmuldbl(reach_by_size, std::max(box.width(), box.height())));
    reach_ = std::max(reach_, by_size);
  }

  /// Neither too small to have labels nor nearly the whole page.
  bool is_worthwhile(const I2BOX& page) const {
    return std::min(box_.width(), box_.height()) >= reach_ && box_.height() < dblmuldbl(kPageShare, page.height()) &&
           box_.width() < dblmuldbl(kPageShare, page.width());
  }

  /// Whether a region lies and looks like a label of the box, which has grown to `grown` by now.
  bool is_label(const I2BOX& text, const I2BOX& grown) const {
    const int v_gap = -text.v_overlap(box_);
    const int h_gap = -text.h_overlap(box_);
    const double widest = kWidestLabel * reach_;
    if (v_gap < 0 && h_gap >= 0) return h_gap <= reach_ && text.height() < reach_ && text.width() < widest;
    if (v_gap < 0) return text.height() < reach_;
    return h_gap < 0 && v_gap <= reach_ && text.height() < caption_height * reach_ && grown.left - text.left < widest &&
           text.right - grown.right < widest && text.width() < 3 * resolution_;
  }

 private:
  I2BOX box_;
  int resolution_;
  int reach_;  // pixels
};

/// Whether a text region goes on above or below in other text.
bool continues_text(const POLY_REGN& region, const std::vector<POLY_REGN*>& texts) {
  const I2BOX& box = region.box;
  return std::ranges::any_of(texts, [&](const POLY_REGN* other) {
    if (other == &region || other->region_type != TEXT_REGN) return false;
    if (2 * box.h_overlap(other->box) <= box.width()) return false;
    const int distance = std::min(std::abs(box.top - other->box.bottom), std::abs(box.bottom - other->box.top));
    return kLineDistance * box.height() > distance;
  });
}

const POLY_BASE& root_of(const POLY_BASE& node) {
  const POLY_BASE* top = &node;
  while (top->parent) top = top->parent;
  return *top;
}

}  // namespace

void absorb_small_text_regions(DLIST<POLY_BASE>& siblings, POLY_REGN& region, int resolution) {
  if (siblings.empty()) return;
  const LabelSearch search(region.box, resolution);
  if (!search.is_worthwhile(root_of(*siblings.front()).box)) return;

  std::vector<POLY_REGN*> texts;
  for (POLY_BASE* node : siblings) {
    POLY_REGN* text = as_region(node);
    if (text && text->region_type == TEXT_REGN) texts.push_back(text);
  }
  I2BOX grown = region.box;
  for (POLY_REGN* text : texts) {
    if (text->text_hint() == Hint::yes || !search.is_label(text->box, grown)) continue;
    if (text->groups.size() > kMostGroups || continues_text(*text, texts)) continue;
    text->region_type = CONT_GR_REGN;
    grown |= text->box;
  }
  region.set_box(grown);
}

}  // namespace tevk

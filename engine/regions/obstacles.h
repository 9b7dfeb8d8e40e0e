#pragma once
// Does something stand between these two? Each step asks for what matters to it.
#include <vector>

#include "engine/model/outlines/axis.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// Whether something near a region, closer than the other one at this distance, parts it from that one's lines.
bool is_parted_by_obstacle(const POLY_REGN& region, const POLY_REGN& other, int distance, const BlockingPage& page);

/// Whether a picture fills the gap between two regions side by side, or one of them belongs to it.
bool is_parted_by_graphic(const POLY_REGN& region, const POLY_REGN& other, const BlockingPage& page);

/// What the container of two regions holds beside them. The characters and outlines of a dirty page are many: they are
/// gathered once, and stay while regions are joined.
class ContainerContent {
 public:
  /// Whether tall characters or rules lie in the gap between two regions.
  bool parts(const POLY_REGN& region, const POLY_REGN& other, const BlockingPage& page);

 private:
  void gather(const POLY_REGN& container);

  const POLY_REGN* container_ = nullptr;
  std::vector<I2BOX> marks_;
  std::vector<const POLY_REGN*> regions_;  // but for text, which is joined
};

/// Whether a rule lies in the gap between two regions that follow each other along the axis.
bool rule_between_regions(const POLY_REGN& a, const POLY_REGN& b, Axis axis);
/// Whether a horizontal rule runs through the gap between two regions, one above the other, and beyond both columns.
bool rule_runs_between(const POLY_REGN& a, const POLY_REGN& b, int left, int right);

/// Whether text lies in the space between two boxes that stand apart along the axis.
bool text_between_boxes(const I2BOX& a, const I2BOX& b, Axis axis, const ISLIST<POLY_REGN>& text_regions);

/// Whether a third node beside the two would get into a box round both.
bool node_between_regions(BlockingPage& page, const POLY_REGN& a, const POLY_REGN& b);

}  // namespace tevk

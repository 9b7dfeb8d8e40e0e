/*
 * Tells frames, drawings, check boxes and dark pictures apart by plain geometry: boxes, areas,
 * stroke widths and child outlines. Most tests for frames rest on `is_box_frame` with margins that
 * grow with the box, and then look at size or content. Limits in pixels are derived from the
 * resolution, so the tests hold for coarse and fine scans alike. Nothing here changes the
 * outlines, and the tests can be called in any order.
 */
#include "engine/decomp/outlines/picture_or_frame.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/decomp/region_stats.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD frame_margin_share{0.035};

/// How far a frame may run beside its box.
I2COORD frame_margins(const I2BOX& box, float share = 1) {
  // Each margin comes from the other dimension, as a long side strays further when the page is
  // skewed. A box 410 wide and 210 high gets 8 and 15; the added 1 leaves tiny boxes some room.
  auto margin = [share](int size) { return static_cast<int>(dblmuldbl(size, frame_margin_share) * share + 1); };
  return {margin(box.height()), margin(box.width())};
}

bool is_frame_within(const POLY_BASE& node, I2COORD margins) {
  const POLY_STEP* chain = as_chain(&node);
  return chain && chain->is_box_frame(margins);
}

bool is_square(const I2BOX& box) { return approximately_equal_int(box.width(), box.height(), 1.25); }

/// The ink of a graphic, such as a chart's axes and bars; not the black round the page.
bool is_drawn(const POLY_BASE& outline, const I2BOX& page) {
  // The parent must be a region here, as the result of `as_region` is used unchecked.
  const REGION_TYPE type = as_region(outline.parent)->region_type;
  return (type == GRAPHIC_REGN || type == PICTURE_REGN) && !reaches_edge(outline.box, page);
}

}  // namespace

bool is_frame(const JudgedOutline& judged) { return judged.outline.is_box_frame(frame_margins(judged.outline.box)); }

bool reaches_edge(const I2BOX& box, I2BOX page) {
  constexpr int kEdge = 8;  // pixels
  // A negative outset shrinks the page, which is a copy for that reason. A box that isn't wholly
  // within the smaller page reaches the edge.
  page.outset(-kEdge, -kEdge);
  return !page.contains(box);
}

bool is_drawing(const POLY_STEP& outline, const PIXELS& page) {
  const int resolution = page.x_resolution();
  const I2BOX& box = outline.box;
  if (std::min(box.width(), box.height()) <= resolution || reaches_edge(box, I2BOX({0, 0}, page.size()))) return false;
  const bool is_mesh = outline.children.size() >= 2;
  // At 300 dpi a stroke must be over 12 pixels wide, unless two or more children make the outline
  // a mesh.
  return (is_mesh || InkShape(outline).stroke_width() > resolution / 25) &&
         !is_frame_within(outline, frame_margins(box));
}

bool is_big_frame(const JudgedOutline& judged, int resolution, bool thorough) {
  const int box_area = judged.width * judged.height;
  // At 300 dpi this is 6293 pixels of box area. Ink that fills over half its box needs a quarter,
  // 1573, and a thorough search asks for four times either value.
  int least = static_cast<int>(0.333 * 0.105 * resolution * resolution * 2.0);
  if (std::abs(judged.shape.area) > box_area / 2) least /= 4;
  return box_area >= (thorough ? 4 * least : least) && is_frame(judged);
}

bool is_frame_round_content(const JudgedOutline& judged, bool thorough) {
  const I2COORD margins = frame_margins(judged.outline.box);
  if (!judged.outline.is_box_frame(margins)) return false;
  if (!thorough) return true;
  if (judged.outline.children.empty()) return false;
  I2BOX content;
  bool holds_only_frames = true;
  for (const POLY_BASE* child : judged.outline.children) {
    content |= child->box;
    holds_only_frames = holds_only_frames && is_frame_within(*child, margins);
  }
  const I2BOX& box = judged.outline.box;
  const int h_gap = std::min(content.left - box.left, box.right - content.right);
  const int v_gap = std::min(content.top - box.top, box.bottom - content.bottom);
  // For a frame 600 wide, the nearer of the left and right gaps must be under 100. One of the
  // three conditions is enough.
  return h_gap < judged.width / 6 || v_gap < judged.height / 6 || !holds_only_frames;
}

bool is_checkbox_mark(const JudgedOutline& judged) {
  if (judged.outline.children.size() != 1 || !is_square(judged.outline.box)) return false;
  const POLY_BASE& mark = *judged.outline.children.front();
  if (!is_square(mark.box)) return false;
  if (!approximately_equal_int(mark.box.width() * mark.box.height(), std::abs(mark.area), 1.2)) return false;
  // A solid square of side s has a stroke width of 2 * s * s / (4 * s) = s / 2. In a box 160 wide
  // the bounds are 10 and 32, so marks with sides from 20 to 64 pass.
  const double stroke = InkShape(mark).stroke_width();
  return judged.width / 16 <= stroke && stroke <= judged.width / 5;
}

bool is_sparse_frame(const JudgedOutline& judged, int resolution) {
  const I2COORD margins = frame_margins(judged.outline.box, 0.5F);
  const int long_side = resolution / 20, short_side = resolution / 75;
  const double stroke = judged.shape.stroke_width();
  int large = 0, thin = 0, frames = 0;
  for (const POLY_BASE* child : judged.outline.children) {
    const int w = child->box.width(), h = child->box.height();
    // At 300 dpi a child counts as large when its longer side is over 15 pixels and its shorter
    // one over 4.
    if (std::max(w, h) <= long_side || std::min(w, h) <= short_side) continue;
    ++large;
    thin += 2 * InkShape(*child).stroke_width() < stroke;
    frames += is_frame_within(*child, margins);
  }
  if (large < 4 || 2 * thin < large) return true;
  // Only large children were counted as frames, but they are held against all children, so many
  // small ones also lead to false here.
  if (3 * frames < 2 * static_cast<int>(judged.outline.children.size())) return false;
  return stroke > std::max(judged.width, judged.height) / 12;
}

bool runs_round_text(const POLY_BASE& outline, const ISLIST<POLY_REGN>& text_regions, const I2BOX& page) {
  const bool must_run_round = is_drawn(outline, page);
  std::vector<ENCLOSURE_PROBE> centres;
  for (const POLY_REGN* region : text_regions) {
    if (region == outline.parent || !outline.box.contains(region->box)) continue;
    // Without the stricter demand one contained region settles it, and no probes are needed.
    // Otherwise the centres are gathered and classified in a single call.
    if (!must_run_round) return true;
    centres.push_back({.point = region->box.centre()});
  }
  if (centres.empty()) return false;
  PROBE_ROWS rows;
  outline.classify_probes(centres, rows);
  return std::ranges::any_of(centres, [](const ENCLOSURE_PROBE& centre) { return centre.result != 0; });
}

bool is_black_block(const POLY_BASE& node, int resolution) {
  const int width = node.box.width(), height = node.box.height();
  // `minmax` returns references, so width and height must be named variables that outlive this
  // line.
  const auto [shorter, longer] = std::minmax(width, height);
  // The area keeps its sign, so an outline with a negative one can't pass.
  return 3 * shorter >= resolution && longer < 8 * shorter && 5 * node.area > 4 * width * height;
}

bool is_dark_picture(const POLY_REGN& box, const SubtreeStats& stats) {
  constexpr int kFewestSpots = 3;
  constexpr unsigned kBlackToWhite = 20;
  int spots = 0;
  for (const POLY_BASE* node : box.children) {
    const POLY_REGN* text = as_region(node);
    if (!text || text->region_type != TEXT_REGN) continue;
    // A group counts as a white spot when its first outline is a hole, so groups must not be
    // empty.
    for (const CHAR_GROUP* group : text->groups) spots += group->outlines.front()->test_flag(NodeFlag::hole);
  }
  return spots >= kFewestSpots && stats.text_score < spots &&
         kBlackToWhite * stats.text_ink_area < static_cast<unsigned>(std::abs(box.area));
}

}  // namespace tevk

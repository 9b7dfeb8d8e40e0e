/*
 * Traces an image into a tree of contours and runs the line separation on the children of each top
 * node. The host's option bits are first turned into the separation's own mode and into limits on
 * length and shape, which hold for the whole tree.
 */
#include "engine/lines/line_removal_trace.h"

#include <algorithm>

#include "engine/decomp/decomposition_views.h"
#include "engine/decomp/outlines/contour_options.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/lines/line_removal.h"
#include "engine/model/outlines/page_tracing.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// For short lines.
DOUBLE_THRESHOLD least_aspect{1.5};
INT_THRESHOLD least_length{2};

Flags<RemovalMode> separation_mode(const LineRemoval& removal) {
  Flags<RemovalMode> mode = RemovalMode::no_text_tests;
  // Both bits together mean the same as none: 0x4 | 0x8 gives 0xC, which equals neither, so both
  // directions stay open.
  const uint32_t direction = removal.mode & (removal_option::horizontal | removal_option::vertical);
  mode.set(RemovalMode::horizontal_only, direction == removal_option::horizontal);
  mode.set(RemovalMode::vertical_only, direction == removal_option::vertical);
  mode.set(RemovalMode::searched_only, removal.searched != nullptr);
  // Short lines win if both bits are set, here and in `line_limits`.
  if (removal.mode & removal_option::short_lines) {
    mode.set(RemovalMode::all_outlines);
  } else if (removal.mode & removal_option::long_lines) {
    mode.set(RemovalMode::keep_characters);
  }
  return mode;
}

CONTOUR_OPTIONS line_limits(const LineRemoval& removal, int resolution) {
  CONTOUR_OPTIONS limits;
  if (removal.mode & removal_option::short_lines) {
    limits.tolerance = least_aspect;
    limits.length = least_length;
  } else if (removal.mode & removal_option::long_lines) {
    // At a resolution of 300 this is 60 pixels.
    limits.length = resolution / 5;
  }
  // A given length replaces the one chosen by the mode, but not the tolerance.
  if (removal.min_length != 0) limits.length = std::min(removal.min_length, kMaxImageSide);
  return limits;
}

}  // namespace

void trace_and_separate_lines(const PIXELS& image, DLIST<POLY_BASE>& tree, const LineRemoval& removal) {
  trace_block_contours(image, tree, false);
  show_traced_outlines(image, "Outlines before line removal", tree);
  const CONTOUR_OPTIONS limits = line_limits(removal, image.x_resolution());
  // Holds a pointer to `limits`, which must outlive the loop. As the options aren't null,
  // `examine_piece` won't loosen them for pieces that touch lines.
  const LineSeparation separation{separation_mode(removal), nullptr, removal.searched, &limits};
  for (POLY_BASE* top : tree) {
    outline_tree_depth(*top);
    separate_touching_lines(image, top->children, separation);
  }
}

}  // namespace tevk

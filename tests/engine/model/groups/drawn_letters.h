#pragma once
// Letters for tests: images, and the outlines traced from them.
#include <functional>
#include <memory>
#include <vector>

#include "engine/model/outlines/chain_outline.h"
#include "host/image/image.h"
#include "host/image/shapes/contour.h"

namespace tevk {

/// An image whose ink is told by a function of column and row.
inline CImage painted_image(int width, int height, const std::function<bool(double x, double y)>& is_ink) {
  CImage image(width, height, 1);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      if (is_ink(x + 0.5, y + 0.5)) image.SetRect(tagRECT{x, y, x + 1, y + 1});
    }
  }
  return image;
}

using Outlines = std::vector<std::unique_ptr<POLY_STEP>>;

/// The outer borders of the ink, with their holes as children.
inline Outlines traced(CImage& image) {
  const CONTOUR_TREE tree = trace_contours(PIXELS(&image), {0, 0, image.x_size(), image.y_size()});
  Outlines outlines;
  std::vector<POLY_STEP*> chains;
  for (const CONTOUR& contour : tree.contours) {
    auto chain = std::make_unique<POLY_STEP>();
    chain->set_from_contour(contour, tree.steps_of(contour));
    chains.push_back(chain.get());
    if (contour.enclosing == kNoContour) {
      outlines.push_back(std::move(chain));
    } else {
      chains[contour.enclosing]->add_child(chain.release());
    }
  }
  return outlines;
}

}  // namespace tevk

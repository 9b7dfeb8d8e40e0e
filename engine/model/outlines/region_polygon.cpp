// Polygons made from the chains that were traced on the page.
#include <vector>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/vector_outline.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// How far a frame may run beside its box, as a share of the box's size.
DOUBLE_THRESHOLD frame_margin_share{0.035};

int frame_margin(int size) { return static_cast<int>(dblmuldbl(size, frame_margin_share)) + 1; }

int finish(POLY_VECT& outline, I2COORD start, std::span<const I2COORD> steps, const POLY_STEP& chain) {
  outline.set_steps(start, steps);
  outline.depth = chain.depth;
  outline.set_flag(outline.flags(), false);
  outline.set_flag(chain.flags(), true);
  outline.set_flag(NodeFlag::centre_tested, false);  // the polygon's centre may lie elsewhere
  outline.set_color(chain.get_color());
  return outline.step_count;
}

}  // namespace

int outline_to_region_polygon(POLY_VECT& outline, const POLY_STEP& chain, int scale) {
  // What would reach beyond the last coordinate ends there.
  auto enlarged = [scale](int x, int y) { return I2COORD(clamp_coordinate(x * scale), clamp_coordinate(y * scale)); };
  const I2COORD start = enlarged(chain.start.x, chain.start.y);
  I2COORD at = start;
  std::vector<I2COORD> steps;
  int last_code = -1;
  for (ChainStep step : chain.steps()) {
    const I2COORD way = POLY_STEP::direction_vector(step.code);
    const I2COORD next = enlarged(step.x + way.x, step.y + way.y);
    if (step.code == last_code) {
      steps.back() += next - at;
    } else {
      steps.push_back(next - at);
    }
    at = next;
    last_code = step.code;
  }
  return finish(outline, start, steps, chain);
}

int chain_to_region_polygon(POLY_VECT& outline, const POLY_STEP& chain, int a, int b) {
  I2COORD margin(frame_margin(chain.box.height()), frame_margin(chain.box.width()));
  if (!chain.is_box_frame(margin) || chain.is_rounded_frame()) {
    return finish(outline, chain.start, chain.approximate_polygon(a * b), chain);
  }
  std::array<I2COORD, 4> corners = chain.corner_vertices();
  std::array<I2COORD, 4> sides;
  for (std::size_t i = 0; i < 4; ++i) sides[i] = corners[(i + 1) % 4] - corners[i];
  return finish(outline, corners[0], sides, chain);
}

}  // namespace tevk

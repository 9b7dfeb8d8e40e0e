/*
 * Draws outlines and open chains in debug windows, without changing them. The three show functions
 * test a switch first and return while it is 0, so the cutting code calls them without a check of
 * its own. draw_pieces has no switch and draws in the window it is given.
 */
#include "engine/model/cuts/segment_views.h"

#include <string>

#include "engine/model/cuts/outline_segment.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/run/stage.h"
#include "host/base/parameter.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

INT_THRESHOLD polychop_show_invalid{0};  // above 1 also how often the outline winds round each pixel
INT_THRESHOLD polychop_show_connect{0};
INT_THRESHOLD polychop_show_join{0};

constexpr int kChainPen = pen::cyan;

void write_windings(MANWIN& window, const POLY_STEP& outline) {
  constexpr int kTextSize = 6;
  window.text_color(pen::gold);
  window.text_size(kTextSize);
  for (int y = outline.box.top; y < outline.box.bottom; ++y) {
    for (int x = outline.box.left; x < outline.box.right; ++x) {
      const int winding = outline.point_winding({x, y});
      // A winding of 0 is left blank, so a written 0 stands for a pixel where point_winding
      // answered kOnOutline.
      if (winding != 0) window.text(x, y + 1, std::to_string(winding == kOnOutline ? 0 : winding));
    }
  }
}

void draw_chain(const OUTLINE_SEGMENT& body, MANWIN& window) {
  window.pen_color(kChainPen);
  I2COORD at = body.point;
  window.move(at.x, at.y);
  for (const uint8_t code : body.steps) {
    // Moves before it draws: the body's point is where the first step leaves, so n steps give n
    // lines.
    at += POLY_STEP::direction_vector(code);
    window.draw(at.x, at.y);
  }
}

}  // namespace

void show_invalid_outline(const POLY_STEP& outline) {
  if (!polychop_show_invalid) return;
  const I2BOX& box = outline.box;
  // One pixel of room on each side: a box from 10 to 20 gets a window from 9 to 21.
  const auto window =
      MANWIN::create_window("Invalid outline", {box.left - 1.0F, box.top - 1.0F, box.right + 1.0F, box.bottom + 1.0F});
  if (!window) return;
  draw_poly(outline, window.get(), pen::red);
  if (polychop_show_invalid > 1) write_windings(*window, outline);
  window->update();
}

void show_closed_outline(const POLY_STEP& outline) {
  if (!polychop_show_connect) return;
  const auto window = open_debug_image_window("connect_segments");
  if (!window) return;
  draw_poly(outline, window.get(), kChainPen);
  window->update();
}

void show_joined_chain(const OUTLINE_SEGMENT& body) {
  if (!polychop_show_join) return;
  const auto window = open_debug_image_window("join_segments");
  if (!window) return;
  draw_chain(body, *window);
  window->update();
}

void draw_pieces(const SLIST<OUTLINE_SEGMENT>& pieces, MANWIN& window) {
  for (const OUTLINE_SEGMENT* piece : pieces) {
    // An end has no steps of its own, and its body may stand in another list, so it gets only a
    // mark.
    if (piece->is_body) draw_chain(*piece, window);
    window.mark(piece->point.x, piece->point.y, piece->is_body ? pen::red : pen::gold, 1);
  }
}

}  // namespace tevk

/*
 * Turns outlines into pixels in two stages: their upright edges are flipped in an image, then
 * `fill_between_edges` fills the rows between them. Because edges are flipped, outlines that share
 * an image cancel where they overlap. `add_ink_of_chain` therefore fills a chain in an image of
 * its own before pasting it.
 */
#include "engine/model/outlines/outline_ink.h"

#include <cstdlib>

#include "host/image/bit_rows.h"

namespace tevk {

CImage ink_of_chains(const DLIST<POLY_BASE>& tree, const CImage& size,
                     const std::function<bool(const POLY_BASE&)>& is_wanted) {
  CImage ink(size.x_size(), size.y_size(), 1, size.x_resolution(), size.y_resolution());
  const PIXELS pixels(&ink);
  for (const POLY_BASE* top : tree) {
    for_subtree(*top, [&](const POLY_BASE& node) {
      const POLY_STEP* chain = as_chain(&node);
      if (chain && is_wanted(node)) chain->render_xor(chain->box.left, chain->box.top, pixels);
    });
  }
  fill_between_edges(ink);
  return ink;
}

void add_ink_of_chain(const POLY_STEP& chain, I2COORD place, CImage& ink) {
  CImage part(chain.box.width(), chain.box.height(), 1);
  if (part.is_empty()) return;
  const PIXELS pixels(&part);
  chain.render_xor(0, 0, pixels);
  // Direct children alone are cut out; what lies deeper in the tree isn't drawn.
  for (const POLY_BASE* node : chain.children) {
    const POLY_STEP* hole = as_chain(node);
    if (hole) hole->render_xor(hole->box.left - chain.box.left, hole->box.top - chain.box.top, pixels);
  }
  fill_between_edges(part);
  PIXELS(&ink).paste_in(pixels, place.x, place.y);
}

void xor_outline_into_bits(const POLY_VECT& outline, I2COORD place, CImage& image) {
  for (const VectorEdge edge : outline.edges()) {
    const int x = edge.x - outline.box.left + place.x, top = edge.top() - outline.box.top + place.y;
    // A level edge separates nothing within a row and is skipped. An edge with a `dy` of 5 or -5
    // flips a column of five pixels.
    if (edge.dy != 0) image.InvertRect(tagRECT{x, top, x + 1, top + std::abs(edge.dy)});
  }
}

void add_ink_of_lines(const DLIST<POLY_BASE>& tree, CImage& ink) {
  for (const POLY_BASE* top : tree) {
    for_subtree(*top, [&ink](const POLY_BASE& node) {
      const POLY_STEP* chain = as_chain(&node);
      const bool is_line = chain && chain->area > 0 && chain->test_flag(NodeFlag::line_part);
      if (is_line) add_ink_of_chain(*chain, chain->box.top_left(), ink);
    });
  }
}

void fill_between_edges(CImage& edges) {
  const int words = edges.bytes_per_line() / 4;
  // The mask clears the bits beyond the width: at 40 pixels the shift is 24 and the upper 8 bits
  // stay, at 32 it is 0 and all stay.
  const uint32_t inside = ~0u << (31 - (edges.x_size() - 1) % 32);  // of the last word
  for (int y = 0; y < edges.y_size(); ++y) {
    uint32_t is_inside = 0;  // all bits or none
    for (int i = 0; i < words; ++i) {
      uint32_t word = row_word(edges.row(y), i);
      // Afterwards a bit tells whether the number of edges up to and including it, from the left,
      // is odd. In eight bits, 00100100 becomes 00111000: the left edge is filled, the right one
      // isn't.
      for (int shift = 1; shift < 32; shift *= 2) word ^= word >> shift;
      word ^= is_inside;
      // The lowest bit is the state at the end of the word, spread over all bits to turn over the
      // next word.
      is_inside = -(word & 1);
      set_row_word(edges.row(y), i, i + 1 == words ? word & inside : word);
    }
  }
}

}  // namespace tevk

#include "engine/colour/layers/solid_layers.h"

#include <algorithm>
#include <utility>

#include "engine/colour/layers/colour_rows.h"
#include "engine/model/outlines/outline_ink.h"

namespace tevk {
namespace {

/// Takes the rows of one colour that lie near each other from the first on.
ColourRow take_group(std::vector<ColourRow>& rows, int longest_gap) {
  ColourRow group = std::move(rows.front());
  rows.erase(rows.begin());
  std::erase_if(rows, [&](const ColourRow& row) {
    if (row.entry != group.entry) return false;
    if (row.box.top - group.box.bottom > longest_gap || group.box.top - row.box.bottom > longest_gap) return false;
    group.members.insert(group.members.end(), row.members.begin(), row.members.end());
    group.box |= row.box;
    return true;
  });
  return group;
}

/// Draws objects with their holes. Lines may lie across letters, so that each kind is drawn for itself.
CImage draw_objects(const ColourRow& group, bool lines, const CImage& selector) {
  const I2BOX& box = group.box;
  CImage ink(box.width(), box.height(), 1, selector.x_resolution(), selector.y_resolution());
  const auto draw = [&](const POLY_BASE& node) {
    as_chain(&node)->render_xor(node.box.left - box.left, node.box.top - box.top, PIXELS(&ink));
  };
  for (const ColourObject* object : group.members) {
    if (object->is_line != lines) continue;
    draw(*object->outline);
    for (const POLY_BASE* hole : object->outline->children) {
      if (hole->kind == POLYT_STEP) draw(*hole);
    }
  }
  fill_between_edges(ink);
  return ink;
}

void add_ink(CImage& target, I2COORD place, const CImage& ink) {
  CImage part(ink.x_size(), ink.y_size(), 1);
  const tagRECT whole{0, 0, ink.x_size(), ink.y_size()};
  part.CopyRect({0, 0}, target, {place.x, place.y, place.x + ink.x_size(), place.y + ink.y_size()});
  for (std::size_t i = 0; i < part.data().size(); ++i) part.data()[i] |= ink.data()[i];
  target.CopyRect(place, part, whole);
}

}  // namespace

std::vector<PageLayer> make_solid_layers(CImage& selector, const CImage& colours, const tagRECT& page) {
  const ColourObjects found = find_colour_objects(selector, colours);
  std::vector<ColourRow> rows = find_colour_rows(found, selector.x_resolution());
  const int longest_gap = std::max(selector.y_size() / 5, 400);
  const double x_scale = static_cast<double>(page.width()) / selector.x_size();
  const double y_scale = static_cast<double>(page.height()) / selector.y_size();
  selector.ClearRect();
  std::vector<PageLayer> layers;
  while (!rows.empty()) {
    const ColourRow group = take_group(rows, longest_gap);
    const I2BOX& box = group.box;
    CImage mask = draw_objects(group, false, selector);
    add_ink(mask, {0, 0}, draw_objects(group, true, selector));
    add_ink(selector, box.top_left(), mask);
    layers.push_back({.box = {box.left * x_scale, box.top * y_scale, box.right * x_scale, box.bottom * y_scale},
                      .mask = std::move(mask),
                      .colour = found.palette[group.entry].word()});
  }
  return layers;
}

}  // namespace tevk

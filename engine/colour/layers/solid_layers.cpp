#include "engine/colour/layers/solid_layers.h"

#include <algorithm>
#include <utility>

#include "engine/colour/layers/colour_rows.h"
#include "engine/colour/palette_views.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/params/colour.h"
#include "host/image/debug_window.h"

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

CImage draw_objects(const ColourRow& group, const CImage& selector) {
  const I2BOX& box = group.box;
  CImage ink(box.width(), box.height(), 1, selector.x_resolution(), selector.y_resolution());
  for (const ColourObject* object : group.members) {
    add_ink_of_chain(*object->outline, object->outline->box.top_left() - box.top_left(), ink);
  }
  return ink;
}

void show_rows(const CImage& selector, const std::vector<ColourRow>& rows) {
  if (!mrc_showsteps) return;
  std::vector<ShownBox> boxes;
  for (const ColourRow& row : rows) boxes.push_back({row.box, pen::red});
  show_image(selector, "Row", boxes);
}

}  // namespace

std::vector<PageLayer> make_solid_layers(CImage& selector, const CImage& colours, const tagRECT& page) {
  const ColourObjects found = find_colour_objects(selector, colours);
  std::vector<ColourRow> rows = find_colour_rows(found, selector.x_resolution());
  show_rows(selector, rows);
  const int longest_gap = std::max(selector.y_size() / 5, 400);
  const double x_scale = static_cast<double>(page.width()) / selector.x_size();
  const double y_scale = static_cast<double>(page.height()) / selector.y_size();
  selector.ClearRect();
  std::vector<PageLayer> layers;
  while (!rows.empty()) {
    const ColourRow group = take_group(rows, longest_gap);
    const I2BOX& box = group.box;
    CImage mask = draw_objects(group, selector);
    PIXELS(&selector).paste_in(PIXELS(&mask), box.left, box.top);
    layers.push_back({.box = {box.left * x_scale, box.top * y_scale, box.right * x_scale, box.bottom * y_scale},
                      .mask = std::move(mask),
                      .colour = found.palette[group.entry].word()});
  }
  return layers;
}

}  // namespace tevk

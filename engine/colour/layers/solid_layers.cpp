/*
 * Splits the foreground mask into one-coloured layers. Objects of one colour are found under the
 * mask and gathered into rows, and rows of one palette entry that lie near each other become a
 * group. Each group is drawn as a mask of its own, which is also pasted back into the emptied
 * selector. The rows point to objects and outlines that were found at the start, so those must
 * live until the last group is drawn.
 */
#include "engine/colour/layers/solid_layers.h"

#include <algorithm>
#include <fstream>
#include <optional>
#include <string>
#include <utility>

#include "engine/colour/layers/colour_rows.h"
#include "engine/colour/palette_views.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/params/colour.h"
#include "host/base/settings.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Takes the rows of one colour that lie near each other from the first on.
ColourRow take_group(std::vector<ColourRow>& rows, int longest_gap) {
  ColourRow group = std::move(rows.front());
  rows.erase(rows.begin());
  // Each row is tested once, against the box as it has grown so far. With a gap of 400 and a group
  // that ends at 500, a row that starts at 950 stays for a later group. Overlapping rows give
  // negative gaps and join.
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
    // Outlines have mask coordinates; taking off the corner of the group's box moves them into the
    // small image.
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

void save_dropped(const std::vector<I2BOX>& boxes, const std::string& page) {
  const std::optional<std::string> path = debug_file("bgdrop.txt");
  if (!path) return;
  std::ofstream file(*path, std::ios::app);
  // The file is opened for appending, so each page adds its name and then its boxes.
  file << page << '\n';
  for (const I2BOX& box : boxes) {
    file << "left:" << box.left << " top:" << box.top << " right:" << box.right << " bottom:" << box.bottom << '\n';
  }
}

}  // namespace

std::vector<PageLayer> make_solid_layers(CImage& selector, const CImage& colours, const CPage& page) {
  const ColourObjects found = find_colour_objects(selector, colours);
  if (imf_MRC_savedroptobg) save_dropped(found.dropped, page.GetPathName());
  const CImage& ink = *page.GetImage(kOcrImage);
  std::vector<ColourRow> rows = find_colour_rows(found, selector.x_resolution());
  show_rows(selector, rows);
  // A fifth of the height, but at least 400: 3500 rows allow a gap of 700, 1500 rows one of 400.
  const int longest_gap = std::max(selector.y_size() / 5, 400);
  // The selector may be smaller than the page's ink image. With widths of 1240 and 2480 the scale
  // is 2, and a left side at 100 becomes 200.
  const double x_scale = static_cast<double>(ink.x_size()) / selector.x_size();
  const double y_scale = static_cast<double>(ink.y_size()) / selector.y_size();
  // Only now may the mask be emptied, as the search for objects and the view of the rows still
  // needed its ink.
  selector.ClearRect();
  std::vector<PageLayer> layers;
  while (!rows.empty()) {
    const ColourRow group = take_group(rows, longest_gap);
    const I2BOX& box = group.box;
    CImage mask = draw_objects(group, selector);
    // Pasting has to come before the mask is moved into its layer.
    PIXELS(&selector).paste_in(PIXELS(&mask), box.left, box.top);
    layers.push_back({.box = {box.left * x_scale, box.top * y_scale, box.right * x_scale, box.bottom * y_scale},
                      .mask = std::move(mask),
                      .colour = found.palette[group.entry].word()});
  }
  return layers;
}

}  // namespace tevk

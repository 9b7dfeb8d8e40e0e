/*
 * Traces the outlines of a mask, measures the ink of each, and gives the measured objects entries
 * in one shared palette. Tracing works on the caller's mask itself, and stroke depths are taken
 * from what it leaves there, so that order matters. An object whose ink yields no measure leaves
 * only its box behind. The outlines point into the returned tree, which has to live as long as the
 * objects.
 */
#include "engine/colour/layers/colour_objects.h"

#include <algorithm>
#include <optional>

#include "engine/colour/layers/object_ink.h"
#include "engine/colour/layers/stroke_depths.h"
#include "engine/colour/palette_consolidation.h"
#include "engine/lines/line_removal_trace.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/params/colour.h"
#include "host/image/measures.h"
#include "host/image/palette.h"

namespace tevk {
namespace {

// A box with a side under 4 pixels is taken whole, with a margin of 4. If the set pixels in a
// larger box number exactly the object's ink, nothing else lies in it and no mask is needed.
// Otherwise the object is drawn alone, so that neighbours reaching into its box aren't measured
// with it.
ObjectArea area_of(const ColourObject& object, const CImage& selector) {
  constexpr int kSmall = 4, kSmallMargin = 4, kMargin = 2;  // pixels
  const POLY_STEP& outline = *object.outline;
  const I2BOX& box = outline.box;
  if (box.width() < kSmall || box.height() < kSmall) return {box, kSmallMargin, {}, object.is_line};
  const bool is_alone = ImageHistogram(selector, to_rect(box))[1] == static_cast<uint32_t>(object.ink);
  if (is_alone) return {box, kMargin, {}, object.is_line};
  CImage own(box.width(), box.height(), 1);
  outline.render_xor(0, 0, PIXELS(&own));
  fill_between_edges(own);
  return {box, 0, std::move(own), object.is_line};
}

/// Chooses few colours that stand for those of all objects.
void share_palette(ColourObjects& found) {
  std::vector<WeightedColour> measured;
  std::vector<objcolor> records;
  for (const ColourObject& object : found.objects) {
    const auto weight = static_cast<uint32_t>(object.ink);
    measured.push_back({object.colour.red, object.colour.green, object.colour.blue, weight});
    records.emplace_back().weight = weight;
  }
  // The measured colours, the records and the objects run in step: index i is the same object in
  // each.
  const ChosenPalette chosen = ConvertPaletteFromColorObject(measured);
  for (std::size_t i = 0; i < found.palette.size(); ++i) {
    found.palette[i] = {chosen.palette[3 * i], chosen.palette[3 * i + 1], chosen.palette[3 * i + 2]};
  }
  for (std::size_t i = 0; i < records.size(); ++i) records[i].palette_index = chosen.indices[i];
  color_cons_palette(records, found.palette, cpparse_colorconsmax1step);
  for (std::size_t i = 0; i < records.size(); ++i) {
    found.objects[i].entry = static_cast<int>(records[i].palette_index);
  }
}

}  // namespace

ColourObjects find_colour_objects(CImage& selector, const CImage& colours) {
  ColourObjects found;
  found.tree = make_text_page(selector.x_size(), selector.y_size());
  trace_and_separate_lines(PIXELS(&selector), found.tree, {});
  const CImage depths = stroke_depths(selector);
  for (const POLY_BASE* top : found.tree) {
    for_subtree(*top, [&](const POLY_BASE& node) {
      if (node.kind != POLYT_STEP || node.area <= 0) return;
      ColourObject object{.outline = as_chain(&node), .is_line = node.test_flag(NodeFlag::line_part)};
      // At least 1, so that no object goes into the palette with zero weight.
      object.ink = std::max(node.area_with_holes(), 1);
      const std::optional<ObjectInk> ink = measure_ink(area_of(object, selector), {depths, colours});
      if (!ink) return found.dropped.push_back(node.box);
      object.has_colour = ink->has_colour;
      object.colour = ink->colour;
      found.objects.push_back(object);
    });
  }
  // With no objects there is nothing to choose from, and the palette stays as it was initialised.
  if (!found.objects.empty()) share_palette(found);
  return found;
}

}  // namespace tevk

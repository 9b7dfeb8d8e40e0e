/*
 * Turns the colour image of a page into areas of one colour with a palette and, when wanted, a map
 * of edges. `reduce_colours` takes from the page what the second step needs: a smaller image, the
 * page size and the zones. `color_decomp_image` then works without the page: it indexes the
 * colours, unites close ones, smooths and frames the image, finds the areas and scales them up.
 * Areas are coloured by index, so indexes and palette have to change together until they are
 * found.
 */
#include "engine/colour/areas/colour_decomposition.h"

#include <algorithm>
#include <limits>

#include "engine/colour/areas/area_tree.h"
#include "engine/colour/areas/edge_map.h"
#include "engine/colour/areas/index_filters.h"
#include "engine/colour/colour_modes.h"
#include "engine/colour/colour_source.h"
#include "engine/colour/palette_merge.h"
#include "engine/colour/palette_views.h"
#include "engine/model/outlines/vector_outline.h"
#include "engine/params/colour.h"
#include "engine/params/pipeline.h"
#include "engine/run/stopwatch.h"
#include "host/image/measures.h"
#include "host/image/palette.h"
#include "host/image/scale.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Writes how long each step took into its parameter.
class StepTimes {
 public:
  void end(INT_THRESHOLD& milliseconds) {
    milliseconds = watch_.milliseconds();
    // The watch starts again, so each value covers just the time since the call before.
    watch_ = {};
  }

 private:
  Stopwatch watch_;
};

/// By how much a scan is reduced, to 50 to 94 pixels an inch.
int reduction(int resolution) {
  const auto factor_from = [](int value, int twice, int four_times) {
    return value < twice ? 1 : value < four_times ? 2 : 4;
  };
  // The two rounds multiply: 600 gives 4, the 150 left give 2, so the factor is 8 and 75 remain.
  // 90 stays as it is.
  const int first = factor_from(resolution, 150, 300);
  return first * factor_from(resolution / first, 100, 200);
}

// Replaces indexes and palette together; one without the other would show wrong colours.
void unite_colours(CImage& indexed, RgbPalette& palette, MERGE_RANGE range) {
  MERGED_PALETTE merged(palette, ImageHistogram(indexed));
  merge_close_colours(merged, range, {.has_gentle_start = true});
  remap_image_indices(merged.entries, PIXELS(&indexed));
  palette = merged.colours;
}

/// Unites the colours of a scan as far as its main colours stay apart. Answers how far that was.
int unite_scanned_colours(CImage& indexed, RgbPalette& palette) {
  const MERGE_RANGE range =
      choose_merge_range(palette, ImageHistogram(indexed), int64_t{indexed.x_size()} * indexed.y_size());
  unite_colours(indexed, palette, range);
  return range.end;
}

/// The same for greys and for pages drawn in few colours.
void unite_shades(CImage& indexed, RgbPalette& palette, bool has_palette) {
  constexpr float kWider = 1.25992f;
  constexpr int kMostMerges = 256;
  const float widest = has_palette ? 0.6f : 0.2f;
  // The factor is about the cube root of 2, so the window doubles in three rounds. With a palette
  // it goes through about 0.2, 0.25, 0.32, 0.4 and 0.5; the next, 0.63, is past the limit.
  for (float window = has_palette ? 0.2f : 0.1f; window < widest; window *= kWider) {
    unite_colour_modes(indexed, palette, window, kMostMerges);
  }
}

void leave_areas(CImage& indexed) {
  if (!cpparse_QK15_line) bridge_thin_gaps(indexed);
  mode_filter3x3(indexed);
}

/// Edges between colours that lie clearly apart.
CImage find_edges(CImage indexed, RgbPalette palette, int united_up_to) {
  // Works on copies, so the caller keeps its finer colours. Nothing more is united when the caller
  // has come to the farthest merge already; for greys it passes that value from the start.
  if (united_up_to < kFarthestMerge) unite_colours(indexed, palette, {united_up_to, kFarthestMerge});
  leave_areas(indexed);
  return colour_edge_image(indexed);
}

/// Two pixels all round take the colour that most of the margins have: then the page's ground is one area.
void frame_with_margin_colour(CImage& indexed) {
  constexpr int kShare = 100, kFrame = 2, kSmallest = 4;
  const int width = indexed.x_size(), height = indexed.y_size();
  if (width < kSmallest || height < kSmallest) return;
  IndexCounts counts{};
  // An image of 250 by 90 has side margins of 2 pixels and none above or below, as 90 / 100 is 0.
  // Where all four exist, the corners lie in two margins and count twice.
  const int across = width / kShare, down = height / kShare;
  for (const tagRECT& margin : {tagRECT{0, 0, across, height}, tagRECT{0, 0, width, down},
                                tagRECT{width - across, 0, width, height}, tagRECT{0, height - down, width, height}}) {
    if (margin.is_empty()) continue;
    std::ranges::transform(counts, ImageHistogram(indexed, margin), counts.begin(), std::plus());
  }
  const auto most = std::ranges::max_element(counts);
  // The colour needs more than half of the count, not just the largest share. With no margins at
  // all both sides are 0, and the image stays as it is.
  if (*most <= std::accumulate(counts.begin(), counts.end(), uint32_t{0}) / 2) return;
  const auto colour = static_cast<uint8_t>(most - counts.begin());
  for (int y = 0; y < height; ++y) {
    uint8_t* row = indexed.row(y);
    if (y < kFrame || y >= height - kFrame) std::fill_n(row, width, colour);
    std::fill_n(row, kFrame, colour);
    std::fill_n(row + width - kFrame, kFrame, colour);
  }
}

/// Brings the areas to the pixels of the page.
void scale_areas(OwnedNodes& areas, const CImage& indexed, I2COORD page_size) {
  const float x = static_cast<float>(page_size.x) / static_cast<float>(indexed.x_size());
  const float y = static_cast<float>(page_size.y) / static_cast<float>(indexed.y_size());
  const auto scaled = [x, y](I2COORD p) { return I2COORD(static_cast<int>(p.x * x), static_cast<int>(p.y * y)); };
  for (POLY_BASE* top : areas) {
    for_subtree(*top, [&scaled](POLY_BASE& node) {
      auto& area = static_cast<POLY_VECT&>(node);
      // Corners are collected before the outline changes, as the loop still reads its edges. At
      // 8.5 page pixels to one, a corner at 3 lands on 25, since fractions are cut off.
      std::vector<I2COORD> corners;
      for (const VectorEdge edge : area.edges()) corners.push_back(scaled({edge.x, edge.y}));
      if (!corners.empty()) area.set_corners(corners);
    });
  }
}

void add_rects(const CZone& zone, std::vector<tagRECT>& rects) {
  rects.insert(rects.end(), zone.rects().begin(), zone.rects().end());
}

}  // namespace

ReducedColours reduce_colours(const CPage& page) {
  const CImage* image = page.GetColours();
  const CImage* ink = page.GetImage(kBilevelImage);
  if (!image || !ink || !tells_colours(page, *image)) return {};
  const int factor = reduction(image->x_resolution());
  const I2COORD size(image->x_size() / factor, image->y_size() / factor);
  if (size.x == 0 || size.y == 0) return {};
  StepTimes times;
  // Nearest pixels keep the few colours of a drawn page exact, while a mean would mix new ones
  // along the borders.
  const bool is_drawn = page.isTextualPdf() || has_plain_palette(*image);
  ReducedColours reduced{
      .image = GetImageArea(*image, {}, size, is_drawn ? StretchMode::nearest : StretchMode::area_mean),
      .page_size = {ink->x_size(), ink->y_size()},
      .is_textual_pdf = page.isTextualPdf(),
      .wants_edges = cpparse_createedgemap && !page.isTextualPdf(),
      .zones = {}};
  for (int i = 0; i < page.UserZoneCount(); ++i) add_rects(page.UserZone(i), reduced.zones);
  for (int i = 0; i < page.OCRZoneCount(); ++i) add_rects(page.OCRZone(i), reduced.zones);
  times.end(cpparse_time_downsampleimage);
  return reduced;
}

ColourRegions color_decomp_image(const ReducedColours& colours) {
  if (colours.image.is_empty()) return {};
  // Asked of the image as it came, before a scan is turned into indexes below.
  const ColourOrigin origin{.is_textual_pdf = colours.is_textual_pdf, .has_palette = colours.image.IsPalette()};
  StepTimes times;
  CImage indexed = colours.image;
  const bool is_scan = indexed.bits_per_pixel() == 24;
  if (is_scan) indexed = ImgTransformPalette(indexed);
  RgbPalette palette = rgb_palette(indexed);
  times.end(cpparse_time_colorindexedimage);
  show_palette_image(PIXELS(&indexed), palette, "elso");

  CImage edges;
  // A textual PDF keeps its colours: no uniting, no edges and no smoothing.
  if (!origin.is_textual_pdf) {
    int united_up_to = kFarthestMerge;
    if (is_scan) {
      united_up_to = unite_scanned_colours(indexed, palette);
    } else {
      unite_shades(indexed, palette, origin.has_palette);
    }
    times.end(cpparse_time_colorconsolidateimage);
    show_palette_image(PIXELS(&indexed), palette, "masodik");
    // Comes before `leave_areas`, because `find_edges` smooths its own copy after uniting more
    // colours.
    if (colours.wants_edges) edges = find_edges(indexed, palette, united_up_to);
    save_step(cpparse_saveedgeimage, edges, "edgeimage8");
    leave_areas(indexed);
    times.end(cpparse_time_makeedgeimage);
  }
  frame_with_margin_colour(indexed);
  show_palette_image(PIXELS(&indexed), palette, "keretes");

  const bool has_edges = !edges.is_empty();
  ColourRegions found{.outlines = find_colour_areas(indexed, palette, origin, has_edges ? &edges : nullptr),
                      .palette = {},
                      .edge_map = {}};
  // Rendered only now, since the search for areas takes the marks of rectangles out of `edges`.
  if (has_edges) found.edge_map = render_edge_map(edges, colours.page_size, colours.zones);
  times.end(cpparse_time_colorfilterbackground);
  // The areas hold indexes, so the colours behind them can still change here; the search itself
  // has used them unsnapped.
  std::ranges::transform(palette, palette.begin(), [](RGB8 colour) { return snap_grey_extreme(colour); });
  found.palette = plain_palette(palette);
  scale_areas(found.outlines, indexed, colours.page_size);
  return found;
}

}  // namespace tevk

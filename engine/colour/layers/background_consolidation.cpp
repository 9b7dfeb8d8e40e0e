/*
 * Reduces a background to few colours, picks the entries that cover enough of it and paints their
 * pixels in one exact colour, while other pixels keep what they had. consolidate_background and
 * its simple sibling share this path: to 24 bits, index_colours, a choice by pixel counts,
 * flattened, and back to the depth of the input. unify_white_background does without
 * color_cons_image and replaces light entries by their mean. Empty and one-bit images come back
 * unchanged from all three.
 */
#include "engine/colour/layers/background_consolidation.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/colour/colour_mean.h"
#include "engine/colour/palette_consolidation.h"
#include "engine/colour/palette_views.h"
#include "engine/params/colour.h"
#include "engine/params/decomp.h"
#include "host/base/host_settings.h"
#include "host/image/depth.h"
#include "host/image/measures.h"
#include "host/image/morphology.h"
#include "host/image/palette.h"
#include "host/image/shapes/ink_parts.h"

namespace tevk {
namespace {

constexpr int kWhitest = 235;  // every channel of white is at least that

/// The image's colours, few of them, and which is where.
struct IndexedBackground {
  CImage indices;
  RgbPalette palette;
  ConsolidatedColours colours;

  // Relies on one byte of indices for each pixel.
  double share(uint32_t pixels) const {
    return static_cast<double>(pixels) / static_cast<double>(indices.data().size());
  }
};

/// Most of the colours that the image has are greys.
bool is_grey(const CImage& image) {
  constexpr int kNearlyEqual = 15;
  constexpr int kMost = 80;  // percent
  const CImage indexed = ImgTransformPalette(image);
  const std::array<uint32_t, 256> pixels = ImageHistogram(indexed);
  const RgbPalette palette = rgb_palette(indexed);
  int used = 0, grey = 0;
  for (std::size_t i = 0; i < palette.size(); ++i) {
    if (pixels[i] == 0) continue;
    ++used;
    grey += colour_chroma(palette[i]) < kNearlyEqual;
  }
  // Counts entries, not pixels: of 10 used ones 8 greys aren't enough, since 800 must exceed 800.
  return grey * 100 > kMost * used;
}

/// How many colours are left.
constexpr int kKeepColours = 0, kFewColours = 1, kFewGreys = 2;

IndexedBackground index_colours(CImage& colours, int mode, int merge_limit) {
  IndexedBackground background;
  PIXELS indices;
  background.colours = color_cons_image(PIXELS(&colours), mode, indices, background.palette, merge_limit);
  background.indices = *indices.get_cimage();
  return background;
}

int darkest_channel(const RGB8& colour) { return std::min({colour.red, colour.green, colour.blue}); }
bool is_white(const RGB8& colour) { return darkest_channel(colour) >= kWhitest; }
// Not the opposite of is_white: (255, 255, 0) is neither.
bool is_dark(const RGB8& colour) { return std::max({colour.red, colour.green, colour.blue}) < kWhitest; }

/// The most frequent entry of those that are wanted, the first of several.
template <class IsWanted>
std::optional<int> most_frequent(const IndexedBackground& background, IsWanted is_wanted) {
  std::optional<int> found;
  for (int i = 0; i < background.colours.count; ++i) {
    const auto& pixels = background.colours.pixels;
    if (pixels[i] > 0 && is_wanted(i) && (!found || pixels[i] > pixels[*found])) found = i;
  }
  return found;
}

/// Joins boxes until none overlap.
void join_boxes(std::vector<tagRECT>& boxes) {
  // A box that has grown may reach one already passed, so rounds go on until one changes nothing.
  // Each change removes a box, so this ends.
  for (bool is_changed = true; is_changed;) {
    is_changed = false;
    for (std::size_t i = 0; i < boxes.size(); ++i) {
      for (std::size_t j = i + 1; j < boxes.size();) {
        tagRECT &box = boxes[i], &other = boxes[j];
        if (!box.overlaps(other)) {
          ++j;
          continue;
        }
        box |= other;
        // The last box fills the gap and j stays, so that it is tested next; the order of the
        // boxes is lost.
        other = boxes.back();
        boxes.pop_back();
        is_changed = true;
      }
    }
  }
}

/// Gives what surrounds dark parts an entry that isn't flattened. False when there are too many of them.
bool protect_dark_regions(const CImage& colours, int entry, CImage& indices) {
  constexpr std::size_t kMostParts = 500;
  constexpr int kNear = 2;  // pixels between parts that belong together
  CImage dark = ImageCutThreshold(to_grey(colours), kWhitest);
  ImgErosion8(dark);
  save_step(imf_MRC_savelayers, dark, "colorbgbin");
  const std::vector<InkPart> parts = find_ink_parts(dark);
  // Leaves before an index is changed, so after a refusal the caller works on the same indices.
  if (parts.size() > kMostParts) return false;
  std::vector<tagRECT> boxes;
  for (const InkPart& part : parts) {
    const tagRECT& box = part.box;
    // Widened by 2 on each side and narrowed again when filling. Columns 10 to 20 and 23 to 30
    // become 8 to 22 and 21 to 32, overlap, and are filled as 10 to 30.
    boxes.push_back(dark.clip({box.left - kNear, box.top - kNear, box.right + kNear, box.bottom + kNear}));
  }
  join_boxes(boxes);
  for (const tagRECT& box : boxes) {
    for (int y = box.top + kNear; y < box.bottom - kNear; ++y) {
      // At the image's edge clipping can leave a box narrower than its margins; the maximum makes
      // that an empty range instead of a reversed one.
      std::fill(indices.row(y) + box.left + kNear, indices.row(y) + std::max(box.right - kNear, box.left + kNear),
                static_cast<uint8_t>(entry));
    }
  }
  save_step(imf_MRC_savelayers, indices, "color_pal");
  return true;
}

/// Which entries are to be the same everywhere.
std::vector<int> entries_to_flatten(IndexedBackground& background, const CImage& colours, Flattening method) {
  const auto& pixels = background.colours.pixels;
  const auto& palette = background.palette;
  const std::optional<int> first = most_frequent(background, [](int) { return true; });
  if (!first) return {};
  const std::optional<int> second = most_frequent(background, [&](int i) { return i != *first; });
  const std::optional<int> white = most_frequent(background, [&](int i) { return is_white(palette[i]); });
  // Neither of the two most frequent entries, and too dark for white, so none of the entries taken
  // below can be this one.
  const std::optional<int> dark =
      most_frequent(background, [&](int i) { return i != *first && i != second && is_dark(palette[i]); });

  double least = mrc_consolidate_rate / 100.0, least_white = mrc_consolidate_rate_white / 100.0;
  // The call has to stay ahead of the last comparison: where white and dark exist it repaints
  // indices for every method but two_colours, whereas the lower limit for white is for
  // always_white alone. The pixel counts stay as they were before the repainting.
  if (white && dark && method != Flattening::two_colours && protect_dark_regions(colours, *dark, background.indices) &&
      method == Flattening::always_white) {
    least_white = 0;
  }
  const double white_share = white ? background.share(pixels[*white]) : 0;
  double share = background.share(pixels[*first]);
  bool takes_first = true, takes_second = false, takes_white = white.has_value();
  if (method != Flattening::two_colours) {
    // White as the first entry needs no share here; the next test holds it to the limit for white.
    takes_first = share >= least || first == white;
    if (white && white_share < least_white) {
      takes_white = false;
      takes_first = takes_first && first != white;
    }
  } else if (share < least) {
    // Measures the first entry against what isn't white: 30% beside 20% of white becomes 0.3 / 0.8
    // = 0.375. The divisor stays above 0, as the first entry has pixels of its own.
    if (white && white != first) share /= 1 - white_share;
    if (share < least) {
      constexpr double kLess = 0.4;
      const uint32_t other = second ? pixels[*second] : 0;
      // At a rate of 60, a share of 0.375 is below 0.6 but above 0.24, so a first entry with 30%
      // is taken, and a second one with 28% as well: it exceeds both a quarter of the first and
      // 25%.
      takes_second = other > pixels[*first] / 4 && background.share(other) > 0.25 && share > kLess * least;
      takes_first = share >= kLess * least;
      takes_white = takes_white && white_share >= kLess * least_white;
    }
  }
  std::vector<int> entries;
  if (takes_first) entries.push_back(*first);
  if (takes_second) entries.push_back(*second);
  // May repeat an entry from above; flattened turns the list into flags, so a repeat changes
  // nothing.
  if (takes_white) entries.push_back(*white);
  return entries;
}

/// Colours in the depth that a background had.
CImage as_it_was(const CImage& background, CImage colours) {
  // Tested first: past this line whatever lacks 24 bits becomes grey.
  if (background.IsPalette()) return ImgTransformPalette(colours);
  return background.bits_per_pixel() == 24 ? colours : to_grey(colours);
}

/// Gives the pixels of some entries these colours.
CImage flattened(const CImage& background, CImage colours, const IndexedBackground& indexed,
                 const std::vector<int>& entries) {
  std::array<bool, 256> is_flat{};
  for (const int entry : entries) is_flat[entry] = true;
  uint8_t* pixel = colours.data().data();
  for (const uint8_t entry : indexed.indices.data()) {
    const RGB8& colour = indexed.palette[entry];
    if (is_flat[entry]) pixel[0] = colour.red, pixel[1] = colour.green, pixel[2] = colour.blue;
    // Three bytes of colour for one of index: both images need the same size and rows without
    // padding.
    pixel += 3;
  }
  return as_it_was(background, std::move(colours));
}

}  // namespace

CImage consolidate_background(const CImage& background, Flattening method, int merge_limit) {
  if (background.is_empty() || background.bits_per_pixel() == 1) return background;
  CImage colours = to_colour(background);
  const int mode = background.bits_per_pixel() == 8 || is_grey(colours) ? kFewGreys
                   : sts_bMRCEnableMultiSelectorLayer == 1              ? kFewColours
                                                                        : kKeepColours;
  IndexedBackground indexed = index_colours(colours, mode, merge_limit);
  const std::vector<int> entries = entries_to_flatten(indexed, colours, method);
  if (entries.empty()) return background;
  const CImage result = flattened(background, std::move(colours), indexed, entries);
  save_step(imf_MRC_savelayers, indexed.indices, "mrcbgrn_cons");
  save_step(imf_MRC_savelayers, result, "mrcbgrn_new");
  return result;
}

CImage consolidate_background_simple(const CImage& background, bool two_colours, int merge_limit) {
  if (background.is_empty() || background.bits_per_pixel() == 1) return background;
  CImage colours = to_colour(background);
  const IndexedBackground indexed = index_colours(colours, two_colours ? kFewColours : kKeepColours, merge_limit);
  const auto& pixels = indexed.colours.pixels;
  const std::optional<int> first = most_frequent(indexed, [](int) { return true; });
  if (!first) return background;
  const std::optional<int> second = most_frequent(indexed, [&](int i) { return i != *first; });
  std::optional<int> white;  // the last one
  for (int i = 0; i < indexed.colours.count; ++i) {
    // Strictly above 235 here, while is_white accepts 235.
    if (pixels[i] > 0 && darkest_channel(indexed.palette[i]) > kWhitest) white = i;
  }
  double share = indexed.share(pixels[*first]);
  if (two_colours && white && white != first) share /= 1 - indexed.share(pixels[*white]);
  const bool dominates = share >= mrc_consolidate_rate / 100.0;
  std::vector<int> entries;
  // With two_colours the first entry is flattened whatever its share; the second joins only when
  // the first doesn't dominate and has less than four times its pixels.
  if (dominates || two_colours) entries.push_back(*first);
  if (!dominates && two_colours && second && pixels[*second] > pixels[*first] / 4) entries.push_back(*second);
  if (white) entries.push_back(*white);
  const CImage result = flattened(background, std::move(colours), indexed, entries);
  save_step(imf_MRC_savelayers, result, "mrcfg_new");
  return result;
}

CImage unify_white_background(const CImage& background) {
  if (background.is_empty() || background.bits_per_pixel() == 1) return background;
  const CImage colours = to_colour(background);
  const int threshold = is_grey(colours) ? 240 : 235;
  CImage indexed = ImgTransformPalette(colours);
  const std::array<uint32_t, 256> pixels = ImageHistogram(indexed);
  RgbPalette palette = rgb_palette(indexed);
  const auto is_light = [threshold](const RGB8& c) { return std::min({c.red, c.green, c.blue}) > threshold; };
  ColourMean white;
  for (std::size_t i = 0; i < palette.size(); ++i) {
    if (is_light(palette[i])) white.add(palette[i], pixels[i]);
  }
  // Counted in 64 bits, since 100 times 30 million pixels overflows a 32-bit int. At a rate of 5,
  // an image of 1000 pixels needs more than 50 light ones.
  if (white.count() * 100 <= int64_t{mrc_consolidate_rate_white} * std::ssize(indexed.data())) return background;
  std::ranges::replace_if(palette, is_light, white.rounded());
  // Only the palette changes and the indices stay. Light entries without pixels are replaced too,
  // but had no weight in the mean.
  indexed.SetPalette(plain_palette(palette));
  const CImage result = as_it_was(background, to_colour(indexed));
  save_step(imf_MRC_savelayers, result, "mrcbgrn_whitebg");
  return result;
}

}  // namespace tevk

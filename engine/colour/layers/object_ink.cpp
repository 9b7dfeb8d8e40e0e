/*
 * Finds the colour of an object's ink with the help of an image that tells how deep each pixel
 * lies in a stroke. The depths around the object are copied first, and their histogram gives the
 * depth at which the core of the strokes begins. This sorts the colour pixels into paper, core and
 * rim, and the contrast between their means decides how the colour is derived. Objects with
 * strokes too deep, too little contrast or the look of a tint give no result.
 */
#include "engine/colour/layers/object_ink.h"

#include <algorithm>
#include <array>

#include "engine/colour/layers/stroke_depths.h"
#include "engine/params/colour.h"
#include "host/image/depth.h"

namespace tevk {
namespace {

using Rgb = std::array<double, 3>;

/// Sums colours, to give their mean.
struct ColourSum {
  std::array<int64_t, 3> sum{};
  int64_t count = 0;

  // A grey pixel counts for all three channels, so that the rest of the code needn't tell the
  // depths apart.
  void add(const uint8_t* pixel, int channels) {
    for (int c = 0; c < 3; ++c) sum[c] += pixel[channels == 3 ? c : 0];
    ++count;
  }
  // Adds `part` pixels of the other sum's mean colour: 30 out of 100 pixels that sum to 5000 add
  // 1500. The other sum must not be empty, as its count divides.
  void add(const ColourSum& other, int64_t part) {
    for (int c = 0; c < 3; ++c) sum[c] += other.sum[c] * part / other.count;
    count += part;
  }
  // Black when nothing was added, so callers look at `count` where that matters.
  Rgb mean() const {
    Rgb colour{};
    for (int c = 0; c < 3 && count > 0; ++c) colour[c] = static_cast<double>(sum[c]) / static_cast<double>(count);
    return colour;
  }
};

// InkByBrightness uses the result as an index into 256 levels, so the weights must keep it below
// 256 even for white.
double brightness(const Rgb& colour) {
  return (colour[0] * kRedWeight + colour[1] * kGreenWeight + colour[2] * kBlueWeight) / 256;
}

/// Whether one colour is clearly lighter.
bool is_lighter(const Rgb& colour, const Rgb& than) {
  constexpr double kClearly = 1.05;
  return brightness(colour) > kClearly * brightness(than);
}

/// The colour as much farther from the other one as half their distance.
Rgb pushed_away(Rgb colour, const Rgb& from) {
  // With 200 as the other value, 100 becomes 50, while 40 would become -40 and is held at 0.
  for (int c = 0; c < 3; ++c) colour[c] = std::clamp(colour[c] + (colour[c] - from[c]) / 2, 0.0, 255.0);
  return colour;
}

RGB8 rounded(const Rgb& colour) {
  const auto byte = [](double value) { return static_cast<uint8_t>(value + 0.5); };
  return {byte(colour[0]), byte(colour[1]), byte(colour[2])};
}

/// Ink by its brightness.
struct InkByBrightness {
  std::array<ColourSum, 256> levels;
  int64_t count = 0;

  // Each level keeps sums of colour, not just a count, so that the tail still has its hue.
  void add(const uint8_t* pixel, int channels) {
    const Rgb colour{double(pixel[0]), double(pixel[channels == 3 ? 1 : 0]), double(pixel[channels == 3 ? 2 : 0])};
    levels[static_cast<std::size_t>(brightness(colour))].add(pixel, channels);
    ++count;
  }
  /// The mean of the darkest or the lightest fifth.
  Rgb tail(bool darkest) const {
    // Of 203 pixels 40 are wanted: if the outermost levels hold 25 and 30, the first counts whole
    // and the second with 15 pixels of its mean. Tiny objects give one pixel at least.
    const int64_t wanted = std::max<int64_t>(count / 5, 1);
    ColourSum sum;
    for (int i = 0; i < 256 && sum.count < wanted; ++i) {
      const ColourSum& level = levels[darkest ? i : 255 - i];
      if (level.count > 0) sum.add(level, std::min(level.count, wanted - sum.count));
    }
    return sum.mean();
  }
};

/// The part of the depth image that an object is measured on.
struct MeasuredPart {
  tagRECT area;
  // Row by row over `area`; take_sample walks along with a single pointer, so both must keep this
  // order.
  std::vector<uint8_t> depths;

  MeasuredPart(const ObjectArea& object, const CImage& page) {
    const I2BOX& box = object.box;
    const int margin = object.margin;
    area = page.clip({box.left - margin, box.top - margin, box.right + margin, box.bottom + margin});
    depths.reserve(std::size_t{1} * area.width() * area.height());
    for (int y = area.top; y < area.bottom; ++y) {
      for (int x = area.left; x < area.right; ++x) {
        const bool is_own = object.own_ink.is_empty() || object.own_ink.GetPixel(x - box.left, y - box.top);
        // What isn't the object's own becomes paper here already, so that the core depth and the
        // colours are measured on the same pixels.
        depths.push_back(is_own ? page.row(y)[x] : kPaperDepth);
      }
    }
  }

  /// From which depth on the core of the strokes lies.
  int core_depth() const {
    std::array<int, kPaperDepth> counts{};
    for (const uint8_t depth : depths) {
      if (depth < kPaperDepth) ++counts[depth];
    }
    // Depths count only as far as they follow each other without a gap from 1 on.
    int deepest = 0, total = 0;
    while (deepest + 1 < kPaperDepth && counts[deepest + 1] > 0) total += counts[++deepest];
    int depth = deepest;
    // Goes back from the deepest pixels until there are enough of them. With 60, 30, 9 and 1
    // pixels at depths 1 to 4, one pixel is too few at 4, but ten are enough at 3.
    for (int sum = 0; depth > 0; --depth) {
      sum += counts[depth];
      if (sum >= (depth <= 2 ? 2 : 8) || 10 * sum >= total) break;
    }
    // A core from depth 1 on leaves no rim, as depth 0 isn't sampled. The setting keeps depth 1
    // out of the core, so that it can be the rim.
    return std::max(depth, mrc_fg_kusz ? 2 : 1);
  }
};

/// What the pixels in and around an object show.
struct Sample {
  ColourSum paper;
  ColourSum core;  // of the strokes
  ColourSum rim;   // around the core
  InkByBrightness ink;
};

Sample take_sample(const ObjectArea& object, const InkSource& source, const MeasuredPart& part, int core_depth) {
  Sample sample;
  const CImage& colours = source.colours;
  const int channels = colours.bits_per_pixel() / 8;
  const I2BOX& box = object.box;
  const uint8_t* depth = part.depths.data();
  for (int y = part.area.top; y < part.area.bottom; ++y) {
    // The colour image may have another size: if it is a third as high, row 301 of the depths
    // reads its row 100.
    const uint8_t* row = colours.row(static_cast<int>(int64_t{y} * colours.y_size() / source.depths.y_size()));
    for (int x = part.area.left; x < part.area.right; ++x, ++depth) {
      const uint8_t* pixel = row + int64_t{x} * colours.x_size() / source.depths.x_size() * channels;
      // Paper counts in the margin too, but ink only within the box, so that strokes of neighbours
      // don't tint the result.
      if (*depth >= kPaperDepth) {
        sample.paper.add(pixel, channels);
      } else if (*depth > 0 && x >= box.left && x < box.right && y >= box.top && y < box.bottom) {
        if (*depth >= core_depth) sample.core.add(pixel, channels);
        if (*depth == core_depth - 1) sample.rim.add(pixel, channels);
        sample.ink.add(pixel, channels);
      }
    }
  }
  return sample;
}

/// None where the strokes hardly differ from the paper.
std::optional<Rgb> colour_of_ink(const Sample& sample) {
  const Rgb ground = sample.paper.mean(), edge = sample.rim.mean(), middle = sample.core.mean();
  const auto stands_out = [&ground](const Rgb& colour) {
    return is_lighter(ground, colour) || is_lighter(colour, ground);
  };
  // The core is least blurred, so its contrast is tried first. The tail farthest from the paper
  // then gives the colour: the darkest ink on lighter paper, else the lightest.
  if (sample.core.count > 0 && stands_out(middle)) return sample.ink.tail(is_lighter(ground, middle));
  if (sample.rim.count == 0) return {};
  // Strokes this thin are mixed with the paper all through, so their colour is pushed away from
  // it.
  if (sample.core.count == 0) {
    return stands_out(edge) ? std::optional(pushed_away(sample.ink.tail(is_lighter(ground, edge)), ground))
                            : std::nullopt;
  }
  const double g = brightness(ground), e = brightness(edge), m = brightness(middle);
  // When brightness runs one way from paper over rim to core, the core goes on in that direction:
  // a rim of 101 and a core of 104 on paper of 100 give 105.5.
  if ((g < std::min(e, m) && e <= m) || (g > std::max(e, m) && e >= m)) return pushed_away(middle, edge);
  ColourSum both = sample.core;
  both.add(sample.rim, sample.rim.count);
  return both.mean();
}

}  // namespace

std::optional<ObjectInk> measure_ink(const ObjectArea& object, const InkSource& source) {
  constexpr int kDeepestCore = 5;
  const MeasuredPart part(object, source.depths);
  const int resolution = source.depths.x_resolution();
  const int deepest = part.core_depth();
  // At a resolution of 300 strokes may be 13 deep; below 184 the limit stays at 7.
  if (deepest > std::max(resolution / 23, 7)) return {};
  // The cap lets thick strokes give more pixels to the core than their innermost ones.
  const Sample sample = take_sample(object, source, part, std::min(deepest, kDeepestCore));
  if (sample.paper.count == 0) return ObjectInk{};
  const std::optional<Rgb> colour = colour_of_ink(sample);
  if (!colour) return {};
  const ObjectInk ink{true, rounded(*colour)};
  if (sample.core.count == 0 || object.is_line) return ink;
  // Large areas that differ little from what is around them are tints of the ground.
  constexpr int kEnoughPaper = 300, kNearColours = 6700;
  // At a resolution of 300 a longer side of 42 pixels is enough, margin included.
  const bool is_large = std::max(part.area.width(), part.area.height()) >= resolution / 7;
  const bool is_tint = is_large && sample.paper.count >= kEnoughPaper &&
                       hue_aware_distance(ink.colour, rounded(sample.paper.mean())) <= kNearColours;
  return is_tint ? std::nullopt : std::optional(ink);
}

}  // namespace tevk

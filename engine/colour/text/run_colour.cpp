#include "engine/colour/text/run_colour.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <optional>

#include "engine/colour/colour_mean.h"
#include "engine/params/colour.h"
#include "host/image/bit_rows.h"
#include "host/image/morphology.h"
#include "host/image/scale.h"
#include "host/image/shapes/runs.h"

namespace tevk {
namespace {

constexpr int kPlain = 100;  // percent: such strokes are as thick as they need be

int count_ink_of(const CImage& image) {
  int count = 0;
  for (int y = 0; y < image.y_size(); ++y) count += count_ink(image.row(y), 0, image.x_size());
  return count;
}

/// Whether few runs of ink are short.
bool has_thick_strokes(CImage& letters) {
  constexpr int kShort = 3;
  std::vector<PixelRun> runs(letters.x_size() / 2 + 1);
  int count = 0, shorts = 0;
  for (int y = 0; y < letters.y_size(); ++y) {
    const int in_row = GetRuns(PIXELS(&letters), y, 0, letters.x_size(), runs);
    count += in_row;
    shorts += static_cast<int>(std::ranges::count_if(std::span(runs).first(in_row),
                                                     [](const PixelRun& run) { return run.length() < kShort; }));
  }
  return shorts <= count * 2 / 5;
}

/// Leaves the core of thick strokes, whose edges are mixed with paper. Answers how much of the ink that is, in percent.
int keep_core(CImage& letters) {
  constexpr int kNarrowest = 8, kLowest = 5, kLeastCore = 30;
  if (letters.x_size() <= kNarrowest || letters.y_size() < kLowest) return 0;
  if (!foreground_thickness) {
    if (!has_thick_strokes(letters)) return 0;
    ImgErosion4(letters);
    return kPlain;
  }
  CImage core = letters;
  ImgErosion4(core);
  const int ink = count_ink_of(letters);
  const int thickness = ink > 0 ? static_cast<int>(int64_t{count_ink_of(core)} * 100 / ink) : 0;
  if (thickness > kLeastCore) letters = std::move(core);
  return thickness;
}

/// The pixels under a mask.
class PixelColours {
 public:
  explicit PixelColours(int expected) { pixels_.reserve(expected); }
  void add(const uint8_t* rgb) { pixels_.push_back(make_colour(rgb[0], rgb[1], rgb[2])); }
  std::size_t count() const { return pixels_.size(); }

  /// The colour that nearly all have: on drawn pages there is one.
  std::optional<RGB8> plain_colour() const {
    constexpr std::size_t kFewest = 125, kNearlyAllPercent = 80;
    if (pixels_.size() <= kFewest) return {};
    // Each pixel of another colour takes one away: what most pixels have is left.
    Colour candidate = 0;
    std::size_t lead = 0;
    for (const Colour pixel : pixels_) {
      if (lead == 0) candidate = pixel;
      pixel == candidate ? ++lead : --lead;
    }
    const auto all = static_cast<std::size_t>(std::ranges::count(pixels_, candidate));
    return all * 100 > pixels_.size() * kNearlyAllPercent ? std::optional(rgb_of(candidate)) : std::nullopt;
  }

  /// The mean of all, each counting `weight(colour)` times.
  template <class Weight>
  RGB8 mean(const Weight& weight) const {
    ColourMean mean;
    for (const Colour pixel : pixels_) mean.add(rgb_of(pixel), weight(rgb_of(pixel)));
    return mean.truncated();
  }

 private:
  std::vector<Colour> pixels_;
};

/// How much of the colour of strokes is ink when they were scanned between paper: less in thin ones.
double ink_share(int thickness, bool is_textual_pdf) {
  constexpr double kThinnest = 30;
  struct Cover {
    double most, fall, least;
  };
  const Cover cover = is_textual_pdf ? Cover{1.2, 15, 0.85} : Cover{1.375, 30, 0.75};
  return std::clamp(cover.most - cover.fall / std::max<double>(thickness, kThinnest), cover.least, 1.0);
}

RGB8 without_paper(RGB8 ink, RGB8 paper, double share) {
  const auto unmixed = [share](int mixed, int ground) {
    return static_cast<uint8_t>(std::clamp((mixed - ground * (1 - share)) / share, 0.0, 255.0));
  };
  return {unmixed(ink.red, paper.red), unmixed(ink.green, paper.green), unmixed(ink.blue, paper.blue)};
}

/// The pixels of a box where a mask is set. In large ones some rows stand for all.
PixelColours pixels_under(const CForeground& page, const tagRECT& box, const CImage& mask) {
  const auto on_colours = [](int at, int from, int to) { return static_cast<int>(int64_t{at} * to / from); };
  std::vector<int> columns(box.width());
  for (int x = 0; x < box.width(); ++x) {
    columns[x] = 3 * on_colours(box.left + x, page.ink.x_size(), page.colours.x_size());
  }
  constexpr int kPlenty = 4000;
  const int count = count_ink_of(mask), step = std::clamp(count / kPlenty, 1, std::max(1, box.height() / 8));
  PixelColours pixels(count / step);
  for (int y = step / 2; y < box.height(); y += step) {
    const uint8_t* colours = page.colours.row(on_colours(box.top + y, page.ink.y_size(), page.colours.y_size()));
    for_ink(mask.row(y), mask.bytes_per_line() / 4, [&](int x) { pixels.add(colours + columns[x]); });
  }
  return pixels;
}

/// What isn't ink, nor near it on a scan.
CImage paper_around(CImage ink, bool is_scan) {
  if (is_scan) {
    ImgDilatation4(ink);
    ImgDilatation4(ink);
  }
  ink.InvertRect();
  return ink;
}

PAPER_COLOUR colour_of_paper(const PixelColours& paper) {
  constexpr std::size_t kFewest = 31;
  if (paper.count() < kFewest) return {};
  if (const std::optional<RGB8> plain = paper.plain_colour()) return {*plain, true, true};
  return {paper.mean([](RGB8) { return 1; }), true, false};
}

/// Which pixels of a box are letters.
CImage letter_mask(const CForeground& page, const tagRECT& box, bool is_inverse) {
  CImage letters = GetImageArea(page.ink, box);
  if (is_inverse) letters.InvertRect();
  return letters;
}

/// Short words leave little paper in their box: then that around it counts, too.
PAPER_COLOUR paper_behind(const CForeground& page, const tagRECT& box, bool is_inverse) {
  constexpr int kMargin = 6;
  PAPER_COLOUR paper;
  for (int margin = 0; margin <= kMargin && !paper.is_known; margin += kMargin) {
    const tagRECT wider = page.ink.clip({box.left - margin, box.top - margin, box.right + margin, box.bottom + margin});
    const CImage mask = paper_around(letter_mask(page, wider, is_inverse), page.is_scan);
    paper = colour_of_paper(pixels_under(page, wider, mask));
  }
  return paper;
}

/// From 0 for strokes whose edges are nearly as dark as their core, to 1 for those of a soft scan.
double softness(const PixelColours& edges, const PixelColours& core, RGB8 paper) {
  constexpr double kSharp = 0.85, kSoft = 0.65;
  const auto contrast = [paper](const PixelColours& pixels) {
    return std::sqrt(redmean_distance(pixels.mean([](RGB8) { return 1; }), paper));
  };
  const double of_core = contrast(core);
  return of_core > 0 ? std::clamp((kSharp - contrast(edges) / of_core) / (kSharp - kSoft), 0.0, 1.0) : 0;
}

/// What looks least like paper is the purest ink.
RGB8 purest_ink(const PixelColours& ink, const PAPER_COLOUR& paper) {
  return ink.mean([&paper](RGB8 colour) { return paper.is_known ? redmean_distance(colour, paper.colour) : 1; });
}

}  // namespace

RUN_COLOURS measure_run(const CForeground& page, const tagRECT& wanted, bool is_inverse) {
  constexpr int kThick = 80;
  const tagRECT box = page.ink.clip(wanted);
  if (box.is_empty()) return {};
  RUN_COLOURS found;
  found.paper = paper_behind(page, box, is_inverse);
  CImage letters = letter_mask(page, box, is_inverse);
  CImage edges = letters;
  const int thickness = page.is_scan ? keep_core(letters) : 0;
  const PixelColours pixels = pixels_under(page, box, letters);
  const std::optional<RGB8> plain = pixels.plain_colour();
  found.has_plain_ink = plain.has_value();
  found.ink = plain ? *plain : purest_ink(pixels, found.paper);
  if (page.is_scan && foreground_correctcolor && foreground_thickness && thickness < kThick) {
    double paper_share = 1 - ink_share(thickness, page.page.isTextualPdf());
    std::ranges::transform(edges.data(), letters.data(), edges.data().begin(), std::bit_xor());
    const PixelColours around_core = pixels_under(page, box, edges);
    if (around_core.count() > 0) paper_share *= softness(around_core, pixels, found.paper.colour);
    found.ink = without_paper(found.ink, found.paper.colour, 1 - paper_share);
  }
  return found;
}

PAPER_COLOUR measure_cell(const CForeground& page, const tagRECT& wanted) {
  const tagRECT box = page.ink.clip(wanted);
  if (box.is_empty()) return {};
  CImage paper = paper_around(letter_mask(page, box, is_dark_box(page.ink, box)), true);
  for (const tagRECT& picture : page.image_letters) {
    paper.ClearRect(
        tagRECT{picture.left - box.left, picture.top - box.top, picture.right - box.left, picture.bottom - box.top});
  }
  return colour_of_paper(pixels_under(page, box, paper));
}

bool is_dark_box(const CImage& ink, const tagRECT& wanted) {
  const tagRECT box = ink.clip(wanted);
  int64_t count = 0;
  for (int y = box.top; y < box.bottom; ++y) count += count_ink(ink.row(y), box.left, box.right);
  return 2 * count > box.area();
}

}  // namespace tevk

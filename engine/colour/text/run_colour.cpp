#include "engine/colour/text/run_colour.h"

#include <algorithm>
#include <cstdint>
#include <optional>

#include "engine/params/colour.h"
#include "host/image/bit_rows.h"
#include "host/image/morphology.h"
#include "host/image/runs.h"
#include "host/image/scale.h"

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
  void add(const uint8_t* rgb) { pixels_.push_back({rgb[0], rgb[1], rgb[2]}); }
  std::size_t count() const { return pixels_.size(); }

  /// The colour that nearly all have: on drawn pages there is one.
  std::optional<RGB8> plain_colour() const {
    constexpr std::size_t kFewest = 125, kNearlyAllPercent = 80;
    if (pixels_.size() <= kFewest) return {};
    // Each pixel of another colour takes one away: what most pixels have is left.
    RGB8 candidate;
    std::size_t lead = 0;
    for (const RGB8 pixel : pixels_) {
      if (lead == 0) candidate = pixel;
      pixel == candidate ? ++lead : --lead;
    }
    const auto all = static_cast<std::size_t>(std::ranges::count(pixels_, candidate));
    return all * 100 > pixels_.size() * kNearlyAllPercent ? std::optional(candidate) : std::nullopt;
  }

  /// The mean of all, each counting `weight(colour)` times.
  template <class Weight>
  RGB8 mean(const Weight& weight) const {
    int64_t red = 0, green = 0, blue = 0, sum = 0;
    for (const RGB8 pixel : pixels_) {
      const int64_t share = weight(pixel);
      red += share * pixel.red;
      green += share * pixel.green;
      blue += share * pixel.blue;
      sum += share;
    }
    const auto channel = [sum](int64_t value) { return static_cast<uint8_t>(sum > 0 ? value / sum : 0); };
    return {channel(red), channel(green), channel(blue)};
  }

 private:
  std::vector<RGB8> pixels_;
};

/// Ink that was scanned between paper: the thinner the strokes, the more paper is in it.
RGB8 without_paper(RGB8 ink, RGB8 paper, int thickness, bool is_textual_pdf) {
  constexpr double kThinnest = 30;
  struct Cover {
    double most, fall, least;
  };
  const Cover cover = is_textual_pdf ? Cover{1.2, 15, 0.85} : Cover{1.375, 30, 0.75};
  const double share = std::clamp(cover.most - cover.fall / std::max<double>(thickness, kThinnest), cover.least, 1.0);
  const auto unmixed = [share](int mixed, int ground) {
    return static_cast<uint8_t>(std::clamp((mixed - ground * (1 - share)) / share, 0.0, 255.0));
  };
  return {unmixed(ink.red, paper.red), unmixed(ink.green, paper.green), unmixed(ink.blue, paper.blue)};
}

/// Which pixels of a box are letters, and which may belong to them.
struct Masks {
  CImage letters;
  CImage not_paper;
};

Masks cut_masks(const CForeground& page, const tagRECT& box, bool is_inverse, bool keeps_off) {
  Masks masks{.letters = GetImageArea(page.ink, box), .not_paper = {}};
  if (is_inverse) masks.letters.InvertRect();
  masks.not_paper = masks.letters;
  if (keeps_off) {
    ImgDilatation4(masks.not_paper);
    ImgDilatation4(masks.not_paper);
  }
  return masks;
}

RUN_COLOURS colours_under(const CForeground& page, const Masks& masks, const tagRECT& box) {
  constexpr int kLeastPaper = 31;
  PixelColours ink, paper;
  for (int y = 0; y < box.height(); ++y) {
    const uint8_t* colours = page.colours.row(box.top + y) + 3 * box.left;
    const uint8_t* letters = masks.letters.row(y);
    const uint8_t* not_paper = masks.not_paper.row(y);
    for (int x = 0; x < box.width(); ++x) {
      const int bit = 0x80 >> x % 8;
      if (letters[x / 8] & bit) ink.add(colours + 3 * x);
      if (!(not_paper[x / 8] & bit)) paper.add(colours + 3 * x);
    }
  }
  const auto alike = [](RGB8) { return 1; };
  RUN_COLOURS found;
  found.knows_paper = paper.count() >= kLeastPaper;
  if (found.knows_paper) {
    const std::optional<RGB8> plain = paper.plain_colour();
    found.has_plain_paper = plain.has_value();
    found.paper = plain ? *plain : paper.mean(alike);
  }
  const std::optional<RGB8> plain = ink.plain_colour();
  found.has_plain_ink = plain.has_value();
  // What looks least like paper is the purest ink.
  const auto purity = [&](RGB8 colour) { return redmean_distance(colour, found.paper); };
  found.ink = plain ? *plain : found.knows_paper ? ink.mean(purity) : ink.mean(alike);
  return found;
}

}  // namespace

RUN_COLOURS measure_run(const CForeground& page, const tagRECT& wanted, bool is_inverse) {
  constexpr int kThick = 80;
  const tagRECT box = page.colours.clip(page.ink.clip(wanted));
  if (box.is_empty()) return {};
  Masks masks = cut_masks(page, box, is_inverse, page.is_scan);
  const int thickness = page.is_scan ? keep_core(masks.letters) : 0;
  RUN_COLOURS found = colours_under(page, masks, box);
  if (page.is_scan && foreground_correctcolor && foreground_thickness && thickness < kThick) {
    found.ink = without_paper(found.ink, found.paper, thickness, page.page.isTextualPdf());
  }
  return found;
}

RUN_COLOURS measure_cell(const CForeground& page, const tagRECT& wanted) {
  const tagRECT box = page.colours.clip(page.ink.clip(wanted));
  if (box.is_empty()) return {};
  Masks masks = cut_masks(page, box, is_dark_box(page.ink, box), true);
  for (const tagRECT& picture : page.image_letters) {
    const tagRECT inside{picture.left - box.left, picture.top - box.top, picture.right - box.left,
                         picture.bottom - box.top};
    if (!masks.not_paper.clip(inside).is_empty()) masks.not_paper.SetRect(inside);
  }
  return colours_under(page, masks, box);
}

bool is_dark_box(const CImage& ink, const tagRECT& wanted) {
  const tagRECT box = ink.clip(wanted);
  int64_t count = 0;
  for (int y = box.top; y < box.bottom; ++y) count += count_ink(ink.row(y), box.left, box.right);
  return 2 * count > int64_t{box.width()} * box.height();
}

}  // namespace tevk

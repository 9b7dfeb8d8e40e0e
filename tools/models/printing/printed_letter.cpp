/*
 * Prints a character as a black and white image, with the rows of its base line and letter
 * heights. The font's outline is scaled, slanted and thickened, drawn in grey, then blurred and
 * cut at a threshold, once more for each copy. Small specks are cleared, and the rest is cropped
 * and packed into bits. Between these steps pixels are 0 to 255 before the threshold and 0 or 1
 * after it.
 */
#include "tools/models/printing/printed_letter.h"

#include <algorithm>
#include <vector>

#include "tools/models/printing/font_outlines.h"

namespace tevk {
namespace {

constexpr int kMargin = 3;  // pixels that ink may spread into
constexpr int kMaxSide = 900;
constexpr int kBlack = 255;

// Rounds to the nearest: 95 units give 1 pixel, 96 give 2.
constexpr int whole_pixels(FT_Pos position) { return static_cast<int>((position + kPixelUnits / 2) >> 6); }

struct GreyLetter {
  int width = 0;
  int height = 0;
  int base_row = 0;          // the first one below the base line
  std::vector<uint8_t> ink;  // row by row

  uint8_t* row(int y) { return ink.data() + y * width; }
};

/// Twice a mean with both neighbours, across and down: nearly a normal distribution. The margin is wide enough for it.
void blur(GreyLetter& letter, int deviation) {
  // The deviation is in 1/64 pixels: 64 makes `side` 64, so a pass weighs 1/4, 1/2, 1/4 with
  // variance 1/2, and two passes give 1. Above 90 the weight of the middle would be negative.
  const int side = deviation * deviation / kPixelUnits;  // in 1/256: the variance is four times that
  std::vector<uint8_t> before;
  // A step of 1 reaches the neighbours across, one of the width those above and below.
  for (const int step : {1, 1, letter.width, letter.width}) {
    before = letter.ink;
    // Where the compiler sees that lists don't change, it takes many points at a time.
    const uint8_t* from = before.data();
    uint8_t* to = letter.ink.data();
    const int end = static_cast<int>(before.size()) - step;
    for (int i = step; i < end; ++i)
      to[i] = static_cast<uint8_t>((side * (from[i - step] + from[i + step]) + (256 - 2 * side) * from[i] + 128) / 256);
  }
}

/// Leaves 1 for black and 0 for white.
void make_black_and_white(GreyLetter& letter, const Printing& printing, Random& random) {
  for (uint8_t& ink : letter.ink) {
    // Pixels without any ink get no noise and use up no random number.
    const int noise = ink && printing.noise ? random.normal(printing.noise) : 0;
    ink = ink + noise >= printing.threshold;
  }
}

/// Clears parts of fewer black pixels than that. Pixels that touch at a corner hang together.
void drop_small_parts(GreyLetter& letter, int smallest) {
  constexpr uint8_t kSeen = 2;
  std::vector<int> part;
  // Neighbours are found without a check for the edge, so black pixels need a white border around
  // them.
  const int steps[] = {
      1, -1, letter.width - 1, letter.width, letter.width + 1, 1 - letter.width, -letter.width, -1 - letter.width};
  for (int start = 0; start < static_cast<int>(letter.ink.size()); ++start) {
    if (letter.ink[start] != 1) continue;
    part = {start};
    // Marked when found, not when visited, so that no pixel enters the part twice.
    letter.ink[start] = kSeen;
    // The list grows while it is walked, which is why it goes by index.
    for (std::size_t i = 0; i < part.size(); ++i)
      for (const int step : steps)
        if (uint8_t& next = letter.ink[part[i] + step]; next == 1) {
          next = kSeen;
          part.push_back(part[i] + step);
        }
    if (static_cast<int>(part.size()) < smallest)
      for (const int pixel : part) letter.ink[pixel] = 0;
  }
  for (uint8_t& ink : letter.ink) ink = ink != 0;
}

/// The rectangle of black pixels.
tagRECT black_part(GreyLetter& letter) {
  // Begins inside out, so that a letter without black keeps `right` at 0 and can be told by that.
  // Right and bottom are one past the last black pixel.
  tagRECT box{letter.width, letter.height, 0, 0};
  for (int y = 0; y < letter.height; ++y) {
    const uint8_t* row = letter.row(y);
    const uint8_t* end = row + letter.width;
    const uint8_t* first = std::find(row, end, 1);
    if (first == end) continue;
    while (end[-1] == 0) --end;
    box.left = std::min(box.left, static_cast<int>(first - row));
    box.right = std::max(box.right, static_cast<int>(end - row));
    box.top = std::min(box.top, y);
    box.bottom = y + 1;
  }
  return box;
}

CImage pack(GreyLetter& letter, const tagRECT& box) {
  CImage image(box.right - box.left, box.bottom - box.top, 1);
  for (int y = 0; y < image.y_size(); ++y) {
    const uint8_t* from = letter.row(box.top + y) + box.left;
    uint8_t* to = image.row(y);
    // The leftmost pixel is the highest bit: x = 10 goes to bit 5 of byte 1.
    for (int x = 0; x < image.x_size(); ++x) to[x / 8] |= from[x] << (7 - x % 8);
  }
  return image;
}

}  // namespace

struct PrintFont::Face : FontFile {
  explicit Face(const std::string& file) : FontFile(file) {
    // A letter that the font lacks gives an empty box and so a height of 0.
    const auto box_of = [this](char32_t wanted) {
      FT_BBox box{};
      if (load(wanted)) FT_Outline_Get_CBox(&outline(), &box);
      return box;
    };
    x_height = box_of('x').yMax;
    capital_height = box_of('H').yMax;
    descent = box_of('p').yMin;
  }

  // Keeps the last outline, so printing a character repeatedly loads it once. False for a missing
  // glyph and for one without points, such as a space; that is remembered too.
  bool load(char32_t wanted) {
    if (wanted != character) {
      character = wanted;
      points.clear();
      const FT_UInt glyph = FT_Get_Char_Index(face(), wanted);
      if (glyph && !FT_Load_Glyph(face(), glyph, FT_LOAD_NO_SCALE))
        points.assign(outline().points, outline().points + outline().n_points);
    }
    return !points.empty();
  }

  // Fixed point with 16 binary places, from the font's units to 1/64 pixels. An `em` of 1280 with
  // 2048 units gives 0.625, so a height of 1024 becomes 640, which is 10 pixels.
  FT_Fixed scale(const Printing& printing) const { return FT_DivFix(printing.em, face()->units_per_EM); }

  /// The loaded letter on the page.
  GreyLetter draw_letter(const Printing& printing) {
    // Earlier drawing has changed the outline in place, so it starts again from the kept points.
    // `load` must have succeeded just before.
    std::ranges::copy(points, outline().points);
    const FT_Fixed size = scale(printing);
    // Width and slant are in 1/256: a width of 256 changes nothing, and the slant moves points
    // sideways by their height.
    const FT_Matrix matrix{size * printing.width / 256, size * printing.slant / 256, 0, size};
    FT_Outline_Transform(&outline(), &matrix);
    if (printing.spread) FT_Outline_Embolden(&outline(), printing.spread);
    FT_Outline_Translate(&outline(), printing.x_shift, printing.y_shift);
    // Each copy is blurred again and may spread further, so the margin grows with them.
    OutlineInk ink = draw(kMargin + printing.copies, kMaxSide);
    // With 20 rows whose last ends 5 below the base line, row 15 is the first one below it.
    return {ink.width, ink.height, ink.height + ink.bottom, std::move(ink.levels)};
  }

  char32_t character = 0;         // whose outline is loaded
  std::vector<FT_Vector> points;  // of that outline, in the font's units
  FT_Pos x_height = 0, capital_height = 0, descent = 0;
};

PrintFont::PrintFont(const std::string& file) : face_(std::make_unique<Face>(file)) {}

// Stands after `Face` because `unique_ptr` can only delete a type that is complete.
PrintFont::~PrintFont() = default;

std::optional<PrintedLetter> PrintFont::print(char32_t character, const Printing& printing, Random& random) {
  if (!face_->load(character)) return {};
  GreyLetter letter = face_->draw_letter(printing);
  for (int copy = 0; copy <= printing.copies; ++copy) {
    if (copy > 0)
      for (uint8_t& ink : letter.ink) ink *= kBlack;
    if (printing.blur) blur(letter, printing.blur);
    make_black_and_white(letter, printing, random);
  }
  if (printing.smallest_part) drop_small_parts(letter, printing.smallest_part);
  const tagRECT box = black_part(letter);
  // Also where a letter too large to draw ends up, as its ink is empty.
  if (box.right <= box.left) return {};
  const auto row_at = [&](FT_Pos height) {
    // Rows count from the top of the cropped image. With base row 15 and a crop at 3 the base line
    // is 12, and a height of 10 pixels is row 2; the negative descent comes out below the base
    // line.
    return static_cast<int16_t>(letter.base_row - box.top - whole_pixels(FT_MulFix(height, face_->scale(printing))));
  };
  return PrintedLetter{pack(letter, box),
                       {.baseline = row_at(0),
                        .mean = row_at(face_->x_height),
                        .ascender = row_at(face_->capital_height),
                        .descender = row_at(face_->descent)}};
}

}  // namespace tevk

/*
 * Records drawing calls as a list of items and turns them into a file only in update(). There a
 * fresh Painter is led through the items in order; colours and text settings are items too and
 * hold for what follows them, so the order of the calls decides the look. World coordinates become
 * pixels by a single scale, taken from the world as it is at the time of update(). Text windows
 * skip the painting and write their collected text. Creating a window can give null, which callers
 * have to check.
 */
#include "host/image/debug_window.h"

#include <leptonica/allheaders.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cctype>
#include <cmath>
#include <cstring>
#include <fstream>
#include <memory>
#include <numbers>

#include "host/base/settings.h"
#include "host/image/files.h"
#include "host/image/leptonica.h"

namespace tevk {
namespace {

constexpr float kPictureSide = 2000;  // pixels of the longer side, unless that enlarges the world too much
constexpr float kLargestScale = 16;

/// Black to salmon.
constexpr std::array<std::array<uint8_t, 3>, 20> kColours = {{
    {0, 0, 0},      {190, 150, 100}, {220, 0, 0},   {0, 150, 0},   {0, 0, 220},    {210, 160, 0},  {0, 170, 190},
    {200, 0, 200},  {110, 110, 110}, {255, 128, 0}, {130, 70, 20}, {120, 190, 40}, {90, 160, 255}, {255, 130, 170},
    {130, 90, 200}, {0, 100, 90},    {120, 0, 30},  {0, 0, 110},   {100, 110, 40}, {230, 100, 90},
}};

// Numbers outside the table move to its nearest end: 0 gives black, and pen::none, which is 21,
// the shares of the last colour. That is why the constructor sets is_none separately.
MW_COLOR colour_of(int number) {
  const auto& [red, green, blue] = kColours[std::clamp(number, 1, static_cast<int>(kColours.size())) - 1];
  return {red, green, blue};
}

// Rounds down to an even size, then moves it into the range: 11 gives 10, 3 gives 4, 50 gives 20.
// font_of() needs such a size, as its table has one place for each even size up to 20.
int known_text_size(int size) { return std::clamp(size / 2 * 2, 4, 20); }

/// One of the library's fonts, which take long to make.
L_BMF* font_of(int size) {
  struct Ending {
    void operator()(L_BMF* font) const { bmfDestroy(&font); }
  };
  // Each thread has its own set, so no lock is needed. A font that couldn't be made stays null and
  // is tried again at the next call.
  thread_local std::array<std::unique_ptr<L_BMF, Ending>, 11> fonts;
  auto& font = fonts[static_cast<std::size_t>(size / 2)];
  if (!font) font.reset(bmfCreate(nullptr, size));
  return font.get();
}

// A world of 1000 by 500 gets 2 pixels a unit; one of 100 by 50 would get 20 but stays at 16. The
// least side of 1 keeps an empty world from dividing by zero.
float scale_of(const MANWIN::World& world) {
  const float side = std::max({1.0f, world.right - world.left, world.bottom - world.top});
  return std::min(kPictureSide / side, kLargestScale);
}

// The running number keeps windows with equal captions apart, also between threads. As the first
// window, "Step 2: lines" becomes "0001 Step_2__lines.png".
std::string file_name(std::string_view caption, const char* extension) {
  static std::atomic<int> windows = 0;
  char number[16];
  std::snprintf(number, sizeof number, "%04d ", ++windows);
  std::string name = number;
  for (char c : caption.substr(0, 80)) name += std::isalnum(static_cast<unsigned char>(c)) ? c : '_';
  return name + extension;
}

}  // namespace

MW_COLOR::MW_COLOR(int number) : MW_COLOR(colour_of(number)) { is_none = number == pen::none; }

/// Draws the items, one after the other, on a picture of the world.
class MANWIN::Painter {
 public:
  explicit Painter(World world) : world_(world) {
    const float width = std::max(1.0f, world.right - world.left);
    const float height = std::max(1.0f, world.bottom - world.top);
    scale_ = scale_of(world);
    silence_leptonica();
    pix_.reset(pixCreate(std::max(1L, std::lround(width * scale_)), std::max(1L, std::lround(height * scale_)), 32));
    if (!pix_) throw std::bad_alloc();
    // pixCreate() hands out zeroed pixels, which are black; setting all bits makes the ground
    // white.
    pixSetAll(pix_.get());
  }

  CImage picture() { return to_image(*pix_); }

  void operator()(const Pen& item) { pen_ = item.colour; }
  void operator()(const Brush& item) { brush_ = item.colour; }
  void operator()(const TextColour& item) { text_colour_ = item.colour; }
  void operator()(const Font& item) { font_ = item; }
  void operator()(const TextSize& item) { text_size_ = known_text_size(item.size); }

  void operator()(const Path& path) {
    std::vector<F4COORD> points;
    for (F4COORD point : path.points) points.push_back(place(point));
    // Filling comes first, so that the outline lies on top of it. fill() joins the last corner to
    // the first by itself, while the lines below need the first corner once more at the end.
    if (path.is_closed) fill(points);
    if (path.is_closed && !points.empty()) points.push_back(points.front());
    for (std::size_t i = 1; i < points.size(); ++i) line(points[i - 1], points[i], pen_);
  }

  void operator()(const Mark& mark) {
    const F4COORD centre = place(mark.at);
    const float reach = mark.size * 0.5f;
    line({centre.x - reach, centre.y}, {centre.x + reach, centre.y}, mark.colour);
    line({centre.x, centre.y - reach}, {centre.x, centre.y + reach}, mark.colour);
  }

  void operator()(const Picture& picture) {
    if (picture.image.is_empty()) return;
    const PixPointer source = to_pix(picture.image);
    const PixPointer colour(pixConvertTo32(source.get()));
    if (picture.ink_share < 1) fade(*colour, picture.ink_share);
    const float scale = picture.scale * scale_;
    const int left = static_cast<int>(std::floor((picture.at.x - world_.left) * scale_));
    const int top = static_cast<int>(std::floor((picture.at.y - world_.top) * scale_));
    // Averaging over areas, as is done below for smaller scales, makes thin strokes paler instead
    // of dropping some of them.
    if (scale >= 1) return enlarge(*colour, left, top, scale);
    const PixPointer scaled(pixScaleAreaMap(colour.get(), scale, scale));
    if (!scaled) return;
    pixRasterop(pix_.get(), left, top, pixGetWidth(scaled.get()), pixGetHeight(scaled.get()), PIX_SRC, scaled.get(), 0,
                0);
  }

  /// With a white seam, so that it can be read on ink and lines.
  void operator()(const Label& label) {
    constexpr int kMargin = 2;
    constexpr float kSlant = 0.2F;
    const int width = text_width(text_size_, label.text), base = 3 * text_size_, height = 4 * text_size_;
    F4COORD at = place(label.at);
    if (label.place != TextPlace::from_left)
      at.x -= static_cast<float>(label.place == TextPlace::centred ? width / 2 : width);
    // The extra `text_size_` columns take up the slant. At size 10 the top row lies 30 rows above
    // the base line and moves by about 6 columns, which fits into the 10.
    PixPointer ink(pixCreate(width + text_size_ + 2 * kMargin, height, 1));
    if (!ink) throw std::bad_alloc();
    pixSetTextline(ink.get(), font_of(text_size_), label.text.c_str(), 1, kMargin, base, nullptr, nullptr);
    if (font_.bold) pixDilateBrick(ink.get(), ink.get(), 2, 1);
    if (font_.italic) pixHShearIP(ink.get(), base, kSlant, L_BRING_IN_WHITE);
    // Drawn after the widening and the slanting, so that the line stays level and keeps its
    // length.
    if (font_.underlined) pixRasterop(ink.get(), kMargin, base + 2, width, 1, PIX_SET, nullptr, 0, 0);
    // One pixel wider than the ink on every side, which the margin has room for. It has to be
    // painted before the ink, or it would cover the letters.
    const PixPointer seam(pixDilateBrick(nullptr, ink.get(), 3, 3));
    const int left = static_cast<int>(at.x) - kMargin, top = static_cast<int>(at.y) - base;
    pixPaintThroughMask(pix_.get(), seam.get(), left, top, word_of({255, 255, 255}));
    pixPaintThroughMask(pix_.get(), ink.get(), left, top, word_of(text_colour_));
  }

 private:
  /// Kept near the picture, so that stray coordinates can't make endless lines.
  F4COORD place(F4COORD point) const {
    // That is 8000 pixels to each side. The two coordinates are limited separately, so a line to a
    // point beyond that can change its direction.
    constexpr float kFarthest = 4 * kPictureSide;
    return {std::clamp((point.x - world_.left) * scale_, -kFarthest, kFarthest),
            std::clamp((point.y - world_.top) * scale_, -kFarthest, kFarthest)};
  }

  static l_uint32 word_of(MW_COLOR colour) {
    l_uint32 word = 0;
    composeRGBPixel(colour.red, colour.green, colour.blue, &word);
    return word;
  }

  static void fade(Pix& image, float ink_share) {
    std::array<uint8_t, 256> faded;
    for (int value = 0; value < 256; ++value) {
      // White stays 255 at any share, while black becomes 191 at a share of 0.25.
      faded[value] = static_cast<uint8_t>(std::lround(255 - static_cast<float>(255 - value) * ink_share));
    }
    l_uint32* const pixels = pixGetData(&image);
    for (int i = 0; i < pixGetHeight(&image) * pixGetWpl(&image); ++i) {
      l_int32 red, green, blue;
      extractRGBValues(pixels[i], &red, &green, &blue);
      composeRGBPixel(faded[red], faded[green], faded[blue], &pixels[i]);
    }
  }

  /// Each pixel becomes a square; the library's own sampling shifts them by a half.
  void enlarge(Pix& source, int left, int top, float scale) {
    const int right = static_cast<int>(std::min<float>(left + pixGetWidth(&source) * scale, pixGetWidth(pix_.get())));
    const int bottom = static_cast<int>(std::min<float>(top + pixGetHeight(&source) * scale, pixGetHeight(pix_.get())));
    for (int y = std::max(top, 0); y < bottom; ++y) {
      // At a scale of 2 and with top at 10, rows 10 and 11 show source row 0, and row 12 shows row
      // 1. The limit guards against a quotient that rounding lifts past the last row.
      const int from_y = std::min(static_cast<int>((y - top) / scale), pixGetHeight(&source) - 1);
      const l_uint32* from = pixGetData(&source) + from_y * pixGetWpl(&source);
      l_uint32* to = pixGetData(pix_.get()) + y * pixGetWpl(pix_.get());
      for (int x = std::max(left, 0); x < right; ++x) {
        to[x] = from[std::min(static_cast<int>((x - left) / scale), pixGetWidth(&source) - 1)];
      }
    }
  }

  void line(F4COORD a, F4COORD b, MW_COLOR colour) {
    if (colour.is_none) return;
    // floor() takes negative places down as well; a plain cast would pull -0.5 to 0 and so onto
    // the picture.
    pixRenderLineArb(pix_.get(), static_cast<int>(std::floor(a.x)), static_cast<int>(std::floor(a.y)),
                     static_cast<int>(std::floor(b.x)), static_cast<int>(std::floor(b.y)), 1, colour.red, colour.green,
                     colour.blue);
  }

  /// Fills what lies inside an odd number of borders.
  void fill(const std::vector<F4COORD>& corners) {
    if (brush_.is_none) return;
    const l_uint32 colour = word_of(brush_);
    const int width = pixGetWidth(pix_.get());
    std::vector<float> crossings;
    for (int y = 0; y < pixGetHeight(pix_.get()); ++y) {
      const float middle = static_cast<float>(y) + 0.5f;
      crossings.clear();
      for (std::size_t i = 0; i < corners.size(); ++i) {
        const F4COORD a = corners[i], b = corners[(i + 1) % corners.size()];
        // A corner exactly at this height counts as above it, so two sides that meet there aren't
        // counted wrongly and the crossings stay even in number. Level sides never pass the test,
        // which also keeps the division from a zero divisor.
        if ((a.y <= middle) != (b.y <= middle)) crossings.push_back(a.x + (middle - a.y) * (b.x - a.x) / (b.y - a.y));
      }
      std::ranges::sort(crossings);
      for (std::size_t i = 0; i + 1 < crossings.size(); i += 2) {
        const int end = std::min(width, static_cast<int>(std::lround(crossings[i + 1])));
        // Takes the pixels whose middle lies between the two crossings: 2.4 and 5.6 give columns 2
        // to 5.
        for (int x = std::max(0, static_cast<int>(std::lround(crossings[i]))); x < end; ++x) {
          pixSetPixel(pix_.get(), x, y, colour);
        }
      }
    }
  }

  World world_;
  float scale_;
  PixPointer pix_;
  // These hold until an item changes them: without a brush item, closed shapes are only outlined.
  MW_COLOR pen_ = pen::black;
  MW_COLOR brush_ = pen::none;
  MW_COLOR text_colour_ = pen::black;
  int text_size_ = 10;
  Font font_;
};

std::unique_ptr<MANWIN> MANWIN::create(std::string_view caption, World world, const char* extension) {
  if (!debug_file("")) return nullptr;
  // The constructor is private, so std::make_unique can't reach it. The running number in
  // file_name() advances only once a debug folder is known to be set.
  return std::unique_ptr<MANWIN>(new MANWIN(*debug_file(file_name(caption, extension)), world));
}

std::unique_ptr<MANWIN> MANWIN::create_window(std::string_view caption, World world) {
  return create(caption, world, ".png");
}

std::unique_ptr<MANWIN> MANWIN::create_over(const PIXELS& image, std::string_view caption) {
  const float width = static_cast<float>(image.x_size() + 1), height = static_cast<float>(image.y_size() + 1);
  auto window = create_window(caption, {0, 0, width, height});
  if (window) window->image(0, 0, image);
  return window;
}

std::unique_ptr<MANWIN> MANWIN::create_text_window(std::string_view caption) { return create(caption, {}, ".txt"); }

int MANWIN::add(Item item) {
  // The number is the place in the list. Since setting a colour or size also appends to it, such
  // calls shift the numbers of the shapes that follow.
  items_.push_back(std::move(item));
  return static_cast<int>(items_.size()) - 1;
}

void MANWIN::draw(float x, float y) {
  const F4COORD end(x, y);
  add(Path{{position_, end}, false});
  position_ = end;
}

int MANWIN::rectangle(float left, float top, float right, float bottom) {
  return polygon({{left, top}, {right, top}, {right, bottom}, {left, bottom}});
}

int MANWIN::ellipse(float left, float top, float right, float bottom) {
  // Enough for the largest picture: with a radius of 1000 pixels the sides stray from the true
  // curve by little more than one pixel.
  constexpr int kCorners = 64;
  std::vector<F4COORD> corners;
  for (int i = 0; i < kCorners; ++i) {
    const float angle = 2 * std::numbers::pi_v<float> * i / kCorners;
    corners.emplace_back((left + right) / 2 + (right - left) / 2 * std::cos(angle),
                         (top + bottom) / 2 + (bottom - top) / 2 * std::sin(angle));
  }
  return polygon(std::move(corners));
}

int MANWIN::polygon(std::vector<F4COORD> corners) { return add(Path{std::move(corners), true}); }

void MANWIN::mark(float x, float y, MW_COLOR colour, int size) { add(Mark{{x, y}, colour, size}); }

void MANWIN::image(float x, float y, const PIXELS& pixels, float scale) {
  // The share is stored with the item, so a later fade() leaves images already recorded as they
  // are. An empty image still takes up a number, though nothing is painted for it.
  add(Picture{{x, y}, pixels.is_empty() ? CImage() : copy_of(pixels), scale, ink_share_});
}

void MANWIN::text(float x, float y, std::string_view text, TextPlace place) {
  add(Label{{x, y}, std::string(text), place});
}

int MANWIN::text_width(int size, const std::string& text) {
  int width = 0;
  // Measures at the size that is really drawn, so 11 gives the width at 10. The width stays 0 if
  // the library can't tell it.
  bmfGetStringWidth(font_of(known_text_size(size)), text.c_str(), &width);
  return width;
}

float MANWIN::scale() const { return scale_of(world_); }

void MANWIN::clear_from(int first_item) {
  // `first_item` must not be negative. Colour changes from there on are dropped too, so later
  // items get the settings in force before it; the position of move() and draw() stays.
  if (first_item < static_cast<int>(items_.size())) items_.erase(items_.begin() + first_item, items_.end());
}

bool MANWIN::update() const {
  // The flush forces the text out before the stream is asked for its state, so that a failed write
  // is noticed here.
  if (path_.ends_with(".txt")) return static_cast<bool>(std::ofstream(path_) << written_ << std::flush);
  Painter painter(world_);
  // The same painter visits every item, which is how a pen or font carries over to the next ones.
  // Each update() starts again from the default settings.
  for (const Item& item : items_) std::visit(painter, item);
  return save_image(painter.picture(), path_).empty();
}

}  // namespace tevk

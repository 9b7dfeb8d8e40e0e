#pragma once
// Windows in which a developer sees what a step did. They are recorded, and written as pictures into the debug folder.
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "host/base/geometry.h"
#include "host/image/image.h"

namespace tevk {

/// The numbered colours. All of them can be seen on white paper and on faded ink.
namespace pen {
constexpr int black = 1, tan = 2, red = 3, green = 4, blue = 5, gold = 6, cyan = 7, magenta = 8, grey = 9, orange = 10;
constexpr int brown = 11, lime = 12, sky = 13, pink = 14, violet = 15, teal = 16, wine = 17, navy = 18, olive = 19;
constexpr int salmon = 20;
constexpr int none = 21;
}  // namespace pen

/// One of these, or a colour by its shares.
struct MW_COLOR {
  uint8_t red = 0;
  uint8_t green = 0;
  uint8_t blue = 0;
  bool is_none = false;

  MW_COLOR(int number);
  constexpr MW_COLOR(uint8_t r, uint8_t g, uint8_t b) : red(r), green(g), blue(b) {}
};

enum class TextPlace : uint8_t { from_left, centred, to_right };

/// Draws in the coordinates of its world, mostly pixels of the page, with y downwards. What is drawn is an item, and so
/// is each change of colour or text size; items are numbered from 0.
class MANWIN {
 public:
  struct World {
    float left, top, right, bottom;
  };

  /// Null while no debug folder is set: then there is nothing to draw on.
  static std::unique_ptr<MANWIN> create_window(std::string_view caption, World world);
  /// The same over an image, which is its first item, with a pixel more for lines along the far sides.
  static std::unique_ptr<MANWIN> create_over(const PIXELS& image, std::string_view caption);
  /// The same for a window that only takes text, one line below the other.
  static std::unique_ptr<MANWIN> create_text_window(std::string_view caption);

  void pen_color(MW_COLOR colour) { items_.emplace_back(Pen{colour}); }
  void brush_color(MW_COLOR colour) { items_.emplace_back(Brush{colour}); }
  void text_color(MW_COLOR colour) { items_.emplace_back(TextColour{colour}); }
  /// 4 to 20; capitals are a little more than twice as many pixels of the picture high.
  void text_size(int size) { items_.emplace_back(TextSize{size}); }
  struct Font {
    bool bold = false;
    bool italic = false;
    bool underlined = false;
  };
  void text_font(Font font) { items_.emplace_back(font); }

  void move(float x, float y) { position_ = {x, y}; }
  /// A line from where the last one ended or move() went.
  void draw(float x, float y);
  /// Filled with the brush, then outlined with the pen; returns the item's number.
  int rectangle(float left, float top, float right, float bottom);
  int rectangle(const tagRECT& rect) {
    return rectangle(static_cast<float>(rect.left), static_cast<float>(rect.top), static_cast<float>(rect.right),
                     static_cast<float>(rect.bottom));
  }
  int ellipse(float left, float top, float right, float bottom);
  int polygon(std::vector<F4COORD> corners);
  /// A cross; its size is in pixels of the picture.
  void mark(float x, float y, MW_COLOR colour, int size);
  /// Lays images that follow so faintly that only this share of their ink is left.
  void fade(float ink_share) { ink_share_ = ink_share; }
  /// A copy of the pixels as they are now, `scale` times as large.
  void image(float x, float y, const PIXELS& pixels, float scale = 1);
  /// The lower end of the text lies at y, and its left end, middle or right end at x. Only ASCII is shown.
  void text(float x, float y, std::string_view text, TextPlace place = TextPlace::from_left);
  /// In pixels of the picture.
  static int text_width(int size, const std::string& text);
  /// How many pixels of the picture a unit of the world has.
  float scale() const;
  /// Adds to a text window.
  void wtext(std::string_view text) { written_ += text; }

  void clear() {
    items_.clear();
    written_.clear();
  }
  /// Drops the items from this number on.
  void clear_from(int first_item);
  /// Shows only a part of the world.
  void zoom_rectangle(World world) { world_ = world; }
  const World& world() const { return world_; }
  /// Writes the picture or text as it stands; false when that fails.
  bool update() const;

 private:
  struct Pen {
    MW_COLOR colour;
  };
  struct Brush {
    MW_COLOR colour;
  };
  struct TextColour {
    MW_COLOR colour;
  };
  struct TextSize {
    int size;
  };
  struct Path {
    std::vector<F4COORD> points;
    bool is_closed;
  };
  struct Mark {
    F4COORD at;
    MW_COLOR colour;
    int size;
  };
  struct Picture {
    F4COORD at;
    CImage image;
    float scale;
    float ink_share;
  };
  struct Label {
    F4COORD at;
    std::string text;
    TextPlace place;
  };
  using Item = std::variant<Pen, Brush, TextColour, TextSize, Font, Path, Mark, Picture, Label>;

  class Painter;

  MANWIN(std::string path, World world) : path_(std::move(path)), world_(world) {}
  static std::unique_ptr<MANWIN> create(std::string_view caption, World world, const char* extension);
  int add(Item item);

  std::string path_;
  World world_;
  std::vector<Item> items_;
  F4COORD position_;
  float ink_share_ = 1;
  std::string written_;
};

}  // namespace tevk

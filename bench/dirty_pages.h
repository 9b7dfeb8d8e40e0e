#pragma once
// Pages of print as people scan them: specked, stained, between black borders, over a tint.
#include <cmath>
#include <random>
#include <string>

#include "host/image/image.h"
#include "tools/typeset/text_column.h"

class Dice {
 public:
  int below(int limit) { return static_cast<int>(random_() / 7 % limit); }
  bool falls_for(double share) { return random_() < share * random_.max(); }

 private:
  std::minstd_rand random_{1};
};

/// A4 at 300 dpi, full of words that no two rows share.
inline tevk::CImage printed_sheet(int columns, int type_size) {
  constexpr int kWidth = 2480, kHeight = 3508, kMargin = 150, kWords = 60;
  tevk::CImage page(kWidth, kHeight, 1);
  const tevk::Face face(tevk::kFontFolder + "liberation/LiberationSerif-Regular.ttf", type_size);
  const int leading = type_size * 6 / 5, pitch = (kWidth - 2 * kMargin) / columns;
  Dice dice;
  for (int i = 0; i < columns; ++i) {
    tevk::Column column(page, kMargin + i * pitch, kMargin, pitch - type_size);
    while (column.y() < kHeight - kMargin - 12 * leading) {
      std::u32string text;
      for (int word = 0; word < kWords; ++word) {
        for (int letters = 2 + dice.below(8); letters > 0; --letters) text += U'a' + dice.below(26);
        text += U' ';
      }
      column.paragraph(face, leading, text);
    }
  }
  return page;
}

inline tevk::CImage with_specks(tevk::CImage page, int count, int largest) {
  for (Dice dice; count > 0; --count) {
    const int x = dice.below(page.x_size()), y = dice.below(page.y_size());
    page.SetRect(tevk::tagRECT{x, y, x + 1 + dice.below(largest), y + 1 + dice.below(largest)});
  }
  return page;
}

/// The edges of a photocopy, frayed towards the paper.
inline tevk::CImage with_borders(tevk::CImage page) {
  constexpr int kLeast = 80, kFrayed = 40;
  const int right = page.x_size(), bottom = page.y_size();
  Dice dice;
  const auto depth = [&dice] { return kLeast + dice.below(kFrayed); };
  for (int y = 0; y < bottom; ++y) {
    page.SetRect(tevk::tagRECT{0, y, depth(), y + 1});
    page.SetRect(tevk::tagRECT{right - depth(), y, right, y + 1});
  }
  for (int x = 0; x < right; ++x) {
    page.SetRect(tevk::tagRECT{x, 0, x + 1, depth()});
    page.SetRect(tevk::tagRECT{x, bottom - depth(), x + 1, bottom});
  }
  return page;
}

/// A pale disc with a dark rim, which the scanner broke into grains.
inline tevk::CImage with_coffee_stain(tevk::CImage page) {
  constexpr int kRadius = 1000;
  Dice dice;
  for (int dy = -kRadius; dy < kRadius; ++dy) {
    for (int dx = -kRadius; dx < kRadius; ++dx) {
      const double distance = std::hypot(dx, dy) / kRadius;
      const int x = page.x_size() / 2 + dx, y = page.y_size() / 2 + dy;
      if (distance < 1 && dice.falls_for(distance > 0.85 ? 0.45 : 0.08)) {
        page.SetRect(tevk::tagRECT{x, y, x + 1, y + 1});
      }
    }
  }
  return page;
}

/// Dots over the whole page, in rows that are set off against each other.
inline tevk::CImage with_tint(tevk::CImage page) {
  constexpr int kPitch = 12, kDot = 3;
  for (int y = 0; y < page.y_size(); y += kPitch) {
    for (int x = y / kPitch % 2 * kPitch / 2; x < page.x_size(); x += kPitch) {
      page.SetRect(tevk::tagRECT{x, y, x + kDot, y + kDot});
    }
  }
  return page;
}

/// Letters on their own all over the page.
inline tevk::CImage scattered_letters(int count) {
  constexpr int kTypeSize = 30;
  tevk::CImage page(2480, 3508, 1);
  const tevk::Face face(tevk::kFontFolder + "liberation/LiberationSerif-Regular.ttf", kTypeSize);
  for (Dice dice; count > 0; --count) {
    const char32_t letter = U'a' + dice.below(26);
    face.draw(page, dice.below(page.x_size() - kTypeSize), kTypeSize + dice.below(page.y_size() - 2 * kTypeSize),
              {&letter, 1});
  }
  return page;
}

/*
 * Sets a newspaper page on a canvas of 1940 by 1620 pixels: a headline across the full width, text
 * on the left, and a picture, its caption, more text and a timetable on the right. Each Column
 * keeps the height its next item starts at. The picture and the table are drawn straight onto the
 * page at the column's place, so the column has to be moved past the picture by hand. The table
 * comes last and needs no skip.
 */
#include <cmath>

#include "tools/draw_samples/samples.h"
#include "tools/typeset/text_column.h"

namespace tevk {
namespace {

constexpr int kMargin = 140;
constexpr int kColumnWidth = 790;
constexpr int kGutter = 80;
constexpr int kLeading = 50;

/// Ink of a picture at a point of the unit square, 0 to 1: a hill with a moon over it.
double darkness(double x, double y) {
  // The ridge stays between 0.45 and 0.79, as the two waves add at most 0.17 either way. As y
  // grows downwards, a larger y lies inside the hill.
  const double ridge = 0.62 + 0.12 * std::sin(5 * x) + 0.05 * std::sin(17 * x);
  if (y > ridge) return 0.55 + 0.4 * (y - ridge);
  // The factor 0.75 is close to the picture's height over its width, 560 / 790, so the moon comes
  // out nearly round: about 79 pixels across its radius and 75 down.
  if (std::hypot(x - 0.72, (y - 0.27) * 0.75) < 0.1) return 0.05;
  return 0.2 + 0.25 * y;
}

/// Prints the picture as a halftone: a grid of dots that grow with the ink.
void draw_picture(CImage& page, const tagRECT& frame) {
  constexpr int kCell = 6;
  for (int y = frame.top; y < frame.bottom; ++y) {
    for (int x = frame.left; x < frame.right; ++x) {
      const double u = double(x - frame.left) / frame.width();
      const double v = double(y - frame.top) / frame.height();
      // Taking x + y and x - y as coordinates turns the grid of dots by 45 degrees. Both distances
      // from the dot's centre run from -2.5 to 2.5.
      const double dx = (x + y) % kCell - kCell / 2.0 + 0.5;
      // The added 1 << 14 keeps the dividend from going negative where y is greater than x, since
      // % would then give a negative remainder and break the pattern. It is even, so both
      // remainders have the same parity.
      const double dy = (x - y + (1 << 14)) % kCell - kCell / 2.0 + 0.5;
      // The limit is 18 times the darkness. The moon's 0.05 gives 0.9, which only the two
      // innermost pixels of a dot pass, at 0.5; above about 0.69 even the corners at 12.5 are
      // inked. Bits are written without clipping, so the frame must lie on the page.
      if (dx * dx + dy * dy < darkness(u, v) * kCell * kCell / 2) page.row(y)[x / 8] |= 0x80 >> x % 8;
    }
  }
}

void draw_table(CImage& page, int left, int top, const Face& face) {
  constexpr int kRowHeight = 64;
  constexpr int kRule = 3;
  constexpr int kEdges[] = {0, 330, 560, 790};
  const std::u32string_view cells[][3] = {{U"Ferry", U"Leaves", U"Arrives"},
                                          {U"Morning", U"07:15", U"08:40"},
                                          {U"Noon", U"12:30", U"13:55"},
                                          {U"Evening", U"18:05", U"19:30"}};
  const int rows = std::size(cells);
  // Four rows need five rules, hence <=. Rules start at their edge and reach kRule beyond the last
  // one, which closes the lower right corner.
  for (int row = 0; row <= rows; ++row) {
    const int y = top + row * kRowHeight;
    page.SetRect(tagRECT{left, y, left + kEdges[3] + kRule, y + kRule});
  }
  for (int edge : kEdges) {
    page.SetRect(tagRECT{left + edge, top, left + edge + kRule, top + rows * kRowHeight + kRule});
  }
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < 3; ++column) {
      face.draw(page, left + kEdges[column] + 24, top + row * kRowHeight + 46, cells[row][column]);
    }
  }
}

}  // namespace

CImage draw_newsletter() {
  CImage page(2 * kMargin + 2 * kColumnWidth + kGutter, 1620, 1);
  const Face headline(kFontFolder + "liberation/LiberationSans-Bold.ttf", 110);
  const Face text(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 40);
  const Face small(kFontFolder + "liberation/LiberationSans-Regular.ttf", 36);

  Column top(page, kMargin, 110, 2 * kColumnWidth + kGutter);
  top.paragraph(headline, 150, U"Island ferry sails again", Justification::kCentred);

  Column left(page, kMargin, 330, kColumnWidth);
  left.paragraph(text, kLeading,
                 U"After eleven weeks in the dock the ferry is back. Two new engines, a wider ramp and a coat of green "
                 U"paint are what passengers will notice first. The crew notices something else: it is quiet on the "
                 U"bridge.");
  left.skip(kLeading / 2);
  left.paragraph(text, kLeading,
                 U"The old engines had run for thirty-one years. Spare parts were made by hand in the end, says the "
                 U"chief engineer, and each winter took a little longer than the one before. The new ones burn a third "
                 U"less and start at the first turn of the key.");
  left.skip(kLeading / 2);
  left.paragraph(text, kLeading,
                 U"Fares stay as they are until the autumn. Bicycles travel free on weekdays. Whoever wants to bring a "
                 U"car on a Saturday should book, because only eighteen fit on the deck and the market draws many "
                 U"visitors from the mainland.");
  left.skip(kLeading / 2);
  left.paragraph(text, kLeading,
                 U"The first crossing was made on Monday, in fog, with forty passengers, a dog and the post. It was "
                 U"four minutes early.");

  Column right(page, kMargin + kColumnWidth + kGutter, 330, kColumnWidth);
  draw_picture(page, {right.left(), right.y(), right.left() + kColumnWidth, right.y() + 560});
  // Passes the 560 pixels of the picture and leaves 20 before the caption; draw_picture doesn't
  // move the column.
  right.skip(580);
  right.paragraph(small, 46, U"The bay on the evening before the first crossing.", Justification::kLeft);
  right.skip(kLeading);
  right.paragraph(
      text, kLeading,
      U"Three boats a day go in each direction. The noon boat waits for the bus from the station when the bus "
      U"is late, but no longer than ten minutes.");
  right.skip(kLeading);
  draw_table(page, right.left(), right.y(), small);
  return page;
}

}  // namespace tevk

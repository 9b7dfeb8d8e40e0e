/*
 * Checks what LocateVornaZones makes of straight lines and bars: a drawing has to give one graphic
 * zone, a table none, and numbers inside bars have to stay text. The samples are lists of
 * rectangles that are blackened in a one-bit image, with labels and a caption drawn on it. The
 * image then goes into a CPage, and the zones found are read from there.
 */
#include <gtest/gtest.h>

#include <string_view>
#include <utility>
#include <vector>

#include "engine/face/exports.h"
#include "host/base/settings.h"
#include "host/page/page.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

using Bars = std::vector<tagRECT>;

/// The sides of a rectangle as lines.
void frame(Bars& ink, const tagRECT& at, int width) {
  // All four sides lie inside the rectangle and share their corners; blackening a corner twice
  // changes nothing.
  ink.push_back({at.left, at.top, at.right, at.top + width});
  ink.push_back({at.left, at.bottom - width, at.right, at.bottom});
  ink.push_back({at.left, at.top, at.left + width, at.bottom});
  ink.push_back({at.right - width, at.top, at.right, at.bottom});
}

Bars circuit() {
  Bars ink;
  frame(ink, {200, 200, 1200, 700}, 5);
  // Three small frames, at x 300, 600 and 900, sit across the upper line at y 200, reaching 35
  // above and below it, like parts on a wire.
  for (int x = 300; x < 1100; x += 300) frame(ink, {x, 165, x + 150, 235}, 5);
  return ink;
}
/// Rooms with doors.
Bars plan() {
  // The walls stop and go on again, from y 320 to 450 and from x 350 to 480, which leaves two gaps
  // of 130 for doors.
  Bars ink = {{700, 200, 712, 320}, {700, 450, 712, 700}, {200, 500, 350, 512}, {480, 500, 700, 512}};
  frame(ink, {200, 200, 1200, 700}, 12);
  return ink;
}
Bars upright_bars() { return {{200, 500, 270, 700}, {340, 300, 410, 700}, {480, 400, 550, 700}, {620, 200, 690, 700}}; }
Bars level_bars() { return {{200, 200, 500, 260}, {200, 300, 900, 360}, {200, 400, 700, 460}}; }
Bars chart_with_axes() {
  Bars ink = upright_bars();
  // The level axis starts at y 700, just where the bars end, so bars and axis are one piece of
  // ink, while the upright axis stands apart on the left.
  ink.insert(ink.end(), {{150, 150, 155, 705}, {150, 700, 1000, 705}});
  return ink;
}
Bars table() {
  Bars ink;
  // Six level and five upright rules make five rows of four cells. The upright ones go down to 704
  // to close the corners with the last rule, which is 4 thick.
  for (int y = 200; y <= 700; y += 100) ink.push_back({200, y, 1200, y + 4});
  for (int x = 200; x <= 1200; x += 250) ink.push_back({x, 200, x + 4, 704});
  return ink;
}

TEST(DrawingZones, AreWhatIsDrawnOfStraightLinesButNotTables) {
  const std::vector<std::u32string_view> no_labels, rooms = {U"Kitchen", U"Hall"}, head = {U"Name", U"Street"};
  const struct {
    const char* name;
    Bars ink;
    std::vector<std::u32string_view> labels;
    bool is_drawing;
    bool is_inverse = false;
  } cases[] = {
      {"circuit", circuit(), no_labels, true},       {"plan", plan(), no_labels, true},
      {"plan with labels", plan(), rooms, true},     {"upright bars", upright_bars(), no_labels, true},
      {"level bars", level_bars(), no_labels, true}, {"bars on axes", chart_with_axes(), no_labels, true},
      {"empty table", table(), no_labels, false},    {"table with a head", table(), head, false},
      {"white on black", {}, head, false, true},
  };
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 42);
  for (const auto& c : cases) {
    CImage image(1500, 1100, 1);
    for (const tagRECT& bar : c.ink) image.SetRect(bar);
    int x = 230;
    // Draws at x and moves on by 250, the width of a table column, so the labels at 230 and 480
    // fall into the first two cells of the upper row.
    for (const std::u32string_view label : c.labels) face.draw(image, std::exchange(x, x + 250), 270, label);
    if (c.is_inverse) image.InvertRect(tagRECT{200, 200, 1200, 700});
    face.draw(image, 200, 900, U"Figure 3. What the parts of it are and do.");
    CPage page;
    page.load(std::move(image));
    ASSERT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr), 0) << c.name;
    int drawings = 0;
    for (int i = 0; i < page.OCRZoneCount(); ++i) drawings += page.OCRZone(i).type == WT_GRAPHIC;
    // The flag counts as 1 or 0, so a drawing that falls apart into two graphic zones fails just
    // like one that isn't found.
    EXPECT_EQ(drawings, c.is_drawing) << c.name;
  }
}

TEST(DrawingZones, LeaveTheWhiteValuesOnBarsAsText) {
  const Face face(kFontFolder + "liberation/LiberationSans-Regular.ttf", 28);
  CImage image(1500, 1100, 1);
  for (const tagRECT& bar : chart_with_axes()) image.SetRect(bar);
  for (const tagRECT& bar : upright_bars()) {
    // The bar is turned white, the number is drawn in black, and turning the bar again leaves
    // white digits on black.
    image.InvertRect(bar);
    face.draw(image, bar.left + 8, bar.top + 50, U"56.1");
    image.InvertRect(bar);
  }
  CPage page;
  page.load(std::move(image));
  ASSERT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr), 0);
  for (const tagRECT& bar : upright_bars()) {
    // A square of 10 by 10 amid the digits: for the bar at 200, 500 the number is drawn at 208,
    // 550 and the square covers 230 to 240 and 535 to 545. A flow zone that holds it is proof
    // enough, wherever the zone ends.
    const tagRECT inside{bar.left + 30, bar.top + 35, bar.left + 40, bar.top + 45};
    bool is_text = false;
    for (int i = 0; i < page.OCRZoneCount(); ++i) {
      is_text |= page.OCRZone(i).type == WT_FLOW && page.OCRZone(i).RectInZone(inside);
    }
    EXPECT_TRUE(is_text) << bar.left;
  }
}

}  // namespace
}  // namespace tevk

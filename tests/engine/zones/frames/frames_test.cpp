/*
 * Puts boxes, zones and lines on a drawn page and checks which frames are found, with their
 * colours, widths and the lines they claim. The fixture holds the page, the regions and the list
 * that links them; a test fills these and then calls frames(), which runs add_frames and reads the
 * rectangles back from the page. Results stay in the page, so the tables of cases delete the
 * frames before each search. The last test works without the fixture and checks on bare candidates
 * how near duplicates are dropped.
 */
#include "engine/zones/frames/frames.h"

#include <gtest/gtest.h>

#include <deque>

#include "engine/model/outlines/node_colour.h"
#include "engine/model/regions/region.h"
#include "engine/zones/frames/frame_candidates.h"
#include "host/base/settings.h"
#include "tests/engine/zones/drawn_page.h"

namespace tevk {
namespace {

class Frames : public testing::Test {
 protected:
  // The region starts as a box without colour, so a test that needs a filled area changes type and
  // colour through the returned reference. That reference stays valid while more boxes are added.
  POLY_REGN& add_box(const tagRECT& rect, int border = 4) {
    POLY_REGN& region = regions.emplace_back();
    region.region_type = BOX_REGN;
    region.set_box(to_box(rect));
    region.set_color(kNoColour);
    region.frame_width = static_cast<uint32_t>(border);
    list.append_at_end(&region);
    return region;
  }
  // Reads whatever frames the page holds after the search, in the page's order, and the
  // expectations compare that order too.
  std::vector<tagRECT> frames(const Palette* palette = nullptr) {
    add_frames(page, list, palette);
    std::vector<tagRECT> rects;
    for (int i = 0; i < page.FrameCount(); ++i) rects.push_back(page.Frame(i).rect);
    return rects;
  }

  DrawnPage page;
  // A deque, because the list keeps pointers to the regions: emplace_back on a vector could move
  // them and leave the list dangling.
  std::deque<POLY_REGN> regions;
  // Declared after the regions, so it is destroyed before the objects it links.
  ISLIST<POLY_REGN> list;
};

// Text may enlarge a frame a little: zone {95, 110, 505, 490} and the box give their union {95,
// 100, 505, 500}, while text 50 beyond the left and top leaves no frame. Text across the border
// does no harm if other text lies inside, but a table across it does. Tables and pictures that
// nearly fill the box also prevent the frame.
TEST_F(Frames, FitTheZonesAroundTheirBorders) {
  constexpr tagRECT kBox{100, 100, 500, 500};
  struct {
    const char* what;
    ZONETYPE type;
    std::vector<tagRECT> zones;
    std::vector<tagRECT> frames;
  } cases[] = {
      {"text inside", WT_FLOW, {{120, 120, 480, 200}}, {kBox}},
      {"text inside, and text across the border", WT_FLOW, {{120, 120, 480, 200}, {120, 450, 480, 600}}, {kBox}},
      {"text a little larger than the box", WT_FLOW, {{95, 110, 505, 490}}, {{95, 100, 505, 500}}},
      {"text much larger than the box", WT_FLOW, {{50, 50, 600, 600}}, {}},
      {"a table that has these borders itself", WT_TABLE, {{105, 105, 495, 495}}, {}},
      {"a small table", WT_TABLE, {{200, 200, 300, 300}}, {kBox}},
      {"a table across the border", WT_TABLE, {{300, 300, 700, 400}}, {}},
      {"a picture that fills it", WT_GRAPHIC, {{110, 110, 490, 490}}, {}},
      {"a small picture", WT_GRAPHIC, {{200, 200, 300, 300}}, {kBox}},
  };
  // One region serves all the cases; between them just the zones and frames are cleared, so a
  // search has to leave the list usable for the next one.
  add_box(kBox);
  for (const auto& c : cases) {
    page.FreeOCRZoneBuffer();
    page.DeleteFrames();
    // The braces make a zone of its own from each rectangle, not one zone of several parts.
    for (const tagRECT& zone : c.zones) page.add_zone(c.type, {zone});
    EXPECT_EQ(frames(), c.frames) << c.what;
  }
}

// The first box holds two of the texts and the second holds three, counting the shared one, so the
// second wins. By area of text it would win as well.
TEST_F(Frames, OfTwoThatShareTextTheOneWithMoreStays) {
  page.add_zone({120, 120, 280, 200});
  page.add_zone({310, 310, 390, 390});  // in both
  page.add_zone({420, 420, 580, 480});
  page.add_zone({420, 490, 580, 580});
  add_box({100, 100, 400, 400});
  add_box({300, 300, 600, 600});
  EXPECT_EQ(frames(), (std::vector<tagRECT>{{300, 300, 600, 600}}));
}

TEST_F(Frames, SidesTakeTheColoursOfTheirLines) {
  // There are no zones on the page: a box with a border needs no text to become a frame.
  add_box({100, 100, 500, 500});
  // Two pixels inside the edge of the box still counts as its left side.
  RLINE left = line_between(102, 100, 102, 500);
  left.colour = make_colour(9, 0, 0);
  page.AppendLine(left);
  // Runs through the middle of the box, so it must neither colour a side nor be marked as one.
  page.AppendLine(line_between(100, 300, 500, 300));
  EXPECT_EQ(frames().size(), 1u);
  EXPECT_EQ(page.Frame(0).side_colours[kLeft], make_colour(9, 0, 0));
  EXPECT_FALSE(is_defined(page.Frame(0).side_colours[kTop]));
  // No line lies along the bottom; the width comes from the frame_width of the region.
  EXPECT_EQ(page.Frame(0).side_widths[kBottom], 4);
  EXPECT_TRUE(page.Line(0).flags.has(PageLineFlag::FrameSide));
  EXPECT_FALSE(page.Line(1).flags.has(PageLineFlag::FrameSide));
}

// No regions are added, so the frames come from the lines alone. Sides may have gaps: the right
// one of the second case covers 250 of 400. Of a double border the outer rectangle is reported
// once. Uprights between rules that run far past them, from 50 to 900, make no frame.
TEST_F(Frames, AreWhatLinesDrawRoundTextToo) {
  struct {
    const char* what;
    std::vector<RLINE> lines;
    std::vector<tagRECT> frames;
  } cases[] = {
      {"four sides",
       {line_between(100, 100, 500, 100), line_between(100, 500, 500, 500), line_between(100, 100, 100, 500),
        line_between(500, 100, 500, 500)},
       {{100, 100, 500, 500}}},
      {"sides with gaps",
       {line_between(100, 100, 280, 100), line_between(320, 100, 500, 100), line_between(100, 500, 500, 500),
        line_between(100, 100, 100, 400), line_between(500, 250, 500, 500)},
       {{100, 100, 500, 500}}},
      {"two boxes, one of them with a double border",
       {line_between(100, 100, 300, 100), line_between(100, 500, 300, 500), line_between(100, 100, 100, 500),
        line_between(300, 100, 300, 500), line_between(350, 100, 500, 100), line_between(350, 500, 500, 500),
        line_between(350, 100, 350, 500), line_between(500, 100, 500, 500), line_between(110, 110, 290, 110),
        line_between(110, 490, 290, 490), line_between(110, 110, 110, 490), line_between(290, 110, 290, 490)},
       {{350, 100, 500, 500}, {100, 100, 300, 500}}},
      {"columns between rules",
       {line_between(50, 100, 900, 100), line_between(50, 500, 900, 500), line_between(100, 110, 100, 490),
        line_between(500, 110, 500, 490)},
       {}},
  };
  // Both texts lie inside 100 to 500, and in the case of two boxes each box gets one of them.
  page.add_zone({120, 120, 280, 200});
  page.add_zone({360, 120, 480, 200});
  for (const auto& c : cases) {
    page.DeleteFrames();
    page.SetLines(c.lines);
    EXPECT_EQ(frames(), c.frames) << c.what;
  }
}

TEST_F(Frames, MayLackALineWhereAnArrowMeetsThem) {
  page.add_zone({120, 120, 280, 200});
  const std::vector<RLINE> lines = {line_between(100, 100, 500, 100), line_between(100, 500, 500, 500),
                                    line_between(500, 100, 500, 500)};
  // The round without ink has to come first: frames are not deleted in between, and that round
  // leaves none behind.
  for (const bool is_drawn : {false, true}) {
    CImage ink = *page.GetImage(kOcrImage);
    // Fills the place of the missing left line over its whole height, in a copy of the image that
    // then replaces the page's own.
    if (is_drawn) ink.SetRect(tagRECT{99, 100, 102, 500});
    page.Attach(kOcrImage, std::make_unique<CImage>(ink));
    page.SetLines(lines);
    EXPECT_EQ(frames().size(), is_drawn ? 1u : 0u);
  }
}

TEST_F(Frames, DashedBordersStayLines) {
  add_box({100, 100, 500, 500});
  for (RLINE line : {line_between(100, 100, 500, 100), line_between(100, 500, 500, 500),
                     line_between(100, 100, 100, 500), line_between(500, 100, 500, 500)}) {
    line.style = PageLineStyle::Dashed;
    page.AppendLine(line);
  }
  EXPECT_TRUE(frames().empty());
  // Whatever text they share with a frame, they take nothing from it.
  for (const tagRECT& text : {tagRECT{120, 120, 280, 200}, {120, 220, 280, 280}, {310, 310, 390, 390}}) {
    page.add_zone(text);
  }
  // With this the second box holds two texts, the shared one at 310 among them, against three in
  // the dashed box. If the dashed box still competed, it would have more text and win.
  page.add_zone({520, 520, 580, 580});
  add_box({300, 300, 700, 700});
  EXPECT_EQ(frames(), (std::vector<tagRECT>{{300, 300, 700, 700}}));
}

TEST_F(Frames, ThickLinesAreNone) {
  // The box is 10 wide and the line in its middle is 9 wide, so the region is the line itself and
  // encloses nothing.
  add_box({100, 100, 110, 500});
  page.AppendLine(line_between(105, 100, 105, 500, 9));
  EXPECT_TRUE(frames().empty());
}

TEST_F(Frames, UserZonesTellWhereTheyAreWanted) {
  add_box({100, 100, 300, 300});
  add_box({600, 600, 800, 800});
  CZone zone;
  // Surrounds the first box; the second begins at 600, outside of it, and is left out although it
  // has the same size and border.
  zone.SetRect({50, 50, 400, 400});
  page.InsertUserZone(0, zone);
  page.SetPageDescriptor(kUserZonesDescriptor);
  EXPECT_EQ(frames(), (std::vector<tagRECT>{{100, 100, 300, 300}}));
}

TEST_F(Frames, AreasWithColoursCountWhenTheseAreKept) {
  const SettingsOverride kept({{"Kernel.Img.RetainColor", "1"}});
  Palette palette{};
  // The palette has three bytes for each colour, red first, so this makes colour 5 equal to
  // make_colour(80, 0, 0).
  palette[3 * 5] = 80;
  palette[3 * 6] = 90;
  for (const auto& [rect, colour] :
       {std::pair(tagRECT{0, 0, 1000, 1000}, 5), std::pair(tagRECT{100, 100, 400, 400}, 6)}) {
    POLY_REGN& area = add_box(rect, 0);
    area.region_type = CONT_REGN;
    area.set_color(colour);
  }
  // The area of 1000 by 1000 is no frame but gives the page its colour. The smaller one becomes a
  // frame without side styles, as its border is 0.
  EXPECT_EQ(frames(&palette), (std::vector<tagRECT>{{100, 100, 400, 400}}));
  EXPECT_EQ(page.Frame(0).colour, make_colour(90, 0, 0));
  EXPECT_EQ(page.Frame(0).side_styles[kLeft], SideStyle::None);
  EXPECT_EQ(page.GetPageColor(), make_colour(80, 0, 0));
}

// The result names the rectangle that lies inside the other: 2 for the second, 1 for kBox, 0 if
// they differ too much or neither contains the other. The inner one is dropped and the outer one
// kept. A shift by one pixel, {101, 100, 201, 200}, gives 0 because each sticks out on one side.
TEST(FrameCandidates, AreOneWhenTheyNearlyAgree) {
  constexpr tagRECT kBox{100, 100, 200, 200};
  const struct {
    tagRECT other;
    int inner;
    bool is_dropped;
  } cases[] = {{{105, 105, 200, 200}, 2, true},
               {{90, 100, 200, 200}, 1, false},
               {{140, 100, 200, 200}, 0, false},
               {{101, 100, 201, 200}, 0, false}};
  for (const auto& [other, inner, is_dropped] : cases) {
    EXPECT_EQ(rects_nearly_equal(kBox, other), inner);
    const DrawnPage page;
    FRAME_CHECK checks[] = {init_frame_check(kBox, page), init_frame_check(other, page)};
    drop_duplicate_frames(checks);
    EXPECT_EQ(checks[1].is_dropped(), is_dropped);
    EXPECT_EQ(checks[0].is_dropped(), inner == 1);
  }
}

}  // namespace
}  // namespace tevk

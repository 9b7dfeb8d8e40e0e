/*
 * Compares text dumps and counts debug pictures of a page that is built by hand. The fixture gives
 * each test a fresh page and an empty folder, which is removed afterwards. Dumps of a page come
 * back as a string or go to files named after the page's image. Whether files are written depends
 * on a parameter or a setting, which the tests switch on for a while.
 */
#include "engine/debug/layout_dump.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/debug/dump_name.h"
#include "engine/debug/page_view.h"
#include "engine/params/debug.h"
#include "host/base/settings.h"
#include "host/page/page.h"

namespace tevk {
namespace {

class LayoutDump : public testing::Test {
 protected:
  void SetUp() override { std::filesystem::create_directory(folder); }
  void TearDown() override { std::filesystem::remove_all(folder); }

  void add_zone(ZONETYPE type, std::vector<tagRECT> rects) {
    CZone zone;
    zone.type = type;
    zone.SetRects(rects);
    // The cell is placed relative to its table: in a table at 30,10 it is listed as 30,10,35,20.
    // Its one styled side shows the order of the sides, left before top.
    if (type == WT_TABLE) {
      CELL_INFO cell;
      cell.rect = {0, 0, 5, 10};
      cell.side_styles[kTop] = SideStyle::Single;
      cell.side_widths[kTop] = 2;
      zone.table = CTable{{cell}, {}, {}};
    }
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
  static std::string content(const std::filesystem::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
  }

  const std::filesystem::path folder = testing::TempDir() + "layout";
  CPage page;
};

TEST_F(LayoutDump, ListsThePageFromTopToBottom) {
  // The third rectangle starts at 71, one row below the end of the second, and the dump marks this
  // break. The first two meet at 60.
  add_zone(WT_FLOW, {{0, 50, 40, 60}, {10, 60, 30, 70}, {0, 71, 40, 80}});
  add_zone(WT_TABLE, {{30, 10, 90, 51}});
  add_zone(WT_GRAPHIC, {{0, 0, 90, 90}});
  page.SetOCRZoneColor(0, make_colour(1, 2, 3));
  page.SetOCRZoneZflags(0, Flags(ZoneFlag::User) | ZoneFlag::Cell, true);
  CELL_INFO frame;
  frame.rect = {1, 2, 3, 4};
  frame.side_styles[kLeft] = SideStyle::Double;
  frame.side_widths[kLeft] = 3;
  page.AppendFrame(frame);
  RLINE line;
  line.flags = PageLineFlag::Vertical;
  line.y2 = 9;
  page.AppendLine(line);
  // The same line is changed and added again, so the page must hold copies. This dashed one is
  // listed first though it was added second.
  line.flags = PageLineFlag::Horizontal;
  line.style = PageLineStyle::Dashed;
  page.AppendLine(line);
  // Zones are numbered here by their place from the top, but the overlap at the end uses the order
  // of adding: 0 is the text and 1 the table, which share row 50 between columns 30 and 40. The
  // graphic zone overlaps both and isn't reported.
  EXPECT_EQ(dump_page_layout(page, "here"),
            "here\n"
            "PageColor:255,255,255\n"
            "Graphic(0)\trectBBox: 0,0,90,90\n"
            "Table(1)\trectBBox: 30,10,90,51\n"
            "cell: 30,10,35,20, No, w:0, Simple, w:2, No, w:0, No, w:0\n"
            "Text(2), UserZone, CellZone\trectBBox: 0,50,40,80, color:1,2,3\n"
            "  rects[0]: 0,50,40,60\n"
            "  rects[1]: 10,60,30,70\n"
            "  rects[2]: 0,71,40,80NOT PIZZABOX!!\n"
            "Frame(0): 1,2,3,4, Double, w:3, c:UNDEF, No, w:0, No, w:0, No, w:0\n"
            "Line(0): 0,0 - 0,9, Dash, w: 0\n"
            "Line(1): 0,0 - 0,9, No, w: 0\n"
            "Overlapping zone: 0 (rect:0 (0,50,40,60)) and  zone: 1 (rect:0 (30, 10, 90, 51))\n");
}

TEST_F(LayoutDump, CollectsThePagesOfAFile) {
  page_saveall = folder.string();
  page.SetPathName("/scans/report.tif");
  // Page 0 starts the file afresh and later pages are added to it, so the first two dumps are gone
  // at the end.
  for (int number : {0, 1, 0, 1, 2}) {
    page.SetPageNumber(number);
    save_page_layout_dump(&page);
  }
  page_saveall = "";
  const std::string colour = "PageColor:255,255,255\n";
  EXPECT_EQ(content(folder / "report.txp"), "0. page\n" + colour + "1. page\n" + colour + "2. page\n" + colour);
}

TEST_F(LayoutDump, ViewsAndColoursGoIntoTheDebugFolder) {
  page.load(CImage(100, 100, 1));
  page.SetPathName("/scans/report.tif");
  add_zone(WT_TABLE, {{30, 10, 90, 51}});
  dump_zones_file(&page);
  show_zones(&page, PIXELS(page.GetImage(kBilevelImage)), "Zones", {.with_lines = true});
  // Without a debug folder both calls do nothing.
  EXPECT_TRUE(std::filesystem::is_empty(folder));

  // The setting holds as long as this object lives, to the end of the test.
  const SettingsOverride debug({{"debug_folder", folder.string()}});
  dump_zones_file(&page);
  show_zones(&page, PIXELS(page.GetImage(kBilevelImage)), "Zones", {.with_lines = true});
  EXPECT_EQ(content(folder / "report.txt"),
            "Page Color: 16777215: 255,255,255\nnZones:1\nZone:0\nColor: 16777215: 255,255,255\ntype:WT_TABLE\n"
            "Rect: 30,10,90,51\n");
  // One file is the text; the views account for the other three.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 4);
}

TEST(DumpName, StarsStandForTheImage) {
  // With two stars, the first takes the folder and the second the name without its last extension,
  // so a.b keeps its dot.
  EXPECT_EQ(expand_file_name_template("*/in_*.tif", "/scans/a.b.png"), "/scans/in_a.b.tif");
  EXPECT_EQ(expand_file_name_template("/tmp/*.png", "scanned"), "/tmp/scanned.png");
}

}  // namespace
}  // namespace tevk

/*
 * Checks two text forms of an outline tree: the polygon file, which is written and read back with
 * its resolution, and the dump of a tree, which is compared with the expected text. The fixture's
 * page has a table, holding a text region and a chain, and a second region beside it. The tests
 * share one path, which the destructor removes.
 */
#include "engine/model/files/tree_text.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"
#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

class TreeTextTest : public testing::Test {
 protected:
  TreeTextTest() : path_(testing::TempDir() + "tree_text") {
    page_.set_box({0, 0, 100, 100});
    add(page_, {10, 10, 50, 40}, TABLE_REGN);
    add(*as_region(page_.children.front()), {12, 12, 20, 20}, TEXT_REGN);
    page_.children.front()->add_child(make_chain({30, 30}, "SENW").release());
    add(page_, {60, 10, 90, 40}, CONT_TABLE_REGN);
  }
  ~TreeTextTest() override { std::remove(path_.c_str()); }

  static void add(POLY_REGN& parent, const I2BOX& box, REGION_TYPE type) {
    POLY_REGN* region = new POLY_REGN;
    region->set_box(box);
    region->region_type = type;
    parent.add_child(region);
  }
  std::string written() const {
    std::stringstream text;
    text << std::ifstream(path_).rdbuf();
    return text.str();
  }
  bool can_read(const std::string& text) const {
    std::ofstream(path_) << text;
    std::optional<POLYGON_FILE> file = read_polygon_file(path_);
    return file.has_value();
  }

  std::string path_;
  POLY_REGN page_;
};

TEST_F(TreeTextTest, RegionsBelowAPageComeBack) {
  ASSERT_TRUE(write_polygon_file(path_, page_.children, nullptr, 300));
  std::optional<POLYGON_FILE> file = read_polygon_file(path_);
  ASSERT_TRUE(file);
  EXPECT_EQ(file->dpi, 300);
  ASSERT_EQ(file->regions.size(), 2u);
  const POLY_REGN* table = as_region(file->regions.front());
  EXPECT_EQ(table->region_type, TABLE_REGN);
  EXPECT_EQ(table->parent, nullptr);
  // Of the table's two children only the region comes back; the chain has no place in a polygon
  // file.
  ASSERT_EQ(table->children.size(), 1u);
  EXPECT_EQ(corners_of(*as_region(table->children.front())),
            (std::vector<I2COORD>{{12, 12}, {12, 20}, {20, 20}, {20, 12}}));
  EXPECT_EQ(as_region(file->regions.back())->region_type, CONT_TABLE_REGN);
}

TEST_F(TreeTextTest, DamagedPolygonFilesAreRefused) {
  ASSERT_TRUE(write_polygon_file(path_, page_.children, nullptr, 300));
  const std::string text = written();
  // Cuts the text before the last child count, then at each line end further up. The text begins
  // with "Ver0", so no line end is at 0, where end - 1 would wrap round.
  for (std::size_t end = text.rfind("nchildren"); end != std::string::npos; end = text.rfind('\n', end - 1)) {
    EXPECT_FALSE(can_read(text.substr(0, end))) << end;
  }
  // 65544 is 65536 + 8, which would pass for the old 8 if it were cut to 16 bits unchecked. Each
  // text on the left has to occur in the file, or replace() throws.
  const std::pair<const char*, const char*> changes[] = {
      {"Ver0", "Var0"},         {"dpi:300", "dpi:0"},         {"Id:1", "Id:0"},     {"Id:3", "Id:1"},
      {"parent:1", "parent:3"}, {"TABLE_REGN", "OTHER_REGN"}, {" 8,0", " 65544,0"}, {"Id:3", "Id:2000000000"},
  };
  for (auto [from, to] : changes) {
    std::string changed = text;
    changed.replace(changed.find(from), std::string(from).size(), to);
    EXPECT_FALSE(can_read(changed)) << to;
  }
  EXPECT_TRUE(can_read("Ver0\ndpi:300\nnPoly:0\n"));
}

TEST_F(TreeTextTest, TreesAreWrittenWithNodesOfAllKinds) {
  POLY_BASE* table = page_.children.front();
  table->set_color(7);
  table->set_shape(ShapeFlag::regular, true);
  ASSERT_TRUE(write_outline_tree_text(path_, *table));
  // The root's parent is given as 4, one past the last of the three ids. Steps are differences
  // between corners: the box from (10,10) to (50,40) starts with 30 down and 40 to the right.
  EXPECT_EQ(written(),
            "Ver0\nnPoly:3\n"
            "Id:1,parent:4\nPOLYT_REGN\nREGULAR\nBox(10,10,50,40)\nStart(10,10)\nnsteps:4\n"
            " 0,30\n 40,0\n 0,-30\n -40,0\nColor=7\nnchildren:2\n 2 3\n"
            "Id:2,parent:1\nPOLYT_REGN\nANOTHER\nBox(12,12,20,20)\nStart(12,12)\nnsteps:4\n"
            " 0,8\n 8,0\n 0,-8\n -8,0\nColor=256\nnchildren:0\n"
            "Id:3,parent:1\nPOLYT_STEP\nANOTHER\nBox(30,30,31,31)\nStart(30,30)\nnsteps:4\n"
            " 0,1\n 1,0\n 0,-1\n -1,0\nColor=256\nnchildren:0\n");
  EXPECT_FALSE(write_outline_tree_text("/no/such/folder/file", *table));
}

}  // namespace
}  // namespace tevk

/*
 * Writes a small outline tree to text files in the temporary folder, once in full and once with
 * its regions alone, then reads them back and looks for known lines. A global setting is raised
 * for the two dumps and set back afterwards.
 */
#include "engine/colour/areas/outline_dumps.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>
#include <string>

#include "engine/model/outlines/page_tracing.h"
#include "engine/model/regions/region.h"
#include "engine/params/zones.h"
#include "host/base/settings.h"

namespace tevk {
namespace {

std::string written(const std::string& name) {
  std::stringstream text;
  text << std::ifstream(testing::TempDir() + name).rdbuf();
  return text.str();
}

TEST(OutlineDumps, TellEachNodeOrTheRegionsAlone) {
  OwnedNodes tree;
  POLY_REGN& root = make_page_outline(100, 80, tree);
  auto* area = new POLY_VECT;
  area->set_box({10, 10, 30, 20});
  area->set_color(7);
  root.add_child(area);
  // The region is made straight into the list of children, so its parent is set by hand.
  make_region_outline({40, 10, 90, 20}, root.children).parent = &root;

  const SettingsOverride folder({{"debug_folder", testing::TempDir()}});
  cpparse_writeoutlinetree = 1;
  dump_outlines("all.txt", tree);
  dump_regions("regions.txt", tree);
  cpparse_writeoutlinetree = 0;
  const std::string all = written("all.txt"), regions = written("regions.txt");
  EXPECT_NE(all.find("Type:POLYT_VECT\n"), std::string::npos);
  EXPECT_NE(all.find("Box(10,10,30,20)\nColor=7\nnchildren:0\n"), std::string::npos);
  EXPECT_NE(all.find("nchildren:2\n0. child: "), std::string::npos);
  EXPECT_EQ(regions.find("Box(10,10,30,20)"), std::string::npos);
  // The area is left out of the count, but the region keeps its place in the full list, 1.
  EXPECT_NE(regions.find("nchildren:1\n1. child: "), std::string::npos);
}

}  // namespace
}  // namespace tevk

/*
 * Runs one page through locating, recognising and finishing, then counts the table cells that come
 * out for different descriptors and user zones. The steps build on each other's results in the
 * page, so a failure in one ends the test.
 */
#include <gtest/gtest.h>

#include <optional>
#include <string>

#include "engine/face/exports.h"
#include "host/image/files.h"
#include "host/page/page_descriptor.h"

namespace tevk {
namespace {

TEST(PostProcess, FindsTheTablesThatAreWanted) {
  // Switches off the search for tables; a table marked by the user still gets its 12 cells.
  constexpr uint32_t kNoTables = make_descriptor(kSearched, kNotSearched, kSearched);
  const struct {
    const char* wanted;
    std::optional<ZONETYPE> marked;  // the table of the page
    uint32_t descriptor;
    std::size_t cells;
  } cases[] = {{"all", {}, kAutomaticDescriptor, 12},        {"none", {}, kNoTables, 0},
               {"the marked one", WT_TABLE, kNoTables, 12},  {"only that", WT_TABLE, kUserZonesDescriptor, 12},
               {"a form", WT_FORM, kUserZonesDescriptor, 0}, {"text", WT_FLOW, kAutomaticDescriptor, 0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.wanted);
    CPage page;
    // The path is relative, so the test depends on the directory it runs in.
    page.load(load_image("../../../../samples/newsletter.png").image);
    if (c.marked) {
      CZone zone;
      zone.type = *c.marked;
      zone.SetRect({1000, 1196, 1812, 1474});
      page.InsertUserZone(0, zone);
    }
    ASSERT_EQ(LocateVornaZones(&page, c.descriptor, 0, nullptr, nullptr), 0);
    ASSERT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &page.GetLetters(), nullptr), 0);
    ASSERT_EQ(VornaPostProcess(0, &page, 0, 0), 0);
    std::size_t cells = 0;
    for (int i = 0; i < page.OCRZoneCount(); ++i) {
      if (page.OCRZone(i).table) cells += page.OCRZone(i).table->cells.size();
    }
    EXPECT_EQ(cells, c.cells);
    EXPECT_NE(page.GetLetters().ToUtf8().find("Evening"), std::string::npos) << "it is read in any case";
    // With kUserZonesDescriptor the marked zone is the one zone left; the other descriptors must
    // give a different number.
    EXPECT_EQ(page.OCRZoneCount() == 1, c.descriptor == kUserZonesDescriptor);
  }
}

}  // namespace
}  // namespace tevk

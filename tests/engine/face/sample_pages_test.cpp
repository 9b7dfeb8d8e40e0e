/*
 * Runs zone detection on sample images and compares the zones with what is printed there.
 * find_zones loads an image into a fresh page, locates the zones and copies them into FoundZone
 * values, which outlive the page and compare by value. line_counts reduces them to lines per zone,
 * so one vector checks grouping and reading order at once. The sample path is relative, so the
 * tests depend on the working directory.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/face/exports.h"
#include "engine/model/regions/region.h"
#include "host/image/files.h"
#include "host/page/page.h"

namespace tevk {
namespace {

struct FoundZone {
  ZONETYPE type;
  tagRECT area;
  std::vector<I2BOX> lines;
  std::vector<float> x_heights;
  bool operator==(const FoundZone&) const = default;
};

std::vector<FoundZone> find_zones(const std::string& sample) {
  LoadedImage loaded = load_image("../../../samples/" + sample);
  EXPECT_TRUE(loaded) << loaded.error;
  CPage page;
  page.load(std::move(loaded.image));
  EXPECT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr), 0);
  std::vector<FoundZone> zones;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    FoundZone& found = zones.emplace_back(zone.type, zone.bounding_rect());
    // A zone may have no region; it then keeps its entry with zero lines, so the indices still
    // match those of the page.
    if (!zone.region) continue;
    for (const TEXT_LINE* line : zone.region->text_lines) {
      found.lines.push_back(line->box);
      found.x_heights.push_back(line->x_height);
    }
  }
  return zones;
}

std::vector<std::size_t> line_counts(const std::vector<FoundZone>& zones) {
  std::vector<std::size_t> counts;
  for (const FoundZone& zone : zones) counts.push_back(zone.lines.size());
  return counts;
}

TEST(SamplePages, HaveEachLineOfPrintInOneZoneInReadingOrder) {
  // Sender with date and greeting, two paragraphs, three single lines.
  EXPECT_EQ(line_counts(find_zones("letter.png")), (std::vector<std::size_t>{4, 9, 1, 1, 1}));

  // Headline, left column, caption, right column, twelve cells of a table, and the picture.
  const std::vector<FoundZone> zones = find_zones("newsletter.png");
  EXPECT_EQ(line_counts(zones), (std::vector<std::size_t>{1, 18, 1, 3, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0}));
  EXPECT_EQ(zones.back().type, WT_GRAPHIC);
}

TEST(SamplePages, GiveTheSameZonesAfterAnyOtherPage) {
  // The searches run in the order letter, newsletter, newsletter, letter, so state left behind by
  // one would show in the next.
  const std::vector<FoundZone> letter = find_zones("letter.png"), newsletter = find_zones("newsletter.png");
  EXPECT_EQ(find_zones("newsletter.png"), newsletter);
  EXPECT_EQ(find_zones("letter.png"), letter);
}

}  // namespace
}  // namespace tevk

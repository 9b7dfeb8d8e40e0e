/*
 * Follows a glyph from its pixels to a short list of codes. Ink is first summed over a grid of 8
 * rows by 5 columns of zones, then scaled to a vector whose length doesn't depend on the glyph's
 * size. Tuples of five zones, one from each column, turn the dark zones into small numbers, and
 * these pick masks of the codes that are still possible. The remaining codes are ordered by how
 * well they fit the text line.
 */
#include "engine/csel/zone_features.h"

#include <gtest/gtest.h>

#include "engine/csel/tuple_candidates.h"
#include "tools/models/csel/norm_tables.h"

namespace tevk {
namespace {

TEST(ZoneFeaturesTest, SharesInkByOverlap) {
  // 33 columns: borders of zones fall into pixels, and the last pixel into a second word. 3 rows: each reaches into
  // several rows of zones.
  CImage image(33, 3, 1);
  image.SetRect();
  image.ClearRect(tagRECT{0, 0, 33, 1});
  // Widths are counted in fifths of a pixel and heights in eighths, which keeps shares whole: 33
  // columns give 165 units, 33 for each zone column. The blank top row covers units 0 to 7, so
  // zone row 2, units 6 to 8, gets one unit of ink.
  const auto sums = csel_zone_features(glyph_sample_mask(PIXELS(&image), {}));
  for (int column = 0; column < kZoneColumns; ++column) {
    // Of the 24 units of height, 3 go to each row of zones; the ink begins at the eighth.
    for (const auto& [row, height] : {std::pair{1, 0}, {2, 1}, {3, 3}, {7, 3}})
      EXPECT_EQ(sums[kZoneColumns * row + column], 33 * height) << row << ' ' << column;
  }

  CImage corner(10, 16, 1);
  corner.SetRect(tagRECT{0, 0, 1, 1});
  // A zone is 2 by 2 pixels here, so the pixel lies wholly in the first one and counts 5 * 8 = 40.
  ZoneSums one_pixel{40};
  EXPECT_EQ(csel_zone_features(glyph_sample_mask(PIXELS(&corner), {})), one_pixel);
}

TEST(ZoneFeaturesTest, VectorHasTheSameLengthAtAnySize) {
  const CSEL_NORM_TABLES tables = make_norm_tables();
  for (const uint32_t ink : {1u, 40u, 999u, 100000u, 300000000u}) {
    ZoneSums even;
    even.fill(ink);
    const GlyphZones zones = csel_norm_features(even, tables);
    // Forty equal values of 40 have a length of about 253. A single inked zone would need all of
    // that and is held at 127.
    EXPECT_NEAR(zones[0], 40, 1) << ink;
    EXPECT_EQ(csel_norm_features(ZoneSums{ink}, tables)[0], 127) << ink;
  }
  // Without ink there is no length to divide by, and the vector stays zero.
  EXPECT_EQ(csel_norm_features({}, tables), GlyphZones{});
}

TEST(ZoneFeaturesTest, BlendsInkWithItsMedian) {
  ZoneSums sums{10, 0, 20, 31, 100};
  // Empty zones stay empty and don't count for the median. The middle two of the others, 20 and
  // 31, give 25, and each value is averaged with it, rounding down: (10 + 25) / 2 = 17.
  csel_median_blend(sums);
  EXPECT_EQ(sums, (ZoneSums{17, 0, 22, 28, 62}));
}

TEST(ZoneFeaturesTest, TellsAspectAndLean) {
  const struct {
    // A height of 0 gives the upper limit 127, as a very wide shape does.
    int width, height, aspect;
  } cases[] = {{20, 30, 45}, {127, 1, 127}, {1, 30000, 0}, {1, 12288, 1}, {10, 0, 127}};
  for (const auto& c : cases) EXPECT_EQ(csel_aspect_value(c.width, c.height), c.aspect) << c.width << 'x' << c.height;

  GlyphZones stroke{};
  const int upright = csel_discriminant_class(stroke);
  // Zones 4 and 35 are the top right and bottom left corners, a stroke leaning right; 0 and 39
  // below are the opposite corners.
  stroke[4] = stroke[35] = 127;
  EXPECT_GT(csel_discriminant_class(stroke), upright);
  stroke[4] = stroke[35] = 0;
  stroke[0] = stroke[39] = 127;
  EXPECT_LT(csel_discriminant_class(stroke), upright);
}

TEST(TupleCandidatesTest, CollectsFiveZonesInEachTuple) {
  // Each string names the zone row that its tuple reads in columns 0 to 4. A dark zone there sets
  // the bit of its column, so zone 36, row 7 and column 1, adds 2 to tuple 7.
  constexpr const char* kRowsOfTuples[kTupleCount] = {
      "00000", "11111", "22222", "33333", "44444", "55555", "66666", "77777", "03614", "50361", "25036", "72503",
      "47250", "14725", "61472", "36147", "01010", "23232", "45454", "67676", "10101", "32323", "54545", "76767"};
  for (int zone = 0; zone < kZoneCount; ++zone) {
    GlyphZones zones{};
    zones[zone] = 127;
    const auto values = csel_tuple_values(zones);
    const int row = zone / kZoneColumns, column = zone % kZoneColumns;
    for (int i = 0; i < kTupleCount; ++i)
      EXPECT_EQ(values[i], kRowsOfTuples[i][column] == '0' + row ? 1 << column : 0)
          << "zone " << zone << ", tuple " << i;
  }
}

TEST(TupleCandidatesTest, ListsCodesThatEveryTupleAllowsThoseThatFitTheLineFirst) {
  const std::vector<uint16_t> codes{'g', 'x', 'b', 'o', 307};
  std::vector<uint32_t> all(kTupleValues, 0b11111);
  std::vector<uint32_t> no_b = all;
  // Bit 2 is cleared, the place of b in the codes. Tuple 7 reads the bottom row, which is dark
  // from zone 35 on and so gives 31.
  no_b[31] = 0b11011;  // a full row of dark zones
  CselCandidateTables tables{codes, 1, {}};
  tables.masks.fill(all);
  tables.masks[7] = no_b;

  CSEL_FEATURES features;
  std::fill(features.zones.begin() + 35, features.zones.end(), 100);
  GlyphSample glyph;
  glyph.height = 20;
  glyph.lines = {.baseline = 19, .mean = 0, .ascender = -10, .descender = 29};
  glyph.lines_known = true;
  csel_candidates(features, glyph, csel_tuple_candidates(features.zones, tables));
  const std::vector found(features.codes.begin(), features.codes.begin() + features.code_count);
  // The glyph reaches from the mean line to the baseline, which suits x and o. Within both groups
  // the order of the codes is kept.
  EXPECT_EQ(found, (std::vector<uint16_t>{'x', 'o', 'g', 307}));

  const std::vector<uint16_t> many(18, 'x');
  const std::vector<uint32_t> every(kTupleValues, ~0u);
  tables.codes = many;
  tables.masks.fill(every);
  csel_candidates(features, glyph, csel_tuple_candidates(features.zones, tables));
  // Eighteen codes left over give an empty list, not a shortened one.
  EXPECT_EQ(features.code_count, 0);
}

}  // namespace
}  // namespace tevk

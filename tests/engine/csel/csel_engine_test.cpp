#include "engine/csel/csel_engine.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>
#include <sstream>

#include "host/base/errors.h"
#include "small_tables.h"

namespace tevk {
namespace {

CImage bar() { return drawn(std::vector<std::string>(30, "####")); }
CImage ring(int notch = 0) {
  std::vector<std::string> rows(20, "####............####");
  for (int y : {0, 1, 2, 3, 16, 17, 18, 19}) rows[y].assign(20, '#');
  for (int y = 0; y < notch; ++y) rows[8 + y].replace(16, 4, "....");
  return drawn(rows);
}
CImage cross() {
  std::vector<std::string> rows(20, "........####........");
  for (int y = 8; y < 12; ++y) rows[y].assign(20, '#');
  return drawn(rows);
}

class CselEngineTest : public testing::Test {
 protected:
  CselEngineTest() : tables_({{'l', bar()}, {'o', ring()}, {'t', cross()}}) {}
  ~CselEngineTest() { csel_state_free(csel_state()); }

  /// "code distance" of each entry; the glyph stands on the baseline of a line of 20 rows for x.
  static std::string read(CImage image) {
    csel_zone_setup(csel_state(), 0, 300, CselContent::general);
    const auto baseline = static_cast<int16_t>(image.y_size() - 1);
    const auto row = [&](int above) { return static_cast<int16_t>(baseline - above); };
    CSEL_GLYPH glyph{glyph_sample_mask(PIXELS(&image), {baseline, row(19), row(29), row(-9)})};
    const CSEL_FEATURES features = csel_extract_features(glyph, *csel_state().tables);
    const CSEL_LIST list = csel_recognise_glyph(glyph, features, nullptr, csel_state());
    std::string text;
    for (int i = 0; i < list.count; ++i)
      text += std::string(i ? ", " : "") +
              (list.entries[i].code < ' ' ? '#' : static_cast<char>(list.entries[i].code)) + ' ' +
              std::to_string(list.entries[i].distance);
    return text;
  }

  SmallTables tables_;
};

TEST_F(CselEngineTest, ListsWhatAGlyphIsOrMayBe) {
  EXPECT_EQ(read(ring()), "o 0");
  EXPECT_EQ(read(bar()), "l 0, I 0, 1 0");
  EXPECT_EQ(read(ring(4)), "o 3");
  EXPECT_EQ(read(cross()), "t 0");
  std::vector<std::string> corner(25, "####....................");
  corner.resize(30, std::string(24, '#'));
  EXPECT_EQ(read(drawn(corner)), "# 255");
}

TEST_F(CselEngineTest, NamesTheFileThatIsMissingOrDamaged) {
  const auto complaint = [&] {
    csel_state_free(csel_state());
    try {
      csel_zone_setup(csel_state(), 0, 300, CselContent::general);
    } catch (const engine_halt& halt) {
      return std::string(halt.what());
    }
    return std::string();
  };
  ASSERT_EQ(complaint(), "");

  const auto contents = [&](char kind) {
    std::ostringstream text;
    text << std::ifstream(tables_.path(kind), std::ios::binary).rdbuf();
    return text.str();
  };
  const std::size_t block_count = contents('z').find("0123456789") + 10;
  const struct {
    char kind;
    std::size_t at;
    std::string bytes;
    const char* complaint;
  } cases[] = {
      {'z', block_count, std::string(1, '\0'), "has a wrong number of blocks"},
      {'b', block_count, "\x33", "has a wrong number of blocks"},
      {'f', block_count + 4, "\x7F\x7F", "is cut short"},
      {'p', block_count + 10 + 2, "\x9D", "has a table at an odd place"},
      {'b', block_count + 16, "\x02", "refers to a block that it hasn't got"},
      {'b', block_count + 16 + 8, "\xFF\x0F", "has a table that ends outside its block"},
  };
  for (const auto& [kind, at, bytes, expected] : cases) {
    const std::string sound = contents(kind);
    std::string damaged = sound;
    damaged.replace(at, bytes.size(), bytes);
    std::ofstream(tables_.path(kind), std::ios::binary) << damaged;
    EXPECT_TRUE(complaint().ends_with(tables_.path(kind).string() + ' ' + expected)) << complaint();
    std::ofstream(tables_.path(kind), std::ios::binary) << sound;
  }
  std::filesystem::remove(tables_.path('p'));
  EXPECT_TRUE(complaint().ends_with("tvengp.bin can't be opened"));
}

}  // namespace
}  // namespace tevk

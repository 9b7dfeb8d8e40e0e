/*
 * Runs the recogniser on glyphs cut from rendered fonts or drawn as rectangles, and checks the
 * codes it answers. Setting up a zone makes the tables of the shared csel_state() ready; then a
 * glyph is sampled, its features are extracted with those tables, and both go to recognition,
 * which returns a list with the best code first. Some tests swap the tables for a changed copy or
 * damage the data files to reach particular paths.
 */
#include "engine/csel/csel_engine.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/csel/dot_comma.h"
#include "engine/csel/recent_glyphs.h"
#include "engine/csel/record_stream.h"
#include "engine/model/groups/choice.h"
#include "engine/params/recog.h"
#include "host/base/errors.h"
#include "host/base/settings.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

constexpr int kEnglish = 0;

class CselEngineTest : public testing::Test {
 protected:
  // The state outlives a test, and some tests leave its tables pointing at a local copy, so it is
  // freed before the next test begins.
  ~CselEngineTest() { csel_state_free(csel_state()); }

  // Takes a glyph through sampling, features and recognition in one go. It reads the tables of the
  // state, so csel_zone_setup must have run first.
  static CSEL_LIST read(CImage& image, const GlyphLines& lines) {
    CSEL_GLYPH glyph{glyph_sample_mask(PIXELS(&image), lines)};
    const CSEL_FEATURES features = csel_extract_features(glyph, *csel_state().tables);
    return csel_recognise_glyph(glyph, features, nullptr, csel_state());
  }
};

/// A letter as cut out of its line.
struct CutLetter {
  CImage image;
  GlyphLines lines;
};
// Crops the letter to its ink and gives the four lines in rows of that crop, where row 0 is the
// top of the ink. Face coordinates have the baseline at 0 and grow downwards: with the ink's top
// at -20, the baseline becomes row 20. The letter must have ink, since its box is dereferenced.
CutLetter cut_letter(const Face& face, char32_t letter) {
  const I2BOX box = *face.ink_box(letter);
  const auto row = [&](int y) { return static_cast<int16_t>(y - box.top); };
  CutLetter cut{CImage(box.width(), box.height(), 1),
                {row(0), row(face.ink_box(U'x')->top), row(face.ink_box(U'H')->top), row(face.ink_box(U'p')->bottom)}};
  face.draw(cut.image, -box.left, -box.top, std::u32string(1, letter));
  return cut;
}

TEST_F(CselEngineTest, AnswersAlikeWhenItKnowsThePixels) {
  const Face face(kFontFolder + "../truetype/charis/CharisSIL-BoldItalic.ttf", 46);
  for (const char32_t letter : std::u32string_view(U"aegpPsO1,-i")) {
    CutLetter cut = cut_letter(face, letter);
    CSEL_GLYPH glyph{glyph_sample_mask(PIXELS(&cut.image), cut.lines)};
    const auto answer = [&](CSEL_NOTES* notes, const GlyphLines& lines) {
      csel_zone_setup(csel_state(), kEnglish, 300);
      glyph.notes = notes;
      glyph.lines = lines;
      const CSEL_FEATURES features = csel_extract_features(glyph, *csel_state().tables);
      const CSEL_LIST list = csel_recognise_glyph(glyph, features, nullptr, csel_state());
      std::vector<std::pair<int, int>> entries;
      for (int i = 0; i < list.count; ++i) entries.emplace_back(list.entries[i].code, list.entries[i].distance);
      return entries;
    };
    const GlyphLines higher{static_cast<int16_t>(cut.lines.baseline + 9), static_cast<int16_t>(cut.lines.mean + 9),
                            static_cast<int16_t>(cut.lines.ascender + 9),
                            static_cast<int16_t>(cut.lines.descender + 9)};
    const auto on_line = answer(nullptr, cut.lines), above_line = answer(nullptr, higher);
    // The glyph still carries the higher lines from the last answer. The notes made here must
    // serve the cut's own lines as well, so they may hold only what follows from the pixels. The
    // third check goes back to the higher lines to show that the answer in between left nothing
    // behind in the notes.
    CSEL_NOTES notes = csel_read_pixels(glyph, *csel_state().tables);
    EXPECT_EQ(answer(&notes, higher), above_line) << static_cast<char>(letter);
    EXPECT_EQ(answer(&notes, cut.lines), on_line) << static_cast<char>(letter);
    EXPECT_EQ(answer(&notes, higher), above_line) << static_cast<char>(letter);
  }
}

TEST_F(CselEngineTest, ReadsFontsThatItHasNotLearnt) {
  // How often the letters stand in text, in thousandths
  const std::pair<char, int> shares[] = {
      {'e', 120}, {'t', 92}, {'a', 80}, {'o', 78}, {'i', 70}, {'n', 68}, {'s', 64}, {'r', 60}, {'h', 55},
      {'l', 46},  {'d', 39}, {'c', 32}, {'u', 28}, {'m', 26}, {'f', 22}, {'p', 21}, {'g', 19}, {'w', 19},
      {'y', 18},  {'b', 15}, {',', 13}, {'.', 12}, {'v', 10}, {'k', 7},  {'-', 5},
  };
  csel_zone_setup(csel_state(), kEnglish, 300);
  const CselClasses& classes = csel_state().classes();
  for (const char* font : {"opentype/ebgaramond/EBGaramond08-Regular.otf", "truetype/charis/CharisSIL-BoldItalic.ttf",
                           "truetype/crosextra/Carlito-BoldItalic.ttf", "truetype/gentium-basic/GenBkBasB.ttf"}) {
    int all = 0;
    int right = 0;
    for (const int pixels : {42, 46, 50}) {  // 10 to 12 points
      const Face face(kFontFolder + "../" + font, pixels);
      for (const auto& [letter, share] : shares) {
        CutLetter cut = cut_letter(face, letter);
        const uint16_t first = read(cut.image, cut.lines).entries[0].code;
        all += share;
        // Classes are compared, so another code of the letter's own class counts as right.
        if (classes.class_of(first) == classes.class_of(letter)) right += share;
      }
    }
    // The shares add up to 1019, thus 3057 over the three sizes, and 0.985 of that is about 3011.
    // Misread letters may therefore weigh 45 in all: one d at one size passes, one h does not.
    EXPECT_GE(right, all * 0.985) << font;
  }
}

TEST_F(CselEngineTest, TellsSolidShapesBySizeAndPlace) {
  // The boxes are placed on a line with its ascender at row 0, mean at 10, baseline at 30 and
  // descender at 40. The full stop covers rows 27 to 30 and the comma rows 26 to 34, so the comma
  // hangs further below the baseline.
  const struct {
    int width, height, top;
    char16_t code;
  } cases[] = {{4, 4, 27, '.'}, {12, 3, 20, '-'}, {4, 9, 26, ','}, {4, 30, 0, 'l'}};
  // The resolution that a page claims needn't be true.
  for (const int resolution : {72, 300, 1200}) {
    csel_zone_setup(csel_state(), kEnglish, resolution);
    for (const auto& [width, height, top, code] : cases) {
      CImage image(width, height, 1);
      image.SetRect();
      const auto row = [&](int y) { return static_cast<int16_t>(y - top); };
      EXPECT_EQ(read(image, {row(30), row(10), row(0), row(40)}).entries[0].code, code) << resolution;
    }
  }
}

TEST_F(CselEngineTest, TellsFullStopsFromCommas) {
  csel_zone_setup(csel_state(), kEnglish, 300);
  for (const char* font : {"opentype/ebgaramond/EBGaramond08-Regular.otf", "truetype/crosextra/Carlito-BoldItalic.ttf",
                           "truetype/gentium-basic/GenBkBasB.ttf"})
    for (const int pixels : {42, 50, 100})
      for (const char16_t mark : {u'.', u','})
        for (const bool on_line : {true, false}) {
          CutLetter cut = cut_letter(Face(kFontFolder + "../" + font, pixels), mark);
          // With all lines zero the place on the line tells nothing, so the shape alone must be
          // enough.
          CSEL_GLYPH glyph{glyph_sample_mask(PIXELS(&cut.image), on_line ? cut.lines : GlyphLines{})};
          const GlyphZones zones = csel_extract_features(glyph, *csel_state().tables).zones;
          EXPECT_EQ(csel_dot_comma(glyph, zones), mark) << font << ' ' << pixels << ' ' << on_line;
          EXPECT_EQ(csel_dot_comma(glyph, {}), 0);
        }
}

TEST_F(CselEngineTest, ReadsGlyphsTheSameAfterAnyOther) {
  const auto start = [] { csel_zone_setup(csel_state(), kEnglish, 300); };
  const auto best = [](const CSEL_LIST& list) { return std::pair(list.entries[0].code, list.entries[0].distance); };
  std::vector<CutLetter> letters;
  for (const int pixels : {34, 38, 42, 46, 50, 54}) {
    const Face face(kFontFolder + "../truetype/gentium-basic/GenBkBasB.ttf", pixels);
    for (char32_t letter = U'!'; letter <= U'~'; ++letter) letters.push_back(cut_letter(face, letter));
  }
  std::vector<std::pair<uint16_t, uint8_t>> alone;
  for (CutLetter& letter : letters) {
    start();
    alone.push_back(best(read(letter.image, letter.lines)));
  }
  start();
  // Now the zone is set up once for all glyphs, not before each as above. In the second round
  // every glyph has been read before, so whatever is remembered of earlier glyphs must change
  // neither a code nor a distance.
  for (int round = 0; round < 2; ++round)
    for (std::size_t i = 0; i < letters.size(); ++i)
      EXPECT_EQ(best(read(letters[i].image, letters[i].lines)), alone[i]) << i;
}

TEST_F(CselEngineTest, ReadsDigitsAmongDigitsAndLettersAmongLetters) {
  const Face face(kFontFolder + "../truetype/gentium-basic/GenBkBasB.ttf", 46);
  // The content decides between look-alikes: a drawn l is read as 1 among digits, and a drawn 1 as
  // l among letters. A comma stays a comma in numeric content.
  const struct {
    char32_t drawn;
    CselContent content;
    char read;
  } cases[] = {{U'l', CselContent::numeric, '1'}, {U'O', CselContent::numeric, '0'},
               {U'7', CselContent::numeric, '7'}, {U'1', CselContent::alphabetic, 'l'},
               {U',', CselContent::numeric, ','}, {U'a', CselContent::alphabetic, 'a'}};
  for (const auto& [drawn, content, code] : cases) {
    csel_zone_setup(csel_state(), kEnglish, 300, content);
    CutLetter cut = cut_letter(face, drawn);
    EXPECT_EQ(read(cut.image, cut.lines).entries[0].code, code);
  }
}

TEST_F(CselEngineTest, NeverTakesWholeCharactersForParts) {
  csel_zone_setup(csel_state(), kEnglish, 300);
  CImage bar(30, 4, 1);
  // The ink is a 4 by 4 square with ten empty columns to its left and sixteen to its right, up at
  // the ascender.
  bar.SetRect(tagRECT{10, 0, 14, 4});
  CSEL_GLYPH glyph{glyph_sample_mask(PIXELS(&bar), {.baseline = 30, .mean = 10, .ascender = 0, .descender = 40})};
  for (const bool strict : {false, true}) {
    glyph.strict = glyph.smooth = strict;
    const CSEL_FEATURES features = csel_extract_features(glyph, *csel_state().tables);
    const CSEL_LIST list = csel_recognise_glyph(glyph, features, nullptr, csel_state());
    const auto entries = std::span(list.entries).first(list.count);
    // The join code must be among the answers when the glyph is not strict, and absent when it is.
    EXPECT_EQ(std::ranges::find(entries, kJoinCode, &CSEL_ENTRY::code) == entries.end(), strict);
  }
}

TEST_F(CselEngineTest, KnowsRepeatedGlyphsByTheirShape) {
  // The cache is on just for this reading, which leaves one recent glyph behind. The flag is a
  // global, so it has to be reset for the tests that follow.
  csel_quick_cache = 1;
  csel_zone_setup(csel_state(), kEnglish, 300);
  CutLetter cut = cut_letter(Face(kFontFolder + "../truetype/gentium-basic/GenBkBasB.ttf", 46), U'e');
  EXPECT_EQ(read(cut.image, cut.lines).entries[0].code, 'e');
  csel_quick_cache = 0;
  EXPECT_EQ(csel_state().recent.size(), 1u);

  CSEL_WORK_RECORD work;
  work.glyph = {glyph_sample_mask(PIXELS(&cut.image), cut.lines)};
  work.features = csel_extract_features(work.glyph, *csel_state().tables);
  work.steps = csel_proto_setup(work.features);
  work.aspect_percent = 100;
  // The widening adds up: unchanged, then 3 columns wider, then 4. Up to 3 the glyph is still
  // known; at 4 the lookup says no, yet quick_class still holds the class of e.
  for (const auto& [wider, known] : {std::pair{0, true}, {3, true}, {1, false}}) {
    work.glyph.width += wider;
    CSEL_WORK_RECORD other = work;
    EXPECT_EQ(csel_quick_lookup(other, csel_state()), known) << wider;
    EXPECT_EQ(csel_state().classes().codes[other.quick_class], 'e');
  }
  csel_recent_find_zone(work, csel_state());
  EXPECT_EQ(work.decision, 'e');
  csel_zone_setup(csel_state(), kEnglish, 300);
  EXPECT_FALSE(csel_quick_lookup(work, csel_state())) << "another page";
}

/// Exactly as the glyph is.
CSEL_PROTOTYPE prototype_of(const CSEL_FEATURES& features) {
  CSEL_PROTOTYPE prototype{.aspect = features.aspect};
  std::ranges::transform(kZonePairs, prototype.zone_pairs.begin(), [&](const ZonePair& pair) {
    return static_cast<uint8_t>(csel_zone_step(features.zones[pair.high]) << 4 |
                                csel_zone_step(features.zones[pair.low]));
  });
  return prototype;
}

TEST_F(CselEngineTest, TellsLookAlikesByPrototypesOfTheirOwn) {
  csel_zone_setup(csel_state(), kEnglish, 300);
  CutLetter cut = cut_letter(Face(kFontFolder + "../truetype/gentium-basic/GenBkBasB.ttf", 42), U'l');
  ASSERT_EQ(read(cut.image, cut.lines).entries[0].code, 'l');
  CSEL_GLYPH glyph{glyph_sample_mask(PIXELS(&cut.image), cut.lines)};
  CselLanguage tables = *csel_state().tables;
  const std::array prototypes{prototype_of(csel_extract_features(glyph, tables))};
  const std::array<int16_t, 1> thresholds{100};
  csel_state().tables = &tables;
  tables.small_capitals = {{prototypes, thresholds}};
  EXPECT_EQ(read(cut.image, cut.lines).entries[0].code, 'I');
  // The same prototype now stands in two sets. The first set alone turned l into I; with the
  // second matching as well the answer is 1, so the later set prevails.
  tables.small_capitals.push_back(tables.small_capitals[0]);
  EXPECT_EQ(read(cut.image, cut.lines).entries[0].code, '1');
}

TEST_F(CselEngineTest, AnswersClassesThatAreTakenForOneAnother) {
  csel_zone_setup(csel_state(), kEnglish, 300);
  CImage cross(40, 40, 1);  // like no letter
  for (const tagRECT& stroke : {tagRECT{0, 0, 40, 3}, {0, 12, 40, 15}, {0, 24, 40, 27}, {0, 37, 40, 40}})
    cross.SetRect(stroke);
  const GlyphLines lines{.baseline = 40, .mean = 10, .ascender = 0, .descender = 50};
  CSEL_GLYPH glyph{glyph_sample_mask(PIXELS(&cross), lines)};
  CselLanguage tables = *csel_state().tables;
  const std::array prototypes{prototype_of(csel_extract_features(glyph, tables))};
  const std::array members{tables.classes.class_of('a'), tables.classes.class_of('e')};
  // Every class is mapped to node 0, and node 0 leads to the classes of a and e, so one match on
  // the node has to give both, in that order.
  const std::array<uint16_t, 1> nodes{0};
  csel_state().tables = &tables;
  tables.classes.nodes_of_class.assign(tables.classes.codes.size(), nodes);
  for (const int16_t adjustment : {0, 200}) {  // a sure match, and a near one
    // The drawing lies at distance 0 from its prototype, which is 100 below the threshold.
    // Adjustment 0 leaves it at -100, a sure match; 200 lifts it to 100, which is only near.
    const std::array limits{CSEL_LIMITS{.negated_threshold = -100, .adjustment = adjustment}};
    tables.classes.classes_of_node = {members};
    tables.classes.node_prototypes = {};
    tables.classes.node_prototypes.add_class(prototypes, limits);
    const CSEL_LIST list = read(cross, lines);
    EXPECT_EQ(list.entries[0].code, 'a');
    EXPECT_EQ(list.entries[1].code, 'e');
  }
}

TEST_F(CselEngineTest, ReadsRecords) {
  CutLetter cut = cut_letter(Face(kFontFolder + "../truetype/gentium-basic/GenBkBasB.ttf", 46), U'a');
  CselStream stream;
  const auto pass = [&](CSEL_RECORD record) {
    stream.fx_record(record);
    stream.cs_record(record);
    return record.list.count > 0 ? record.list.entries[0].code : 0;
  };
  const CSEL_RECORD glyph{.glyph = {glyph_sample_mask(PIXELS(&cut.image), cut.lines)}};
  // A glyph needs an open zone, a zone can't begin inside another, and a page can't end twice;
  // each breach halts.
  EXPECT_THROW(pass(glyph), engine_halt);
  pass({.code = kCselBeginZone});
  EXPECT_EQ(pass(glyph), 'a');
  EXPECT_THROW(pass({.code = kCselBeginZone}), engine_halt);
  pass({.code = kCselEndPage});
  EXPECT_THROW(pass({.code = kCselEndPage}), engine_halt);
}

TEST_F(CselEngineTest, ReadsOnLinesWithoutHeight) {
  csel_zone_setup(csel_state(), kEnglish, 38);
  CImage speck(1, 1, 1);
  speck.SetRect();
  // Baseline and ascender both lie at row 1, so the height between them is zero, and an answer
  // must still come.
  EXPECT_GT(read(speck, {.baseline = 1, .mean = 0, .ascender = 1, .descender = 2}).count, 0);
}

TEST_F(CselEngineTest, NamesTheFileThatIsMissingOrDamaged) {
  const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "csel_engine_test";
  std::filesystem::create_directories(folder);
  const auto copy = [&](const std::string& name) {
    std::filesystem::copy_file(data_file(name), folder / name, std::filesystem::copy_options::overwrite_existing);
  };
  for (const char* name : {"tvengb.bin", "tvengf.bin", "tvengp.bin", "tvengz.bin"}) copy(name);
  std::ifstream file(folder / "tvengz.bin", std::ios::binary);
  const std::string header(std::istreambuf_iterator<char>(file), {});
  ASSERT_NE(header.find("\n\r\n\r\n\r\n\r"), header.npos);
  // The number of blocks, and the first block of the files that have only one
  const std::size_t count = header.find("\n\r\n\r\n\r\n\r") + 8 + 11;
  // A block count of four bytes and one index entry of six, an offset and a size, come before the
  // only block.
  const std::size_t block = count + 10;

  // The bytes overwrite the file from the place given. 0x9D is odd and makes the table's offset
  // odd; 0x7FFE is even and passes that check, but puts the table's end outside the block. The
  // single zero byte is built with a count, because a literal would end at the zero and leave
  // nothing to write.
  const struct {
    const char* name;
    std::size_t at;
    std::string bytes;
    const char* complaint;
  } cases[] = {
      {"tvengz.bin", count, std::string(1, '\0'), "has a wrong number of blocks"},
      {"tvengb.bin", count, "\x33", "has a wrong number of blocks"},
      {"tvengf.bin", count + 4, "\x7F\x7F", "is cut short"},
      {"tvengp.bin", block + 2, "\x9D", "has a table at an odd place"},
      {"tvengp.bin", block + 2, "\xFE\x7F", "has a table that ends outside its block"},
      {"tvengz.bin", block + 90, "\x06", "has a wrong number of class lists"},
  };
  // Frees the state first so that the setup reads the files again, now from the test's folder.
  // Returns the message of the halt, or an empty string when the tables load.
  const auto complaint = [&] {
    const SettingsOverride setting{{"data_folder", folder.string()}};
    csel_state_free(csel_state());
    try {
      csel_zone_setup(csel_state(), kEnglish, 300);
    } catch (const engine_halt& halt) {
      return std::string(halt.what());
    }
    return std::string();
  };
  EXPECT_EQ(complaint(), "");
  for (const auto& [name, at, bytes, expected] : cases) {
    std::fstream damaged(folder / name, std::ios::binary | std::ios::in | std::ios::out);
    damaged.seekp(static_cast<std::streamoff>(at));
    // Flushed because the stream is still open while the setup reads the file.
    damaged << bytes << std::flush;
    EXPECT_TRUE(complaint().ends_with((folder / name).string() + ' ' + expected))
        << complaint() << ", not " << expected;
    copy(name);
  }
  std::filesystem::remove_all(folder);
  EXPECT_NE(complaint().find("can't be opened"), std::string::npos);
}

}  // namespace
}  // namespace tevk

/*
 * Drives the classifier plugin from model files on disk to the text of its choices. The fixture
 * makes a folder, points a setting to it and prepares one cell with a bar of 4 by 12 pixels; tests
 * write or remove model files, open the plugin with some languages and read the cell. As the two
 * characters in the models share one shape, the answer depends on the languages alone. Cell, notes
 * and plugin last for a whole test, so repeated readings show what is kept between pages.
 */
#include "engine/fwx/fwx_source.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "engine/fwx/files/model_files.h"
#include "engine/model/groups/cell_images.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "host/base/errors.h"
#include "host/base/settings.h"

namespace tevk {
namespace {

// Languages are numbered differently by the caller and in the files: 0 here is number 1 there, 2
// is 3, and 11 is 37.
constexpr uint32_t kEnglish[] = {0};

class FwxSource : public testing::Test {
 protected:
  void SetUp() override {
    // The path is the same for each test, so files left by an earlier run have to go first.
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    set_setting("data_folder", folder.string());
    result.first_group = group_init();
    result.group_count = 1;
    result.box = {50, 50, 54, 62};
    groups.append_at_end(result.first_group);
    image.allocate(4, 12, 1);
    // The four high bits of the byte are the four pixels of the row, which fills the width of the
    // image.
    for (int y = 0; y < 12; ++y) image.image_data(0, y)[0] = 0xF0;
  }
  void TearDown() override {
    // The plugin is closed first, so that the next test starts without the models of this one.
    plugin.close();
    remove_setting("data_folder");
    std::filesystem::remove_all(folder);
    group_list_clear(groups);
  }

  /// Files of English with only ½ and French with only ¼, which both look like a bar.
  void write_models(uint32_t attributes = 0) const {
    // Each file is complete once its stream is destroyed, at the latest when the method returns,
    // so a test can open the plugin right after it.
    const auto file = [&](const char* name) { return std::ofstream(folder / name, std::ios::binary); };
    file("charsettable.chr") << "CHARSETS=S, TABLE={\"";
    constexpr uint16_t kQuarter = 188, kHalf = 189;
    FWX_SHAPE_FILE shapes{.code_page = 1252};
    FWX_BITMAP bitmap(4, 12);
    std::ranges::fill(bitmap.pixels, 1);
    for (const uint16_t code : {kQuarter, kHalf}) {
      shapes.characters.classes.push_back({.code = code, .attributes = kFwxAlwaysActive | attributes});
      FWX_PROTOTYPE bar{.code = code, .threshold = 60, .size = 0x40 + 2};
      // Both prototypes get the bits of a bitmap as large as the cell and full of ink, so they fit
      // it equally well.
      bar.bits = fwx_cell_template_prepare(bitmap)->bits;
      shapes.templates[0].prototypes.push_back(bar);
    }
    auto shape_file = file("latin1.shp");
    fwx_write_shapes(shape_file, shapes);
    const auto write_language = [&](const char* name, int number, int index) {
      FWX_LANGUAGE_FILE language{.code_page = 1252, .number = number};
      language.characters.classes = {shapes.characters.classes[index]};
      auto language_file = file(name);
      fwx_write_language(language_file, language);
    };
    write_language("english.lng", 1, 1);
    write_language("french.lng", 3, 0);
  }

  // Joins the choices with spaces in their order. The notes go along with each call, so a second
  // reading of the cell can use what the first one found out.
  std::u16string reading() {
    SLIST<CHOICE> choices;
    plugin.classify({.result = result, .groups = groups, .image = &image, .notes = &notes}, choices);
    std::u16string text;
    for (const CHOICE* choice : choices) text += (text.empty() ? u"" : u" ") + std::u16string(choice_codes(*choice));
    choice_list_clear(choices);
    return text;
  }

  const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "fwx_source";
  const ClassifierPlugin plugin = fwx_plugin();
  CHAR_RESULT result;
  DLIST<CHAR_GROUP> groups;
  PIXELS image;
  CellNotes notes;
};

TEST_F(FwxSource, NamesTheFileThatItCantUse) {
  // Gives the name of the file at fault, or an empty text if opening went well. The message of the
  // exception is taken to be a path.
  const auto failure = [this] {
    try {
      plugin.open({.resolution = 300, .languages = kEnglish});
    } catch (const engine_halt& halt) {
      return std::filesystem::path(halt.what()).filename().string();
    }
    return std::string();
  };
  EXPECT_EQ(failure(), "charsettable.chr");
  EXPECT_EQ(reading(), u"");
  write_models();
  std::filesystem::resize_file(folder / "latin1.shp", 500);
  EXPECT_EQ(failure(), "latin1.shp");
  write_models();
  EXPECT_EQ(failure(), "") << "once the files are there";
  EXPECT_EQ(reading(), u"1/2");
}

TEST_F(FwxSource, ReadsLanguagesWithoutAFileOfTheirOwn) {
  write_models();
  std::filesystem::remove(folder / "english.lng");
  EXPECT_EQ(plugin.open({.resolution = 300, .languages = kEnglish}), CHOICE_SOURCE::FWX);
  // English without its file sets no limits, so ¼ is answered too. That holds for the pair below
  // as well, though French alone would allow only ¼.
  EXPECT_EQ(reading(), u"1/4 1/2");
  constexpr uint32_t kBoth[] = {0, 2};
  EXPECT_EQ(plugin.open({.resolution = 300, .languages = kBoth}), CHOICE_SOURCE::FWX);
  EXPECT_EQ(reading(), u"1/4 1/2") << "beside one that has a file";
}

TEST_F(FwxSource, TakesTheLettersOfALanguageWithoutFileFromTheTable) {
  constexpr uint32_t kIrish[] = {11};
  write_models(kFwxAccents);
  EXPECT_EQ(plugin.open({.resolution = 300, .languages = kIrish}), CHOICE_SOURCE::FWX);
  EXPECT_EQ(reading(), u"1/4 1/2") << "any letter, as long as nothing tells which";
  // The code bd is 189, the ½, so only that one is left.
  std::ofstream(folder / "charsettable.chr") << "CHARSETS=S, TABLE={\"Irish\" 0, 37, 0,\nbd, 1/2\n\",\"\"";
  // The other resolution makes the plugin read its files again and find the new table; with the
  // same one nothing would be read.
  EXPECT_EQ(plugin.open({.resolution = 200, .languages = kIrish}), CHOICE_SOURCE::FWX);
  EXPECT_EQ(reading(), u"1/2");
}

TEST_F(FwxSource, ReadsCellsAndWritesFractionsOut) {
  write_models();
  ASSERT_EQ(plugin.open({.resolution = 300, .languages = kEnglish}), CHOICE_SOURCE::FWX);
  EXPECT_EQ(reading(), u"1/2");
  // With the shapes gone, an open that succeeds can't have read them. The one at 200 has to read
  // them and fails.
  std::filesystem::remove(folder / "latin1.shp");
  EXPECT_EQ(plugin.open({.resolution = 300, .languages = kEnglish, .new_page = true}), CHOICE_SOURCE::FWX)
      << "nothing is read again";
  EXPECT_EQ(reading(), u"1/2");
  EXPECT_THROW(plugin.open({.resolution = 200}), engine_halt) << "coarse pages have other settings";
}

TEST_F(FwxSource, ReadsAPageWithItsOwnLanguagesWhateverWasReadBefore) {
  write_models();
  constexpr uint32_t kFrench[] = {2}, kBoth[] = {0, 2}, kOtherWay[] = {2, 0};
  // Opens a new page and reads the cell three times; the later readings must not differ from the
  // first.
  const auto read_page = [&](std::span<const uint32_t> languages) {
    EXPECT_EQ(plugin.open({.resolution = 300, .languages = languages, .new_page = true}), CHOICE_SOURCE::FWX);
    const std::u16string first = reading();
    for (int again = 0; again < 2; ++again) EXPECT_EQ(reading(), first) << "by what is known of the pixels";
    return first;
  };
  const std::u16string both = read_page(kBoth);
  // Both fractions and the space between them make 3 + 1 + 3 characters, whichever comes first.
  EXPECT_EQ(both.size(), 7u) << testing::PrintToString(both);
  // Without new_page this is a zone of the page before, which keeps both languages.
  plugin.open({.languages = kFrench});
  EXPECT_EQ(reading(), both) << "the language of a zone is one of the page's";
  // The pixels are the same as on the page before, so notes kept from it must not bring back ¼.
  EXPECT_EQ(read_page(kEnglish), u"1/2");
  EXPECT_EQ(read_page(kFrench), u"1/4");
  EXPECT_EQ(read_page(kOtherWay), both);
}

}  // namespace
}  // namespace tevk

/*
 * Writes shape and language files into strings, loads them again and looks at the global model
 * that results. Each test has the engine started before it and shut down after it, as loaded files
 * stay in the engine until then. Shapes come first and languages are added to them; the tests also
 * load in the wrong order of events, cut files short and read the table of character sets.
 */
#include "engine/fwx/files/model_files.h"

#include <gtest/gtest.h>

#include <sstream>

#include "engine/fwx/files/charset_table.h"
#include "engine/fwx/fwx_engine.h"
#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

FWX_CLASS character(uint16_t code, uint32_t attributes = kFwxAlwaysActive) {
  return {.code = code, .attributes = attributes};
}

// The same characters go into shapes and language. The capital C has no attributes and is reached
// only as the alias of c; 0xEC has no class, so the second variant of f can't be complete.
FWX_CHARACTERS some_characters() {
  FWX_CHARACTERS characters{.groups = {{.key = 'l', .members = {'1', 'l'}}}};
  characters.classes = {character('f'), character('i'), character('c'), character('C', 0), character('l')};
  characters.classes[2].alias = 'C';
  characters.classes[4].group = 'l';
  characters.classes[0].variants = {{.codes = "fi"}, {.codes = "f\xEC"}};
  return characters;
}

class ModelFiles : public testing::Test {
 protected:
  void SetUp() override { ASSERT_EQ(fwx_init(), 0); }
  void TearDown() override { fwx_shutdown(); }

  static std::string shapes(int code_page = 1252) {
    std::ostringstream file;
    fwx_write_shapes(file, {.code_page = code_page, .characters = some_characters(), .templates = {}, .nets = {}});
    return file.str();
  }
  static std::string english() {
    std::ostringstream file;
    fwx_write_language(file, {.code_page = 1252, .number = 1, .characters = some_characters()});
    return file.str();
  }
  // Loading shapes gives 0 on success, loading a language gives its number, and failures of both
  // are below 0. Comparing a language with 0 would therefore be wrong.
  static int load_shapes(const std::string& text) {
    std::istringstream file(text);
    return fwx_load_shapes(file);
  }
  static int load_language(const std::string& text) {
    std::istringstream file(text);
    return fwx_load_language(file);
  }
};

TEST_F(ModelFiles, LanguageLoadedLastTellsWhatMayBeAnswered) {
  ASSERT_EQ(load_shapes(shapes()), 0);
  EXPECT_EQ(fwx_code_page(), 1252);
  EXPECT_EQ(fwx_current_model().language, 0);
  ASSERT_EQ(load_language(english()), 1);
  const FWX_MODEL& model = fwx_current_model();
  EXPECT_EQ(model.language, 1);
  EXPECT_TRUE(model.active['c']);
  EXPECT_FALSE(model.active['C']);
  EXPECT_TRUE(model.usable['C']) << "c stands for it";
  EXPECT_FALSE(model.usable['x']);
  // Positions in a group count from 1: l is members[1] and has position 2.
  EXPECT_EQ(model.classes['l']->position, 2);
  EXPECT_EQ(fwx_group('l')->members[0], '1');
  const auto& variants = model.classes['f']->variants;
  EXPECT_EQ(variants[0].codes, "fi");
  EXPECT_EQ(variants[0].flags, 0);
  EXPECT_NE(variants[1].flags, 0) << "one of its letters is missing";
}

TEST_F(ModelFiles, LettersOfSeveralLanguagesMayBeAnswered) {
  ASSERT_EQ(load_shapes(shapes()), 0);
  ASSERT_EQ(load_language(english()), 1);
  std::ostringstream french;
  fwx_write_language(french,
                     {.code_page = 1252, .number = 3, .characters = {.classes = {character('c', 0), character(0xE9)}}});
  ASSERT_EQ(load_language(french.str()), 3);
  EXPECT_TRUE(fwx_current_model().active[0xE9]);
  EXPECT_TRUE(fwx_current_model().active['c']);
  EXPECT_TRUE(fwx_current_model().usable['C']);
}

TEST_F(ModelFiles, ShapesMustBeForgottenBeforeOthersAreRead) {
  ASSERT_EQ(load_shapes(shapes()), 0);
  // Even shapes of another code page are turned down while some are loaded; they don't replace
  // them.
  EXPECT_EQ(load_shapes(shapes(1251)), kFwxShapesLoaded);
  fwx_unload_shapes();
  EXPECT_EQ(load_shapes(shapes(1251)), 0);
  EXPECT_EQ(fwx_code_page(), 1251);
  fwx_begin_recognition(300);
  EXPECT_EQ(load_language(english()), kFwxRefused);
}

TEST_F(ModelFiles, DamagedFilesLeaveNothingBehind) {
  const std::string whole = shapes();
  // The lengths reach from an empty file to one that lacks only its last byte. A code page of 0
  // after each try shows that no half-read model remains, which the full load after the loop
  // relies on.
  for (const std::size_t length : {0UL, 10UL, 100UL, whole.size() / 2, whole.size() - 1}) {
    EXPECT_LT(load_shapes(whole.substr(0, length)), 0) << length;
    EXPECT_EQ(fwx_code_page(), 0);
  }
  ASSERT_EQ(load_shapes(whole), 0);
  // A failed language leaves the shapes in place and the current language at 0.
  EXPECT_LT(load_language(english().substr(0, english().size() - 1)), 0);
  EXPECT_EQ(fwx_current_model().language, 0);
  EXPECT_LT(load_language(whole), 0) << "no language";
}

TEST_F(ModelFiles, CharsetTableListsLetters) {
  const auto load = [](const char* text) {
    std::istringstream file(text);
    return fwx_load_charset_table(file);
  };
  EXPECT_EQ(load("CHARSETS=T, TABLE={\""), kFwxNotACharsetTable);
  EXPECT_EQ(load(""), kFwxNotACharsetTable);
  // Codes are hexadecimal: 41 and E1 before the "," line become the letters, and 4A behind it a
  // rare letter. The two failed tries above don't count as a loaded table, or this one would be
  // refused like the last one below.
  ASSERT_EQ(load("CHARSETS=S, TABLE={\"Irish\" 0, 37, 0,\n41, A\nE1, a'\n\",\"\n4A, J\n\"Basque\" 0, 90, 0,\n\",\"\""),
            0);
  ASSERT_EQ(fwx_charsets().size(), 1U) << "there is no language 90";
  EXPECT_EQ(fwx_charsets()[0].name, "Irish");
  EXPECT_EQ(fwx_charsets()[0].number, 37);
  EXPECT_EQ(fwx_charsets()[0].letters, (std::vector<uint8_t>{0x41, 0xE1}));
  EXPECT_EQ(fwx_charsets()[0].rare_letters, std::vector<uint8_t>{0x4A});
  EXPECT_EQ(load("CHARSETS=S"), kFwxCharsetTableLoaded);
}

}  // namespace
}  // namespace tevk

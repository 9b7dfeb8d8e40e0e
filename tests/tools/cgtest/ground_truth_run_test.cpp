/*
 * Draws a small page, reads it with the whole engine and checks what the plugged-in ground truth
 * run does along the way. The tests steer it through global parameters: what to compare with,
 * where to write, and which extras to save. These have to be set before read_page(), since the
 * comparison happens during recognition. Results come back as the page's text, as files whose
 * names start with arg_o, and as counters read from one of those files.
 */
#include "tools/cgtest/ground_truth_run.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "engine/debug/ground_truth.h"
#include "engine/face/exports.h"
#include "engine/model/files/box_file.h"
#include "engine/params/accuracy.h"
#include "engine/params/pipeline.h"
#include "host/base/host_parameters.h"
#include "host/base/settings.h"
#include "host/page/page.h"
#include "tools/cgtest/diff_session.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

class GroundTruthRun : public testing::Test {
 protected:
  void SetUp() override { plug_in_ground_truth_run(); }
  // The parameters are global and would steer the next test of the same process, so each goes back
  // to its neutral value and the run is unplugged.
  void TearDown() override {
    set_ground_truth_run(nullptr);
    for (ARRAY_THRESHOLD* path : {&arg_t, &arg_o, &arg_p, &_arg_gt}) *path = "";
    teeout_co = 0;
    diffstr_refine_noise = teeout_cheats = teeout_txt = 0;
  }

  /// The text that was read. Specks stand under the first line where they are told to.
  static std::string read_page(std::initializer_list<int> specks = {}) {
    CImage image(1400, 500, 1, 300);
    const Face face(kFontFolder + "dejavu/DejaVuSerif.ttf", 50);
    face.draw(image, 100, 120, U"The old house stood near");
    face.draw(image, 100, 200, U"the river for many years");
    face.draw(image, 100, 280, U"before anybody came back");
    // Small squares just below y = 120, where the first line is drawn, so that they lie close to
    // its letters.
    for (const int x : specks) image.SetRect(tagRECT{x, 123, x + 4, 127});
    CPage page;
    page.load(std::move(image));
    EXPECT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr), 0);
    EXPECT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &page.GetLetters(), nullptr), 0);
    return page.GetLetters().ToUtf8();
  }

  // Writes the reference as plain text and makes it the one that later calls of read_page() are
  // compared with.
  static void compare_with(const std::string& text) {
    arg_t = testing::TempDir() + "truth.txt";
    std::ofstream(arg_t.text()) << text;
  }

  /// The counters that the last run wrote, by name.
  static std::map<std::string, int> counters(bool with_cells) {
    std::ifstream file(arg_o.text() + ".gt.ndo");
    std::istringstream names(DIFF_SESSION::names_text(with_cells));
    std::map<std::string, int> found;
    std::string name;
    for (int value; names >> name && file >> value;) found[name] = value;
    return found;
  }
};

TEST_F(GroundTruthRun, CountsTheWordsOfEachPageThatWasRead) {
  arg_o = testing::TempDir() + "compared";
  // One word of the 5 + 5 + 4 = 14 differs: "horse" for the "house" on the page. That leaves 13
  // right, and as the order of words is unharmed, z_ok still reaches 14.
  compare_with("The old horse stood near\nthe river for many years\nbefore anybody came back\n");
  const std::string text = read_page();
  std::map<std::string, int> found = counters(false);
  EXPECT_EQ(found["w_gttotal"], 14);
  EXPECT_EQ(found["w_ok"], 13);
  EXPECT_EQ(found["w_err_total"], 1);
  EXPECT_EQ(found["z_ok"], 14);
  EXPECT_NE(_Info_diffstr_output_kx.text().find("13\t14"), std::string::npos);

  // The old file has to go first, or its presence would hide whether the second run wrote one.
  std::filesystem::remove(arg_o.text() + ".gt.ndo");
  arg_t = testing::TempDir() + "no_such_file.txt";
  EXPECT_EQ(read_page(), text) << "comparing changes nothing";
  EXPECT_FALSE(std::filesystem::exists(arg_o.text() + ".gt.ndo")) << "there was nothing to compare with";
}

TEST_F(GroundTruthRun, ComparesWithAPageThatWasReadBefore) {
  arg_o = testing::TempDir() + "saved";
  // The first run has no reference and only saves the page. The second doesn't save, so it can't
  // overwrite the file that it is compared with.
  teeout_co = 1;
  const std::string text = read_page();
  teeout_co = 0;
  arg_t = arg_o.text() + ".co.cg";
  EXPECT_EQ(read_page(), text);
  std::map<std::string, int> found = counters(true);
  EXPECT_EQ(found["w_ok"], 14);
  EXPECT_EQ(found["w_err_total"], 0);
  EXPECT_EQ(found["g_gttotal"], found["g_ok"]);
  // The page has 61 letters. The bound leaves room for cells that hold more than one of them.
  EXPECT_GT(found["g_ok"], 50);
}

TEST_F(GroundTruthRun, DrawsWhatDiffersWhenPagesAreShown) {
  const std::filesystem::path folder = testing::TempDir() + "differences";
  // The folder must exist and be empty, since the test looks at what gets written there.
  std::filesystem::remove_all(folder);
  std::filesystem::create_directory(folder);
  const SettingsOverride debug({{"debug_folder", folder.string()}});
  compare_with("The old horse stood near\nthe river for many years\nbefore anybody came back\n");
  read_page();
  EXPECT_TRUE(std::filesystem::is_empty(folder)) << "nobody wants to see them";
  // Pictures are drawn only while pages are to be shown. The value is global, so it is put back
  // right after the run.
  tevk_show_page = 4;
  read_page();
  tevk_show_page = 0;
  const std::filesystem::directory_iterator files(folder);
  const auto is_of_words = [](const auto& file) {
    return file.path().string().find("words_that_differ") != std::string::npos;
  };
  EXPECT_EQ(std::count_if(begin(files), end(files), is_of_words), 1);
}

TEST_F(GroundTruthRun, SavesThePageWithoutWhatTheReferenceDoesNotKnow) {
  arg_o = testing::TempDir() + "refined";
  _arg_gt = testing::TempDir() + "confirmed.cg";
  compare_with("The old house stood\nthe river for many years\nbefore anybody came back\n");
  // The reference lacks "near". Setting _arg_gt takes such words out of the page itself, not just
  // out of the saved file, so the text that comes back lacks it too.
  const std::string left = read_page();
  EXPECT_EQ(left.find("near"), std::string::npos) << left;
  EXPECT_NE(left.find("river for many years"), std::string::npos) << left;

  // Now the saved page is the reference and nothing is taken out. The word "near" is back in the
  // text and counts as added, while the 13 others match.
  arg_t = _arg_gt.text();
  _arg_gt = "";
  EXPECT_NE(read_page().find("near"), std::string::npos);
  std::map<std::string, int> found = counters(true);
  EXPECT_EQ(found["w_ok"], 13);
  EXPECT_EQ(found["w_add"], 1);
}

TEST_F(GroundTruthRun, ReadsKnownLettersWithoutTheirSpecks) {
  arg_o = testing::TempDir() + "specks";
  const std::string text = "The old house stood near\nthe river for many years\nbefore anybody came back\n";
  compare_with(text);
  diffstr_refine_noise = 1;
  // Six specks, 97 apart, spread along the first line. With the letters known from the reference,
  // the text must come out as if they weren't there.
  EXPECT_EQ(read_page({147, 244, 341, 438, 535, 632}), text);
  EXPECT_EQ(counters(false)["w_rn_worse"], 0);
}

TEST_F(GroundTruthRun, ReadsWordsByTheLettersOfABoxFile) {
  // Looks up arg_o when it is called, so the same names lead to the second run's files once arg_o
  // has changed.
  const auto written = [](const char* name) {
    std::stringstream text;
    text << std::ifstream(arg_o.text() + name).rdbuf();
    return text.str();
  };
  teeout_cheats = teeout_txt = 1;
  arg_o = testing::TempDir() + "clean";
  const std::string text = read_page();
  EXPECT_EQ(written(".pxy.txt"), text);

  arg_p = arg_o.text() + ".pxy.xy";
  // The first run saved its letters with their boxes. Spaces have no record, so index 4 is the l
  // of "old": T, h, e, o, l.
  std::vector<XY_RECORD> letters = *read_xy_file(arg_p.text());
  ASSERT_EQ(letters[4].code, 'l');
  letters[4].code = 'd';
  write_xy_record_list(arg_p.text(), letters);
  arg_o = testing::TempDir() + "told";
  // "The old" is 7 characters long, so everything after it is kept as it was read.
  const std::string told = "The odd" + text.substr(7);
  EXPECT_EQ(read_page(), told);
  // The engine's own reading is written unchanged, next to the one told by the box file. The page
  // ends up with the latter.
  EXPECT_EQ(written(".pxy.txt"), text);
  EXPECT_EQ(written(".cheat.txt"), told);
}

}  // namespace
}  // namespace tevk

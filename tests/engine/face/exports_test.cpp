/*
 * Calls the library's exported functions as a host program would and checks their answers, from
 * refused arguments to tables parsed inside a user zone. Results come back as a return code,
 * through pointers, or as zones, lines and letters of the page. Starting, stopping and cancelling
 * act on state of the whole process, so the test that cancels also clears the flag. One test runs
 * an outside tool on the built library rather than calling it.
 */
#include "engine/face/exports.h"

#include <gtest/gtest.h>

#include <array>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "engine/colour/layers/mrc_layers.h"
#include "engine/colour/palette_consolidation.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

TEST(Exports, AreAllThatTheLibraryShows) {
  // Resolves the link to the running test program, so the library has to lie in the same
  // directory.
  std::filesystem::path library = std::filesystem::canonical("/proc/self/exe").parent_path() / "libtevk.so";
  // The quotes keep a path with spaces in one piece for the shell, and pclose as deleter ends the
  // pipe when the test returns.
  std::unique_ptr<FILE, int (*)(FILE*)> output(
      popen(("nm -D --defined-only --format=just-symbols '" + library.string() + "'").c_str(), "r"), pclose);
  std::set<std::string> shown;
  // Reads at most 199 characters, which leaves room in name for the closing zero.
  for (char name[200]; fscanf(output.get(), "%199s", name) == 1;) shown.insert(name);
  // Sets are compared, so a new export fails the test just as a missing one does; the list has to
  // change together with the library's interface.
  EXPECT_EQ(shown, (std::set<std::string>{
                       "CancelProcess",      "ColorConsImage",      "ColorConsPalette",  "ConsolidateBG",
                       "CreateHorLineRects", "DeleteMrcInfo",       "DeleteMrcLayers",   "DeleteMrcMemLayers",
                       "DrawPAVUI",          "FreeVornaData",       "GetFrames",         "GetLineNumber",
                       "GetMargins",         "GetMrcLayersNew",     "GetMrcMemLayers",   "GetPAVCtrls",
                       "InitRecognition",    "InitVorna",           "LoadMrcMemLayers",  "LocateVornaZones",
                       "ParseTable",         "Poly2Shapet",         "QuitVorna",         "RemoveIncompleteObjects",
                       "RenderOCRImage",     "ShutdownRecognition", "VornaLineRemoval",  "VornaPCON1",
                       "VornaPostProcess",   "VornaRecognize",      "VornaSegmentation", "VoteLines",
                       "show_page_close",    "show_page_impl",      "show_pav_impl",     "vorna_vp_one"}));
}

TEST(Exports, RefusePagesThatDontLive) {
  // Gives an address where a page once lived: reset() destroys the page, while the storage stays
  // in place until the test ends.
  std::optional<CPage> page(std::in_place);
  CPage* gone = &*page;
  page.reset();
  tagRECT area;
  CLetterCont letters;
  EXPECT_EQ(LocateVornaZones(gone, kAutomaticDescriptor, 0, nullptr, nullptr), kErrInvalidPage);
  EXPECT_EQ(VornaRecognize(gone, nullptr, nullptr, nullptr, &letters, nullptr), kErrInvalidPage);
  EXPECT_EQ(VornaPostProcess(0, gone, 0, 0), kErrInvalidPage);
  EXPECT_EQ(FreeVornaData(nullptr, 0), kErrInvalidPage);
  EXPECT_EQ(GetMargins(gone, &area), kErrInvalidPage);
  // The answer is a line number, so failure is -1 rather than an error code, as 0 could be a real
  // line.
  EXPECT_EQ(GetLineNumber(gone, 0), -1);
}

TEST(Exports, AnswerForAPageWithoutEngineData) {
  CPage page;
  CZone zone;
  zone.SetRect({0, 0, 10, 10});
  page.InsertOCRZone(0, zone);
  tagRECT area;
  // Points at something first, so that the null pointer found after the call must have been
  // written by it.
  tagRECT* rects = &area;
  EXPECT_EQ(GetMargins(&page, &area), kErrEngine);
  EXPECT_EQ(GetFrames(&page, nullptr, nullptr), kErrEngine);
  EXPECT_EQ(GetLineNumber(&page, 0), -1);
  EXPECT_EQ(CreateHorLineRects(&page, &rects), 0);
  EXPECT_EQ(rects, nullptr);
  // Having nothing to free counts as success, and the zone put in by hand survives.
  EXPECT_EQ(FreeVornaData(&page, 0), 0);
  EXPECT_EQ(page.OCRZoneCount(), 1);
}

TEST(Exports, StartAndStopRecognitionAsOftenAsWanted) {
  EXPECT_EQ(InitVorna(), 0);
  EXPECT_EQ(InitRecognition(), 0);
  EXPECT_EQ(ShutdownRecognition(), 0);
  // The second stop finds nothing left to stop and still answers 0, so a caller need not keep
  // count.
  EXPECT_EQ(ShutdownRecognition(), 0);
  EXPECT_EQ(QuitVorna(), 0);

  EXPECT_EQ(CancelProcess(), 0);
  EXPECT_TRUE(run_is_cancelled());
  // The flag outlives this test; left set, it would cancel runs that other tests in the process
  // start.
  clear_cancel();
}

TEST(Exports, RefuseCallsThatLackWhatTheyNeed) {
  CPage page;
  CImage image(60, 40, 1);
  const tagRECT area{10, 10, 30, 30};
  PIXELS pixels(&image);
  std::array<RGB8, 256> palette{};
  uint32_t* counts = nullptr;
  tagRECT* rects = nullptr;
  // Claims one layer but gives no array of layers.
  const MRC_MEM_LAYER_LIST no_files{.count = 1};
  CPage* made = nullptr;
  EXPECT_EQ(VornaLineRemoval(nullptr, nullptr, nullptr, nullptr, 0, 0, nullptr, 0), kErrEngine);
  EXPECT_EQ(VornaSegmentation(nullptr, nullptr, nullptr, nullptr), kErrEngine);
  EXPECT_EQ(RemoveIncompleteObjects(&image, nullptr, 0), kErrEngine);
  EXPECT_EQ(RemoveIncompleteObjects(nullptr, &area, 0), kErrEngine);
  EXPECT_EQ(ConsolidateBG(&page, 0, &image, 20, nullptr), kErrEngine);
  EXPECT_EQ(GetMrcLayersNew(&page, 7, nullptr, nullptr), kErrEngine);
  EXPECT_EQ(LoadMrcMemLayers(&no_files, &made), kErrEngine);
  // From here on the answers are counts or numbers, where 0 or -1 stands for failure in place of
  // kErrEngine.
  EXPECT_EQ(ColorConsImage(nullptr, 0, &pixels, palette.data(), 20, &counts), 0);
  EXPECT_EQ(ColorConsPalette(nullptr, 3, palette.data(), 20), 0);
  EXPECT_EQ(CreateHorLineRects(&page, nullptr), 0);
  EXPECT_EQ(Poly2Shapet(nullptr, &rects), 0);
  EXPECT_EQ(vorna_vp_one(nullptr, 2, 0, nullptr), -1);
  DrawPAVUI(nullptr);
  EXPECT_NE(last_error().message, "");
}

TEST(Exports, FinishZonesWhoseUserZonesAreGone) {
  CPage page;
  page.load(CImage(1500, 400, 1));
  CZone picture;
  picture.type = WT_GRAPHIC;
  picture.SetRect({100, 100, 700, 300});
  page.InsertOCRZone(0, picture);
  // Both the index and the flag point to user zone 0, though the page has no user zones at all.
  picture.user_zone_index = 0;
  picture.Zflags.set(ZoneFlag::User);
  picture.SetRect({800, 100, 1400, 300});
  page.InsertOCRZone(1, picture);
  EXPECT_EQ(VornaPostProcess(0, &page, 0, 0), 0);
  EXPECT_EQ(page.OCRZoneCount(), 2);
}

TEST(Exports, ParseATableOnlyInsideAUserZone) {
  CImage ink(800, 600, 1);
  // Two rules cross near (250, 200); the third, at 550, lies below the user zone added later,
  // which ends at 500.
  ink.SetRect(tagRECT{100, 200, 400, 203});
  ink.SetRect(tagRECT{250, 150, 253, 450});
  ink.SetRect(tagRECT{100, 550, 400, 553});
  CPage page;
  page.Attach(kBilevelImage, std::make_unique<CImage>(ink));
  page.AppendLine({});
  EXPECT_EQ(ParseTable(&page), 0);
  // Without a user zone the line appended above is left as it was.
  EXPECT_EQ(page.LineCount(), 1);
  EXPECT_EQ(page.OCRZoneCount(), 0);

  CZone zone;
  zone.SetRect({50, 100, 300, 500});
  page.InsertUserZone(0, zone);
  EXPECT_EQ(ParseTable(&page), 0);
  // Two and not three: the blank line from before has been replaced, and the rule at 550 is left
  // out.
  ASSERT_EQ(page.LineCount(), 2) << "the rules inside the zone";
  EXPECT_TRUE(page.Line(0).is_horizontal());
  EXPECT_EQ(page.Line(0).x1, 100);
  // The rule runs on to 400 but is cut at the zone's right edge, 300, whose last pixel is 299.
  EXPECT_EQ(page.Line(0).x2, 299);
  EXPECT_TRUE(page.Line(1).is_vertical());
  // The middle of the three columns 250 to 252.
  EXPECT_EQ(page.Line(1).x1, 251);
  ASSERT_EQ(page.OCRZoneCount(), 1);
  EXPECT_EQ(page.OCRZone(0).user_zone_index, 0);

  for (const int x : {60, 150, 500}) {
    LETTER letter;
    letter.code = u'a';
    letter.left = static_cast<uint16_t>(x);
    letter.top = 300;
    letter.width = letter.height = 20;
    page.GetLetters().AddLetter(letter);
  }
  EXPECT_EQ(ParseTable(&page), 0);
  std::vector<int> zones;
  for (const LETTER& letter : page.GetLetters().GetText()) zones.push_back(letter.zone);
  // The letters at 60 and 150 stand inside the zone, which spans 50 to 300, and belong to zone 0;
  // the one at 500 lies outside and gets zone 1.
  EXPECT_EQ(zones, (std::vector{0, 0, 1})) << "the table has its letters";
}

}  // namespace
}  // namespace tevk

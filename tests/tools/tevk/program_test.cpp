// What tevk prints, and the status that it ends with.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <span>
#include <string>

#include "host/image/depth.h"
#include "host/image/files.h"
#include "host/image/rotate.h"
#include "host/image/shapes/ink_parts.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

// Holds what came through the pipe together with the exit status, so that one comparison checks
// both. Errors are part of the output only where the arguments send them there with 2>&1.
struct Outcome {
  std::string output;
  int status;
  bool operator==(const Outcome&) const = default;
};

// GoogleTest finds this by the namespace of Outcome, so it has to stay beside it; without it a
// failure would not show the two fields legibly.
void PrintTo(const Outcome& outcome, std::ostream* out) { *out << outcome.status << ": " << outcome.output; }

/// `before` are commands of the shell.
Outcome run(const std::string& arguments, const std::string& before = "") {
  // The program is looked for beside the test's own binary. The path is absolute, so it still
  // holds after a `cd` in `before`.
  const std::string folder = std::filesystem::canonical("/proc/self/exe").parent_path();
  // Only the path of the program is quoted. The arguments go to the shell as they are, which lets
  // tests use redirections, quotes and further commands.
  FILE* const output = popen((before + "'" + folder + "/tevk' " + arguments).c_str(), "r");
  std::string text;
  // The byte is kept as an int, since as a char the value 255 could not be told from EOF.
  for (int byte = std::fgetc(output); byte != EOF; byte = std::fgetc(output)) text += static_cast<char>(byte);
  // Output is read to its end first; closing earlier could break the pipe while the program still
  // writes.
  const int status = pclose(output);
  // Exit codes run from 0 to 255, so -1 can't be mistaken for one; it means that the shell was
  // ended by a signal.
  return {text, WIFEXITED(status) ? WEXITSTATUS(status) : -1};
}

/// Answers the path of a page with one line of text.
std::string page_with(const std::u32string& text, const std::string& name) {
  CImage image(1000, 200, 1, 300);
  Face(kFontFolder + "liberation/LiberationSans-Regular.ttf", 46).draw(image, 80, 100, text);
  const std::string path = testing::TempDir() + name;
  // An empty string means that the image was saved; otherwise the failure shows the message. A
  // second page of the same name replaces the first.
  EXPECT_EQ(save_image(image, path), "");
  return path;
}

// A page that can't be opened still takes its place: the two form feeds in a row enclose its empty
// text, so later pages keep their number. The others are read all the same, but the status becomes
// 1. With --zones each file is named and its pages count from 1 again.
TEST(Program, TellsPagesApart) {
  const std::string first = page_with(U"The harbour is open.", "first.png");
  const std::string second = page_with(U"The ferry sails again.", "second.png");
  EXPECT_EQ(run(first + " none.png " + second + " 2>/dev/null"),
            (Outcome{"The harbour is open.\n\f\fThe ferry sails again.\n", 1}));
  const Outcome zones = run("--zones " + first + " " + second);
  EXPECT_EQ(zones.status, 0);
  EXPECT_TRUE(zones.output.starts_with("page 1 " + first + "\nzone 0 text ")) << zones.output;
  EXPECT_NE(zones.output.find("\npage 1 " + second + "\nzone 0 text "), std::string::npos) << zones.output;
}

// Mixes short pages with one of 59 lines, so that later pages could be done before earlier ones.
// In the second run tevk works in the background while a loop looks up its children and kills
// them. `kill` fails while there are none, so the loop tries up to 200 times, 5 ms apart, and
// stops at the first success. `wait` then hands on the status of tevk itself, so the outcome
// compares like that of a plain run.
TEST(Program, PrintsPagesInTheirOrder) {
  const std::string quick = page_with(U"The ferry sails again.", "quick.png"), slow = testing::TempDir() + "slow.png";
  CImage image(4000, 5000, 1, 300);
  const Face face(kFontFolder + "liberation/LiberationSans-Regular.ttf", 46);
  for (int y = 200; y < 4900; y += 80) face.draw(image, 200, y, U"The harbour is open, and the boats lie at the quay.");
  ASSERT_EQ(save_image(image, slow), "");
  // The slow page is read by itself first, and that text is what the mixed runs must repeat.
  const std::string line = "The ferry sails again.\n", page = run(slow).output;
  const Outcome all{line + "\f" + page + "tevk: none.png can't be opened: No such file or directory\n\f\f" + line +
                        "\f" + page + "\f" + line,
                    1};
  // Errors join the output here, so the message must stand at the place of its page too.
  const std::string pages = quick + " " + slow + " none.png " + quick + " " + slow + " " + quick + " 2>&1";
  EXPECT_EQ(run(pages), all);
  // Whoever kills a page's process, as the system does where memory is short, only makes it come later. The search for
  // leaks has a process, too.
  EXPECT_EQ(
      run(pages + " & for i in $(seq 200); do kill -9 $(cat /proc/$!/task/$!/children) && break; sleep .005; done "
                  "2>/dev/null; wait $!",
          "ASAN_OPTIONS=detect_leaks=0 "),
      all);
}

TEST(Program, TakesNoLibraryFromTheFolderWhereItIsCalled) {
  const std::string page = page_with(U"The harbour", "library.png"), folder = testing::TempDir() + "libraries";
  std::filesystem::create_directories(folder);
  // This is no library at all. If the loader searched the current folder, tevk would fail to start
  // instead of reading the page.
  std::ofstream(folder + "/libz.so.1") << "none";
  EXPECT_EQ(run(page, "cd '" + folder + "' && "), (Outcome{"The harbour\n", 0}));
}

TEST(Program, TellsHowWordsLook) {
  const Outcome layout = run("--layout " + page_with(U"The harbour", "words.png"));
  // Words are listed in reading order, so the last line is that of "harbour". The search takes the
  // line break before it along, which is why the checks below begin with one.
  const std::size_t last = layout.output.rfind("\nword ");
  ASSERT_NE(last, std::string::npos) << layout.output;
  const std::string word = layout.output.substr(last);
  // The box is left, top, right and bottom. The bottom is 100, the baseline on which page_with()
  // draws, since no letter of the word reaches below it.
  EXPECT_TRUE(word.starts_with("\nword 175 67 330 100 ") && word.ends_with(" harbour\n")) << word;
  // Only the first digit is fixed, so the size may be anything that begins with 3.
  EXPECT_NE(word.find("size=3"), std::string::npos) << word;
}

// Zones must be told in pixels of the scan as it came, not of a page set straight. Across 1400
// columns the tilt moves a line by about 70 pixels, more than the 60 between lines, so a box in
// other coordinates would miss the narrow tolerance.
TEST(Program, TellsWhereTextLiesOnAPageAskew) {
  constexpr double kTilt = 0.05;  // radians
  CImage image(1400, 900, 1, 300);
  const Face face(kFontFolder + "liberation/LiberationSans-Regular.ttf", 46);
  for (int y = 100; y < 700; y += 60) face.draw(image, 100, y, U"The ferry sails again from the old harbour");
  face.draw(image, 100, 700, U"at noon.");  // below the others nothing follows it
  const CImage scan = tilted(to_grey(image), kTilt);
  const std::string path = testing::TempDir() + "askew.png";
  ASSERT_EQ(save_image(scan, path), "");
  I2BOX ink;
  // The expected box is measured on the tilted scan itself, as the union of all its parts of ink.
  for (const InkPart& part : find_ink_parts(ImageCutThreshold(scan, 128))) ink |= to_box(part.box);
  const std::string layout = run("--layout " + path).output;
  int left = 0, top = 0, right = 0, bottom = 0;
  // If there is no such zone, find() answers npos; the limit then leads to the end of the string,
  // and the scan below fails with the layout shown instead of reading out of bounds.
  const std::size_t zone = std::min(layout.find("zone 0"), layout.size());
  ASSERT_EQ(std::sscanf(layout.c_str() + zone, "zone 0 text %d %d %d %d", &left, &top, &right, &bottom), 4) << layout;
  constexpr int kNear = 3;  // pixels
  EXPECT_NEAR(left, ink.left, kNear);
  EXPECT_NEAR(top, ink.top, kNear);
  EXPECT_NEAR(right, ink.right, kNear);
  EXPECT_NEAR(bottom, ink.bottom, kNear);

  const std::string layers = testing::TempDir() + "askew-layers";
  ASSERT_EQ(run("--layers " + layers + " " + path), (Outcome{"", 0}));
  int width = 0, height = 0;
  // The file begins with the width and height of the layers.
  std::ifstream(layers + "/layers.txt") >> width >> height;
  EXPECT_EQ(I2COORD(width, height), I2COORD(scan.x_size(), scan.y_size())) << "they replace the scan";
}

TEST(Program, ReadsStandardInput) {
  const std::string page = page_with(U"The harbour is open.", "input.png");
  EXPECT_EQ(run("- <" + page), (Outcome{"The harbour is open.\n", 0}));
  // Empty input is an error with its own message, not a page without text.
  EXPECT_EQ(run("- 2>&1 </dev/null"), (Outcome{"tevk: standard input is empty\n", 1}));
}

#ifndef __SANITIZE_ADDRESS__  // which takes all addresses there are
// The image alone takes 81,000,000 bytes, about 79,000 of the kilobytes that `ulimit -v` counts.
// The three limits leave different amounts beside it, so that memory may run out at different
// steps; each time the program must end with its message and status 1, not by a signal. The limit
// is set in the shell of that one run and doesn't touch the test.
TEST(Program, TellsWhenMemoryIsShort) {
  const std::string path = testing::TempDir() + "large.png";
  ASSERT_EQ(save_image(CImage(9000, 9000, 8, 300), path), "");
  for (const char* kilobytes : {"150000", "250000", "300000"}) {
    const Outcome outcome = run(path + " 2>&1", std::string("ulimit -v ") + kilobytes + "; ");
    EXPECT_EQ(outcome.status, 1);
    EXPECT_NE(outcome.output.find("needs more memory than there is"), std::string::npos) << outcome.output;
  }
}
#endif

#ifdef TEVK_PDF
/// Answers the path of a page that is 300 by 100 points large. The file has no table of its objects: readers make it.
std::string pdf_page_with(const std::string& contents, const std::string& name, const std::string& structure = "") {
  const std::string path = testing::TempDir() + name;
  // `structure` goes into the catalog, where a tagged document has its tree. The length of the
  // stream is that of `contents` without the line break behind it.
  std::ofstream(path) << "%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R" << structure
                      << ">>endobj\n"
                         "2 0 obj<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 300 100]>>endobj\n"
                         "3 0 obj<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>endobj\n"
                         "4 0 obj<</Length "
                      << contents.size() << ">>stream\n"
                      << contents
                      << "\nendstream endobj\n5 0 obj<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>endobj\n"
                         "trailer<</Root 1 0 R>>\n%%EOF\n";
  return path;
}

TEST(Program, TakesTheLettersOfPdfPages) {
  // Nobody could tell these letters by their looks.
  const std::string alike = pdf_page_with("BT /F 12 Tf 30 50 Td (Illicit lIlIIl IllIlI) Tj ET", "alike.pdf");
  EXPECT_EQ(run(alike), (Outcome{"Illicit lIlIIl IllIlI\n", 0}));
  // Two curves cross and enclose the word like a lens. The word has to be found inside the
  // drawing, and the curves must not be read as letters.
  const std::string drawing = pdf_page_with(
      "20 20 m 80 95 200 95 280 20 c S 20 80 m 80 5 200 5 280 80 c S BT /F 9 Tf 145 45 Td (lens) Tj ET", "drawing.pdf");
  EXPECT_EQ(run(drawing), (Outcome{"lens\n", 0}));
  // "ferry" has tag 0 but stands to the right, at 60, and "The" has tag 1 and stands at 35. The
  // order of the tags would give "ferry The"; the places on the page win.
  const std::string two_words =
      "/P<</MCID 0>>BDC BT /F 12 Tf 60 50 Td (ferry) Tj ET EMC /P<</MCID 1>>BDC BT /F 12 Tf 35 50 Td (The) Tj ET EMC";
  const std::string structure = "/StructTreeRoot<</K<</S/P/Pg 3 0 R/K[0 1]>>>>";
  EXPECT_EQ(run(pdf_page_with(two_words, "tags.pdf", structure)), (Outcome{"The ferry\n", 0}))
      << "tags that don't agree with the page";
}
#endif

TEST(Program, TakesOrRefusesOptions) {
  const std::string page = page_with(U"The harbour is open.", "page.png");
  const std::string words = testing::TempDir() + "own.words";
  std::ofstream(words) << "Harbour\n";
  const Outcome text{"The harbour is open.\n", 0};
  // Status 0 goes with options that are taken, 2 with those that are refused, and 1 with output
  // that can't be written. /dev/full fails at every write as a full disk does.
  const struct {
    std::string arguments;
    Outcome outcome;
  } cases[] = {
      {"--language=en " + page, text},
      {"--language German+en " + page, text},
      {"--set user_dictionary=" + words + " " + page, text},
      {"--set Kernel.Img.RetainColor=1 " + page, text},
      {"--set Kernel.Decomp.PageDescription=263169 " + page, {"", 0}},  // no text is searched
      {"--set Kernel.Img.RetainColor=x " + page,
       {"tevk: the parameter 'Kernel.Img.RetainColor' doesn't take the value 'x'\n", 2}},
      {"--language en+xx " + page, {"tevk: the language 'xx' isn't known; --language help lists those that are\n", 2}},
      {"--set user_dictionary=none " + page, {"tevk: the dictionary 'none' can't be read\n", 2}},
      {"--zones=1 " + page, {"tevk: unknown option --zones=1; --help lists them\n", 2}},
      {"--set", {"tevk: --set needs a value\n", 2}},
      {"--layers '' " + page, {"tevk: --layers needs a value\n", 2}},
      {"--debug-dir /proc " + page, {"tevk: can't write /proc/tevk.log\n", 2}},
      {"--help >/dev/full", {"tevk: the output can't be written: No space left on device\n", 1}},
      {page + " >/dev/full", {"tevk: the output can't be written: No space left on device\n", 1}},
  };
  // The redirection comes first on purpose: errors then go to the pipe even where the arguments
  // send the output to /dev/full afterwards.
  for (const auto& [arguments, outcome] : cases) EXPECT_EQ(run("2>&1 " + arguments), outcome) << arguments;
}

/// What tevk prints and leaves in the folder when somebody steers its viewer by these lines.
Outcome view(const std::string& typed, const std::string& folder, const std::string& options = {}) {
  // Pictures of an earlier call would otherwise stay and be found by picture(), so each call
  // starts with an empty folder. What an earlier view() left has to be looked at before the next
  // one.
  std::filesystem::remove_all(folder);
  std::filesystem::create_directory(folder);
  std::ofstream(folder + "/typed") << typed;
  const std::string page = page_with(U"The harbour is open.", "viewed.png");
  return run("--debug-dir " + folder + " --set tevk_show_page=all " + options + " " + page + " <" + folder +
             "/typed 2>/dev/null");
}

/// The picture of a stage; empty when there is none.
CImage picture(const std::string& folder, const std::string& stage) {
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    // Something stands before the name of the stage. The space in front keeps a stage from being
    // found by the end of a longer word.
    if (entry.path().string().ends_with(" " + stage + ".png")) return load_image(entry.path()).image;
  }
  return {};
}

// Takes pictures of three bytes a pixel and looks for an exact match, so the viewer's colours must
// be given as they are, without blending.
bool has_colour(const CImage& picture, const std::array<uint8_t, 3>& colour) {
  for (int y = 0; y < picture.y_size(); ++y) {
    for (int x = 0; x < picture.x_size(); ++x) {
      if (std::ranges::equal(colour, std::span(picture.row(y) + 3 * x, 3))) return true;
    }
  }
  return false;
}

TEST(Program, ShowsTheStagesOfAPage) {
  constexpr std::array<uint8_t, 3> kTextLine = {0, 170, 190};
  const std::string folder = testing::TempDir() + "stages";
  // When the typed lines run out, the page is still read to its end and its text printed.
  EXPECT_EQ(view("show lines\n", folder), (Outcome{"The harbour is open.\n", 0}));
  EXPECT_TRUE(has_colour(picture(folder, "Blocking"), kTextLine));
  EXPECT_FALSE(has_colour(picture(folder, "UserZones___color_regions"), kTextLine));  // there are none yet

  // Three empty lines take the viewer past Decomp; `quit` then ends the run before Final, so no
  // text is printed.
  EXPECT_EQ(view("\n\n\nquit\n", folder).output, "");
  EXPECT_FALSE(picture(folder, "Decomp").is_empty());
  EXPECT_TRUE(picture(folder, "Final").is_empty());
}

TEST(Program, ShowsHowTheWordsInFocusWereRead) {
  constexpr std::array<uint8_t, 3> kTaken = {255, 225, 150}, kShape = {0, 100, 90};
  const std::string folder = testing::TempDir() + "words";
  view("show cells\ncolour groups shape\nfocus 0,0,9000,400\n", folder);
  EXPECT_TRUE(has_colour(picture(folder, "WORD"), kTaken));
  const CImage part = picture(folder, "Final");
  EXPECT_TRUE(has_colour(part, kShape));
  EXPECT_GT(part.x_size(), 2 * part.y_size());
}

TEST(Program, DescribesWhatHoldsAnOutline) {
  const std::string folder = testing::TempDir() + "outline";
  view("describe words\noutline 94,85\n", folder);  // the stem of the 'T'
  std::string described;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    // With '\0' as the end of a line the whole file comes in one piece, so that its line breaks
    // can be counted below.
    if (entry.path().string().ends_with("Class_Dump.txt")) std::getline(std::ifstream(entry.path()), described, '\0');
    if (!described.empty()) break;
  }
  // The text is drawn from column 80 on, so the left edge of its first word is in the eighties.
  // One line break in all means that only this word is described.
  EXPECT_TRUE(described.starts_with("Word at (8")) << described;
  EXPECT_EQ(std::ranges::count(described, '\n'), 1);
}

TEST(Program, ShowsWhatNeighboursSayOfACharacter) {
  constexpr std::array<uint8_t, 3> kThreePoints = {210, 160, 0}, kInk = {220, 0, 0};
  const std::string folder = testing::TempDir() + "neighbours";
  // Used by both runs, so that they pick at the same stage and the same outline and differ only in
  // the number picked.
  const std::string at_search = "\n\noutline 94,85\n";  // the stem of the 'T'
  view(at_search + "pick 1\n", folder);
  EXPECT_TRUE(has_colour(picture(folder, "Decomp"), kThreePoints));
  EXPECT_FALSE(has_colour(picture(folder, "Blocking"), kThreePoints));
  view(at_search + "pick 5\n", folder);
  EXPECT_TRUE(has_colour(picture(folder, "Decomp"), kInk));
}

// The true text says "shut" where the page says "open", so the two differ in a word but not in the
// order of words. Hence the colour shows up for `errors words` and not for `errors order`. In both
// runs the printed text must stay what the page says: the true text serves the viewer and corrects
// nothing.
TEST(Program, GoesToWhatDiffersFromTheTrueText) {
  constexpr std::array<uint8_t, 3> kWanted = {210, 160, 0};
  const std::string folder = testing::TempDir() + "truth", truth = testing::TempDir() + "viewed.txt";
  std::ofstream(truth) << "The harbour is shut.\n";
  const std::string at_words(8, '\n'), options = "--set arg_t=" + truth;
  const Outcome text{"The harbour is open.\n", 0};
  EXPECT_EQ(view("truth\n" + at_words + "truth\nerrors words\n", folder, options), text);
  const CImage word = picture(folder, "Vorna_Core_Complete");
  EXPECT_TRUE(has_colour(word, kWanted));
  EXPECT_EQ(view(at_words + "truth\nerrors order\n", folder, options), text);
  EXPECT_FALSE(has_colour(picture(folder, "Vorna_Core_Complete"), kWanted));
}

}  // namespace
}  // namespace tevk

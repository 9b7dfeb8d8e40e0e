/*
 * Runs the whole recognition on sample scans and on pages drawn here, and compares the text as
 * UTF-8. The tests also check what surrounds the text: that nothing of an earlier page shows in a
 * later one, that the host's callback can end a page, and that processors, user words and known
 * letters have the effect they should. Pages are drawn at 300 dots per inch with the Liberation
 * fonts, so the expected text is known exactly.
 */
#include "engine/face/read/recognize_page.h"

#include <gtest/gtest.h>
#include <sched.h>

#include <algorithm>
#include <fstream>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "engine/face/exports.h"
#include "host/base/settings.h"
#include "host/image/files.h"
#include "host/image/rotate.h"
#include "host/text/languages.h"
#include "host/text/utf8.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

constexpr char kLetter[] =
    "Harbour Master's Office\n14 Quay Street, Port Ellis\n3 March 1987\nDear Mrs. Whitlock,\n"
    "Thank you for your letter of 21 February. The mooring that\n"
    "you asked about, number 36 at the north wall, becomes free on\n"
    "the first of April. It takes boats of up to 9.5 metres and costs\n"
    "£240 a year, water included.\n"
    "If you would like to have it, please sign the enclosed form and\n"
    "send it back before the end of this month. We keep the place\n"
    "for you until then. The crane is out of order for six more\n"
    "weeks, so boats can only be launched from the slip, at high\n"
    "water.\n"
    "The gate key hangs in our office; just ask for it.\nYours sincerely,\nJ. Quigley\n";

// The path is relative to the working directory, so the tests must be started from the right
// folder. ASSERT leaves only this function; a caller goes on with an empty page, which then fails
// to be read.
void load_sample(CPage& page, const std::string& name) {
  LoadedImage loaded = load_image("../../../../samples/" + name);
  ASSERT_TRUE(loaded) << loaded.error;
  page.load(std::move(loaded.image));
}

/// What the recognition of a page told on its way, and at which record its host wants it to end.
struct Listener {
  std::vector<uint32_t> percents;
  std::size_t last_wanted = 1000000;

  static int32_t hear(PROGRESS_RECORD* record, void* listener) {
    auto& self = *static_cast<Listener*>(listener);
    if (record->kind == 4) self.percents.push_back(record->percent);
    // This is asked at each record, not only at those that are kept. A value other than 0 ends the
    // recognition; with the default of a million that is not reached.
    return self.percents.size() >= self.last_wanted;
  }
};

std::string read(CPage& page) {
  CLetterCont letters;
  EXPECT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr), 0);
  return letters.ToUtf8();
}

std::string read_sample(const std::string& name) {
  CPage page;
  load_sample(page, name);
  return read(page);
}

TEST(RecognizePage, ReadsTheSampleLetter) { EXPECT_EQ(read_sample("letter.png"), kLetter); }

TEST(RecognizePage, ReadsThePageAloneAgainAndAfterAnother) {
  // The newsletter is read before and after the letter, so that anything either page leaves behind
  // in the engine changes one of the texts.
  const std::string newsletter = read_sample("newsletter.png");
  CPage page;
  load_sample(page, "letter.png");
  ASSERT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr), 0);
  // Zones are located before the first reading, so that the count can show that reading the page
  // again and again adds none.
  const int zones = page.OCRZoneCount();
  EXPECT_EQ(read(page), kLetter);
  EXPECT_EQ(read(page), kLetter);
  EXPECT_EQ(VornaPostProcess(0, &page, 0, 0), 0);
  EXPECT_EQ(read(page), kLetter);
  EXPECT_EQ(page.OCRZoneCount(), zones);
  EXPECT_EQ(read_sample("newsletter.png"), newsletter);
}

/// Letters that touch are cut in the word loop.
CImage crowded_lines() {
  CImage image(1500, 900, 1, 300);
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 40);
  for (int line = 0; line < 12; ++line) {
    int x = 60;
    for (const char32_t code : std::u32string_view(U"The crane is out of order for six more weeks, so boats wait")) {
      // Each letter starts 2, 3 or 4 pixels too far left, depending on the line, so the crowding
      // differs from line to line.
      x = face.draw(image, x, 80 + 60 * line, std::u32string(1, code)) - 2 - line % 3;
    }
  }
  return image;
}

TEST(RecognizePage, ReadsTheSameOnOneProcessorAsOnAll) {
  const CImage image = crowded_lines();
  const auto read_image = [&image] {
    CPage page;
    page.load(image);
    return read(page);
  };
  cpu_set_t all, one;
  CPU_ZERO(&one);
  // The processor that runs this thread now is surely one that it may use, so the narrower mask is
  // accepted.
  CPU_SET(sched_getcpu(), &one);
  // The full mask must be kept before it is narrowed, or it could not be put back at the end.
  ASSERT_EQ(sched_getaffinity(0, sizeof all, &all), 0);
  const std::string text = read_image();
  // The mask holds for this thread and is inherited by threads that it starts from now on.
  ASSERT_EQ(sched_setaffinity(0, sizeof one, &one), 0);
  // EXPECT goes on after a difference, so the old mask is put back in that case too.
  EXPECT_EQ(read_image(), text);
  sched_setaffinity(0, sizeof all, &all);
}

TEST(RecognizePage, EndsInTheWordLoopWhenItsHostWantsIt) {
  CPage page;
  page.load(crowded_lines());
  // The range from 41 to 64 percent makes the stop fall into the word loop; an earlier or later
  // record lets the page go on.
  const ProgressCallback end_in_loop = [](PROGRESS_RECORD* record, void*) -> int32_t {
    return record->kind == kReadingText && record->percent > 40 && record->percent < 65;
  };
  CLetterCont letters;
  EXPECT_EQ(VornaRecognize(&page, end_in_loop, nullptr, nullptr, &letters, nullptr), kErrCoreStopped);
  EXPECT_TRUE(letters.empty());
}

TEST(RecognizePage, TellsHowFarItIsAndEndsWhenItsHostWantsIt) {
  CPage page;
  load_sample(page, "letter.png");
  Listener patient, hasty;
  hasty.last_wanted = 3;
  CLetterCont letters;
  EXPECT_EQ(VornaRecognize(&page, Listener::hear, &hasty, nullptr, &letters, nullptr), kErrCoreStopped);
  // The third percentage asks for the end, and no fourth may follow it.
  EXPECT_EQ(hasty.percents.size(), 3u);
  EXPECT_TRUE(letters.empty());

  // The page that was stopped is used again: a stop must leave it fit for a full reading.
  EXPECT_EQ(VornaRecognize(&page, Listener::hear, &patient, nullptr, &letters, nullptr), 0);
  EXPECT_EQ(letters.ToUtf8(), kLetter);
  EXPECT_TRUE(std::ranges::is_sorted(patient.percents));
  EXPECT_EQ(patient.percents.front(), 0u);
  // The last record tells 99, not 100; that the page is done is known from the return value.
  EXPECT_EQ(patient.percents.back(), 99u);
}

TEST(RecognizePage, KnowsTheWordsOfItsUser) {
  CImage image(1400, 300, 1, 300);
  const Face face(kFontFolder + "liberation/LiberationSans-Regular.ttf", 44);
  face.draw(image, 80, 100, U"The ships of Ilmov and Ivlar lie at the quay.");
  face.draw(image, 80, 160, U"They left for the islands in the morning.");
  const auto read_image = [&image] {
    CPage page;
    page.load(image);
    return read(page);
  };
  const std::string before = read_image();
  // Without the user's words at least one of the two names is misread. Otherwise the next part
  // would prove nothing.
  EXPECT_EQ(before.find("Ilmov and Ivlar"), before.npos);

  const std::string words = testing::TempDir() + "user.words";
  // The stream is a temporary, so the file is written and closed at the end of this statement,
  // before the page is read. The words are not in alphabetical order.
  std::ofstream(words) << "Ivlar\nIlmov\n";
  {
    // The setting holds until the end of this block; the reading after it must be as before, so
    // the words must not stay in the engine.
    const SettingsOverride user({{"user_dictionary", words}});
    EXPECT_EQ(read_image(),
              "The ships of Ilmov and Ivlar lie at the quay.\nThey left for the islands in the morning.\n");
  }
  EXPECT_EQ(read_image(), before);
  // A file that is not there costs only the words: the page is read as without a setting, and the
  // error can be asked for afterwards.
  const SettingsOverride missing({{"user_dictionary", words + ".none"}});
  EXPECT_EQ(read_image(), before);
  EXPECT_EQ(last_error().code, kErrCannotOpenFile);
}

TEST(RecognizePage, ReadsANumberBeforeAnyWord) {
  CImage image(1400, 300, 1, 300);
  const Face face(kFontFolder + "liberation/LiberationSans-Regular.ttf", 46);
  face.draw(image, 80, 100, U"Part 1 was sent to the members in the spring.");
  face.draw(image, 80, 160, U"Then I was asked to write the other parts too.");
  CPage page;
  page.load(image);
  EXPECT_EQ(read(page),
            "Part 1 was sent to the members in the spring.\nThen I was asked to write the other parts too.\n");
}

TEST(RecognizePage, ReadsSignsThatStandOffTheLine) {
  CImage image(1500, 300, 1, 300);
  const std::string font = kFontFolder + "liberation/LiberationSans-Regular.ttf";
  const Face face(font, 46), small(font, 28);
  int x = face.draw(image, 80, 100, U"Le port");
  // The small figures stand 16 pixels above the base of the line. They come out as plain figures
  // joined to the word, "port10", while ½ is written out as "1/2" after a space.
  x = small.draw(image, x, 84, U"10");
  x = face.draw(image, x, 100, U" est «la porte du nord» pour les bateaux");
  small.draw(image, x, 84, U"1");
  face.draw(image, 80, 160, U"de 12½ mètres et plus, dit la reine.");
  // Two signs for "less" must not be taken for the opening quotation mark that the first line has.
  face.draw(image, 80, 220, U"Le nombre x << 2 est plus grand.");
  CPage page;
  page.load(image);
  page.GetEnabledLanguages().set(find_language("French")->number);
  EXPECT_EQ(read(page),
            "Le port10 est «la porte du nord» pour les bateaux1\nde 12 1/2 mètres et plus, dit la reine.\n"
            "Le nombre x << 2 est plus grand.\n");
}

TEST(RecognizePage, ReadsOtherScriptsWithEnglishWordsWhicheverWayUpThePageLies) {
  const struct {
    const char* language;
    std::u16string text;
  } cases[] = {
      {"ru", u"Мы включили компьютер, и новый адрес\nEthernet появился в окне программы.\n"},
      {"ru", u"ПРИКАЗ О СОЗДАНИИ КОМИССИИ\nИ ПОРЯДКЕ ЕЕ РАБОТЫ\n"},
      {"uk", u"Якщо її немає, відкрийте вікно\nпрограми. Тут є ще один словник.\n"},
      {"sr", u"Љубав и ђак чекају пред кућом,\nа њихов пријатељ чита новине.\n"},
      {"el", u"Ανοίξτε το παράθυρο της εφαρμογής\nκαι επιλέξτε το αρχείο Windows.\n"},
      {"sk", u"Ďakujem, ľudia prišli a chceli vedieť,\nči je teraz dosť miesta.\n"},
      {"ro", u"Această țară își știe poveștile.\n"},
      {"fi", u"Šakki on peli, ja maharadžan šekki\non vielä pöydällä.\n"},
  };
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 46);
  for (const auto& [language, text] : cases) {
    CImage image(1200, 500, 1, 300);
    int base = 120;
    // Only text before a line break is drawn, so each case has to end with one. The copy to
    // char32_t takes one unit for one character, which holds as long as no case needs surrogate
    // pairs.
    for (std::size_t start = 0, end; (end = text.find(u'\n', start)) != text.npos; start = end + 1, base += 60)
      face.draw(image, 100, base, std::u32string(text.begin() + start, text.begin() + end));
    // Two quarter turns put the page upside down, and the text must still be the same.
    for (const int turns : {0, 2}) {
      CPage page;
      page.load(rotated(image, turns));
      page.GetEnabledLanguages().set(find_language(language)->number);
      EXPECT_EQ(read(page), utf8_from_utf16(text)) << language << ", turned " << turns;
    }
  }
}

TEST(RecognizePage, PartsLettersThatRunTogetherWhereTheyAreKnownToStand) {
  CImage image(1500, 300, 1, 300);
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 46);
  face.draw(image, 80, 100, U"The ships of the old harbour lie at the quay.");
  CLetterCont known;
  int x = 80;
  for (const char32_t code : std::u32string_view(U"Krnvwnm")) {
    // The box is measured from the base of the line, so 160 + top is the row on the page. The
    // optional is used unchecked, so each letter here must have ink.
    const I2BOX ink = *face.ink_box(code);
    LETTER letter;
    letter.left = static_cast<uint16_t>(x);
    letter.top = static_cast<uint16_t>(160 + ink.top);
    letter.width = static_cast<uint16_t>(ink.width());
    letter.height = static_cast<uint16_t>(ink.height());
    letter.code = static_cast<char16_t>(code);
    known.AddLetter(letter);
    // Taking off ink.left makes the ink itself start at x. As x then grows by the width of the ink
    // alone, each letter touches the next without a gap.
    face.draw(image, x - ink.left, 160, std::u32string(1, code));
    x += ink.width();
  }
  const auto read_with = [&](const CLetterCont* letters) {
    CPage page;
    page.load(image);
    CLetterCont text;
    EXPECT_EQ(VornaRecognize(&page, nullptr, nullptr, letters, &text, nullptr), 0);
    return text.ToUtf8();
  };
  // The same page is read without the known letters first, to show that the boxes make the
  // difference and not the print.
  EXPECT_EQ(read_with(nullptr).find("Krnvwnm"), std::string::npos) << "nobody can tell";
  EXPECT_EQ(read_with(&known), "The ships of the old harbour lie at the quay.\nKrnvwnm\n");
}

TEST(RecognizePage, LeavesOutDirtInsideWords) {
  CImage image(1400, 300, 1, 300);
  const Face face(kFontFolder + "liberation/LiberationSans-Regular.ttf", 46);
  const int gap = face.draw(image, 80, 100, U"Then the mem");
  // A spot of 5 by 5 pixels that stands on the base of the line, as a full stop would, with 3
  // pixels between it and the rest of the word.
  image.SetRect(tagRECT{gap, 95, gap + 5, 100});
  face.draw(image, gap + 8, 100, U"bers were asked to write to the Senate.");
  CPage page;
  page.load(image);
  EXPECT_EQ(read(page), "Then the members were asked to write to the Senate.\n");
}

TEST(RecognizePage, SpendsNoTimeOnThousandsOfBarsAndRings) {
  CImage image(1100, 1700, 1, 300);
  // The fixed seed gives the same page in each run.
  std::minstd_rand random(1);
  for (int y = 10; y < 1680; y += 14) {
    for (int x = 10; x < 1080; x += 16) {
      // Marks are at most 13 wide and 11 high in cells of 16 by 14, so at least 3 pixels part them
      // and none touch. There are 120 rows of 67, which makes 8040.
      const int width = 2 + static_cast<int>(random() % 12), height = 2 + static_cast<int>(random() % 10);
      image.SetRect(tagRECT{x, y, x + width, y + height});
      // About half of them become rings with a wall of one pixel. Where a side is 2 long, nothing
      // is left inside to clear.
      if (random() % 2) image.ClearRect(tagRECT{x + 1, y + 1, x + width - 1, y + height - 1});
    }
  }
  CPage page;
  page.load(std::move(image));
  Listener listener;
  EXPECT_EQ(VornaRecognize(&page, Listener::hear, &listener, nullptr, nullptr, nullptr), 0);
  const auto is_cutting_words = [](uint32_t percent) { return percent > 40 && percent < 85; };
  // An empty list would pass as well, so the return value above is needed to show that the page
  // was read through.
  EXPECT_TRUE(std::ranges::none_of(listener.percents, is_cutting_words));
}

TEST(RecognizePage, NeedsAnImageAndFindsNothingOnABlankOne) {
  CPage page;
  CLetterCont letters;
  EXPECT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr), kErrNoImage);
  // A blank page is no error: read() expects 0 from the call, and only the text is empty.
  page.load(CImage(800, 1000, 1, 300));
  EXPECT_EQ(read(page), "");
}

}  // namespace
}  // namespace tevk

/*
 * Measures how many words the strip reader gets right on coarse scans. Each text is printed large
 * in three fonts, shrunk, blurred and given grain, then read with the trained network and the
 * dictionary of its language. The share of right words must reach a bound, which is set low enough
 * for some to fail. Only words with figures, or only those with accents, are counted.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <ranges>
#include <string>
#include <vector>

#include "engine/recog/search/trigram_model.h"
#include "engine/soft/strip_reading.h"
#include "host/base/settings.h"
#include "host/image/scale.h"
#include "host/text/dictionary.h"
#include "host/text/languages.h"
#include "host/text/utf8.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

/// How coarse and soft a scan is, in its pixels: letters of 10 points at 85 to 120 dots per inch, which touch.
struct Scan {
  // A point is 1/72 inch, so 10 points at 120 dots per inch are 10 / 72 * 120 = 16.7, the 17
  // below.
  int em;
  double blur;
  double grain;
};
constexpr Scan kScans[] = {{12, 0.9, 0}, {14, 1.2, 3}, {17, 1.6, 4}};
constexpr const char* kFonts[] = {"liberation/LiberationSerif-Regular.ttf", "liberation/LiberationSans-Regular.ttf",
                                  "dejavu/DejaVuSerif.ttf"};

/// A printed line as the scan shows it.
LineStrip scanned_line(std::u32string_view text, const char* font, const Scan& scan) {
  // Each pixel of the scan is the mean of 4 by 4 on the page, so letters get grey edges and may
  // begin between two pixels.
  constexpr int kTimes = 4;  // larger on the page
  const Face face(kFontFolder + font, kTimes * scan.em);
  const int start = face.pixels(), base = 2 * face.pixels();
  CImage page(face.width(text) + 2 * start, 3 * face.pixels(), 1);
  const int end = face.draw(page, start, base, text);
  const I2COORD size(page.x_size() / kTimes, page.y_size() / kTimes);
  const CImage grey = GetImageArea(to_grey(page), {}, size, StretchMode::area_mean);
  const auto on_scan = [](int place) { return static_cast<double>(place) / kTimes; };
  // Places are divided as doubles and so keep quarters of a pixel. One pixel is added at both ends
  // of the text.
  const StripPlace place{on_scan(start) - 1, on_scan(end) + 1, on_scan(base + face.ink_box(U'x')->top), on_scan(base)};
  return {scanned(grey, scan.blur, 0.7, scan.grain), place};
}

/// Reads with what the engine has learnt.
class CoarseLines : public testing::Test {
 protected:
  CoarseLines() {
    dict_mgr().set_folder(data_file({}));
    // A constructor can't hold an ASSERT, so a failure here is noted and the test goes on.
    EXPECT_TRUE(load_vtdata());
  }
  // The dictionaries are shared by the whole program and must not stay for the tests that follow.
  ~CoarseLines() override { dict_mgr().clear(); }

  /// Of the words for which `counts` is true, in all fonts and scans.
  template <class Counts>
  int percent_right(std::string_view language, std::u32string_view text, Counts counts) const {
    const int number = find_language(language)->number;
    dict_mgr().set_langs({&number, 1});
    int right = 0, all = 0;
    for (const char* font : kFonts) {
      for (const Scan& scan : kScans) {
        std::vector<std::u32string> read;
        for (const StripWord& word : read_strip(scanned_line(text, font, scan), network_)) {
          read.emplace_back();
          for (const StripLetter& letter : word.letters) read.back() += letter.code;
        }
        for (const auto part : std::views::split(text, U' ')) {
          // Words are parted at blanks alone, so "1,250.75" is right only with both its marks.
          const std::u32string word(part.begin(), part.end());
          if (!std::ranges::any_of(word, counts)) continue;
          ++all;
          // It is enough that the word was read somewhere on the line. Its place isn't compared.
          right += std::ranges::find(read, word) != read.end();
        }
      }
    }
    // The text needs at least one word that counts, or this divides by zero. The result is rounded
    // down: 34 of 45 gives 75.
    return 100 * right / all;
  }

 private:
  // The test framework makes a new fixture for each test, so the network is loaded once per test.
  const StripNetwork network_ = load_strip_network(data_file("soft.net"));
};

TEST_F(CoarseLines, HaveTheirFiguresReadWithAllMarks) {
  const auto is_figure = [](char32_t code) { return code >= U'0' && code <= U'9'; };
  for (const std::u32string_view text : {U"Paid on 17.03.2024: 1,250.75 and 38.60 of 9,480 due by 02/11/2025",
                                         U"12 pages, 3.5 kg, 47 % less than in 1986, room 208, call 555-0173"}) {
    // The first text has five words with figures, which makes 45 tries in nine scans, and 34 of
    // them must be right.
    EXPECT_GE(percent_right("English", text, is_figure), 75);
  }
}

TEST_F(CoarseLines, HaveTheirAccentsReadInLanguagesOfTheWest) {
  const struct {
    const char* language;
    std::u32string_view text;
  } cases[] = {
      {"German", U"Für größere Schäden an Türen und Möbeln haftet der Käufer"},
      {"French", U"La société a été créée après la guerre près de la frontière"},
      {"Spanish", U"El próximo año habrá más niños en la escuela del jardín"},
      {"Italian", U"La città è più bella quando il sole è già alto sul mare"},
      {"Portuguese", U"A estação não fica longe da praça onde começa a feira"},
      {"Swedish", U"Färjan till ön går från den norra bryggan på lördag"},
      {"Danish", U"Færgen til øen sejler fra den gamle bro på lørdag"},
  };
  const auto is_accented = [](char32_t code) { return code > 0x7F; };
  for (const auto& [language, text] : cases) EXPECT_GE(percent_right(language, text, is_accented), 45) << language;
}

}  // namespace
}  // namespace tevk

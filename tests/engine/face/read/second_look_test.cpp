/*
 * Compares readings with and without the second look, on coarse grey scans and on worn black
 * print, by counting the words that were surely printed. The switch is a global that OneLook turns
 * off for a scope, so the full reading has to be made before such an object exists. The last tests
 * ask the host's callback to end a page after the first look is over.
 */
#include "engine/face/read/second_look.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <sstream>
#include <string_view>

#include "engine/face/exports.h"
#include "engine/params/pipeline.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

CImage coarse_scan(int letters) { return scanned(printed_page(letters), 0.6); }

/// Without a second look until the end of the scope.
class OneLook {
 public:
  OneLook() { second_look = 0; }
  // The destructor sets 1 and not the former value, so a nested object would turn the second look
  // on again too early.
  ~OneLook() { second_look = 1; }
};

CLetterCont read(const CImage& scan) {
  CPage page;
  page.load(scan);
  CLetterCont letters;
  EXPECT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr), 0);
  return letters;
}

int right_words(const CLetterCont& letters) {
  constexpr std::string_view kPrinted = " A page that is printed in one size for all to read. ";
  std::istringstream text(letters.ToUtf8());
  int right = 0;
  // The spaces on both sides let only whole words count: "print" is not found, though "printed" is
  // there. Repeated words count each time.
  for (std::string word; text >> word;) right += kPrinted.find(" " + word + " ") != kPrinted.npos;
  return right;
}

TEST(SecondLook, FindsMoreOnCoarseScansAndKeepsTheirLines) {
  int right = 0, right_at_first = 0;
  for (const int letters : {13, 14, 15, 16}) {
    const CImage scan = coarse_scan(letters);
    const CLetterCont text = read(scan);
    const OneLook first;
    const CLetterCont text_at_first = read(scan);
    right += right_words(text);
    right_at_first += right_words(text_at_first);
    EXPECT_EQ(std::ranges::count_if(text.GetText(), &LETTER::is_line_end),
              std::ranges::count_if(text_at_first.GetText(), &LETTER::is_line_end));
  }
  // The gain is taken over all four sizes together, so a single size may gain nothing.
  EXPECT_GE(right, right_at_first + 5);
}

CImage black_and_white(const CImage& scan) {
  CPage page;
  page.load(scan);
  // The engine's own black and white image is copied out before the page goes.
  return *page.GetImage(kBilevelImage);
}

/// Black print without three tenths of its ink.
CImage worn(CImage page) {
  std::mt19937 random(1);
  for (int y = 0; y < page.y_size(); ++y)
    for (int x = 0; x < page.x_size(); ++x)
      if (random() % 10 < 3) page.row(y)[x / 8] &= ~(0x80 >> x % 8);
  return page;
}

TEST(SecondLook, FindsMoreInOtherInkOfWornPrint) {
  const CImage page = worn(printed_page(40));
  const int right = right_words(read(page));
  const OneLook first;
  EXPECT_GE(right, right_words(read(page)) + 5);
}

/// Wants the page to end when it was asked so often.
struct Host {
  int last = 1000000;
  int asked = 0;

  static int32_t hear(PROGRESS_RECORD*, void* host) {
    auto& self = *static_cast<Host*>(host);
    // It counts before it compares, so last = 3 ends the page at the third call.
    return ++self.asked >= self.last;
  }
};

/// A grey scan is read again by its grey, what is black and white from other ink.
class SecondLookAt : public testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(GreyAndInk, SecondLookAt, testing::Bool());

TEST_P(SecondLookAt, EndsWhenItsHostWantsIt) {
  CPage page;
  page.load(GetParam() ? coarse_scan(14) : black_and_white(coarse_scan(14)));
  CLetterCont letters;
  letters.AddLetter({});
  Host patient;
  {
    // This run counts how often the host is asked during the first look alone; one call more is
    // therefore already in the second look.
    const OneLook first;
    ASSERT_EQ(VornaRecognize(&page, Host::hear, &patient, nullptr, &letters, nullptr), 0);
  }
  const int read_before = letters.size();
  for (const int more : {1, 2, 10}) {
    Host hasty{.last = patient.asked + more};
    EXPECT_EQ(VornaRecognize(&page, Host::hear, &hasty, nullptr, &letters, nullptr), kErrCoreStopped);
    // After the host has asked for the end it is not called again, and the letters of the earlier
    // run keep their number.
    EXPECT_EQ(hasty.asked, hasty.last);
    EXPECT_EQ(letters.size(), read_before);
  }
}

}  // namespace
}  // namespace tevk

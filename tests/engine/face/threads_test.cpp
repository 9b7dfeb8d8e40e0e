/*
 * Checks that pages can be read on several threads at once, and what a progress callback may call
 * while the engine works. read_line draws a line of text, then locates zones, recognizes and
 * post-processes in that order, all on the same page. The callbacks run in the middle of this
 * work, so they can try calls that re-enter the engine.
 */
#include <gtest/gtest.h>

#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "engine/face/exports.h"
#include "host/base/settings.h"
#include "tools/tevk/text/printed_text.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

std::string read_line(std::u32string_view print, ProgressCallback progress = nullptr) {
  CImage image(1500, 400, 1);
  Face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 50).draw(image, 150, 150, print);
  CPage page;
  page.load(std::move(image));
  EXPECT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, progress, &page), 0);
  EXPECT_EQ(VornaRecognize(&page, progress, &page, nullptr, &page.GetLetters(), nullptr), 0);
  EXPECT_EQ(VornaPostProcess(kGetSID(), &page, 0, 0), 0);
  return printed_text(page);
}

TEST(Threads, ReadPagesSideBySideAsAlone) {
  const std::u32string_view lines[] = {U"A page with two lines of print", U"is all that somebody needs who",
                                       U"wants to see whether any letters", U"went from one page to another."};
  // Each std::jthread joins when the vector goes out of scope, so the test can't end before its
  // threads.
  std::vector<std::jthread> threads;
  for (const std::u32string_view line : lines) {
    threads.emplace_back([line] {
      // Narrows char32_t to char, which keeps these texts intact as they are plain ASCII.
      const std::string text(line.begin(), line.end());
      for (int i = 0; i < 3; ++i) EXPECT_EQ(read_line(line), text + "\n");
    });
  }
}

TEST(Threads, MayAskTheEngineWhileItTellsThemItsProgressButNotDisturbIt) {
  const ProgressCallback ask = [](PROGRESS_RECORD*, void* context) {
    // read_line passes its page as the context, so this is the page being worked on.
    CPage* page = static_cast<CPage*>(context);
    tagRECT area;
    GetMargins(page, &area);
    CImage image(100, 100, 1);
    EXPECT_EQ(VornaLineRemoval(&image, nullptr, nullptr, nullptr, 0, 0, nullptr, 0), 0);
    CPage other;
    other.load(std::move(image));
    EXPECT_EQ(LocateVornaZones(&other, kAutomaticDescriptor, 0, nullptr, nullptr), kErrEngine);
    EXPECT_EQ(FreeVornaData(page, 0), kErrEngine);
    EXPECT_EQ(ShutdownRecognition(), kErrEngine);
    return 0;
  };
  EXPECT_EQ(read_line(U"A page with two lines of print", ask), "A page with two lines of print\n");
}

TEST(Threads, StayCancelledWhateverCallbacksCall) {
  CImage image(1500, 400, 1);
  Face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 50).draw(image, 150, 150, U"A line of print");
  CPage page;
  page.load(std::move(image));
  // Returns 0 just like the callback that lets the work go on, so the stop must come from
  // CancelProcess and outlast the line removal called after it.
  const ProgressCallback cancel = [](PROGRESS_RECORD*, void*) {
    CancelProcess();
    CImage part(100, 100, 1);
    VornaLineRemoval(&part, nullptr, nullptr, nullptr, 0, 0, nullptr, 0);
    return 0;
  };
  EXPECT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, cancel, nullptr), kErrCoreStopped);
}

}  // namespace
}  // namespace tevk

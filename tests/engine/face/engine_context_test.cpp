/*
 * Checks what a parse context sets up from a page: a working image of its own, a way to report
 * progress to the host, and the known letters that arg_p names. The letters are reached through
 * box_file_letters(), outside the context, so the last test looks at them both during and after
 * its life.
 */
#include "engine/face/engine_context.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/model/groups/known_letters.h"
#include "host/base/host_parameters.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

TEST(EngineContext, WorksOnACopyOfThePagesBilevelImage) {
  CPage page;
  page.load(drawn_image({"#.#"}));
  PPARSE_CONTEXT context(page, kAutomaticDescriptor, 0, {});
  context.working_image.ClearRect();
  EXPECT_EQ(page.GetImage(kBilevelImage)->GetPixel(0, 0), 1u);
  EXPECT_EQ(context.image.get_cpage(), &page);
}

TEST(EngineContext, TellsTheHostHowFarLocatingZonesIs) {
  CPage page;
  page.load(drawn_image({"#"}));
  PROGRESS_RECORD seen{};
  // Captures nothing, so it converts to a plain function pointer; the record comes out through the
  // context pointer instead.
  auto note = [](PROGRESS_RECORD* record, void* context) {
    *static_cast<PROGRESS_RECORD*>(context) = *record;
    return 5;
  };
  EXPECT_EQ(PPARSE_CONTEXT(page, 0, 0, {}).report_percent(25), 0);
  EXPECT_EQ(PPARSE_CONTEXT(page, 0, 0, {note, &seen}).report_percent(25), 5);
  EXPECT_EQ(seen.kind, 3u);
  EXPECT_EQ(seen.percent, 25u);
}

TEST(EngineContext, KnowsTheLettersOfATestPageWhereItsPrintStands) {
  const std::string path = testing::TempDir() + "tevk_known_boxes.xy";
  XY_RECORD letter{.left = 500, .right = 519, .top = 100, .bottom = 129};
  letter.code = 'a';
  write_xy_record_list(path, std::span(&letter, 1));
  CPage page;
  page.load(CImage(600, 200, 1));
  page.SetActSlope(50);  // print sinks by 10 pixels from the centre to the letter
  arg_p = path;
  {
    PPARSE_CONTEXT context(page, kAutomaticDescriptor, 0, {});
    // The box takes in the last pixels 519 and 129 and lies 10 lower: 100 to 130 becomes 110 to
    // 140.
    EXPECT_EQ(known_letters_find_pair(box_file_letters(), {500, 110, 520, 140}).first, &context.known_boxes.front());
  }
  arg_p = "";
  std::filesystem::remove(path);
  EXPECT_TRUE(box_file_letters().is_empty());
}

}  // namespace
}  // namespace tevk

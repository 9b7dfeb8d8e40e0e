#include "engine/face/engine_context.h"

#include <gtest/gtest.h>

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
  auto note = [](PROGRESS_RECORD* record, void* context) {
    *static_cast<PROGRESS_RECORD*>(context) = *record;
    return 5;
  };
  EXPECT_EQ(PPARSE_CONTEXT(page, 0, 0, {}).report_percent(25), 0);
  EXPECT_EQ(PPARSE_CONTEXT(page, 0, 0, {note, &seen}).report_percent(25), 5);
  EXPECT_EQ(seen.kind, 3u);
  EXPECT_EQ(seen.percent, 25u);
}

}  // namespace
}  // namespace tevk

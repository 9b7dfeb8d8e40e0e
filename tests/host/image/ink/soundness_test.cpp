/*
 * The same blurred scan is cut at three thresholds to get whole, broken and touching letters, and
 * soundness must tell them apart. Images without ink rate 0.
 */
#include "host/image/ink/soundness.h"

#include <gtest/gtest.h>

#include "host/image/ink/binarise.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

TEST(SoundnessTest, WholeLettersAreSounderThanBrokenAndTouchingOnes) {
  const CImage page = scanned(printed_page(50), 1.5);
  // Paper is at 240 and full ink at 36; a higher threshold takes in more of the soft edges, so
  // letters swell.
  const Soundness whole = soundness(ImageCutThreshold(page, 180));
  const Soundness broken = soundness(ImageCutThreshold(page, 100));
  const Soundness touching = soundness(ImageCutThreshold(page, 220));
  EXPECT_TRUE(whole.is_good());
  EXPECT_FALSE(whole.runs_together);
  EXPECT_FALSE(broken.is_good());
  EXPECT_FALSE(broken.runs_together);
  EXPECT_FALSE(touching.is_good());
  EXPECT_TRUE(touching.runs_together);
  EXPECT_GT(whole.rating, 2 * std::max(broken.rating, touching.rating));
}

TEST(SoundnessTest, PagesWithoutPrintAreRatedToo) {
  EXPECT_EQ(soundness(CImage(50, 30, 1)).rating, 0);
  EXPECT_EQ(soundness(CImage()).rating, 0);
}

}  // namespace
}  // namespace tevk

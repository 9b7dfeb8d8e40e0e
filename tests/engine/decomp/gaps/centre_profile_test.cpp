/*
 * Checks which columns of a profile are reported as peaks, depending on the height and on the dips
 * around them.
 */
#include "engine/decomp/gaps/centre_profile.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(CentreProfileTest, PeaksStandOutFromWhatIsAroundThem) {
  const struct {
    const char* what;
    std::vector<int> profile;
    std::vector<int> peaks;
  } cases[] = {
      {"columns of characters", {0, 4, 6, 6, 1, 0, 5, 5, 0}, {3, 7}},
      {"too few characters", {0, 3, 0, 3, 0}, {}},
      {"a shoulder of a higher peak", {0, 5, 4, 9, 0}, {3}},
      {"a dip that isn't deep enough", {0, 9, 3, 9, 0}, {1}},
      {"no white behind it", {0, 9, 9}, {}},
      {"nothing", {}, {}},
  };
  // Of equal neighbours the later index is reported: the sixes at 2 and 3 give 3.
  for (const auto& [what, profile, peaks] : cases) EXPECT_EQ(find_profile_peaks(profile, 9), peaks) << what;
  EXPECT_EQ(find_profile_peaks(cases[0].profile, 1), std::vector{3});
}

}  // namespace
}  // namespace tevk

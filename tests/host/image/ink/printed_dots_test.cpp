#include "host/image/ink/printed_dots.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

#include "host/image/depth.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

TEST(PrintedDotsTest, BoldFiguresAreNone) {
  for (const auto& [size, tightness] : {std::pair(17, 1), {20, 2}, {26, 3}}) {
    const Face face(kFontFolder + "liberation/LiberationSans-Bold.ttf", size);
    CImage page(640, 480, 1);
    for (int y = 60; y < 440; y += size) {
      for (int x = 40, i = 0; x < 580; ++i)
        x = face.draw(page, x, y, std::u32string(1, U"6098046823"[i % 10])) - tightness;
    }
    const CImage grey = to_grey(page);
    CImage smooth = grey;
    smooth_printed_dots(smooth);
    EXPECT_TRUE(std::ranges::equal(smooth.data(), grey.data())) << size;
  }
}

}  // namespace
}  // namespace tevk

/*
 * Checks that frames and lines which the user's page data holds are added to a page, unless the
 * page has one close enough to count as the same. Each round empties the page, gives it one item,
 * sets one user item and counts what a merge leaves: 1 if they match, 2 if not.
 */
#include "engine/face/finish/original_frames.h"

#include <gtest/gtest.h>

#include "host/page/page.h"

namespace tevk {
namespace {

CELL_INFO frame_at(int left) {
  CELL_INFO frame;
  frame.rect = {left, 100, 500, 300};
  return frame;
}

RLINE line_at(PageLineFlag direction, int from, int to, int across) {
  RLINE line;
  line.flags = direction;
  if (direction == PageLineFlag::Horizontal) {
    line.x1 = from, line.x2 = to, line.y1 = line.y2 = across;
  } else {
    line.y1 = from, line.y2 = to, line.x1 = line.x2 = across;
  }
  return line;
}

// The user zone matters: without one, no frames are merged.
class OriginalFrames : public testing::Test {
 protected:
  OriginalFrames() {
    page.load(CImage(1000, 1000, 1));
    CZone zone;
    zone.SetRect({0, 0, 1000, 1000});
    page.InsertUserZone(0, zone);
  }
  CPage page;
};

TEST_F(OriginalFrames, ComeBackWhereThePageHasNoneWithinAThirtiethOfAnInch) {
  // Left edges 9 pixels apart still match; at 10 the frame is added.
  for (const auto& [left, frames] : {std::pair(109, 1), std::pair(110, 2)}) {
    page.DeleteFrames();
    page.AppendFrame(frame_at(100));
    page.UserFrames() = {frame_at(left)};
    MergeOriginalFrames(page);
    EXPECT_EQ(page.FrameCount(), frames) << left;
  }
  page.FreeUserZoneBuffer();
  page.DeleteFrames();
  MergeOriginalFrames(page);
  EXPECT_EQ(page.FrameCount(), 0) << "only pages with user zones";
}

TEST_F(OriginalFrames, LinesComeBackWhereThePageHasNoneNear) {
  for (PageLineFlag direction : {PageLineFlag::Horizontal, PageLineFlag::Vertical}) {
    struct {
      int from, to, across, lines;
    } cases[] = {{150, 250, 104, 1}, {150, 250, 105, 2}, {200, 250, 100, 2}, {0, 101, 96, 1}};
    for (const auto& c : cases) {
      page.DeleteLines();
      page.AppendLine(line_at(direction, 100, 200, 100));
      page.UserLines() = {line_at(direction, c.from, c.to, c.across)};
      MergeOriginalLines(page, kAutomaticDescriptor);
      EXPECT_EQ(page.LineCount(), c.lines) << c.from << ' ' << c.across;
    }
  }
}

}  // namespace
}  // namespace tevk

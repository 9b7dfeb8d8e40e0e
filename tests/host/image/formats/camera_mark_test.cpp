#include "host/image/formats/camera_mark.h"

#include <gtest/gtest.h>

#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

using Drawing = std::vector<std::string>;

/// A directory of one entry, with the lower byte of numbers first.
std::vector<uint8_t> exif_with(uint8_t mark) {
  return {'I', 'I', 42, 0, 8, 0, 0, 0, 1, 0, 0x12, 1, 3, 0, 1, 0, 0, 0, mark, 0, 0, 0, 0, 0, 0, 0};
}

TEST(CameraMarkTest, SaysHowAPictureIsToBeShown) {
  // Each of them shows the same letter F.
  const Drawing letter{"###", "#..", "##.", "#.."};
  const Drawing stored[] = {{"###", "#..", "##.", "#.."}, {"###", "..#", ".##", "..#"}, {"..#", ".##", "..#", "###"},
                            {"#..", "##.", "#..", "###"}, {"####", "#.#.", "#..."},     {"#...", "#.#.", "####"},
                            {"...#", ".#.#", "####"},     {"####", ".#.#", "...#"}};
  for (uint8_t mark = 1; mark <= 8; ++mark) {
    const DecodedPage page = shown_upright(drawn_image(stored[mark - 1]), camera_mark(exif_with(mark)));
    EXPECT_EQ(drawing_of(page.image), letter) << int{mark};
    EXPECT_EQ(page.size, I2COORD(3, 4)) << int{mark};
  }
}

TEST(CameraMarkTest, NothingIsTurnedWithoutASoundMark) {
  const Drawing drawing{"##.", "#.."};
  std::vector<uint8_t> cut_off = exif_with(6);
  cut_off.resize(15);
  std::vector<uint8_t> elsewhere = exif_with(6);
  elsewhere[7] = 0xFF;  // the directory would begin beyond the end
  for (const std::vector<uint8_t>& exif : {std::vector<uint8_t>(), exif_with(0), exif_with(9), cut_off, elsewhere}) {
    EXPECT_EQ(drawing_of(shown_upright(drawn_image(drawing), camera_mark(exif)).image), drawing);
  }
}

}  // namespace
}  // namespace tevk

/*
 * Checks debug windows by what they leave in the debug folder. A window collects items, and
 * update() writes them to a file: a picture for a drawing window, plain lines for a text window.
 * The tests read that file back and probe single pixels. The fixture makes a fresh folder for each
 * test and removes it afterwards, and a SettingsOverride in the test names it as the debug folder,
 * without which no window is created.
 */
#include "host/image/debug_window.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "host/base/settings.h"
#include "host/image/files.h"

namespace tevk {
namespace {

class DebugWindowTest : public testing::Test {
 protected:
  void SetUp() override { std::filesystem::create_directory(folder); }
  void TearDown() override { std::filesystem::remove_all(folder); }

  /// The only file in the debug folder.
  std::filesystem::path written() const {
    std::filesystem::path found;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
      // A second file fails the test. With no file at all the path stays empty, and reading it
      // fails in the caller.
      EXPECT_TRUE(found.empty());
      found = entry.path();
    }
    return found;
  }

  const std::string folder = testing::TempDir() + "windows";
};

// Pixels carry red in the lowest byte and blue in the highest of the three.
constexpr uint32_t kRed = 0x0000FF, kBlue = 0xFF0000, kBlack = 0, kWhite = 0xFFFFFF;

TEST_F(DebugWindowTest, WithoutADebugFolderThereIsNoWindow) {
  EXPECT_EQ(MANWIN::create_window("Find Text", {0, 0, 10, 10}), nullptr);
  EXPECT_EQ(MANWIN::create_text_window("Find Text"), nullptr);
}

TEST_F(DebugWindowTest, ThePictureShowsTheItemsOneOverTheOther) {
  const SettingsOverride override{{"debug_folder", folder}};
  // The window's name holds a path upwards, yet the file must end up inside the folder, where
  // written() looks for it.
  const auto window = MANWIN::create_window("../Find Text", {100, 200, 110, 220});
  ASSERT_NE(window, nullptr);
  {
    CImage image(4, 4, 1);
    image.SetRect(tagRECT{0, 0, 2, 4});
    window->image(100, 200, PIXELS(&image));
    image.ClearRect();  // the window keeps what it was shown
  }
  window->pen_color(21);
  window->brush_color({255, 0, 0});
  // The result is the item's number, counted from 0: the image is 0, the pen 1, the brush 2 and
  // this rectangle 3.
  EXPECT_EQ(window->rectangle(105, 205, 109, 209), 3);
  window->pen_color({0, 0, 255});
  window->move(100, 215);
  // The line runs far beyond the right edge and must be cut off there, at 110.
  window->draw(200000, 215);
  window->rectangle(100, 200, 110, 220);
  window->clear_from(6);
  ASSERT_TRUE(window->update());

  const LoadedImage picture = load_image(written());
  ASSERT_TRUE(picture) << picture.error;
  // The window measures 10 x 20 units, and each is drawn as 16 pixels.
  ASSERT_EQ(picture.image.x_size(), 160);
  ASSERT_EQ(picture.image.y_size(), 320);
  // The points lie just inside and just outside the edges: the image's ink ends at 102, the
  // rectangle spans 105 to 109. At 215.2 the place is 3 pixels below the line, which must be
  // thinner than that.
  const struct {
    float x, y;
    uint32_t colour;
  } cases[] = {
      {100.5, 201, kBlack}, {101.9, 201, kBlack}, {102.1, 201, kWhite}, {105.1, 205.1, kRed}, {108.9, 208.9, kRed},
      {109.1, 208, kWhite}, {104.9, 208, kWhite}, {100, 215, kBlue},    {109.9, 215, kBlue},  {105, 215.2, kWhite},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(picture.image.GetPixel((c.x - 100) * 16, (c.y - 200) * 16), c.colour) << c.x << " " << c.y;
  }
}

TEST_F(DebugWindowTest, AZoomedWindowShowsItsPartOfTheImage) {
  const SettingsOverride override{{"debug_folder", folder}};
  const auto window = MANWIN::create_window("part", {0, 0, 3000, 3000});
  CImage image(3000, 3000, 1);
  image.SetRect(tagRECT{2904, 2905, 2906, 2906});
  window->image(0, 0, PIXELS(&image));
  // Ten units a side remain, again 16 pixels each. The ink from 2904 to 2906 and 2905 to 2906 thus
  // fills columns 64 to 95 and rows 80 to 95 of the picture, and the four pixels below lie around
  // its corners.
  window->zoom_rectangle({2900, 2900, 2910, 2910});
  ASSERT_TRUE(window->update());
  const CImage picture = load_image(written()).image;
  EXPECT_EQ(picture.GetPixel(4 * 16 + 1, 5 * 16 + 1), kBlack);
  EXPECT_EQ(picture.GetPixel(6 * 16 - 1, 6 * 16 - 1), kBlack);
  EXPECT_EQ(picture.GetPixel(4 * 16 - 1, 5 * 16 + 1), kWhite);
  EXPECT_EQ(picture.GetPixel(4 * 16 + 1, 6 * 16 + 1), kWhite);
}

TEST_F(DebugWindowTest, TextsAreDrawnAndWritten) {
  const SettingsOverride override{{"debug_folder", folder}};
  const auto window = MANWIN::create_window("caption", {0, 0, 2000, 100});
  window->text_color({0, 0, 255});
  window->text_size(20);
  window->text(10, 80, "Iteration 1");
  ASSERT_TRUE(window->update());
  CImage picture = load_image(written()).image;
  int inked = 0, stray = 0;
  for (int y = 0; y < 100; ++y) {
    for (int x = 0; x < 2000; ++x) {
      if (picture.GetPixel(x, y) != kBlue) continue;
      // The window is drawn at one pixel per unit here. Blue inside a generous box around the text
      // counts as inked, anywhere else as stray, so the exact shape of the letters doesn't matter.
      ++(x >= 10 && x < 400 && y > 20 && y < 85 ? inked : stray);
    }
  }
  EXPECT_GT(inked, 100);
  EXPECT_EQ(stray, 0);
  // The picture has to go first, or written() would find two files.
  std::filesystem::remove(written());

  const auto text = MANWIN::create_text_window("caption");
  text->wtext("first\n");
  text->wtext("second\n");
  ASSERT_TRUE(text->update());
  std::stringstream lines;
  lines << std::ifstream(written()).rdbuf();
  EXPECT_EQ(lines.str(), "first\nsecond\n");
}

}  // namespace
}  // namespace tevk

/*
 * Checks loading and saving of image files with samples on disk, files built in memory and files
 * damaged on purpose. Loading gives the image together with its page count, its size as stored and
 * an error text, and the result converts to false when it failed. Images come out with 1, 8 or 24
 * bits per pixel, whatever the file held. The tests that save write to the temporary folder and
 * remove their files again.
 */
#include "host/image/files.h"
#include "host/image/depth.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <random>

#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

namespace fs = std::filesystem;

/// The left half of each sample is dark, the right half white, tinted or transparent; those that a camera turned are
/// marked.
const fs::path kSamples = "samples";

std::vector<uint8_t> bytes_of(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// The bytes are only viewed, so the text has to outlive the span.
std::span<const uint8_t> as_bytes(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

TEST(FilesTest, EveryKindOfPixelBecomesOneOfThree) {
  // With 1 bit per pixel, ink is 1 and paper 0, while with 8 bits dark values are the low ones;
  // hence the dark 1 and light 0 of two_greys.png.
  const struct {
    const char* file;
    int bits_per_pixel;
    int resolution;
    uint32_t dark, light;
  } cases[] = {
      {"grey.jpg", 8, 200, 20, 240},
      {"colour.jpg", 24, 72, 0x1E1EC8, 0xFAFAFA},
      {"four_colours.jpg", 24, 300, 0x1717C8, 0xFFFFFF},
      {"deep_transparent.png", 24, 300, 0x802010, 0xFFFFFF},
      {"two_colours.png", 24, 600, 0x000078, 0xC8F0FF},
      {"two_greys.png", 1, 600, 1, 0},
      {"two_pages.tif", 8, 150, 0, 240},
      {"tiles.tif", 24, 200, 0x1E1EC8, 0xFAFAFA},
      {"centimetres.tif", 24, 150, 0x1E1EC8, 0xFAFAFA},
      {"half_transparent.tif", 24, 200, 0x1E1EC8, 0xA5A5E9},
      {"colour_masks.bmp", 24, 200, 0x1E1EC8, 0xFAFAFA},
      {"turned.jpg", 24, 200, 0x1E1EC8, 0xFAFAFA},
      {"turned.png", 24, 300, 0x1E1EC8, 0xFAFAFA},
      {"turned.webp", 24, 300, 0x1E1EC8, 0xFAFAFA},
      {"turned_tiles.tif", 24, 200, 0x1E1EC8, 0xFAFAFA},
  };
  // Compares channel by channel, as lossy files don't return the exact colour. A difference of the
  // whole numbers would weigh the highest channel far more than the lowest.
  const auto near = [](uint32_t a, uint32_t b) {
    for (int shift = 0; shift < 24; shift += 8) {
      if (std::abs(static_cast<int>(a >> shift & 0xFF) - static_cast<int>(b >> shift & 0xFF)) > 3) return false;
    }
    return true;
  };
  for (const auto& c : cases) {
    const LoadedImage loaded = load_image(kSamples / c.file);
    ASSERT_TRUE(loaded) << loaded.error;
    EXPECT_EQ(loaded.image.bits_per_pixel(), c.bits_per_pixel) << c.file;
    EXPECT_EQ(loaded.image.x_resolution(), c.resolution) << c.file;
    // Column 2 lies in the dark half, column 21 in the light one.
    EXPECT_PRED2(near, loaded.image.GetPixel(2, 3), c.dark) << c.file;
    EXPECT_PRED2(near, loaded.image.GetPixel(21, 3), c.light) << c.file;
  }
}

TEST(FilesTest, PagesOfATiffAreCountedAndChosen) {
  const fs::path path = kSamples / "two_pages.tif";
  EXPECT_EQ(load_image(path).pages, 2);
  const LoadedImage second = load_image(path, 1);
  ASSERT_TRUE(second) << second.error;
  EXPECT_EQ(second.image.GetPixel(0, 0), 1u);
  // Pages are chosen from 0 but counted from 1, so index 2 asks for a third page.
  EXPECT_EQ(load_image(path, 2).error, path.string() + " has only 2 pages");
}

TEST(FilesTest, PagesBehindADamagedOneOfATiffAreThere) {
  // These are byte positions in this very sample and have to be found anew if it changes. The
  // width's value lies 10 bytes into the directory: 2 for the number of entries and 8 for the tag,
  // type and count of the first.
  constexpr std::size_t kSecondDirectory = 250, kItsWidth = 260, kPlaceOfNext = 420;
  std::vector<uint8_t> file = bytes_of(kSamples / "two_pages.tif");
  // The copy is taken before the damage, so it keeps the valid width and the link that ends the
  // chain. It becomes the third page.
  const std::vector<uint8_t> directory(file.begin() + kSecondDirectory, file.begin() + kPlaceOfNext + 4);
  // The link, lower byte first, must name the file's length before the insertion, since the copy
  // will begin there. Only two of its four bytes are written, which suffices for a file below
  // 65536 bytes.
  file[kPlaceOfNext] = static_cast<uint8_t>(file.size());
  file[kPlaceOfNext + 1] = static_cast<uint8_t>(file.size() >> 8);
  // This spoils the second page but not its link, so the third can still be reached.
  file[kItsWidth] = 0;
  file.insert(file.end(), directory.begin(), directory.end());
  EXPECT_FALSE(load_image(file, "x", 1));
  const LoadedImage third = load_image(file, "x", 2);
  EXPECT_EQ(third.error, "");
  EXPECT_EQ(third.pages, 3);
}

TEST(FilesTest, WhatIsBehindTheEndOfATiffIsMissed) {
  constexpr std::size_t kFirstPageEnd = 242, kSecondDirectoryEnd = 424;
  const std::vector<uint8_t> file = bytes_of(kSamples / "two_pages.tif");
  // The first length ends before the second directory at 250, the other at 419, just before that
  // directory's own link. Both still count two pages, because the first page's link names a second
  // one.
  for (const std::size_t length : {kFirstPageEnd, kSecondDirectoryEnd - 5}) {
    const auto rest = std::span(file).first(length);
    EXPECT_EQ(load_image(rest, "x").pages, 2);
    EXPECT_FALSE(load_image(rest, "x", 1));
  }
  EXPECT_FALSE(load_image(kSamples / "cut_off.tif"));  // without its last rows
}

TEST(FilesTest, SavedImagesComeBackAsTheyWere) {
  CImage colour(37, 5, 24, 200, 100);
  // The factor 7 makes neighbouring bytes differ, so shifted or swapped bytes show up.
  for (std::size_t i = 0; i < colour.data().size(); ++i) colour.data()[i] = static_cast<uint8_t>(i * 7);
  CImage grey(37, 5, 8, 200, 100);
  std::copy_n(colour.data().begin(), grey.data().size(), grey.data().begin());
  // The width of 35 is no multiple of 8, so the last byte of each row is only partly used.
  CImage ink = drawn_image({"#..#.#####.#..#.#####.#..#.#####.#.", ".#................................."});
  ink.set_resolution(200, 100);
  const fs::path folder = testing::TempDir() + "files";
  fs::create_directory(folder);
  for (const CImage& image : {colour, grey, ink}) {
    // A name without an ending can be saved as well, while the unsupported .gif is refused below.
    for (const char* name : {"image.png", "image.tif", "image"}) {
      ASSERT_EQ(save_image(image, folder / name), "");
      const LoadedImage loaded = load_image(folder / name);
      ASSERT_TRUE(loaded) << loaded.error;
      EXPECT_TRUE(std::ranges::equal(loaded.image.data(), image.data())) << name << image.bits_per_pixel();
      EXPECT_EQ(loaded.image.x_resolution(), 200);
      EXPECT_EQ(loaded.image.y_resolution(), 100);
    }
  }
  CImage painted = grey;
  Palette colours;
  // The values wrap round to 0 after 255.
  std::iota(colours.begin(), colours.end(), uint8_t{0});
  painted.SetPalette(colours);
  ASSERT_EQ(save_image(painted, folder / "painted.png"), "");
  const LoadedImage loaded = load_image(folder / "painted.png");
  // Both are turned into colour first: the file has to look the same, but it need not come back
  // with a palette.
  EXPECT_TRUE(std::ranges::equal(to_colour(loaded.image).data(), to_colour(painted).data()));
  EXPECT_NE(save_image(ink, folder / "image.gif"), "");
  EXPECT_NE(save_image(ink, folder / "no folder" / "image.png"), "");
  EXPECT_NE(save_image(CImage(), folder / "empty.png"), "");
  fs::remove_all(folder);
}

TEST(FilesTest, HugePagesAreReducedWhileTheyAreRead) {
  // Both sides are halved on loading, 32000 to 16000, and the resolution with them, 600 to 300, so
  // that the page keeps its measures on paper. The size field still tells the stored one.
  CImage page(32000, 3200, 8, 600, 600);
  std::ranges::fill(page.data(), 200);
  for (const char* name : {"huge.png", "huge.tif"}) {
    const fs::path path = testing::TempDir() + name;
    ASSERT_EQ(save_image(page, path), "");
    const LoadedImage loaded = load_image(path);
    // Removed before the assertion, which would leave the test on failure.
    fs::remove(path);
    ASSERT_TRUE(loaded) << loaded.error;
    EXPECT_EQ(loaded.size, I2COORD(32000, 3200));
    EXPECT_EQ(loaded.image.x_size(), 16000);
    EXPECT_EQ(loaded.image.x_resolution(), 300);
    // This is the last pixel of the reduced page, so its far corner was filled too.
    EXPECT_EQ(loaded.image.GetPixel(15999, 1599), 200u);
  }
}

TEST(FilesTest, WhatIsNoPageIsRefusedInOneSentence) {
  // The second P4 file promises 3 rows of 32 pixels, which is 12 bytes, but holds 4. The GIF's
  // picture measures 0x2710 x 0x2711, or 10000 x 10001: each side is allowed, but not the area.
  // std::string keeps the zero bytes that would end a plain C string.
  const struct {
    std::string file;
    const char* error;
  } cases[] = {
      {"", "x is not an image of a known kind"},
      {"Dear Sir or Madam,", "x is not an image of a known kind"},
      {"%PDF-1.4 and so on", "x is not an image of a known kind"},
      {"P4 40000 3\n12345", "x measures 40000 x 3 pixels; a page has 1 to 32767 a side"},
      {"P4 32 3\n1234", "x is damaged or cut off"},
      {"GIF89a" + std::string(7, 0) + "!\xFE\x02hi" + std::string(1, 0) + "," + std::string(4, 0) + "\x10\x27\x11\x27",
       "x is too large for a page in a GIF file"},
      {"BM" + std::string(28, 0) + "\1" + std::string(40, 0), "x is a BMP file of a rare kind, which can't be read"},
  };
  for (const auto& c : cases) EXPECT_EQ(load_image(as_bytes(c.file), "x").error, c.error);
  EXPECT_EQ(load_image("no such file").error, "no such file can't be opened: No such file or directory");
  EXPECT_FALSE(load_image(kSamples));
}

TEST(FilesTest, DamagedFilesNeitherCrashNorWriteToTheErrorStream) {
  std::vector<std::vector<uint8_t>> files;
  for (const auto& entry : fs::directory_iterator(kSamples)) files.push_back(bytes_of(entry));
  // A small file of a further kind: 9 x 3 pixels of 3 bytes make the 81 bytes.
  const std::string ppm = "P6 9 3 255\n" + std::string(81, 'q');
  files.emplace_back(ppm.begin(), ppm.end());
  std::mt19937 random(3);
  testing::internal::CaptureStderr();
  for (const std::vector<uint8_t>& file : files) {
    // This tries about 40 lengths per file, beginning with none. The added 1 keeps the loop moving
    // for files shorter than 40 bytes.
    for (std::size_t length = 0; length < file.size(); length += 1 + file.size() / 40) {
      const LoadedImage loaded = load_image(std::span(file).first(length), "x");
      // Either outcome is fine for a damaged file, but an image must be there exactly when the
      // load reports success.
      EXPECT_EQ(loaded.image.is_empty(), !loaded) << loaded.error;
    }
    for (int round = 0; round < 150; ++round) {
      // Each round damages a new copy, so at most three bytes differ from the original. The fixed
      // seed makes a failing round repeatable.
      std::vector<uint8_t> damaged = file;
      for (int i = 0; i < 3; ++i) damaged[random() % damaged.size()] = static_cast<uint8_t>(random());
      const LoadedImage loaded = load_image(damaged, "x");
      EXPECT_EQ(loaded.image.is_empty(), !loaded) << loaded.error;
    }
  }
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

}  // namespace
}  // namespace tevk

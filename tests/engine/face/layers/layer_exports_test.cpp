// Backgrounds and pages made of layers.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/colour/layers/background_consolidation.h"
#include "engine/colour/layers/mrc_layers.h"
#include "engine/face/exports.h"
#include "host/base/file_bytes.h"
#include "host/image/depth.h"
#include "host/image/files.h"
#include "host/image/palette.h"

namespace tevk {
namespace {

void fill(CImage& image, const tagRECT& rect, Colour colour) {
  for (int y = rect.top; y < rect.bottom; ++y) {
    for (int x = rect.left; x < rect.right; ++x) {
      // Writes the lowest byte of the colour first, three bytes to a pixel, so the image must have
      // 24 bits.
      for (int c = 0; c < 3; ++c) image.row(y)[3 * x + c] = static_cast<uint8_t>(colour >> 8 * c);
    }
  }
}

TEST(ConsolidateBG, MakesTheMainColourTheSameEverywhere) {
  const Colour paper = make_colour(200, 220, 240), dark_red = make_colour(120, 10, 20);
  for (const int percent : {95, 60}) {
    CImage background(100, 100, 24);
    for (int y = 0; y < 100; ++y) {
      // Adds 0 to 3 to the paper colour in a pattern, so that neighbours differ: (0, 99) gets 297
      // % 4 = 1 and (1, 99) gets 304 % 4 = 0.
      for (int x = 0; x < 100; ++x) fill(background, {x, y, x + 1, y + 1}, paper + (x * 7 + y * 3) % 4);
    }
    // Covers the top 5 or 40 of 100 rows, which leaves the paper 95 or 60 percent of the area.
    fill(background, {0, 0, 100, 100 - percent}, dark_red);
    CPage page;
    CImage* made = nullptr;
    ASSERT_EQ(ConsolidateBG(&page, 0, &background, 20, &made), 0);
    const std::unique_ptr<CImage> result(made);
    // The smaller colour is not drawn into the paper colour, whatever its share.
    EXPECT_EQ(result->GetPixel(50, 0), dark_red);
    const bool is_flat = result->GetPixel(0, 99) == result->GetPixel(1, 99);
    EXPECT_EQ(is_flat, percent == 95) << "below nine tenths the background stays as it is";
  }
}

TEST(ConsolidateBG, KeepsTheKindOfImage) {
  CImage colours(60, 60, 24);
  fill(colours, {0, 0, 60, 60}, make_colour(200, 220, 240));
  // An empty image, then one of each kind: bilevel, grey, palette and full colour. Even the empty
  // one must yield a result.
  const CImage cases[] = {CImage(), CImage(60, 60, 1), to_grey(colours), ImgTransformPalette(colours), colours};
  for (CImage background : cases) {
    CPage page;
    CImage* made = nullptr;
    ASSERT_EQ(ConsolidateBG(&page, 0, &background, 20, &made), 0);
    const std::unique_ptr<CImage> result(made);
    EXPECT_EQ(result->bits_per_pixel(), background.bits_per_pixel());
    EXPECT_EQ(result->IsPalette(), background.IsPalette());
  }
}

TEST(ConsolidateBG, HasSimplerForms) {
  constexpr int kMergeLimit = 20;
  for (const int percent : {90, 60}) {
    CImage background(100, 100, 24);
    for (int y = 0; y < 100; ++y) {
      // Almost white, with a last part that runs from 240 to 247 across each 8 columns; columns 0
      // and 7 compared below are its two extremes.
      for (int x = 0; x < 100; ++x) fill(background, {x, y, x + 1, y + 1}, make_colour(250, 250, 240 + x % 8));
    }
    fill(background, {0, 0, 100, 100 - percent}, make_colour(120, 10, 20));
    const auto is_flat = [](const CImage& image) { return image.GetPixel(0, 99) == image.GetPixel(7, 99); };
    // A share of exactly nine tenths is enough here, while 60 percent leaves the image uneven.
    EXPECT_EQ(is_flat(unify_white_background(background)), percent == 90);
    for (const bool two_colours : {false, true}) {
      const CImage simple = consolidate_background_simple(background, two_colours, kMergeLimit);
      // The simple form evens out white even where it covers just 60 percent, with two colours or
      // without.
      EXPECT_TRUE(is_flat(simple)) << "white always is";
    }
  }
}

/// Files in memory, as a program hands them over.
class MemoryLayers {
 public:
  void add(const CImage& image, const tagRECT& rect) {
    const std::string path = testing::TempDir() + "/layer.png";
    ASSERT_EQ(save_image(image, path), "");
    const FileBytes file = read_bytes(path, nullptr);
    files_.emplace_back(file.bytes.begin(), file.bytes.end());
    // Points into the buffer of the file kept above. That buffer stays where it is when files_
    // grows, because its vectors are moved and not copied.
    layers_.push_back({files_.back().data(), static_cast<uint32_t>(files_.back().size()), rect});
    std::filesystem::remove(path);
  }
  // Halves the stated size, so the reader sees a file that breaks off; the bytes themselves stay.
  void spoil_last() { layers_.back().size /= 2; }
  // The list borrows the array of layers, so it has to be made anew after each add().
  MRC_MEM_LAYER_LIST list(int page_resolution, int layer_resolution) {
    return {.layers = layers_.data(),
            .count = static_cast<int>(layers_.size()),
            .page_x_resolution = page_resolution,
            .page_y_resolution = page_resolution,
            .layer_x_resolution = layer_resolution,
            .layer_y_resolution = layer_resolution,
            .bits_per_pixel = 24};
  }

 private:
  std::vector<std::vector<uint8_t>> files_;
  std::vector<MRC_MEM_LAYER> layers_;
};

// Takes over the page that the call makes, and holds none if the call made none.
struct LoadedPage {
  explicit LoadedPage(const MRC_MEM_LAYER_LIST& list) {
    CPage* made = nullptr;
    error = LoadMrcMemLayers(&list, &made);
    page.reset(made);
  }
  RECERR error;
  std::unique_ptr<CPage> page;
};

TEST(LoadMrcMemLayers, LaysPatchesOfColourOnTheInk) {
  CImage ink(600, 400, 1);
  ink.SetRect(tagRECT{50, 50, 100, 60});
  ink.SetRect(tagRECT{200, 200, 400, 300});  // where the patch will lie
  const Colour yellow = make_colour(250, 230, 90), blue = make_colour(10, 20, 130);
  CImage patch(100, 50, 24);
  fill(patch, {0, 0, 100, 50}, yellow);
  fill(patch, {40, 20, 60, 25}, blue);

  MemoryLayers layers;
  layers.add(ink, {});
  // A single layer needs no resolutions: the ink becomes the page's image with one bit per pixel,
  // and no separate bilevel image is made.
  const LoadedPage plain(layers.list(0, 0));
  ASSERT_EQ(plain.error, 0);
  EXPECT_EQ(plain.page->GetImage(kColourImage)->bits_per_pixel(), 1);
  EXPECT_EQ(plain.page->GetImage(kBilevelImage), nullptr);

  layers.add(patch, {100, 100, 200, 150});
  // 300 / 150 = 2, so the patch placed at (100, 100) to (200, 150) covers (200, 200) to (400, 300)
  // on the page.
  const LoadedPage loaded(layers.list(300, 150));  // the page is twice as fine
  ASSERT_EQ(loaded.error, 0);
  const CImage &colours = *loaded.page->GetImage(kColourImage), &read = *loaded.page->GetImage(kBilevelImage);
  EXPECT_EQ(colours.GetPixel(201, 201), yellow);
  // Blue starts at (40, 20) in the patch and so at (280, 240) on the page; it ends at (320, 250).
  EXPECT_EQ(colours.GetPixel(300, 245), blue);
  EXPECT_EQ(colours.GetPixel(60, 55), kBlack);
  // One pixel outside the patch's corner the paper is untouched.
  EXPECT_EQ(colours.GetPixel(199, 199), kWhite);
  EXPECT_EQ(read.GetPixel(60, 55), 1U);
  // The dark part of the patch counts as ink in the bilevel image, while the yellow around it does
  // not.
  EXPECT_EQ(read.GetPixel(300, 245), 1U);
  EXPECT_EQ(read.GetPixel(250, 220), 0U) << "what lay below the patch is gone";

  // Without a layer resolution there is no scale to place the patch by.
  EXPECT_EQ(LoadedPage(layers.list(300, 0)).error, kErrEngine) << "the patch has no place";
  layers.spoil_last();
  const LoadedPage spoilt(layers.list(300, 150));
  EXPECT_NE(spoilt.error, 0);
  // One broken layer fails the whole page, though the ink layer before it could be read.
  EXPECT_EQ(spoilt.page, nullptr);
}

}  // namespace
}  // namespace tevk

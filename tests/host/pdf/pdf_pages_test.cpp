/*
 * Checks PdfPages, which draws the pages of a PDF file held in memory. The files are built as text
 * by pdf_file, and some are then damaged, by replacements of equal length where the offsets in the
 * cross-reference table have to stay right. load_page counts pages from 0, while messages count
 * from 1. An error may come together with an image, so the two are checked apart.
 */
#include "host/pdf/pdf_pages.h"

#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <string>

#include <jpeglib.h>  // needs cstdio

#include "tests/host/pdf/test_file.h"

namespace tevk {
namespace {

/// Black, in the lower left quarter of the page.
constexpr char kBox[] = "0 0 36 18 re f";

// 72 by 36 points are 300 by 150 pixels at 300 dots per inch. /Rotate 90 turns clockwise and
// brings the lower left quarter to the upper left. The black pages have 8 bits per pixel; the red
// one has 24, with red in the lowest byte.
TEST(PdfPagesTest, PagesComeAsTheyAreShown) {
  const std::string file = pdf_file({{kBox}, {kBox, "/Rotate 90"}, {"1 0 0 rg " + std::string(kBox)}});
  PdfPages pages(as_bytes(file), "x");
  const struct {
    int number, width, height, bits_per_pixel;
    uint32_t top_left, bottom_left;
  } cases[] = {
      {0, 300, 150, 8, 0xFF, 0},
      {1, 150, 300, 8, 0, 0xFF},
      {2, 300, 150, 24, 0xFFFFFF, 0x0000FF},
      {0, 300, 150, 8, 0xFF, 0},  // in any order
  };
  for (const auto& c : cases) {
    const LoadedImage page = pages.load_page(c.number);
    ASSERT_TRUE(page) << page.error;
    EXPECT_EQ(page.pages, 3);
    EXPECT_EQ(page.size, I2COORD(c.width, c.height));
    EXPECT_EQ(I2COORD(page.image.x_size(), page.image.y_size()), page.size);
    EXPECT_EQ(page.image.x_resolution(), 300);
    EXPECT_EQ(page.image.bits_per_pixel(), c.bits_per_pixel);
    EXPECT_EQ(page.image.GetPixel(9, 9), c.top_left);
    EXPECT_EQ(page.image.GetPixel(9, c.height - 9), c.bottom_left);
  }
}

TEST(PdfPagesTest, HugePagesAreDrawnSmaller) {
  // A unit of 50 makes the page 3600 points wide, so 15000 by 7500 pixels or 112.5 million.
  // Scaling by the root of 40 / 112.5, about 0.596, gives a width of 8944. size keeps the full
  // measure, up to kMaxImageSide.
  const std::string file = pdf_file({{kBox, "/UserUnit 50"}, {kBox, "/UserUnit 5000"}});
  PdfPages pages(as_bytes(file), "x");
  const LoadedImage poster = pages.load_page(0);
  ASSERT_TRUE(poster) << poster.error;
  EXPECT_EQ(poster.size, I2COORD(15000, 7500));
  EXPECT_NEAR(poster.image.x_size(), 8944, 2);  // 40 million pixels
  const LoadedImage field = pages.load_page(1);
  ASSERT_TRUE(field) << field.error;
  EXPECT_EQ(field.size.x, kMaxImageSide);
}

TEST(PdfPagesTest, DamagedPagesAreToldAndTheOthersCome) {
  // 9 by 9 pixels need 81 bytes, and 40 are there.
  const std::string cut_image = stream(
      "/Type/XObject/Subtype/Image/Width 9/Height 9/BitsPerComponent 8/ColorSpace/DeviceGray", std::string(40, 'q'));
  std::string file = pdf_file({{kBox}, {kBox}, {std::string(kBox) + " /X Do"}, {kBox}}, cut_image);
  // Page 2 is object 6. Its reference in /Kids gives way to six other characters, so the offsets
  // still hold and the page still counts.
  const std::string second = "6 0 R ";
  file.replace(file.find(second), second.size(), "null  ");
  PdfPages pages(as_bytes(file), "x");
  EXPECT_EQ(pages.load_page(0).error, "");
  const LoadedImage lost = pages.load_page(1);
  EXPECT_EQ(lost.error, "page 2 of x is damaged");
  EXPECT_TRUE(lost.image.is_empty());
  EXPECT_EQ(lost.pages, 4);
  const LoadedImage damaged = pages.load_page(2);
  EXPECT_EQ(damaged.error, "page 3 of x is damaged: some of it may be missing");
  EXPECT_EQ(damaged.image.GetPixel(9, 140), 0u);
  EXPECT_EQ(pages.load_page(3).error, "");
}

/// A grey gradient of 64 pixels a side.
std::string jpeg_file() {
  jpeg_error_mgr errors;
  jpeg_compress_struct image{};
  // The error handler has to be in place before jpeg_create_compress, which may already report
  // errors, and has to outlive image.
  image.err = jpeg_std_error(&errors);
  jpeg_create_compress(&image);
  unsigned char* bytes = nullptr;
  unsigned long size = 0;
  // With a null pointer the library allocates the memory itself and the caller has to free it.
  // bytes and size are final after jpeg_finish_compress.
  jpeg_mem_dest(&image, &bytes, &size);
  image.image_width = image.image_height = 64;
  image.input_components = 1;
  image.in_color_space = JCS_GRAYSCALE;
  jpeg_set_defaults(&image);
  jpeg_start_compress(&image, TRUE);
  for (int y = 0; y < 64; ++y) {
    std::array<unsigned char, 64> pixels;
    // At most 2 * (63 + 63) = 252, which fits a byte.
    for (int x = 0; x < 64; ++x) pixels[x] = static_cast<unsigned char>(2 * (x + y));
    unsigned char* row = pixels.data();
    jpeg_write_scanlines(&image, &row, 1);
  }
  jpeg_finish_compress(&image);
  jpeg_destroy_compress(&image);
  std::string file(reinterpret_cast<char*>(bytes), size);
  std::free(bytes);
  return file;
}

TEST(PdfPagesTest, StrayBytesInAnImageDoNotHideThatAnotherIsCutOff) {
  const std::string whole = jpeg_file();
  std::string stray = whole;
  stray.insert(stray.find("\xFF\xDB"), "abc");  // in front of a table
  const auto error = [](const std::string& first, const std::string& second) {
    const std::string image = "/Width 64/Height 64/BitsPerComponent 8/ColorSpace/DeviceGray/Filter/DCTDecode";
    // The first image is inline in the left half, the second is object 3 in the right half, so one
    // page decodes both.
    const std::string contents =
        "q 36 0 0 36 0 0 cm BI" + image + " ID " + first + "\nEI Q q 36 0 0 36 36 0 cm /X Do Q";
    const std::string file = pdf_file({{contents}}, stream("/Type/XObject/Subtype/Image" + image, second));
    return PdfPages(as_bytes(file), "x").load_page(0).error;
  };
  EXPECT_EQ(error(whole, whole), "");
  EXPECT_EQ(error(stray, whole), "");
  std::string cut_off = whole;
  cut_off.replace(cut_off.size() - 60, 2, "\xFF\xD9");  // its end, too early
  EXPECT_NE(error(whole, cut_off), "");
  EXPECT_NE(error(stray, cut_off), "");
}

TEST(PdfPagesTest, WhatIsWrongWithAFileIsToldInOneSentence) {
  const std::string whole = pdf_file({{kBox}, {kBox}});
  std::string claims = whole;
  claims.replace(claims.find("/Count 2"), 8, "/Count 9");
  const std::string owner(32, 'o'), user(32, 'u');
  const std::string lock = "/ID[(a)(a)]/Encrypt<</Filter/Standard/V 1/R 2/P -4/O(" + owner + ")/U(" + user + ")>>";
  const std::string missing = "x is damaged or cut off: pages may be missing";
  // Cut off before xref, the file still has its objects, so both pages are found without the
  // table.
  const struct {
    std::string file, error;
    int pages;
  } cases[] = {
      {pdf_file({{kBox}}, "null", lock), "x wants a password", 0},
      {"%PDF-1.7\nand nothing else", "x is damaged: it has no page that can be read", 0},
      {whole.substr(0, whole.find("xref")), missing, 2},
      {claims, missing, 2},
  };
  for (const auto& c : cases) {
    PdfPages pages(as_bytes(c.file), "x");
    LoadedImage page = pages.load_page(0);
    EXPECT_EQ(page.pages, c.pages);
    // The error of the first page is not looked at here: damage to the file is told with the last
    // page, whose image comes all the same.
    if (c.pages > 1) page = pages.load_page(c.pages - 1);  // what is there comes first
    EXPECT_EQ(page.error, c.error);
    EXPECT_EQ(page.image.is_empty(), c.pages == 0);
    if (c.pages > 0) continue;
    EXPECT_EQ(pages.load_page(0).error, c.error) << "when it is asked again";
  }
}

}  // namespace
}  // namespace tevk

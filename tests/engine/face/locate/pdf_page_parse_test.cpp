/*
 * Draws a page in memory as a white 24-bit bitmap together with a list of letters and their boxes,
 * then runs zone location over both. Drawing has to come first, because locate moves the letter
 * list into the page and leaves the DrawnPage without one. The tests then look at the zones by
 * type and position, and at what a cancelled run leaves behind.
 */
#include <gtest/gtest.h>

#include "engine/face/engine_context.h"
#include "engine/face/exports.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

/// A page as a PDF file draws it, with the letters that it tells.
class DrawnPage {
 public:
  DrawnPage() : colours_(1500, 1100, 24) { std::ranges::fill(colours_.data(), uint8_t{255}); }

  void fill(const tagRECT& area, auto colour_at) {
    for (int y = area.top; y < area.bottom; ++y) {
      for (int x = area.left; x < area.right; ++x) set(x, y, colour_at(x, y));
    }
  }
  // The text is drawn into a separate one-bit image first, and that serves as a mask for the
  // colour. A code without an ink box adds no letter to the list but still moves the pen through
  // draw.
  void write(int x, int baseline, std::u32string_view text, Colour colour) {
    const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 42);
    CImage ink(colours_.x_size(), colours_.y_size(), 1);
    bool follows_space = true;
    for (const char32_t code : text) {
      if (const std::optional<I2BOX> box = face.ink_box(code)) {
        LETTER letter;
        letter.code = static_cast<char16_t>(code);
        letter.font_size = 28;
        letter.baseline = static_cast<uint16_t>(baseline);
        // Becomes 1 for the first letter and for one right after a space, otherwise 0.
        letter.space_count = follows_space;
        letter.set_box({x + box->left, baseline + box->top, x + box->right, baseline + box->bottom});
        info_->letters.AddLetter(letter);
      }
      follows_space = code == U' ';
      x = face.draw(ink, x, baseline, {&code, 1});
    }
    // Pixels without ink keep their colour, so light letters leave the dark box around them as it
    // was.
    fill({0, 0, ink.x_size(), ink.y_size()},
         [&](int at_x, int at_y) { return ink.GetPixel(at_x, at_y) ? colour : colours_.GetPixel(at_x, at_y); });
  }
  RECERR locate(CPage& page, ProgressCallback progress = nullptr) {
    info_->textual = true;
    page.SetPageDescriptor(kAutomaticDescriptor);
    page.load(colours_);
    page.SetPdfInfo(std::move(info_));
    page.Attach(kOriginalImage, std::make_unique<CImage>(colours_));
    return LocateVornaZones(&page, kAutomaticDescriptor, 0, progress, nullptr);
  }

 private:
  void set(int x, int y, Colour colour) {
    // The multiplication binds before the shift: byte i of a pixel takes the colour shifted right
    // by 8 * i bits, lowest byte first.
    for (int i = 0; i < 3; ++i) colours_.row(y)[3 * x + i] = static_cast<uint8_t>(colour >> 8 * i);
  }

  CImage colours_;
  std::unique_ptr<PdfPageInfo> info_ = std::make_unique<PdfPageInfo>();
};

TEST(PdfPageParse, TellsTextAndPicturesApart) {
  DrawnPage drawn;
  const tagRECT box{100, 60, 1400, 160}, picture{100, 500, 700, 1000};
  drawn.fill(box, [](int, int) { return make_colour(40, 40, 160); });
  drawn.write(130, 125, U"Light letters on a dark box", kWhite);
  drawn.write(100, 250, U"Lines of a paragraph that stand", kBlack);
  drawn.write(100, 300, U"below each other are one zone.", kBlack);
  drawn.write(850, 250, U"The second column is", kBlack);
  drawn.write(850, 300, U"another one, of course.", kBlack);
  // Each component stays below 200, so no pixel of the picture is as white as the paper, and
  // neighbouring pixels differ.
  drawn.fill(picture, [](int x, int y) { return make_colour(x * 7 % 200, y * 5 % 200, (x + y) * 3 % 200); });

  CPage page;
  ASSERT_EQ(drawn.locate(page), 0);
  // Counting the zones at a point, not just finding one, also catches two zones of a type that
  // overlap there.
  const auto zones_at = [&page](int x, int y, ZONETYPE type) {
    int count = 0;
    for (int i = 0; i < page.OCRZoneCount(); ++i) {
      count += page.OCRZone(i).type == type && page.OCRZone(i).PntInZone(x, y).has_value();
    }
    return count;
  };
  EXPECT_EQ(zones_at(400, 115, WT_FLOW), 1) << "on the box";
  EXPECT_EQ(zones_at(400, 240, WT_FLOW), 1);
  EXPECT_EQ(zones_at(1000, 290, WT_FLOW), 1);
  EXPECT_EQ(zones_at(400, 700, WT_GRAPHIC), 1);
  // The box, the two columns and the picture make four; a paragraph split into its lines would
  // raise the count.
  EXPECT_EQ(page.OCRZoneCount(), 4);
}

TEST(PdfPageParse, EndsWhenItIsCancelledBeforeItsColoursAreCounted) {
  DrawnPage drawn;
  drawn.write(100, 250, U"Lines of a paragraph", kBlack);
  CPage page;
  EXPECT_EQ(drawn.locate(page, [](PROGRESS_RECORD*, void*) { return CancelProcess(); }), kErrCoreStopped);
  EXPECT_EQ(page.GetEngineContext(), nullptr);

  // The stopped run left no context, and the page still holds its image and letters, so a second
  // run on it can finish.
  EXPECT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr), 0);
  EXPECT_EQ(page.OCRZoneCount(), 1);
}

}  // namespace
}  // namespace tevk

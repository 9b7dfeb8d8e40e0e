#pragma once
// What is told of a page's text. It comes from the process that reads the file, which a damaged file may have misled:
// all of it is checked. Places are pixels of the page as its file shows it, y growing downwards.
#include <cstdint>
#include <vector>

#include "host/pdf/helper_process.h"
#include "host/pdf/page_contents.h"
#include "host/pdf/structure_tags.h"

namespace tevk {

enum class PdfLetterTrait : uint8_t { follows_space = 1, is_artifact = 2 };

struct PdfLetter {
  PdfBox ink;
  F4COORD origin;  // on the baseline
  float font_size = 0;
  Colour colour = kBlack;
  int32_t tag = 0;  // its place in `tags` plus 1; 0 for none
  char16_t code = 0;
  Flags<LetterStyle> style;
  uint8_t quarter_turns = 0;  // clockwise, from upright
  Flags<PdfLetterTrait> traits;
};

/// Without letters for a page that is to be read from its picture.
struct PageText {
  std::vector<PdfLetter> letters;  // in the order of the tags, or as they are drawn
  std::vector<PdfTag> tags;        // none where the document has no structure
  std::vector<DrawnPicture> pictures;
  std::vector<PdfBox> graphics;  // areas of pictures and drawings
  std::vector<DrawnShape> rules;
  bool is_under_pictures = false;  // most of the page
};

PageText make_page_text(PageContents contents, std::span<const StructureElement> structure, I2COORD page_size);

void send_text(const PageText& text, const HelperProcess::Send& send);
/// False when they don't come, or can't be true.
bool receive_text(PageText& text, HelperProcess& process, std::chrono::milliseconds patience);

}  // namespace tevk

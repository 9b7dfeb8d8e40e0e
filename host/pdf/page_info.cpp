/*
 * Places what a PDF tells of a page, its letters, tags, pictures and rules, on the page's images.
 * The letters first vote on which way is up, and the page is turned accordingly unless its text
 * lies under pictures. Positions are worked out after that, since they depend on how the page
 * lies. A page without letters, or one that still isn't upright and straight, gives null.
 */
#include "host/pdf/page_info.h"

#include <array>
#include <cmath>

#include "host/page/page.h"
#include "host/pdf/told_text.h"

namespace tevk {
namespace {

/// Which way most letters stand, in quarter turns clockwise from upright.
int turns_of(std::span<const PdfLetter> letters) {
  std::array<int, 4> counts{};
  for (const PdfLetter& letter : letters) ++counts[letter.quarter_turns];
  // The first of equal counts wins, so a tie goes to the fewest turns: {5, 0, 5, 0} gives 0. Each
  // letter's turns must be 0 to 3, as they index the counts.
  return static_cast<int>(std::ranges::max_element(counts) - counts.begin());
}

/// Where things lie on the images of a page.
class PagePlaces {
 public:
  explicit PagePlaces(const CPage& page)
      : page_(page), width_(page.GetImage(kOcrImage)->x_size()), height_(page.GetImage(kOcrImage)->y_size()) {}

  int length(double on_file) const {
    return std::clamp(static_cast<int>(std::lround(on_file * page_.enlargement())), 0, height_);
  }
  I2COORD point(F4COORD on_file) const {
    const F4COORD at = page_.TransOr2Pre(on_file);
    // Either may equal the image's size, one past its last pixel, as the right or bottom edge of a
    // box does.
    return {inside(at.x, width_), inside(at.y, height_)};
  }
  tagRECT rect(const PdfBox& box) const {
    const I2COORD a = point({box.left, box.top}), b = point({box.right, box.bottom});
    // On a turned page the left top corner may land right of or below the other, so the edges are
    // sorted anew.
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
  }

 private:
  static int inside(float at, int size) {
    return static_cast<int>(std::lround(std::clamp(at, 0.F, static_cast<float>(size))));
  }

  const CPage& page_;
  int width_, height_;
};

LETTER to_letter(const PdfLetter& told, const PagePlaces& places) {
  constexpr double kCapitalHeight = 0.7;  // of the font's size
  LETTER letter;
  tagRECT ink = places.rect(told.ink);
  // Ink without extent, or thinner than a pixel, still gets a box one pixel wide and high.
  ink.right = std::max(ink.right, ink.left + 1);
  ink.bottom = std::max(ink.bottom, ink.top + 1);
  letter.set_box(ink);
  // Holds the height of capitals rather than the font's size: 50 at an enlargement of 1 gives 35.
  letter.font_size = static_cast<uint16_t>(places.length(told.font_size * kCapitalHeight));
  letter.baseline = static_cast<uint16_t>(places.point(told.origin).y);
  letter.zone = static_cast<uint16_t>(told.tag);
  letter.code = told.code;
  letter.style = told.style;
  letter.marks = LetterMark::Sure;
  letter.space_count = told.traits.has(PdfLetterTrait::follows_space);
  if (told.traits.has(PdfLetterTrait::is_artifact)) letter.mark_pdf_artifact();
  return letter;
}

PDF_TAG to_tag(const PdfTag& told, const PagePlaces& places) {
  // An empty box is placed like any other, so has_box must be asked before the box is used.
  return {.id = told.element,
          .section = told.section,
          .item = told.item,
          .kind = told.kind,
          .has_box = !told.box.is_empty(),
          .box = places.rect(told.box),
          .marks_letters = told.is_underlined != 0};
}

// The line runs along the middle of the longer side; a square counts as horizontal. A box from
// (100, 200) to (500, 204) gives y 202, x from 100 to 500 and width 4.
RLINE to_line(const DrawnShape& rule, const PagePlaces& places) {
  const tagRECT box = places.rect(rule.box);
  const bool is_horizontal = box.width() >= box.height();
  const int x = (box.left + box.right) / 2, y = (box.top + box.bottom) / 2;
  RLINE line;
  line.x1 = is_horizontal ? box.left : x;
  line.x2 = is_horizontal ? box.right : x;
  line.y1 = is_horizontal ? y : box.top;
  line.y2 = is_horizontal ? y : box.bottom;
  line.width = static_cast<uint16_t>(std::max(1, is_horizontal ? box.height() : box.width()));
  line.style = PageLineStyle::Simple;
  line.colour = rule.colour;
  line.flags = is_horizontal ? PageLineFlag::Horizontal : PageLineFlag::Vertical;
  return line;
}

PdfPlacement to_placement(const DrawnPicture& picture, const PagePlaces& places) {
  PdfPlacement placement;
  for (std::size_t i = 0; i < picture.corners.size(); ++i) {
    const I2COORD corner = places.point(picture.corners[i]);
    placement.x[i] = corner.x;
    placement.y[i] = corner.y;
  }
  return placement;
}

}  // namespace

std::unique_ptr<PdfPageInfo> page_info(const PageText& text, CPage& page) {
  if (text.letters.empty()) return nullptr;
  // Letters turned once need three turns more: (4 - 1) % 4 = 3. The page is then turned by what it
  // lacks of that.
  const int upright = (4 - turns_of(text.letters)) % 4;
  if (!text.is_under_pictures) page.settle_direction((upright - page.GetRotation() + 4) % 4);
  // A scan with a line of text stamped on it may lie as it likes.
  if (page.GetRotation() != upright || page.GetActSlope() != 0) return nullptr;

  const PagePlaces places(page);
  auto info = std::make_unique<PdfPageInfo>();
  info->textual = true;
  info->tagged = !text.tags.empty();
  for (const PdfLetter& letter : text.letters) {
    info->letters.AddLetter(to_letter(letter, places));
    info->letters.AddFGColour(info->letters.size() - 1, letter.colour);
    // Counted on the turned page: with upright 3, a letter turned once gets (1 + 3) % 4 = 0. The
    // entries run parallel to the letters.
    info->quarter_turns.push_back(static_cast<uint8_t>((letter.quarter_turns + upright) % 4));
  }
  for (const PdfTag& tag : text.tags) info->tags.push_back(to_tag(tag, places));
  for (const DrawnPicture& picture : text.pictures) info->placements.push_back(to_placement(picture, places));
  for (const PdfBox& area : text.graphics) info->graphics.push_back(places.rect(area));
  for (const DrawnShape& rule : text.rules) info->rules.push_back(to_line(rule, places));
  return info;
}

}  // namespace tevk

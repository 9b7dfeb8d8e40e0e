/*
 * Walks the outline tree and gives pictures that stand in text a letter of their own among the
 * page's letters. A picture is first tried as the content of a table cell, where the cells under
 * it are merged, and after that as part of a line in a text zone; one that fits neither way gets
 * no letter. PicturePlaces changes the page's letters in place, so an index found before an
 * insertion may name another letter after it.
 */
#include "engine/face/finish/graphic_placeholders.h"

#include <algorithm>
#include <optional>

#include "engine/face/finish/picture_cells.h"
#include "engine/model/regions/region.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kLeastSide = 9;  // pixels

constexpr Flags<LetterEnd> kEndsRun = Flags(LetterEnd::Line) | LetterEnd::Zone | LetterEnd::Cell;

bool contains(const tagRECT& rect, const I2BOX& box) {
  return rect.left <= box.left && rect.top <= box.top && rect.right >= box.right && rect.bottom >= box.bottom;
}

I2BOX common_part(const I2BOX& a, const I2BOX& b) {
  return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}

/// A letter for the picture that looks like one beside it.
LETTER picture_letter(const LETTER& neighbour, const I2BOX& box) {
  // The copy brings along the zone, the cell and the looks. What belongs to the neighbour alone,
  // such as its alternatives and its marks for the end of a line or zone, is replaced.
  LETTER letter = neighbour;
  letter.set_box(to_rect(box));
  letter.code = kImageCode;
  letter.ends = LetterEnd::Word;
  letter.alternatives = letter.alternative_count = 0;
  letter.foreground = letter.background = 0;
  return letter;
}

/// A part of a space that a picture interrupts.
LETTER space_part(const LETTER& space, int left, int right) {
  LETTER part = space;
  part.left = static_cast<uint16_t>(left);
  part.width = static_cast<uint16_t>(right - left);
  part.foreground = part.background = 0;
  return part;
}

/// The only zone around the box, if it is of the type; `covers` asks for more than its bounds.
template <class Covers>
std::optional<int> only_zone_around(const CPage& page, const I2BOX& box, ZONETYPE type, Covers covers) {
  std::optional<int> found;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (!contains(zone.bounding_rect(), box) || !covers(zone)) continue;
    // Zones of other types count as well: a box that lies in a table and also in a text zone gets
    // no answer, since its place would be ambiguous.
    if (found || zone.type != type) return {};
    found = i;
  }
  return found;
}

class PicturePlaces {
 public:
  PicturePlaces(CPage& page, const ISLIST<POLY_REGN>& other_regions)
      : page_(page), letters_(page.GetLetters()), other_regions_(other_regions) {}

  void visit(const DLIST<POLY_BASE>& nodes) {
    for (const POLY_BASE* node : nodes) {
      const POLY_REGN* picture = as_region(node);
      if (picture && stands_in_text(*picture)) {
        // The children of a picture that got a cell are skipped. After a try in a text zone the
        // walk goes on into them.
        if (place_in_table_cell(picture->box)) continue;
        place_in_text_zone(picture->box);
      }
      visit(node->children);
    }
  }

 private:
  bool stands_in_text(const POLY_REGN& region) const {
    return region.is_graphic() && region.box.width() >= kLeastSide && region.box.height() >= kLeastSide &&
           find_region_ancestor(&region, TEXT_REGN) && !other_regions_.contains(&region);
  }

  LETTER& letter(int i) { return letters_.GetText()[i]; }

  bool place_in_table_cell(const I2BOX& box);
  bool place_in_text_zone(const I2BOX& box);
  bool place_in_line(int zone, const I2BOX& box);
  void insert_before(int i, const I2BOX& box);
  void insert_behind(int i, const I2BOX& box);

  CPage& page_;
  CLetterCont& letters_;
  const ISLIST<POLY_REGN>& other_regions_;
};

bool PicturePlaces::place_in_table_cell(const I2BOX& box) {
  const std::optional<int> zone = only_zone_around(page_, box, WT_TABLE, [](const CZone&) { return true; });
  if (!zone) return false;
  const std::optional<PictureCell> cell = merge_cells_under_box(page_, *zone, box);
  if (!cell) return false;
  const int place = cell->letter_index;
  // The place may be one past the last letter, and the zone's letters may lie on only one side of
  // it, so the index is checked before the letter is read.
  const auto is_in_zone = [&](int i) { return i >= 0 && i < letters_.size() && letter(i).zone == *zone; };
  if (!is_in_zone(place) && !is_in_zone(place - 1)) return false;
  const LETTER& neighbour = letter(is_in_zone(place) ? place : place - 1);

  LETTER picture = picture_letter(neighbour, common_part(cell->box, box));
  picture.ends = Flags(LetterEnd::Word) | LetterEnd::InCell;
  picture.cell = cell->number;
  LETTER end = space_part(picture, box.right, box.right);
  end.code = kSpaceCode;
  end.ends = Flags(LetterEnd::Line) | LetterEnd::Cell | LetterEnd::InCell;
  const bool ends_page = place == letters_.size();
  // When nothing of the zone follows, the new end takes over the marks for zone and page from the
  // letter before it. With 50 letters and place 50, both move from letter 49 to the new end.
  if (ends_page || letter(place).zone != *zone) end.ends.set(LetterEnd::Zone);
  if (ends_page) end.ends.set(LetterEnd::Page);
  if (is_in_zone(place - 1)) letter(place - 1).ends.clear(end.ends & (Flags(LetterEnd::Zone) | LetterEnd::Page));
  letters_.InsertLetter(place, picture);
  letters_.InsertLetter(place + 1, end);
  return true;
}

bool PicturePlaces::place_in_text_zone(const I2BOX& box) {
  const std::optional<int> zone =
      only_zone_around(page_, box, WT_FLOW, [&box](const CZone& around) { return around.RectInZone(to_rect(box)); });
  return zone && place_in_line(*zone, box);
}

/// Between two letters of the one line that the picture stands in.
bool PicturePlaces::place_in_line(int zone, const I2BOX& box) {
  std::optional<int> before, behind;
  bool found_line = false;
  for (int i = 0; i < letters_.size(); ++i) {
    if (letter(i).zone != zone || letter(i).bottom() < box.top || letter(i).top > box.bottom) continue;
    // The loop below runs to the end of the line, so a further hit means that the picture reaches
    // over a second line and has no single place.
    if (found_line) return false;
    found_line = true;
    for (; i < letters_.size() && letter(i).zone == zone; ++i) {
      if (letter(i).left >= box.left) {
        if (!behind) behind = i;
      } else if (!letter(i).is_space()) {
        // Spaces are passed over here, because a wide one may reach under the picture;
        // insert_before splits it.
        before = i;
      }
      if (letter(i).ends.has_any(kEndsRun)) break;
    }
  }
  // Touching counts as overlap: a letter that ends at 100 rules out a picture that starts at 100.
  if ((before && letter(*before).right() >= box.left) || (behind && letter(*behind).left <= box.right)) return false;
  if (behind) {
    insert_before(*behind, box);
  } else if (before) {
    insert_behind(*before, box);
  }
  return true;
}

void PicturePlaces::insert_before(int i, const I2BOX& box) {
  const LETTER picture = picture_letter(letter(i), box);
  const LETTER* before = i > 0 ? &letter(i - 1) : nullptr;
  // A space that ends a line, or belongs to another zone or cell, isn't the gap that the picture
  // stands in, and stays whole.
  const bool follows_space = before && before->is_space() && !before->ends.has_any(kEndsRun) &&
                             before->zone == letter(i).zone && before->cell == letter(i).cell;
  if (!follows_space) {
    letters_.InsertLetter(i, picture);
    return;
  }
  // A copy, as the letter itself is deleted next. A space from 90 to 150 around a picture from 100
  // to 140 becomes one from 90 to 100, the picture, and one from 140 to 150. A part without width
  // is left out.
  const LETTER space = letter(i - 1);
  int place = i - 1;
  letters_.DeleteLetter(place);
  if (space.left < box.left) letters_.InsertLetter(place++, space_part(space, space.left, box.left));
  letters_.InsertLetter(place++, picture);
  if (space.right() > box.right) letters_.InsertLetter(place, space_part(space, box.right, space.right()));
}

/// Only where a line end without width follows.
void PicturePlaces::insert_behind(int i, const I2BOX& box) {
  if (letter(i).ends.has_any(kEndsRun) || i + 1 >= letters_.size()) return;
  LETTER& end = letter(i + 1);
  if (!end.is_space() || end.width != 0) return;
  // Done before the insertion, after which index i + 1 belongs to the picture. The line end moves
  // to the picture's right edge, so that it still lies behind everything on the line.
  end.left = static_cast<uint16_t>(box.right);
  letters_.InsertLetter(i + 1, picture_letter(letter(i), box));
}

}  // namespace

void place_graphic_letters(CPage& page, const DLIST<POLY_BASE>& tree, const ISLIST<POLY_REGN>& other_regions) {
  PicturePlaces(page, other_regions).visit(tree);
}

}  // namespace tevk

/*
 * Reads text that stands on its side by turning it upright on a page of its own, and brings the
 * letters back. The caller's loop takes one direction at a time. The ink of its zones is copied,
 * turned and read, and the letters found are boxed in the coordinates of the first page again and
 * inserted before those of later zones. Zones whose reading rates too low become pictures instead.
 * Sizes are set while reading, so letters can be handed over only after that.
 */
#include "engine/face/read/side_reading.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "engine/face/read/other_page.h"
#include "engine/face/read/reading_match.h"
#include "engine/run/run_state.h"
#include "host/image/rotate.h"

namespace tevk {
namespace {

constexpr ZONETYPE kSides[] = {WT_LEFTTEXT, WT_RIGHTTEXT};

/// The zones of a page whose text runs one way, on a page of their own where it lies straight.
class SideReading {
 public:
  SideReading(CPage& page, ZONETYPE type) : page_(page), type_(type) {
    for (int i = 0; i < page.OCRZoneCount(); ++i) {
      if (page.OCRZone(i).type == type) zones_.push_back(i);
    }
  }

  bool is_empty() const { return zones_.empty(); }
  bool read(ProgressListener progress);
  /// Moves the letters of each zone to its place among the page's.
  void hand_over(CLetterCont& letters, int first);

 private:
  bool runs_up() const { return type_ == WT_LEFTTEXT; }
  I2BOX lying_straight(const tagRECT& box) const;
  I2BOX on_page(const I2BOX& box) const;
  void insert(CLetterCont& letters, int at, std::span<const LETTER> line, int zone);

  CPage& page_;
  ZONETYPE type_;
  // Ascending indices of the page's zones. A place in this list is also the number of the user
  // zone on the turned page, which is how letters find their way back.
  std::vector<int> zones_;
  CPage turned_page_;
  I2COORD size_, turned_size_;
};

I2BOX SideReading::lying_straight(const tagRECT& box) const {
  return runs_up() ? to_box(box).rotate_right(size_) : to_box(box).rotate_left(size_);
}
I2BOX SideReading::on_page(const I2BOX& box) const {
  return runs_up() ? box.rotate_left(turned_size_) : box.rotate_right(turned_size_);
}

bool SideReading::read(ProgressListener progress) {
  const CImage& ink = *page_.GetImage(kOcrImage);
  size_ = {ink.x_size(), ink.y_size()};
  turned_size_ = {ink.y_size(), ink.x_size()};
  CImage text(ink.x_size(), ink.y_size(), 1, ink.x_resolution(), ink.y_resolution());
  for (const int index : zones_) {
    // Copying the zone's own rectangles instead of its bounding box keeps out upright text that
    // reaches into the box.
    for (const tagRECT& rect : page_.OCRZone(index).rects()) text.CopyRect({rect.left, rect.top}, ink, rect);
    CZone zone;
    zone.SetRect(to_rect(lying_straight(page_.OCRZone(index).bounding_rect())));
    turned_page_.InsertUserZone(turned_page_.UserZoneCount(), zone);
  }
  // Quarter turns, which have to agree with lying_straight() and on_page(). A scan of 1000 by 2000
  // pixels becomes one of 2000 by 1000.
  text = rotated(text, runs_up() ? 1 : 3);
  turned_page_.Attach(kOcrImage, std::make_unique<CImage>(text));
  turned_page_.Attach(kBilevelImage, std::make_unique<CImage>(std::move(text)));
  return read_other_page(turned_page_, page_, {nullptr, {}, progress});
}

void SideReading::insert(CLetterCont& letters, int at, std::span<const LETTER> text, int zone) {
  const tagRECT area = page_.OCRZone(zone).bounding_rect();
  for (const LETTER& read : text) {
    LETTER letter = read;
    letter.set_box(to_rect(on_page(letter.box())));
    letter.baseline = static_cast<uint16_t>(area.bottom);
    letter.zone = static_cast<uint16_t>(zone);
    letter.style_lock = 1;  // measured upright; later passes would measure it on its side
    // Both belong to the list of the turned page. The alternatives are looked up there by the
    // untouched `read` and added anew behind the inserted letter.
    letter.alternatives = 0, letter.alternative_count = 0;
    letters.InsertLetter(at, letter);
    for (const std::u16string& other : turned_page_.GetLetters().Alternatives(read)) letters.insertAltern(at, other);
    ++at;
  }
}

void SideReading::hand_over(CLetterCont& letters, int first) {
  constexpr double kLeastRating = -0.3;  // of text
  const std::span<const LETTER> all = std::as_const(turned_page_.GetLetters()).GetText();
  for (int i = 0; i < std::ssize(zones_); ++i) {
    std::vector<LETTER> text;
    // One user zone may have been split into several zones when it was read, so letters are
    // gathered by the user zone they came from.
    std::ranges::copy_if(all, std::back_inserter(text), [&](const LETTER& letter) {
      return letter.zone < turned_page_.OCRZoneCount() && turned_page_.OCRZone(letter.zone).user_zone_index == i;
    });
    if (text.empty() || rating(text, words_of(text)) < kLeastRating) {
      page_.SetOCRZoneType(zones_[i], WT_GRAPHIC);
      continue;
    }
    // Relies on letters standing in the order of their zones: with letters of zones 0, 1 and 3,
    // those of zone 2 go before the first of zone 3. When no later zone has letters, they go to
    // the end.
    const auto place = std::ranges::find_if(letters.GetText().subspan(first),
                                            [&](const LETTER& letter) { return letter.zone > zones_[i]; });
    insert(letters, static_cast<int>(place - letters.GetText().begin()), text, zones_[i]);
  }
  // Inserted letters may bring along a page end of their own or come to stand behind the old one,
  // so just the last letter gets it.
  for (LETTER& letter : letters.GetText().subspan(first)) letter.ends.clear(LetterEnd::Page);
  if (letters.size() > first) letters.GetText().back().ends.set(LetterEnd::Page);
}

}  // namespace

RECERR read_side_text(CPage& page, CLetterCont& letters, int first, ProgressListener progress) {
  for (const ZONETYPE type : kSides) {
    SideReading reading(page, type);
    if (reading.is_empty()) continue;
    if (reading.read(progress)) reading.hand_over(letters, first);
    if (run_is_cancelled()) {
      // Takes away what the caller had from `first` on as well, not just the side text. Letters
      // before it stay.
      letters.DeleteLetters(first, letters.size() - first);
      return kErrCoreStopped;
    }
  }
  return 0;
}

}  // namespace tevk

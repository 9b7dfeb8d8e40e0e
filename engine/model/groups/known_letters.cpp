/*
 * Picks out the one or two known letters that fill a box. A table hands over the items that
 * overlap the box, ordered by their left edges, and both searches strike out candidates that lose
 * a comparison. known_letters_find_pair goes by the edges of the two leftmost items, while
 * known_letters_alternatives weighs widths and discounts what the neighbours in the line cover.
 * The comparisons rely on that order and treat the first item as the left one.
 */
#include "engine/model/groups/known_letters.h"

#include <algorithm>
#include <limits>

#include "engine/model/files/box_file.h"
#include "engine/model/groups/char_group.h"
#include "host/page/letter.h"

namespace tevk {
namespace {

I2BOX box_of(const XY_RECORD& record) { return record.box(); }
I2BOX box_of(const LETTER& letter) { return letter.box(); }

/// Which of two items belong to a box.
enum class Belongs { both, first, second };

Belongs pair_for_box(const I2BOX& box, const I2BOX& first, const I2BOX& second) {
  // Both items span the box from side to side, give or take a pixel, so widths can't separate them
  // and the rows decide.
  if (first.right >= box.right - 1 && second.left <= box.left + 1) {
    const auto covers_rows = [&box](const I2BOX& item) { return item.top <= box.top && box.bottom <= item.bottom; };
    if (!covers_rows(first)) return Belongs::second;
    if (!covers_rows(second)) return Belongs::first;
    return 2 * (box.top + box.bottom) <= first.top + first.bottom + second.top + second.bottom ? Belongs::first
                                                                                               : Belongs::second;
  }
  // The first item drops out when more of it lies left of the box than reaches in, provided the
  // second starts early enough: with the box at 100, a first item from 90 to 105 has 10 outside
  // against 5.
  if (second.left <= box.left + 2 && box.left - first.left > first.right - box.left) return Belongs::second;
  const bool second_lies_outside = box.right - second.left < second.right - box.right;
  return first.right >= box.right - 2 && second_lies_outside ? Belongs::first : Belongs::both;
}

/// Tells how much of an item's width speaks for its being in a box between two others.
class WidthInBox {
 public:
  WidthInBox(const I2BOX& box, const BoxNeighbours& neighbours)
      : box_(box),
        previous_end_(neighbours.previous ? neighbours.previous->right : std::numeric_limits<int>::min()),
        next_start_(neighbours.next ? neighbours.next->left : std::numeric_limits<int>::max()) {}

  int common(const I2BOX& item) const { return item.h_overlap(box_); }
  bool is_behind_previous(const I2BOX& item) const {
    // With the previous box ending at 24, an item from 10 to 30 keeps 6 pixels and passes if it
    // also shares more than 2 with the box. Without a neighbour, max picks the item's own edge, so
    // the extreme value never enters the subtraction.
    return std::min(common(item), item.right - std::max<int>(item.left, previous_end_)) > kLeast;
  }
  bool is_before_next(const I2BOX& item) const {
    return std::min(common(item), std::min<int>(item.right, next_start_) - item.left) > kLeast;
  }

 private:
  static constexpr int kLeast = 2;  // pixels

  I2BOX box_;
  int previous_end_;
  int next_start_;
};

Belongs pair_by_width(const I2BOX& box, const I2BOX& first, const I2BOX& second, const WidthInBox& width) {
  if (first.right >= box.right - 1 && second.left <= box.left + 1) {
    const int middle = (box.top + box.bottom) / 2;
    if (middle < first.top || middle > first.bottom) return Belongs::second;
    if (middle < second.top || middle > second.bottom) return Belongs::first;
  }
  // The smaller share alone doesn't lose: the item must also be left with 2 pixels or less once
  // its neighbour's part is taken off. Equal shares keep both.
  const int difference = width.common(first) - width.common(second);
  if (difference < 0 && !width.is_behind_previous(first)) return Belongs::second;
  if (difference > 0 && !width.is_before_next(second)) return Belongs::first;
  return Belongs::both;
}

template <class Item>
LetterPair<Item> find_alternatives(const ItemGrid<const Item>& table, const I2BOX& box,
                                   const BoxNeighbours& neighbours) {
  LetterPair<Item> pair{.candidates = table.overlapping(box)};
  std::vector<const Item*>& items = pair.candidates;
  const WidthInBox width(box, neighbours);
  // Each round settles the second item or erases one, so the loop ends. Erasing invalidates
  // iterators, hence the fresh search every time.
  while (items.size() > 1 && !pair.second) {
    auto second = items.begin() + 1;
    for (auto item = second + 1; item != items.end(); ++item) {
      const I2BOX so_far = box_of(**second);
      // A later item takes over only from one that barely shows beyond the previous box; otherwise
      // the earlier one stays, even if it is narrower.
      if (width.common(box_of(**item)) > width.common(so_far) && !width.is_behind_previous(so_far)) second = item;
    }
    switch (pair_by_width(box, box_of(*items[0]), box_of(**second), width)) {
      case Belongs::both:
        pair.second = *second;
        break;
      case Belongs::first:
        items.erase(second);
        break;
      case Belongs::second:
        items.erase(items.begin());
    }
  }
  if (!items.empty()) pair.first = items[0];
  return pair;
}

}  // namespace

void known_letters_build(BoxFileLetters& table, std::span<const XY_RECORD> records) {
  std::vector<const XY_RECORD*> letters;
  for (const XY_RECORD& record : records) {
    if (record.code != 0) letters.push_back(&record);
  }
  table = {letters, &XY_RECORD::box};
}

void known_letters_load(KNOWN_LETTERS& table, std::span<const LETTER> letters) {
  std::vector<const LETTER*> inked;
  for (const LETTER& letter : letters) {
    if (!letter.is_space()) inked.push_back(&letter);
  }
  table = {inked, &LETTER::box};
}

BoxFileLetters& box_file_letters() {
  static BoxFileLetters letters;
  return letters;
}

LetterPair<XY_RECORD> known_letters_find_pair(const BoxFileLetters& table, const I2BOX& box) {
  LetterPair<XY_RECORD> pair{.candidates = table.overlapping(box)};
  std::vector<const XY_RECORD*>& letters = pair.candidates;
  // This value only opens the loop, which goes on just while the leftmost letter is dropped. Once
  // the first wins, later letters stay in the candidates uncompared.
  Belongs belongs = Belongs::second;
  while (letters.size() > 1 && belongs == Belongs::second) {
    belongs = pair_for_box(box, box_of(*letters[0]), box_of(*letters[1]));
    if (belongs == Belongs::both) pair.second = letters[1];
    if (belongs == Belongs::first) letters.erase(letters.begin() + 1);
    if (belongs == Belongs::second) letters.erase(letters.begin());
  }
  if (!letters.empty()) pair.first = letters[0];
  return pair;
}

LetterPair<LETTER> known_letters_alternatives(const KNOWN_LETTERS& table, const I2BOX& box,
                                              const BoxNeighbours& neighbours) {
  return find_alternatives(table, box, neighbours);
}

}  // namespace tevk

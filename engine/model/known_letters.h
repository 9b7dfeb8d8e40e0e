#pragma once
// Finds letters whose boxes are known before recognition: those of a PDF's text, of a reference file, or groups.
#include <span>
#include <vector>

#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
struct LETTER;
struct XY_RECORD;

/// References to items by the cells of 64 x 64 pixels that their boxes touch. The items must outlive it.
template <class Item>
class LetterGrid {
 public:
  static constexpr int kCellSize = 64;

  int columns = 0;
  int rows = 0;
  std::vector<std::vector<const Item*>> cells;  // row by row

  bool is_empty() const { return cells.empty(); }
};
using KNOWN_LETTERS = LetterGrid<LETTER>;
using BoxFileLetters = LetterGrid<XY_RECORD>;

/// Groups by place; builds itself anew for another list.
class PageGroupGrid : public LetterGrid<CHAR_GROUP> {
 public:
  const DLIST<CHAR_GROUP>* built_for = nullptr;
};

void known_letters_build(BoxFileLetters& table, std::span<const XY_RECORD> records);
void known_letters_load(KNOWN_LETTERS& table, const LETTER* letters, int count);
void known_letters_attach_page(PageGroupGrid& table, const DLIST<CHAR_GROUP>& groups);
void known_letters_page_clear(PageGroupGrid& table);

/// The letters of the reference file of the page in work.
BoxFileLetters& box_file_letters();

/// The items that make up a box: one, or a left and a right one.
template <class Item>
struct LetterPair {
  const Item* first = nullptr;
  const Item* second = nullptr;
  std::vector<const Item*> candidates;
};
LetterPair<XY_RECORD> known_letters_find_pair(const BoxFileLetters& table, const I2BOX& box);

/// Boxes of the neighbours in the line, null without one.
struct BoxNeighbours {
  const I2BOX* previous = nullptr;
  const I2BOX* next = nullptr;
};
LetterPair<LETTER> known_letters_alternatives(const KNOWN_LETTERS& table, const I2BOX& box,
                                              const BoxNeighbours& neighbours);
LetterPair<CHAR_GROUP> known_letters_alternatives_for_page(const PageGroupGrid& table, const I2BOX& box,
                                                           const BoxNeighbours& neighbours);

}  // namespace tevk

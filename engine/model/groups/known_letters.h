#pragma once
// Finds letters whose boxes are known before recognition: those of a PDF's text, of a reference file, or groups.
#include <span>
#include <vector>

#include "host/base/box_grid.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
struct LETTER;
struct XY_RECORD;

using KNOWN_LETTERS = ItemGrid<const LETTER>;
using BoxFileLetters = ItemGrid<const XY_RECORD>;

// Fill a table anew. Records without a code and spaces are left out.
void known_letters_build(BoxFileLetters& table, std::span<const XY_RECORD> records);
void known_letters_load(KNOWN_LETTERS& table, std::span<const LETTER> letters);

/// The letters of the reference file of the page in work.
BoxFileLetters& box_file_letters();

/// The items that make up a box: one, or a left and a right one.
template <class Item>
struct LetterPair {
  const Item* first = nullptr;
  const Item* second = nullptr;
  std::vector<const Item*> candidates;  // that overlap the box and weren't ruled out, by their left edges
};
LetterPair<XY_RECORD> known_letters_find_pair(const BoxFileLetters& table, const I2BOX& box);

/// Boxes of the neighbours in the line, null without one. What they cover of an item doesn't speak for it.
struct BoxNeighbours {
  const I2BOX* previous = nullptr;
  const I2BOX* next = nullptr;
};
LetterPair<LETTER> known_letters_alternatives(const KNOWN_LETTERS& table, const I2BOX& box,
                                              const BoxNeighbours& neighbours = {});

}  // namespace tevk

/*
 * Lets tests write a class map as rows of letters and read it back in the same form. PictureMap
 * translates letters into codes, lends out maps that point into its own storage, and translates
 * the codes back after the tested code has written to them. TestGroups builds character groups
 * from outlines and owns both. Borrowed maps and groups are valid only as long as the object that
 * gave them.
 */
#pragma once
// Maps of a region as pictures, a character to a cell, and groups to put on them.
#include <ostream>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/decomp/cell_map.h"
#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {

using Picture = std::vector<std::string>;

// Read in both directions, so each row needs a letter and a code of its own. Codes are compared as
// a whole, not bit by bit: a new combination needs a new row before a picture can show it.
constexpr std::pair<char, int> kCellLetters[] = {
    {'.', 0},
    {'t', cell::text},
    {'d', cell::doubtful},
    {'s', cell::speck},
    {'p', cell::picture},
    {'|', cell::line},
    {'l', cell::text | cell::doubtful},  // a letter of the PDF
    {'T', cell::text | cell::upright},
    {'V', cell::text | cell::vertical},
    {'a', cell::text_area},
    {'#', cell::text | cell::text_area},
    {'u', cell::upright},
    {'v', cell::vertical},  // a bridged gap, later
    {'+', cell::text_area | cell::upright},
    {'w', cell::bridged | cell::speck},
    {'x', cell::text_area | cell::vertical},
    {'Q', cell::text | cell::text_area | cell::upright},
    {'X', cell::text | cell::text_area | cell::vertical},
    {'D', cell::doubtful | cell::text_area | cell::upright},
    {'S', cell::speck | cell::text_area | cell::upright},
    {'Y', cell::doubtful | cell::text_area | cell::vertical},
    {'Z', cell::speck | cell::text_area | cell::vertical},
};

class PictureMap {
 public:
  // Needs at least one row, and rows of equal length, since the first one sets the width. Scores
  // start at zero.
  explicit PictureMap(const Picture& rows, I2COORD origin = {})
      : width_(static_cast<int>(rows[0].size())),
        height_(static_cast<int>(rows.size())),
        origin_(origin),
        scores_(rows[0].size() * rows.size()) {
    for (const std::string& row : rows) {
      for (char letter : row) {
        for (auto [known, code] : kCellLetters) {
          // Use only letters from the table: another one adds no cell, and all cells after it
          // would move up by one place.
          if (known == letter) classes_.push_back(static_cast<uint8_t>(code));
        }
      }
    }
  }

  RegionMaps maps() { return {origin_, {classes_.data(), width_, height_}, {scores_.data(), width_, height_}}; }

  Picture picture() const {
    // A cell whose code has no letter keeps the question mark, so tests can expect one for unnamed
    // mixtures.
    Picture rows(height_, std::string(width_, '?'));
    for (std::size_t i = 0; i < classes_.size(); ++i) {
      for (auto [letter, code] : kCellLetters) {
        if (code == classes_[i]) rows[i / width_][i % width_] = letter;
      }
    }
    return rows;
  }

 private:
  int width_;
  int height_;
  I2COORD origin_;
  std::vector<uint8_t> classes_;
  std::vector<uint8_t> scores_;
};

/// Groups of one outline, solid ones by their box.
class TestGroups {
 public:
  // The groups go first, while the outlines they were made from still exist; the members are
  // destroyed only after this body.
  ~TestGroups() { group_list_clear(list); }

  CHAR_GROUP& add(const I2BOX& box, int group_class = 0) { return add(make_rectangle(box), group_class); }
  CHAR_GROUP& add(std::unique_ptr<POLY_STEP> outline, int group_class = 0) {
    // The vector may grow and move its pointers, but the outlines themselves stay where they are,
    // so earlier groups remain valid.
    CHAR_GROUP* group = group_init_from_outline(outlines_.emplace_back(std::move(outline)).get());
    group->decomp_class = static_cast<uint8_t>(group_class);
    list.append_at_end(group);
    return *group;
  }

  DLIST<CHAR_GROUP> list;

 private:
  std::vector<std::unique_ptr<POLY_STEP>> outlines_;
};

}  // namespace tevk

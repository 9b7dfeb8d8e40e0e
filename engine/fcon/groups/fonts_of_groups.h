#pragma once
// The fonts of a page, while the groups of a batch are matched with them.
#include "engine/fcon/records.h"

namespace tevk {

class FontsOfGroups {
 public:
  explicit FontsOfGroups(FCON_STATE& state);

  int count() const { return static_cast<int>(state_.fonts.size()) - 1; }
  FONT_GROUP& operator[](int font) { return state_.fonts[font]; }
  // 0 for none
  int font_of_group(int group) const { return group > 0 ? font_of_group_[group] : 0; }
  int font_of(const FCON_LETTER& letter) const { return font_of_group(letter.group); }

  /// Makes a group a font, unless it has one or no height. False when the page has no room for another one.
  bool add_font_of(int group);
  /// Gives letters a group of their own, which has no font yet; 0 when the batch has no room for another one.
  int add_group(const LetterRing& letters, const FONT_GROUP& measured);
  /// Two fonts become one, and those behind them move up.
  void merge(int a, int b);

 private:
  FCON_STATE& state_;
  std::vector<int> font_of_group_;
};

}  // namespace tevk

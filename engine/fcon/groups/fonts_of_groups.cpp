/*
 * Keeps a page's fonts and, for each batch group, the number of its font. Entry 0 of both lists
 * stands for none, so the constructor puts a blank font into an empty list. Groups are added
 * without a font, gain one from their measurements, and follow when fonts merge.
 */
#include "engine/fcon/groups/fonts_of_groups.h"

#include <algorithm>

#include "engine/fcon/groups/font_likeness.h"

namespace tevk {
namespace {

constexpr int kMostFonts = 38;
constexpr int kMostBatchGroups = 499;

}  // namespace

FontsOfGroups::FontsOfGroups(FCON_STATE& state) : state_(state), font_of_group_(state.groups.size()) {
  if (state.fonts.empty()) state.fonts.emplace_back();
}

bool FontsOfGroups::add_font_of(int group) {
  const FONT_GROUP& measured = state_.groups[group];
  if (font_of_group_[group] != 0 || (measured.cap_height == 0 && measured.x_height == 0)) return true;
  if (count() == kMostFonts) return false;
  state_.fonts.push_back(measured);
  font_of_group_[group] = count();
  return true;
}

int FontsOfGroups::add_group(const LetterRing& letters, const FONT_GROUP& measured) {
  const int group = static_cast<int>(state_.groups.size());
  // Number 499 is still given out; 0 can mean failure because no group has it.
  if (group > kMostBatchGroups) return 0;
  state_.groups.push_back(measured);
  state_.group_letters.push_back(letters);
  font_of_group_.push_back(0);
  for (const int i : letters) state_.galley.letters[i].group = group;
  return group;
}

void FontsOfGroups::merge(int a, int b) {
  const auto [kept, removed] = std::minmax(a, b);
  state_.fonts[kept] = merged_font(state_.fonts[a], state_.fonts[b]);
  state_.fonts.erase(state_.fonts.begin() + removed);
  // Merging 2 and 5 turns 5 into 2 and 7 into 6.
  for (int& font : font_of_group_) font = font == removed ? kept : font - (font > removed);
}

}  // namespace tevk

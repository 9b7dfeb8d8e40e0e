// What the letters of a line's members tell about its rows.
#include <string_view>

#include "engine/blocking/block_records.h"
#include "engine/blocking/member_letter.h"
#include "engine/model/codes/choice_codes.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/line_fit_tables.h"
#include "host/text/code_set.h"
#include "host/text/line_placement.h"

namespace tevk {
namespace {

// Distances of choices that tell their class, and that tell it for sure.
constexpr int kLargestDistance = 10;
constexpr int kLargestSureDistance = 2;

constexpr bool contains(std::string_view letters, uint16_t code) {
  return code < 0x80 && letters.find(static_cast<char>(code)) != std::string_view::npos;
}

HeightClass height_class_of(uint16_t code) {
  if (next_look_alike(code) != code || contains("Lr", code)) return HeightClass::unknown;
  switch (line_fit_of_code(code) & kTopEdge) {
    case kTopAtMean:
      return HeightClass::x_height;
    case kTopAtCapitals:
      return HeightClass::tall;
    case kTopAtCapitals | kTopAtMean:
      return HeightClass::between;
    case kTopAtMean | kTopAtBase:
      return HeightClass::low;
    default:
      return HeightClass::unknown;
  }
}

/// Whether everything that looks like the character stands on the base line.
bool look_alikes_stand_on_base(uint16_t code) {
  uint16_t other = code;
  do {
    if ((line_fit_of_code(other) & kBottomEdge) != kBottomAtBase) return false;
    other = next_look_alike(other);
  } while (other != code);
  return true;
}

BottomClass bottom_class_of(uint16_t code) {
  const bool is_unlike_others = next_look_alike(code) == code;
  if (!is_unlike_others && !look_alikes_stand_on_base(code)) return BottomClass::unknown;
  if (contains("MmWw3579", code)) return BottomClass::unknown;
  switch (line_fit_of_code(code) & kBottomEdge) {
    case kBottomAtBase:
      return BottomClass::on_baseline;
    case kBottomAtSecond:
      return BottomClass::descending;
    case kBottomAtBase | kBottomAtSecond:
      return BottomClass::slightly_below;
    case kBottomAtBase | kBottomAtMean:
      return BottomClass::above;
    default:
      return BottomClass::unknown;
  }
}

/// Some of the few Greek and Cyrillic capitals that look unlike their small letters. They tell lines of capitals.
constexpr CodeSet kTellingCapitals(u"AEАЕБ");

}  // namespace

void component_info_fill(COMPONENT_INFO& info, CHAR_GROUP& group) {
  info.group = &group;
  info.box = group.box;
  info.height_class = info.sure_height_class = HeightClass::unknown;
  info.bottom_class = info.sure_bottom_class = BottomClass::unknown;
  info.baseline_side = BaselineSide::on_it;

  const CHOICE* choice = first_choice(group);
  if (!choice || choice->D > kLargestDistance) return;
  if (special_language_enabled()) {
    if (kTellingCapitals.has(choice->codes[0])) info.height_class = info.sure_height_class = HeightClass::tall;
    return;
  }
  const uint16_t code = choice_text_to_code(*choice, 0, true).code;
  if (engine_code_kind(code) & kSignCode) return;
  info.height_class = height_class_of(code);
  info.bottom_class = bottom_class_of(code);
  if (choice->D > kLargestSureDistance) return;
  info.sure_height_class = info.height_class;
  info.sure_bottom_class = info.bottom_class;
}

}  // namespace tevk

#include "tools/models/csel/learned_classes.h"

#include <algorithm>
#include <map>
#include <string_view>

#include "engine/model/codes/engine_codes.h"
#include "tools/models/csel/text_shares.h"

namespace tevk {
namespace {

/// Signs that are small or raised forms of a character, or hang higher than it.
struct SameShape {
  std::u16string_view signs;
  char16_t character;
};
constexpr SameShape same_shapes[] = {{u"ª", u'a'}, {u"º°", u'o'}, {u"¹", u'l'},   {u"²", u'2'},
                                     {u"³", u'3'}, {u"·", u'.'},  {u"‘’‚", u','}, {u"“”„", u'"'}};

constexpr std::u16string_view kReadAccents = u"´ˋ^¨˚~˘";  // that are read above a letter

/// A letter with any of the accents has a shape of its own, beside that of its base letter.
struct ShapeKey {
  uint16_t code;
  bool accented = false;

  auto operator<=>(const ShapeKey&) const = default;
};

/// Greek and Cyrillic letters that look like a Latin one, and capitals that are only larger than their small letters.
/// Where a capital has no code of its own, the Latin one stands for it.
constexpr std::u16string_view kOtherShapes = u"νορκасеорхуBKMHTГДЖЗИЛПЦЧШЩЪЫЬЭЮЯ";
constexpr std::u16string_view kSameShapes = u"vopKaceopxyвкмнтгджзилпцчшщъыьэюя";
static_assert(kOtherShapes.size() == kSameShapes.size());

uint16_t same_shape(uint16_t code) {
  const std::size_t i = kOtherShapes.find(engine_code_text(code)[0]);
  return i == kOtherShapes.npos ? code : engine_code_of(kSameShapes[i]);
}

uint16_t least_look_alike(uint16_t code) {
  uint16_t least = code;
  for (uint16_t next = engine_code_next_similar(code); next != code; next = engine_code_next_similar(next))
    least = std::min(least, next);
  return least;
}

ShapeKey key_of(uint16_t code, bool has_two_scripts) {
  const auto [base, accent] = engine_code_parts(code);
  if (accent && kReadAccents.find(engine_code_text(accent)) != kReadAccents.npos) {
    const uint16_t plain = least_look_alike(has_two_scripts ? same_shape(base) : base);
    // An accent stands where i has its dot
    if (plain == least_look_alike('l') || plain == least_look_alike('i')) return {least_look_alike('i')};
    return {plain, true};
  }
  for (const auto& [signs, character] : same_shapes)
    if (signs.find(engine_code_text(code)) != signs.npos) return {least_look_alike(character)};
  return {least_look_alike(has_two_scripts ? same_shape(code) : code)};
}

}  // namespace

std::vector<LearnedClass> learned_classes(int language) {
  std::vector<uint16_t> codes;
  for (uint16_t code = 0; code < kEngineCodeCount; ++code)
    if (engine_code_languages(code) >> language & 1) codes.push_back(code);
  std::ranges::stable_sort(codes, std::greater(), text_share);

  const auto has = [&](char16_t letter) { return std::ranges::find(codes, engine_code_of(letter)) != codes.end(); };
  const bool is_greek = has(u'π'), has_two_scripts = is_greek || has(u'ж');
  // Two alphabets are more than the tables hold: Latin ligatures and rare signs are left to others.
  if (has_two_scripts) {
    const std::u16string_view rare = is_greek ? u"^{}~[]\\€®£©§•ΨΞ" : u"^{}";
    std::erase_if(codes, [rare](uint16_t code) {
      const std::u16string_view text = engine_code_text(code);
      return text.size() > 1 || rare.find(text[0]) != rare.npos;
    });
  }
  std::vector<LearnedClass> classes;
  std::map<ShapeKey, std::size_t> class_of_key;
  for (const uint16_t code : codes) {
    const ShapeKey key = key_of(code, has_two_scripts);
    if (!class_of_key.contains(key)) {
      if (!printed_character(code)) continue;
      class_of_key[key] = classes.size();
      classes.emplace_back();
    }
    classes[class_of_key[key]].push_back(code);
  }
  return classes;
}

char32_t printed_character(uint16_t code) {
  constexpr uint16_t kFirstLigature = 226;
  constexpr char32_t kPrintedLigatures[] = U"\uFB00\uFB01\uFB02\0\uFB03\uFB04";  // ff fi fl ft ffi ffl
  if (code >= kFirstLigature && code < kFirstLigature + std::size(kPrintedLigatures) - 1)
    return kPrintedLigatures[code - kFirstLigature];
  const std::u16string_view text = engine_code_text(code);
  return text.size() == 1 && text[0] > u' ' ? text[0] : 0;
}

}  // namespace tevk

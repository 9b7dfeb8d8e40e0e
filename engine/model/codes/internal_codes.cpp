/*
 * Finds the 8-bit code of a character or ligature, and in the other direction makes choices from a
 * code. The place of an entry in upper_half or shape_classes is its code less 128 or 256, so
 * neither table may be reordered. The two directions don't mirror each other: some characters
 * share a code, and a shape class gives one choice for each of its characters.
 */
#include "engine/model/codes/internal_codes.h"

#include "engine/model/codes/choice_codes.h"

namespace tevk {
namespace {

constexpr int kUpperHalf = 128;

/// Codes 128 to 255, 16 a line; a space stands for no character or for a ligature.
constexpr std::u16string_view upper_half =
    u"^¨`´~˚    —·£æÆœ"
    u" ¢øØ0Œßñ«»¿agçÇÑ"
    u"âäàáãåª¡ÂÄÀÁÃÅ §"
    u"êëèé   °ÊËÈÉ   „"
    u"îïìí   ıÎÏÌÍ    "
    u"ôöòóõ º ÔÖÒÓÕ   "
    u"ûüùú    ÛÜÙÚ ®| "
    u"µÿ¤ý±²¼½¥ŸƒÝ    ";
static_assert(upper_half.size() == kFirstShapeClass - kUpperHalf);

struct Ligature {
  uint8_t code;
  std::u16string_view letters;
};
constexpr Ligature ligatures[] = {{134, u"fi"}, {135, u"fl"}, {136, u"ffl"}, {137, u"ff"}, {144, u"ffi"}};

constexpr std::u16string_view shape_classes[] = {
    u"cC",   u"kK",  u"mM", u"pP",  u"sS",   u"uU", u"vV",   u"wW",  u"xX",  u"zZ",  u"sS5", u"oO0", u"Qa",  u"b6",
    u"9g",   u"ij;", u"l1", u"lI1", u"ij;",  u"9q", u".,`'", u"',",  u"lZ",  u"gB8", u"yY",  u"17",  u"-_",  u",'`",
    u"lI1/", u"sB8", u"J)", u"2zZ", u"gB8s", u"g8", u"a8",   u"sS$", u"l1]", u"l1[", u",'",  u"`",   u"oO0", u"Çç",
    u"i¿",   u"Bß",  u"6ó", u"n\"", u"i1",   u"Jj", u"s5",   u"7?",  u"G6",  u"Xx%", u"Il",  u":|",  u".\"", u"-_~",
};
static_assert(std::size(shape_classes) == kInternalCodeCount - kFirstShapeClass);

}  // namespace

int unicode_to_internal_code(const CHOICE& choice) {
  constexpr int kBulletCode = 139;  // it also stands for the raised point
  const std::u16string_view codes = choice_codes(choice);
  // Only ligatures of two letters are found here; "ffi" and "ffl" give 0, though
  // internal_code_to_choices does make them from 144 and 136.
  for (const Ligature& ligature : ligatures)
    if (codes.size() == 2 && ligature.letters == codes) return ligature.code;
  if (codes.size() != 1) return 0;
  if (codes[0] < kUpperHalf) return codes[0];
  if (codes[0] == u'•') return kBulletCode;
  // 'é' is at place 51 and gives 128 + 51 = 179. The '0', 'a' and 'g' in the table are never found
  // from here, since ASCII has been answered above.
  const std::size_t place = upper_half.find(codes[0]);
  return place != upper_half.npos ? kUpperHalf + static_cast<int>(place) : 0;
}

int engine_code_to_internal_code(uint16_t engine_code) {
  CHOICE choice;
  code_to_choice_text(engine_code, choice);
  return unicode_to_internal_code(choice);
}

// '5' gives 266 and 304, for "sS5" and "s5"; a character in no class gives an empty vector.
std::vector<int> shape_class_lookup(char16_t unit) {
  std::vector<int> codes;
  for (int code = kFirstShapeClass; code < kInternalCodeCount; ++code)
    if (is_one_of(unit, shape_classes[code - kFirstShapeClass])) codes.push_back(code);
  return codes;
}

void internal_code_to_choices(SLIST<CHOICE>& list, int internal_code, int D, CHOICE_SOURCE source) {
  const auto add = [&](std::u16string_view text) {
    choice_list_insert(choice_new(choice_init_codes(source, D, text, internal_code)), list);
  };
  const auto add_unit = [&](char16_t unit) { add({&unit, 1}); };

  if (internal_code < 0 || internal_code >= kInternalCodeCount) return;
  if (internal_code >= kFirstShapeClass) {
    for (const char16_t unit : shape_classes[internal_code - kFirstShapeClass]) add_unit(unit);
    return;
  }
  // Ligatures go first, because upper_half has only a space in their places.
  for (const Ligature& ligature : ligatures)
    if (ligature.code == internal_code) return add(ligature.letters);
  const char16_t unit = internal_code < kUpperHalf ? internal_code : upper_half[internal_code - kUpperHalf];
  // A space is a real one at 32 but marks a gap in the upper half, as at 174, and there gives the
  // reject code.
  const bool is_empty = unit == kEmptyCode || (unit == u' ' && internal_code >= kUpperHalf);
  add_unit(is_empty ? kRejectCode : unit);
}

}  // namespace tevk

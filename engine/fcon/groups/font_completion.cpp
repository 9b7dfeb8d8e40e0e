#include "engine/fcon/groups/font_completion.h"

#include "engine/fcon/groups/height_counts.h"
#include "engine/fcon/groups/letter_predicates.h"
#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

struct FontLetters {
  // By the forms that rules saw, and as letters came
  int serif_forms = 0;
  int sans_serif_forms = 0;
  int came_serif = 0;
  int came_sans_serif = 0;
  // Of those that are narrow in all but typewriter fonts; the narrower, the more it counts
  int narrow = 0;
  int thin_narrow = 0;
};

void count_letter(const FCON_LETTER& letter, FontLetters& counts) {
  counts.serif_forms += letter.face_form == FaceForm::serif;
  counts.sans_serif_forms += letter.face_form == FaceForm::sans_serif;
  counts.came_serif += letter.style.has(LetterStyle::Serif);
  counts.came_sans_serif += letter.style.has(LetterStyle::SansSerif);
  constexpr std::string_view kNarrow = "oOIli";
  if (!is_one_of(letter.code, kNarrow)) return;
  const int weight = static_cast<int>(kNarrow.find(static_cast<char>(letter.code))) + 1;
  counts.narrow += weight;
  const int strictly = letter.code == 'o' ? 0 : 1;
  if (letter.ink_percent < 25) counts.thin_narrow += weight - strictly;
  if (letter.ink_percent < 20) counts.thin_narrow += strictly;
}

/// What all letters say together; none when that is nothing new.
FaceForm face_of_letters(const FONT_GROUP& font, const FontLetters& letters) {
  const auto only = [&](int forms, int others) { return others == 0 && forms > 0 && forms == font.face_votes; };
  if (only(letters.serif_forms, letters.sans_serif_forms) && font.face != FaceForm::serif) return FaceForm::serif;
  if (only(letters.sans_serif_forms, letters.serif_forms) && font.face != FaceForm::sans_serif)
    return FaceForm::sans_serif;
  const int serif = letters.came_serif;
  const int sans_serif = letters.came_sans_serif;
  const auto prevail = [](int some, int others) { return some > 10 * others && some > others + 10; };
  if (letters.serif_forms == 0 && letters.sans_serif_forms == 0) {
    if (serif > 0 && sans_serif == 0) return FaceForm::serif;
    if (serif == 0 && sans_serif > 0) return FaceForm::sans_serif;
  } else if (prevail(serif, sans_serif)) {
    return FaceForm::serif;
  } else if (prevail(sans_serif, serif)) {
    return FaceForm::sans_serif;
  }
  return FaceForm::none;
}

/// Typewriters draw narrow letters wide, with much white in them.
bool is_typewriter(const FONT_GROUP& font, const FontLetters& letters) {
  return font.ink_percent < 41 && font.face == FaceForm::serif && font.slant <= 1 && font.letter_pitch <= 0 &&
         10 * letters.thin_narrow > 7 * letters.narrow;
}

/// The one with most letters; null for none.
template <class Suits>
const FONT_GROUP* largest_font(FontsOfGroups& fonts, Suits suits) {
  const FONT_GROUP* largest = nullptr;
  for (int i = 1; i <= fonts.count(); ++i)
    if (suits(fonts[i]) && (!largest || fonts[i].letters > largest->letters)) largest = &fonts[i];
  return largest;
}

/// What a font doesn't show itself, numbers for example, is likely as in the text around it.
void learn_from_largest_font(FontsOfGroups& fonts, FONT_GROUP& font) {
  if (font.face == FaceForm::none) {
    const FONT_GROUP* model = largest_font(fonts, [](const FONT_GROUP& other) { return other.face != FaceForm::none; });
    if (model) font.face = model->face;
  }
  if (has_capitals(font) || (font.ascender_height == 0 && font.cap_height != 0)) return;
  // Beside its other letters, capitals are as high as in other fonts of the face.
  int FONT_GROUP::*const height = font.ascender_height != 0 ? &FONT_GROUP::ascender_height : &FONT_GROUP::x_height;
  const auto is_model = [height](const FONT_GROUP& other) { return has_capitals(other) && other.*height != 0; };
  const FONT_GROUP* model =
      largest_font(fonts, [&](const FONT_GROUP& other) { return is_model(other) && other.face == font.face; });
  if (!model) model = largest_font(fonts, is_model);
  if (model && font.*height != 0) font.cap_height = div_round(font.*height * model->cap_height, model->*height);
}

}  // namespace

void complete_fonts(const GALLEY& galley, FontsOfGroups& fonts) {
  std::vector<FontLetters> letters(fonts.count() + 1);
  for (const FCON_LETTER& letter : galley.batch()) count_letter(letter, letters[fonts.font_of(letter)]);
  for (int i = 1; i <= fonts.count(); ++i) {
    if (const FaceForm face = face_of_letters(fonts[i], letters[i]); face != FaceForm::none) {
      fonts[i].face = face;
      fonts[i].is_face_sure = true;
    }
    if (is_typewriter(fonts[i], letters[i])) fonts[i].letter_pitch = 1;
  }
  for (int i = 1; i <= fonts.count(); ++i) learn_from_largest_font(fonts, fonts[i]);
}

}  // namespace tevk

/*
 * Answers questions about engine codes from two fixed tables: the forms of a character, collected
 * on first use, and its slot in an unbroken numbering of scattered code runs.
 */
#include "engine/fcon/groups/character_forms.h"

#include <array>
#include <string_view>

#include "engine/model/codes/engine_codes.h"

namespace tevk {
namespace {

using Forms = std::array<Flags<CharacterForm>, kEngineCodeCount>;

Forms collect_forms() {
  constexpr struct {
    CharacterForm form;
    std::u16string_view characters;
  } kForms[] = {
      {CharacterForm::capital_height, u"0123456789ABCDEFGHIKLMNOPRSTUVWXYZÆŒ"},
      {CharacterForm::ascender, u"bdfhk"},
      {CharacterForm::above_x_height, u"JQÇtáàâãåäéèêëíìîïñóòôõöúùûüýÿ"},
      {CharacterForm::x_height, u"acemnorsuvwxæœı"},
      {CharacterForm::both_cases, u"01CIOPSTUVWXYZcilopsuvwxyzı"},
      {CharacterForm::bare_stroke, u"1I"},
  };
  Forms forms;
  for (const auto& [form, characters] : kForms)
    for (const char16_t character : characters) forms[engine_code_of(character)].set(form);
  for (const uint16_t ligature : {226, 227, 228, 230, 231}) forms[ligature].set(CharacterForm::ascender);
  return forms;
}

}  // namespace

Flags<CharacterForm> character_form(uint16_t code) {
  static const Forms forms = collect_forms();
  return code < forms.size() ? forms[code] : Flags<CharacterForm>();
}

std::optional<int> fcon_char_slot(uint16_t code) {
  constexpr struct {
    uint16_t first;
    uint16_t last;
  } kRuns[] = {{'0', '9'}, {'A', 'Z'}, {'a', 'z'}, {128, 129}, {132, 134}, {224, 231}, {248, 251},
               {259, 266}, {271, 274}, {291, 292}, {297, 300}, {307, 308}, {333, 338}, {345, 346},
               {369, 369}, {374, 381}, {386, 386}, {413, 418}, {427, 428}, {457, 458}};
  // Slots of the runs passed so far: for 'a', digits and capitals make 10 + 26 = 36. The runs must
  // stay in rising order, since a code below a run's start ends the search.
  int slot = 0;
  for (const auto& [first, last] : kRuns) {
    if (code < first) break;
    if (code <= last) return slot + code - first;
    slot += last - first + 1;
  }
  return {};
}

}  // namespace tevk

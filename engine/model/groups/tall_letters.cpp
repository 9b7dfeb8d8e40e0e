// 'l', 'I' and '1' against '/': in an upright font a leaning stroke is a slash, in an italic one it is a letter.
#include <string_view>

#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/choice.h"
#include "engine/model/groups/group_measures.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Rows by which a stroke leans one column. The smaller, the more it leans.
INT_THRESHOLD slash_slant_limit{6};
DOUBLE_THRESHOLD letter_slant_margin{1.5};

constexpr int kLastRankedSource = static_cast<int>(CHOICE_SOURCE::SYSTEM);

CHOICE* find_first(const SLIST<CHOICE>& list, CHOICE_SOURCE source, std::u16string_view codes) {
  for (CHOICE* choice : list) {
    if (choice->source == source && is_one_of(*choice, codes)) return choice;
  }
  return nullptr;
}

/// What a source proposed for a tall stroke.
struct TallChoices {
  CHOICE_SOURCE source;
  CHOICE* slash;
  CHOICE* letter;
};

// Lets the slash win within one source. A letter alone becomes '/'. If both are there and the
// letter has the lower D, the codes trade places: a letter with 20 and a slash with 35 become '/'
// with 20 and 'l' with 35, whichever letter it was.
void prefer_slash(const TallChoices& tall, CHAR_RESULT& result, SLIST<CHOICE>& list) {
  if (!tall.letter) return;
  if (!tall.slash) {
    choice_set_code(*tall.letter, u'/');
  } else if (tall.letter->D < tall.slash->D) {
    choice_set_code(*tall.letter, u'/');
    choice_set_code(*tall.slash, u'l');
  }
  choice_list_rank_source(list, result, tall.source);
}

void prefer_letter(const TallChoices& tall, CHAR_RESULT& result, SLIST<CHOICE>& list) {
  if (!tall.slash) return;
  if (tall.letter) {
    choice_list_rank_source_slash(list, result, tall.source);
    return;
  }
  // The source proposed a slash only. It turns into 'l', and 'I' and '1' join it with the same D
  // and R, so this step favours none of the three.
  choice_set_code(*tall.slash, u'l');
  SLIST_ITERATOR<CHOICE> place(list, tall.slash);
  for (char16_t code : {u'I', u'1'}) {
    CHOICE* other = choice_new(choice_init_single(tall.source, tall.slash->D, code));
    other->R = tall.slash->R;
    place.append(other);
  }
}

}  // namespace

void group_resolve_tall_letters(int font_id, CHAR_GROUP& group, CHAR_RESULT& result, SLIST<CHOICE>& list) {
  const FONT_RECORD* font = fonttab_get(page_fonts(), font_id);
  // A balance of 0 doesn't tell upright from italic, so the list stays as it is.
  if (!font || font->italic_balance == 0) return;
  bool has_tall_stroke = false;
  for (const CHOICE* choice : list) has_tall_stroke |= is_one_of(*choice, u"/Il1");
  if (!has_tall_stroke) return;
  const I2COORD slant = group_slant(group);
  const bool leans = slant.x > 0;
  const bool is_slash = font->italic_balance < 0 && leans && -slant.y < slash_slant_limit;
  // Compares with the middle between the two rows without halving: with rows at 100 and 110, a
  // lower side at 106 hangs below and one at 105 doesn't.
  const bool hangs_below = 2 * group.box.bottom > group.rows.base + group.rows.second;  // as no letter here does
  // The stroke may lean more than the font's mean slant, but only within the margin: with a mean
  // of 5, 4 rows to a column pass and 3 don't. Whatever the mean, 2 rows or fewer are too flat for
  // a letter.
  const bool is_letter = font->italic_balance > 0 && leans && !hangs_below && slant.y < -2 &&
                         -slant.y > font->slant.mean - letter_slant_margin;
  if (!is_slash && !is_letter) return;

  // Sources are handled one at a time, so codes are never traded between choices of different
  // sources.
  for (int i = 0; i <= kLastRankedSource; ++i) {
    const auto source = static_cast<CHOICE_SOURCE>(i);
    const TallChoices tall{source, find_first(list, source, u"/"), find_first(list, source, u"Il1")};
    if (is_slash) {
      prefer_slash(tall, result, list);
    } else {
      prefer_letter(tall, result, list);
    }
  }
  // The new codes may repeat ones already in the list, such as an 'l' from another source, so
  // duplicates are marked after the last change.
  choice_list_mark_duplicates(list);
}

}  // namespace tevk

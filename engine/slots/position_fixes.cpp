#include "engine/slots/position_fixes.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string_view>

#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"
#include "host/text/code_set.h"
#include "host/text/languages.h"

namespace tevk {
namespace {

INT_THRESHOLD always_fix_case{0};  // also where the classifier proposes the same letter with other accents
INT_THRESHOLD dots_from_digits{0};

/// Letters whose capital is only larger.
constexpr std::u16string_view kSameInBothCases =
    u"cCmMoOsSuUvVwWxXzZ"
    u"вВгГдДжЖзЗиИкКлЛмМнНоОпПсСтТхХцЦчЧшШщЩъЪыЫьЬэЭюЮяЯєЄѕЅљЉњЊџЏґҐ"
    u"κΚοΟ";
constexpr CodeSet kAnySameInBothCases(kSameInBothCases);
/// Letters whose capital stands higher.
constexpr CodeSet kDescending(u"pPyYрРуУ");
constexpr CodeSet kRings(u"oO0");
constexpr CodeSet kRaisedMarks(u"'^`");
constexpr CodeSet kDoubleMarks(u",\"“”");
constexpr CodeSet kStrokes(u"Il1");

class PositionFixes {
 public:
  PositionFixes(const SLIST<CHOICE>& choices, CHOICE_SOURCE source, const CHAR_RESULT& result,
                const DLIST<CHAR_GROUP>& groups)
      : source_(source), result_(result), groups_(groups) {
    for (const CHOICE* choice : choices) {
      if (choice->code_count != 1) continue;
      const char16_t base = U2I(choice->codes[0]).base;
      if (kAnySameInBothCases.has(base)) ++proposals_[kSameInBothCases.find(base)];
    }
  }

  void fix(CHOICE& choice) {
    const char16_t code = with_ogonek(with_ring(with_hook(choice.codes[0])));
    const AccentedCharacter letter = U2I(code);
    if (kRings.has(code) && box_.bottom < middle_ && box_.top < rows_.mean) {
      choice_set_code(choice, follows_raised() ? u'0' : u'°');
    } else if (kStrokes.has(code) && is_note_number()) {
      choice_set_code(choice, u'1');
    } else if (kAnySameInBothCases.has(letter.base) || kDescending.has(letter.base)) {
      const char16_t fixed = letter_in_its_case(code, letter);
      choice_set_code(choice, fixed);
      if (fixed == u'O') level_rings(choice);
      reject_foreign(choice, fixed);
    } else {
      choice_set_code(choice, sign_at_its_height(code));
      fix_ring_or_pair(choice, code);
      reject_impossible(choice, code);
      reject_foreign(choice, code);
    }
  }

 private:
  bool is_note_number() const {
    const bool is_high_enough = 2 * box_.height() > rows_.base - rows_.top;
    return is_high_enough && is_raised(box_, rows_) && !is_before_raised_letters();
  }

  /// As in "Mˡˡᵉ": small letters are lower than figures, but not as low as other marks.
  bool is_before_raised_letters() const {
    const CHAR_GROUP* next = groups_.next_of(result_.first_group);
    for (; next && next->space_kind == BreakKind::none && is_raised(next->box, rows_); next = groups_.next_of(next)) {
      const int percent = 100 * next->box.height() / box_.height();
      if (percent > 60 && percent < 80) return true;
    }
    return false;
  }

  /// Whether the character before is raised as well, as in the number of a note.
  bool follows_raised() const {
    const CHAR_GROUP* before = groups_.previous_of(result_.first_group);
    return before && before->space_kind == BreakKind::none && is_raised(before->box, rows_) &&
           result_.box.left - before->box.right < box_.width();
  }

  /// Classifiers that know no "š" and "ž" take them for capitals, by their height.
  char16_t with_hook(char16_t code) const {
    constexpr std::u16string_view kPlain = u"SsZz2", kHooked = u"ŠšŽžŽ";
    const std::size_t i = kPlain.find(code);
    const bool is_high = 5 * (rows_.mean - box_.top) > rows_.base - rows_.mean;  // more than dust on a small letter
    if (i == kPlain.npos || !is_high || !ChrLanguagesHave(kHooked[i], enabled_languages())) return code;
    const OutlinesAboveMean marks = result_outlines_above_mean(result_, groups_);
    return marks.count == 1 && marks.first->box.bottom <= marks.body_top ? kHooked[i] : code;
  }

  /// The ring of an "Å" may touch it.
  char16_t with_ring(char16_t code) const {
    constexpr int kHoles = 2;  // an "A" has one
    const bool is_high = 8 * (rows_.top - box_.top) > rows_.base - rows_.top;
    if (code != u'A' || !is_high || !ChrLanguagesHave(u'Å', enabled_languages())) return code;
    return group_inner_outline_count(*result_.first_group) == kHoles ? u'Å' : code;
  }

  /// Vowels that reach below the line have an ogonek, which classifiers may overlook.
  char16_t with_ogonek(char16_t code) const {
    constexpr std::u16string_view kPlain = u"aeiuAEIU", kHooked = u"ąęįųĄĘĮŲ";
    const std::size_t i = kPlain.find(code);
    const bool hangs = 5 * (box_.bottom - rows_.base) > rows_.base - rows_.mean;
    return i != kPlain.npos && hangs && ChrLanguagesHave(kHooked[i], enabled_languages()) ? kHooked[i] : code;
  }

  char16_t letter_in_its_case(char16_t code, const AccentedCharacter& letter) const {
    const std::optional<int> top = body_top(letter.accent);
    if (!top) return code;
    bool is_capital;
    if (is_italic_de(letter.base)) {
      is_capital = false;
    } else if (kDescending.has(letter.base)) {
      is_capital = rows_.mean - *top > box_.bottom - rows_.base;
    } else if (box_.bottom < rows_.base) {
      is_capital = box_.bottom - *top >= rows_.base - rows_.mean + (rows_.mean - rows_.top) / 2;
    } else {
      // What a classifier proposes of letters with accents tells no case: it sees them with these, as high as capitals.
      const bool may_be_either = *top > box_.top || always_fix_case;
      if (!may_be_either && proposals_[kSameInBothCases.find(letter.base)] != 1) return code;
      is_capital = *top <= (rows_.top + rows_.mean) / 2;
    }
    return is_capital ? ChrUConv2Upper(code) : ChrUConv2Lower(code);
  }

  /// The only "д" that stands on the base line; it reaches up like a "б".
  bool is_italic_de(char16_t letter) const {
    return (letter == u'д' || letter == u'Д') && 8 * (box_.bottom - rows_.base) < rows_.base - rows_.mean;
  }

  /// The top of a letter without its accent; none when the marks above it aren't that accent.
  std::optional<int> body_top(char accent) const {
    const bool is_above = accent != ' ' && accent != ',';
    if (!is_above) return box_.top;
    const OutlinesAboveMean marks = result_outlines_above_mean(result_, groups_);
    const int expected = accent == ':' || accent == '"' ? 2 : 1;
    if (marks.count < expected) return {};
    return marks.body_top;
  }

  char16_t sign_at_its_height(char16_t code) const {
    const int x_height = rows_.base - rows_.mean;
    switch (code) {
      case u'i':
      case u'I':
      case u'¡':
      case u'!':
        return is_dotted_capital() ? u'İ' : code;
      case u'j':
      case u'J':
        return dotted_or_not(code);
      case u't':
        return has_dot() ? u'i' : code;
      case u'-':
      case u'_':
        if (2 * box_.height() > x_height) return kRejectCode;
        return 3 * (rows_.base - box_.top) < x_height ? u'_' : u'-';
      case u'.':
        return is_short_hyphen() ? u'-' : code;
      case u',':
        return box_.bottom < middle_ ? u'\'' : code;
      case u'\'':
      case u'`':
        return box_.top > middle_ ? u',' : code;
      case u'9': {
        const bool is_blob = group_inner_outline_count(*result_.first_group) == 0;
        if (is_blob && box_.top > (rows_.top + rows_.base) / 2) return u',';
        break;
      }
      default:
        break;
    }
    const bool may_be_dot = dots_from_digits && source_ == CHOICE_SOURCE::CSEL && box_.top >= rows_.mean - 1;
    if (!may_be_dot || !ChrUIsDigit(code) || !result_is_compact(result_, groups_)) return code;
    return code == u'0' ? u'•' : u'.';
  }

  /// Small print has hyphens that look like full stops, but stand above the line and are wider than high.
  bool is_short_hyphen() const {
    const int x_height = rows_.base - rows_.mean;
    return box_.top > rows_.mean && 4 * (rows_.base - box_.bottom) >= x_height && box_.width() > box_.height();
  }

  /// Whether a dot stands free above a stem no higher than small letters: typewriters give an 'i' feet like a 't'.
  bool has_dot() const {
    const OutlinesAboveMean marks = result_outlines_above_mean(result_, groups_);
    if (marks.count != 1 || marks.body_top < rows_.mean - 1) return false;
    const I2BOX& dot = marks.first->box;
    return dot.bottom < marks.body_top && 2 * dot.width() < 3 * dot.height();
  }

  /// Whether a dot stands free above a stem as high as a capital, in a language that has "İ".
  bool is_dotted_capital() const {
    if (!ChrLanguagesHave(u'İ', enabled_languages())) return false;
    const OutlinesAboveMean marks = result_outlines_above_mean(result_, groups_);
    return marks.count == 1 && marks.first->box.bottom < marks.body_top && 2 * marks.body_top < rows_.top + rows_.mean;
  }

  char16_t dotted_or_not(char16_t code) const {
    const OutlinesAboveMean marks = result_outlines_above_mean(result_, groups_);
    if (marks.count == 1 && marks.first->box.width() < 2 * marks.first->box.height()) return u'j';
    return marks.count == 0 && box_.bottom <= (rows_.second + rows_.base) / 2 ? u'J' : code;
  }

  /// The shape can't tell 'O' and '0': each gets the best distance of those before it, and the first one too.
  void level_rings(CHOICE& choice) {
    if (!ring_) ring_ = &choice;
    ring_->D = choice.D = std::min(ring_->D, choice.D);
  }

  void fix_ring_or_pair(CHOICE& choice, char16_t code) {
    if (code == u'0') {
      level_rings(choice);
      const bool is_dot = box_.top > rows_.mean && !dots_from_digits && result_is_compact(result_, groups_);
      if (is_dot) choice_set_code(choice, u'•');
    }
    if (result_.group_count < 2) return;
    if (kRaisedMarks.has(code)) choice_set_code(choice, u'"');
    if (kDoubleMarks.has(code) && box_.top > middle_) choice_set_code(choice, u'„');
  }

  void reject_impossible(CHOICE& choice, char16_t code) const {
    const bool is_low_stroke = kStrokes.has(code) && box_.top > (rows_.top + rows_.mean) / 2;
    if (is_low_stroke && ChrPageIsEnabled(u'ı', enabled_languages())) {
      choice_set_code(choice, u'ı');
    } else if (source_ != CHOICE_SOURCE::CSEL && is_low_stroke) {
      reject(choice);
    } else if (kDoubleMarks.has(code) && code != u',' && box_.bottom > middle_ && box_.top < middle_) {
      choice_set_code(choice, kRejectCode);
    }
  }

  /// CSEL also proposes what the page's languages don't have.
  void reject_foreign(CHOICE& choice, char16_t code) const {
    if (source_ != CHOICE_SOURCE::CSEL || code <= 126 || ChrPageIsEnabled(code, enabled_languages())) return;
    reject(choice);
    if (code == u'¡') choice_set_code(choice, u'i');
  }

  static void reject(CHOICE& choice) {
    choice_set_code(choice, kRejectCode);
    choice.D = kRefusedDistance;
  }

  const CHOICE_SOURCE source_;
  const CHAR_RESULT& result_;
  const DLIST<CHAR_GROUP>& groups_;
  const I2BOX& box_ = result_.box;
  const LineRows& rows_ = result_.first_group->rows;
  const int middle_ = (rows_.base + rows_.mean) / 2;
  std::array<uint8_t, kSameInBothCases.size()> proposals_{};
  CHOICE* ring_ = nullptr;
};

}  // namespace

bool looks_like_its_other_case(char16_t letter) {
  return kAnySameInBothCases.has(letter) && letter != u'д' && letter != u'Д';
}

bool is_raised(const I2BOX& box, const LineRows& rows) { return box.bottom < (rows.mean + 2 * rows.base) / 3; }

void fix_choices_by_position(SLIST<CHOICE>& choices, CHOICE_SOURCE source, const CHAR_RESULT& result,
                             const DLIST<CHAR_GROUP>& groups) {
  PositionFixes fixes(choices, source, result, groups);
  for (CHOICE* choice : choices) {
    if (choice->code_count == 1) fixes.fix(*choice);
  }
}

}  // namespace tevk

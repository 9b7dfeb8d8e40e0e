#include "engine/recog/choices/agreement.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/choices/choice_selectors.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/recog_context.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// Lets a letter with a dot be an 'i' though the classifiers read the stroke alone.
INT_THRESHOLD combine_i_checks{1};

// Kind classes: odd ones are of letters that don't stand in cells, those from the second on heed the adaptive matcher.
constexpr int kWithoutCell = 1;
constexpr int kHeldKind = 4;

bool is_reject(const CHOICE& choice) { return choice_code_at(choice, 0) == kRejectCode; }

/// Costs were counted without PCC, which a host may bring: what it says counts as FWX's opinion. Of both, the one that
/// speaks for the reading holds.
void note_same_shape(AGREEMENT& agreement, const CHOICE& choice) {
  const int digit = std::min(choice.R + 1, 3);
  if (agreement.fwx != 0 && agreement.fwx < digit) return;
  agreement.fwx = digit;
  agreement.fwx_doubt = cost_band(choice_cost(choice));
}

void note_same(AGREEMENT& agreement, const CHOICE& choice) {
  const int rank = choice.R + 1;
  switch (choice.source) {
    case CHOICE_SOURCE::CSEL:
      agreement.csel = std::min(rank, 2);
      agreement.csel_doubt = cost_band(choice_cost(choice));
      break;
    case CHOICE_SOURCE::PCC:
      agreement.pcc = std::min(rank, 2);
      note_same_shape(agreement, choice);
      break;
    case CHOICE_SOURCE::SISITS:
      agreement.sisits = 1;
      break;
    case CHOICE_SOURCE::FWX:
      note_same_shape(agreement, choice);
      break;
    case CHOICE_SOURCE::AMM:
      agreement.amm = std::min(rank, 2);
      agreement.amm_choice = &choice;
      break;
    default:
      break;
  }
}

void note_other(AGREEMENT& agreement, const CHOICE& choice) {
  auto note = [](int& digit, int value) {
    if (digit == 0) digit = value;
  };
  switch (choice.source) {
    case CHOICE_SOURCE::CSEL:
      note(agreement.csel, is_reject(choice) ? 0 : 3);
      break;
    case CHOICE_SOURCE::PCC:
      note(agreement.pcc, is_reject(choice) ? 3 : 4);
      if (!is_reject(choice)) note(agreement.fwx, 3);
      break;
    case CHOICE_SOURCE::SISITS:
      note(agreement.sisits, 2);
      break;
    case CHOICE_SOURCE::FWX:
      note(agreement.fwx, 3);
      break;
    case CHOICE_SOURCE::AMM:
      // It hasn't learnt such a character: on short pages that says little.
      note(agreement.amm, is_reject(choice) ? 0 : 3);
      break;
    default:
      break;
  }
}

/// What the classifier that is surest of the reading says by itself: all there is to go by before a model was counted.
int surest_cost(const CHOICE& reading, const CHAR_RESULT& result) {
  int cost = kNoCost;
  for (const CHOICE* choice = first_raw_choice(result.choices); choice; choice = result.choices.next_of(choice)) {
    if (choice_equal(*choice, reading)) cost = std::max(cost, choice_cost(*choice));
  }
  return cost;
}

/// Whether the page's other letters of this shape are an 'i' whose dot has run into the stroke.
bool is_joined_i(const CHOICE* adaptive_choice) {
  const auto ask = class_mgr()[CHOICE_SOURCE::AMM].plugin.is_joined_i;
  return adaptive_choice && ask && ask(adaptive_choice->t);
}

/// Whether only size, place or context tells the two apart.
bool look_alike(const CHOICE& a, const CHOICE& b) {
  if (a.code_count != 1 || b.code_count != 1) return false;
  const uint16_t first = engine_code_of(a.codes[0]), wanted = engine_code_of(b.codes[0]);
  for (uint16_t code = engine_code_next_similar(first); code != first; code = engine_code_next_similar(code))
    if (code == wanted) return true;
  return false;
}

/// Whether a letter that reads as a bare stroke has the dot of an 'i', or the height of its stem.
bool looks_dotted(const CHAR_RESULT& result, const CHOICE* adaptive_choice, const POLY_REGN& region) {
  const CHOICE* current = result.current_choice;
  constexpr std::u16string_view kStrokes = u"lI1i\u00EC\u00ED\u00EE";
  if (!current || kStrokes.find(choice_code_at(*current, 0)) == kStrokes.npos) return false;
  if (is_joined_i(adaptive_choice)) return true;
  if (result.group_count != 1 || result.first_group->rows.mean == kUnsetRow) return false;
  const OutlinesAboveMean dots = result_outlines_above_mean(result, region.groups);
  const int below_mean = dots.body_top - result.first_group->rows.mean;
  return dots.count == 1 || below_mean == 0 || below_mean == 1;
}

/// Classifiers see a character without its size: an 'O' may be a '0' to them.
struct SizeOnLine {
  TREE_KEY::Digit width;
  TREE_KEY::Digit height;  // above the baseline
};
SizeOnLine size_on_line(const CHAR_RESULT& result) {
  constexpr int kSteps = 5;  // to the height of an x
  constexpr int kSizes = 10;
  const LineRows& rows = result.first_group->rows;
  const int x_height = rows.base - rows.mean;
  const auto digit = [=](int length) { return TREE_KEY::Digit{x_height > 0 ? kSteps * length / x_height : 0, kSizes}; };
  return {digit(result.box.width()), digit(rows.base - result.box.top)};
}

/// Most pieces of cut letters, and most joined ones, are no characters, however well they read.
TREE_KEY::Digit origin(const CHAR_RESULT& result) {
  return {result.flags.has(ResultFlag::cut_piece) ? 1 : result.group_count > 1 ? 2 : 0, 3};
}

/// How near the page's nearest letter is, whatever it is: 0 when there is none.
TREE_KEY::Digit amm_nearness(const CHAR_RESULT& result) {
  constexpr int kStep = 6;
  return {result.adaptive_choice ? 1 + result.adaptive_choice->D / kStep : 0, 4};
}

/// CSEL has no codes for some Cyrillic letters, such as "є" and "ў".
bool is_unknown_to_csel(const CHOICE& reading) {
  constexpr int kEnglish = 0;
  const char16_t code = choice_code_at(reading, 0);
  return code >= kFirstNonLatin && ChrUIsAlpha(code) &&
         engine_code_of(ChrPageModify2Language(code, kEnglish)) == kRejectEngineCode;
}

}  // namespace

AGREEMENT classifier_agreement(const CHOICE& reading, const CHAR_RESULT& result) {
  AGREEMENT agreement;
  int least_AMA = kNoScore;
  bool is_read = false, is_taught = false;
  for (const CHOICE* choice = first_raw_choice(result.choices); choice; choice = result.choices.next_of(choice)) {
    const bool is_same = choice_equal(*choice, reading);
    is_read |= is_same;
    is_taught |= is_same && choice->AMA != kUntaught;
    if (choice->flags.has(ChoiceFlag::rejected)) continue;
    if (is_same) {
      least_AMA = std::min<int>(least_AMA, choice->AMA);
      note_same(agreement, *choice);
    } else {
      note_other(agreement, *choice);
    }
  }
  agreement.is_untaught = is_read && !is_taught;
  // An l of the page says nothing against an I that the page hasn't taught yet.
  const bool never_learnt = least_AMA == kUntaught && result.adaptive_choice;
  if (agreement.amm == 3 && never_learnt && look_alike(*result.adaptive_choice, reading)) agreement.amm = 0;
  if (agreement.amm == 3 && result.adaptive_choice) {
    const bool far_nearer = least_AMA == kUntaught ? result.flags.has(ResultFlag::csel_misfit) &&
                                                         choices_agree(result.current_choice, &reading)
                                                   : amm_is_much_surer(*result.adaptive_choice, least_AMA);
    if (far_nearer) agreement.amm = 4;
  }
  // The costs were counted with both.
  if (agreement.fwx == 1 && is_unknown_to_csel(reading)) {
    agreement.csel = 1;
    agreement.csel_doubt = agreement.fwx_doubt;
  }
  return agreement;
}

std::string agreement_text(const CHOICE& reading, const CHAR_RESULT& result) {
  const AGREEMENT agreement = classifier_agreement(reading, result);
  constexpr std::array<std::string_view, 5> kWords = {"None", "OK R1", "OK R2+", "Rej", "Disagree"};
  auto word = [&](int digit) { return std::string(kWords[static_cast<std::size_t>(digit)]); };
  constexpr std::array<int, 5> kAmmWords = {0, 1, 2, 4, 3};
  constexpr std::array<int, 4> kFwxWords = {0, 1, 2, 4};
  constexpr std::array<int, 4> kCselWords = {3, 1, 2, 4};
  return "AMM=" + word(kAmmWords[agreement.amm]) + ", PCC=" + word(agreement.pcc) +
         ", FWX=" + word(kFwxWords[agreement.fwx]) + ", CSEL=" + word(kCselWords[agreement.csel]);
}

TREE_KEY reading_key(const AGREEMENT& agreement, const CHAR_RESULT& result, int mode) {
  const TREE_KEY::Digit csel{agreement.csel, 4}, csel_band{agreement.csel_doubt, kCostBands};
  const TREE_KEY::Digit fwx_band{agreement.fwx_doubt, kCostBands};
  const auto [width, height] = size_on_line(result);
  if (mode < 2) return {csel, {agreement.fwx, 8}, origin(result), csel_band, fwx_band, width, height};
  constexpr TREE_KEY::Digit kNoPcc{0, 5};
  return {csel,           {agreement.fwx, 4}, kNoPcc,   {agreement.sisits, 3}, {agreement.amm, 5},
          origin(result), csel_band,          fwx_band, amm_nearness(result),  width,
          height};
}

int reading_kind_class(const AGREEMENT& agreement, int kind) {
  kind |= kWithoutCell;
  return kind >= kHeldKind && agreement.is_untaught ? kind - kHeldKind : kind;
}

int check_char_sources(const CHAR_RESULT& result, const CHOICE& reading, int mode, const POLY_REGN& region) {
  return check_char_sources(result, reading, classifier_agreement(reading, result), mode, region);
}

int check_char_sources(const CHAR_RESULT& result, const CHOICE& reading, const AGREEMENT& agreement, int mode,
                       const POLY_REGN& region) {
  if (result.first_group->space_kind != BreakKind::none) return 0;
  mode = reading_kind_class(agreement, mode);
  const DIM_TREE& tree = recog_context().model.class_trees_1[mode];
  if (tree.roots.empty()) return surest_cost(reading, result);
  const int class_id = class_index_of_choice(reading);
  auto cost_by_votes = [&](const AGREEMENT& votes) {
    return dimtree_lookup(tree, class_id, reading_key(votes, result, mode));
  };
  int cost = cost_by_votes(agreement);
  if (mode < 2 || !combine_i_checks || choice_code_at(reading, 0) != u'i') return cost;
  if (!looks_dotted(result, agreement.amm_choice, region)) return cost;
  // What speaks for the bare stroke speaks for the letter under the dot.
  CHOICE other = reading;
  auto take_votes_for = [&](char16_t code) {
    choice_set_code(other, code);
    cost = std::max(cost, cost_by_votes(classifier_agreement(other, result)));
  };
  take_votes_for(u'l');
  take_votes_for(u'I');
  const char16_t current = choice_code_at(*result.current_choice, 0);
  if (current >= u'\u00EC' && current <= u'\u00EE') {
    for (char16_t code : {u'\u00EC', u'\u00ED', u'\u00EE'}) take_votes_for(code);
  }
  return cost;
}

}  // namespace tevk

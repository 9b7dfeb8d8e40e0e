#include "engine/recog/pieces/join_recognition.h"

#include <algorithm>

#include "engine/debug/channel.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/classification.h"
#include "engine/recog/classifier_set.h"

namespace tevk {
namespace {

/// A choice that costs more than this is good enough.
INT_THRESHOLD vpjoin_cost_threshold{-1000000000};

/// The widest letters: the 'm' by the height of an x, the 'W' by its own.
FLOAT_THRESHOLD widest_low_join{1.7F};
FLOAT_THRESHOLD widest_tall_join{1.5F};

constexpr int kMaxStrokeJoins = 2;
constexpr int kDoubtfulDistance = 20;
constexpr int kClearlyWorse = -10000;   // against a piece
constexpr int kGoodPieceCost = -10000;  // right in three of four cases

void report(CHAR_RESULT& cell, const POLY_REGN& region) {
  debug_channel_report(debug_channel(ChannelId::vp_join), {.result = &cell, .groups = &region.groups});
}

bool are_too_wide(const CHAR_RESULT& left, const CHAR_RESULT& right) {
  I2BOX box = left.box;
  box |= right.box;
  return is_wider_than_letters(box, left.first_group->rows);
}

bool is_followed_by_space(const CHAR_RESULT& piece) { return piece.first_group->space_kind != BreakKind::none; }

bool is_read(const CHAR_RESULT& cell) {
  for (const CHOICE* choice : cell.choices) {
    const int cost = choice_cost(*choice);
    if (cost > vpjoin_cost_threshold || (choice->source == CHOICE_SOURCE::PCC && cost > kNoCost)) return true;
  }
  return false;
}

/// Whether a piece reads well as a character of its own.
bool is_character(const CHAR_RESULT& piece) {
  const CHOICE* choice = piece.choices.front();
  return choice && choice_code_at(*choice, 0) > kRejectCode && choice_cost(*choice) > kGoodPieceCost;
}

/// Whether a classifier sees the same in a piece.
bool may_read_as(const CHAR_RESULT& piece, const CHOICE& reading) {
  for (const CHOICE* choice : piece.choices) {
    if (!choice->flags.has(ChoiceFlag::scored) && choice->D < kDoubtfulDistance && choice_equal(*choice, reading)) {
      return true;
    }
  }
  return false;
}

/// As those of a leaning colon, which full stops never are.
bool are_dots_above_each_other(const CHAR_RESULT& left, const CHAR_RESULT& right) {
  const auto is_dot = [](const CHAR_RESULT& piece) { return choice_code_at(*piece.choices.front(), 0) == u'.'; };
  return is_dot(left) && is_dot(right) && (left.box.bottom <= right.box.top || right.box.bottom <= left.box.top);
}

/// Whether the pieces read better by themselves, or good ones beside each other as one of them alone does: a full stop
/// that is lost in the letter beside it.
bool loses_a_character(const CHAR_RESULT& cell, const CHAR_RESULT& left, const CHAR_RESULT& right) {
  if (cell.choices.empty() || left.choices.empty() || right.choices.empty()) return false;
  if (are_dots_above_each_other(left, right)) return false;
  const int overlap = left.box.right - right.box.left;
  if (2 * overlap > std::min(left.box.width(), right.box.width())) return false;
  const CHOICE& reading = *cell.choices.front();
  const int both = choice_cost(*left.choices.front()) + choice_cost(*right.choices.front());
  if (choice_cost(reading) < both + kClearlyWorse) return true;
  return is_character(left) && is_character(right) && (may_read_as(left, reading) || may_read_as(right, reading));
}

/// Keeps the result, so that nobody tries the same again.
void leave_unread(CHAR_RESULT& cell) {
  result_clear_choices(cell);
  choice_list_insert(choice_new(choice_init_from_score(kRejectCode, CHOICE_SOURCE::RCOMB, kNoCost)), cell.choices);
  cell.flags.set(ResultFlag::set_by_hand);
}

/// Closes the gaps in the strokes of a cell that can't be read with them.
void join_broken_strokes(CHAR_RESULT& cell, POLY_REGN& region) {
  const CLASSIFIER_SLOT& slot = class_mgr()[CHOICE_SOURCE::PCC];
  if (!slot.is_on() || !slot.plugin.join_strokes) return;
  for (int joins = 0; joins < kMaxStrokeJoins && !is_read(cell); ++joins) {
    PIXELS image = result_render(cell, region.groups);
    if (!slot.plugin.join_strokes(image, cell)) return;
    result_attach_image(cell, image, cell.box.top_left());
    reclassify_with_pcc_sisits(cell, region);
    report(cell, region);
  }
}

}  // namespace

bool is_wider_than_letters(const I2BOX& box, const LineRows& rows) {
  const auto x_height = static_cast<float>(rows.base - rows.mean), height = static_cast<float>(box.height());
  return static_cast<float>(box.width()) > std::max(widest_low_join * x_height, widest_tall_join * height);
}

CHAR_RESULT* vp_join_recognize(CHAR_RESULT& left, CHAR_RESULT& right, const PieceJob& job) {
  if (!debug_channel(ChannelId::vp_join).lets_run() || are_too_wide(left, right)) return nullptr;
  CHAR_RESULT* cell = result_make_span(left.first_group, right.end_group, job.region.groups, false);
  if (!cell) return nullptr;
  result_set_chop_score(*cell, job.stamp);
  recognize_piece(*cell, job.font_id, job.region);
  if (loses_a_character(*cell, left, right)) {
    leave_unread(*cell);
    return cell;
  }
  report(*cell, job.region);
  join_broken_strokes(*cell, job.region);
  return cell;
}

JoinedPieces vp_join_from_piece(CHAR_RESULT& right, CHAR_RESULT* left, const PieceJob& job) {
  if (!left || is_followed_by_space(*left)) return {};
  JoinedPieces joined;
  const auto join = [&](CHAR_RESULT& piece) {
    CHAR_RESULT* cell = result_over(*piece.first_group, right.end_group);
    if (!cell) {
      cell = vp_join_recognize(piece, right, job);
      joined.count += cell != nullptr;
    }
    return cell;
  };
  CHAR_RESULT* cell = join(*left);
  if (left->group_count == 1) {
    joined.cell = cell;
  } else if (CHAR_RESULT* last = result_list_find_single(right.first_group->ending_results)) {
    joined.cell = join(*last);
  }
  return joined;
}

int vp_join_to_piece(CHAR_RESULT& left, CHAR_RESULT* right, const PieceJob& job) {
  if (!right || is_followed_by_space(*right)) return 0;
  int count = 0;
  const auto join = [&](CHAR_RESULT& piece) {
    if (!result_over(*left.first_group, piece.end_group)) count += vp_join_recognize(left, piece, job) != nullptr;
  };
  join(*right);
  if (right->group_count > 1 && left.end_group) {
    if (CHAR_RESULT* first = result_list_find_single(left.end_group->starting_results)) join(*first);
  }
  return count;
}

}  // namespace tevk

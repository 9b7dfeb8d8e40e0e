/*
 * Describes each record of a tree file once for both directions: a transfer walks the fields in
 * file order, and the io object it is given decides whether they are read or written. RecordFields
 * steps through one record's fields, and larger records pass smaller ones to it, so a region leads
 * down through its groups and results to the choices. Where a value can't be set directly, or is
 * stored in another form, the code under kReads puts it back after the fields have come in. The
 * order of the calls is the file format, so moving or merging them changes what files mean.
 */
#pragma once
// The records of outline-tree files, field by field. Chop links, starting results and outline counts only make sense
// among their neighbours: these fields are left to the writer and the reader of trees.
#include <array>
#include <bit>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/model/files/record_fields.h"
#include "engine/model/fonts/font_record.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"

namespace tevk {

// The values count up from 0 in this order, so a new name in the middle renumbers all that follow
// it.
enum TreeRecord {
  kPoint,
  kFloatPair,
  kBox,
  kColour,
  kChop,
  kChoice,
  kResult,
  kGroup,
  kWordArc,
  kWordNode,
  kBaselinePiece,
  kBaseline,
  kTextLine,
  kChain,
  kRegion,
  kStatistic,
  kFont,
  kFontTable,
};
std::span<const SerialType> tree_record_types();

/// The chops on a chain and on the chains inside it, in the order that numbers them from 1 on.
std::vector<CHOP*> numbered_chops(const POLY_STEP& outline);

/// What a chain or region stores before its steps.
struct OutlineRecord {
  uint8_t tag = 0;
  uint8_t colour = 0;
  bool is_hole = false;
  I2COORD start;
  I2BOX box;
  int32_t area = 0;
  int32_t perimeter = 0;  // of a chain its straight windows
  // Tells how many steps come after the record, so it has to go through before them.
  int32_t step_count = 0;
};
// Fields that chains and regions have in common; what follows is their own.
constexpr std::size_t kOutlineField = 3;
// Tag, colour and hole flag are fields 0 to 2, the block with start, box and sizes is 3, the
// children are 4, and the fields from 5 on differ between chains and regions.
constexpr std::size_t kChildrenField = 4;
constexpr std::size_t kFirstOwnField = 5;

// The three specialisations below get their records from the types' own makers instead of the
// general new_record.
template <>
inline CHOICE* new_record() {
  return choice_new({});
}
template <>
inline CHAR_RESULT* new_record() {
  return result_init();
}
template <>
inline CHAR_GROUP* new_record() {
  return group_init();
}

void transfer(auto& io, RecordOf<I2COORD> auto& point) { RecordFields(io, kPoint)(point.x, point.y); }

void transfer(auto& io, RecordOf<F4COORD> auto& pair) { RecordFields(io, kFloatPair)(pair.x, pair.y); }

// Stored as two nested points, left top and then right bottom. A corner for which next() gives 0
// is passed over and keeps the value it has.
void transfer(auto& io, RecordOf<I2BOX> auto& box) {
  RecordFields fields(io, kBox);
  if (fields.next()) RecordFields(io, kPoint)(box.left, box.top);
  if (fields.next()) RecordFields(io, kPoint)(box.right, box.bottom);
}

void transfer(auto& io, RecordOf<CHOP> auto& chop) {
  RecordFields fields(io, kChop);
  fields(chop.point);
  // Both links share one field, so next() is asked once and its width goes for each of them. The
  // io object handles them because a link is stored as the number of another chop.
  io.chop_links(chop, fields.next());
  fields(chop.step, chop.value);
  fields.signed_number(chop.side);
  fields.limited(chop.type, 3);
  fields.flags(chop.flags, ChopFlag::ends_run, ChopFlag::kept, ChopFlag::rejected, ChopFlag::chosen, ChopFlag::good_cut,
               ChopFlag::good_chain, ChopFlag::passed_over);
  fields(chop.feature, chop.score);
}

/// The four bytes that a file has for what a choice is worth: its distance, scores and rank, or else the two scores of
/// a combined choice.
inline std::array<int8_t, 4> worth_of(const CHOICE& choice) {
  // The bit_cast keeps the machine's byte order: on a little-endian machine a CLP of 258 becomes
  // the bytes 2 and 1.
  if (!choice.flags.has(ChoiceFlag::scored)) return {choice.D, choice.CSA, choice.AMA, choice.R};
  return std::bit_cast<std::array<int8_t, 4>>(std::array{choice.CLP, choice.SLP});
}
// The inverse of worth_of. It goes by the scored flag, so that flag must already have its final
// value, or the four bytes land in the wrong members.
inline void set_worth(CHOICE& choice, const std::array<int8_t, 4>& worth) {
  if (choice.flags.has(ChoiceFlag::scored)) {
    const auto scores = std::bit_cast<std::array<int16_t, 2>>(worth);
    choice.CLP = scores[0], choice.SLP = scores[1];
  } else {
    choice.D = worth[0], choice.CSA = worth[1], choice.AMA = worth[2], choice.R = worth[3];
  }
}

template <class Io>
void transfer(Io& io, RecordOf<CHOICE> auto& choice) {
  RecordFields fields(io, kChoice);
  fields(choice.t);
  fields.flags(choice.flags, ChoiceFlag::chosen, ChoiceFlag::rejected, ChoiceFlag::duplicate);
  fields.limited(choice.source, CHOICE_SOURCE::PDF);
  // The count comes first because the length of the codes follows from it. It has 4 bits, so a
  // file holds at most 15 codes; two codes take 4 + 2 * 16 = 36 bits.
  if (fields.next()) {
    io.number(choice.code_count, 4);
    io.bytes(choice.codes.data(), 16 * choice.code_count);
  }
  // Goes through a local array because the scored flag, which tells what the bytes mean, comes
  // after them in the file. When writing, the flag is known and the array is filled here for good.
  std::array<int8_t, 4> worth = worth_of(choice);
  for (int8_t& byte : worth) fields(byte);
  fields.flags(choice.flags, ChoiceFlag::scored, ChoiceFlag::misfit);
  // Has to stay below the flags: only now is it known whether the bytes are two scores or four
  // single values.
  if constexpr (Io::kReads) set_worth(choice, worth);
}

void transfer(auto& io, RecordOf<CHAR_RESULT> auto& result) {
  RecordFields fields(io, kResult);
  fields(result.box);
  fields.list(result.choices);
  fields(result.perimeter, result.group_count);
  // The result's flags are spread over four places among the other fields. Gathering them in one
  // call would move the fields between them.
  fields.flags(result.flags, ResultFlag::reference, ResultFlag::chosen);
  fields(result.strong_chops, result.highest_chop);
  fields.flags(result.flags, ResultFlag::chosen_before, ResultFlag::spare_mark, ResultFlag::pcc_junk,
               ResultFlag::csel_misfit);
  fields(result.context_cost, result.second_context_cost, result.least_context_cost, result.chop_score,
         result.chop_tries);
  fields.flags(result.flags, ResultFlag::separator_cut);
}

template <class Io>
void transfer(Io& io, RecordOf<CHAR_GROUP> auto& group) {
  RecordFields fields(io, kGroup);
  fields(group.box, group.rows.base, group.rows.second, group.rows.mean, group.rows.top, group.underline_width,
         group.underline_offset);
  fields.flags(group.flags, GroupFlag::hole, GroupFlag::row_repeat, GroupFlag::sure_row_repeat,
               GroupFlag::column_repeat, GroupFlag::sure_column_repeat, GroupFlag::pitch_cell, GroupFlag::line_end,
               GroupFlag::line_end_in_row);
  // A local copy, since a group that is read must get its kind through group_set_space_kind and
  // not by plain assignment.
  BreakKind space_kind = group.space_kind;
  fields(space_kind);
  if constexpr (Io::kReads) group_set_space_kind(group, space_kind);
  io.starting_results(group, fields.next());
  // The number was counted when the children of the region were put in order. Groups must
  // therefore pass here in that same order, the region's groups first and its noise groups after
  // them.
  io.outline_count(group, fields.next());
}

template <class Io>
void transfer(Io& io, RecordOf<WORD_ARC> auto& arc) {
  RecordFields fields(io, kWordArc);
  fields(arc.box);
  if (fields.next()) {
    // Red is the lowest byte: 0x0A141E gives red 30, green 20 and blue 10. The parts are a nested
    // record of their own, and reading joins them again with make_colour.
    uint8_t red = arc.colour & 0xFF, green = arc.colour >> 8 & 0xFF, blue = arc.colour >> 16 & 0xFF;
    RecordFields(io, kColour)(red, green, blue);
    if constexpr (Io::kReads) arc.colour = make_colour(red, green, blue);
  }
  fields(arc.span);
  fields.flags(arc.flags, ArcFlag::reference, ArcFlag::done, ArcFlag::ambiguities_searched, ArcFlag::fixed);
  fields(arc.font);
  fields.flags(arc.flags, ArcFlag::junk, ArcFlag::italic);
}

void transfer(auto& io, RecordOf<WORD_GRAPH_NODE> auto& node) {
  RecordFields fields(io, kWordNode);
  fields.list(node.outgoing);
  fields(node.box, node.group_count, node.font, node.stamp);
}

void transfer(auto& io, RecordOf<BEZIER_PIECE> auto& piece) {
  RecordFields fields(io, kBaselinePiece);
  fields.limited(piece.order, 3);
  // Goes over all the points whatever the order says, so the number of fields is the same for each
  // piece.
  for (auto& point : piece.points) fields(point);
}

void transfer(auto& io, RecordOf<BASELINE_CURVE> auto& baseline) {
  RecordFields fields(io, kBaseline);
  fields.limited(baseline.piece_count, 8);
  fields(baseline.fit_error);
  // As with the points of a piece, the unused pieces go through too, and piece_count tells how
  // many of them matter.
  for (auto& piece : baseline.pieces) fields(piece);
}

void transfer(auto& io, RecordOf<TEXT_LINE> auto& line) {
  RecordFields fields(io, kTextLine);
  fields(line.box, line.outer_left, line.aligned_left, line.outer_right, line.aligned_right, line.baseline);
}

// Serves chains and regions alike; the type passed in says whose record it is. The steps aren't
// part of it and are left to the caller.
void transfer(auto& io, RecordOf<OutlineRecord> auto& outline, TreeRecord type) {
  RecordFields fields(io, type);
  fields(outline.tag, outline.colour, outline.is_hole);
  // Without this field the start, box and sizes keep what they had, which is 0 for the three
  // numbers of a fresh OutlineRecord.
  if (!fields.next()) return;
  transfer(io, outline.start);
  transfer(io, outline.box);
  io.number(outline.area, 32);
  io.number(outline.perimeter, 32);
  io.number(outline.step_count, 32);
}

/// What a region stores after its outline and its children.
template <class Io>
void transfer(Io& io, RecordOf<POLY_REGN> auto& region) {
  // Starts at the first own field, as the outline and the children have been dealt with by then.
  RecordFields fields(io, kRegion, kFirstOwnField);
  fields.limited(region.region_type, NOPARSE_REGN);
  fields.list(region.groups);
  fields.list(region.graph_nodes);
  fields(region.pitch, region.char_width, region.text_score, region.kern, region.join_rate, region.split_rate,
         region.language, region.user_zone, region.bar_mode);
  fields.limited(region.alignment, Alignment::irregular);
  fields.list(region.text_lines);
  fields(region.stroke_width);

  // Works on a copy because the region takes its flags through set_flags. When writing, the loop
  // sets each flag in the copy to the value it already has.
  Flags<RegionFlag> flags = region.region_flags();
  if (fields.next()) {
    for (RegionFlag flag :
         {RegionFlag::fixed_pitch, RegionFlag::separate_cells, RegionFlag::dot_matrix, RegionFlag::inverse}) {
      bool is_set = flags.has(flag);
      io.number(is_set, 1);
      flags.set(flag, is_set);
    }
  }
  Hint text = region.text_hint(), table = region.table_hint(), graphic = region.graphic_hint();
  // One field holds all three hints, each as wide as the field says. A width can hold numbers that
  // no Hint has, so a value past undecided makes the transfer fail.
  if (const int width = fields.next()) {
    for (Hint* hint : {&text, &table, &graphic}) {
      io.number(*hint, width);
      if (*hint > Hint::undecided) io.fail();
    }
  }
  // Only reading compiles this part, so a region that is written isn't touched by its setters.
  if constexpr (Io::kReads) {
    region.set_flags(flags, true);
    region.set_text_hint(text);
    region.set_table_hint(table);
    region.set_graphic_hint(graphic);
  }

  fields(region.x_height, region.speck_share, region.noise_stat, region.noise_limit, region.outlines_per_group,
         region.dot_area, region.main_font);
  fields.list(region.noise_groups);
}

void transfer(auto& io, RecordOf<StatBlock> auto& block) {
  // The file has a number between count and spread that has no member here: it is written as 0,
  // and dropped when read.
  float unused = 0;
  RecordFields(io, kStatistic)(block.mean, block.count, unused, block.spread, block.square_sum);
}

template <class Io>
void transfer(Io& io, RecordOf<FONT_RECORD> auto& font) {
  RecordFields fields(io, kFont);
  fields(font.reference_size, font.digit_distance.mean, font.digit_distance.count, font.italic_balance,
         font.pitch_balance);
  for (auto& height : font.heights) fields(height);
  for (auto* gap : {&font.word_gap, &font.letter_gap}) fields(gap->mean, gap->spread, gap->count);
  fields(font.stroke_width, font.slant);
  // A font without the class field ends here, and its classes stay as they were.
  if (!fields.next()) return;
  if constexpr (Io::kReads) {
    font.classes.resize(io.count(24));
    for (auto& letters : font.classes) {
      StatBlock width;
      transfer(io, width);
      // A width without samples stands for a class that has no statistics, so its pointer stays
      // null and only the place in the list is kept.
      if (width.count == 0) continue;
      letters = std::make_unique<FONT_CLASS_STATS>();
      letters->width = width;
    }
  } else {
    io.number(font.classes.size(), 24);
    const StatBlock none;
    // Null entries write a default block instead of nothing, because a class is known by its
    // place: leaving one out would shift all classes after it.
    for (const auto& letters : font.classes) transfer(io, letters ? letters->width : none);
  }
}

}  // namespace tevk

/*
 * Pairs the numbers that select a colouring, a label, a description or a comparison with short
 * words for them. The numbers are enums inside structs, the words stand in constexpr tables, and
 * mode_name() searches such a table. The numbers fit the 32-bit fields of DISPLAY_OPTIONS, which
 * CONTROL_BLOCK carries to the control program, so both sides need the same values. A new mode
 * needs an entry in its enum and one in its table, or it stays without a word.
 */
#pragma once
// What the viewer can colour things by and write beside them: the numbers in its options, and the developer's words.
#include <cstdint>
#include <span>
#include <string_view>

namespace tevk {

// The struct only gives the names a scope: distance or pitch can occur in several of these enums,
// while the values still convert to uint32_t without a cast. Numbers count up from 0, so line is 0
// and script 14; an entry put in between would move those after it.
struct GroupColour {
  enum : uint32_t {
    line,
    holes,
    distance,
    neighbours,
    alignment,
    compactness,
    shape,
    repeats,
    band,
    turns,
    pitch,
    vertical,
    ragged,
    decomp_class,
    script,
  };
};
// Not the numbering of GroupColour, though many names are shared: distance is 3 here and 2 there.
struct GroupLabel {
  enum : uint32_t {
    none,
    number,
    code,
    distance,
    neighbours,
    alignment,
    compactness,
    shape,
    undecided,
    band,
    // After band, which is 9, the number 10 is left out, so decomp_class becomes 12.
    ragged = 11,
    decomp_class,
  };
};
struct RegionColour {
  enum : uint32_t { vertical, fixed, pitch, page_pitch, cells, dots, inverse, alignment };
};
// The entry order has to stay at 0, since region_figure in DISPLAY_OPTIONS starts at 0 and means a
// region's place in the order by it. The last entry, cell_cost, is 37.
struct RegionLabel {
  enum : uint32_t {
    order,
    pitch,
    width,
    upright,
    lines,
    x_height,
    joins,
    splits,
    noise,
    thickness,
    dot_area,
    noise_area,
    dot_size,
    fixed,
    votes,
    regular,
    size,
    min_size,
    spacing,
    dots,
    min_pitch,
    max_pitch,
    fixed_pitch,
    members,
    cells,
    gaps,
    separate_cells,
    breaks,
    rhythm,
    cut_good,
    pitch_score,
    figures,
    blanks,
    evidence,
    crowded,
    blank_share,
    mixed_cost,
    cell_cost,
  };
};
/// By the baseline that a member of a line was given, on which side of it the member stands, and its height classes.
struct MemberColour {
  // The default of member_colour is 1, which is side, not the first entry.
  enum : uint32_t { baseline, side, sure_bottom, sure_height, bottom, height };
};
struct WordColour {
  enum : uint32_t { own, font, italic, weight, serifs, dictionary, time, scores };
};
struct ResultColour {
  enum : uint32_t { none, holes, distance, cuts, pitch, depth, spaces };
};
struct ResultLabel {
  // Here nothing is 4 and flags 6, so 5 belongs to no label. The entries none and nothing are two
  // different numbers, and kResultLabelModes has a word only for none.
  enum : uint32_t { none, distance, text, number, nothing, flags = 6 };
};
/// Up to `subscript` these are styles, from `line_end` on what ends with the letter.
struct LetterColour {
  // The grouping rests on the order: styles run from 1 to 8 and the ends from 11 to 14, with doubt
  // and origin between them. A new style therefore belongs before doubt, which moves the later
  // numbers.
  enum : uint32_t {
    unknown,
    italic,
    bold,
    sans,
    serifs,
    proportional,
    underlined,
    superscript,
    subscript,
    doubt,
    origin,
    line_end,
    paragraph_end,
    word_end,
    zone_end,
  };
};

/// What is described in words of the things that hold the selected outline.
struct Description {
  enum : uint32_t { nothing, regions, lines, words, groups, cuts };
};

/// What of a page is compared with the true text.
struct Comparison {
  // TruthView takes these numbers as its view, so words reaches it as 3.
  enum : uint32_t { nothing, reference, order, words, looks, characters, cuts };
};

struct DisplayMode {
  uint32_t number;
  std::string_view name;
};

// Each entry brings its own number, so its place in the table doesn't matter for the search. The
// word can differ from the enumerator: decomp_class, 13, is called class.
constexpr DisplayMode kGroupColourModes[] = {
    {GroupColour::line, "line"},           {GroupColour::holes, "holes"},
    {GroupColour::distance, "distance"},   {GroupColour::neighbours, "neighbours"},
    {GroupColour::alignment, "alignment"}, {GroupColour::compactness, "compactness"},
    {GroupColour::shape, "shape"},         {GroupColour::repeats, "repeats"},
    {GroupColour::band, "band"},           {GroupColour::turns, "turns"},
    {GroupColour::pitch, "pitch"},         {GroupColour::vertical, "vertical"},
    {GroupColour::ragged, "ragged"},       {GroupColour::decomp_class, "class"},
    {GroupColour::script, "script"},
};
// Here place and number part: ragged stands at index 10 but has the number 11.
constexpr DisplayMode kGroupLabelModes[] = {
    {GroupLabel::none, "none"},
    {GroupLabel::number, "number"},
    {GroupLabel::code, "code"},
    {GroupLabel::distance, "distance"},
    {GroupLabel::neighbours, "neighbours"},
    {GroupLabel::alignment, "alignment"},
    {GroupLabel::compactness, "compactness"},
    {GroupLabel::shape, "shape"},
    {GroupLabel::undecided, "undecided"},
    {GroupLabel::band, "band"},
    {GroupLabel::ragged, "ragged"},
    {GroupLabel::decomp_class, "class"},
};
constexpr DisplayMode kRegionColourModes[] = {
    {RegionColour::vertical, "vertical"},    {RegionColour::fixed, "fixed"},         {RegionColour::pitch, "pitch"},
    {RegionColour::page_pitch, "pagepitch"}, {RegionColour::cells, "cells"},         {RegionColour::dots, "dots"},
    {RegionColour::inverse, "inverse"},      {RegionColour::alignment, "alignment"},
};
constexpr DisplayMode kRegionLabelModes[] = {
    {RegionLabel::order, "order"},
    {RegionLabel::pitch, "pitch"},
    {RegionLabel::width, "width"},
    {RegionLabel::upright, "upright"},
    {RegionLabel::lines, "lines"},
    {RegionLabel::x_height, "xheight"},
    {RegionLabel::joins, "joins"},
    {RegionLabel::splits, "splits"},
    {RegionLabel::noise, "noise"},
    {RegionLabel::thickness, "thickness"},
    {RegionLabel::dot_area, "dotarea"},
    {RegionLabel::noise_area, "noisearea"},
    {RegionLabel::dot_size, "dotsize"},
    {RegionLabel::fixed, "fixed"},
    {RegionLabel::votes, "votes"},
    {RegionLabel::regular, "regular"},
    {RegionLabel::size, "size"},
    {RegionLabel::min_size, "minsize"},
    {RegionLabel::spacing, "spacing"},
    {RegionLabel::dots, "dots"},
    {RegionLabel::min_pitch, "minpitch"},
    {RegionLabel::max_pitch, "maxpitch"},
    {RegionLabel::fixed_pitch, "fixedpitch"},
    {RegionLabel::members, "members"},
    {RegionLabel::cells, "cells"},
    {RegionLabel::gaps, "gaps"},
    {RegionLabel::separate_cells, "separatecells"},
    {RegionLabel::breaks, "breaks"},
    {RegionLabel::rhythm, "rhythm"},
    {RegionLabel::cut_good, "cutgood"},
    {RegionLabel::pitch_score, "pitchscore"},
    {RegionLabel::figures, "figures"},
    {RegionLabel::blanks, "blanks"},
    {RegionLabel::evidence, "evidence"},
    {RegionLabel::crowded, "crowded"},
    {RegionLabel::blank_share, "blankshare"},
    {RegionLabel::mixed_cost, "mixedcost"},
    {RegionLabel::cell_cost, "cellcost"},
};
constexpr DisplayMode kMemberColourModes[] = {
    {MemberColour::baseline, "baseline"},      {MemberColour::side, "side"},
    {MemberColour::sure_bottom, "surebottom"}, {MemberColour::sure_height, "sureheight"},
    {MemberColour::bottom, "bottom"},          {MemberColour::height, "height"},
};
// The entry dictionary, 5, goes by the word class, which in the group tables stands for
// decomp_class; a word has a meaning only together with its table.
constexpr DisplayMode kWordColourModes[] = {
    {WordColour::own, "own"},       {WordColour::font, "font"},     {WordColour::italic, "italic"},
    {WordColour::weight, "weight"}, {WordColour::serifs, "serifs"}, {WordColour::dictionary, "class"},
    {WordColour::time, "time"},     {WordColour::scores, "scores"},
};
constexpr DisplayMode kResultColourModes[] = {
    {ResultColour::none, "none"},     {ResultColour::holes, "holes"}, {ResultColour::distance, "distance"},
    {ResultColour::cuts, "cuts"},     {ResultColour::pitch, "pitch"}, {ResultColour::depth, "depth"},
    {ResultColour::spaces, "spaces"},
};
// The label nothing, 4, has no entry, so mode_name() answers empty for it just as for 5.
constexpr DisplayMode kResultLabelModes[] = {
    {ResultLabel::none, "none"},     {ResultLabel::distance, "distance"}, {ResultLabel::text, "text"},
    {ResultLabel::number, "number"}, {ResultLabel::flags, "flags"},
};
constexpr DisplayMode kLetterColourModes[] = {
    {LetterColour::unknown, "unknown"},
    {LetterColour::italic, "italic"},
    {LetterColour::bold, "bold"},
    {LetterColour::sans, "sans"},
    {LetterColour::serifs, "serifs"},
    {LetterColour::proportional, "proportional"},
    {LetterColour::underlined, "underlined"},
    {LetterColour::superscript, "superscript"},
    {LetterColour::subscript, "subscript"},
    {LetterColour::doubt, "doubt"},
    {LetterColour::origin, "origin"},
    {LetterColour::line_end, "lineend"},
    {LetterColour::paragraph_end, "paragraphend"},
    {LetterColour::word_end, "wordend"},
    {LetterColour::zone_end, "zoneend"},
};
constexpr DisplayMode kDescriptionModes[] = {
    {Description::nothing, "nothing"}, {Description::regions, "regions"}, {Description::lines, "lines"},
    {Description::words, "words"},     {Description::groups, "groups"},   {Description::cuts, "cuts"},
};

constexpr DisplayMode kComparisonModes[] = {
    {Comparison::nothing, "nothing"}, {Comparison::reference, "reference"}, {Comparison::order, "order"},
    {Comparison::words, "words"},     {Comparison::looks, "looks"},         {Comparison::characters, "characters"},
    {Comparison::cuts, "cuts"},
};

/// Empty for a number that no mode has.
constexpr std::string_view mode_name(std::span<const DisplayMode> modes, uint32_t number) {
  // Compares numbers instead of indexing, because tables can have gaps: for 6 in kResultLabelModes
  // the fifth entry matches and gives flags, where an index of 6 would lie past the end.
  for (const DisplayMode& mode : modes) {
    if (mode.number == number) return mode.name;
  }
  return {};
}

}  // namespace tevk

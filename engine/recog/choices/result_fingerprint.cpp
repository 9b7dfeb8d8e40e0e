/*
 * Boils down what the scores of a result depend on to one 64-bit number, so that two moments can
 * be compared without keeping the old state. The print of the word's scoring is made first and
 * goes into the print of each result, which adds the neighbours, the result's own numbers and its
 * choices. Addresses go in as well, so prints can be compared only while the same objects live.
 */
#include "engine/recog/choices/result_fingerprint.h"

#include <bit>
#include <type_traits>

#include "engine/model/fonts/font_record.h"
#include "engine/model/fonts/font_statistics.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/recog_context.h"
#include "host/base/fingerprint.h"

namespace tevk {
namespace {

/// Packed in the order in which the choice holds its numbers: so they are read as whole words.
void add_choice(const CHOICE& choice, Fingerprint& print) {
  // Other flags may change without changing the print.
  constexpr auto kCounted =
      Flags(ChoiceFlag::scored) | ChoiceFlag::rejected | ChoiceFlag::duplicate | ChoiceFlag::misfit;
  // Going through the unsigned type of the same width keeps a negative value within its own bits:
  // an 8-bit -1 becomes 255 and doesn't spill over the fields above.
  const auto part = [](auto value, int place) {
    return uint64_t{std::make_unsigned_t<decltype(value)>(value)} << place;
  };
  print.add(part(choice.D, 0) | part(choice.CSA, 8) | part(choice.AMA, 16) | part(choice.R, 24) | part(choice.CLP, 32) |
            part(choice.SLP, 48));
  const uint64_t kind = part(choice.t, 0) | part(static_cast<uint8_t>(choice.source), 16);
  print.add(kind | part((choice.flags & kCounted).word(), 24) | part(choice.codes[0], 32));
  // The first code is already packed into the word above.
  for (int i = 1; i < choice.code_count; ++i) print.add(choice.codes[i]);
}

void add_neighbour(const CHAR_GROUP* group, Fingerprint& print) {
  // The edge of the list adds a 0, so gaining or losing a neighbour shows.
  if (!group) return print.add(0);
  print.add_pair(group->box.left, group->box.right);
  print.add_pair(group->box.top << 8 | static_cast<int>(group->space_kind), group->box.bottom);
}

}  // namespace

uint64_t scoring_fingerprint(const WORD_ARC& word, const POLY_REGN& region) {
  Fingerprint print;
  const auto font = word.start->font;
  // Floating-point numbers go in by their bits, so the smallest change of the estimate counts even
  // if the font number stays.
  print.add(font, std::bit_cast<uint32_t>(fonttab_hist0_estimate(page_fonts(), static_cast<int>(font)).mean));
  print.add(word.flags.has(ArcFlag::numeric), recog_context().current_language);
  print.add_pair(region.char_width, std::bit_cast<int>(static_cast<float>(region.kern)));
  print.add_pair(std::bit_cast<int>(region.split_rate), std::bit_cast<int>(region.join_rate));
  return print.value();
}

uint64_t result_fingerprint(const CHAR_RESULT& result, const POLY_REGN& region, uint64_t scoring) {
  Fingerprint print;
  print.add(scoring);
  add_neighbour(region.groups.previous_of(result.first_group), print);
  add_neighbour(result.end_group, print);
  print.add(result.end_group);
  Flags<ResultFlag> flags = result.flags;
  flags.clear(ResultFlag::recombine);  // asks for what the fingerprint tells
  // Both chop counts must stay below 256, or they would run into the bits beside them.
  print.add_pair(static_cast<int>(flags.word()),
                 result.group_count << 16 | result.strong_chops << 8 | result.chop_tries);
  print.add_pair(result.box.left << 16 | result.box.top, result.box.right << 16 | result.box.bottom);
  print.add_pair(result.context_cost, result.second_context_cost);
  print.add(result.current_choice);
  print.add(result.adaptive_choice);
  for (const CHOICE* choice : result.choices) add_choice(*choice, print);
  return print.value();
}

}  // namespace tevk

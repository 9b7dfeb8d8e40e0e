/*
 * Builds the tables that narrow down the classes for a glyph before any shapes are compared. They
 * map codes to classes and back, give each class a range of aspects, and list for each place on
 * the line the classes to try. Short lists for single kinds of marks follow. All go into one block
 * whose header holds their offsets: room for it is kept at the front, and it is filled in at the
 * end.
 */
#include <algorithm>
#include <array>
#include <string_view>

#include "tools/models/csel/csel_block.h"
#include "tools/models/csel/language_files.h"

namespace tevk {
namespace {

constexpr int kCodeCount = 480;
constexpr int kAnywhere = 13;     // from this set on, the place on the line doesn't matter
constexpr int kRareAtPlace = 50;  // a class belongs to a place where more than one in so many of its letters stand

using ClassList = std::vector<uint8_t>;

// Codes that belong to no class keep kNoClass. Class numbers are stored in a byte, here and in the
// lists.
ClassList class_of_code(std::span<const LearnedClass> classes) {
  ClassList map(kCodeCount, kNoClass);
  for (std::size_t i = 0; i < classes.size(); ++i)
    for (const uint16_t code : classes[i]) map[code] = static_cast<uint8_t>(i);
  return map;
}

// Widens the range seen in the letters by a fifth at both ends: if all have 150 percent, it
// becomes 120 to 181. A class without letters ends with a least value above its greatest, a range
// that nothing falls into.
std::vector<CSEL_ASPECTS> aspects(std::span<const ClassedSample> letters, std::size_t class_count) {
  std::vector<CSEL_ASPECTS> aspects(class_count, {.least = 0x7FFF, .greatest = 0});
  for (const auto& [sample, shape_class] : letters) {
    auto& [least, greatest] = aspects[shape_class];
    least = std::min(least, sample->aspect_percent);
    greatest = std::max(greatest, sample->aspect_percent);
  }
  for (auto& [least, greatest] : aspects) {
    least = static_cast<uint16_t>(least * 8 / 10);
    greatest = static_cast<uint16_t>(std::min(0x7FFF, greatest * 12 / 10 + 1));
  }
  return aspects;
}

/// For each place the classes that stand there, then the others: letters may lie off their lines.
std::array<std::vector<ClassList>, kPlaceSetCount> place_sets(std::span<const ClassedSample> letters,
                                                              std::size_t class_count) {
  std::vector<std::array<int, kPlaceSetCount>> counts(class_count);
  std::vector<int> letter_counts(class_count);
  for (const auto& [sample, shape_class] : letters) {
    const auto [ordinary, strict] = sample->list_sets;
    ++letter_counts[shape_class];
    ++counts[shape_class][ordinary];
    // A letter whose two sets are the same counts once, so no count exceeds the number of letters.
    if (strict != ordinary) ++counts[shape_class][strict];
  }
  std::array<std::vector<ClassList>, kPlaceSetCount> sets;
  for (int set = 0; set < kPlaceSetCount; ++set) {
    ClassList usual, others;
    // Of 200 letters at least 5 must stand at a place, since 50 * 4 isn't more than 200. From
    // kAnywhere on, all classes are usual and there is just one list. Classes are added in
    // ascending order, so the frequent ones stay in front in both lists.
    for (std::size_t i = 0; i < class_count; ++i)
      (set >= kAnywhere || kRareAtPlace * counts[i][set] > letter_counts[i] ? usual : others)
          .push_back(static_cast<uint8_t>(i));
    // The references let the lists themselves be moved; plain names in the braces would make
    // copies.
    for (ClassList& list : {std::ref(usual), std::ref(others)})
      if (!list.empty()) sets[set].push_back(std::move(list));
  }
  return sets;
}

/// What a decision for a mark is checked against.
struct MarkSet {
  CselMarkSet set;
  std::string_view characters;
};
constexpr MarkSet mark_sets[] = {{CselMarkSet::dash, "~="},
                                 {CselMarkSet::full_stop, "."},
                                 {CselMarkSet::raised_comma, "\"*^,~0123456789"},  // the numbers of notes
                                 {CselMarkSet::comma, ","},
                                 {CselMarkSet::other, ""}};

// The set holds its lists in an array of fixed size, so there must not be more lists than it has
// room for.
CSEL_LIST_SET add_set(CselBlock& block, const std::vector<ClassList>& lists) {
  CSEL_LIST_SET set{.list_count = static_cast<int16_t>(lists.size())};
  std::ranges::transform(lists, set.lists.begin(), [&](const ClassList& list) { return block.add(list); });
  return set;
}

}  // namespace

void write_selection_file(const std::filesystem::path& path, std::span<const ClassedSample> letters,
                          std::span<const LearnedClass> classes) {
  CSEL_SELECTION_HEADER header;
  CselBlock block = CselBlock::with_room(sizeof header);
  const auto add = [&](CselTable table, const auto& list) {
    header.tables[static_cast<std::size_t>(table)] = block.add(list);
  };
  const ClassList map = class_of_code(classes);
  std::vector<int16_t> codes;
  // The first code of a class stands for it, so classes must not be empty.
  for (const LearnedClass& shape_class : classes) codes.push_back(static_cast<int16_t>(shape_class[0]));
  add(CselTable::code_of_class, codes);
  add(CselTable::class_of_code, map);
  add(CselTable::class_counts, std::vector{CSEL_COUNTS{.classes = static_cast<int16_t>(classes.size())}});
  add(CselTable::node_counts, std::vector<uint16_t>(2));
  header.aspects = block.add(aspects(letters, classes.size()));

  const auto sets = place_sets(letters, classes.size());
  for (int i = 0; i < kPlaceSetCount; ++i) header.sets[i] = add_set(block, sets[i]);
  for (const auto& [set, characters] : mark_sets) {
    ClassList list;
    // The characters serve directly as engine codes here. The set with no characters still gets
    // one list, an empty one.
    for (const char character : characters) list.push_back(map[character]);
    header.sets[static_cast<std::size_t>(set)] = add_set(block, {list});
  }
  block.set_header(header);
  write_csel_file(path, {&block, 1});
}

}  // namespace tevk

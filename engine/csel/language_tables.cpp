/*
 * Reads a language's tables, checks them and keeps them in memory until csel_release_tables.
 * csem_init opens the three files of the language, then fills in the norm tables, candidate masks,
 * classes with their nodes, small capitals and class lists. Most of these are spans into the
 * files, so a LoadedLanguage holds files and tables together and they must go together. Sizes,
 * class numbers and list ends are checked while loading, so that later lookups can index without
 * checking again.
 */
#include "engine/csel/language_tables.h"

#include <algorithm>
#include <map>
#include <memory>

#include "engine/csel/csel_files.h"
#include "engine/model/codes/engine_codes.h"

namespace tevk {
namespace {

/// A language with the files that its tables lie in.
struct LoadedLanguage {
  explicit LoadedLanguage(int language)
      : candidates(CselFileKind::candidates, language),
        prototypes(CselFileKind::prototypes, language),
        selection(CselFileKind::selection, language) {}

  CselFile candidates;
  CselFile prototypes;
  CselFile selection;
  CselLanguage tables;
};
// A null entry stands for a language that isn't loaded yet.
std::map<int, std::unique_ptr<LoadedLanguage>> languages_in_memory;

bool suits(CselContent content, uint16_t code) {
  if (content == CselContent::general) return true;
  // Numeric text refuses letters and alphabetic text refuses digits. Signs are neither, so they
  // suit both.
  return (engine_code_kind(code) & (content == CselContent::numeric ? kLowerCode | kUpperCode : kDigitCode)) == 0;
}

// These are copied, unlike the other tables, because their file is closed when the function
// returns.
CSEL_NORM_TABLES norm_tables() {
  const CselFile file(CselFileKind::features, 0);
  const auto offsets = file.table<int32_t>({}, 4);
  CSEL_NORM_TABLES tables;
  auto copy = [&](int i, auto& table) {
    // Has to come before the cast to int16_t, which could turn an offset that is out of range into
    // one that looks right.
    file.require(offsets[i] >= 0 && offsets[i] <= kMaxCselBlockSize, "has a table outside its block");
    using Element = std::remove_reference_t<decltype(table[0])>;
    std::ranges::copy(file.table<Element>({0, static_cast<int16_t>(offsets[i])}, table.size()), table.begin());
  };
  copy(0, tables.squares);
  copy(1, tables.roots);
  copy(2, tables.first_steps);
  copy(3, tables.second_steps);
  return tables;
}

CselCandidateTables candidate_tables(const CselFile& file) {
  const auto& header = file.record<CSEL_CANDIDATE_HEADER>({});
  const int codes = header.code_count;
  const int words = header.mask_words;
  // One bit for each code, rounded up to bytes and then to words of 32 bits: 200 codes take 25
  // bytes and 7 words. The masks are read by that number of words, so a mismatch would shift each
  // row after the first.
  file.require(codes > 0 && header.mask_bytes == (codes + 7) / 8 && words == (header.mask_bytes + 3) / 4,
               "has masks of a wrong size");
  CselCandidateTables tables{file.table<uint16_t>({0, header.codes.offset}, codes), words, {}};
  for (int i = 0; i < kTupleCount; ++i)
    tables.masks[i] = file.table<uint32_t>({0, header.tuples[i].offset}, kTupleValues * words);
  return tables;
}

/// Elements of a table that fills its section; none when the section is empty.
template <class T>
std::span<const T> whole_section(const CselFile& file, const CSEL_SECTION& section) {
  // A size that isn't a multiple of the element's would cut the last element short.
  file.require(section.size >= 0 && section.size % sizeof(T) == 0, "has a table of a wrong size");
  return section.size ? file.table<T>({0, section.offset}, section.size / sizeof(T)) : std::span<const T>();
}

std::span<const uint8_t> class_of_code(const CselFile& selection, const CSEL_SECTION& section, std::size_t count) {
  const auto classes = whole_section<uint8_t>(selection, section);
  // After this, whoever reads a class from the table needs to test it for kNoClass only before
  // using it as an index.
  selection.require(std::ranges::all_of(classes, [&](uint8_t c) { return c < count || c == kNoClass; }),
                    "has a code of an unknown class");
  return classes;
}

void add_prototypes(const CselFile& file, const CSEL_PROTOTYPES& record, PrototypeTable& table) {
  file.require(record.count >= 0, "has a wrong number of prototypes");
  const auto run = file.table<CSEL_PROTOTYPE>(record.prototypes, record.count);
  file.require(std::ranges::all_of(run, [](const CSEL_PROTOTYPE& p) { return p.aspect <= kMaxAspect; }),
               "has a prototype of a wrong shape");
  // The two runs are parallel: each prototype has its limits at the same place.
  table.add_class(run, file.table<CSEL_LIMITS>(record.limits, record.count));
}

/// The list that begins at a place of a table.
template <class T>
std::span<const T> list_at(const CselFile& file, std::span<const T> table, std::size_t at, T end) {
  // A start behind the table is moved to its end, where no end mark can be found, so the check
  // below catches it as well. The end mark itself isn't part of the list.
  const auto list = table.subspan(std::min(at, table.size()));
  const auto last = std::ranges::find(list, end);
  file.require(last != list.end(), "has a list without an end");
  return {list.begin(), last};
}

/// Their records follow those of the classes.
void add_nodes(CselClasses& classes, const LoadedLanguage& language, const CSEL_SELECTION_HEADER& header, int count) {
  const CselFile& selection = language.selection;
  auto table = [&](CselTable which) -> const CSEL_SECTION& { return header.tables[static_cast<int>(which)]; };
  const auto class_lists = whole_section<uint8_t>(selection, table(CselTable::class_lists));
  const auto list_of_node = whole_section<uint16_t>(selection, table(CselTable::class_list_of_node));
  const auto node_lists = whole_section<uint16_t>(selection, table(CselTable::node_lists));
  const auto first_nodes = whole_section<uint16_t>(selection, table(CselTable::first_node_of_class));
  const std::size_t class_count = classes.codes.size();
  // Nodes are later marked in a bitset of kMaxNodes. The other two sizes make sure that each node
  // has a class list and each class a node list.
  selection.require(
      count <= kMaxNodes && list_of_node.size() == static_cast<std::size_t>(count) && first_nodes.size() == class_count,
      "has a wrong number of nodes");
  // The table is read from its beginning, with the records of the classes, and these are then
  // skipped.
  const auto records = language.prototypes.table<CSEL_CLASS>({}, class_count + count).subspan(class_count);
  for (int i = 0; i < count; ++i) {
    const auto list = list_at(selection, class_lists, list_of_node[i], kNoClass);
    selection.require(std::ranges::all_of(list, [&](uint8_t c) { return c < class_count; }),
                      "has a node of an unknown class");
    // The class list and the prototypes of a node are added in the same round, so that both are
    // found by the node's number.
    classes.classes_of_node.push_back(list);
    add_prototypes(language.prototypes, records[i], classes.node_prototypes);
  }
  // One list for each class, in class order, so that the class number is the index here too.
  for (const uint16_t first : first_nodes) {
    classes.nodes_of_class.push_back(list_at(selection, node_lists, first, kNoNode));
    selection.require(std::ranges::all_of(classes.nodes_of_class.back(), [&](uint16_t node) { return node < count; }),
                      "has a class of an unknown node");
  }
}

/// Their records come last, behind those of numeric text.
std::vector<CselLookAlike> small_capitals(const CselFile& file, const CSEL_COUNTS& counts) {
  // The records lie in the order classes, nodes, numeric classes, numeric nodes, small capitals.
  // The numeric counts serve here only to skip what lies before.
  const int before = counts.classes + counts.nodes + counts.numeric_classes + counts.numeric_nodes;
  const CSEL_PLACE place{0, static_cast<int16_t>(before * sizeof(CSEL_CLASS))};
  constexpr int kMost = 2;
  file.require(counts.small_capitals >= 0 && counts.small_capitals <= kMost, "has too many small capitals");
  std::vector<CselLookAlike> capitals;
  // Unlike those of the classes, these prototypes have a single int16_t each as their limit.
  for (const CSEL_PROTOTYPES& record : file.table<CSEL_PROTOTYPES>(place, counts.small_capitals))
    capitals.push_back({file.table<CSEL_PROTOTYPE>(record.prototypes, record.count),
                        file.table<int16_t>(record.limits, record.count)});
  return capitals;
}

CselClasses all_classes(const LoadedLanguage& language, const CSEL_SELECTION_HEADER& header,
                        const CSEL_COUNTS& counts) {
  const CselFile& selection = language.selection;
  auto table = [&](CselTable which) -> const CSEL_SECTION& { return header.tables[static_cast<int>(which)]; };
  CselClasses classes;
  classes.codes = whole_section<uint16_t>(selection, table(CselTable::code_of_class));
  classes.aspects = whole_section<CSEL_ASPECTS>(selection, header.aspects);

  selection.require(counts.classes >= 0 && counts.classes <= kMaxClasses, "has a wrong number of classes");
  const std::size_t count = counts.classes;
  // Codes and aspects are both looked up by class, so they have to be of one length.
  selection.require(classes.codes.size() == count && classes.aspects.size() == count,
                    "has tables that differ in their number of classes");
  // Codes are passed on to engine_code_kind, which is asked about known codes only.
  selection.require(std::ranges::all_of(classes.codes, [](uint16_t code) { return code < kEngineCodeCount; }),
                    "has a class of an unknown code");
  // Must be filled before the loop below, since code_in searches it.
  classes.class_of_code = class_of_code(selection, table(CselTable::class_of_code), count);
  // A class is in use for a content when it has a code that suits it. One that stands for a letter
  // stays in use for numeric text if a digit shares the class, as code_in then finds that digit;
  // otherwise the letter comes back and is refused.
  for (const CselContent content : {CselContent::general, CselContent::numeric, CselContent::alphabetic})
    for (std::size_t i = 0; i < count; ++i)
      classes.in_use[static_cast<int>(content)][i] =
          classes.class_of(classes.codes[i]) != kNoClass && suits(content, classes.code_in(content, classes.codes[i]));

  // In class order, so that prototypes are found by the number of their class.
  for (const CSEL_CLASS& record : language.prototypes.table<CSEL_CLASS>({}, count))
    add_prototypes(language.prototypes, record, classes.prototypes);
  if (counts.nodes > 0) add_nodes(classes, language, header, counts.nodes);
  return classes;
}

ClassLists class_lists(const CselFile& file, const CSEL_LIST_SET& set) {
  // The header has a fixed number of places for lists; those from list_count on are not read.
  file.require(set.list_count >= 0 && set.list_count <= static_cast<int>(set.lists.size()),
               "has a wrong number of class lists");
  ClassLists lists;
  for (const CSEL_SECTION& list : std::span(set.lists).first(set.list_count))
    lists.push_back(whole_section<uint8_t>(file, list));
  return lists;
}

}  // namespace

uint16_t CselClasses::code_in(CselContent content, uint16_t code) const {
  // General text accepts each code, so the search below is for numeric and alphabetic text only.
  if (suits(content, code)) return code;
  const int wanted = content == CselContent::numeric ? kDigitCode : kLowerCode | kUpperCode;
  // The lowest code of the wanted kind in the same class wins. Without one the code comes back
  // unchanged, though it doesn't suit the content, and callers have to allow for that.
  for (uint16_t other = 0; other < class_of_code.size(); ++other)
    if (class_of_code[other] == class_of(code) && engine_code_kind(other) & wanted) return other;
  return code;
}

const CselLanguage& csem_init(int language) {
  // The reference stays good while the tables load, since a map doesn't move its elements.
  std::unique_ptr<LoadedLanguage>& kept = languages_in_memory[language];
  if (kept) return kept->tables;
  // Built apart and stored only when complete, so that a half-filled language is never taken for a
  // loaded one.
  auto next = std::make_unique<LoadedLanguage>(language);
  const auto& header = next->selection.record<CSEL_SELECTION_HEADER>({});
  next->tables.norm = norm_tables();
  next->tables.candidates = candidate_tables(next->candidates);
  // The counts lie in the selection file but also tell how the records of the prototypes file are
  // divided, so they are needed before both the classes and the small capitals.
  const CSEL_SECTION& at = header.tables[static_cast<int>(CselTable::class_counts)];
  const auto& counts = next->selection.record<CSEL_COUNTS>({0, at.offset});
  next->tables.classes = all_classes(*next, header, counts);
  next->tables.small_capitals = small_capitals(next->prototypes, counts);
  std::ranges::transform(header.sets, next->tables.sets.begin(),
                         [&](const CSEL_LIST_SET& set) { return class_lists(next->selection, set); });
  // Only the pointer moves. The files and tables stay where they are, and so do the spans into
  // them.
  kept = std::move(next);
  return kept->tables;
}

// Ends each reference that csem_init gave out, for all languages. A state that points to tables
// has to be set up again before it is used.
void csel_release_tables() { languages_in_memory.clear(); }

}  // namespace tevk

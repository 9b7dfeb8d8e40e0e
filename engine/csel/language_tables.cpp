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
std::map<int, std::unique_ptr<LoadedLanguage>> languages_in_memory;

bool suits(CselContent content, uint16_t code) {
  const int others[] = {0, kLowerCode | kUpperCode, kDigitCode};
  return (engine_code_kind(code) & others[static_cast<int>(content)]) == 0;
}

CSEL_NORM_TABLES norm_tables() {
  const CselFile file(CselFileKind::features, 0);
  const auto offsets = file.table<int32_t>({}, 4);
  CSEL_NORM_TABLES tables;
  auto copy = [&](int i, auto& table) {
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
  file.require(section.size >= 0 && section.size % sizeof(T) == 0, "has a table of a wrong size");
  return section.size ? file.table<T>({0, section.offset}, section.size / sizeof(T)) : std::span<const T>();
}

std::span<const uint8_t> class_of_code(const CselFile& selection, const CSEL_SECTION& section, std::size_t count) {
  const auto classes = whole_section<uint8_t>(selection, section);
  selection.require(std::ranges::all_of(classes, [&](uint8_t c) { return c < count || c == kNoClass; }),
                    "has a code of an unknown class");
  return classes;
}

CselClasses all_classes(const LoadedLanguage& language, const CSEL_SELECTION_HEADER& header) {
  const CselFile& selection = language.selection;
  auto table = [&](CselTable which) -> const CSEL_SECTION& { return header.tables[static_cast<int>(which)]; };
  CselClasses classes;
  classes.codes = whole_section<uint16_t>(selection, table(CselTable::code_of_class));
  classes.aspects = whole_section<CSEL_ASPECTS>(selection, header.aspects);

  const int told = selection.record<CSEL_COUNTS>({0, table(CselTable::class_counts).offset}).classes;
  selection.require(told >= 0 && told <= kMaxClasses, "has a wrong number of classes");
  const std::size_t count = told;
  selection.require(classes.codes.size() == count && classes.aspects.size() == count,
                    "has tables that differ in their number of classes");
  selection.require(std::ranges::all_of(classes.codes, [](uint16_t code) { return code < kEngineCodeCount; }),
                    "has a class of an unknown code");
  classes.class_of_code = class_of_code(selection, table(CselTable::class_of_code), count);
  for (const CselContent content : {CselContent::general, CselContent::numeric, CselContent::alphabetic})
    for (std::size_t i = 0; i < count; ++i)
      classes.in_use[static_cast<int>(content)][i] =
          classes.class_of(classes.codes[i]) != kNoClass && suits(content, classes.code_in(content, classes.codes[i]));

  const CselFile& prototypes = language.prototypes;
  for (const CSEL_CLASS& record : prototypes.table<CSEL_CLASS>({}, count)) {
    prototypes.require(record.count >= 0, "has a wrong number of prototypes");
    const auto run = prototypes.table<CSEL_PROTOTYPE>(record.prototypes, record.count);
    prototypes.require(std::ranges::all_of(run, [](const CSEL_PROTOTYPE& p) { return p.aspect <= kMaxAspect; }),
                       "has a prototype of a wrong shape");
    classes.runs.emplace_back(run, prototypes.table<CSEL_LIMITS>(record.limits, record.count));
  }
  return classes;
}

ClassLists class_lists(const CselFile& file, const CSEL_LIST_SET& set) {
  file.require(set.list_count >= 0 && set.list_count <= static_cast<int>(set.lists.size()),
               "has a wrong number of class lists");
  ClassLists lists;
  for (const CSEL_SECTION& list : std::span(set.lists).first(set.list_count))
    lists.push_back(whole_section<uint8_t>(file, list));
  return lists;
}

}  // namespace

uint16_t CselClasses::code_in(CselContent content, uint16_t code) const {
  if (suits(content, code)) return code;
  const int wanted = content == CselContent::numeric ? kDigitCode : kLowerCode | kUpperCode;
  for (uint16_t other = 0; other < class_of_code.size(); ++other)
    if (class_of_code[other] == class_of(code) && engine_code_kind(other) & wanted) return other;
  return code;
}

const CselLanguage& csem_init(int language) {
  std::unique_ptr<LoadedLanguage>& kept = languages_in_memory[language];
  if (kept) return kept->tables;
  auto next = std::make_unique<LoadedLanguage>(language);
  const auto& header = next->selection.record<CSEL_SELECTION_HEADER>({});
  next->tables.norm = norm_tables();
  next->tables.candidates = candidate_tables(next->candidates);
  next->tables.classes = all_classes(*next, header);
  std::ranges::transform(header.sets, next->tables.sets.begin(),
                         [&](const CSEL_LIST_SET& set) { return class_lists(next->selection, set); });
  kept = std::move(next);
  return kept->tables;
}

void csel_release_tables() { languages_in_memory.clear(); }

}  // namespace tevk

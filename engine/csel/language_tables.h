#pragma once
// What the data files of a language tell, checked and ready for use.
#include <array>
#include <bitset>
#include <span>
#include <vector>

#include "engine/csel/csel_records.h"
#include "engine/csel/prototype_matching.h"
#include "engine/csel/tuple_candidates.h"

namespace tevk {

using ClassSet = std::bitset<256>;

/// The classes of characters.
struct CselClasses {
  uint8_t class_of(uint16_t code) const { return code < class_of_code.size() ? class_of_code[code] : kNoClass; }
  /// The code, or another of its class where it can't stand in such text.
  uint16_t code_in(CselContent content, uint16_t code) const;

  PrototypeTable prototypes;
  std::span<const uint16_t> codes;
  std::span<const CSEL_ASPECTS> aspects;
  std::span<const uint8_t> class_of_code;
  // Nodes: classes that are taken for one another, with prototypes for all of them together
  std::vector<std::span<const uint8_t>> classes_of_node;
  PrototypeTable node_prototypes;
  std::vector<std::span<const uint16_t>> nodes_of_class;  // by class, when there are any
  std::array<ClassSet, 3> in_use;                         // by content: those that a code leads to
};

/// Lists of classes in the order in which they are to be tried.
using ClassLists = std::vector<std::span<const uint8_t>>;

/// Prototypes of one character, each with the distance up to which a glyph surely is it.
struct CselLookAlike {
  std::span<const CSEL_PROTOTYPE> prototypes;
  std::span<const int16_t> thresholds;
};

struct CselLanguage {
  CSEL_NORM_TABLES norm;
  CselCandidateTables candidates;
  CselClasses classes;
  std::array<ClassLists, kListSetCount> sets;
  std::vector<CselLookAlike> small_capitals;  // 'I' and '1', which the classes take for 'l'
};

/// Reads a language's files, unless they are in memory already: its tables stay until all are released. Halts, and
/// names the file, when one is missing or damaged.
const CselLanguage& csem_init(int language);
void csel_release_tables();

}  // namespace tevk

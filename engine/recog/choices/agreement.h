#pragma once
// How the classifiers stand to one reading of a result, and what that is worth.
#include <string>

#include "engine/chop/tree_key.h"
#include "engine/model/groups/char_result.h"

namespace tevk {

class POLY_REGN;

/// A digit for each classifier, 0 when it says nothing. The cost trees of the model are found by them.
struct AGREEMENT {
  int csel = 0;    // 1 the same at its first rank, 2 at a later one, 3 something else
  int fwx = 0;     // 1 the same at its first rank, 2 at the second, 3 something else; PCC's opinion counts as its own
  int pcc = 0;     // 1 the same at its first rank, 2 at a later one, 3 a reject, 4 something else
  int sisits = 0;  // 1 the same, 2 something else
  int amm = 0;     // 1 the same at its first rank, 2 at a later one, 3 something else, 4 something far nearer
  const CHOICE* amm_choice = nullptr;  // its choice that is the same
  bool is_untaught = false;            // it has looked for the reading, but the page hasn't shown such a character yet

  // How much the classifiers doubt their own choice that is the same, as a band of costs
  int csel_doubt = 0;
  int fwx_doubt = 0;
};
AGREEMENT classifier_agreement(const CHOICE& reading, const CHAR_RESULT& result);

/// The digits in words for a log.
std::string agreement_text(const CHOICE& reading, const CHAR_RESULT& result);

/// Of a reading's cost in tree `mode` of the model's `class_trees_1`, under the reading's class.
TREE_KEY reading_key(const AGREEMENT& agreement, const CHAR_RESULT& result, int mode);

/// The kind class by which a result's reading is judged. What the page hasn't shown yet is judged without the adaptive
/// matcher. Letters in cells are judged as others: too few typefaces have a fixed pitch to tell how far classifiers are
/// right there.
int reading_kind_class(const AGREEMENT& agreement, int kind);

/// The cost of a reading by how the classifiers stand to it; `mode` is the result's kind class.
int check_char_sources(const CHAR_RESULT& result, const CHOICE& reading, int mode, const POLY_REGN& region);
/// The same where it is known how they stand to it.
int check_char_sources(const CHAR_RESULT& result, const CHOICE& reading, const AGREEMENT& agreement, int mode,
                       const POLY_REGN& region);

}  // namespace tevk

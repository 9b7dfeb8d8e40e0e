#pragma once
#include "engine/model/words/word.h"

namespace tevk {

/// Two neighbouring characters that may be one: a quotation mark, or a letter in two pieces.
struct MarkPair {
  WORD_ENTRY left;
  WORD_ENTRY right;
  const CHOICE* behind = nullptr;  // of the character behind both; null for none
};

/// Makes one group of both, if they are one.
bool quote_pair_test(const MarkPair& pair, POLY_REGN& region);

/// Does so wherever two characters of the region stand side by side; before there are words.
void fix_quotes(POLY_REGN& region);

}  // namespace tevk

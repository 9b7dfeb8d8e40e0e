#pragma once
// A word that was read on a printed page, beside what stands there.
#include <string>

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "tools/models/costs/page_truth.h"

struct JudgedWord {
  JudgedWord(const tevk::WORD_POSITION& position, const tevk::PageTruth& truth)
      : reading(*position.choice),
        printed(truth.text_in(position.word->box)),
        is_right(!printed.empty() && tevk::is_right_reading(reading.text, printed)),
        is_sure(reading.pri > kSureScore) {}

  static constexpr int kSureScore = -178;  // of the engine's readings

  const tevk::WORD_CHOICE& reading;
  std::u16string printed;
  bool is_right;
  bool is_sure;
};

#pragma once
// A second page that is read in the course of another one: some of its ink, prepared in another way.
#include <optional>

#include "engine/face/engine_context.h"

namespace tevk {

struct OtherReading {
  const CLetterCont* known_letters = nullptr;
  std::optional<int> most_sweeps;  // of the word loop, in place of its parameter
  ProgressListener progress;       // hears that the page is nearly done, and may end it
};

/// Reads the text in the user zones of `other` into its letters. It has its ink already, and is read with the languages
/// of `page`. False when nothing was read.
bool read_other_page(CPage& other, CPage& page, OtherReading reading);

}  // namespace tevk

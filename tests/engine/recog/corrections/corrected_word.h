#pragma once
// What a correction makes of the only word of a page.
#include <functional>
#include <string>

#include "engine/model/codes/page_languages.h"
#include "host/page/page.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {

/// The text of a word after its correction; `prepare` may change how it was read before.
inline std::u16string corrected_word(const std::u16string& text, int language,
                                     void (*correct)(const ISLIST<POLY_REGN>& regions),
                                     const std::function<void(ReadLine& line)>& prepare) {
  CPage page;
  page.GetEnabledLanguages().set(language);
  set_current_page(&page);
  scan_enabled_languages();

  ReadLine line(text);
  auto* reading = new WORD_CHOICE;
  word_set_entries(*reading, entries_of(line, 0, static_cast<int>(text.size())));
  line.word(0).words.append_at_end(reading);
  line.word_positions = {{&line.word(0), reading}};
  prepare(line);
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&line);
  correct(regions);
  release_engine_state();
  return reading->text;
}

}  // namespace tevk

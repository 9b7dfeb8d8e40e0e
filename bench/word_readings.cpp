// Tells how words of a page came to be read as they are: word_readings PAGE READING...
#include <cstdio>
#include <string>
#include <vector>

#include "engine/face/engine_context.h"
#include "engine/face/exports.h"
#include "engine/model/words/word.h"
#include "host/image/files.h"
#include "host/page/page.h"
#include "host/text/utf8.h"

namespace {

using namespace tevk;

void print_character(const WORD_ENTRY& entry) {
  const CHAR_RESULT& result = *entry.result;
  const LineRows& rows = result.first_group->rows;
  std::printf("  %s  at %d %d %d %d, lines %d %d %d %d, among its neighbours %d %d%s\n",
              utf8_from_utf16(choice_codes(*entry.choice)).c_str(), result.box.left, result.box.top, result.box.right,
              result.box.bottom, rows.top, rows.mean, rows.base, rows.second, result.context_cost,
              result.second_context_cost, result.flags.has(ResultFlag::held) ? ", held" : "");
  for (const CHOICE* choice : result.choices) std::printf("    %s", utf8_from_utf16(choice_dump(*choice)).c_str());
}

void print_word(const WORD_POSITION& position) {
  const WORD_ARC& word = *position.word;
  std::printf("%s  font %u, level %d%s\n", utf8_from_utf16(position.choice->text).c_str(), word.start->font,
              word.state.level, word.flags.has(ArcFlag::done) ? ", done" : "");
  for (const WORD_CHOICE* reading : word.words) {
    std::printf("  %-20s kind %d, class %d, characters %d, word %d\n", utf8_from_utf16(reading->text).c_str(),
                static_cast<int>(reading->kind), static_cast<int>(reading->dictionary_class), reading->cls,
                reading->pri);
  }
  for (const WORD_ENTRY& entry : position.choice->entries)
    if (entry.result) print_character(entry);
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 3) {
    std::fputs("usage: word_readings PAGE READING...\n", stderr);
    return 2;
  }
  LoadedImage loaded = load_image(arguments[1]);
  if (!loaded) {
    std::fprintf(stderr, "%s\n", loaded.error.c_str());
    return 1;
  }
  CPage page;
  page.load(std::move(loaded.image), loaded.size);
  CLetterCont letters;
  if (LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr) != 0) return 1;
  if (VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr) != 0) return 1;
  const PPARSE_CONTEXT& context = *page.GetEngineContext();
  const PageInWork records(page.GetEngineContext()->records);
  for (const POLY_REGN* region : context.text_regions)
    for (const WORD_POSITION& position : region->word_positions)
      for (int i = 2; i < count; ++i)
        if (utf8_from_utf16(position.choice->text).find(arguments[i]) != std::string::npos) print_word(position);
}

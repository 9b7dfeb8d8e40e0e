#pragma once
// Reading a page as hosts do.
#include <optional>
#include <string>
#include <vector>

#include "engine/face/engine_context.h"
#include "engine/face/exports.h"
#include "engine/model/page_records.h"
#include "host/page/letter.h"
#include "host/page/page.h"

/// False when the page has no zones, or can't be read.
inline bool read_page(tevk::CPage& page, tevk::CLetterCont& letters) {
  return tevk::LocateVornaZones(&page, tevk::kAutomaticDescriptor, 0, nullptr, nullptr) == 0 &&
         tevk::VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr) == 0;
}

/// Reads a page and answers the letters that stand in the box of each word, without spaces.
template <class Word>
std::vector<std::u16string> read_words(const tevk::CImage& image, const std::vector<Word>& words) {
  tevk::CPage page;
  page.load(image);
  tevk::CLetterCont letters;
  read_page(page, letters);
  std::vector<std::u16string> texts(words.size());
  for (const tevk::LETTER& letter : letters.GetText()) {
    if (letter.code == tevk::kSpaceCode) continue;
    for (std::size_t i = 0; i < words.size(); ++i)
      if (words[i].box.contains(letter.box().centre())) texts[i] += letter.code;
  }
  return texts;
}

/// A page that was read, with all that the engine knows of it.
class PageRead {
 public:
  explicit PageRead(const tevk::CImage& image) {
    page_.load(image);
    read_page(page_, letters_);
    records_.emplace(context().records);
  }
  tevk::PPARSE_CONTEXT& context() { return *page_.GetEngineContext(); }

 private:
  tevk::CPage page_;
  tevk::CLetterCont letters_;
  std::optional<tevk::PageInWork> records_;
};

/*
 * Fills the page's letters from its PDF record: letters are gathered into words, each word goes to
 * a zone, and the zones are written out one after another, line by line.
 */
#include "host/page/pdf_text.h"

#include <utility>
#include <vector>

#include "host/page/drawn_lines.h"
#include "host/page/page.h"
#include "host/page/word_zones.h"

namespace tevk {

void take_pdf_letters(CPage& page) {
  const PdfPageInfo& pdf = *page.GetPdfInfo();
  const std::vector<DrawnWord> words = words_of(pdf);
  const std::vector<int> zones = place_words(page, words);
  // Counted after the words are placed, since placing can add zones.
  std::vector<std::vector<DrawnWord>> words_of_zones(page.OCRZoneCount());
  for (std::size_t i = 0; i < words.size(); ++i) {
    // Words with a negative zone are left out.
    if (zones[i] >= 0) words_of_zones[zones[i]].push_back(words[i]);
  }
  CLetterCont letters;
  LineWriter writer(pdf.letters, letters);
  for (std::size_t zone = 0; zone < words_of_zones.size(); ++zone) {
    if (words_of_zones[zone].empty()) continue;
    // The labels of drawings are text as well: nobody is to make pictures of them.
    page.SetOCRZoneZflags(static_cast<int>(zone), ZoneFlag::KeepZone, true);
    for (const DrawnLine& line : lines_of(std::move(words_of_zones[zone]))) writer.write(line, static_cast<int>(zone));
  }
  page.GetLetters() = std::move(letters);
}

}  // namespace tevk

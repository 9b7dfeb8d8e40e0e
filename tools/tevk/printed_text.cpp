#include "tools/tevk/printed_text.h"

#include "host/page/letter.h"
#include "host/text/utf8.h"

namespace tevk {

std::string printed_text(const CLetterCont& letters) {
  std::u16string text;
  int zone = letters.empty() ? 0 : letters.GetText().front().zone;
  for (const LETTER& letter : letters.GetText()) {
    if (letter.zone != zone) text += u'\n';
    zone = letter.zone;
    if (letter.is_space()) {
      text.append(letter.space_count, kSpaceCode);
    } else {
      text += letter.code;
    }
    if (letter.is_line_end()) text += u'\n';
  }
  return utf8_from_utf16(text);
}

}  // namespace tevk

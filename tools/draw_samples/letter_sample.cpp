/*
 * Typesets a one-page business letter and returns it as an image. One Column draws all the text
 * into the page, and its calls follow the letter from the heading down to the signature.
 */
#include "tools/draw_samples/samples.h"
#include "tools/typeset/text_column.h"

namespace tevk {

CImage draw_letter() {
  CImage page(1500, 1600, 1);
  const Face text(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 46);
  const Face bold(kFontFolder + "liberation/LiberationSerif-Bold.ttf", 46);
  // The gaps below derive from this: half a line is 29, a full one 58, and the room for a
  // signature 116. A new value moves all that follows, so the page's height must still hold it.
  constexpr int kLeading = 58;

  Column sheet(page, 170, 150, 1160);
  sheet.paragraph(bold, kLeading, U"Harbour Master's Office", Justification::kLeft);
  sheet.paragraph(text, kLeading, U"14 Quay Street, Port Ellis", Justification::kLeft);
  sheet.skip(kLeading);
  sheet.paragraph(text, kLeading, U"3 March 1987", Justification::kLeft);
  sheet.skip(kLeading);
  sheet.paragraph(text, kLeading, U"Dear Mrs. Whitlock,", Justification::kLeft);
  sheet.skip(kLeading / 2);
  sheet.paragraph(text, kLeading,
                  U"Thank you for your letter of 21 February. The mooring that you asked about, number 36 at the north "
                  U"wall, becomes free on the first of April. It takes boats of up to 9.5 metres and costs £240 a "
                  U"year, water included.");
  sheet.skip(kLeading / 2);
  sheet.paragraph(
      text, kLeading,
      U"If you would like to have it, please sign the enclosed form and send it back before the end of this "
      U"month. We keep the place for you until then. The crane is out of order for six more weeks, so boats "
      U"can only be launched from the slip, at high water.");
  sheet.skip(kLeading / 2);
  // The paragraphs of the body name no justification and take the default, unlike the short lines
  // around them.
  sheet.paragraph(text, kLeading, U"The gate key hangs in our office; just ask for it.");
  sheet.skip(kLeading);
  sheet.paragraph(text, kLeading, U"Yours sincerely,", Justification::kLeft);
  sheet.skip(kLeading * 2);
  sheet.paragraph(text, kLeading, U"J. Quigley", Justification::kLeft);
  return page;
}

}  // namespace tevk

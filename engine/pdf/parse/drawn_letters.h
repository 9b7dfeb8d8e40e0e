#pragma once
namespace tevk {

class CImage;
struct PdfPageInfo;

/// Paints over the letters that the file tells, and bullets and other drawings as small as they are, in the colour of
/// what lies around each. What stays is what the page draws beside and below its text.
void paint_over_letters(CImage& colours, const PdfPageInfo& pdf);

}  // namespace tevk

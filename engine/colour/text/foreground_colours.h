#pragma once
namespace tevk {

class CImage;
class CPage;

/// Colours the page's letters, table cells and zones after the image, as far as colours are to be kept.
/// `palette_image` may be null: then the page's own is taken.
void foreground_colours_entry(CPage& page, const CImage* palette_image, bool letter_by_letter);

}  // namespace tevk

#pragma once
namespace tevk {

class CImage;
class CPage;

/// Clears from `target` the short strokes that stand alone on the page's horizontal lines: the teeth that part the
/// boxes of a form's field. They are looked for in `ink`, which lies on the same pixels.
void match_searched_lines(const CPage& page, const CImage& ink, CImage& target);

}  // namespace tevk

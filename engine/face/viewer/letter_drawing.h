#pragma once
#include "engine/face/viewer/view.h"

namespace tevk {

class CPage;

/// The letters of the page: their boxes, texts, alternatives and rows.
void draw_page_letters(View& view, const CPage& page);

}  // namespace tevk

#pragma once

namespace tevk {

class CPage;

/// Turns a page upright where the shape of its ink didn't tell how it lies. Pages that bring something along that lies
/// on their images stay as they are.
void settle_page_direction(CPage& page);

}  // namespace tevk

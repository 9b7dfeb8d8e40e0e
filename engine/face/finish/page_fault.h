#pragma once
#include <string>

namespace tevk {

class CPage;

/// What doesn't fit together on a page that was read: steps delete and move zones and letters by their places. Empty
/// when all fits.
std::string page_fault(CPage& page);

}  // namespace tevk

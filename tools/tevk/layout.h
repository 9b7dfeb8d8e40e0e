#pragma once

namespace tevk {

class CPage;

/// Prints what was found on a page, a line each, in pixels of the file: the page itself, zones with their parts, tables
/// and cells, frames, rule lines, bullets and words. Once it was located there are only zones.
void print_zones(CPage& page);
void print_layout(CPage& page);

}  // namespace tevk

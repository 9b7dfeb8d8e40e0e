#pragma once
namespace tevk {

class CPage;

/// Merges overlapping graphic zones and gives zones fewer rectangles.
void SimplifyZones(CPage& page);

}  // namespace tevk

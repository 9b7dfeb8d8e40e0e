#pragma once
#include <cstdint>

#include "host/base/errors.h"

namespace tevk {

class CPage;

/// Fits the zones to their letters and takes away what overlaps.
RECERR AdjustZoneCoords(CPage& page, uint32_t descriptor);

/// Deletes a zone, and renumbers the letters of later ones. False, and it stays, when letters belong to it.
bool delete_empty_zone(CPage& page, int zone);
/// The same for a zone whose letters aren't wanted.
void delete_zone_and_letters(CPage& page, int zone);
void delete_letters(CPage& page, int zone);
/// Lowers the zone numbers of the letters in later zones.
void shift_letter_zone_indices(CPage& page, int zone, int by);

}  // namespace tevk

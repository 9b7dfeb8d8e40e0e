#pragma once
// Regions for what is marked on a page before it is decomposed.
#include <cstdint>

#include "host/base/errors.h"
#include "host/base/list.h"

namespace tevk {

class CPage;
class POLY_BASE;
class POLY_REGN;

/// An error where a user zone reaches beyond the image, as it would be left out, or where so many lie on each other that
/// the page would take minutes.
RECERR check_user_zones(const CPage& page);

/// Puts the page's root into an empty tree, and under it a region for each user zone and for each table or form found
/// before. `keep_zones`: all OCR zones are final, so that nothing is searched in them.
void AddUserAndGridZones(CPage& page, DLIST<POLY_BASE>& tree, uint32_t descriptor, bool keep_zones);

/// Deletes tables that hold a graphic, unless the user marked them.
void validate_table_zones(CPage& page, const ISLIST<POLY_REGN>& other_regions);

/// Makes a page white that has a colour, and its zones of text black or white, as they read.
void drop_page_colour(CPage& page);

}  // namespace tevk

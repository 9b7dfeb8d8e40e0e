#pragma once
// The members of finished text lines on their way to recognition.
#include "host/base/list.h"

namespace tevk {

class CLASSIFIER_SLOT;
class POLY_REGN;

/// Marks where the members of all lines may be cut, and cuts those that are surely several characters. Reports progress
/// from 10 to 50 percent.
void prechop_regions(const ISLIST<POLY_REGN>& regions, CLASSIFIER_SLOT* slot);

/// Moves the members of the lines to their regions' groups, with a space behind each line.
void flatten_lines_to_groups(const ISLIST<POLY_REGN>& regions);
/// The same, and marks the first reading of each member as the chosen one.
void flatten_lines_marking_choices(const ISLIST<POLY_REGN>& regions);
/// Moves them back, without spaces and with no readings but those of single groups. Lines that lost all go.
void return_groups_to_lines(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk

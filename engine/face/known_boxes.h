#pragma once
#include <vector>

#include "engine/model/files/box_file.h"

namespace tevk {

class CPage;

/// The characters of the box file that the parameter `arg_p` names, turned as the page's print is; none without a name.
std::vector<XY_RECORD> load_known_boxes(const CPage& page);

/// Turns a record's corner round a point, by a slope as a share of the width; the box keeps its size.
void turn_record(XY_RECORD& record, F4COORD centre, double slope);

}  // namespace tevk

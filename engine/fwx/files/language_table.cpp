/*
 * Holds two constant tables that link the host's languages to their data files. A language names
 * its family by the position in the family table, which in turn gives the shape file and the code
 * page. The tables are handed out as spans over static arrays, so they stay valid as long as the
 * program runs.
 */
#include "engine/fwx/files/language_table.h"

namespace tevk {
namespace {

// The order matters, since languages refer to these entries by index: family 2 is turkish.shp with
// Windows-1254.
constexpr FWX_FAMILY kFamilies[] = {
    {"latin1.shp", CodePage::kWindows1252},  {"latin2.shp", CodePage::kWindows1250},
    {"turkish.shp", CodePage::kWindows1254}, {"greek.shp", CodePage::kWindows1253},
    {"baltic.shp", CodePage::kWindows1257},  {"cyrillic.shp", CodePage::kWindows1251},
};

// Moving an entry changes the order in which files are read. Two languages may share one file, as
// 9 and 45 do.
constexpr FWX_LANGUAGE kLanguages[] = {
    // Western
    {0, "english.lng", 0},
    {1, "german.lng", 0},
    {2, "french.lng", 0},
    {10, "spanish.lng", 0},
    {13, "italian.lng", 0},
    {3, "dutch.lng", 0},
    {5, "swedish.lng", 0},
    {4, "norsk.lng", 0},
    {6, "finnish.lng", 0},
    {7, "danish.lng", 0},
    {9, "port.lng", 0},
    {45, "port.lng", 0},
    {11, nullptr, 0},
    {39, nullptr, 0},
    {40, nullptr, 0},
    {41, nullptr, 0},
    {44, nullptr, 0},
    {52, nullptr, 0},
    {55, nullptr, 0},
    {56, nullptr, 0},
    {57, nullptr, 0},
    {12, nullptr, 0},
    {51, nullptr, 0},
    {8, nullptr, 0},
    {63, nullptr, 0},
    {71, nullptr, 0},
    {75, nullptr, 0},
    {87, nullptr, 0},
    {105, nullptr, 0},
    {108, nullptr, 0},
    {113, nullptr, 0},
    {54, nullptr, 0},
    {118, nullptr, 0},
    // Central European
    {16, "polish.lng", 1},
    {17, "czech.lng", 1},
    {19, "hungar.lng", 1},
    {22, nullptr, 1},
    {23, nullptr, 1},
    {21, nullptr, 1},
    {114, nullptr, 1},
    {18, nullptr, 1},
    {20, nullptr, 1},
    // Turkish, Greek, Baltic, Cyrillic
    {24, "turkish.lng", 2},
    {70, nullptr, 2},
    {15, "greek.lng", 3},
    {25, nullptr, 4},
    {61, nullptr, 4},
    {26, nullptr, 4},
    {27, nullptr, 4},
    {36, "russian.lng", 5},
    {35, nullptr, 5},
    {34, nullptr, 5},
    {33, nullptr, 5},
    {31, nullptr, 5},
    {30, nullptr, 5},
};

}  // namespace

std::span<const FWX_FAMILY> fwx_families() { return kFamilies; }
std::span<const FWX_LANGUAGE> fwx_languages() { return kLanguages; }

}  // namespace tevk

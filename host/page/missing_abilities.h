#pragma once
// Abilities that this host doesn't have. Each call answers as on a page that has nothing of the kind.
#include <cstdint>
#include <vector>

#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

/// Would add the rule lines inside the rectangle to the page's lines.
inline void DecompSearchLines(CPage&, const tagRECT&) {}

// Forms: check boxes, fields and their letters and colours.
inline RECERR ImgFormPostProcessCheckboxInfo(CPage&) { return 0; }
inline RECERR ImgFormSortFormZoneLetters(CPage&) { return 0; }
inline RECERR ImgFormSynchFormZoneLettersBeginEnd(CPage&) { return 0; }
inline RECERR ImgFormVoteBackgroundColorsWithFrames(CPage&) { return 0; }
inline RECERR ImgFormAdjustConflictingFrames(CPage&) { return 0; }
inline void ImgFormClearAllInverseBackground(CPage&) {}

inline RECERR ImgPageAWBPostProcess(CPage&) { return 0; }

/// Boxes that may be titles.
inline std::vector<tagRECT> DecompForTitle(CPage&) { return {}; }

inline FillingMethod find_filling_method(const CImage&) { return FillingMethod::Normal; }

}  // namespace tevk

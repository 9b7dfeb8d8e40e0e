#pragma once
// Parameters that the engine shares with the program that uses it.
#include "host/base/parameter.h"

namespace tevk {

/// Types for parameters.
inline constexpr char bool_[] = "enum:false,true";
inline constexpr char tevk_show_pagebits[] = "bits:all,tt,ct,mt";

extern ARRAY_THRESHOLD arg_o;  // base name of the results that a test run writes
extern ARRAY_THRESHOLD arg_p;  // box file with the letters that are known to stand on the page
extern ARRAY_THRESHOLD arg_t;  // file with the true text, which what is read is compared with

extern INT_THRESHOLD force_fail;           // a failing step ends the run
extern ARRAY_THRESHOLD force_fail_engine;  // and is named here

extern INT_THRESHOLD straighten_pages;  // before they are read, where they lie askew

extern INT_THRESHOLD tevk_show_page;  // what the viewer stops at; 0 keeps it closed

extern INT_THRESHOLD mng_log_time;
extern INT_THRESHOLD Info_DecompositionTime;  // in hundredths of a second
extern INT_THRESHOLD Info_RecBlockingTime;    // in hundredths of a second
extern FLOAT_THRESHOLD Info_co_time;          // in seconds

}  // namespace tevk

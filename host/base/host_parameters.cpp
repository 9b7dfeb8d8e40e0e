/*
 * Defines the shared parameters, each with its name as text and its starting value; the numbers
 * start at 0, except straighten_pages, which starts at 1.
 */
#include "host/base/host_parameters.h"

namespace tevk {

ARRAY_THRESHOLD arg_o{"arg_o", ""};
ARRAY_THRESHOLD arg_p{"arg_p", ""};
ARRAY_THRESHOLD arg_t{"arg_t", ""};
INT_THRESHOLD force_fail{"force_fail", 0};
ARRAY_THRESHOLD force_fail_engine{"force_fail_engine", ""};
INT_THRESHOLD straighten_pages{"straighten_pages", 1};
// The third argument describes the value as a set of named bits.
INT_THRESHOLD tevk_show_page{"tevk_show_page", 0, tevk_show_pagebits};
INT_THRESHOLD mng_log_time{"mng_log_time", 0};
INT_THRESHOLD Info_DecompositionTime{"Info_DecompositionTime", 0};
INT_THRESHOLD Info_RecBlockingTime{"Info_RecBlockingTime", 0};
FLOAT_THRESHOLD Info_co_time{"Info_co_time", 0};

}  // namespace tevk

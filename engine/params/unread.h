/*
 * Puts parameter objects under names that a program may still set, so that such a call finds an
 * object of the expected kind. The definitions stand on their own: no entry refers to another, and
 * their order carries no meaning. Being inline variables, they are one object each in the whole
 * program, however many sources include the header.
 */
#pragma once
// Parameters that nothing reads. Programs set parameters by name, and so these names are still taken.
#include "host/base/parameter.h"

namespace tevk {

// The mark `unused_` takes the place where other headers pass `bool_` or a text about the values.
inline INT_THRESHOLD cpparse_2raster{"cpparse_2raster", 1, unused_};
inline INT_THRESHOLD cpparse_2rastertime{"cpparse_2rastertime", 0, unused_};
inline INT_THRESHOLD cpparse_colordistanceparamsmall{"cpparse_colordistanceparamsmall", 4000, unused_};
inline INT_THRESHOLD cpparse_display_rect3{"cpparse_display_rect3", 0, unused_};
inline INT_THRESHOLD fcon_bold_boldpercent{"fcon_bold_boldpercent", 0, unused_};
inline INT_THRESHOLD fcon_bold_regpercent{"fcon_bold_regpercent", 0, unused_};
inline INT_THRESHOLD gauss_maxdelta{"gauss_maxdelta", 30, unused_};
inline INT_THRESHOLD img_linesforce{"img_linesforce", 0, unused_};
inline INT_THRESHOLD mrc_enable_fast_bin{"mrc_enable_fast_bin", 0, unused_};
inline INT_THRESHOLD mrc_mem_only_one_layer{"mrc_mem_only_one_layer", 0, unused_};
inline INT_THRESHOLD mrc_outline_min_non_noise_area{"mrc_outline_min_non_noise_area", 2, unused_};
// The one fractional value here; an INT_THRESHOLD couldn't hold 0.75.
inline FLOAT_THRESHOLD nnword_threshold{"nnword_threshold", 0.75f, unused_};
inline INT_THRESHOLD pelktest_test_choppers{"pelktest_test_choppers", 0, unused_};
inline INT_THRESHOLD pparse_PDF_displaybitmaps{"pparse_PDF_displaybitmaps", 0, unused_};
inline INT_THRESHOLD pparse_PDF_displaylines{"pparse_PDF_displaylines", 0, unused_};
inline INT_THRESHOLD pparse_PDF_tagged_enable{"pparse_PDF_tagged_enable", 1, unused_};
inline INT_THRESHOLD pparse_processtextintables{"pparse_processtextintables", 1, unused_};
inline INT_THRESHOLD touchline_display_outlines_x{"touchline_display_outlines_x", 0, unused_};
inline INT_THRESHOLD touchline_display_outlines_y{"touchline_display_outlines_y", 0, unused_};
inline INT_THRESHOLD vrn_log_time{"vrn_log_time", 0, unused_};
inline INT_THRESHOLD zone_framenew{"zone_framenew", 1, unused_};

}  // namespace tevk

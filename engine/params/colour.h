#pragma once
// Parameters of colour analysis and of the layers of mixed raster content.
#include "host/base/parameter.h"

namespace tevk {

// Colour regions.
inline INT_THRESHOLD cpparse_runfitrect2{"cpparse_runfitrect2", 1};
// Squared distance below which two colours are a pair.
inline INT_THRESHOLD cpparse_colorpairdistance{"cpparse_colorpairdistance", 15000};
inline INT_THRESHOLD cpparse_colorconsmax1step{"cpparse_colorconsmax1step", 20};
// Areas that are no rectangles may become some when their thin parts are cut off.
inline INT_THRESHOLD trim_outline{"trim_outline", 0};
inline INT_THRESHOLD cpparse_QK15_line{"cpparse_QK15_line", 0};  // thin gaps stay open
// Percent of an outline's box that letters must cover to explain it.
inline INT_THRESHOLD outline_letter_area_rate{"outline_letter_area_rate", 70};

// Colours of letters.
inline INT_THRESHOLD foreground_bestcolor{"foreground_bestcolor", 1};  // near greys become plain ones
// Thin strokes are freed from the background's share.
inline INT_THRESHOLD foreground_correctcolor{"foreground_correctcolor", 1};
inline INT_THRESHOLD foreground_thickness{"foreground_thickness", 1};
// All greyish words become one black, whatever they stand on.
inline INT_THRESHOLD refine_cluster_colours_plain{"refine_cluster_colours_plain", 0};

// Layers.
// With several masks: 1 gives each colour its layer, and so does 3, but leaves rows whole and makes few. 0 and 2 leave
// one foreground, 0 with plain colours where objects lie.
inline INT_THRESHOLD mrc_fg_new_layer{"mrc_fg_new_layer", 1};
// How the mask and the layers are made, where settings want that told.
inline INT_THRESHOLD mrc_selector_new_THR{"mrc_selector_new_THR", 3};
inline INT_THRESHOLD mrc_fg_new_THR{"mrc_fg_new_THR", 4};  // below 2: the page, reduced
inline INT_THRESHOLD mrc_bg_new_THR{"mrc_bg_new_THR", 3};  // neither 2 nor 3: the same
inline INT_THRESHOLD mrc_fg_kusz{"mrc_fg_kusz", 0};        // the core of a stroke lies at least two pixels deep
inline INT_THRESHOLD mrc_consolidate_rate{"mrc_consolidate_rate", 90};              // percent
inline INT_THRESHOLD mrc_consolidate_rate_white{"mrc_consolidate_rate_white", 75};  // percent
inline INT_THRESHOLD mrc_signaturelininess{"mrc_signaturelininess", 60};
// Gaps are closed before the image is reduced.
inline INT_THRESHOLD mrc_erozdilwithoutnoise{"mrc_erozdilwithoutnoise", 0};
inline INT_THRESHOLD imf_MRC_dropoutsmallobject{"imf_MRC_dropoutsmallobject", 1};
inline INT_THRESHOLD gauss_radius{"gauss_radius", 3};
inline INT_THRESHOLD gauss_div{"gauss_div", 1000};  // how finely smoothing counts levels

// Written by the engine, in milliseconds.
inline INT_THRESHOLD _Bw_generation_time{"_Bw_generation_time", 0};
inline INT_THRESHOLD _Selector_generation_time{"_Selector_generation_time", 0};
inline INT_THRESHOLD cpparse_time_colorconsolidateimage{"cpparse_time_colorconsolidateimage", 0};
inline INT_THRESHOLD cpparse_time_colorfilterbackground{"cpparse_time_colorfilterbackground", 0};
inline INT_THRESHOLD cpparse_time_colorindexedimage{"cpparse_time_colorindexedimage", 0};
inline INT_THRESHOLD cpparse_time_downsampleimage{"cpparse_time_downsampleimage", 0};
inline INT_THRESHOLD cpparse_time_makeedgeimage{"cpparse_time_makeedgeimage", 0};

// Dumps.
inline ARRAY_THRESHOLD _save_MRCBW{"_save_MRCBW", ""};
inline ARRAY_THRESHOLD _save_selector{"_save_selector", ""};
inline INT_THRESHOLD imf_MRC_savedroptobg{"imf_MRC_savedroptobg", 0};  // what layers of one colour leave out
inline INT_THRESHOLD cpparse_savepalettaimage{"cpparse_savepalettaimage", 0};
inline INT_THRESHOLD foreground_savepaletteimage{"foreground_savepaletteimage", 0};
inline INT_THRESHOLD mrc_memsavelayer{"mrc_memsavelayer", 0};  // what a page is put together from

// What is shown.
inline INT_THRESHOLD cpparse_displaypalettaimage{"cpparse_displaypalettaimage", 0};
inline INT_THRESHOLD cpparse_displaysteps{"cpparse_displaysteps", 0};
inline INT_THRESHOLD cpparse_display_fitrect2{"cpparse_display_fitrect2", 0};
inline INT_THRESHOLD cpparse_drawcolorregions{"cpparse_drawcolorregions", 0};
inline INT_THRESHOLD cpparse_drawlastoutline{"cpparse_drawlastoutline", 0};
inline INT_THRESHOLD cpparse_drawrectoutline{"cpparse_drawrectoutline", 0};
inline INT_THRESHOLD cpparse_drawtrimmedregions{"cpparse_drawtrimmedregions", 0};
inline INT_THRESHOLD foreground_display_cellcolors{"foreground_display_cellcolors", 0};
inline INT_THRESHOLD foreground_display_lettercolors{"foreground_display_lettercolors", 0};
inline INT_THRESHOLD mrc_showsteps{"mrc_showsteps", 0};

}  // namespace tevk

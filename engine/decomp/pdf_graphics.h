#pragma once
// Pictures and text of pages whose PDF tells their letters.
namespace tevk {

class POLY_REGN;
struct RegionMaps;

/// Makes graphic containers of the boxes and tables below a region that hold hardly any text.
void pdf_nontext_cleanup(POLY_REGN& region, const RegionMaps& maps);

/// Makes text regions of graphic containers with enough text: of those beside a new area that isn't text, or of those
/// in it when it is text among lines.
void retype_text_like_graphics(POLY_REGN& region, POLY_REGN& area);

/// Makes a picture of each large outline directly below the region that nothing else explains.
void make_pictures_of_outlines(POLY_REGN& region, int resolution);

}  // namespace tevk

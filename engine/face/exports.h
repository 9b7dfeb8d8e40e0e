#pragma once
// What the library offers to programs. A page goes through LocateVornaZones, VornaRecognize, VornaPostProcess. Several
// threads may do that, each with pages of its own: the engine works on one at a time, the others wait. Unless said
// otherwise functions answer 0 or an error code, of which last_error() (host/base/errors.h) may tell more.
//
// Callbacks may ask about pages and images, and cancel: what would change a page or end recognition answers an error.
//
// Zones, letters and lines lie on the page's images, which may be larger than the scan, and turned: CPage::box_on_scan
// gives the pixels of the file.
//
// Spaces part what is printed apart; lines end with one, too. LetterEnd::Word ends words of the language, and so isn't
// set at a hyphen that parts one over two lines. CLetterCont::ToUtf8 leaves out where paragraphs begin, and gives
// tables column by column; printed_text (tools/tevk/text/printed_text.h) has both as they are printed.
#include <cstdint>

#include "engine/run/progress_record.h"
#include "host/base/errors.h"
#include "host/base/list.h"
#include "host/page/page.h"

namespace tevk {

class POLY_BASE;            // engine/model/outlines/outline_node.h
class POLY_VECT;            // engine/model/outlines/vector_outline.h
struct MRC_LAYER_LIST;      // engine/colour/layers/mrc_layers.h
struct MRC_MEM_LAYER_LIST;  // the same
struct PAV_STATE;           // engine/face/viewer/pattern_view.h
struct RGB8;                // engine/colour/colour_distance.h
struct VP_BITMAP;           // engine/chop/cut_window.h
struct objcolor;            // engine/colour/palette_consolidation.h

extern "C" {

// Not needed: what the engine has to prepare is made when it is first used.
RECERR InitVorna();
RECERR InitRecognition();
RECERR QuitVorna();
/// Gives back what recognition keeps from page to page. The next page makes it anew.
RECERR ShutdownRecognition();
/// Asks the page that is being worked on to end, and doesn't wait for it. Those that wait for their turn go on.
RECERR CancelProcess();

/// Finds text, tables and pictures and makes OCR zones of them, in place of those that it made before. Zones that came
/// otherwise stay, and so does all that is on a page that was post-processed: to read that anew, delete its OCR zones,
/// letters, lines and frames. May turn the images of a page upright that nothing lies on yet; boxes lie on them as they
/// are then. `descriptor` says what to look for (host/page/page_descriptor.h), `options` how
/// (engine/model/page_options.h).
RECERR LocateVornaZones(CPage* page, uint32_t descriptor, uint32_t options, ProgressCallback progress, void* context);
/// Reads the zones and adds what stands in them to `letters`, which are to be page->GetLetters(): VornaPostProcess
/// finishes no others. `known_letters` are sure to be on the page; null for none. The last argument isn't used.
RECERR VornaRecognize(CPage* page, ProgressCallback progress, void* context, const CLetterCont* known_letters,
                      CLetterCont* letters, void* unused);
/// Finishes zones, frames and letters, and frees the engine's data of the page. The last argument isn't used.
RECERR VornaPostProcess(int32_t session, CPage* page, uint8_t without_forms, uint32_t unused);
/// Frees the engine's data of a page that isn't post-processed.
RECERR FreeVornaData(CPage* page, uint8_t release_locks);
/// Sets the font attributes of the page's letters.
RECERR VornaPCON1(int32_t session, CPage* page);

/// The area inside the margins, between LocateVornaZones and VornaPostProcess.
RECERR GetMargins(CPage* page, tagRECT* area);
/// Calls `frame` for each frame on the page.
RECERR GetFrames(CPage* page, int32_t (*frame)(CELL_INFO* frame, void* context), void* context);
/// Answers how many lines of text a zone has, -1 when that isn't known.
int32_t GetLineNumber(CPage* page, int32_t zone);
/// Looks for a table in the first user zone. It becomes the first zone, with the letters that were read there.
RECERR ParseTable(CPage* page);
/// Draws the outlines inside the zones into the page's image for reading, or only drops blocks that lost their zone.
RECERR RenderOCRImage(CPage* page, uint8_t only_drop_blocks);

/// Makes the page's rule lines from those that the engine found.
RECERR VoteLines(CPage* page, const DLIST<POLY_BASE>* tree, const ISLIST<POLY_REGN>* other_regions,
                 const Palette* palette);
/// The boxes of the horizontal rule lines; answers their number. To be released with free().
int32_t CreateHorLineRects(CPage* page, tagRECT** rects);
/// Finds rule lines and removes them from the image; `lines` may name some that are known. The found ones are to be
/// released with free().
RECERR VornaLineRemoval(CImage* image, const tagRECT* area, RLINE** found, int32_t* found_count, uint32_t mode,
                        int32_t min_size, const RLINE* lines, int32_t line_count);
/// Covers an outline, which the `region` of a zone is, with rectangles; answers their number. To be released with
/// delete[].
int32_t Poly2Shapet(const POLY_VECT* outline, tagRECT** rects);

/// Calls `clump` for each character-like object until it answers 0.
RECERR VornaSegmentation(CImage* image, const tagRECT* area,
                         int32_t (*clump)(const tagRECT* box, void*, void*, int32_t mark, void* context),
                         void* context);
/// Clears the objects that the rectangle's border cuts.
RECERR RemoveIncompleteObjects(CImage* image, const tagRECT* rect, uint32_t largest_hole);
/// Finds where to cut touching characters: 1 and the cut's start and direction, or -1.
int32_t vorna_vp_one(VP_BITMAP* bitmap, uint32_t characters, uint8_t mode, int32_t* cut);

/// Unite colours that lie close together; answer how many are left.
/// `palette` has 256 entries, and so have the pixel counts, which are to be released with delete[].
int32_t ColorConsImage(PIXELS* source, int32_t mode, PIXELS* result, RGB8* palette, int32_t merge_limit,
                       uint32_t** counts);
int32_t ColorConsPalette(objcolor* colours, int32_t count, RGB8* palette, int32_t merge_limit);
RECERR ConsolidateBG(CPage* page, int32_t method, CImage* background, int32_t merge_limit, CImage** result);

/// Splits a colour page into background, foreground and the mask between them. `request` tells by the bits of
/// `layer_request` what is wanted; without an area it is the whole page.
RECERR GetMrcLayersNew(CPage* page, uint16_t request, const tagRECT* area, MRC_LAYER_LIST** layers);
RECERR DeleteMrcLayers(MRC_LAYER_LIST* layers);
RECERR GetMrcMemLayers(CPage* page, MRC_MEM_LAYER_LIST** layers);
RECERR LoadMrcMemLayers(const MRC_MEM_LAYER_LIST* layers, CPage** page);
RECERR DeleteMrcMemLayers(MRC_MEM_LAYER_LIST* layers);
/// Of a page that still lives, which deletes it otherwise.
RECERR DeleteMrcInfo(MrcClass* info);

// The developer's viewer. Closed, as it is by default, it does nothing.
void show_page_impl(const char* caption, CPage* page, void* nodes, int32_t node_type);
void show_page_close();
void show_pav_impl(CPage* page, void* first, void* second);
void GetPAVCtrls(uint16_t* values, int32_t count, uint32_t* a, uint32_t* b, uint32_t* c);
void DrawPAVUI(const PAV_STATE* state);

}  // extern "C"

}  // namespace tevk

// The library calls back for all that a page draws, and leaves a failed call by a long jump. So a callback makes
// nothing that has a destructor before its last call to the library, and lets no exception out: it ends the process
// then.
#include "host/pdf/content_recorder.h"

#include <cmath>
#include <span>
#include <string_view>
#include <utility>

#include "host/pdf/document_structure.h"

namespace tevk {
namespace {

// A limit for each of the three lists. Reaching it makes run() give back nothing, so letters may
// go a little past it when a glyph adds several at once.
constexpr std::size_t kMost = 200'000;  // letters, pictures, shapes

// Gathers one page's letters, pictures and shapes in contents_ while the library interprets the
// page. Drawing calls arrive through a device that carries a pointer to the recorder;
// marked-content calls arrive through the processor and find it by running_. The mark that is open
// when text arrives decides which element its letters belong to. run() moves contents_ out, so a
// recorder serves for one page.
class Recorder {
 public:
  Recorder(fz_context* context, const RecordedPage& page, const DocumentStructure& structure)
      : context_(context), page_(page), structure_(structure), page_number_(pdf_to_num(context, page.page->obj)) {}

  PageContents run();

  void add_text(fz_device* device, const fz_text* text, fz_matrix matrix, Colour colour, bool is_hidden);
  void add_picture(fz_matrix matrix, bool is_opaque);
  void add_shape(const PdfBox& box, float thickness, bool is_straight, Colour colour);
  Colour colour_of(fz_colorspace* space, const float* colour, fz_color_params params) const;
  /// What the device shows there of the page.
  PdfBox window_of(fz_device* device) const;

 private:
  void record_page(fz_device* device);
  void record_notes(fz_device* device);
  void watch_marks(pdf_processor* processor);
  void begin_mark(std::string_view tag, pdf_obj* properties);
  // The innermost open mark, or one without an element when none is open.
  ContentMark mark() const { return marks_.empty() ? ContentMark() : marks_.back(); }
  void add_glyph(const fz_text_span& span, std::span<const fz_text_item> glyph, const fz_matrix& matrix,
                 DrawnLetter letter, const PdfBox& window);

  static void on_begin_mark(fz_context* context, pdf_processor* processor, const char* tag) noexcept;
  static void on_begin_properties(fz_context* context, pdf_processor* processor, const char* tag, pdf_obj* raw,
                                  pdf_obj* cooked) noexcept;
  static void on_end_mark(fz_context* context, pdf_processor* processor) noexcept;
  static void on_form(fz_context* context, pdf_processor* processor, const char* name, pdf_obj* form,
                      pdf_obj* resources) noexcept;

  // Set while run() records, so two recorders can't work at once in one process, on other threads
  // either.
  static Recorder* running_;  // a processor has no room for a pointer of ours

  fz_context* context_;
  // Held by reference, as the structure is: both must outlive the recorder.
  const RecordedPage& page_;
  const DocumentStructure& structure_;
  int page_number_;
  PageContents contents_;
  // Innermost last. A sequence that tells nothing new gets an entry too, so that its end takes
  // away its own entry and not that of the one around it.
  std::vector<ContentMark> marks_;
  int stream_ = 0;  // that numbers its stretches itself; 0 is the page's
  // What the library does at these places.
  decltype(pdf_processor::op_BMC) begin_mark_ = nullptr;
  decltype(pdf_processor::op_BDC) begin_properties_ = nullptr;
  decltype(pdf_processor::op_EMC) end_mark_ = nullptr;
  decltype(pdf_processor::op_Do_form) form_ = nullptr;
};

Recorder* Recorder::running_ = nullptr;

// The device has to stay the first member: the library hands back a pointer to it, and
// recorder_of() casts that to the whole.
struct RecordingDevice {
  fz_device device;
  Recorder* recorder;
};
Recorder& recorder_of(fz_device* device) { return *reinterpret_cast<RecordingDevice*>(device)->recorder; }

PdfBox to_pdf_box(fz_rect rect) { return {rect.x0, rect.y0, rect.x1, rect.y1}; }

// Sets one flag of each pair, so upright or regular is told outright and not by a missing flag.
Flags<LetterStyle> style_of(fz_context* context, fz_font* font) {
  Flags<LetterStyle> style;
  style.set(fz_font_is_italic(context, font) ? LetterStyle::Italic : LetterStyle::Upright);
  style.set(fz_font_is_bold(context, font) ? LetterStyle::Bold : LetterStyle::Regular);
  style.set(fz_font_is_serif(context, font) ? LetterStyle::Serif : LetterStyle::SansSerif);
  style.set(fz_font_is_monospaced(context, font) ? LetterStyle::FixedPitch : LetterStyle::Proportional);
  return style;
}

/// Clockwise quarters between upright letters and those that the matrix draws.
int quarter_turns_of(const fz_matrix& matrix) {
  constexpr double kQuarter = 1.5707963267948966;
  // With y growing downwards, letters that run down the page have a = 0 and b > 0, which gives 1.
  // Letters that run up give -1, and & 3 makes that 3; upside down, both 2 and -2 end as 2.
  return static_cast<int>(std::lround(std::atan2(matrix.b, matrix.a) / kQuarter)) & 3;
}

/// The letters that one code stands for: several in a ligature.
struct CodeLetters {
  std::array<char32_t, 3> codes{};
  int count = 1;
};

CodeLetters letters_of(int code) {
  static constexpr CodeLetters kLigatures[] = {{{'f', 'f'}, 2},      {{'f', 'i'}, 2},      {{'f', 'l'}, 2},
                                               {{'f', 'f', 'i'}, 3}, {{'f', 'f', 'l'}, 3}, {{'s', 't'}, 2},
                                               {{'s', 't'}, 2}};
  // The table follows the order of the codes: U+FB03 takes entry 3, which is f, f, i.
  if (code >= 0xFB00 && code <= 0xFB06) return kLigatures[code - 0xFB00];
  // Codes that tell nothing become 0 but still count as one letter, so that the glyph keeps its
  // place among the others.
  const bool is_known = code > 0 && code <= 0x10FFFF && code != FZ_REPLACEMENT_CHARACTER;
  return {{is_known ? static_cast<char32_t>(code) : U'\0'}};
}

/// The first item of a glyph names it; each has a code that it stands for.
void Recorder::add_glyph(const fz_text_span& span, std::span<const fz_text_item> glyph, const fz_matrix& matrix,
                         DrawnLetter letter, const PdfBox& window) {
  const PdfBox ink = to_pdf_box(fz_bound_glyph(context_, span.font, glyph[0].gid, matrix));
  const float advance = fz_advance_glyph(context_, span.font, glyph[0].gid, span.wmode);
  // A space has no ink and is kept wherever it stands; a glyph whose ink lies outside the window
  // is dropped.
  if (!ink.is_empty() && !ink.overlaps(window)) return;
  int count = 0;
  // Adds up both ways of telling a ligature: one item with a code such as U+FB01, or one item for
  // each letter. An item counts for at least one, so the divisions below don't meet zero.
  for (const fz_text_item& item : glyph) count += letters_of(item.ucs).count;
  // The letters of a ligature share its box.
  int part = 0;
  // The advance is a fraction of the font size, which the matrix scales. With an advance of 0.9,
  // the letters of "ffi" begin at 0, 0.3 and 0.6, and one ends where the next begins.
  const auto along = [&](int parts) {
    const float way = advance * static_cast<float>(parts) / static_cast<float>(count);
    return F4COORD(matrix.e + way * matrix.a, matrix.f + way * matrix.b);
  };
  // Cuts the ink into strips of equal width: from 10 to 40 with three letters gives 10 to 20, 20
  // to 30 and 30 to 40.
  const auto share = [&](int parts) {
    return ink.left + ink.width() * static_cast<float>(parts) / static_cast<float>(count);
  };
  for (const fz_text_item& item : glyph) {
    const CodeLetters letters = letters_of(item.ucs);
    for (const char32_t code : std::span(letters.codes).first(letters.count)) {
      letter.code = code;
      letter.origin = along(part);
      letter.end = along(part + 1);
      letter.ink = {share(part), ink.top, share(part + 1), ink.bottom};
      contents_.letters.push_back(letter);
      ++part;
    }
  }
}

// All letters of one call get the mark that is open now. That is why the mark handlers have
// collected text handed over before they touch marks_.
void Recorder::add_text(fz_device* device, const fz_text* text, fz_matrix matrix, Colour colour, bool is_hidden) {
  const PdfBox window = window_of(device);
  for (const fz_text_span* span = text->head; span; span = span->next) {
    DrawnLetter letter;
    letter.style = style_of(context_, span->font);
    letter.colour = colour;
    letter.is_hidden = is_hidden;
    letter.mark = mark();
    // codes is both the number of items that the glyph takes and the step to the next one: gids 5,
    // -1, -1, 8 give a step of 3, then of 1. The continue below takes the same step.
    for (int i = 0, codes = 1; i < span->len; i += codes) {
      // A glyph that stands for several letters has its codes behind it.
      for (codes = 1; i + codes < span->len && span->items[i + codes].gid < 0;) ++codes;
      if (span->items[i].gid < 0 || contents_.letters.size() >= kMost) continue;
      // The span's matrix gives size and slant, the item gives the place; the product is in pixels
      // of the page.
      fz_matrix placed = span->trm;
      placed.e = span->items[i].x;
      placed.f = span->items[i].y;
      placed = fz_concat(placed, matrix);
      // The root of the determinant is the scale whatever the rotation: 12 points at a zoom of 2
      // give a = 24 and d = -24, so 24 pixels.
      letter.font_size = std::sqrt(std::abs(placed.a * placed.d - placed.b * placed.c));
      letter.quarter_turns = quarter_turns_of(placed);
      add_glyph(*span, {&span->items[i], static_cast<std::size_t>(codes)}, placed, letter, window);
    }
  }
}

void Recorder::add_picture(fz_matrix matrix, bool is_opaque) {
  if (contents_.pictures.size() >= kMost) return;
  DrawnPicture picture;
  // The library draws a picture into the unit square, so the matrix alone tells where its corners
  // go.
  constexpr fz_point kCorners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
  for (std::size_t i = 0; i < picture.corners.size(); ++i) {
    const fz_point at = fz_transform_point(kCorners[i], matrix);
    picture.corners[i] = {at.x, at.y};
  }
  contents_.pictures.push_back(picture);
  if (!is_opaque) return;
  const PdfBox box = picture.box();
  // Calls come in painting order, so the letters recorded so far are those beneath the picture;
  // later ones go on top. A letter that sticks out of the box stays as it was.
  for (DrawnLetter& letter : contents_.letters) letter.is_hidden = letter.is_hidden || box.contains(letter.ink);
}

void Recorder::add_shape(const PdfBox& box, float thickness, bool is_straight, Colour colour) {
  constexpr float kThickestRule = 1.0F / 25;  // inches
  constexpr float kPointsPerInch = 72;
  if (contents_.shapes.size() >= kMost) return;
  // A stroke reaches half its thickness to either side of its path: a level line with thickness 2
  // gets a height of 2. Fills come with thickness 0.
  PdfBox drawn{box.left - thickness / 2, box.top - thickness / 2, box.right + thickness / 2,
               box.bottom + thickness / 2};
  // Rules are strokes in some files, thin boxes in others.
  const auto [narrow, wide] = std::minmax({drawn.width(), drawn.height()});
  // At zoom 1 a rule is thinner than 2.88 pixels and over eight times as long as it is thick. A
  // filled box of 200 by 2 is one, as 16 < 200; one of 200 by 30 becomes a frame.
  const bool is_rule = 8 * narrow < wide && narrow < kThickestRule * kPointsPerInch * page_.zoom;
  const ShapeKind kind = !is_straight ? ShapeKind::drawing : is_rule ? ShapeKind::rule : ShapeKind::frame;
  contents_.shapes.push_back({kind, drawn, colour});
}

Colour Recorder::colour_of(fz_colorspace* space, const float* colour, fz_color_params params) const {
  if (!space || !colour) return kBlack;
  float rgb[3] = {};
  fz_convert_color(context_, space, colour, fz_device_rgb(context_), rgb, nullptr, params);
  // Limits to 0 and 1 before rounding: 0.5 gives 128, and 1.2 gives 255. NaN fails the test part >
  // 0 as well, so it becomes 0 and doesn't reach lround.
  const auto level = [](float part) { return part > 0 ? static_cast<int>(std::lround(std::min(part, 1.F) * 255)) : 0; };
  return make_colour(level(rgb[0]), level(rgb[1]), level(rgb[2]));
}

PdfBox Recorder::window_of(fz_device* device) const {
  const fz_rect page{0, 0, static_cast<float>(page_.size.x), static_cast<float>(page_.size.y)};
  // The scissor may reach past the page, so it is cut to the page's size in pixels.
  return to_pdf_box(fz_intersect_rect(fz_device_current_scissor(context_, device), page));
}

void on_fill_text(fz_context*, fz_device* device, const fz_text* text, fz_matrix matrix, fz_colorspace* space,
                  const float* colour, float alpha, fz_color_params params) noexcept {
  Recorder& recorder = recorder_of(device);
  recorder.add_text(device, text, matrix, recorder.colour_of(space, colour, params), alpha == 0);
}
void on_stroke_text(fz_context* context, fz_device* device, const fz_text* text, const fz_stroke_state*,
                    fz_matrix matrix, fz_colorspace* space, const float* colour, float alpha,
                    fz_color_params params) noexcept {
  on_fill_text(context, device, text, matrix, space, colour, alpha, params);
}
void on_ignore_text(fz_context*, fz_device* device, const fz_text* text, fz_matrix matrix) noexcept {
  // Scans that can be searched carry their text this way, so it is recorded, but as hidden.
  recorder_of(device).add_text(device, text, matrix, kBlack, true);
}

void on_fill_image(fz_context*, fz_device* device, fz_image* image, fz_matrix matrix, float alpha,
                   fz_color_params) noexcept {
  // Hides the letters beneath only when nothing can show through: full alpha, no mask and no
  // colour that stands for transparent.
  recorder_of(device).add_picture(matrix, alpha == 1 && !image->mask && !image->use_colorkey);
}
void on_fill_image_mask(fz_context*, fz_device* device, fz_image*, fz_matrix matrix, fz_colorspace*, const float*,
                        float, fz_color_params) noexcept {
  // A stencil paints just a part of its area, so it hides no letters.
  recorder_of(device).add_picture(matrix, false);
}

/// Whether a path is nothing but straight lines along the sides of the page.
class PathWalk {
 public:
  explicit PathWalk(fz_matrix matrix) : matrix_(matrix) {}

  bool is_straight(fz_context* context, const fz_path* path) {
    // No handler for rectangles is set, so the library breaks them up into moves, lines and a
    // close, which pass the same checks.
    fz_path_walker walker{};
    walker.moveto = [](fz_context*, void* walk, float x, float y) noexcept { self(walk).move(x, y); };
    walker.lineto = [](fz_context*, void* walk, float x, float y) noexcept { self(walk).draw(x, y); };
    walker.curveto = [](fz_context*, void* walk, float, float, float, float, float, float) noexcept {
      self(walk).is_straight_ = false;
    };
    // The closing line is checked too, from the last point back to start_.
    walker.closepath = [](fz_context*, void* walk) noexcept { self(walk).go(self(walk).start_); };
    fz_walk_path(context, path, &walker, this);
    return is_straight_;
  }

 private:
  static PathWalk& self(void* walk) { return *static_cast<PathWalk*>(walk); }
  // A move draws nothing, so its direction isn't checked.
  void move(float x, float y) { at_ = start_ = fz_transform_point_xy(x, y, matrix_); }
  void draw(float x, float y) { go(fz_transform_point_xy(x, y, matrix_)); }
  void go(fz_point to) {
    constexpr float kSlack = 0.5F;
    // The points are in pixels of the page by now, so a page turned by a quarter passes too. From
    // (10, 10) to (200, 10.4) is straight; to (200, 14) is off by more than the slack both ways.
    if (std::abs(to.x - at_.x) > kSlack && std::abs(to.y - at_.y) > kSlack) is_straight_ = false;
    at_ = to;
  }

  fz_matrix matrix_;
  fz_point at_{}, start_{};
  bool is_straight_ = true;
};

void add_path(fz_context* context, fz_device* device, const fz_path* path, float thickness, fz_matrix matrix,
              Colour colour) {
  Recorder& recorder = recorder_of(device);
  // With its stroke the library's box would have room for the longest possible corners.
  const PdfBox box = to_pdf_box(fz_bound_path(context, path, nullptr, matrix)), window = recorder.window_of(device);
  const PdfBox shown{std::max(box.left, window.left), std::max(box.top, window.top), std::min(box.right, window.right),
                     std::min(box.bottom, window.bottom)};
  // Not is_empty(): a level line has a box without height and must count. When the path lies
  // outside the window, right comes before left, or bottom before top.
  const bool is_seen = shown.right >= shown.left && shown.bottom >= shown.top;
  if (is_seen) recorder.add_shape(shown, thickness, PathWalk(matrix).is_straight(context, path), colour);
}

void on_fill_path(fz_context* context, fz_device* device, const fz_path* path, int, fz_matrix matrix,
                  fz_colorspace* space, const float* colour, float alpha, fz_color_params params) noexcept {
  if (alpha > 0) add_path(context, device, path, 0, matrix, recorder_of(device).colour_of(space, colour, params));
}
void on_stroke_path(fz_context* context, fz_device* device, const fz_path* path, const fz_stroke_state* stroke,
                    fz_matrix matrix, fz_colorspace* space, const float* colour, float alpha,
                    fz_color_params params) noexcept {
  // The width is in the path's own units; the expansion is the matrix's mean scale, so a width of
  // 1 at zoom 2 is 2 pixels.
  const float thickness = stroke->linewidth * fz_matrix_expansion(matrix);
  if (alpha > 0)
    add_path(context, device, path, thickness, matrix, recorder_of(device).colour_of(space, colour, params));
}

fz_device* new_device(fz_context* ctx, Recorder* recorder) {
  // The library skips handlers that stay null, so other drawing, such as shadings, leaves no entry
  // in contents_.
  RecordingDevice* const made = fz_new_derived_device(ctx, RecordingDevice);  // the macro wants this name
  made->recorder = recorder;
  made->device.fill_text = on_fill_text;
  made->device.stroke_text = on_stroke_text;
  made->device.ignore_text = on_ignore_text;
  made->device.fill_image = on_fill_image;
  made->device.fill_image_mask = on_fill_image_mask;
  made->device.fill_path = on_fill_path;
  made->device.stroke_path = on_stroke_path;
  return &made->device;
}

// Marked contents. Text is collected: it is handed over first, or letters would come with the next mark.

void Recorder::begin_mark(std::string_view tag, pdf_obj* properties) {
  // Starts from the mark around it, so a sequence that tells nothing of itself stays with the same
  // element. A number that the structure knows goes before both this and Artifact.
  ContentMark inner = mark();
  if (tag == "Artifact") inner = {.is_artifact = true};
  pdf_obj* const number = pdf_dict_get(context_, properties, PDF_NAME(MCID));
  const ContentMark* const told =
      number ? structure_.contents(page_number_, stream_, pdf_to_int(context_, number)) : nullptr;
  marks_.push_back(told ? *told : inner);
}

void Recorder::on_begin_mark(fz_context* context, pdf_processor* processor, const char* tag) noexcept {
  processor->op_END(context, processor);
  running_->begin_mark(tag ? tag : "", nullptr);
  // The replaced handler must still run, or the library itself would miss the mark.
  running_->begin_mark_(context, processor, tag);
}

void Recorder::on_begin_properties(fz_context* context, pdf_processor* processor, const char* tag, pdf_obj* raw,
                                   pdf_obj* cooked) noexcept {
  processor->op_END(context, processor);
  running_->begin_mark(tag ? tag : "", cooked);
  running_->begin_properties_(context, processor, tag, raw, cooked);
}

void Recorder::on_end_mark(fz_context* context, pdf_processor* processor) noexcept {
  processor->op_END(context, processor);
  // A damaged stream may end more sequences than it began.
  if (!running_->marks_.empty()) running_->marks_.pop_back();
  running_->end_mark_(context, processor);
}

void Recorder::on_form(fz_context* context, pdf_processor* processor, const char* name, pdf_obj* form,
                       pdf_obj* resources) noexcept {
  // Stretches inside a form are looked up under the form's object number. A form within a form
  // puts the outer number back when it ends.
  const int around = std::exchange(running_->stream_, pdf_to_num(context, form));
  fz_try(context) running_->form_(context, processor, name, form, resources);
  // Done on failure too; otherwise later stretches would be looked up under a form that is already
  // left.
  fz_always(context) running_->stream_ = around;
  fz_catch(context) fz_rethrow(context);
}

// Once for each processor: a second time would store our own handlers as the library's, and they
// would call themselves without end.
void Recorder::watch_marks(pdf_processor* processor) {
  begin_mark_ = std::exchange(processor->op_BMC, on_begin_mark);
  begin_properties_ = std::exchange(processor->op_BDC, on_begin_properties);
  end_mark_ = std::exchange(processor->op_EMC, on_end_mark);
  form_ = std::exchange(processor->op_Do_form, on_form);
}

void Recorder::record_page(fz_device* device) {
  pdf_processor* processor = nullptr;
  // It is set inside the try and read after a possible long jump, which could otherwise find an
  // old value.
  fz_var(processor);
  fz_try(context_) {
    fz_rect area;
    fz_matrix upright;
    pdf_page_transform(context_, page_.page, &area, &upright);
    const fz_matrix matrix = fz_concat(upright, fz_scale(page_.zoom, page_.zoom));
    // Stored before anything is drawn, so a page that breaks off still has it for placed().
    contents_.matrix = {matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f};
    processor = pdf_new_run_processor(context_, device, matrix, "View", nullptr, nullptr, nullptr);
    watch_marks(processor);
    pdf_process_contents(context_, processor, page_.page->doc, pdf_page_resources(context_, page_.page),
                         pdf_page_contents(context_, page_.page), nullptr);
    pdf_close_processor(context_, processor);
  }
  fz_always(context_) pdf_drop_processor(context_, processor);
  // The error ends here, and what was recorded before it is kept.
  fz_catch(context_) {}
}

/// Notes and the fields of forms aren't part of the contents.
void Recorder::record_notes(fz_device* device) {
  const auto record = [&](pdf_annot* note) {
    fz_try(context_) {
      // Replaces the whole stack, with any marks that a broken-off page left open. The note runs
      // through a processor of the library's own, which watch_marks() hasn't touched, so this mark
      // holds for all of it.
      marks_.assign(1, structure_.object(pdf_to_num(context_, pdf_annot_obj(context_, note))));
      // Just the zoom: unlike the run processor above, this call adds the page's own transform
      // itself.
      pdf_run_annot(context_, note, device, fz_scale(page_.zoom, page_.zoom), nullptr);
    }
    // One damaged note doesn't keep the others from being recorded.
    fz_catch(context_) {}
  };
  for (pdf_annot* at = pdf_first_annot(context_, page_.page); at; at = pdf_next_annot(context_, at)) record(at);
  for (pdf_annot* at = pdf_first_widget(context_, page_.page); at; at = pdf_next_widget(context_, at)) record(at);
}

PageContents Recorder::run() {
  fz_device* device = nullptr;
  fz_var(device);
  fz_try(context_) device = new_device(context_, this);
  fz_catch(context_) return {};
  running_ = this;
  record_page(device);
  // Notes lie on top of the page, so they come second: an opaque picture in one hides the page's
  // letters beneath it.
  record_notes(device);
  running_ = nullptr;
  fz_drop_device(context_, device);
  // The add functions stop at kMost, so a list of that size may lack something. The page then
  // comes back empty and not in part.
  const bool is_told = std::max({contents_.letters.size(), contents_.pictures.size(), contents_.shapes.size()}) < kMost;
  return is_told ? std::move(contents_) : PageContents();
}

}  // namespace

PageContents record_contents(fz_context* context, const RecordedPage& page, const DocumentStructure& structure) {
  return Recorder(context, page, structure).run();
}

}  // namespace tevk

#include "host/pdf/pdf_reader.h"

#include <mupdf/fitz.h>
#include <mupdf/pdf.h>

#include <algorithm>
#include <cmath>
#include <new>
#include <optional>
#include <ranges>
#include <string_view>
#include <utility>

#include "host/pdf/content_recorder.h"
#include "host/pdf/document_structure.h"

// The library leaves a failed call by a long jump: a function with fz_try owns nothing that has a destructor, and its
// variables that change are told to fz_var.

namespace tevk {
namespace {

constexpr float kPointsPerInch = 72;
constexpr float kMostPixels = 40e6F;
constexpr std::size_t kMostKept = std::size_t{1} << 27;  // fonts and images that several pages may show

pdf_document* open_document(fz_context* context, std::span<const uint8_t> file) {
  fz_stream* stream = nullptr;
  pdf_document* document = nullptr;
  fz_var(stream);
  fz_var(document);
  fz_try(context) {
    stream = fz_open_memory(context, file.data(), file.size());
    document = pdf_open_document_with_stream(context, stream);
  }
  fz_always(context) fz_drop_stream(context, stream);
  fz_catch(context) return nullptr;
  return document;
}

bool wants_password(fz_context* context, pdf_document* document) {
  int wants = 0;
  fz_var(wants);
  fz_try(context) wants = pdf_needs_password(context, document);
  fz_catch(context) return false;
  return wants != 0;
}

/// How many pages the file says that it has.
int told_pages(fz_context* context, pdf_document* document) {
  int pages = 0;
  fz_var(pages);
  fz_try(context) pages = pdf_count_pages(context, document);
  fz_catch(context) return 0;
  return std::max(0, pages);
}

bool has_page(fz_context* context, pdf_document* document, int number) {
  bool is_there = false;
  fz_var(is_there);
  fz_try(context) is_there = pdf_lookup_page_obj(context, document, number) != nullptr;
  fz_catch(context) return false;
  return is_there;
}

struct DropPage {
  fz_context* context;
  void operator()(pdf_page* page) const { fz_drop_page(context, &page->super); }
};

using OwnedPage = std::unique_ptr<pdf_page, DropPage>;

/// Null when the page isn't there.
pdf_page* open_page(fz_context* context, pdf_document* document, int number) {
  pdf_page* page = nullptr;
  fz_var(page);
  fz_try(context) {
    // In place of a page that was lost the library gives an empty one.
    if (pdf_is_dict(context, pdf_lookup_page_obj(context, document, number))) {
      page = pdf_load_page(context, document, number);
    }
  }
  fz_catch(context) return nullptr;
  return page;
}

/// The part of a page that is shown, turned as the page wants it, in points.
fz_rect shown_area(fz_context* context, pdf_page* page) {
  fz_rect area = fz_empty_rect;
  fz_try(context) {
    fz_matrix upright;
    pdf_page_transform(context, page, &area, &upright);
    area = fz_transform_rect(area, upright);
  }
  fz_catch(context) return fz_empty_rect;
  return area;
}

/// Draws on white paper. What a damaged page shows up to its fault counts; false when it has one.
bool draw_contents(fz_context* context, pdf_page* page, float zoom, CImage& image) {
  fz_pixmap* pixels = nullptr;
  fz_device* device = nullptr;
  fz_cookie cookie{};
  fz_var(pixels);
  fz_var(device);
  fz_try(context) {
    pixels = fz_new_pixmap_with_data(context, fz_device_rgb(context), image.x_size(), image.y_size(), nullptr, 0,
                                     image.bytes_per_line(), image.row(0));
    fz_clear_pixmap_with_value(context, pixels, 0xFF);
    device = fz_new_draw_device(context, fz_scale(zoom, zoom), pixels);
    pdf_run_page(context, page, device, fz_identity, &cookie);
    fz_close_device(context, device);
  }
  fz_always(context) {
    fz_drop_device(context, device);
    fz_drop_pixmap(context, pixels);
  }
  fz_catch(context) return false;
  return cookie.errors == 0;
}

/// Half the memory and time when nothing on the page is coloured.
CImage without_needless_colours(CImage image) {
  const std::span<const uint8_t> rgb = image.data();
  for (std::size_t i = 0; i < rgb.size(); i += 3) {
    if (rgb[i] != rgb[i + 1] || rgb[i] != rgb[i + 2]) return image;
  }
  CImage grey(image.x_size(), image.y_size(), 8, image.x_resolution(), image.y_resolution());
  for (std::size_t i = 0; i < grey.data().size(); ++i) grey.data()[i] = rgb[3 * i];
  return grey;
}

int to_pixels(float points, float resolution) {
  constexpr float kRounding = 0.001F;
  return std::max(1, static_cast<int>(std::ceil(points * resolution / kPointsPerInch - kRounding)));
}

/// A page with the size that it is told to have.
struct ShownPage {
  OwnedPage page;               // null for a page that shows nothing
  float width = 0, height = 0;  // points
  float resolution = 0;

  I2COORD size() const { return {to_pixels(width, resolution), to_pixels(height, resolution)}; }
};

ShownPage open_shown_page(fz_context* context, pdf_document* document, int number) {
  OwnedPage page(open_page(context, document, number), {context});
  if (!page) return {};
  const fz_rect area = shown_area(context, page.get());
  const float width = area.x1 - area.x0, height = area.y1 - area.y0;
  if (!(width > 0 && height > 0)) return {};
  const float longest = std::max(width, height);
  return {std::move(page), width, height,
          std::min<float>(kDefaultResolution, kMaxImageSide * kPointsPerInch / longest)};
}

/// Writers end their files with a mark; some programs add a little behind it.
bool has_end_mark(std::span<const uint8_t> file) {
  constexpr std::string_view kEnd = "%%EOF";
  const std::span<const uint8_t> tail = file.last(std::min<std::size_t>(file.size(), 1024));
  return !std::ranges::search(tail, kEnd).empty();
}

}  // namespace

struct PdfReader::Document {
  Document() : context(fz_new_context(nullptr, nullptr, kMostKept)) {
    if (!context) throw std::bad_alloc();
    fz_set_warning_callback(context, judge_warning, this);
    fz_set_error_callback(context, ignore_error, nullptr);
  }
  Document(const Document&) = delete;
  ~Document() {
    pdf_drop_document(context, file);
    fz_drop_context(context);
  }

  /// What lacks of an image is filled up, and only a warning tells.
  static void judge_warning(void* self, const char* message) {
    if (std::string_view(message) == "padding truncated image") static_cast<Document*>(self)->lacks_pixels = true;
  }
  static void ignore_error(void*, const char*) {}

  bool lacks_pixels = false;
  fz_context* context;
  pdf_document* file = nullptr;
  std::optional<DocumentStructure> structure;  // read with the first page that is asked for its text
};

PdfReader::PdfReader(std::span<const uint8_t> file) : document_(std::make_unique<Document>()) {
  fz_context* const context = document_->context;
  pdf_document* const document = document_->file = open_document(context, file);
  if (!document) return;
  if (wants_password(context, document)) {
    state_ = PdfState::locked;
    return;
  }
  const auto told = std::views::iota(0, told_pages(context, document));
  const auto is_there = [&](int number) { return has_page(context, document, number); };
  pages_ = static_cast<int>(std::ranges::partition_point(told, is_there) - told.begin());
  may_lack_pages_ = pages_ < std::ssize(told) || (pdf_was_repaired(context, document) && !has_end_mark(file));
  if (pages_ > 0) state_ = PdfState::readable;
}

PdfReader::~PdfReader() = default;

DrawnPage PdfReader::draw(int number) {
  fz_context* const context = document_->context;
  const ShownPage shown = open_shown_page(context, document_->file, number);
  if (!shown.page) return {};
  const float drawn = std::min(shown.resolution, kPointsPerInch * std::sqrt(kMostPixels / shown.width / shown.height));
  const int resolution = std::max(1, static_cast<int>(std::lround(drawn)));
  CImage image(to_pixels(shown.width, drawn), to_pixels(shown.height, drawn), 24, resolution, resolution);
  document_->lacks_pixels = false;
  const bool is_drawn = draw_contents(context, shown.page.get(), drawn / kPointsPerInch, image);
  fz_flush_warnings(context);  // a repeated one isn't told otherwise
  return {.image = without_needless_colours(std::move(image)),
          .size = shown.size(),
          .is_whole = is_drawn && !document_->lacks_pixels};
}

PageText PdfReader::text(int number) {
  fz_context* const context = document_->context;
  const ShownPage shown = open_shown_page(context, document_->file, number);
  if (!shown.page) return {};
  if (!document_->structure) document_->structure.emplace().read(context, document_->file);
  const DocumentStructure& structure = *document_->structure;
  const RecordedPage recorded{shown.page.get(), shown.resolution / kPointsPerInch, shown.size()};
  return make_page_text(record_contents(context, recorded, structure), structure.elements(), recorded.size);
}

}  // namespace tevk

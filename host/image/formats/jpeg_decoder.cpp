#include <cstdio>
// jpeglib.h needs the line above.
#include <jerror.h>
#include <jpeglib.h>

#include <algorithm>
#include <csetjmp>
#include <string_view>
#include <vector>

#include "host/image/formats/camera_mark.h"
#include "host/image/formats/decoders.h"
#include "host/image/formats/page_rows.h"

namespace tevk {
namespace {

constexpr double kCentimetresPerInch = 2.54;
constexpr int kExifMarker = JPEG_APP0 + 1;  // other data use it too

// libjpeg leaves a failed call by a long jump: no function between setjmp and the call may own anything.
class JpegReader {
 public:
  explicit JpegReader(std::span<const uint8_t> file) {
    state_.err = jpeg_std_error(&errors_);
    state_.client_data = this;
    errors_.error_exit = fail;
    errors_.emit_message = judge_warning;
    ready_ = open(file);
  }
  JpegReader(const JpegReader&) = delete;
  ~JpegReader() { jpeg_destroy_decompress(&state_); }

  bool read_header() {
    if (!ready_ || setjmp(escape_)) return false;
    jpeg_save_markers(&state_, kExifMarker, 0xFFFF);
    jpeg_read_header(&state_, TRUE);
    if (state_.num_components == 4) {
      state_.out_color_space = JCS_CMYK;
    } else {
      state_.out_color_space = state_.num_components == 1 ? JCS_GRAYSCALE : JCS_RGB;
    }
    return true;
  }

  /// The decoder reduces by itself, which also spares it work.
  bool start(int reduction) {
    if (setjmp(escape_)) return false;
    state_.scale_num = 1;
    state_.scale_denom = static_cast<unsigned>(reduction);
    return jpeg_start_decompress(&state_);
  }

  bool read_row(uint8_t* row) {
    if (setjmp(escape_)) return false;
    return jpeg_read_scanlines(&state_, &row, 1) == 1 && !lacks_most();
  }

  int width() const { return static_cast<int>(state_.image_width); }
  int height() const { return static_cast<int>(state_.image_height); }
  int output_width() const { return static_cast<int>(state_.output_width); }
  int output_height() const { return static_cast<int>(state_.output_height); }
  /// All of them are kept until the last one has come.
  bool has_several_scans() { return jpeg_has_multiple_scans(&state_); }
  int components() const { return state_.num_components; }
  /// Programs of one vendor store four-colour images with 255 for no ink, and say so by a marker.
  bool is_inverted_cmyk() const { return state_.saw_Adobe_marker; }
  std::span<const uint8_t> exif() const {
    for (const jpeg_marker_struct* marker = state_.marker_list; marker; marker = marker->next) {
      constexpr std::string_view kName = "Exif";
      const std::span<const uint8_t> data(marker->data, marker->data_length);
      if (data.size() > kName.size() && std::equal(kName.begin(), kName.end(), data.begin())) return data;
    }
    return {};
  }
  int dots_per_inch(int density) const {
    if (!state_.saw_JFIF_marker || state_.density_unit == 0) return 0;
    return state_.density_unit == 1 ? density : static_cast<int>(density * kCentimetresPerInch + 0.5);
  }
  int x_resolution() const { return dots_per_inch(state_.X_density); }
  int y_resolution() const { return dots_per_inch(state_.Y_density); }

 private:
  /// Arithmetic codes may leave out white rows at the end. More than a sheet of them was never there.
  bool lacks_most() const {
    const int64_t rows = state_.output_height - state_.output_scanline;
    return state_.arith_code && state_.unread_marker == JPEG_EOI &&
           rows * state_.image_width * state_.scale_denom > kMostPagePixels;
  }

  bool open(std::span<const uint8_t> file) {
    if (setjmp(escape_)) return false;
    jpeg_create_decompress(&state_);
    jpeg_mem_src(&state_, file.data(), file.size());
    state_.src->fill_input_buffer = supply_end_marker;
    return true;
  }

  [[noreturn]] static void fail(j_common_ptr state) {
    std::longjmp(static_cast<JpegReader*>(state->client_data)->escape_, 1);
  }

  /// Warnings that mean lost pixels end the decoding; stray bytes between the parts don't matter.
  static void judge_warning(j_common_ptr state, int level) {
    if (level >= 0) return;
    switch (state->err->msg_code) {
      case JWRN_HIT_MARKER:
      case JWRN_HUFF_BAD_CODE:
      case JWRN_MUST_RESYNC:
        fail(state);
    }
  }

  /// Some files lack nothing but the end marker. When pixels are missing too, the decoder warns of it.
  static boolean supply_end_marker(j_decompress_ptr state) {
    static constexpr JOCTET kEnd[] = {0xFF, JPEG_EOI};
    state->src->next_input_byte = kEnd;
    state->src->bytes_in_buffer = sizeof kEnd;
    return TRUE;
  }

  jpeg_decompress_struct state_{};
  jpeg_error_mgr errors_{};
  std::jmp_buf escape_;
  bool ready_ = false;
};

void cmyk_to_rgb(const uint8_t* cmyk, uint8_t* rgb, int width, bool inverted) {
  const int flip = inverted ? 0 : 0xFF;
  for (int x = 0; x < width; ++x, cmyk += 4) {
    for (int i = 0; i < 3; ++i) *rgb++ = static_cast<uint8_t>((cmyk[i] ^ flip) * (cmyk[3] ^ flip) / 255);
  }
}

}  // namespace

DecodedPage decode_jpeg(std::span<const uint8_t> file) {
  JpegReader reader(file);
  if (!reader.read_header()) throw damaged_file();
  const int width = reader.width();
  const int height = reader.height();
  require_page_size(width, height, 8, file.size());
  const int reduction = page_reduction(width, height, 8);
  if (reduction > 1 && reader.has_several_scans()) throw FileFault("is too large for a page in several scans");
  if (!reader.start(reduction)) throw damaged_file();
  CImage image = CImage::unwritten(reader.output_width(), reader.output_height(), reader.components() == 1 ? 8 : 24,
                                   reader.x_resolution() / reduction, reader.y_resolution() / reduction);
  std::vector<uint8_t> cmyk(reader.components() == 4 ? 4 * image.x_size() : 0);
  for (int y = 0; y < image.y_size(); ++y) {
    if (!reader.read_row(cmyk.empty() ? image.row(y) : cmyk.data())) throw damaged_file();
    if (!cmyk.empty()) cmyk_to_rgb(cmyk.data(), image.row(y), image.x_size(), reader.is_inverted_cmyk());
  }
  return shown_upright({std::move(image), {width, height}}, camera_mark(reader.exif()));
}

}  // namespace tevk

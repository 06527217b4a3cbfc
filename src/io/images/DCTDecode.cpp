// JPEG by libjpeg, which reads the source's windows in place and writes each row straight into this filter's buffer.
#include <algorithm>
#include <cstring>
#include <utility>

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"
#include "io/images/JpegErrors.h"

namespace qox::Filters {
namespace {

constexpr long kMaxMemory = 1L << 30;  // a progressive image is held whole
constexpr int kMaxScans = 500;         // each costs a pass over the whole image, however short its data
constexpr JOCTET kEndOfImage[] = {0xFF, JPEG_EOI};

// A negative transform means that none was stated, which counts as 1 for three components and as 0
// for four: -1 gives YCbCr or plain CMYK. Other counts keep the space that libjpeg found.
J_COLOR_SPACE CodedColorSpace(const jpeg_decompress_struct& info, int color_transform) {
  if (color_transform < 0) color_transform = info.num_components == 3;
  switch (info.num_components) {
    case 3:
      return color_transform ? JCS_YCbCr : JCS_RGB;
    case 4:
      return color_transform ? JCS_YCCK : JCS_CMYK;
    default:
      return info.jpeg_color_space;
  }
}

}  // namespace

// Is itself libjpeg's source manager, so the hooks get back to it by casting info->src. Windows of
// the source are on loan: they are consumed when libjpeg is done with them, not when it gets them.
struct DCTDecode::Decoder : jpeg_source_mgr {
  Decoder(Filter& from, int transform);
  ~Decoder() { jpeg_destroy_decompress(&info); }

  // Runs a call of libjpeg, whose failure becomes an exception.
  template <class Call>
  void Run(Call call) {
    if (errors.Try(call)) return;
    errors.RethrowCaught();
    QOX_FAIL("%s", errors.message);
  }

  void SkipToImage();
  void ReturnWindow(size_t used);
  void NextWindow();
  void Skip(size_t n);

  Filter& source;
  const int color_transform;
  size_t window = 0;  // the bytes of the source's window that libjpeg was given
  JpegErrors errors;
  jpeg_progress_mgr progress{};
  jpeg_decompress_struct info{};
};

DCTDecode::Decoder::Decoder(Filter& from, int transform) : jpeg_source_mgr{}, source(from), color_transform(transform) {
  info.err = errors.Install();
  info.client_data = &errors;
  // This clears the struct except for err and client_data, so src, progress and the memory limit
  // have to be set after it.
  Run([this] { jpeg_create_decompress(&info); });

  init_source = [](j_decompress_ptr) {};
  // TRUE each time, as NextWindow has bytes to give even at the end of the source; libjpeg is
  // never suspended.
  fill_input_buffer = [](j_decompress_ptr info) -> boolean {
    static_cast<Decoder*>(info->src)->NextWindow();
    return TRUE;
  };
  skip_input_data = [](j_decompress_ptr info, long n) {
    if (n > 0) static_cast<Decoder*>(info->src)->Skip(n);
  };
  resync_to_restart = jpeg_resync_to_restart;
  term_source = [](j_decompress_ptr info) {
    Decoder& self = *static_cast<Decoder*>(info->src);
    // Bytes that libjpeg has not read stay in the source. While it reads from kEndOfImage, window
    // is 0 and min keeps the difference from wrapping round.
    self.ReturnWindow(self.window - std::min(self.window, self.bytes_in_buffer));
  };
  info.src = this;

  progress.progress_monitor = [](j_common_ptr common) {
    JpegErrors& errors = *static_cast<JpegErrors*>(common->client_data);
    if (reinterpret_cast<j_decompress_ptr>(common)->input_scan_number <= kMaxScans) return;
    std::strcpy(errors.message, "Too many scans");
    errors.Fail();
  };
  info.progress = &progress;
  info.mem->max_memory_to_use = kMaxMemory;
}

// Drops what stands before the image in the first window.
void DCTDecode::Decoder::SkipToImage() {
  const size_t size = source.Size();
  if (size < 2) return;
  const unsigned char* begin = source.Begin();
  const unsigned char* p = begin;
  while (p != begin + size - 1 && !(p[0] == 0xFF && p[1] == 0xD8)) ++p;
  // Three stray bytes before FF D8 are consumed. Without that pair all but the last byte goes, as
  // that one may be an FF whose D8 opens the next window.
  source.Consume(p - begin);
}

void DCTDecode::Decoder::ReturnWindow(size_t used) {
  // The exchange marks the window as returned before Consume runs, so a second call, or one after
  // Consume threw, does nothing.
  if (std::exchange(window, 0)) errors.CallBack([&] { source.Consume(used); });
}

void DCTDecode::Decoder::NextWindow() {
  ReturnWindow(window);
  errors.CallBack([this] {
    window = source.Size();
    // An empty source yields an end-of-image marker, so that libjpeg finishes with what it has.
    next_input_byte = window ? source.Begin() : kEndOfImage;
  });
  bytes_in_buffer = window ? window : sizeof kEndOfImage;
}

void DCTDecode::Decoder::Skip(size_t n) {
  while (n > bytes_in_buffer) {
    n -= bytes_in_buffer;
    NextWindow();
    // At the end of the data the rest of the skip is dropped; otherwise the loop would eat the end
    // marker again and again.
    if (!window) return;
  }
  next_input_byte += n;
  bytes_in_buffer -= n;
}

DCTDecode::DCTDecode(std::unique_ptr<Filter> source, int color_transform) : BufFilter(std::move(source), 0, true) {
  m_decoder = std::make_unique<Decoder>(*m_attached, color_transform);
}

DCTDecode::~DCTDecode() = default;

int DCTDecode::GetNumComponents() const { return m_decoder->info.output_components; }
uint32_t DCTDecode::GetWidth() const { return m_decoder->info.output_width; }

void DCTDecode::Initialize() {
  jpeg_decompress_struct& info = m_decoder->info;
  m_decoder->SkipToImage();
  m_finished = true;  // unless all goes well
  m_decoder->Run([&info] {
    jpeg_read_header(&info, TRUE);
    jpeg_calc_output_dimensions(&info);
  });
  // An Adobe marker wins over the argument. The change has to come before jpeg_start_decompress,
  // which picks the colour conversion.
  if (!info.saw_Adobe_marker) info.jpeg_color_space = CodedColorSpace(info, m_decoder->color_transform);
  info.do_fancy_upsampling = FALSE;
  m_initialized = true;
  m_finished = false;
}

void DCTDecode::Halve(int times) {
  jpeg_decompress_struct& info = m_decoder->info;
  info.scale_num = 1;
  // With 3 the scale is 1/8. The dimensions are computed anew for GetWidth, and Start sizes the
  // row by them.
  info.scale_denom = 1u << times;
  m_decoder->Run([&info] { jpeg_calc_output_dimensions(&info); });
}

void DCTDecode::Start() {
  jpeg_decompress_struct& info = m_decoder->info;
  m_decoder->Run([&info] { jpeg_start_decompress(&info); });
  const size_t row_size = static_cast<size_t>(info.output_width) * info.output_components;
  unsigned char* row = new unsigned char[row_size];
  delete[] std::exchange(mp_buf_begin, row);
  m_buf_size = row_size;
  mp_buf_end = row + row_size;
  Reset();
  m_started = true;
}

size_t DCTDecode::Process() {
  if (!m_initialized && !m_finished) Initialize();
  if (m_finished) return 0;
  jpeg_decompress_struct& info = m_decoder->info;
  // Set while libjpeg runs, so that after an exception further reads give 0 instead of entering it
  // again.
  m_finished = true;
  if (!m_started) Start();
  if (info.output_scanline >= info.output_height) {
    // Ends in term_source, which hands back the last window; m_finished stays true.
    m_decoder->Run([&info] { jpeg_finish_decompress(&info); });
    return 0;
  }
  m_decoder->Run([this, &info] { jpeg_read_scanlines(&info, &mp_buf_begin, 1); });
  m_finished = false;
  return m_buf_size;
}

}  // namespace qox::Filters

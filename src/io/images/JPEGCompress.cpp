// JPEG by libjpeg, written straight into the output's windows.
#include <algorithm>
#include <vector>

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"
#include "io/images/JpegErrors.h"

namespace qox::Filters::JPEG {
namespace {

struct Input {
  int components;
  J_COLOR_SPACE color_space;
};

Input DescribeInput(int color_kind) {
  switch (color_kind) {
    case e_gray:
      return {1, JCS_GRAYSCALE};
    case e_rgb:
      return {3, JCS_RGB};
    case e_cmyk:
      return {4, JCS_CMYK};
    default:
      return {0, JCS_UNKNOWN};  // which libjpeg refuses
  }
}

// The object is itself the destination manager of libjpeg, so the callbacks find it again by a
// cast of info->dest. As libjpeg keeps that pointer, the object must not move.
class Compressor : jpeg_destination_mgr {
public:
  explicit Compressor(Filter& output);
  ~Compressor() { jpeg_destroy_compress(&info); }

  // Calls into libjpeg that can fail go through here. What a callback caught is raised first; the
  // general message serves only when nothing came of that.
  template <class Call>
  void Run(Call call) {
    const bool err = !m_errors.Try(call);
    if (!err) return;
    m_errors.RethrowCaught();
    QOX_REQUIRE_AS("!err", false, "An error encountered during JPEG compression");
  }

  jpeg_compress_struct info{};

private:
  // libjpeg has no word for a sink that is full, and would write on.
  void TakeWindow(size_t written) {
    // Exceptions of the output must not unwind through the C frames of libjpeg, so its calls are
    // wrapped. m_window keeps the full size, because libjpeg counts free_in_buffer down as it
    // writes.
    m_errors.CallBack([&] {
      if (written) m_output.Consume(written);
      m_window = free_in_buffer = m_output.Size();
      next_output_byte = m_output.Begin();
    });
    if (!m_window) m_errors.Fail();
  }

  Filter& m_output;
  size_t m_window = 0;
  JpegErrors m_errors;
};

Compressor::Compressor(Filter& output) : jpeg_destination_mgr{}, m_output(output) {
  info.err = m_errors.Install();
  info.client_data = &m_errors;
  // This call clears the structure except for err and client_data, so those two can be set before
  // it, but dest only after.
  Run([this] { jpeg_create_compress(&info); });

  init_destination = [](j_compress_ptr info) { static_cast<Compressor*>(info->dest)->TakeWindow(0); };
  empty_output_buffer = [](j_compress_ptr info) -> boolean {
    Compressor& self = *static_cast<Compressor*>(info->dest);
    // libjpeg calls this when the window is full and does not keep free_in_buffer up to date for
    // it, so the whole window is consumed.
    self.TakeWindow(self.m_window);
    return TRUE;
  };
  term_destination = [](j_compress_ptr info) {
    Compressor& self = *static_cast<Compressor*>(info->dest);
    // The last window is only partly filled: of 4096 bytes with 1000 still free, 3096 are
    // consumed.
    self.m_errors.CallBack([&] { self.m_output.Consume(self.m_window - self.free_in_buffer); });
  };
  info.dest = this;
}

}  // namespace

void JPEGCompress(Filter& output, FilterReader& source, uint32_t height, uint32_t width, size_t row_bytes,
                  int color_kind, int quality, double resolution, bool progressive) {
  const Input input = DescribeInput(color_kind);
  Compressor compressor(output);
  jpeg_compress_struct& info = compressor.info;
  info.image_width = width;
  info.image_height = height;
  info.input_components = input.components;
  info.in_color_space = input.color_space;
  compressor.Run([&] {
    // The defaults depend on in_color_space, which is therefore set above, and they overwrite
    // density, quality and scan script, so the choices of the caller come after.
    jpeg_set_defaults(&info);
    if (resolution > 0) {
      info.density_unit = 1;
      // The density fields have 16 bits, so larger values are capped; a fraction is dropped, 72.9
      // becoming 72.
      info.X_density = info.Y_density = static_cast<UINT16>(std::min(resolution, 65535.0));
    }
    // A negative quality keeps the default of libjpeg.
    if (quality >= 0) jpeg_set_quality(&info, quality, TRUE);
    if (progressive) jpeg_simple_progression(&info);
    jpeg_start_compress(&info, TRUE);
  });

  // Large enough for what libjpeg reads, even when row_bytes is less than the width times the
  // components.
  std::vector<unsigned char> row(std::max(row_bytes, static_cast<size_t>(width) * input.components));
  while (info.next_scanline < height) {
    source.Read(row.data(), row_bytes);
    compressor.Run([&info, samples = row.data()]() mutable { jpeg_write_scanlines(&info, &samples, 1); });
  }
  // Finishing calls term_destination, which consumes the last bytes; only then does flushing the
  // output pass on everything.
  compressor.Run([&info] { jpeg_finish_compress(&info); });
  output.FlushAll();
}

}  // namespace qox::Filters::JPEG

// bench_images FILE.jpg: JPEG through the filter against libjpeg itself, from memory
#include <cstdio>

#include <jpeglib.h>

#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "Ratio.h"
#include "io/images/ImageCodecs.h"

using namespace qox::Filters;

namespace {

// Hands each row to `use`, from one buffer.
template <class Use>
void DecodePlainly(const std::string& file, Use use) {
  // info keeps a pointer to errors, so both must live until jpeg_destroy_decompress.
  jpeg_decompress_struct info;
  jpeg_error_mgr errors;
  info.err = jpeg_std_error(&errors);
  // The empty handler keeps libjpeg's messages off stderr. A fatal error still goes to the
  // standard error_exit, which ends the process.
  errors.output_message = [](j_common_ptr) {};
  jpeg_create_decompress(&info);
  jpeg_mem_src(&info, reinterpret_cast<const unsigned char*>(file.data()), file.size());
  jpeg_read_header(&info, TRUE);
  // libjpeg smooths subsampled chroma by default. Plain replication gives other sample values, and
  // main compares the samples byte for byte.
  info.do_fancy_upsampling = FALSE;
  jpeg_start_decompress(&info);
  // output_width and output_components are settled by jpeg_start_decompress, so the row can't be
  // sized earlier.
  std::vector<unsigned char> row(info.output_width * info.output_components);
  // jpeg_read_scanlines advances output_scanline itself, so the loop has no step of its own.
  for (unsigned char* samples = row.data(); info.output_scanline < info.output_height;) {
    jpeg_read_scanlines(&info, &samples, 1);
    use(samples, row.size());
  }
  jpeg_destroy_decompress(&info);
}

// Takes whatever the filter has ready: Size() bytes at Begin(), handed on and then consumed, until
// Size() is 0. The pieces need not be rows.
template <class Use>
void Decode(const std::string& file, Use use) {
  DCTDecode decoder(
      std::make_unique<ExtBufInputFilter>(reinterpret_cast<const unsigned char*>(file.data()), file.size()));
  while (const size_t n = decoder.Size()) {
    use(decoder.Begin(), n);
    decoder.Consume(n);
  }
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) return 1;
  std::ifstream in(argv[1], std::ios::binary);
  const std::string file{std::istreambuf_iterator<char>(in), {}};
  std::string ours, plain;
  Decode(file, [&](const unsigned char* row, size_t n) { ours.append(row, row + n); });
  DecodePlainly(file, [&](const unsigned char* row, size_t n) { plain.append(row, row + n); });
  // Compared before the timing, as a ratio between decoders that give different samples would mean
  // nothing.
  if (ours != plain) return std::puts("the samples differ"), 1;
  const auto ignore = [](const unsigned char*, size_t) {};
  PrintRatio(
      "DCTDecode", [&] { Decode(file, ignore); }, [&] { DecodePlainly(file, ignore); });
}

// TIFF by libtiff, whose file is a FilterWriter and the filter below it. Errors of libtiff and exceptions of the
// filter wait until libtiff has been left.
#include <tiffio.h>

#include <algorithm>
#include <exception>
#include <utility>

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"

namespace qox::Filters::TIF {

// libtiff keeps the address of this object as its file handle, so it must stay where it was made.
// The callbacks run through Access, which turns exceptions into the failure values of libtiff;
// Check throws them again once libtiff has returned. Fields come before the rows of a page, and
// Close comes last: without it the file is given up as incomplete.
class TIFFFile {
public:
  explicit TIFFFile(FilterWriter& writer);
  ~TIFFFile();

  template <class... Values>
  void Set(uint32_t tag, Values... values) {
    // The values pass through C varargs, so their types must be exactly those libtiff expects for
    // the tag; nothing converts or checks them.
    Check(TIFFSetField(m_tif, tag, values...) == 1);
  }
  void SetImage(uint32_t width, uint32_t height, int bits_per_sample, int samples_per_pixel, int photometric);
  void SetImage(uint32_t width, uint32_t height, int bits_per_sample, int color_kind, const unsigned char* palette,
                Resolution resolution);
  void SetResolution(bool is_known, Resolution resolution);

  size_t RowSize() const { return TIFFScanlineSize64(m_tif); }
  void WriteRow(const unsigned char* row) {
    Check(TIFFWriteScanline(m_tif, const_cast<unsigned char*>(row), m_row++, 0) == 1);
  }
  void EndPage() {
    Check(TIFFWriteDirectory(m_tif) == 1);
    // The next page starts without fields, so they have to be set again before its first row.
    m_row = 0;
  }
  void Close();

private:
  static TIFFFile& Of(thandle_t handle) { return *static_cast<TIFFFile*>(handle); }

  // Runs a step of the file access. Once one has failed, no more is tried.
  template <class Result, class Step>
  Result Access(Result on_failure, Step step) noexcept {
    if (m_failed) return on_failure;
    try {
      return step();
    } catch (...) {
      // The exception must not travel through the C frames of libtiff, so it is kept here for
      // Check.
      m_caught = std::current_exception();
      m_failed = true;
      return on_failure;
    }
  }

  void Check(bool done);
  TIFF* Open();
  tmsize_t ReadBack(unsigned char* data, size_t size);

  FilterWriter& m_writer;
  std::exception_ptr m_caught;
  bool m_failed = false;
  uint32_t m_row = 0;
  // Declared last: Open, which initialises it, already lets libtiff call back into this object,
  // and the callbacks use the members above.
  TIFF* m_tif;
};

TIFFFile::TIFFFile(FilterWriter& writer) : m_writer(writer), m_tif(Open()) {
  // When this constructor throws, the destructor does not run; there is no open file to close
  // then.
  if (m_tif) return;
  if (m_caught) std::rethrow_exception(m_caught);
  QOX_REQUIRE_AS("tif", false, "TIFFCompress: Failed to open the image.");
}

TIFFFile::~TIFFFile() {
  if (!m_tif) return;
  m_failed = true;  // an incomplete file gets no directory
  // This frees the memory of libtiff. What it still tries to write ends in Access, so nothing
  // reaches the writer and nothing is thrown.
  TIFFClose(m_tif);
}

TIFF* TIFFFile::Open() {
  const auto read = [](thandle_t handle, void* data, tmsize_t size) {
    TIFFFile& self = Of(handle);
    return self.Access<tmsize_t>(-1, [&] { return self.ReadBack(static_cast<unsigned char*>(data), size); });
  };
  const auto write = [](thandle_t handle, void* data, tmsize_t size) {
    TIFFFile& self = Of(handle);
    return self.Access<tmsize_t>(
        -1, [&] { return self.m_writer.WriteBuffer(static_cast<const unsigned char*>(data), size); });
  };
  const auto seek = [](thandle_t handle, toff_t offset, int whence) {
    TIFFFile& self = Of(handle);
    return self.Access<toff_t>(-1, [&] {
      // Buffered bytes belong to the position before the move, so they have to go out first.
      self.m_writer.FlushAll();
      self.m_writer.Seek(offset, whence == SEEK_SET   ? Filter::e_begin
                                 : whence == SEEK_CUR ? Filter::e_cur
                                                      : Filter::e_end);
      return self.m_writer.Tell();
    });
  };
  const auto close = [](thandle_t handle) {
    TIFFFile& self = Of(handle);
    // libtiff expects 0 for success.
    return self.Access<int>(-1, [&] { return self.m_writer.FlushAll(), 0; });
  };
  const auto size = [](thandle_t handle) {
    TIFFFile& self = Of(handle);
    return self.Access<toff_t>(0, [&] {
      // Bytes still in the writer's buffer would be missing from the size of the filter below.
      self.m_writer.Flush();
      return GetFilterSize(*self.m_writer.GetAttachedFilter());
    });
  };
  // 0 tells libtiff that the file cannot be mapped, so it uses the read callback.
  const auto no_map = [](thandle_t, void**, toff_t*) { return 0; };
  const auto no_unmap = [](thandle_t, void*, toff_t) {};
  // 1 means that the message is dealt with, which keeps the global handlers of libtiff quiet.
  // Failures still show in the return values that Check gets.
  const auto say_nothing = [](TIFF*, void*, const char*, const char*, va_list) { return 1; };

  const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(),
                                                                                 TIFFOpenOptionsFree);
  TIFFOpenOptionsSetErrorHandlerExtR(options.get(), say_nothing, nullptr);
  TIFFOpenOptionsSetWarningHandlerExtR(options.get(), say_nothing, nullptr);
  // The name serves for messages only; the access goes through the callbacks.
  return TIFFClientOpenExt("inmemory.tif", "w", this, read, write, seek, close, size, no_map, no_unmap, options.get());
}

// libtiff reads what it wrote to link the pages.
tmsize_t TIFFFile::ReadBack(unsigned char* data, size_t size) {
  Filter* internalFilter = m_writer.GetAttachedFilter();
  QOX_REQUIRE_AS("internalFilter != nullptr", internalFilter != nullptr, "Internal filter cannot be nullptr");
  const ptrdiff_t position = m_writer.Tell();
  // The filter is turned to reading and back to writing, and each turn is followed by a seek.
  // Reading 2 bytes at position 100 leaves it at 102, as a file would, so the next access goes on
  // from there.
  internalFilter->SetReadMode(true);
  internalFilter->Seek(position, Filter::e_begin);
  const size_t done = FilterReader(*internalFilter).Read(data, size);
  internalFilter->SetReadMode(false);
  internalFilter->Seek(position + done, Filter::e_begin);
  return done;
}

void TIFFFile::Check(bool done) {
  if (done) return;
  // The exchange makes sure that an exception is thrown once. m_failed stays set, so later
  // accesses fail all the same.
  if (m_caught) std::rethrow_exception(std::exchange(m_caught, nullptr));
  QOX_FAIL("%s", "");
}

void TIFFFile::Close() {
  // TIFFClose returns no result, so the flush comes first to show errors while they can be
  // reported. If it fails, the destructor still closes the file.
  Check(TIFFFlush(m_tif) == 1);
  // m_tif is null before TIFFClose runs, so the destructor does not close a second time when the
  // next check throws.
  TIFFClose(std::exchange(m_tif, nullptr));
  // Catches a failed access during TIFFClose itself, such as that of the last write.
  Check(!m_failed);
  m_writer.FlushAll();
}

void TIFFFile::SetImage(uint32_t width, uint32_t height, int bits_per_sample, int samples_per_pixel, int photometric) {
  Set(TIFFTAG_IMAGEWIDTH, width);
  Set(TIFFTAG_IMAGELENGTH, height);
  Set(TIFFTAG_BITSPERSAMPLE, bits_per_sample);
  Set(TIFFTAG_SAMPLESPERPIXEL, samples_per_pixel);
  Set(TIFFTAG_PHOTOMETRIC, photometric);
  Set(TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT);
  Set(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
  // libtiff works this out from the size of a row, so width, depth, samples and planar layout must
  // be set before.
  Set(TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(m_tif, 0));
}

void TIFFFile::SetImage(uint32_t width, uint32_t height, int bits_per_sample, int color_kind,
                        const unsigned char* palette, Resolution resolution) {
  struct Samples {
    int per_pixel;
    int photometric;
  };
  // Indexed by color_kind, so the entries must keep the order of those numbers, and a new kind
  // needs an entry here.
  static constexpr Samples kSamples[] = {{1, PHOTOMETRIC_MINISBLACK}, {2, PHOTOMETRIC_MINISBLACK},
                                         {3, PHOTOMETRIC_RGB},        {4, PHOTOMETRIC_RGB},
                                         {4, PHOTOMETRIC_SEPARATED},  {1, PHOTOMETRIC_PALETTE}};
  const bool is_known_kind = color_kind >= 0 && color_kind < static_cast<int>(std::size(kSamples));
  const Samples samples = is_known_kind ? kSamples[color_kind] : Samples{0, PHOTOMETRIC_RGB};  // which libtiff refuses
  SetImage(width, height, bits_per_sample, samples.per_pixel, samples.photometric);
  // Group 4 codes one bit per pixel. A palette image of 1 bit has one sample too, so it also
  // counts as a fax.
  const bool is_fax = bits_per_sample == 1 && samples.per_pixel == 1;
  Set(TIFFTAG_COMPRESSION, is_fax ? COMPRESSION_CCITTFAX4 : COMPRESSION_LZW);

  // One direction alone is not enough: 300 by 0 is written as 0 by 0 without a unit.
  const bool has_resolution = resolution.x > 0 && resolution.y > 0;
  SetResolution(has_resolution, has_resolution ? resolution : Resolution{0, 0});
  if (color_kind == e_gray_alpha || color_kind == e_rgba) {
    // Declares the last sample as opacity by which the colours are already multiplied.
    const uint16_t alpha = EXTRASAMPLE_ASSOCALPHA;
    Set(TIFFTAG_EXTRASAMPLES, 1, &alpha);
  } else if (color_kind == e_cmyk) {
    Set(TIFFTAG_INKSET, INKSET_CMYK);
  } else if (color_kind == e_palette) {
    uint16_t map[3][256];
    // Splits RGB triples into three tables and widens bytes to 16 bits: 255 becomes 65535 and 128
    // becomes 0x8080. Byte 5, the blue of entry 1, goes to map[2][1]. The palette must hold all
    // 768 bytes, even for images of fewer than 256 colours.
    for (int i = 0; i < 3 * 256; ++i) map[i % 3][i / 3] = palette[i] * 257;
    Set(TIFFTAG_COLORMAP, map[0], map[1], map[2]);
  }
}

void TIFFFile::SetResolution(bool is_known, Resolution resolution) {
  Set(TIFFTAG_RESOLUTIONUNIT, is_known ? RESUNIT_INCH : RESUNIT_NONE);
  Set(TIFFTAG_XRESOLUTION, resolution.x);
  Set(TIFFTAG_YRESOLUTION, resolution.y);
}

TIFFWriter::TIFFWriter(FilterWriter& writer) : m_file(std::make_unique<TIFFFile>(writer)) {}
// Defined here because destroying m_file needs the complete TIFFFile.
TIFFWriter::~TIFFWriter() = default;

// Has to come before the rows of each page, as EndPage leaves the next one without fields.
void TIFFWriter::SetPageFields(int page, int page_count, uint32_t width, uint32_t height, int color_kind,
                               int bits_per_sample, const unsigned char* palette, double resolution) {
  m_file->SetImage(width, height, bits_per_sample, color_kind, palette, {resolution, resolution});
  m_file->Set(TIFFTAG_SUBFILETYPE, FILETYPE_PAGE);
  m_file->Set(TIFFTAG_PAGENAME, ("Page " + std::to_string(page)).c_str());
  m_file->Set(TIFFTAG_PAGENUMBER, page, page_count);
}

void TIFFWriter::WriteRows(const unsigned char* rows, uint32_t count, ptrdiff_t stride) {
  // With a negative stride, pictures stored bottom up work too; rows then points at the row shown
  // first, the last in memory.
  for (uint32_t y = 0; y < count; ++y) m_file->WriteRow(rows + y * stride);
}

void TIFFWriter::EndPage() { m_file->EndPage(); }
void TIFFWriter::Close() { m_file->Close(); }

void TIFFCompress(FilterWriter& writer, FilterReader& source, uint32_t height, uint32_t width, size_t row_bytes,
                  int color_kind, int bits_per_sample, const unsigned char* palette, Resolution resolution) {
  TIFFFile file(writer);
  file.SetImage(width, height, bits_per_sample, color_kind, palette, resolution);
  const bool is_bilevel = color_kind == e_gray && bits_per_sample == 1;
  // Replaces the value from SetImage, so it must come after that and before the first row. The
  // samples are inverted to match, which keeps the picture the same: 0xF0 is written as 0x0F.
  if (is_bilevel) file.Set(TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);  // what readers expect of a fax

  // libtiff reads RowSize() bytes from each row, even if row_bytes is smaller.
  std::vector<unsigned char> row(std::max(row_bytes, file.RowSize()));
  std::vector<unsigned char> inverted(is_bilevel ? row.size() : 0);
  for (uint32_t y = 0; y < height; ++y) {
    source.Read(row.data(), row_bytes);
    if (is_bilevel) std::transform(row.begin(), row.end(), inverted.begin(), [](unsigned char c) { return ~c; });
    file.WriteRow(is_bilevel ? inverted.data() : row.data());
  }
  file.Close();
}

// Writes each separation as one sample per pixel. The first one named Alpha moves behind the inks,
// where TIFF expects extra samples: Cyan, Alpha, Spot become Cyan, Spot, Alpha with 2 inks.
// Without separations nothing is written.
void TIFFCompress(FilterWriter& writer, const std::vector<SeparationRecord>& separations, Resolution resolution) {
  std::vector<const SeparationRecord*> planes;
  const SeparationRecord* alpha = nullptr;
  std::string ink_names;
  for (const SeparationRecord& separation : separations) {
    if (!alpha && separation.name == "Alpha") {
      alpha = &separation;
    } else {
      planes.push_back(&separation);
      // The tag wants names that each end in a zero: Cyan and Spot make 10 bytes. c_str() cuts a
      // name at a zero inside it, which would otherwise count as one more name.
      ink_names.append(separation.name.c_str()).push_back('\0');
    }
  }
  const int num_inks = static_cast<int>(planes.size());
  if (alpha) planes.push_back(alpha);
  if (planes.empty()) return;

  // The first record stands for all, so the others must have the same size and depth.
  const ImageLayout& layout = separations.front().layout;
  TIFFFile file(writer);
  file.SetImage(layout.width, layout.height, layout.bits_per_component, static_cast<int>(planes.size()),
                PHOTOMETRIC_SEPARATED);
  file.Set(TIFFTAG_COMPRESSION, COMPRESSION_DEFLATE);
  // Negative values become 0, since the rational numbers of these tags have no sign.
  resolution = {std::max(resolution.x, 0.0), std::max(resolution.y, 0.0)};
  file.SetResolution(resolution.x > 0 && resolution.y > 0, resolution);
  if (alpha) {
    const uint16_t kind = EXTRASAMPLE_UNASSALPHA;
    file.Set(TIFFTAG_EXTRASAMPLES, 1, &kind);
  }
  // The inks are not taken as the usual CMYK set; the names below tell which they are.
  file.Set(TIFFTAG_INKSET, INKSET_MULTIINK);
  file.Set(TIFFTAG_INKNAMES, static_cast<int>(ink_names.size()), ink_names.data());
  file.Set(TIFFTAG_NUMBEROFINKS, num_inks);

  // Samples are copied as single bytes, so this relies on 8 bits per component.
  std::vector<unsigned char> row(planes.size() * layout.width);
  for (uint32_t y = 0; y < layout.height; ++y) {
    for (size_t i = 0; i < planes.size(); ++i) {
      const SeparationRecord& plane = *planes[i];
      const unsigned char* sample = plane.data + y * plane.stride + plane.channel;
      // Interleaves the planes: of three, plane 1 fills bytes 1, 4, 7 and so on. The source may be
      // interleaved as well: with 4 components and channel 2, its bytes 2, 6, 10 are taken.
      for (size_t at = i; at < row.size(); at += planes.size(), sample += plane.layout.components) row[at] = *sample;
    }
    file.WriteRow(row.data());
  }
  file.Close();
}

}  // namespace qox::Filters::TIF

// JPXDecode of ImageCodecs.h: a JPEG 2000 picture as a filter.
#include <algorithm>
#include <utility>

#include "base/core/Exception.h"
#include "base/sys/LongWork.h"
#include "io/images/ImageCodecs.h"
#include "io/images/JpxPicture.h"

namespace qox::Filters {
namespace {

[[noreturn]] void FailToRead() {
  QOX_REQUIRE_AS("JPXDecode::GetImagePropertiesWithOffset( jpx_bundle->m_mem_filter->CreateInputIterator(), 0, props)",
                 false, "unable to read JPX codestream");
}

// The order of the tests decides. Three-colour sRGB with 4 components has n = 3 and is e_rgb, the
// extra component being ignored; with 1 component it has n = 1 and is e_single, as for palette
// indices; with 2 components it ends as e_unstated.
JPXDecode::ColorKind KindOf(const JPX::File& file, const JPX::Header& header, uint32_t num_components) {
  if (!file.has_boxes) return JPXDecode::e_codestream;
  const uint32_t num_colors = header.NumColors();
  const uint32_t n = std::min(num_colors, num_components);
  const bool is_cmyk = header.color_space == JPX::ColorSpace::e_cmyk;
  const bool is_srgb = header.color_space == JPX::ColorSpace::e_srgb;
  const bool is_unstated = header.color_space == JPX::ColorSpace::e_unstated;
  const bool is_rgb = is_srgb || (header.has_restricted_profile && num_colors == 3);
  if (is_cmyk && n == 4) return JPXDecode::e_cmyk;
  if (is_rgb && n == 3) return JPXDecode::e_rgb;
  if (header.color_space == JPX::ColorSpace::e_slum && n == 1) return JPXDecode::e_gray;
  if (num_colors != num_components && n == 1) return JPXDecode::e_single;
  if (is_unstated || (num_colors != num_components && (is_srgb || is_cmyk))) return JPXDecode::e_unstated;
  return JPXDecode::e_other;
}

// Describes the first layer. It fails, leaving the properties as they were, when that layer names
// a codestream that is not there or whose size cannot be read; GetImagePropertiesWithOffset relies
// on this to learn that it needs more data.
bool GetProperties(const JPX::File& file, JPXDecode::ImageProperties& properties) {
  const size_t codestream = file.CodestreamOfLayer(0);
  if (codestream >= file.codestreams.size()) return false;
  const auto size = JPX::ReadSize(file.codestreams[codestream]);
  if (!size) return false;
  const JPX::Header header = file.HeaderOfLayer(0);
  properties = {size->width,          size->height,
                size->num_components, static_cast<uint32_t>(header.NumColors()),
                size->precision,      KindOf(file, header, size->num_components)};
  return true;
}

}  // namespace

// Hands out rows from top to bottom, each once. The row number advances only after Read has
// returned, and Next gives false once the height is reached.
class JPXDecode::Rows {
public:
  virtual ~Rows() = default;
  virtual size_t RowSize() const = 0;
  virtual uint32_t Width() const = 0;
  virtual uint32_t Height() const = 0;
  bool Next(unsigned char* row) {
    if (m_y == Height()) return false;
    Read(m_y, row);
    ++m_y;
    return true;
  }

private:
  virtual void Read(uint32_t y, unsigned char* row) = 0;

  uint32_t m_y = 0;
};

// Gives the samples of the codestream itself, without colour conversion, each component going
// through a table of its own.
class JPXDecode::ComponentRows final : public Rows {
public:
  ComponentRows(Bytes codestream, uint32_t num_components, int bits_per_component, bool widen)
      : m_codestream(codestream) {
    for (uint32_t i = 0; i < num_components; ++i) {
      // An output sample fills one byte, so the depth is held within 1 to 8: 16 is treated as 8,
      // and 0 as 1.
      m_tables.emplace_back(m_codestream.Precision(i), std::clamp(bits_per_component, 1, 8), widen);
    }
  }
  size_t RowSize() const override { return m_tables.size() * m_codestream.Width(); }
  uint32_t Width() const override { return m_codestream.Width(); }
  uint32_t Height() const override { return m_codestream.Height(); }

private:
  void Read(uint32_t y, unsigned char* row) override {
    for (uint32_t i = 0; i < m_tables.size(); ++i) {
      // Components are interleaved: of three, component 1 goes to bytes 1, 4, 7 and so on.
      m_tables[i].Apply(m_codestream.Row(i, y), m_codestream.Width(), row + i, m_tables.size());
    }
  }

  JPX::Codestream m_codestream;
  std::vector<JPX::SampleTable> m_tables;
};

// Gives the finished picture as RGB, or as RGBA with alpha. An empty m_alpha stands for "without
// alpha". The members are initialized in the order of their declaration, and each needs the one
// before it, so that order must stay.
class JPXDecode::PictureRows final : public Rows {
public:
  PictureRows(const JPX::File& file, bool with_alpha)
      : m_picture(JPX::MakePicture(file)),
        m_rgb(with_alpha ? m_picture->Width() * size_t{3} : 0),
        m_alpha(m_rgb.size() / 3) {}
  size_t RowSize() const override { return (m_alpha.empty() ? 3 : 4) * size_t{m_picture->Width()}; }
  uint32_t Width() const override { return m_picture->Width(); }
  uint32_t Height() const override { return m_picture->Height(); }

private:
  void Read(uint32_t y, unsigned char* row) override {
    // Without alpha the layout is already the wanted one, and the picture writes straight into the
    // row.
    if (m_alpha.empty()) return m_picture->Row(y, row, nullptr);
    m_picture->Row(y, m_rgb.data(), m_alpha.data());
    for (size_t x = 0; x < m_alpha.size(); ++x, row += 4) {
      std::copy_n(&m_rgb[3 * x], 3, row);
      row[3] = m_alpha[x];
    }
  }

  std::unique_ptr<JPX::Picture> m_picture;
  std::vector<unsigned char> m_rgb;
  std::vector<unsigned char> m_alpha;
};

// A fixed number is a choice that ignores the properties, so both constructors share one path.
JPXDecode::JPXDecode(std::unique_ptr<Filter> source, int num_components, bool with_alpha, int bits_per_component,
                     bool widen)
    : JPXDecode(
          std::move(source), [=](const ImageProperties&) { return num_components; }, with_alpha, bits_per_component,
          widen) {}

JPXDecode::JPXDecode(std::unique_ptr<Filter> source, const ChooseComponents& choose, bool with_alpha,
                     int bits_per_component, bool widen)
    : BufFilter(std::move(source), 0, true), m_data(32768, false) {
  Filter* attached_filter = m_attached.get();
  QOX_REQUIRE_AS("attached_filter", attached_filter, "null source filter");
  // The whole input is copied to memory first. The spans in the parsed file point into m_data, so
  // it must not change while they are in use.
  CopyToFilter(*attached_filter, m_data);
  const JPX::File file = JPX::ParseFile({m_data.GetBuffer(), m_data.GetTotalSize()});
  ImageProperties props;
  if (!GetProperties(file, props)) FailToRead();

  // The picture is always sRGB, so that only the data themselves can serve those who want another number of components.
  const int64_t space = file.HeaderOfLayer(0).color_space;
  const bool is_srgb =
      props.num_components == 3 && (space == JPX::ColorSpace::e_srgb || space == JPX::ColorSpace::e_unstated);
  // A negative choice counts as 0, which asks for the picture.
  const uint32_t wanted = std::max(choose(props), 0);
  try {
    // For a CMYK file, 4 wanted components come straight from the codestream, while 3 come from
    // the converted picture. More components than the file has also lead to the picture.
    if (wanted && wanted <= props.num_components && (wanted != 3 || is_srgb)) {
      m_rows = std::make_unique<ComponentRows>(file.codestreams[file.CodestreamOfLayer(0)], wanted, bits_per_component,
                                               widen);
    } else {
      m_rows = std::make_unique<PictureRows>(file, with_alpha);
    }
  } catch (const Common::Exception&) {
    FailToRead();
  }

  m_buf_size = m_rows->RowSize();
  QOX_REQUIRE_AS("m_buf_size > 0 && m_buf_size < 2147483647", m_buf_size > 0 && m_buf_size < 2147483647,
                 "Invalid JPXDecode buffer size requested");
  unsigned char* row = new unsigned char[m_buf_size];
  // The new row is allocated before the old buffer is freed, so a failed allocation leaves the
  // base class with a valid one.
  delete[] std::exchange(mp_buf_begin, row);
  mp_buf_end = row + m_buf_size;
  Reset();
}

JPXDecode::~JPXDecode() = default;

uint32_t JPXDecode::GetWidth() const { return m_rows->Width(); }
uint32_t JPXDecode::GetHeight() const { return m_rows->Height(); }

// Each call fills the buffer with one row; 0 means the end. After damage m_finished stays set, so
// the decoder is not asked again.
size_t JPXDecode::Process() {
  try {
    if (!m_finished && m_rows->Next(mp_buf_begin)) return m_buf_size;
  } catch (const LongWork::Left&) {
    // Must get past the catch-all below, or leaving long work would pass for the end of the data.
    throw;
  } catch (...) {  // damaged data are the end of the data
  }
  m_finished = true;
  return 0;
}

// Counts the components for display rather than those stored. Gray with an alpha channel has 2 but
// gives 1; a single component with a palette gives 3, because its indices stand for colours.
int JPXDecode::GetOwnComponentNum(const ImageProperties& data) {
  if (data.color_kind == e_cmyk) return 4;
  const bool has_palette = data.color_kind == e_single;
  return data.color_kind == e_gray || (data.num_components == 1 && !has_palette) ? 1 : 3;
}

bool JPXDecode::GetImagePropertiesWithOffset(Filter& filter, size_t offset, ImageProperties& properties) {
  FilterReader reader(filter);
  std::vector<unsigned char> start(offset);
  // The bytes before the offset are read and dropped; an input that ends within them has no
  // picture.
  if (reader.Read(start.data(), offset) < offset) return false;
  start.clear();
  for (size_t wanted = 16384;; wanted *= 2) {  // the headers are near the beginning, but profiles can be large
    const size_t had = start.size();
    // Makes room for up to the wanted size, then cuts back to what really arrived. Earlier bytes
    // are kept, because parsing starts over from the beginning each time.
    start.resize(wanted);
    start.resize(had + reader.Read(start.data() + had, wanted - had));
    // Boxes cut short are still parsed with what is there. If the headers are incomplete, no size
    // is found yet, and the next round doubles the data: 16384, 32768, 65536 bytes.
    if (GetProperties(JPX::ParseFile(start), properties)) return true;
    // A short read means that the input has ended, so another round would bring nothing new.
    if (start.size() < wanted) return false;
  }
}

}  // namespace qox::Filters

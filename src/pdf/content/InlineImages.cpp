// Images that are written into content:
//
//   BI /W 8 /H 8 /BPC 1 /CS /G /F /Fl ID, one blank, the data, EI
//
// Nothing tells how long the data is: it ends where the samples are complete or the decoder is done. What a decoder has
// read ahead goes back to the content.
#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/CharClass.h"
#include "sdf/streams/StreamDecode.h"

namespace qox::PDF {
namespace {

using SDF::kTokenEnds;
using SDF::kWhiteSpace;
using SDF::N;

constexpr uint64_t kMostBytes = 1 << 28;  // of decoded samples

// Lends the content to decoders, who own what they read from.
class LentInput final : public Filters::Filter {
public:
  explicit LentInput(Filters::Filter& content) : m_content(content) {}
  const char* GetName() const override { return "LentInput"; }
  unsigned char* Begin() override { return m_content.Begin(); }
  size_t Size() override { return m_content.Size(); }
  void Consume(size_t n) override;
  size_t Count() const override { return m_content.Count(); }
  size_t SetCount(size_t n) override { return m_content.SetCount(n); }
  void Flush() override {}
  bool IsInputFilter() const override { return true; }
  // Data whose own end is missing may end with "EI": its letters pass for digits, too.
  bool HasTakenEnd() const noexcept { return m_last[0] == 'E' && m_last[1] == 'I'; }

private:
  size_t Process() override { return m_content.Size(); }

  Filters::Filter& m_content;
  unsigned char m_last[2] = {};  // bytes
};

void LentInput::Consume(size_t n) {
  const unsigned char* begin = n ? m_content.Begin() : nullptr;
  for (size_t i = n > 2 ? n - 2 : 0; i < n; ++i) {
    m_last[0] = m_last[1];
    m_last[1] = begin[i];
  }
  m_content.Consume(n);
}

int ToWhole(const SDF::Obj& number) {
  return static_cast<int>(std::clamp<double>(number.GetNumber(), INT32_MIN, INT32_MAX));
}

// What a check of PDF/A conformance finds, by its code; 0 for a filter that is allowed here.
int GetFinding(StringRef name) {
  constexpr int kLZW = 1101, kForbiddenFilter = 1103;
  constexpr std::string_view kAllowed[] = {"FlateDecode",     "Fl", "ASCIIHexDecode", "AHx", "ASCII85Decode", "A85",
                                           "RunLengthDecode", "RL", "CCITTFaxDecode", "CCF", "DCTDecode",     "DCT"};
  if (name == "LZWDecode" || name == "LZW") return kLZW;
  return std::find(std::begin(kAllowed), std::end(kAllowed), name.View()) == std::end(kAllowed) ? kForbiddenFilter : 0;
}

uint64_t GetDataSize(const InlineImage& image) {
  const uint64_t row_bits = uint64_t(image.bits_per_component) * image.components;
  const uint64_t width = image.width, height = image.height;
  QOX_REQUIRE(row_bits < 1 << 16 && (!width || !height || (row_bits * width + 7) / 8 <= kMostBytes / height),
              "Inline image is too large");
  return (row_bits * width + 7) / 8 * height;
}

// Reads as much as there is, up to the size: a size alone takes no memory.
void ReadSamples(Filters::Filter& data, uint64_t size, std::vector<unsigned char>& samples) {
  while (samples.size() < size) {
    const size_t available = std::min<uint64_t>(data.Size(), size - samples.size());
    if (!available) return;
    const unsigned char* begin = data.Begin();
    samples.insert(samples.end(), begin, begin + available);
    data.Consume(available);
  }
}

void SkipRest(Filters::Filter& data) {
  uint64_t skipped = 0;
  for (size_t size; skipped < kMostBytes && (size = data.Size()); skipped += size) data.Consume(size);
}

}  // namespace

// The keys and values are the operands of "ID". Of a short key and its long form, the short one counts.
void ElementReaderImpl::ReadInlineImageDict(InlineImage& image, ImageFilters& filters) {
  image.width = image.height = image.bits_per_component = -1;
  const size_t sz = m_operand_stack.Size();
  for (const bool is_short : {false, true}) {
    for (size_t index = 0; index < sz; ++index) {
      const SDF::Key key = m_operand_stack.GetNameAt(index++);
      QOX_REQUIRE_AS("index != sz", index != sz, "Invalid inline image dictionary.");
      if (key.IsBuiltIn() && (key.Text().size() <= 3) == is_short)
        ReadInlineImageEntry(key.Slot(), index, image, filters);
    }
  }
  if (image.is_mask) image.bits_per_component = 1;
  QOX_REQUIRE(image.width >= 0, "Inline image is missing W");
  QOX_REQUIRE(image.height >= 0, "Inline image is missing H");
  QOX_REQUIRE(image.bits_per_component > 0, "Inline image is missing BPC");
}

void ElementReaderImpl::ReadInlineImageEntry(N key, size_t index, InlineImage& image, ImageFilters& filters) {
  SDF::Obj& value = *m_operand_stack.GetObjAt(index);
  switch (key) {
    case N::W:
    case N::Width:
      image.width = ToWhole(value);
      break;
    case N::H:
    case N::Height:
      image.height = ToWhole(value);
      break;
    case N::BPC:
    case N::BitsPerComponent:
      image.bits_per_component = ToWhole(value);
      break;
    case N::IM:
    case N::ImageMask:
      image.is_mask = value.GetBool();
      break;
    case N::I:
    case N::Interpolate:
      image.interpolate = value.GetBool();
      break;
    case N::Intent:
      image.intent = GetRenderingIntentType(value.GetName());
      break;
    case N::CS:
    case N::ColorSpace:
      image.space.reset(m_operand_stack.TakeAt(index));
      break;
    case N::D:
    case N::Decode:
      image.decode.reset(m_operand_stack.TakeAt(index));
      break;
    case N::F:
    case N::Filter:
      filters.names = &value;
      break;
    case N::DP:
    case N::DecodeParms:
      filters.parameters = value.IsNull() ? nullptr : &value;
      break;
    default:
      break;
  }
}

// A colour space that nobody knows is taken for one of three components.
int ElementReaderImpl::FindComponents(InlineImage& image) {
  if (image.is_mask) return 1;
  if (!image.space) return 3;
  SDF::Obj& space = *image.space;
  const ColorSpace::Type type = ColorSpace::GetType(&space);
  if (space.IsArray() || type <= ColorSpace::e_device_cmyk || type == ColorSpace::e_indexed)
    return ColorSpace::GetComponentNum(type, &space);
  image.found_space = m_resources.FindResource(N::ColorSpace, space.GetName());
  return image.found_space ? GetColorSpace(*image.found_space).GetComponentNum() : 3;
}

std::unique_ptr<Filters::Filter> ElementReaderImpl::CreateDecoder(const ImageFilters& filters) {
  std::unique_ptr<Filters::Filter> chain = std::make_unique<LentInput>(*Top().input);
  const auto attach = [&](const SDF::Obj& fname, const SDF::Obj* parameters) {
    if (const int finding = GetFinding(fname.GetName())) Report(finding, m_resources.content, 11);
    QOX_REQUIRE(!fname.IsName(N::JBIG2Decode), "JBIG2 filter is not allowed for inline images.");
    chain = SDF::StreamCreateDecodeFilter(fname, parameters, std::move(chain), nullptr);
  };
  const SDF::Obj* inline_filter = filters.names;
  const SDF::Obj* inline_filter_params = filters.parameters;
  if (!inline_filter) return chain;
  if (inline_filter->IsName()) {
    const bool is_array = inline_filter_params && inline_filter_params->IsArray() && inline_filter_params->Size();
    attach(*inline_filter, is_array ? inline_filter_params->GetAt(0) : inline_filter_params);
  } else if (inline_filter->IsArray()) {
    QOX_REQUIRE(!inline_filter_params || inline_filter_params->Size() == inline_filter->Size(),
                "DP doesn't match filters");
    for (size_t i = 0; i < inline_filter->Size(); ++i)
      attach(*inline_filter->GetAt(i), inline_filter_params ? inline_filter_params->GetAt(i) : nullptr);
  }
  return chain;
}

void ElementReaderImpl::ReadInlineImage() {
  // A single white-space character stands in front of the data. A line end of two bytes counts as one.
  if (kWhiteSpace(m_stream.Peek()) && m_stream.Get() == '\r' && m_stream.Peek() == '\n') m_stream.Get();
  m_stream.ReturnWindow();
  try {
    InlineImage image;
    ImageFilters filters;
    image.intent = Top().element.State().GetRenderingIntent();
    ReadInlineImageDict(image, filters);
    image.components = FindComponents(image);
    const uint64_t size = GetDataSize(image);
    std::unique_ptr<Filters::Filter> chain = CreateDecoder(filters);
    const bool is_filtered = chain->GetAttachedFilter();
    try {
      ReadSamples(*chain, size, image.samples);
      if (is_filtered) SkipRest(*chain);
    } catch (const Common::Exception&) {  // what was decoded so far is the image
    }
    // Each decoder hands back what it has read ahead.
    while (std::unique_ptr<Filters::Filter> below = chain->ReleaseAttachedFilter()) chain = std::move(below);
    if (!static_cast<LentInput&>(*chain).HasTakenEnd()) SkipImageEnd(is_filtered);
    if (size == 0 || !image.samples.empty()) Top().element.ShowImage(std::move(image));
  } catch (const Common::Exception&) {
    SkipImageData();
    throw;
  }
}

// "EI" needs no blank in front of it when the data is complete. Behind the damaged data of a decoder it is searched.
void ElementReaderImpl::SkipImageEnd(bool may_be_damaged) {
  m_stream.SkipWhile(kWhiteSpace.has);
  if (m_stream.Peek() == 'E') {
    const unsigned char* next = m_stream.PeekWindow(2);
    if (!next || next[1] == 'I') {
      m_stream.Get();
      if (m_stream.Peek() == 'I') m_stream.Get();
      return;
    }
  }
  if (may_be_damaged) SkipImageData();
}

// A decoder that has all its rows may leave the end mark of its data. Right behind one, "EI" needs no blank, either.
void ElementReaderImpl::SkipImageData() {
  int end_mark = 8;  // bytes that may still belong to it
  enum { e_within, e_behind_blank, e_behind_E } state = e_behind_blank;
  for (int c; (c = m_stream.Get()) >= 0;) {
    if (state == e_behind_E && c == 'I' && (m_stream.Peek() < 0 || kTokenEnds(m_stream.Peek()))) return;
    const bool may_end = state == e_behind_blank || end_mark > 0;
    state = kWhiteSpace(c) ? e_behind_blank : may_end && c == 'E' ? e_behind_E : e_within;
    if (end_mark > 0) --end_mark;
  }
}

}  // namespace qox::PDF

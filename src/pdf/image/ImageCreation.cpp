/*
 * Makes image streams in a document, from plain samples or from data that are encoded already. For
 * samples, Encoder follows the caller's hint where the format permits it and otherwise chooses
 * between JPEG and Flate. The stream is created first, along with what its filter needs, and
 * PutEntries() then describes the image in its dictionary. Stencils and soft masks take the same
 * path with a gray colour space, while CreateEncodedImage() leaves the data alone and just names
 * their filter.
 */
#include "pdf/image/ImageCreation.h"

#include <algorithm>
#include <optional>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "io/images/ImageCodecs.h"
#include "pdf/image/Jbig2Queue.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"

namespace qox::PDF {
namespace {

constexpr int kBestFlateLevel = 9;
constexpr int kLargestJPEG = 65500;  // in either direction

// What the caller wants, see the header.
class Hints {
public:
  // A freed object counts as no hint at all, so the other methods need to test for null only.
  explicit Hints(const SDF::Obj* hints) : m_hints(hints && !hints->IsFree() ? hints : nullptr) {}

  bool Ask(const char* encoder) const { return m_hints && m_hints->IsArray() && StartWith(encoder); }
  // Some encoders can be asked for by a bare name as well: /RAW means the same as [/RAW].
  bool AskByName(const char* encoder) const { return (m_hints && m_hints->IsName(encoder)) || Ask(encoder); }

  // The value of an array that has just this parameter; -1 for others
  int GetOnly(const char* parameter) const {
    // Needs a successful Ask() before it, which proves that there is an array. [/JPEG /Quality 80]
    // gives 80 for "Quality", while [/JPEG] alone gives -1, the value that Encode() also passes
    // when nobody asked for JPEG.
    if (m_hints->Size() != 3 || !m_hints->GetAt(1)->IsName(parameter) || !m_hints->GetAt(2)->IsNumber()) return -1;
    return ToInt32Saturated(m_hints->GetAt(2)->GetNumber());
  }
  // Wherever it stands in the array
  std::optional<double> Find(const char* parameter) const {
    std::optional<double> found;
    // The search doesn't stop at a match, so the last of several counts: [/JBIG2 /Threshold 0.6
    // /Threshold 0.9] gives 0.9. A bare name has no parameters and gives nothing.
    for (size_t i = 1; m_hints->IsArray() && i + 1 < m_hints->Size(); ++i)
      if (m_hints->GetAt(i)->IsName(parameter) && m_hints->GetAt(i + 1)->IsNumber())
        found = m_hints->GetAt(i + 1)->GetNumber();
    return found;
  }

private:
  bool StartWith(const char* encoder) const { return m_hints->Size() > 0 && m_hints->GetAt(0)->IsName(encoder); }

  const SDF::Obj* m_hints;
};

// The device colours that the samples of a colour space can pass for.
std::optional<Filters::JPEG::ColorKind> JPEGKindOf(const ColorSpace& space) {
  switch (space.GetType()) {
    case ColorSpace::e_device_gray:
    case ColorSpace::e_cal_gray:
    // A separation has one component, so its tints can travel as gray. The dictionary still names
    // the real space.
    case ColorSpace::e_separation:
      return Filters::JPEG::e_gray;
    case ColorSpace::e_device_rgb:
    case ColorSpace::e_cal_rgb:
      return Filters::JPEG::e_rgb;
    case ColorSpace::e_device_cmyk:
      return Filters::JPEG::e_cmyk;
    case ColorSpace::e_icc:
      return space.GetComponentNum() == 3   ? Filters::JPEG::e_rgb
             : space.GetComponentNum() == 4 ? Filters::JPEG::e_cmyk
                                            : Filters::JPEG::e_gray;
    // Samples of other spaces may be no colours at all. Those of an indexed space are numbers of
    // palette entries, and a lossy codec would turn them into different entries.
    default:
      return std::nullopt;
  }
}

std::optional<Filters::JPX::ColorKind> JPXKindOf(ColorSpace space) {
  // An ICC space goes by its alternate here and not by its number of components. Without an
  // alternate it has no kind, and the image gets another encoder.
  if (space.GetType() == ColorSpace::e_icc)
    if (const ColorSpace alternate = space.GetAlternateColorSpace()) space = alternate;
  switch (space.GetType()) {
    case ColorSpace::e_device_gray:
    case ColorSpace::e_cal_gray:
      return Filters::JPX::e_gray;
    case ColorSpace::e_device_rgb:
    case ColorSpace::e_cal_rgb:
      return Filters::JPX::e_rgb;
    case ColorSpace::e_device_cmyk:
      return Filters::JPX::e_cmyk;
    default:
      return std::nullopt;
  }
}

class Encoder {
public:
  // Samples and format are kept by reference and have to outlive the encoder. The width is
  // converted without clamping, since CreateImage() has made sure that it is at least 1.
  Encoder(SDF::Document& doc, Filters::FilterReader& samples, const ImageFormat& format)
      : m_doc(doc),
        m_samples(samples),
        m_format(format),
        m_width(static_cast<uint32_t>(format.width)),
        m_height(static_cast<uint32_t>(std::max(format.height, 0))),
        m_components(static_cast<size_t>(format.space.GetComponentNum())) {}

  SDF::Obj* Encode(const Hints& hints) {
    // The order of these tests decides, and a hint that doesn't suit the format is passed over
    // without an error: [/JPEG] for samples of 1 bit ends as Flate.
    if (IsBilevel() && hints.AskByName("JBIG2")) return QueueForJBIG2(hints);
    if (hints.Ask("Flate")) return Flate(hints.GetOnly("Level"));
    if (IsBilevel() && hints.Ask("CCITT")) return Fax();
    if (m_format.bits == 8) {
      if (hints.Ask("JPEG") && CanBeJPEG()) return JPEG(hints.GetOnly("Quality"));
      if ((hints.Ask("JP2") || hints.Ask("JPEG2000")) && JPXKindOf(m_format.space)) return JPX(hints.Ask("JP2"));
      if (hints.Ask("TMPPNG") && JPEGKindOf(m_format.space) == Filters::JPEG::e_rgb) return PNG();
    }
    if (hints.AskByName("RAW")) return m_doc.CreateIndirectStream(m_samples, nullptr);
    // By default samples of 8 bits go through JPEG, which is lossy. A caller who needs them back
    // exactly has to ask for Flate or RAW.
    return m_format.bits == 8 && CanBeJPEG() ? JPEG(-1) : Flate(kBestFlateLevel);
  }

private:
  bool IsBilevel() const { return m_format.bits == 1 && m_components == 1; }
  bool CanBeJPEG() const {
    // CreateImage() lets a height of 0 pass, but JPEG doesn't take it here. An image of 70000 by
    // 10 is too wide as well, and both end as Flate unless the hint says otherwise.
    return m_height > 0 && std::max(m_format.width, m_format.height) <= kLargestJPEG && JPEGKindOf(m_format.space);
  }
  size_t RowSize() const { return m_width * m_components; }  // of 8-bit samples

  SDF::Obj* Flate(int level) {
    return m_doc.CreateIndirectStream(m_samples, std::make_unique<Filters::FlateEncode>(nullptr, level));
  }

  SDF::Obj* QueueForJBIG2(const Hints& hints) {
    // The image is complete with Flate before its number is queued. The two parameters belong to
    // the queue of the whole document and not to this image, so the last image that states them
    // sets them for the others too.
    SDF::Obj* const stream = Flate(kBestFlateLevel);
    auto& queue = m_doc.Part<Jbig2Queue>();
    queue.images.push_back(stream->GetObjNum());
    if (const auto threshold = hints.Find("Threshold")) queue.threshold = *threshold;
    if (const auto pages = hints.Find("SharePages")) queue.images_per_dictionary = ToInt32Saturated(*pages);
    return stream;
  }

  SDF::Obj* Fax() {
    SDF::Obj* const stream =
        m_doc.CreateIndirectStream(m_samples, std::make_unique<Filters::CCITTFaxEncode>(nullptr, m_width));
    // A decoder can't tell these from the data. The negative K stands for Group 4, and without an
    // end-of-block mark the number of rows says where the image stops.
    SDF::Obj& parameters = *stream->PutDict("DecodeParms");
    parameters.PutNumber("K", -1);
    parameters.PutNumber("Columns", m_width);
    parameters.PutNumber("Rows", m_height);
    parameters.PutBool("EndOfBlock", false);
    parameters.PutBool("BlackIs1", true);
    return stream;
  }

  SDF::Obj* JPEG(int quality) {
    Filters::MemoryFilter encoded(0, false);
    // The kind can be taken without a test because Encode() has asked CanBeJPEG() or its
    // equivalent for this format first.
    Filters::JPEG::JPEGCompress(encoded, m_samples, m_height, m_width, RowSize(), *JPEGKindOf(m_format.space), quality);
    return Store(encoded, "DCTDecode");
  }

  SDF::Obj* JPX(bool is_file) {
    // Encode() has made sure that the space has a kind. Only the hint JP2 sets is_file; JPEG2000
    // leaves it off.
    const auto encoded = Filters::JPX::JPXEncode(m_samples, m_width, m_height, RowSize(), *JPXKindOf(m_format.space),
                                                 static_cast<uint32_t>(m_components), is_file);
    return Store(*encoded, "JPXDecode");
  }

  SDF::Obj* PNG() {
    constexpr double kResolution = 96;
    Filters::MemoryFilter encoded(0, false);
    Filters::FilterWriter writer(encoded);
    Filters::PNG::PNGCompress(writer, m_samples, m_height, m_width, RowSize(), Filters::PNG::e_rgb, 8, nullptr,
                              kResolution);
    // What the writer still holds has to reach the memory before Store() begins to read it.
    writer.Flush();
    return Store(encoded, "PNGCompress");
  }

  SDF::Obj* Store(Filters::MemoryFilter& encoded, const char* filter) {
    // The memory has been written to and is now read from its beginning. Its bytes are encoded
    // already, so the stream is created without an encoder and the filter's name is added by hand.
    encoded.SetAsInputFilter();
    Filters::FilterReader reader(encoded);
    SDF::Obj* const stream = m_doc.CreateIndirectStream(reader, nullptr);
    stream->PutName("Filter", filter);
    return stream;
  }

  SDF::Document& m_doc;
  Filters::FilterReader& m_samples;
  const ImageFormat& m_format;
  uint32_t m_width, m_height;
  size_t m_components;
};

void PutEntries(SDF::Document& doc, SDF::Obj& stream, const ImageFormat& format) {
  stream.PutName("Type", "XObject");
  stream.PutName("Subtype", "Image");
  stream.PutNumber("Width", format.width);
  stream.PutNumber("Height", format.height);
  stream.PutNumber("BitsPerComponent", format.bits);
  SDF::Obj* const space = format.space.GetSDFObj();
  // A dictionary can't refer to objects of another document, so a colour space from there is
  // imported. One of this document, or of none, is copied.
  if (space->GetDoc() && space->GetDoc() != &doc)
    stream.Put("ColorSpace", SDF::ImportObj(doc, space, true));
  else
    stream.PutCopy("ColorSpace", *space);
}

}  // namespace

SDF::Obj* CreateImage(SDF::Document& doc, Filters::FilterReader& samples, const ImageFormat& format,
                      const SDF::Obj* hints) {
  // A height of 0 is permitted, unlike a width of 0. The check comes before the encoder, which
  // relies on it.
  QOX_REQUIRE_AS("width>0 && bpc>0", format.width >= 1 && format.height >= 0 && format.bits >= 1 && format.bits <= 16,
                 "Invalid Arguments");
  SDF::Obj* const stream = Encoder(doc, samples, format).Encode(Hints(hints));
  PutEntries(doc, *stream, format);
  return stream;
}

SDF::Obj* CreateImageMask(SDF::Document& doc, Filters::FilterReader& samples, int width, int height,
                          const SDF::Obj* hints) {
  SDF::Obj* const stream = CreateImage(doc, samples, {width, height, 1, ColorSpace::CreateDeviceGray()}, hints);
  stream->PutBool("ImageMask", true);
  // A stencil has no colours of its own. The gray space was needed until here, as the encoder
  // counts its components to see that the image is bilevel.
  stream->Erase("ColorSpace");
  return stream;
}

SDF::Obj* CreateSoftMask(SDF::Document& doc, Filters::FilterReader& samples, int width, int height, int bits,
                         const SDF::Obj* hints) {
  // Without hints a soft mask of 8 bits is treated like any gray image and becomes a JPEG if its
  // size permits.
  return CreateImage(doc, samples, {width, height, bits, ColorSpace::CreateDeviceGray()}, hints);
}

SDF::Obj* CreateEncodedImage(SDF::Document& doc, Filters::FilterReader& data, const ImageFormat& format,
                             ImageEncoding encoding) {
  // The value of ImageEncoding is the index. The null at the beginning stands for data that need
  // no filter, and both kinds of fax share one name.
  constexpr const char* kFilters[] = {nullptr,          "DCTDecode",      "JPXDecode",     "FlateDecode",
                                      "CCITTFaxDecode", "CCITTFaxDecode", "ASCIIHexDecode"};
  // This has to be known before PutEntries(), which uses the object of the space without a test.
  QOX_REQUIRE(format.space, "NULL ColorSpace");
  SDF::Obj* const stream = doc.CreateIndirectStream(data, nullptr);
  if (encoding == ImageEncoding::fax_group3 || encoding == ImageEncoding::fax_group4) {
    SDF::Obj& parameters = *stream->PutDict("DecodeParms");
    // As the filter's name is the same, K alone tells the two apart: 0 is Group 3 with rows coded
    // one by one, and -1 is Group 4.
    parameters.PutNumber("K", encoding == ImageEncoding::fax_group3 ? 0 : -1);
    parameters.PutNumber("Columns", format.width);
    parameters.PutNumber("Rows", format.height);
    parameters.PutBool("EndOfBlock", false);
  }
  const auto code = static_cast<size_t>(encoding);
  // A value outside the table names no filter, so the data then count as plain samples.
  if (code > 0 && code < std::size(kFilters)) stream->PutName("Filter", kFilters[code]);
  PutEntries(doc, *stream, format);
  return stream;
}

}  // namespace qox::PDF

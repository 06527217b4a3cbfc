/*
 * Gives C callers the creation, reading, masking and export of PDF images. An image handle is the
 * handle of its SDF object, so the functions wrap it in a short-lived Image through Of and keep no
 * state of their own. Creation takes either a whole image file, raw samples, or data that is
 * already encoded. Export writes to a path or into the caller's writer. Errors leave through Guard
 * as the returned exception.
 */
#include "lumosa/QOX_Image.h"

#include "api/colour/Colour.h"
#include "api/frame/Filters.h"
#include "api/frame/Frame.h"
#include "api/frame/SameValues.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/StdFile.h"
#include "lumosa/QOX_Obj.h"
#include "pdf/image/ImageCreation.h"
#include "pdf/image/ImageExport.h"
#include "pdf/image/ImageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Draft.h"

using namespace qox;
using namespace qox::api;
using Filters::FilterReader;
using Filters::FilterWriter;
using PDF::Image;

// The CreateDirect functions cast the caller's number straight to ImageEncoding. The lists are
// compared pair by pair and in length, so a value inserted or moved on one side alone stops the
// build.
static_assert(SameValues({QOX_ImageInputNone, QOX_ImageInputJPEG, QOX_ImageInputJPEG2000, QOX_ImageInputFlate,
                          QOX_ImageInputFaxGroup3, QOX_ImageInputFaxGroup4, QOX_ImageInputASCIIHex},
                         {PDF::ImageEncoding::none, PDF::ImageEncoding::jpeg, PDF::ImageEncoding::jpx,
                          PDF::ImageEncoding::flate, PDF::ImageEncoding::fax_group3, PDF::ImageEncoding::fax_group4,
                          PDF::ImageEncoding::ascii_hex}));

namespace {

// Only a wrapper around the caller's object: what is set through it changes that object, and it
// may be made anew for each call.
Image Of(QOX_Image image) { return Image(&Unwrap<SDF::Obj>(image)); }
SDF::Document& Doc(QOX_SDFDoc doc) { return Unwrap<SDF::Document>(doc); }
FilterReader& Reader(QOX_FilterReader reader) { return Unwrap<FilterReader>(reader); }

// The bytes of a caller, for the length of a call.
class Borrowed {
public:
  Borrowed(const uint8_t* data, size_t size) : m_filter(Values(data, size).data(), size), m_reader(m_filter) {}
  // The reference lasts as long as the Borrowed object. The callers below use a temporary, which
  // lives until the end of the whole statement; keeping the reference in a variable would leave it
  // dangling.
  FilterReader& Reader() { return m_reader; }

private:
  // Has to stay above m_reader: members are built in the order of their declaration, and the
  // reader is built on the filter.
  Filters::ExtBufInputFilter m_filter;
  FilterReader m_reader;
};

// Needs a colour space, so stencil masks and soft masks, which take none, pass their sizes on
// without it.
PDF::ImageFormat Format(int32_t width, int32_t height, int32_t bits, QOX_ColorSpace space) {
  return {width, height, bits, Unwrap<PDF::ColorSpace>(space)};
}

// Opens the file, lets `write` fill it and finishes it. If `write` or the flush throws, Finish is
// skipped and the unfinished output is left to the destructor of WholeFile.
template <class Write>
void WriteFile(QOX_UString path, Write&& write) {
  SDF::WholeFile file(Text(path));
  FilterWriter writer(file.GetFilter());
  write(writer);
  // Bytes that the writer still holds have to reach the file before it is finished.
  writer.FlushAll();
  file.Finish();
}

}  // namespace

// The input is a whole image file, so neither size nor colour space is asked for. The opened file
// is moved into the import, which owns it from then on.
QOX_Exception QOX_ImageCreateFromFile(QOX_SDFDoc doc, QOX_UString path, QOX_Obj hints, QOX_Image* result) {
  return Guard([&] {
    auto file = std::make_unique<Filters::StdFile>(Text(path), Filters::StdFile::e_read_mode);
    *result = Lend(PDF::ImportImage(Doc(doc), std::move(file), ObjectOf(hints)));
  });
}
// The import takes ownership of its input, so the filter is made on the heap here and not through
// Borrowed.
QOX_Exception QOX_ImageCreateFromMemory2(QOX_SDFDoc doc, const uint8_t* file, size_t size, QOX_Obj hints,
                                         QOX_Image* result) {
  return Guard([&] {
    auto filter = std::make_unique<Filters::ExtBufInputFilter>(Values(file, size).data(), size);
    *result = Lend(PDF::ImportImage(Doc(doc), std::move(filter), ObjectOf(hints)));
  });
}
// The input is taken before the document and the hints are looked at, so a failure in those comes
// after the filter has changed hands.
QOX_Exception QOX_ImageCreateFromStream2(QOX_SDFDoc doc, QOX_Filter file, QOX_Obj hints, QOX_Image* result) {
  return Guard([&] {
    auto filter = TakeInput(file);
    *result = Lend(PDF::ImportImage(Doc(doc), std::move(filter), ObjectOf(hints)));
  });
}
// Takes bare samples, which carry no header: width, height, bits and colour space have to describe
// them exactly.
QOX_Exception QOX_ImageCreateFromMemory(QOX_SDFDoc doc, const uint8_t* samples, size_t size, int32_t width,
                                        int32_t height, int32_t bits, QOX_ColorSpace space, QOX_Obj hints,
                                        QOX_Image* result) {
  return Guard([&] {
    const auto format = Format(width, height, bits, space);
    *result = Lend(PDF::CreateImage(Doc(doc), Borrowed(samples, size).Reader(), format, ObjectOf(hints)));
  });
}
// The reader is used by reference and stays the caller's, unlike the filter that
// QOX_ImageCreateFromStream2 takes over. It is moved forward by whatever is read.
QOX_Exception QOX_ImageCreateFromStream(QOX_SDFDoc doc, QOX_FilterReader samples, int32_t width, int32_t height,
                                        int32_t bits, QOX_ColorSpace space, QOX_Obj hints, QOX_Image* result) {
  return Guard([&] {
    const auto format = Format(width, height, bits, space);
    *result = Lend(PDF::CreateImage(Doc(doc), Reader(samples), format, ObjectOf(hints)));
  });
}
// A stencil mask in PDF has one bit for each pixel and no colours, so neither depth nor colour
// space is a parameter.
QOX_Exception QOX_ImageCreateImageMask(QOX_SDFDoc doc, const uint8_t* samples, size_t size, int32_t width,
                                       int32_t height, QOX_Obj hints, QOX_Image* result) {
  return Guard([&] {
    *result = Lend(PDF::CreateImageMask(Doc(doc), Borrowed(samples, size).Reader(), width, height, ObjectOf(hints)));
  });
}
QOX_Exception QOX_ImageCreateImageMaskFromStream(QOX_SDFDoc doc, QOX_FilterReader samples, int32_t width,
                                                 int32_t height, QOX_Obj hints, QOX_Image* result) {
  return Guard(
      [&] { *result = Lend(PDF::CreateImageMask(Doc(doc), Reader(samples), width, height, ObjectOf(hints))); });
}
// A soft mask in PDF is always grey, so its depth can be chosen but not its colour space.
QOX_Exception QOX_ImageCreateSoftMask(QOX_SDFDoc doc, const uint8_t* samples, size_t size, int32_t width,
                                      int32_t height, int32_t bits, QOX_Obj hints, QOX_Image* result) {
  return Guard([&] {
    *result =
        Lend(PDF::CreateSoftMask(Doc(doc), Borrowed(samples, size).Reader(), width, height, bits, ObjectOf(hints)));
  });
}
QOX_Exception QOX_ImageCreateSoftMaskFromStream(QOX_SDFDoc doc, QOX_FilterReader samples, int32_t width, int32_t height,
                                                int32_t bits, QOX_Obj hints, QOX_Image* result) {
  return Guard(
      [&] { *result = Lend(PDF::CreateSoftMask(Doc(doc), Reader(samples), width, height, bits, ObjectOf(hints))); });
}
// The data is already encoded in the way that `format` names, one of the QOX_ImageInput values.
// Size, depth and colour space must fit what the data decodes to. Unlike the calls for raw
// samples, this one takes no hints.
QOX_Exception QOX_ImageCreateDirectFromMemory(QOX_SDFDoc doc, const uint8_t* data, size_t size, int32_t width,
                                              int32_t height, int32_t bits, QOX_ColorSpace space, int32_t format,
                                              QOX_Image* result) {
  return Guard([&] {
    *result = Lend(PDF::CreateEncodedImage(Doc(doc), Borrowed(data, size).Reader(), Format(width, height, bits, space),
                                           static_cast<PDF::ImageEncoding>(format)));
  });
}
QOX_Exception QOX_ImageCreateDirectFromStream(QOX_SDFDoc doc, QOX_FilterReader data, int32_t width, int32_t height,
                                              int32_t bits, QOX_ColorSpace space, int32_t format, QOX_Image* result) {
  return Guard([&] {
    *result = Lend(PDF::CreateEncodedImage(Doc(doc), Reader(data), Format(width, height, bits, space),
                                           static_cast<PDF::ImageEncoding>(format)));
  });
}
// Passes the handle on without looking at the object; QOX_ImageIsValid is the call that tells
// whether it is an image.
QOX_Exception QOX_ImageCreateFromObj(QOX_Obj object, QOX_Image* result) {
  return Guard([&] { *result = object; });
}
// Copies the handle, not the image. Both name one object, so a mask set through one is seen
// through the other.
QOX_Exception QOX_ImageCopy(QOX_Image image, QOX_Image* result) {
  return Guard([&] { *result = image; });
}

QOX_Exception QOX_ImageGetSDFObj(QOX_Image image, QOX_Obj* result) {
  return Guard([&] { *result = image; });
}
// Builds the Image from the pointer that ObjectOf gives, not through Of, which needs a reference
// to an object.
QOX_Exception QOX_ImageIsValid(QOX_Image image, bool* result) {
  return Guard([&] { *result = Image(ObjectOf(image)).IsValid(); });
}
// Needs no Guard of its own, as the called function already returns its errors as a QOX_Exception.
QOX_Exception QOX_ImageGetImageData(QOX_Image image, QOX_Filter* result) {
  return QOX_ObjGetDecodedStream(image, result);
}
QOX_Exception QOX_ImageGetImageDataSize(QOX_Image image, int32_t* result) {
  return Guard([&] {
    const uint64_t size = Of(image).GetImageDataSize();
    // The size is counted in 64 bits but handed out in 32. 2147483647 still passes; 2147483648 is
    // reported as an error, as the cast would make it negative.
    QOX_REQUIRE(size <= INT32_MAX, "The image has more data than 32 bits can tell");
    *result = static_cast<int32_t>(size);
  });
}
// The colour space comes as a new handle that the caller has to destroy, while the getters for
// masks and the decode array lend objects.
QOX_Exception QOX_ImageGetImageColorSpace(QOX_Image image, QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(Of(image).GetImageColorSpace()); });
}
QOX_Exception QOX_ImageGetImageWidth(QOX_Image image, int32_t* result) {
  return Guard([&] { *result = Of(image).GetImageWidth(); });
}
QOX_Exception QOX_ImageGetImageHeight(QOX_Image image, int32_t* result) {
  return Guard([&] { *result = Of(image).GetImageHeight(); });
}
QOX_Exception QOX_ImageGetDecodeArray(QOX_Image image, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Of(image).GetDecodeArray()); });
}
QOX_Exception QOX_ImageGetBitsPerComponent(QOX_Image image, int32_t* result) {
  return Guard([&] { *result = Of(image).GetBitsPerComponent(); });
}
QOX_Exception QOX_ImageGetComponentNum(QOX_Image image, int32_t* result) {
  return Guard([&] { *result = Of(image).GetComponentNum(); });
}
QOX_Exception QOX_ImageIsImageMask(QOX_Image image, bool* result) {
  return Guard([&] { *result = Of(image).IsImageMask(); });
}
QOX_Exception QOX_ImageIsImageInterpolate(QOX_Image image, bool* result) {
  return Guard([&] { *result = Of(image).IsImageInterpolate(); });
}
QOX_Exception QOX_ImageGetImageRenderingIntent(QOX_Image image, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Of(image).GetImageRenderingIntent()); });
}

// In PDF this entry is either a stencil image or an array of colour ranges, so the result is a
// plain object. The two setters below match these two forms.
QOX_Exception QOX_ImageGetMask(QOX_Image image, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Of(image).GetMask()); });
}
QOX_Exception QOX_ImageSetMask(QOX_Image image, QOX_Image stencil) {
  return Guard([&] { Of(image).SetMask(Of(stencil)); });
}
// Takes the array form, with a lowest and a highest value for each colour component: six numbers
// for an RGB image.
QOX_Exception QOX_ImageSetMaskWithObj(QOX_Image image, QOX_Obj color_key) {
  return Guard([&] { Of(image).SetMask(&Unwrap<SDF::Obj>(color_key)); });
}
QOX_Exception QOX_ImageGetSoftMask(QOX_Image image, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Of(image).GetSoftMask()); });
}
// A soft mask is an entry apart from the one that QOX_ImageSetMask writes, and PDF viewers prefer
// it where an image has both.
QOX_Exception QOX_ImageSetSoftMask(QOX_Image image, QOX_Image soft_mask) {
  return Guard([&] { Of(image).SetSoftMask(Of(soft_mask)); });
}

// Does not go through WriteFile: ExportImage receives the path itself, and the value it returns is
// passed on as a number.
QOX_Exception QOX_ImageExport(QOX_Image image, QOX_UString path, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(PDF::ExportImage(Of(image), Text(path))); });
}
// *result is set inside the callback, so it may already hold a value if WriteInto fails
// afterwards. The returned exception decides whether it counts.
QOX_Exception QOX_ImageExportFromStream(QOX_Image image, QOX_FilterWriter writer, int32_t* result) {
  return Guard([&] {
    WriteInto(writer, [&](FilterWriter& to) { *result = static_cast<int32_t>(PDF::ExportImage(Of(image), &to)); });
  });
}
// The image handle is unwrapped inside the callback, when the output has already been opened. A
// bad handle therefore fails there and leaves WriteFile before Finish.
QOX_Exception QOX_ImageExportAsTiff(QOX_Image image, QOX_UString path) {
  return Guard([&] { WriteFile(path, [&](FilterWriter& writer) { PDF::ExportImageAsTiff(Of(image), writer); }); });
}
// Writes to the caller's own writer, so there is no file to open or finish here.
QOX_Exception QOX_ImageExportAsTiffFromStream(QOX_Image image, QOX_FilterWriter writer) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { PDF::ExportImageAsTiff(Of(image), to); }); });
}
// Takes the same course as the TIFF export: an error while encoding skips Finish.
QOX_Exception QOX_ImageExportAsPng(QOX_Image image, QOX_UString path) {
  return Guard([&] { WriteFile(path, [&](FilterWriter& writer) { PDF::ExportImageAsPng(Of(image), writer); }); });
}
QOX_Exception QOX_ImageExportAsPngFromStream(QOX_Image image, QOX_FilterWriter writer) {
  return Guard([&] { WriteInto(writer, [&](FilterWriter& to) { PDF::ExportImageAsPng(Of(image), to); }); });
}

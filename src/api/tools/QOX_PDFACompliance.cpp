/*
 * Checks a PDF against a PDF/A conformance level, or converts it, and reports the outcome to C
 * callers. The file comes from a path or a buffer and the settings from plain arguments or an
 * option record, and all four creating calls meet in one Make that builds the PDFACompliance
 * object. Errors are then read from its log by code, each with the objects it concerns, and the
 * result can be saved to a file or to memory.
 */
#include "lumosa/QOX_PDFACompliance.h"

#include <iterator>

#include "api/frame/Frame.h"
#include "api/frame/OptionRecord.h"
#include "api/pdfdoc/Doc.h"
#include "base/core/Rounding.h"
#include "base/values/FindOption.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MappedFile.h"
#include "tools/conformance/steps/Compliance.h"
#include "tools/conformance/xmp/Metadata.h"

using namespace qox;
using namespace qox::api;
using PDF::PDFA::PDFACompliance;
using PDF::PDFA::RunSettings;

namespace {

std::unique_ptr<Filters::Filter> Open(QOX_UString path) { return std::make_unique<Filters::MappedFile>(Text(path)); }

// The bytes are copied, so the caller may free or reuse the buffer as soon as the creating call
// returns.
std::unique_ptr<Filters::Filter> Copy(const uint8_t* buffer, int32_t size) {
  const std::span<const uint8_t> bytes = Values(buffer, size);
  return Filters::ExtSharedBufInputFilter::CreateFromCopy(bytes.data(), bytes.size());
}

// Ownership of the file passes to the new object, and that of the object to the caller, who ends
// it with QOX_PDFAComplianceDestroy.
QOX_PDFACompliance Make(std::unique_ptr<Filters::Filter> file, const RunSettings& settings, StringRef password) {
  return reinterpret_cast<QOX_PDFACompliance>(new PDFACompliance(std::move(file), settings, password));
}

// Only these four settings can be given as plain arguments. The others, such as resolution and
// language, keep the defaults of RunSettings and can be changed only through the calls with
// options.
RunSettings GetSettings(bool convert, uint32_t conformance, uint32_t max_ref_objs, bool first_stop) {
  RunSettings settings;
  settings.level = static_cast<int32_t>(conformance);
  settings.converts = convert;
  settings.stops_at_first = first_stop;
  settings.max_ref_objs = max_ref_objs;
  return settings;
}

// Settings that aren't given stay as they are.
QOX_PDFACompliance Make(std::unique_ptr<Filters::Filter> file, bool convert, const QOX_OptionBase* record) {
  const std::unique_ptr<OptionsBase> options = ReadOptions(record);
  RunSettings settings;
  // Whether to convert is decided by the argument, not by an option.
  settings.converts = convert;
  std::string password;
  ReadOption(*options, "Password", password);
  // Option numbers arrive as doubles, and converting one outside the range of int32_t directly
  // would be undefined behavior. Saturating turns 1e12 into 2147483647 instead.
  if (const auto level = FindOption<double>(*options, "Conformance")) settings.level = ToInt32Saturated(*level);
  ReadOption(*options, "MaxRefObjs", settings.max_ref_objs);
  ReadOption(*options, "FirstStop", settings.stops_at_first);
  ReadOption(*options, "Flatten", settings.flattens);
  ReadOption(*options, "Dpi", settings.dpi);
  ReadOption(*options, "DefaultLangCode", settings.language);
  ReadOption(*options, "StructureData", settings.structure);
  ReadOption(*options, "FigureAltTextPrefix", settings.figure_prefix);
  return Make(std::move(file), settings, password);
}

}  // namespace

QOX_Exception QOX_PDFAComplianceCreateFromFile(bool convert, QOX_UString path, const char* password,
                                               uint32_t conformance, const int32_t* /*error_codes*/,
                                               int32_t /*code_count*/, uint32_t max_ref_objs, bool first_stop,
                                               QOX_PDFACompliance* result) {
  // A null password is passed on as an empty string, since a StringRef needs something to refer
  // to.
  return Guard([&] {
    *result = Make(Open(path), GetSettings(convert, conformance, max_ref_objs, first_stop), password ? password : "");
  });
}
QOX_Exception QOX_PDFAComplianceCreateFromBuffer(bool convert, const uint8_t* buffer, int32_t size,
                                                 const char* password, uint32_t conformance,
                                                 const int32_t* /*error_codes*/, int32_t /*code_count*/,
                                                 uint32_t max_ref_objs, bool first_stop, QOX_PDFACompliance* result) {
  return Guard([&] {
    *result =
        Make(Copy(buffer, size), GetSettings(convert, conformance, max_ref_objs, first_stop), password ? password : "");
  });
}
QOX_Exception QOX_PDFAComplianceCreateFromFileWithOptions(bool convert, QOX_UString path, const QOX_OptionBase* options,
                                                          QOX_PDFACompliance* result) {
  return Guard([&] { *result = Make(Open(path), convert, options); });
}
QOX_Exception QOX_PDFAComplianceCreateFromBufferWithOptions(bool convert, const uint8_t* buffer, int32_t size,
                                                            const QOX_OptionBase* options, QOX_PDFACompliance* result) {
  return Guard([&] { *result = Make(Copy(buffer, size), convert, options); });
}
QOX_Exception QOX_PDFAComplianceDestroy(QOX_PDFACompliance compliance) {
  return Guard([&] { Take<PDFACompliance>(compliance); });
}

QOX_Exception QOX_PDFAComplianceGetErrorCount(QOX_PDFACompliance compliance, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Unwrap<PDFACompliance>(compliance).GetLog().GetCodes().size()); });
}
QOX_Exception QOX_PDFAComplianceGetError(QOX_PDFACompliance compliance, int32_t index, int32_t* result) {
  return Guard([&] { *result = Unwrap<PDFACompliance>(compliance).GetError(index); });
}
// Takes the error code itself, as QOX_PDFAComplianceGetError returns it, not the index of the
// error.
QOX_Exception QOX_PDFAComplianceGetRefObjCount(QOX_PDFACompliance compliance, int32_t code, uint32_t* result) {
  return Guard(
      [&] { *result = static_cast<uint32_t>(Unwrap<PDFACompliance>(compliance).GetLog().GetRefs(code).size()); });
}
QOX_Exception QOX_PDFAComplianceGetRefObj(QOX_PDFACompliance compliance, int32_t code, int32_t index,
                                          uint32_t* result) {
  return Guard([&] {
    // A set holds each number once and in ascending order, so the index counts from the smallest.
    // With 4, 9 and 17, index 1 gives 9, while 3 and -1 give 0 rather than an error. Each call
    // steps from the beginning, so reading a long list takes time that grows with its square.
    const std::set<uint32_t>& objects = Unwrap<PDFACompliance>(compliance).GetLog().GetRefs(code);
    // The sign is tested before the cast, as a negative index would otherwise become a large
    // unsigned number.
    const bool is_there = index >= 0 && static_cast<size_t>(index) < objects.size();
    *result = is_there ? *std::next(objects.begin(), index) : 0;
  });
}
// Needs no compliance handle, so a code can be put into words on its own.
QOX_Exception QOX_PDFAComplianceGetPDFAErrorMessage(uint32_t code, const char** result) {
  return Guard([&] { *result = PDF::PDFA::GetMessage(static_cast<int32_t>(code)); });
}

QOX_Exception QOX_PDFAComplianceSaveAsFromFileName(QOX_PDFACompliance compliance, QOX_UString path, bool linearize) {
  return Guard([&] { Unwrap<PDFACompliance>(compliance).SaveAs(Text(path), linearize); });
}
QOX_Exception QOX_PDFAComplianceSaveAsFromBuffer(QOX_PDFACompliance compliance, const uint8_t** data, uint64_t* size,
                                                 bool linearize) {
  return Guard([&] {
    // A span owns nothing, so the caller borrows these bytes and must not free them. They should
    // be used or copied before the compliance object is destroyed.
    const std::span<const unsigned char> bytes = Unwrap<PDFACompliance>(compliance).SaveAs(linearize);
    *data = bytes.data();
    *size = bytes.size();
  });
}

// Asks only what level the document claims for itself. No PDFACompliance object is made, so the
// claim is not checked here.
QOX_Exception QOX_PDFAComplianceGetDeclaredConformance(QOX_PDFDoc doc, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(PDF::PDFA::GetDeclaredLevel(Doc(doc))); });
}

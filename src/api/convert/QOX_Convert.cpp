#include "lumosa/QOX_Convert.h"

#include "api/frame/Filters.h"
#include "api/pdfdoc/Doc.h"
#include "convert/drawings/CadPages.h"
#include "convert/files/DrawingPages.h"
#include "convert/files/FileKinds.h"
#include "convert/files/ImagingPages.h"
#include "convert/flow/InputFile.h"
#include "convert/html/book/EpubBook.h"
#include "convert/html/reflow/PageReflow.h"
#include "convert/office/OfficeConversion.h"
#include "convert/output/EmfDocument.h"
#include "convert/output/HtmlOutput.h"
#include "convert/output/TiffDocument.h"
#include "convert/svg/pages/SvgDocument.h"
#include "convert/xps/write/XpsDocument.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"

using namespace qox;
using namespace qox::api;

namespace {

QOX_DocumentConversion NewHandle(RefPtr<PDF::DocumentConversion> conversion) {
  return reinterpret_cast<QOX_DocumentConversion>(conversion.release());
}

// Whatever isn't a dictionary holds no options.
SDF::Obj* OptionsOf(QOX_Obj handle) {
  SDF::Obj* options = ObjectOf(handle);
  return options && options->IsDict() ? options : nullptr;
}

// The kind of a file is told by its content, which is then read from the start again.
std::unique_ptr<Filters::Filter> TakeFile(QOX_Filter handle) { return Filters::MakeSeekable(TakeInput(handle)); }

PDF::PDFDoc Target(const QOX_PDFDoc* doc) {
  QOX_REQUIRE_AS("doc", doc, kNullHandle);
  return Doc(*doc);
}

RefPtr<HTML::PageReflow> MakeReflow(QOX_Page page, QOX_UString zones) {
  return MakeRef<HTML::PageReflow>(PDF::Page(ObjectOf(page)), zones ? Text(zones).ConvertToUtf8() : "");
}

}  // namespace

QOX_Exception QOX_ConvertToPdf(QOX_PDFDoc doc, QOX_UString path) {
  return Guard([&] { PDF::Convert::ToPdf(Doc(doc), Text(path)); });
}
QOX_Exception QOX_ConvertFromText(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] { PDF::Convert::FromText(Doc(doc), Text(path), OptionsOf(options)); });
}
QOX_Exception QOX_ConvertFromEmf(QOX_PDFDoc doc, QOX_UString path) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(doc);
    PDF::AppendMetafilePage(target, Text(path));
  });
}
QOX_Exception QOX_ConvertFromSVG(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] { PDF::AppendSvgPage(Doc(doc), Text(path), ObjectOf(options)); });
}
QOX_Exception QOX_ConvertFromCAD(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(doc);
    PDF::AppendCadPages(target, Text(path), OptionsOf(options));
  });
}
QOX_Exception QOX_ConvertFromDICOM(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(doc);
    PDF::AppendScanPages(target, Text(path), OptionsOf(options));
  });
}
QOX_Exception QOX_ConvertFromTiff(QOX_PDFDoc doc, QOX_Filter file) {
  return Guard([&] {
    auto input = TakeFile(file);
    PDF::Convert::FromTiff(Doc(doc), std::move(input));
  });
}
QOX_Exception QOX_ConvertFromXps(QOX_PDFDoc doc, QOX_UString path) {
  return Guard([&] { PDF::Convert::FromXps(Doc(doc), PDF::OpenInputFile(Text(path))); });
}
QOX_Exception QOX_ConvertFromXpsMem(QOX_PDFDoc doc, const uint8_t* data, uint64_t size) {
  return Guard([&] {
    QOX_REQUIRE_AS("data", data, kNullHandle);
    PDF::Convert::FromXps(Doc(doc), std::make_unique<Filters::ExtBufInputFilter>(data, size));
  });
}

QOX_Exception QOX_ConvertToXps(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] { XPS::WriteXps(Doc(doc), Text(path), XPS::ReadXpsOptions(OptionsOf(options))); });
}
QOX_Exception QOX_ConvertFileToXps(QOX_UString from, QOX_UString to, QOX_Obj options) {
  return Guard([&] { PDF::Convert::ToXps(Text(from), Text(to), OptionsOf(options)); });
}

QOX_Exception QOX_ConvertToTiff(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] { PDF::WriteTiff(Doc(doc), Text(path), PDF::ReadTiffOptions(OptionsOf(options))); });
}
QOX_Exception QOX_ConvertToTiffWithFilter(QOX_PDFDoc doc, QOX_Filter output, QOX_Obj options) {
  return Guard(
      [&] { PDF::WriteTiff(Doc(doc), Unwrap<Filters::Filter>(output), PDF::ReadTiffOptions(OptionsOf(options))); });
}
QOX_Exception QOX_ConvertFileToTiff(QOX_UString from, QOX_UString to, QOX_Obj options) {
  return Guard(
      [&] { PDF::WriteTiff(PDF::OpenForTiff(Text(from)), Text(to), PDF::ReadTiffOptions(OptionsOf(options))); });
}
QOX_Exception QOX_ConvertFileToTiffWithFilter(QOX_UString from, QOX_Filter output, QOX_Obj options) {
  return Guard([&] {
    const PDF::PDFDoc doc = PDF::OpenForTiff(Text(from));
    PDF::WriteTiff(doc, Unwrap<Filters::Filter>(output), PDF::ReadTiffOptions(OptionsOf(options)));
  });
}

QOX_Exception QOX_ConvertDocToEmf(QOX_PDFDoc doc, QOX_UString path) {
  return Guard([&] { PDF::WriteEmf(Doc(doc), Text(path)); });
}
QOX_Exception QOX_ConvertPageToEmf(QOX_Page page, QOX_UString path) {
  return Guard([&] { PDF::WriteEmf(PDF::Page(ObjectOf(page)), Text(path)); });
}

QOX_Exception QOX_ConvertToHtml(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] { PDF::ConvertToHtml(Doc(doc), Text(path), OptionsOf(options)); });
}
QOX_Exception QOX_ConvertFileToHtml(QOX_UString from, QOX_UString to, QOX_Obj options) {
  return Guard([&] { PDF::ConvertToHtml(Text(from), Text(to), OptionsOf(options)); });
}

QOX_Exception QOX_ConvertToEpub(QOX_PDFDoc doc, QOX_UString path, QOX_Obj html_options, QOX_Obj epub_options) {
  return Guard([&] {
    HTML::WriteBook(Doc(doc), Text(path), HTML::ReadHtmlOptions(OptionsOf(html_options)),
                    HTML::ReadBookOptions(OptionsOf(epub_options)));
  });
}
QOX_Exception QOX_ConvertFileToEpub(QOX_UString from, QOX_UString to, QOX_Obj html_options, QOX_Obj epub_options) {
  return Guard([&] {
    const HTML::HtmlOptions settings = HTML::ReadHtmlOptions(OptionsOf(html_options));
    const HTML::BookOptions book = HTML::ReadBookOptions(OptionsOf(epub_options));
    HTML::WriteBook(PDF::OpenAsPdf(Text(from), "PDF file to Epub"), Text(to), settings, book);
  });
}

QOX_Exception QOX_ConvertPageToHtml(QOX_Page page, QOX_UString* result) {
  return QOX_ConvertPageToHtmlZoned(page, nullptr, result);
}
QOX_Exception QOX_ConvertPageToHtmlZoned(QOX_Page page, QOX_UString zones_json, QOX_UString* result) {
  return Guard([&] { *result = api::NewHandle(UString(StringRef(MakeReflow(page, zones_json)->GetHtml()))); });
}
QOX_Exception QOX_ConvertCreateReflow(QOX_Page page, QOX_UString zones_json, QOX_Reflow* result) {
  return Guard([&] {
    RefPtr<HTML::PageReflow> reflow = MakeReflow(page, zones_json);
    reflow->options.shows_marks = false;
    *result = reinterpret_cast<QOX_Reflow>(reflow.release());
  });
}

QOX_Exception QOX_ConvertDocToSvg(QOX_PDFDoc doc, QOX_UString path) {
  return QOX_ConvertDocToSvgWithOptions(doc, path, nullptr);
}
QOX_Exception QOX_ConvertDocToSvgWithOptions(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] { SVG::WriteSvg(Doc(doc), Text(path), SVG::ReadSvgOptions(OptionsOf(options))); });
}
QOX_Exception QOX_ConvertPageToSvg(QOX_Page page, QOX_UString path) {
  return QOX_ConvertPageToSvgWithOptions(page, path, nullptr);
}
QOX_Exception QOX_ConvertPageToSvgWithOptions(QOX_Page page, QOX_UString path, QOX_Obj options) {
  return Guard([&] { SVG::WriteSvg(PDF::Page(ObjectOf(page)), Text(path), SVG::ReadSvgOptions(OptionsOf(options))); });
}

QOX_Exception QOX_ConvertOfficeToPdfWithPath(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] { PDF::Convert::FromOffice(Doc(doc), PDF::OpenInputFile(Text(path)), OptionsOf(options)); });
}
QOX_Exception QOX_ConvertOfficeToPdfWithFilter(QOX_PDFDoc doc, QOX_Filter file, QOX_Obj options) {
  return Guard([&] {
    auto input = TakeFile(file);
    PDF::Convert::FromOffice(Doc(doc), std::move(input), OptionsOf(options));
  });
}
QOX_Exception QOX_ConvertWordToPdf(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] { PDF::Convert::FromWord(Doc(doc), Text(path), OptionsOf(options)); });
}
QOX_Exception QOX_ConvertWordToPdfWithFilter(QOX_PDFDoc doc, QOX_Filter file, QOX_Obj options) {
  return Guard([&] {
    auto input = TakeFile(file);
    PDF::Convert::FromWord(Doc(doc), std::move(input), OptionsOf(options));
  });
}

QOX_Exception QOX_ConvertStreamingPdfConversionWithPdfAndPath(const QOX_PDFDoc* doc, QOX_UString path, QOX_Obj options,
                                                              QOX_DocumentConversion* result) {
  return Guard([&] { *result = NewHandle(PDF::CreateConversion(Target(doc), Text(path), OptionsOf(options))); });
}
QOX_Exception QOX_ConvertStreamingPdfConversionWithPdfAndFilter(const QOX_PDFDoc* doc, QOX_Filter file, QOX_Obj options,
                                                                QOX_DocumentConversion* result) {
  return Guard([&] {
    auto input = TakeFile(file);
    *result = NewHandle(PDF::CreateConversion(Target(doc), std::move(input), OptionsOf(options)));
  });
}
QOX_Exception QOX_ConvertStreamingPdfConversionWithPath(QOX_UString path, QOX_Obj options,
                                                        QOX_DocumentConversion* result) {
  return Guard([&] { *result = NewHandle(PDF::CreateConversion(PDF::PDFDoc(), Text(path), OptionsOf(options))); });
}
QOX_Exception QOX_ConvertStreamingPdfConversionWithFilter(QOX_Filter file, QOX_Obj options,
                                                          QOX_DocumentConversion* result) {
  return Guard([&] { *result = NewHandle(PDF::CreateConversion(PDF::PDFDoc(), TakeFile(file), OptionsOf(options))); });
}

QOX_Exception QOX_ConvertWordToPdfConversion(const QOX_PDFDoc* doc, QOX_UString path, QOX_Obj options,
                                             QOX_DocumentConversion* result) {
  return Guard([&] { *result = NewHandle(PDF::CreateOfficeConversion(Target(doc), Text(path), OptionsOf(options))); });
}
QOX_Exception QOX_ConvertWordToPdfConversionWithFilter(const QOX_PDFDoc* doc, QOX_Filter file, QOX_Obj options,
                                                       QOX_DocumentConversion* result) {
  return Guard([&] {
    auto input = TakeFile(file);
    *result = NewHandle(PDF::CreateOfficeConversion(Target(doc), std::move(input), OptionsOf(options)));
  });
}

QOX_Exception QOX_ConvertCreateOfficeTemplateWithPath(QOX_UString path, QOX_Obj options, QOX_TemplateDocument* result) {
  return Guard([&] {
    *result = reinterpret_cast<QOX_TemplateDocument>(PDF::CreateTemplate(Text(path), OptionsOf(options)).release());
  });
}
QOX_Exception QOX_ConvertCreateOfficeTemplateWithFilter(QOX_Filter file, QOX_Obj options,
                                                        QOX_TemplateDocument* result) {
  return Guard([&] {
    *result = reinterpret_cast<QOX_TemplateDocument>(PDF::CreateTemplate(TakeFile(file), OptionsOf(options)).release());
  });
}

/*
 * Finds out what kind of file is given and turns it into pages of a document. The table kKinds
 * pairs the tests for a kind with its ways of converting: at once by `append`, or through a
 * conversion object by `create`. Convert::ToPdf takes either way, while CreateConversion hands out
 * the object and so sees just the rows that have `create`. An ending is tried first and the
 * content after it. Conversions through Convert go through ConvertAtOnce, which removes the pages
 * of a failed attempt before the error goes on.
 */
#include "convert/files/FileKinds.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <mutex>
#include <optional>

#include "addons/bridges/Imaging.h"
#include "addons/html/HtmlConverter.h"
#include "addons/html/HtmlModule.h"
#include "base/core/Exception.h"
#include "convert/drawings/CadPages.h"
#include "convert/files/DrawingPages.h"
#include "convert/files/ImagingPages.h"
#include "convert/files/PictureConversion.h"
#include "convert/files/PicturePages.h"
#include "convert/flow/InputFile.h"
#include "convert/flow/MarkdownConversion.h"
#include "convert/flow/PageCopies.h"
#include "convert/flow/TextConversion.h"
#include "convert/mail/MailConversion.h"
#include "convert/office/OfficeConversion.h"
#include "convert/programs/InstalledOffice.h"
#include "convert/programs/Printers.h"
#include "convert/xps/pages/XpsConversion.h"
#include "convert/xps/write/XpsDocument.h"
#include "ooxml/office/OfficeFile.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {
namespace {

// Endings are compared exactly, so one added to these lists needs its dot and its lower case.
constexpr StringRef kPDF[] = {".pdf"};
constexpr StringRef kPackages[] = {".xps", ".oxps", ".wvp"};
constexpr StringRef kMarkdown[] = {".md"};
constexpr StringRef kText[] = {".txt", ".xml", ".log", ".cpp", ".hpp", ".monotext", ".plaintext"};
constexpr StringRef kWebPages[] = {".htm", ".html", ".mht", ".mhtml"};
constexpr StringRef kDrawings[] = {".svg", ".svgz"};
constexpr StringRef kTechnicalDrawings[] = {".rvt", ".rfa", ".dwg", ".dgn", ".dxf", ".dwf"};
constexpr StringRef kMetafiles[] = {".emf", ".wmf"};
constexpr StringRef kPictures[] = {".bmp",  ".dib", ".rle",  ".gif", ".jpe", ".jpg", ".jfif",
                                   ".jpeg", ".jpf", ".jpx",  ".jp2", ".j2k", ".j2c", ".jpc",
                                   ".png",  ".tif", ".tiff", ".cal", ".hdp", ".wdp", ".jxr"};

// The list is a template argument rather than a parameter, so that each list yields a plain
// function that fits the pointer in InputKind.
template <const auto& kEndings>
bool Has(StringRef ending) {
  return std::ranges::find(kEndings, ending) != std::end(kEndings);
}

bool IsOffice(Filters::Filter& file) {
  return OOXML::DetermineOfficeFileType(*file.CreateInputIterator()) != OOXML::OfficeFileType::unknown;
}

RefPtr<DocumentConversion> CreateText(const PDFDoc& into, std::unique_ptr<Filters::Filter> file, SDF::Obj* options) {
  // Has to be read before the file is moved away in the next step.
  const std::string ending = FindExtension(file->GetFilePath(), options);
  return CreateTextConversion(into, std::move(file), ending, options);
}

void AppendText(PDFDoc& into, const UString& path) { CreateText(into, OpenInputFile(path), nullptr)->Convert(); }

bool HasBrowser() { return FindHtmlModule() != HtmlModule::none; }

void AppendWebPage(PDFDoc& into, const UString& path) {
  HtmlConverter converter;
  converter.SetSandboxForUser();
  converter.InsertFromUrl(path.ConvertToUtf8());
  converter.Convert(into);
}

// A printer mode of printer_only rules the installed office out before anything looks for it.
bool MayAskOffice() { return GetPrinterMode() != PrinterMode::printer_only && HasInstalledOffice(); }

// This and the next function pass null options, to fit the `append` pointer, which has no place
// for them.
void AppendDrawing(PDFDoc& into, const UString& path) { AppendSvgPage(into, path, nullptr); }

void AppendTechnicalDrawing(PDFDoc& into, const UString& path) { AppendCadPages(into, path, nullptr); }

// Takes options because `create` passes them, but copying pages uses none.
RefPtr<DocumentConversion> CreateCopies(const PDFDoc& into, std::unique_ptr<Filters::Filter> file, SDF::Obj*) {
  return CreatePageCopies(into, std::move(file));
}

RefPtr<DocumentConversion> CreatePictures(const PDFDoc& into, std::unique_ptr<Filters::Filter> file,
                                          SDF::Obj* options) {
  // Shared, so that the lambda below can be copied and keeps the file alive for as long as it is
  // held itself.
  const std::shared_ptr<Filters::Filter> input = std::move(file);
  return CreatePictureConversion(
      into, [=] { return ListPictures(input); }, options);
}

// A row needs `append` or `create`, and `holds` is of use only together with `create`, since
// FindByContent skips rows without it.
struct InputKind {
  bool (*has)(StringRef ending);
  bool (*holds)(Filters::Filter& file);               // null: only the ending tells
  bool (*is_there)();                                 // false when its program is missing; null: it needs none
  void (*append)(PDFDoc& into, const UString& path);  // all at once; null: by `create`
  // Null: it can't be done step by step
  RefPtr<DocumentConversion> (*create)(const PDFDoc& into, std::unique_ptr<Filters::Filter> file, SDF::Obj* options);
};

// The first row with the ending wins, else the first one that knows the content.
constexpr InputKind kKinds[] = {
    {Has<kText>, nullptr, nullptr, AppendText, CreateText},
    {Has<kMarkdown>, nullptr, nullptr, nullptr, CreateMarkdownConversion},
    {Has<kPDF>, PDFDoc::IsPDF, nullptr, nullptr, CreateCopies},
    {IsOfficeExtension, IsOffice, nullptr, nullptr, CreateOfficeConversion},
    {IsMailExtension, IsOutlookMessage, nullptr, nullptr, CreateMailConversion},
    {Has<kPackages>, nullptr, nullptr, nullptr, XPS::CreateXpsConversion},
    {Has<kWebPages>, nullptr, HasBrowser, AppendWebPage, nullptr},
    {Has<kDrawings>, nullptr, nullptr, AppendDrawing, nullptr},
    {Has<kMetafiles>, nullptr, nullptr, AppendMetafilePage, nullptr},
    {Has<kPictures>, nullptr, nullptr, AppendPicturePages, nullptr},
    {IsPictureExtension, HoldsPictures, nullptr, nullptr, CreatePictures},
    {Has<kTechnicalDrawings>, nullptr, HasCadProgram, AppendTechnicalDrawing, nullptr},
    {IsImagingExtension, nullptr, HasImagingProgram, AppendImagingPages, nullptr},
    {IsForInstalledOffice, nullptr, MayAskOffice, AppendInstalledOfficePages, nullptr},
};

bool IsThere(const InputKind& kind) { return !kind.is_there || kind.is_there(); }

// With `in_steps`, rows without `create` are passed over and the search goes on: the row of
// kPictures is skipped, and a later row may still take the ending. The ending is tested before
// IsThere, so that programs are looked for only when they matter.
const InputKind* FindByEnding(StringRef ending, bool in_steps) {
  const auto* kind = std::ranges::find_if(
      kKinds, [&](const InputKind& one) { return (one.create || !in_steps) && one.has(ending) && IsThere(one); });
  return kind == std::end(kKinds) ? nullptr : kind;
}

// Asks the rows for PDF, office files, mail and pictures in that order. Reading the file comes
// last in the test, after the conditions that cost less.
const InputKind* FindByContent(Filters::Filter& file) {
  const auto* kind = std::ranges::find_if(
      kKinds, [&](const InputKind& one) { return one.create && one.holds && IsThere(one) && one.holds(file); });
  return kind == std::end(kKinds) ? nullptr : kind;
}

// The copy of the document stands for the same pages as the caller's, and lets a caller with a
// const reference have them removed.
void RemovePagesFrom(PDFDoc doc, uint32_t count) {
  const std::scoped_lock lock(doc.GetDocument().lock);
  while (doc.GetPageCount() > count) doc.PageRemove(doc.GetPageIterator(doc.GetPageCount()));
}

// The count is taken before anything runs, so pages that were already there survive a failure.
// Whatever was thrown is passed on unchanged.
void ConvertAtOnce(const PDFDoc& doc, const std::function<void()>& convert) {
  const uint32_t count = doc.GetPageCount();
  try {
    convert();
  } catch (...) {
    RemovePagesFrom(doc, count);
    throw;
  }
}

// Callers know this text around the reason. Office files have the reason alone.
void ConvertOrTell(const PDFDoc& doc, const std::function<void()>& convert, const std::string& what = "file") {
  const auto fail = [&](const std::string& reason, uint32_t code) {
    const std::string message = "An error occurred while converting the " + what + ".\nDetailed error:\n\t" + reason;
    // Thrown by hand instead of through QOX_FAIL, so that the code of the first error can go
    // along. Errors of the standard library get the code 0.
    throw Common::Exception("false", __LINE__, "FileKinds", "qox::PDF::ConvertOrTell", message.c_str(), code);
  };
  try {
    // The pages are already taken back when the handlers below put the new message together.
    ConvertAtOnce(doc, convert);
  } catch (const Common::Exception& error) {
    fail(error.GetMessage(), error.GetErrorCode());
  } catch (const std::exception& error) {
    fail(error.what(), 0);
  }
}

// Missing files and missing endings get an error each. A file without an ending is refused here
// even if its content would tell what it is.
std::string GetKind(const UString& path) {
  QOX_REQUIRE(std::filesystem::exists(path.ConvertToUtf8()), "Input file does not exist.");
  std::string extension = FindExtension(path, nullptr);
  QOX_REQUIRE(!extension.empty(), "Input file is of unknown type because file extension is not specified.");
  return extension;
}

void AppendFile(PDFDoc doc, const UString& path) {
  const std::string ending = GetKind(path);
  // Old office documents go to the installed office if it may be asked, ahead of the table. The
  // file is opened last, after the ending and the office have been checked.
  if (IsOfficeExtension(ending) && MayAskOffice() && OOXML::IsOlderDocument(*OpenInputFile(path)))
    return AppendInstalledOfficePages(doc, path);
  // Takes rows without `create`, too, since all is done at once here.
  const InputKind* const kind = FindByEnding(ending, false);
  if (kind && kind->append) return kind->append(doc, path);  // text also for Word's XML: as it is written
  // Reached without a row, or with one that has only `create`, such as the one for ".md". The
  // content is looked at only when the ending found nothing, for example when the program for it
  // is missing.
  const bool is_known = kind || FindByContent(*OpenInputFile(path));
  QOX_REQUIRE(is_known, "Unable to find printer");  // callers know that no other way was left
  // Chooses the row again by itself, now among those with `create`, and opens the file anew.
  CreateConversion(doc, path, nullptr)->Convert();
}

constexpr char kUseDocument[] =
    "You will need to open the file with its password and then call this convert method again using the PDFDoc "
    "object\n";

// A PDF file as it is, with its bookmarks and properties, or a new document of any other file
PDFDoc ReadAsPDF(const UString& path, const std::string& purpose, const char* way_out) {
  // Only the ending counts here: a PDF under another ending is converted into a new document and
  // doesn't keep its own.
  if (!Has<kPDF>(GetKind(path))) {
    const PDFDoc doc;
    AppendFile(doc, path);
    return doc;
  }
  PDFDoc doc = PDFDoc::CreateFromMappedFile(path);
  // Fails for a file that can't be unlocked without a password. The caller's `way_out` ends the
  // message, as the remedy depends on the function that was called.
  QOX_REQUIRE(doc.InitSecurityHandler(), "Unable to convert %s because it is secured with a password. %s",
              purpose.c_str(), way_out);
  return doc;
}

void CopyFile(const UString& from, const UString& to) {
  const std::unique_ptr<Filters::Filter> source = OpenInputFile(from);
  Filters::FilterReader reader(*source);
  SDF::WholeFile file(to);
  Filters::FilterWriter writer(file.GetFilter());
  writer.WriteFilter(reader);
  // The writer's buffer must be emptied before Finish closes the file off, or the end of the copy
  // would be missing.
  writer.FlushAll();
  file.Finish();
}

}  // namespace

// Programs ask this before they convert a file, and have always been told so of office files, texts and web pages.
bool RequiresPrinter(const UString& path) {
  // Judges by the ending alone and never opens the file. Of the metafiles ".emf" is excepted by
  // name, so ".wmf" gives true, while a path without an ending gives false.
  const std::string ending = FindExtension(path, nullptr);
  return !ending.empty() && ending != ".emf" && !Has<kPDF>(ending) && !Has<kPackages>(ending) &&
         !Has<kPictures>(ending) && !Has<kDrawings>(ending);
}

RefPtr<DocumentConversion> CreateConversion(const PDFDoc& target, const UString& path, SDF::Obj* options) {
  // Pictures are listed from the path and not from an opened file. Everything else is opened and
  // goes to the other overload.
  if (IsPictureExtension(FindExtension(path, options)))
    return CreatePictureConversion(
        target, [=] { return ListPictures(path); }, options);
  return CreateConversion(target, OpenInputFile(path), options);
}

RefPtr<DocumentConversion> CreateConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                            SDF::Obj* options) {
  const std::string extension = FindExtension(file->GetFilePath(), options);
  // The ending ".xml" belongs to the row for text, which comes first. Word's XML is kept from it
  // by skipping the endings, and the content then leads to the row for office files. AppendFile
  // takes such a file as text instead.
  const bool is_word_xml = extension == ".xml" && IsOffice(*file);
  const InputKind* kind = is_word_xml ? nullptr : FindByEnding(extension, true);
  if (!kind) kind = FindByContent(*file);
  if (!kind) QOX_FAIL("Unable to create conversion for filetype \"%s\"", extension.c_str());
  // Both searches return rows with `create` here, so the pointer is never null.
  return kind->create(target, std::move(file), options);
}

RefPtr<TemplateDocument> CreateTemplate(const UString& path, SDF::Obj* options) {
  return CreateTemplate(OpenInputFile(path), options);
}

// Other files become templates, too, but can't be filled. Those that have no conversion raise an error here.
RefPtr<TemplateDocument> CreateTemplate(std::unique_ptr<Filters::Filter> file, SDF::Obj* options) {
  const std::string extension = FindExtension(file->GetFilePath(), options);
  const bool is_office = IsOfficeExtension(extension) || IsOffice(*file);
  // The conversion is thrown away at once: it is made for the error that it raises when there is
  // none for the file. The file is used up by it, which is why the template below gets null in
  // this case.
  if (!is_office) CreateConversion(PDFDoc(), std::move(file), options);
  return MakeRef<TemplateDocument>(is_office ? std::move(file) : nullptr, options);
}

void Convert::FromText(const PDFDoc& doc, const UString& path, SDF::Obj* options) {
  ConvertOrTell(
      doc, [&] { CreateTextConversion(doc, OpenInputFile(path), FindExtension(path, options), options)->Convert(); });
}

void Convert::FromOffice(const PDFDoc& doc, std::unique_ptr<Filters::Filter> file, SDF::Obj* options) {
  const std::string extension = FindExtension(file->GetFilePath(), options);
  // Mail is what remains: an ending of mail, or neither an ending nor content of an office file.
  // Content is read only when the ending settles nothing.
  const bool is_mail = IsMailExtension(extension) || (!IsOfficeExtension(extension) && !IsOffice(*file));
  ConvertAtOnce(doc, [&] {
    (is_mail ? CreateMailConversion(doc, std::move(file), options)
             : CreateOfficeConversion(doc, std::move(file), options))
        ->Convert();
  });
}

void Convert::FromWord(const PDFDoc& doc, std::unique_ptr<Filters::Filter> file, SDF::Obj* options) {
  ConvertAtOnce(doc, [&] { CreateOfficeConversion(doc, std::move(file), options)->Convert(); });
}

void Convert::FromWord(const PDFDoc& doc, const UString& path, SDF::Obj* options) {
  ConvertAtOnce(doc, [&] { CreateOfficeConversion(doc, path, options)->Convert(); });
}

void Convert::FromTiff(const PDFDoc& doc, std::unique_ptr<Filters::Filter> file) {
  // A copy that isn't const, for a function that wants one; it stands for the same document, so
  // the pages arrive in `doc`.
  PDFDoc target = doc;
  ConvertOrTell(
      doc, [&] { AppendTIFFPages(target, std::move(file)); }, "TIFF");
}

void Convert::FromXps(const PDFDoc& doc, std::unique_ptr<Filters::Filter> file) {
  ConvertAtOnce(doc, [&] { XPS::CreateXpsConversion(doc, std::move(file), nullptr)->Convert(); });
}

void Convert::ToPdf(const PDFDoc& doc, const UString& path) {
  // The document may have pages already: new ones are added behind them, and a failure leaves the
  // old ones.
  ConvertOrTell(doc, [&] { AppendFile(doc, path); });
}

PDFDoc OpenAsPdf(const UString& path, const std::string& purpose) {
  std::optional<PDFDoc> doc;
  // The empty document has nothing to take back. It is passed only to get the errors wrapped in
  // the usual text.
  ConvertOrTell(PDFDoc(), [&] {
    doc = ReadAsPDF(path, purpose, kUseDocument);
    QOX_REQUIRE(doc->GetPageCount() > 0, "Invalid page range was specified.");
  });
  // Always filled at this point, since a failure inside the lambda has left the function by an
  // exception.
  return *doc;
}

void Convert::ToXps(const UString& from, const UString& to, SDF::Obj* options) {
  ConvertOrTell(PDFDoc(), [&] {
    // Read before the source is looked at, so that wrong options are told first, even for a file
    // that is merely copied.
    const XPS::XpsOptions settings = XPS::ReadXpsOptions(options);
    // A file that is a package already is copied byte for byte, and the settings have no effect on
    // it.
    if (Has<kPackages>(GetKind(from))) return CopyFile(from, to);
    const PDFDoc doc =
        ReadAsPDF(from, "PDF file to XPS",
                  "You will need to open the file with its password and then call Convert::Xps(pdfdoc, filename)");
    XPS::WriteXps(doc, to, settings);
  });
}

}  // namespace qox::PDF

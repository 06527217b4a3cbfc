// What bench_compare has the library do, through its C interface.
#pragma once

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>
#include <vector>

#include "lumosa/lumosa.h"

// Runs one named job on one input and leaves the results in a folder. Work starts the library,
// picks the job and, for most jobs, opens a document that it passes to the job's function and
// destroys afterwards. The functions destroy the texts, iterators and documents that they make
// themselves, but not the document they are given. Nearly all calls go through Check or Get, so an
// error ends the process; ConvertAll makes an exception for the conversion itself.
constexpr uint32_t kDrawnPages = 10;

// A null error means success. Otherwise the whole process ends with status 1, even when a drawing
// thread calls this, and the cleanup further down in the callers doesn't run.
inline void Check(QOX_Exception error) {
  if (!error) return;
  std::fprintf(stderr, "%s\n", QOX_GetFullMessage(error));
  std::exit(1);
}

// Calls a C function that returns an error and writes its result through a last pointer:
// Get<uint32_t>(QOX_PDFDocGetPageCount, doc) calls QOX_PDFDocGetPageCount(doc, &result). Callers
// must name Result, as it can't be deduced, and it must be the type that the function's pointer
// points to.
template <class Result, class Function, class... Args>
Result Get(Function function, Args... args) {
  Result result{};
  Check(function(args..., &result));
  return result;
}

// The caller owns the text and has to pass it to QOX_UStringDestroy.
inline QOX_UString MakeText(const std::string& utf8) {
  return Get<QOX_UString>(QOX_UStringCreateFromCharString, utf8.c_str(), -1, QOX_UStringUtf8);
}

inline std::vector<std::string> ListFiles(const std::string& folder) {
  std::vector<std::string> files;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) files.push_back(entry.path());
  std::sort(files.begin(), files.end());
  return files;
}

// The flags go to the library as they are, and the document still belongs to the caller
// afterwards.
inline void Save(QOX_PDFDoc doc, const std::string& path, uint32_t flags = 0) {
  const QOX_UString text = MakeText(path);
  Check(QOX_PDFDocSave(doc, text, flags));
  Check(QOX_UStringDestroy(text));
}

// Page numbers start at 1 and the range includes both ends, so page to page is a single page.
// Three pages give 1.pdf, 2.pdf and 3.pdf. Each part is destroyed before the next is made, so only
// one is held at a time.
inline void Split(QOX_PDFDoc doc, const std::string& folder) {
  const uint32_t count = Get<uint32_t>(QOX_PDFDocGetPageCount, doc);
  for (uint32_t page = 1; page <= count; ++page) {
    const auto part = Get<QOX_PDFDoc>(QOX_PDFDocCreate);
    Check(QOX_PDFDocInsertPages(part, 1, doc, page, page, 0));
    Save(part, folder + "/" + std::to_string(page) + ".pdf");
    Check(QOX_PDFDocDestroy(part));
  }
}

// One extractor and one text serve all pages; the length of the text is added up after each page,
// and only the sum is printed.
inline void ReadText(QOX_PDFDoc doc) {
  const auto extractor = Get<QOX_TextExtractor>(QOX_TextExtractorCreate);
  const QOX_UString text = MakeText("");
  size_t units = 0;
  const auto count = Get<uint32_t>(QOX_PDFDocGetPageCount, doc);
  for (uint32_t page = 1; page <= count; ++page) {
    Check(QOX_TextExtractorBegin(extractor, Get<QOX_Page>(QOX_PDFDocGetPage, doc, page), nullptr, 0));
    Check(QOX_TextExtractorGetAsText(extractor, true, text));
    units += Get<uint32_t>(QOX_UStringGetLength, text);
  }
  Check(QOX_UStringDestroy(text));
  Check(QOX_TextExtractorDestroy(extractor));
  std::printf("%zu\n", units);
}

// Fills all texts of a form.
inline void Fill(QOX_PDFDoc doc) {
  const QOX_UString text = MakeText("Text");
  const auto fields = Get<QOX_Iterator>(QOX_PDFDocGetFieldIteratorBegin, doc);
  // The step is in the loop header, so that the continue below moves the iterator on, too.
  for (; Get<bool>(QOX_IteratorHasNext, fields); Check(QOX_IteratorNext(fields))) {
    auto* const field = static_cast<QOX_Field*>(Get<void*>(QOX_IteratorCurrent, fields));
    if (Get<QOX_FieldType>(QOX_FieldGetType, field) != QOX_FieldText) continue;
    // Setting a value hands back a collection of changes, which is ours to destroy even though
    // nothing here reads it.
    Check(QOX_ViewChangeCollectionDestroy(Get<QOX_ViewChangeCollection>(QOX_FieldSetValueAsString, field, text)));
    // Comes after the new value, so that the appearance is made from that and not from the old
    // one.
    Check(QOX_FieldRefreshAppearance(field));
  }
  Check(QOX_IteratorDestroy(fields));
  Check(QOX_UStringDestroy(text));
}

// Signing happens in two steps: the field is told the key, and the Save that follows makes the
// signature. That is why the key and the name are destroyed only after Save.
inline void Sign(QOX_PDFDoc doc, const std::string& key_path, const std::string& path) {
  const QOX_UString name = MakeText(""), key = MakeText(key_path);
  auto field = Get<QOX_DigitalSignatureField>(QOX_PDFDocCreateDigitalSignatureField, doc, name);
  Check(QOX_DigitalSignatureFieldSignOnNextSave(&field, key, name));
  // An incremental save appends to the bytes of the old file and builds on its cross-reference
  // table. Where that table had to be repaired, there is nothing sound to build on, so the
  // document is written in full.
  const bool was_damaged = Get<bool>(QOX_PDFDocHasRepairedXRef, doc);
  Save(doc, path, was_damaged ? 0 : QOX_SDFDocSaveIncremental);
  Check(QOX_UStringDestroy(key));
  Check(QOX_UStringDestroy(name));
}

// Joins the document with itself.
inline void Merge(QOX_PDFDoc doc, const std::string& path) {
  const auto result = Get<QOX_PDFDoc>(QOX_PDFDocCreate);
  const auto count = Get<uint32_t>(QOX_PDFDocGetPageCount, doc);
  // The place is counted from 1: with 3 pages, the first copy goes in at 1 and the second at 4,
  // just behind the first.
  for (uint32_t copy = 0; copy < 2; ++copy) Check(QOX_PDFDocInsertPages(result, copy * count + 1, doc, 1, count, 0));
  Save(result, path);
  Check(QOX_PDFDocDestroy(result));
}

// Joins all documents of a folder.
inline void MergeAll(const std::string& folder, const std::string& path) {
  const auto result = Get<QOX_PDFDoc>(QOX_PDFDocCreate);
  for (const std::string& file : ListFiles(folder)) {
    const auto doc = Get<QOX_PDFDoc>(QOX_PDFDocCreateFromFilePath, file.c_str());
    // Asked anew for each file, as the result grows: 1 while it is empty, 4 after a file of 3
    // pages.
    const auto end = Get<uint32_t>(QOX_PDFDocGetPageCount, result) + 1;
    Check(QOX_PDFDocInsertPages(result, end, doc, 1, Get<uint32_t>(QOX_PDFDocGetPageCount, doc), 0));
    Check(QOX_PDFDocDestroy(doc));
  }
  Save(result, path);
  Check(QOX_PDFDocDestroy(result));
}

// Packs the streams anew and leaves the images as they are.
inline void Optimize(QOX_PDFDoc doc, const std::string& path) {
  auto images = Get<QOX_OptimizerImageSettings>(QOX_OptimizerImageSettingsInit);
  auto mono = Get<QOX_OptimizerMonoImageSettings>(QOX_OptimizerMonoImageSettingsInit);
  auto text = Get<QOX_OptimizerTextSettings>(QOX_OptimizerTextSettingsInit);
  // The defaults must be there before single members are changed. The same image settings are
  // passed twice below, so one change here serves both arguments.
  images.m_compression = QOX_OptimizerNone, images.m_downsampling = 0;
  mono.m_compression = QOX_OptimizerMonoNone, mono.m_downsampling = 0;
  Check(QOX_OptimizerOptimize(doc, &images, &images, &mono, &text, true));
  Save(doc, path);
}

// The converter fills an empty document, which is then saved like any other. Work returns the 0 as
// its own result.
inline int Convert(const char* from, const std::string& to) {
  const auto doc = Get<QOX_PDFDoc>(QOX_PDFDocCreate);
  const QOX_UString path = MakeText(from);
  Check(QOX_ConvertOfficeToPdfWithPath(doc, path, nullptr));
  Check(QOX_UStringDestroy(path));
  Save(doc, to);
  Check(QOX_PDFDocDestroy(doc));
  return 0;
}

// Files that the library can't read are passed over, as the others do.
inline void ConvertAll(const std::string& from, const std::string& folder) {
  // A single file becomes a list of one, so the loop needn't tell the two cases apart.
  const std::vector<std::string> files = std::filesystem::is_directory(from) ? ListFiles(from) : std::vector{from};
  for (size_t i = 0; i < files.size(); ++i) {
    const auto doc = Get<QOX_PDFDoc>(QOX_PDFDocCreate);
    const QOX_UString path = MakeText(files[i]);
    // Not wrapped in Check, since an error must not end the run here. Results are numbered by
    // their place in the list, from 0: if the second of three files fails, there are 0.pdf and
    // 2.pdf.
    if (!QOX_ConvertToPdf(doc, path)) Save(doc, folder + "/" + std::to_string(i) + ".pdf");
    Check(QOX_UStringDestroy(path));
    Check(QOX_PDFDocDestroy(doc));
  }
}

// The replacing is done when the call returns, so the texts can go before Save, unlike those in
// Sign.
inline void Replace(QOX_PDFDoc doc, const std::string& path) {
  const QOX_UString find = MakeText("the"), replacement = MakeText("some");
  const QOX_OptionBase options = {R"({"WholeWords": true})", QOX_OptionJSON};
  Check(QOX_FindReplaceFindReplaceText(doc, find, replacement, &options));
  Check(QOX_UStringDestroy(find));
  Check(QOX_UStringDestroy(replacement));
  Save(doc, path);
}

// Writes the pages in another format.
inline void Export(QOX_PDFDoc doc, const std::string& format, const std::string& folder) {
  // The options are made from this set, so it is destroyed only after the conversion.
  const auto set = Get<QOX_ObjSet>(QOX_ObjSetCreate);
  const QOX_UString json = MakeText(R"({"DPI": 100, "NOTHUMBS": true, "NOXMLDOC": true})");
  // For html the path has no ending; the others get theirs, as in ours.svg.
  const QOX_UString path = MakeText(folder + "/ours" + (format == "html" ? "" : "." + format));
  const auto options = Get<QOX_Obj>(QOX_ObjSetCreateFromJson, set, json);
  if (format == "svg") Check(QOX_ConvertDocToSvgWithOptions(doc, path, options));
  if (format == "html") Check(QOX_ConvertToHtml(doc, path, options));
  if (format == "xps") Check(QOX_ConvertToXps(doc, path, options));
  if (format == "tiff") Check(QOX_ConvertToTiff(doc, path, options));
  for (const QOX_UString text : {json, path}) Check(QOX_UStringDestroy(text));
  Check(QOX_ObjSetDestroy(set));
}

// Draws at most the given number of pages: of a document with 3 pages, 3 when 10 are asked for.
// The pixels aren't looked at. Each call makes its own QOX_PDFDraw and has its own copy of dpi,
// whose address the library gets, so threads that draw at once share only the document.
inline void Draw(QOX_PDFDoc doc, double dpi, uint32_t pages) {
  const uint32_t last = std::min(Get<uint32_t>(QOX_PDFDocGetPageCount, doc), pages);
  const auto draw = Get<QOX_PDFDraw>(QOX_PDFDrawCreate, dpi);
  for (uint32_t page = 1; page <= last; ++page) {
    uint32_t width, height, stride;
    const uint8_t* pixels;
    Check(QOX_PDFDrawGetBitmap(draw, Get<QOX_Page>(QOX_PDFDocGetPage, doc, page), &width, &height, &stride, &dpi,
                               QOX_PDFDrawRGB, false, &pixels));
  }
  Check(QOX_PDFDrawDestroy(draw));
}

inline int Work(const std::string& job, const char* path, const std::string& folder) {
  Check(QOX_LumosaInitialize(nullptr));
  const std::string result = folder + "/ours.pdf";
  // These jobs return before a document is opened, because their path may be a folder or a file
  // that isn't a PDF.
  if (job == "convert") return Convert(path, result);
  if (job == "merge-50") return MergeAll(path, result), 0;
  if (job == "files" || job == "mail" || job == "web") return ConvertAll(path, folder), 0;
  const auto doc = Get<QOX_PDFDoc>(QOX_PDFDocCreateFromFilePath, path);
  // Has to come before the jobs, which read pages and fields of the document.
  if (Get<bool>(QOX_PDFDocIsEncrypted, doc)) Get<bool>(QOX_PDFDocInitSecurityHandler, doc, nullptr);
  if (job == "open") std::printf("%u\n", Get<uint32_t>(QOX_PDFDocGetPageCount, doc));
  if (job == "text") ReadText(doc);
  if (job == "save") Save(doc, result, QOX_SDFDocSaveCompatible);
  if (job == "pack") Save(doc, result, QOX_SDFDocSaveRemoveUnused);
  if (job == "linearize") Save(doc, result, QOX_SDFDocSaveLinearized);
  if (job == "split") Split(doc, folder);
  if (job == "fill") Fill(doc), Save(doc, result);
  // The key lies beside the folder, not in it: for /tmp/a it is /tmp/a.tools/key.p12.
  if (job == "sign") Sign(doc, folder + ".tools/key.p12", result);
  if (job == "merge") Merge(doc, result);
  if (job == "optimize") Optimize(doc, result);
  if (job == "replace") Replace(doc, result);
  if (job == "svg" || job == "html" || job == "xps" || job == "tiff") Export(doc, job, folder);
  if (job == "flatten") {
    Check(QOX_PDFDocFlattenAnnotations(doc, false));
    Save(doc, result);
  }
  // The resolution is part of the job's name: draw-150 gives 150, eight-100 gives 100. Jobs that
  // don't draw ignore it.
  const double dpi = job.ends_with("150") ? 150 : 100;
  if (job.starts_with("first")) Draw(doc, dpi, 1);
  if (job.starts_with("draw")) Draw(doc, dpi, kDrawnPages);
  if (job.starts_with("eight")) {
    // A jthread joins when it is destroyed, here at the end of this block. So all eight are done
    // before the document they share is destroyed below.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i) threads.emplace_back(Draw, doc, dpi, kDrawnPages);
  }
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}

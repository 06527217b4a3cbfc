#include "lumosa/QOX_Print.h"

#include <numeric>

#include "api/pdfdoc/Doc.h"
#include "convert/print/PrintJob.h"
#include "pdf/doc/PageSet.h"

using namespace qox;
using namespace qox::api;

namespace {

// A C program sets a plain byte; it is read as what other threads may change.
const std::atomic<bool>* ToCancelFlag(const bool* flag) { return reinterpret_cast<const std::atomic<bool>*>(flag); }

const PDF::OCG::Context* ToLayers(QOX_OCGContext context) { return reinterpret_cast<PDF::OCG::Context*>(context); }

}  // namespace

QOX_Exception QOX_PrintStartPrintJob(QOX_PDFDoc doc, QOX_UString printer_name, QOX_UString job_name,
                                     QOX_UString output_file, QOX_PageSet pages, QOX_Obj printer_mode,
                                     const bool* cancel, QOX_OCGContext context) {
  return Guard([&] {
    const PDF::PDFDoc document = Doc(doc);
    PDF::PrintJob job{Text(printer_name), Text(job_name),      Text(output_file), {}, {},
                      ToLayers(context),  ToCancelFlag(cancel)};
    job.settings = PDF::ReadPrintSettings(ObjectOf(printer_mode));
    if (pages) {
      job.pages = Unwrap<PDF::PageSet>(pages).GetPages();
    } else {
      job.pages.resize(document.GetPageCount());
      std::iota(job.pages.begin(), job.pages.end(), 1);
    }
    PDF::Print(document, std::move(job));
  });
}

QOX_Exception QOX_PDFPrintDocFormatterFormat(QOX_PDFDoc in_doc, const int32_t* pages, int32_t num_pages,
                                             QOX_PDFDoc out_doc, QOX_Obj options, const bool* cancel,
                                             QOX_OCGContext context) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(out_doc);
    PDF::PrintFormat format = PDF::ReadPrintFormat(ObjectOf(options));
    format.cancel = ToCancelFlag(cancel);
    format.layers = ToLayers(context);
    PDF::FormatForPrint(Doc(in_doc), {pages, pages + std::max(num_pages, 0)}, target, format);
  });
}

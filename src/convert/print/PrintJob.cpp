/*
 * Formats a document for printing and hands the result as one PDF either to a file or to a CUPS
 * queue. With an output path, Print makes the sheets, saves them and opens no printer. Otherwise
 * it opens the printer first, as the printer's margins can shape the sheets, then makes them,
 * gathers the options and streams the saved bytes to the queue. The cancel flag is looked at
 * during formatting, before saving and after each chunk that is sent.
 */
#include "convert/print/PrintJob.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "convert/programs/CupsCalls.h"
#include "pdf/doc/PDFDocInfo.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"

namespace qox::PDF {
namespace {

constexpr double kPerPoint = 2540. / 72;  // lengths of CUPS: hundredths of a millimetre

// Owns the array that cupsAddOption grows and may move, so pointer and count are replaced
// together. A copy would free the array a second time, hence copying is ruled out.
class Options {
public:
  Options() = default;
  Options(const Options&) = delete;
  ~Options() { cupsFreeOptions(m_count, m_options); }
  void Add(const char* name, const std::string& value) {
    m_count = cupsAddOption(name, value.c_str(), m_count, &m_options);
  }
  int GetCount() const noexcept { return m_count; }
  cups_option_t* Get() const noexcept { return m_options; }

private:
  int m_count = 0;
  cups_option_t* m_options = nullptr;
};

class Printer {
public:
  explicit Printer(const UString& name) {
    const std::string text = name.ConvertToUtf8();
    // A null name asks CUPS for the default printer. The first check below fails just in that
    // case, the second for a printer that was given by name.
    m_printer.reset(cupsGetNamedDest(CUPS_HTTP_DEFAULT, text.empty() ? nullptr : text.c_str(), nullptr));
    QOX_REQUIRE_AS("len && windowsPrinterName[0]", m_printer || !text.empty(), "Unable to get default printer name");
    QOX_REQUIRE_AS("success != FALSE", m_printer, "Unable to open printer");
    m_info.reset(cupsCopyDestInfo(CUPS_HTTP_DEFAULT, m_printer.get()));
    QOX_REQUIRE_AS("success != FALSE", m_info, "Unable to open printer: %s", cupsLastErrorString());
  }

  // Of paper that stands upright; none when the printer doesn't tell
  std::optional<Rect> GetPrintable(const std::string& media) const {
    cups_size_t size;
    if (!cupsGetDestMediaByName(CUPS_HTTP_DEFAULT, m_printer.get(), m_info.get(), media.c_str(), 0, &size)) return {};
    // CUPS tells margins, not edges, so right and top are subtracted: on paper 21000 wide with a
    // right margin of 635, x2 is 20365 / 35.28 = 577.3 points.
    return Rect(size.left / kPerPoint, size.bottom / kPerPoint, (size.width - size.right) / kPerPoint,
                (size.length - size.top) / kPerPoint);
  }

  bool Knows(const char* option, const std::string& value) const {
    return cupsCheckDestSupported(CUPS_HTTP_DEFAULT, m_printer.get(), m_info.get(), option, value.c_str()) != 0;
  }

  void Send(std::span<const unsigned char> file, const std::string& title, const Options& options,
            const std::atomic<bool>* cancel) {
    int job = 0;
    // Outside the try block, because there is no job to cancel until this succeeds. Statuses up to
    // IPP_STATUS_OK_EVENTS_COMPLETE mean success.
    Check(cupsCreateDestJob(CUPS_HTTP_DEFAULT, m_printer.get(), m_info.get(), &job, title.c_str(), options.GetCount(),
                            options.Get()) <= IPP_STATUS_OK_EVENTS_COMPLETE,
          "Unable to start printing");
    try {
      constexpr size_t kStep = 1 << 16;
      Check(cupsStartDestDocument(CUPS_HTTP_DEFAULT, m_printer.get(), m_info.get(), job, title.c_str(), CUPS_FORMAT_PDF,
                                  0, nullptr, 1) == HTTP_STATUS_CONTINUE,
            "Unable to start printing");
      bool is_cancelled = false;
      // The flag is read after each chunk, so a cancel waits for one chunk at most. A file of
      // 150000 bytes goes out as 65536, 65536 and 18928.
      for (; !file.empty() && !is_cancelled; is_cancelled = cancel && *cancel) {
        const size_t size = std::min(file.size(), kStep);
        Check(cupsWriteRequestData(CUPS_HTTP_DEFAULT, reinterpret_cast<const char*>(file.data()), size) ==
                  HTTP_STATUS_CONTINUE,
              "Error printing page");
        file = file.subspan(size);
      }
      // A cancelled document is finished too, which ends the open request before the cancel goes
      // out as a new one.
      Check(cupsFinishDestDocument(CUPS_HTTP_DEFAULT, m_printer.get(), m_info.get()) <= IPP_STATUS_OK_EVENTS_COMPLETE,
            "Unable to finish document printing");
      if (is_cancelled) cupsCancelDestJob(CUPS_HTTP_DEFAULT, m_printer.get(), job);
    } catch (...) {
      // Otherwise the job that was already created would be left behind in the queue.
      cupsCancelDestJob(CUPS_HTTP_DEFAULT, m_printer.get(), job);
      throw;
    }
  }

private:
  static void Check(bool done, const char* what) { QOX_REQUIRE(done, "%s: %s", what, cupsLastErrorString()); }

  struct FreeInfo {
    void operator()(cups_dinfo_t* info) const noexcept { cupsFreeDestInfo(info); }
  };
  CupsPrinter m_printer;
  std::unique_ptr<cups_dinfo_t, FreeInfo> m_info;
};

// "iso_a4_210x297mm"
std::string GetMediaName(const Rect& paper) {
  const double x = std::abs(paper.x2 - paper.x1) * kPerPoint, y = std::abs(paper.y2 - paper.y1) * kPerPoint;
  // Letter paper, 612 x 792 points, becomes 21590 x 27940. The shorter side goes in as the width,
  // so turned paper finds the same name as upright paper.
  const pwg_media_t* const media =
      pwgMediaForSize(static_cast<int>(std::min(x, y) + 0.5), static_cast<int>(std::max(x, y) + 0.5));
  return media && media->pwg ? media->pwg : "";
}

void SetOptions(const Printer& printer, const PrintSettings& settings, const std::string& media, Options& options) {
  const auto add_known = [&](const char* name, const std::string& value) {
    if (printer.Knows(name, value)) options.Add(name, value);
  };
  options.Add("copies", std::to_string(settings.copies));
  options.Add("collate", settings.is_collated ? "true" : "false");
  options.Add("multiple-document-handling",
              settings.is_collated ? "separate-documents-collated-copies" : "separate-documents-uncollated-copies");
  // Indexed by Sides; the null entry belongs to as_usual, which the test below keeps out.
  static constexpr const char* kSides[] = {nullptr, CUPS_SIDES_ONE_SIDED, CUPS_SIDES_TWO_SIDED_PORTRAIT,
                                           CUPS_SIDES_TWO_SIDED_LANDSCAPE};
  if (settings.sides != PrintSettings::as_usual) options.Add("sides", kSides[settings.sides]);
  if (!settings.is_colored) options.Add("print-color-mode", CUPS_PRINT_COLOR_MODE_MONOCHROME);
  if (!media.empty()) options.Add("media", media);
  options.Add("print-scaling", "none");  // the sheets have their margins
  add_known("printer-resolution", std::to_string(settings.resolution) + "dpi");
}

std::string GetTitle(const PDFDoc& doc, const UString& name) {
  if (!name.Empty()) return name.ConvertToUtf8();
  const UString title = PDFDocInfo(doc.GetDocument().GetObj(0)).GetText(SDF::N::Title);
  return title.Empty() ? "untitled" : title.ConvertToUtf8();
}

// Those that the caller sees, but for what isn't meant to be printed.
std::optional<OCG::Context> GetPrintedLayers(const PDFDoc& doc, const OCG::Context* given) {
  SDF::Obj* const config = doc.GetOCGConfig();
  if (!given && !config) return {};
  // A copy, so hiding what isn't for print leaves the caller's layers as they are.
  OCG::Context layers = given ? *given : OCG::Context(OCG::Config(config));
  layers.HideUnwanted(OCG::Context::e_print);
  return layers;
}

PDFDoc MakeSheets(const PDFDoc& doc, PrintJob& job) {
  PDFDoc sheets;
  const std::optional<OCG::Context> layers = GetPrintedLayers(doc, job.layers);
  PrintFormat format = job.settings.format;
  // Points into the local above, which lives long enough, as FormatForPrint is done with it when
  // it returns.
  format.layers = layers ? &*layers : nullptr;
  format.cancel = job.cancel;
  FormatForPrint(doc, job.pages, sheets, format);
  return sheets;
}

}  // namespace

void Print(const PDFDoc& doc, PrintJob job) {
  const auto is_cancelled = [&] { return job.cancel && *job.cancel; };
  if (!job.output.Empty()) {
    const PDFDoc sheets = MakeSheets(doc, job);
    if (!is_cancelled()) SDF::SaveToPath(sheets.GetDocument(), job.output, SDF::e_prune_unreachable, "%PDF-1.7");
    return;
  }
  // Declared before the printer, so it is destroyed after it and outlasts the calls in the
  // printer's destructor.
  const CupsCalls guard;
  Printer printer(job.printer);
  const std::string media = GetMediaName(job.settings.format.paper);
  // Has to be known before the sheets are made, as their cells divide this area. If the printer
  // doesn't tell, they divide the whole paper.
  if (job.settings.paper_code != 0) job.settings.format.printable = printer.GetPrintable(media);
  const PDFDoc sheets = MakeSheets(doc, job);
  if (is_cancelled() || sheets.GetPageCount() == 0) return;
  Options options;
  SetOptions(printer, job.settings, media, options);
  printer.Send(SDF::SaveToBuffer(sheets.GetDocument(), SDF::e_prune_unreachable, "%PDF-1.7"), GetTitle(doc, job.name),
               options, job.cancel);
}

}  // namespace qox::PDF

/*
 * Recognizes the text of a document's pages with an outside program and hands it on as a text
 * layer, JSON or XML. ReadPages builds an OcrRun, which settles options, program and language data
 * before the first page. Start then draws a page, writes a JSON request and queues a job that runs
 * the program and parses its answer. A page's place in the result is its number minus one, so a
 * skipped page still adds an empty result. ApplyOcrText takes text recognized earlier and needs no
 * program.
 */
#include "addons/ocr/OcrModule.h"

#include <cmath>
#include <filesystem>

#include "addons/ocr/OcrOptions.h"
#include "addons/ocr/PageImage.h"
#include "addons/ocr/RecognizedText.h"
#include "addons/ocr/TextLayer.h"
#include "addons/run/AddOn.h"
#include "addons/run/InOrder.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/values/JSON.h"

namespace qox::PDF {

namespace {

namespace fs = std::filesystem;

constexpr char kProgram[] = "ocr", kIrisProgram[] = "iris-ocr";
constexpr char kInstalledLanguages[] = "/usr/share/tesseract-ocr/5/tessdata";

// `any` prefers the iris program and falls back on the usual one; a named engine has no fallback.
// An empty path means that none was found.
std::string FindProgram(OcrEngine engine) {
  std::string path = engine == OcrEngine::usual ? std::string() : FindAddOn(kIrisProgram);
  return path.empty() && engine != OcrEngine::iris ? FindAddOn(kProgram) : path;
}

// Case and outer blanks don't count: " IRIS" means iris. An empty name leaves the choice to
// FindProgram, while "default" insists on the usual program.
OcrEngine GetEngine(const std::string& name) {
  const std::string wanted = ToLower(StringRef(name).TrimStart(" \r\n\t").TrimEnd(" \r\n\t").ToStdString());
  QOX_REQUIRE_AS("false", wanted.empty() || wanted == "iris" || wanted == "default",
                 "Unknown OCR engine \"%s\" specified.", name.c_str());
  return wanted.empty() ? OcrEngine::any : wanted == "iris" ? OcrEngine::iris : OcrEngine::usual;
}

// The folder with the data of all wanted languages; empty when they are installed. The program takes one folder only.
std::string FindLanguages(const std::vector<std::string>& codes, WorkFolder& folder) {
  const auto is_installed = [](const std::string& code) {
    return fs::exists(std::string(kInstalledLanguages) + "/" + code + ".traineddata");
  };
  // True for an empty list too, so the program then gets no folder.
  if (std::ranges::all_of(codes, is_installed)) return {};
  const std::string all = folder.MakePath("-languages");
  fs::create_directory(all);
  std::vector<std::string> wanted = codes;
  wanted.push_back("osd");  // tells how pages are turned
  for (const std::string& code : wanted) {
    const std::string name = code + ".traineddata";
    // A code becomes part of a path. One with other characters, as "../eng", gets an empty path
    // here and so ends in the error below; a missing "osd" is let through.
    const bool is_name = std::ranges::all_of(code, [](char c) { return IsLetter(c) || IsDigit(c) || c == '_'; });
    const std::string path = !is_name             ? ""
                             : is_installed(code) ? std::string(kInstalledLanguages) + "/" + name
                                                  : FindAddOn(name);
    QOX_REQUIRE_AS("!file_path.Empty()", !path.empty() || code == "osd",
                   "Requested language data file not found: %s. The packages tesseract-ocr-... have them.",
                   name.c_str());
    // Links bring installed data and that of add-ons together in the one folder.
    if (!path.empty()) fs::create_symlink(path, all + "/" + name);
  }
  return all;
}

// "left,top,width,height," of each, in pixels
std::string WriteZones(const std::vector<Rect>& zones) {
  // The corners 10, 20 and 110, 70 become "10,20,100,50,"; no zones give an empty text. The clamp
  // keeps large numbers in the range that lround can return.
  std::string text;
  for (const Rect& zone : zones)
    for (const double number : {zone.x1, zone.y1, zone.x2 - zone.x1, zone.y2 - zone.y1})
      text += std::to_string(std::lround(std::clamp(number, -1e6, 1e6))) + ",";
  return text;
}

Rect Scale(const Rect& box, double by) { return {box.x1 * by, box.y1 * by, box.x2 * by, box.y2 * by}; }
// y1 and y2 change places so that y1 stays the smaller: with height 100, 10 to 30 becomes 70 to
// 90.
Rect FlipOver(const Rect& box, double height) { return {box.x1, height - box.y2, box.x2, height - box.y1}; }

// Reads one page after the other: pictures are drawn here, and read by several programs at once.
class OcrRun {
public:
  OcrRun(PDFDoc& doc, const SDF::Obj* options) : m_doc(doc), m_options(options, doc.GetPageCount()) {
    const OcrEngine engine = GetEngine(m_options.engine);
    m_program = FindProgram(engine);
    QOX_REQUIRE_AS("!file_path.Empty()", !m_program.empty(), "Failed to find OCR module");
    if (engine != OcrEngine::iris) m_languages = FindLanguages(m_options.languages, m_folder);
  }

  std::vector<RecognizedPage> Read() {
    std::vector<RecognizedPage> pages;
    InOrder<RecognizedPage> work([&](RecognizedPage page) { pages.push_back(std::move(page)); });
    for (uint32_t number = 1; number <= m_doc.GetPageCount(); ++number) Start(number, work);
    work.Finish();
    return pages;
  }

private:
  void Start(uint32_t number, InOrder<RecognizedPage>& work) {
    const auto skip = [&work] {
      work.Add([](const std::atomic<bool>&) { return RecognizedPage{.counts_from_bottom = true}; });
    };
    const Page page = m_doc.GetPage(number);
    const PageContentScan scan(page);
    const double resolution = m_options.dots_per_inch > 0 ? m_options.dots_per_inch : scan.dots_per_inch;
    if (IsIgnored(page, number, resolution)) return skip();
    // Shared with the job, which holds the folder until the program has run and its result is
    // read.
    auto folder = std::make_shared<WorkFolder>();
    const PageImage image = DrawPageImage(page, resolution, *folder);
    if (!image.IsLegible()) return skip();
    const std::string result = folder->MakePath(".json");
    const std::string request = folder->Write(".json", DescribePage(page, number, image, scan.texts, result));
    const bool from_bottom = m_options.from_bottom;
    // Everything is captured by value, since the job can outlast this call and its `page`.
    work.Add([program = m_program, folder, request, result, from_bottom, image](const std::atomic<bool>& is_over) {
      const AddOnResult run = RunAddOn({.program = program, .arguments = {request}, .cancel = &is_over});
      QOX_REQUIRE(run.exit_code == 0, "%sPage conversion failed.", run.output.c_str());
      RecognizedPage found = ReadRecognizedPage(ReadResult(result));
      // The parser fills in paragraphs only. The resolution is that of the drawn picture, which
      // may be lower than the one asked for.
      found.counts_from_bottom = from_bottom;
      found.dots_per_inch = image.dots_per_inch;
      return found;
    });
  }

  // From the unit of the caller's zones to pixels
  double GetZoneScale(double resolution) const {
    // At 300 dots per inch a zone in points is multiplied by 300 / 72, about 4.17; one in pixels
    // is taken as it is.
    return m_options.in_points || m_options.from_bottom ? resolution / 72 : 1;
  }

  // A page counts as ignored if its single zone has at least the page's area. In pixels at 300
  // dots per inch, 2550 by 3300 comes to 612 by 792 points.
  bool IsIgnored(const Page& page, uint32_t number, double resolution) const {
    const std::vector<Rect>& zones = m_options.ignored[number - 1];
    if (zones.size() != 1) return false;
    const Rect zone = Scale(zones[0], GetZoneScale(resolution) * 72 / resolution);  // in points
    return (zone.x2 - zone.x1) * (zone.y2 - zone.y1) >= page.GetPageWidth() * page.GetPageHeight();
  }

  std::string DescribePage(const Page& page, uint32_t number, const PageImage& image, const std::vector<Rect>& texts,
                           const std::string& result) const {
    const double to_pixels = image.dots_per_inch / 72;
    const auto convert = [&](const std::vector<Rect>& zones) {
      std::vector<Rect> boxes;
      for (const Rect& zone : zones) {
        const Rect box = Scale(zone, GetZoneScale(image.dots_per_inch));
        // Rows of the picture count from the top, zones from the bottom only with this option.
        boxes.push_back(m_options.from_bottom ? FlipOver(box, image.height) : box);
      }
      return boxes;
    };
    std::vector<Rect> ignored = convert(m_options.ignored[number - 1]);
    // Text that is there already is kept from being read again. Its boxes are in points from the
    // bottom: at 300 dots per inch and height 3300, y 700 to 712 becomes 333.3 to 383.3.
    if (!m_options.reads_text)
      for (const Rect& text : texts) ignored.push_back(FlipOver(Scale(text, to_pixels), image.height));

    std::string languages;
    for (const std::string& code : m_options.languages) languages += (languages.empty() ? "" : " ") + code;
    JSONTextWriter out;
    const auto put = [&out](const char* name, StringRef value) {
      out.Key(name);
      out.String(value);
    };
    const auto put_number = [&out](const char* name, int64_t value) {
      out.Key(name);
      out.Int64(value);
    };
    const auto put_flag = [&out](const char* name, bool value) {
      out.Key(name);
      out.Bool(value);
    };
    // Points per pixel, as a text: 612 points over 2550 pixels give 0.24. Start has turned away
    // pictures without pixels, so the divisor isn't zero.
    const auto put_scale = [&](const char* name, double points, uint32_t pixels) {
      std::string text;
      AppendCompactNumber(points / pixels, text);
      put(name, text);
    };
    out.StartObject();
    put_flag("emitFloatCoords", true);
    put_number("width", image.width);
    put_number("height", image.height);
    put_number("stride", image.stride);
    put_number("dpi", std::lround(image.dots_per_inch));
    put("language", languages);
    put("bitmap_path", image.path);
    put("result_path", result);
    put_flag("use_voronoi", false);
    put_flag("auto_rotate", m_options.auto_rotate);
    put_flag("use_xml", false);
    put("data_path", m_languages);
    put_flag("use_page_coords", m_options.from_bottom);
    put_scale("scalar_w", page.GetPageWidth(), image.width);
    put_scale("scalar_h", page.GetPageHeight(), image.height);
    put("txt_zones", WriteZones(convert(m_options.wanted[number - 1])));
    put("ignore_zones", WriteZones(ignored));
    out.EndObject();
    return out.GetText().ToStdString();
  }

  PDFDoc& m_doc;
  const OcrOptions m_options;
  // Holds the links that m_languages leads to, so it has to last as long as the jobs do.
  WorkFolder m_folder;
  std::string m_program, m_languages;
};

// Callers know this text around the reason.
template <class Work>
auto RunOrTell(Work&& work) {
  // Other exceptions, such as those of the standard library, pass unchanged.
  try {
    return work();
  } catch (const Common::Exception& error) {
    QOX_FAIL("Error using OCR module Add-On. %s", error.GetMessage().c_str());
  }
}

std::vector<RecognizedPage> ReadPages(PDFDoc& doc, SDF::Obj* options) {
  // Outside RunOrTell, so its message comes without the added text.
  RequireOcrModule();
  // This changes the caller's dictionary. Without it, zones of no stated unit would be read as
  // pixels.
  if (options && !options->FindObj("Units")) options->PutString("Units", "Points");
  return RunOrTell([&] { return OcrRun(doc, options).Read(); });
}

}  // namespace

bool IsOcrModuleAvailable(OcrEngine engine) { return !FindProgram(engine).empty(); }

void RequireOcrModule() {
  QOX_REQUIRE_AS(
      "IsModuleAvailable()", IsOcrModuleAvailable(OcrEngine::any),
      "Failed to find the Brisel SDK OCR Module. If you have already downloaded it, make sure to call "
      "Lumosa::AddResourceSearchPath() so that the SDK can find the module. Otherwise, install it beside the "
      "library.");
}

void AddOcrText(PDFDoc& doc, SDF::Obj* options) { AddTextLayer(doc, ReadPages(doc, options)); }

std::string ReadOcrText(PDFDoc& doc, SDF::Obj* options, OcrForm form) {
  const std::vector<RecognizedPage> pages = ReadPages(doc, options);
  return form == OcrForm::json ? WriteRecognizedJson(pages) : WriteRecognizedXml(pages);
}

void ApplyOcrText(PDFDoc& doc, StringRef text, OcrForm form) {
  const uint32_t count = doc.GetPageCount();
  AddTextLayer(doc, form == OcrForm::json ? ReadRecognizedJson(text, count) : ReadRecognizedXml(text, count));
}

}  // namespace qox::PDF

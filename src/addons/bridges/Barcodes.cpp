/*
 * Finds barcodes by running a separate program once for each page that can be read. The options
 * become wishes and the page range a list of spans; each page is then drawn to an image in a
 * folder of its own, with a request in JSON beside it that names the image and the place for the
 * result. The program gets the path of the request, and its answer is read back, marked with the
 * page number and gathered into one JSON text.
 */
#include "addons/bridges/Barcodes.h"

#include <cmath>

#include "addons/bridges/Modules.h"
#include "addons/ocr/PageImage.h"
#include "addons/run/AddOn.h"
#include "addons/run/InOrder.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "base/core/StringStream.h"
#include "base/text/PageRange.h"
#include "base/values/JSON.h"
#include "base/values/JSONValue.h"

namespace qox::PDF {

namespace {

// Options that are absent keep their defaults; for the types and directions that is INT32_MAX,
// which has the lower 31 bits set.
struct Wishes {
  explicit Wishes(OptionsBase& options) {
    const auto read = [&](const char* name, uint32_t usual) {
      const OptionValue value = options.Get(name);
      if (value.IsNone()) return usual;
      value.GetDouble();  // callers know the error for a value of another kind
      return value.GetUInt();
    };
    kinds = read("BarcodeSearchTypes", INT32_MAX);
    directions = read("BarcodeOrientations", INT32_MAX);
    profile = static_cast<int32_t>(read("BarcodeProfile", 1));
    if (const OptionValue value = options.Get("DataOutputFormat"); !value.IsNone()) format = value.GetUInt();
    if (const OptionValue value = options.Get("Pages"); !value.IsNone()) pages = value.GetString().ToStdString();
  }

  uint32_t kinds, directions, format = 0;
  int32_t profile;
  std::string pages;
};

std::string WriteRequest(const Wishes& wishes, const Page& page, const PageImage& image, const std::string& result) {
  JSONTextWriter out;
  const auto put = [&out](const char* name, int64_t value) {
    out.Key(name);
    out.Int64(value);
  };
  const auto put_text = [&out](const char* name, StringRef value) {
    out.Key(name);
    out.String(value);
  };
  // Points for each pixel, which turn places in the image into places on the page: 612 points
  // across 2550 pixels give 0.24. They go out as text, unlike the other numbers.
  const auto put_scale = [&](const char* name, double points, uint32_t pixels) {
    std::string text;
    AppendCompactNumber(points / pixels, text);
    put_text(name, text);
  };
  out.StartObject();
  put("searchTypeGroups", wishes.kinds);
  put("searchDirections", wishes.directions);
  put("profile", wishes.profile);
  put("outputFormat", wishes.format);
  put("width", image.width);
  put("height", image.height);
  put("stride", image.stride);
  put("dpi", std::lround(image.dots_per_inch));
  put_text("bitmapPath", image.path);
  put_text("resultPath", result);
  put_scale("scalarW", page.GetPageWidth(), image.width);
  put_scale("scalarH", page.GetPageHeight(), image.height);
  out.EndObject();
  return out.GetText().ToStdString();
}

// An answer without a dictionary under "page" gives an empty value, which FindOnPages leaves out
// of the array. Entries can therefore be fewer than the pages asked for, and pageNumber tells
// which page each belongs to.
JSONValue ReadPage(const std::string& text, int32_t number) {
  const JSONValue page = JSONValue::ParseJSON(text).Get("page");
  if (page.GetType() != JSONValue::eDict) return {};
  JSONValue properties = JSONValue::NewDict(), found = page;
  properties.Put("pageNumber", number);
  found.Put("properties", properties);
  return found;
}

JSONValue FindOnPages(const PDFDoc& doc, const Wishes& wishes, const std::vector<PageSpan>& spans) {
  const std::string program = RequireModule(Module::barcodes);
  JSONValue pages = JSONValue::NewArray();
  InOrder<JSONValue> work([&](const JSONValue& page) {
    // The index equal to the size is the one after the last, so this appends.
    if (page.GetType() == JSONValue::eDict) pages.SetAt(pages.ArraySize(), page);
  });
  // The page is drawn here, before the work is added; the work itself just runs the program and
  // reads its answer, and so doesn't touch the document.
  const auto start = [&](int32_t number) {
    const Page page = doc.GetPage(static_cast<uint32_t>(number));
    auto folder = std::make_shared<WorkFolder>();
    const PageImage image = DrawPageImage(page, PageContentScan(page).dots_per_inch, *folder);
    if (!image.IsLegible()) return;
    const std::string result = folder->MakePath(".json");
    const std::string request = folder->Write(".json", WriteRequest(wishes, page, image, result));
    // Captured by value, since the locals of start are gone once it returns. Sharing the folder
    // keeps it, with the image and both JSON files, until the work lets go of it.
    work.Add([program, folder, request, result, number](const std::atomic<bool>& is_over) {
      const AddOnResult run = RunAddOn({.program = program, .arguments = {request}, .cancel = &is_over});
      QOX_REQUIRE_AS("false", run.exit_code == 0, "Barcode detection failed. %s", run.output.c_str());
      return ReadPage(ReadResult(result), number);
    });
  };
  // Both ends belong to the span: 2 to 4 starts pages 2, 3 and 4.
  for (const auto& [first, last] : spans)
    for (int32_t number = first; number <= last; ++number) start(number);
  // The function that collects results holds a reference to pages, so the work has to finish
  // before pages is returned.
  work.Finish();
  return pages;
}

}  // namespace

std::string FindBarcodes(const PDFDoc& doc, OptionsBase& options) {
  const Wishes wishes(options);
  std::vector<PageSpan> spans;
  // A wrong range ends the call here, before the module is looked for or a page is drawn.
  QOX_REQUIRE_AS("false", ParsePageRanges(static_cast<int32_t>(doc.GetPageCount()), wishes.pages.c_str(), &spans),
                 "Unable to extract data because the specified input page range is invalid. Please specify a page "
                 "number or a range of numbers, such as \"1-2,5,8-\".\n");
  JSONValue all = JSONValue::NewDict(), properties = JSONValue::NewDict(), run = JSONValue::NewDict();
  properties.Put("coordinateSystem", "originTop");
  properties.Put("producer", "Brisel Barcode Module");
  properties.Put("schemaVersion", "1.0");
  run.Put("producerPlatform", kPlatformName);
  run.Put("producerVersion", kVersionString);
  all.Put("pages", FindOnPages(doc, wishes, spans));
  all.Put("properties", properties);
  all.Put("runInfo", run);
  StdStringStream text;
  return all.ToJSON(text).ToStdString();
}

}  // namespace qox::PDF

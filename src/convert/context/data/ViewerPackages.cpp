/*
 * Makes the files that a web viewer loads: packages of converted pages, comments as XFDF, and
 * packages of their appearances. WritePackage also leaves a mark beside its output when pages turn
 * out hard, so that later calls can answer without converting again. WriteAnnotFile and
 * WriteAnnotChunks share WriteAnnots, once for all pages and once for each chunk.
 * WriteAppearancePackage takes its appearances from files of the caller and needs no document.
 */
#include "convert/context/data/ViewerPackages.h"

#include <filesystem>
#include <fstream>
#include <locale>
#include <sstream>

#include "base/core/Exception.h"
#include "convert/context/base/OutputFiles.h"
#include "convert/context/data/DocumentFiles.h"
#include "convert/wvp/package/Appearances.h"
#include "convert/wvp/package/ConversionMonitor.h"
#include "io/streams/FilterRW.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {

namespace fs = std::filesystem;

namespace {

constexpr double kResolution = 300;

// Changes the pages in memory, so it is meant for a copy and not for the context's document.
void RemoveAnnots(const PDFDoc& doc) {
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    page.Current().GetSDFObj()->Erase(SDF::N::Annots);
}

// Whether there are appearances
bool WriteAnnots(const PDFDoc& doc, uint32_t first, uint32_t end, const std::string& to, const std::string& package) {
  if (fs::exists(to) && (package.empty() || fs::exists(package))) return true;
  WVP::WantedAppearances wanted;
  // The text is made in the capture, before MakeTextOnce looks for the file. That matters when the
  // XFDF is there but its package isn't: wanted has to be filled all the same.
  MakeTextOnce(to, [text = WVP::WriteAnnots(doc, first, end, &wanted)] { return text; });
  if (package.empty() || wanted.empty()) return false;
  MakeFileOnce(package, [&](Filters::Filter& file) {
    Filters::CopyToFilter(*WVP::WriteAppearances(doc, wanted, {.resolution = kResolution}), file);
  });
  return true;
}

WVP::CustomAppearance ReadAppearance(const std::string& name, const std::string& path, const JSONValue& size) {
  QOX_REQUIRE_AS("size.is_string()", size.GetType() == JSONValue::eString, "Part %s should be a string", name.c_str());
  double width = 0, height = 0;
  char between = 0;
  std::istringstream numbers(size.GetString());
  numbers.imbue(std::locale::classic());  // the host may have another decimal point
  numbers >> width >> between >> height;
  // For "200;50" the width is 200 and the height 50. Reading must end exactly at the end of the
  // text, so "200;50pt" and even a space at the end are refused.
  QOX_REQUIRE_AS("!iss.fail() && iss.eof() && c == ';' && w > 0 && h > 0",
                 !numbers.fail() && numbers.eof() && between == ';' && width > 0 && height > 0,
                 "Part %s should be the annotation size in '<w>;<h>' format (value: %s)", name.c_str(),
                 size.GetString().c_str());
  std::ifstream file(path);
  QOX_REQUIRE_AS("!!file", file, "Failed to open apstring: %s", path.c_str());
  // Stream buffer iterators take each byte as it is, where >> would skip white space.
  return {{std::istreambuf_iterator<char>(file), {}}, name, {0, 0, width, height}};
}

}  // namespace

JSONValue WritePackage(const OperationInput& input) {
  // Getting the client's name first means that a path outside the root fails before anything is
  // converted.
  const std::string path = input.GetText("dest"), uri = GetClientPath(path, input.GetText("root"));
  // Takes the place of the last ending: "a.xod" gets the mark "a.wvp.needflat".
  const fs::path mark = fs::path(path).replace_extension(".wvp.needflat");  // of hard pages
  const auto answer = [&](bool is_hard) {
    JSONValue result = JSONValue::NewDict();
    if (fs::exists(path)) result.Put("uri", StringRef(uri));
    result.Put("flat", is_hard ? 1 : 0);
    return result;
  };
  const bool force = input.GetFlag("force"), has_annots = !input.GetFlag("noAnnots"), takes_hard = force && has_annots;
  const bool was_hard = fs::exists(mark);
  // A package that exists is the answer, even with "force". Without "force", a mark from an
  // earlier call or "noCreate" also ends it here, and the answer then has no "uri".
  if (fs::exists(path) || (!force && (was_hard || input.GetFlag("noCreate")))) return answer(was_hard);

  const PDFDoc copy = OpenSource(input);
  if (!has_annots) RemoveAnnots(copy);
  WVP::ConversionMonitor monitor(copy, {.jpeg_quality = 90, .has_thumbnails = false, .is_compatible = true});
  // Unless hard pages are accepted, the first one stops the work, as its package would be dropped
  // anyway. Otherwise all pages are converted.
  while ((takes_hard || !monitor.HasHardPages()) && monitor.Next()) {
  }
  const bool is_hard = monitor.HasHardPages();
  // Creates an empty file; that it exists is the whole message.
  if (is_hard) std::ofstream{mark};
  // With "noAnnots", hard pages aren't accepted even under "force": the mark is left and no
  // package is made.
  if (!is_hard || takes_hard)
    MakeFileOnce(path, [&](Filters::Filter& file) { Filters::CopyToFilter(*monitor.TakeStream(), file); });
  return answer(is_hard);
}

JSONValue WriteAnnotFile(const OperationInput& input) {
  // The end is one past the last page, hence the + 1.
  WriteAnnots(input.doc, 1, input.doc.GetPageCount() + 1, input.GetText("dest"), input.GetText("appearance_dest"));
  return JSONValue::Null();
}

JSONValue WriteAnnotChunks(const OperationInput& input) {
  const uint32_t page_count = input.doc.GetPageCount();
  const std::vector<uint32_t> starts = WVP::PlanAnnotChunks(input.doc, {.many = 250, .most = 400});
  JSONValue chunks = JSONValue::NewArray();
  // A chunk lies between two neighbouring starts, so fewer than two starts give an empty list.
  for (size_t i = 0; i + 1 < starts.size(); ++i) {
    const uint32_t first = starts[i], next = starts[i + 1];
    const std::string path = input.GetText("dest") + "/" + std::to_string(first) + "_" + std::to_string(next) + ".xfdf";
    JSONValue chunk = JSONValue::NewDict();
    chunk.Put("xfdf", StringRef(GetClientPath(path, input.GetText("root"))));
    const bool has_appearances = WriteAnnots(input.doc, first, std::min(next, page_count) + 1, path, path + ".wvpapp");
    // With 10 pages and starts 6 and 10, this chunk writes pages 6 to 10 and reports 11 as its
    // end. The loop stops there, so page 10 gets no chunk of its own.
    const bool is_last = next >= page_count;  // its file has the last page, too
    // These are texts, not JSON's true and false, so clients have to compare strings.
    chunk.Put("hasAppearance", has_appearances ? "true" : "false");
    chunk.Put("s", first);
    chunk.Put("e", is_last ? page_count + 1 : next);
    chunks.SetAt(chunks.ArraySize(), chunk);
    if (is_last) break;
  }
  JSONValue result = JSONValue::NewDict();
  result.Put("annots", chunks);
  return result;
}

JSONValue WriteAppearancePackage(const OperationInput& input) {
  std::vector<WVP::CustomAppearance> appearances;
  // Both dicts use the same names: one leads to the file of an appearance, the other to its size.
  // A name without a size is an error, while a missing dict of paths gives a package without
  // custom appearances.
  if (const auto* const paths = input.args.Get("ap_merge_paths").GetDict()) {
    const JSONValue sizes = input.args.Get("parts_paths");
    for (const auto& [name, path] : *paths)
      appearances.push_back(ReadAppearance(name.GetString(), path.GetString(), sizes.Get(name)));
  }
  // Built before the output is opened, so an error in one of the parts leaves the destination
  // alone. Unlike the other packages, this one is written even if the file exists.
  const std::unique_ptr<Filters::Filter> package =
      WVP::WriteAppearances(PDFDoc(), {}, {.resolution = kResolution}, appearances);
  SDF::WholeFile file{UString(StringRef(input.GetText("dest")))};
  Filters::CopyToFilter(*package, file.GetFilter());
  file.GetFilter().FlushAll();
  file.Finish();
  return JSONValue::Null();
}

}  // namespace qox::PDF

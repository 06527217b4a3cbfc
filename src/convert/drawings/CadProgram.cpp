/*
 * Runs the drawing program on one file and keeps what it tells. The constructor does all the work:
 * it writes the request as JSON into a folder of its own, starts the program, and stores its
 * output, exit code and answer. OpenPages may be called after that; it decides whether the pages
 * are good enough, and Fail puts the program's output before the reason.
 */
#include "convert/drawings/CadProgram.h"

#include <filesystem>

#include "addons/bridges/Modules.h"
#include "addons/run/AddOn.h"
#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/core/StringStream.h"
#include "base/sys/Settings.h"
#include "convert/drawings/CadResult.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

namespace {

namespace fs = std::filesystem;

// Where it looks for fonts, and for drawings that are drawn into this one
JSONValue ListFolders(const std::string& drawing) {
  JSONValue folders = JSONValue::NewArray();
  const auto add = [&](const fs::path& folder) {
    folders.SetAt(folders.ArraySize(), JSONValue(StringRef(folder.string() + "/")));
  };
  // The folder of the drawing comes first, then the configured ones, then the fonts of the system.
  // Each gets a slash at its end.
  add(fs::absolute(drawing).parent_path());
  std::error_code error;
  // Relative and missing folders are left out. With the error code, a folder that cannot be looked
  // at counts as missing instead of throwing.
  for (const fs::path folder : Lumosa::GetResourceSearchPaths())
    if (folder.is_absolute() && fs::exists(folder, error)) add(folder.lexically_normal());
  add("/usr/share/fonts");
  return folders;
}

// The program has red in the lowest byte.
uint32_t SwapRedAndBlue(double color) {
  // Orange, 0xFF8000, becomes 0x0080FF: green and the highest byte stay, the outer two change
  // places. Numbers that are too large are cut to the range first.
  const auto bits = static_cast<uint32_t>(ToInt32Saturated(color));
  return (bits & 0xFF00FF00) | (bits & 0xFF) << 16 | (bits >> 16 & 0xFF);
}

JSONValue ReadWishes(const SDF::Obj& options) {
  constexpr SDF::VariantExport kPlain{.plain_names = true};
  JSONValue wishes;
  options.ToVariant(wishes, &kPlain);
  // Written over the value that was just exported; without a number here the option passes through
  // unchanged.
  if (const SDF::Obj* const color = SDF::FindNumber(&options, "Background-color"))
    wishes.Put("Background-color", SwapRedAndBlue(color->GetNumber()));
  return wishes;
}

}  // namespace

// The path of the pages comes from m_folder, so that member has to be constructed before m_pages.
CadRun::CadRun(const std::string& drawing, const SDF::Obj* options) : m_pages(m_folder.MakePath(".pdf")) {
  constexpr int kExportFlag = 0x1232;
  const std::string program = RequireModule(Module::drawings), result = m_folder.MakePath(".json");
  const std::string fonts = m_folder.MakePath("-fonts");
  // The program is told this path as its folder for fonts, so it must exist before the start.
  fs::create_directory(fonts);
  JSONValue request = JSONValue::NewDict(), input = JSONValue::NewDict();
  // An absolute path holds in whatever directory the program runs.
  input.Put("Input-file", fs::absolute(drawing).string());
  input.Put("Output-file", m_pages);
  input.Put("Export-flag", kExportFlag);
  input.Put("Temp-path", m_folder.GetPath() + "/");
  input.Put("Temp-font-path", fonts + "/");
  input.Put("Temp-prefix", SDF::TempFile::GetProcessPrefix());
  input.Put("Output-json", result);
  input.Put("CanHandleXRefTreeV2", true);
  input.Put("Paths", ListFolders(drawing));
  // Either measure alone is enough to ask for paper of its own size.
  if (SDF::FindNumber(options, "Page-width") || SDF::FindNumber(options, "Page-height")) input.Put("Paper", "Custom");
  if (options) request.Put("User-options", ReadWishes(*options));
  request.Put("Input-options", input);
  StdStringStream text;
  const AddOnResult run =
      RunAddOn({.program = program, .arguments = {m_folder.Write(".json", request.ToPrettyJSON(text))}});
  // Output and exit code are stored before the answer is parsed, because Fail and OpenPages judge
  // by them.
  m_log = run.output;
  m_exit_code = run.exit_code;
  // A program that died may have left no answer. An empty text is parsed then, and OpenPages finds
  // out whether there are pages.
  m_result = JSONValue::ParseJSON(fs::exists(result) ? ReadResult(result) : std::string());
  constexpr std::string_view kReport = "Teigha Error";
  // The program can report an error inside its answer. What follows the marker goes into the
  // message, so "Teigha Error: no file" ends it with ": no file".
  const std::string told = m_result.Get("pipe_data").GetString();
  if (const size_t at = told.find(kReport); at != told.npos)
    QOX_FAIL("Kavello Converter Error%s", told.substr(at + kReport.size()).c_str());
}

void CadRun::Fail(const std::string& reason) const { QOX_FAIL("%s%s", m_log.c_str(), reason.c_str()); }

PDFDoc CadRun::OpenPages(const std::string& path) const {
  // Looked at first, so that a missing file is reported with its path and not as a damaged PDF.
  if (!fs::is_regular_file(path)) Fail("Missing output file " + path);
  try {
    PDFDoc doc = PDFDoc::CreateFromMappedFile(UString(StringRef(path)));
    // It may have drawn all that matters before it failed.
    const bool has_content = doc.GetPageCount() > 1 || (doc.GetPageCount() == 1 && !IsBlank(doc.GetPage(1)));
    // A failed run is accepted if there are two pages or more, or a single one that is not blank.
    // With exit code 0 the content is not judged.
    if (m_exit_code != 0 && !has_content) Fail({});
    return doc;
  } catch (const Common::Exception& error) {
    Fail("Failed to create valid PDF: " + error.GetMessage());
  }
}

}  // namespace qox::PDF

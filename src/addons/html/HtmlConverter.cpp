/*
 * Gathers settings and pages, has the program that was found make PDF files of them, and appends
 * their pages to the caller's document. Settings for the browser's program are kept in m_layout,
 * those for the older one in m_switches, and some setters fill both. The older program gets all
 * pages in one run, the other one runs once for a web page. Convert touches the document only
 * after all runs have succeeded.
 */
#include "addons/html/HtmlConverter.h"

#include <unistd.h>

#include <cstdio>

#include "addons/html/ChromiumJob.h"
#include "addons/html/HtmlModule.h"
#include "addons/html/OldOutput.h"
#include "addons/run/AddOn.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Exception.h"
#include "base/sys/PathOps.h"
#include "os/Files.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/doc/PDFDocInfo.h"
#include "pdf/doc/PDFDocViewPrefs.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

namespace {

using SDF::N;

// Headings of deeper levels get no bookmarks.
void RemoveDeepBookmarks(Bookmark first, int levels = 4) {
  while (first.IsValid()) {
    // Taken before the bookmark may be unlinked, since it loses its place among its siblings then.
    const Bookmark next = first.GetNext();
    // The count falls by one with a level: the top has 4, its children 3, and the fifth level
    // reaches 0 and goes. Four levels remain.
    if (levels == 0)
      first.Unlink();
    else
      RemoveDeepBookmarks(first.GetFirstChild(), levels - 1);
    first = next;
  }
}

// Only a document without pages and without a title takes one over, so this has to run before the
// pages are appended. Once a source has added pages, later ones can't set the title.
void TakeOverTitle(PDFDoc& doc, const PDFDoc& source) {
  const PDFDocInfo info(doc.GetDocument().GetObj(0));
  if (doc.GetPageCount() > 0 || !info.GetText(N::Title).Empty()) return;
  const UString title = PDFDocInfo(source.GetDocument().GetObj(0)).GetText(N::Title);
  if (title.Empty()) return;
  info.SetText(N::Title, title);
  PDFDocViewPrefs(doc.GetRoot()).SetPref(PDFDocViewPrefs::e_display_doc_title, true);
}

// The first source that has a language decides; one that the document already has is kept.
void TakeOverLanguage(PDFDoc& doc, const PDFDoc& source) {
  const SDF::Obj* language = source.GetRoot()->FindObj(N::Lang);
  if (language && language->IsString() && !doc.GetRoot()->FindObj(N::Lang))
    doc.GetRoot()->PutText(N::Lang, language->GetAsPDFText());
}

// The order matters: deep bookmarks are removed from the source itself before its pages and
// bookmarks are taken, and the title depends on a page count from before the append.
void Append(PDFDoc& doc, const PDFDoc& source) {
  RemoveDeepBookmarks(Bookmark(source.GetFirstBookmark()));
  TakeOverTitle(doc, source);
  TakeOverLanguage(doc, source);
  AppendAllPages(doc, source);
}

std::string ReadFile(const std::string& path) {
  const os::File file(path, os::OpenMode::kRead);
  std::string text(file.Size(), '\0');
  // The count that was really read sets the length, so a short read leaves no null bytes at the
  // end.
  text.resize(file.ReadAt(0, text.data(), text.size()));
  return text;
}

}  // namespace

// Goes through text in mm, so that the overload below serves both kinds of program.
void HtmlConverter::SetPaperSize(int32_t code) {
  const PaperSize size = PDF::GetPaperSize(code);
  SetPaperSize(FormatSwitchNumber(size.width) + "mm", FormatSwitchNumber(size.height) + "mm");
}

void HtmlConverter::SetPaperSize(const std::string& width, const std::string& height) {
  if (RequireHtmlModule() == HtmlModule::old) {
    m_switches["width"] = {"--page-width", width};
    m_switches["height"] = {"--page-height", height};
    return;
  }
  // Both texts are parsed before either field changes. If the height is invalid, the old width
  // stays as well.
  const double across = ParseLength(width, m_dots_per_inch);
  m_layout.height = ParseLength(height, m_dots_per_inch);
  m_layout.width = across;
}

void HtmlConverter::SetMargins(const std::string& top, const std::string& bottom, const std::string& left,
                               const std::string& right) {
  if (RequireHtmlModule() == HtmlModule::old) {
    m_switches["margins"] = {"--margin-top",  top,  "--margin-bottom", bottom,
                             "--margin-left", left, "--margin-right",  right};
    return;
  }
  // Changed on a copy, so that an error in one of the four texts leaves all margins as they were.
  HtmlLayout changed = m_layout;
  changed.top = ParseLength(top, m_dots_per_inch);
  changed.bottom = ParseLength(bottom, m_dots_per_inch);
  changed.left = ParseLength(left, m_dots_per_inch);
  changed.right = ParseLength(right, m_dots_per_inch);
  m_layout = std::move(changed);
}

// Lengths are turned into inches when they are set, so this must be called before them. "72px" is
// 1 inch at 72 and 0.75 inches at 96; margins already parsed don't change.
void HtmlConverter::SetDPI(int dots_per_inch) {
  RequireHtmlModule();
  m_dots_per_inch = dots_per_inch;
  m_switches["resolution"] = {"--dpi", std::to_string(dots_per_inch)};
}

void HtmlConverter::SetLandscape(bool on) {
  RequireHtmlModule();
  m_layout.is_landscape = on;
  m_switches["orientation"] = {"--orientation", on ? "Landscape" : "Portrait"};
}

void HtmlConverter::SetHeader(std::string html) {
  RequireChromiumModule();
  m_layout.header = std::move(html);
}

void HtmlConverter::SetFooter(std::string html) {
  RequireChromiumModule();
  m_layout.footer = std::move(html);
}

void HtmlConverter::AddCookie(const std::string& name, std::string value) {
  RequireChromiumModule();
  QOX_REQUIRE_AS("!name.Empty()", !name.empty(), "The name of the cookie must be non-empty!");
  m_layout.cookies[name] = std::move(value);
}

void HtmlConverter::SetCustomHeader(const std::string& name, std::string value) {
  RequireChromiumModule();
  QOX_REQUIRE_AS("!name.Empty()", !name.empty(), "The name of the custom header must be non-empty!");
  m_layout.headers[name] = std::move(value);
}

// `what` is the key of the setting: a second call with the same one replaces the earlier words
// instead of adding to them.
void HtmlConverter::SetOldSwitch(const char* what, std::vector<std::string> words) {
  RequireOldHtmlModule();
  m_switches[what] = std::move(words);
}

void HtmlConverter::SetQuiet(bool on) {
  RequireHtmlModule();
  m_is_quiet = on;
}

void HtmlConverter::SetSandboxForUser() { SetSandbox(geteuid() != 0); }

void HtmlConverter::SetLogFilePath(const std::string& path) {
  // Made absolute at once, so that a later change of the working folder doesn't move the log.
  m_log_path = PathOps::GetAbsolutePath(UString(StringRef(path)).View()).GetStringRef().ToStdString();
}

void HtmlConverter::InsertFromUrl(const std::string& address, const WebPageSettings& settings) {
  m_pages.emplace_back(WebPage::FromAddress(address, settings));
}

void HtmlConverter::InsertFromHtmlString(const std::string& html, const WebPageSettings& settings) {
  m_pages.emplace_back(WebPage::FromText(html, settings));
}

void HtmlConverter::InsertContents(const ContentsPage& page) {
  RequireOldHtmlModule();
  m_pages.emplace_back(page);
}

// The exception carries the whole log, with what the program said before, and not just the reason.
void HtmlConverter::Fail(const std::string& reason) {
  m_log += reason;
  if (!m_is_quiet) std::puts(reason.c_str());
  QOX_REQUIRE_AS("success", false, "%s", m_log.c_str());
}

// The order of the words counts: shared switches first, then the pages in the order of insertion,
// each with its own arguments, and the path of the result last.
std::vector<PDFDoc> HtmlConverter::RunOld(WorkFolder& folder) {
  os::ChildOrder order{.program = GetHtmlModulePath()};
  AppendSwitches(m_switches, order.arguments);
  for (const auto& page : m_pages) {
    const std::vector<std::string> more = std::visit([&](const auto& one) { return one.ListArguments(folder); }, page);
    order.arguments.insert(order.arguments.end(), more.begin(), more.end());
  }
  const std::string result = folder.MakePath(".pdf");
  order.arguments.push_back(result);
  m_log = RunAddOn(std::move(order)).output;  // its exit code tells nothing, but the file does
  if (!PathOps::Exists(StringRef(result))) Fail("Missing output file " + result);
  PDFDoc doc = PDFDoc::CreateFromMappedFile(UString(StringRef(result)));
  FixOldOutput(doc);
  return {doc};
}

std::vector<PDFDoc> HtmlConverter::RunChromium(WorkFolder& folder) {
  HtmlLayout layout = m_layout;
  // Set on a copy of the layout: m_layout.log stays as it is, and a conversion without a path from
  // the caller logs to the temporary file.
  layout.log = m_log_path.empty() ? m_own_log.MakeUniquePath().ConvertToUtf8() : m_log_path;
  std::vector<PDFDoc> made;
  for (const auto& page : m_pages) {
    const auto* const web_page = std::get_if<WebPage>(&page);
    // A table of contents is for the older program and yields nothing here.
    if (!web_page) continue;
    const std::string result = ChromiumJob(layout, *web_page, folder).Run(m_log);
    if (!PathOps::Exists(StringRef(result))) Fail("Missing output file " + result);
    made.push_back(PDFDoc::CreateFromMappedFile(UString(StringRef(result))));
  }
  return made;
}

void HtmlConverter::Convert(PDFDoc doc) {
  m_log.clear();
  // A log file left from an earlier run is removed, or GetLog could return its text for this one.
  // A file that can't be removed stops the conversion before any program starts.
  const bool is_log_gone =
      m_log_path.empty() || !PathOps::Exists(StringRef(m_log_path)) || PathOps::Remove(StringRef(m_log_path));
  QOX_REQUIRE_AS("delete_logfile_success", is_log_gone, "Access is denied to log file: %s", m_log_path.c_str());
  const HtmlModule kind = FindHtmlModule();
  QOX_REQUIRE_AS("UpdateModulePath()", kind != HtmlModule::none, "%s", DescribeMissingHtmlModule().c_str());
  QOX_REQUIRE(!m_pages.empty(), "No web page was inserted");
  // Declared before `made`, so it is destroyed after it: the documents are mapped from files in
  // this folder.
  WorkFolder folder;
  std::vector<PDFDoc> made;
  try {
    made = kind == HtmlModule::old ? RunOld(folder) : RunChromium(folder);
  } catch (const std::system_error& error) {
    // System errors get the same treatment as a missing result: they are logged and raised again
    // with the log.
    Fail(error.what());
  }
  for (const PDFDoc& source : made) Append(doc, source);
}

std::string HtmlConverter::GetLog() const {
  const std::string path =
      m_log_path.empty() ? const_cast<SDF::TempFile&>(m_own_log).MakeUniquePath().ConvertToUtf8() : m_log_path;
  // The file comes first; m_log holds the program's output and stands in when there is no file.
  return PathOps::Exists(StringRef(path)) ? ReadFile(path) : m_log;
}

}  // namespace qox::PDF

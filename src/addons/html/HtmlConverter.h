// Makes pages of web pages and of text in HTML, with a program of its own.
#pragma once

#include <variant>

#include "addons/html/ContentsPage.h"
#include "addons/html/HtmlLayout.h"
#include "addons/html/WebPage.h"
#include "io/streams/TempFile.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

class HtmlConverter {
public:
  // Settings that the program lacks raise an error, as do all while it is missing.
  void SetPaperSize(int32_t code);  // as in GetPaperSize
  // Lengths have a unit: in, cm, m, mm, px, pt or pc
  void SetPaperSize(const std::string& width, const std::string& height);
  void SetMargins(const std::string& top, const std::string& bottom, const std::string& left, const std::string& right);
  void SetDPI(int dots_per_inch);  // of the lengths that follow
  void SetLandscape(bool on);
  void SetHeader(std::string html);
  void SetFooter(std::string html);
  void AddCookie(const std::string& name, std::string value);
  void SetCustomHeader(const std::string& name, std::string value);
  void SetOldSwitch(const char* what, std::vector<std::string> words);  // without words: none

  void SetQuiet(bool on);  // else errors are also written to the process's output
  void SetCompatibilityMode(bool on) { m_layout.is_careful = on; }
  void SetSandbox(bool on) { m_layout.has_sandbox = on; }
  // For callers who can't be asked: browsers don't run as root with their sandbox.
  void SetSandboxForUser();
  void SetLogFilePath(const std::string& path);

  // Pages stay after a conversion: the next one has them again.
  void InsertFromUrl(const std::string& address, const WebPageSettings& settings = {});
  void InsertFromHtmlString(const std::string& html, const WebPageSettings& settings = {});
  void InsertContents(const ContentsPage& page);

  // Appends the pages, with their bookmarks. After a failure the document is as before.
  void Convert(PDFDoc doc);
  std::string GetLog() const;

private:
  std::vector<PDFDoc> RunOld(WorkFolder& folder);
  std::vector<PDFDoc> RunChromium(WorkFolder& folder);
  [[noreturn]] void Fail(const std::string& reason);

  HtmlLayout m_layout;
  OldSwitches m_switches;
  double m_dots_per_inch = 72;
  std::vector<std::variant<WebPage, ContentsPage>> m_pages;
  bool m_is_quiet = true;
  SDF::TempFile m_own_log;
  std::string m_log_path, m_log;
};

}  // namespace qox::PDF

// A web page that is to become pages of PDF, with settings of its own. What the program that makes them doesn't know
// raises an error when it is set.
#pragma once

#include <map>
#include <string>
#include <vector>

namespace qox::PDF {

class WorkFolder;

// Switches of the older program, with their values, by what they decide: the last word on each counts.
using OldSwitches = std::map<std::string, std::vector<std::string>>;

void AppendSwitches(const OldSwitches& switches, std::vector<std::string>& arguments);
std::string FormatSwitchNumber(double value);  // with six significant digits

struct WebProxy {
  enum Type : uint32_t { kUnset, kNone, kHttp, kSocks5 };
  std::string ToString() const;

  uint32_t type = kUnset;
  int port = -1;
  std::string host, user, password;
};

class WebPageSettings {
public:
  void SetPrintBackground(bool on);
  void SetAllowJavaScript(bool on);
  void SetUsername(std::string name);
  void SetPassword(std::string password);
  void SetZoom(double zoom);
  void SetBlockLocalFileAccess(bool blocks);
  // In milliseconds; negative: none
  void SetJavaScriptDelay(int time);
  void SetConvertDelay(int time);
  void SetTimeout(int time);

  // These need no program yet. Only the older one uses them.
  void SetUserStyleSheet(std::string path) { m_style_sheet = std::move(path); }
  void SetPrintMediaType(bool on) { m_switches["print media"] = {on ? "--print-media-type" : "--no-print-media-type"}; }
  void SetProxy(const WebProxy& proxy) { m_proxy = proxy; }
  void SetOldSwitch(const char* what, std::vector<std::string> words);

protected:
  friend class ChromiumJob;

  double m_zoom = 1;
  bool m_prints_background = true, m_has_scripts = true, m_may_read_files = false;
  int m_script_time = -1, m_print_delay = 0, m_timeout = 120'000;
  std::string m_user, m_password, m_style_sheet;
  WebProxy m_proxy;
  OldSwitches m_switches;
};

class WebPage : public WebPageSettings {
public:
  static WebPage FromAddress(std::string address, const WebPageSettings& settings);
  static WebPage FromText(std::string html, const WebPageSettings& settings);  // in UTF-8

  // For the older program. It reads text from files.
  std::vector<std::string> ListArguments(WorkFolder& folder) const;

private:
  friend class ChromiumJob;

  explicit WebPage(const WebPageSettings& settings) : WebPageSettings(settings) {}

  std::string m_address, m_html;  // one of them
};

}  // namespace qox::PDF

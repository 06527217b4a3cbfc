/*
 * Records what a caller wants for one web page and turns it into arguments for the older
 * command-line program. Several setters store a value twice, as a plain field and as finished
 * switches under a key in m_switches. The factories copy the settings into a page and give it an
 * address or text. ListArguments puts that source first, then the switches, then the user, style
 * sheet and proxy fields, which become switches only there.
 */
#include "addons/html/WebPage.h"

#include "addons/html/HtmlModule.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Ascii.h"
#include "base/text/XmlEscape.h"
#include "base/values/JSON.h"

namespace qox::PDF {

namespace {

// Browsers show pictures as they are; the older program needs a page around them.
std::string WrapPicture(const std::string& address) {
  // Endings are compared with a lower-case copy, so "A.JPG" counts as a picture, but "a.png?x=1"
  // doesn't. The empty result for anything else tells FromAddress to keep the address.
  constexpr std::pair<StringRef, StringRef> kTypes[] = {{".jpg", "jpeg"}, {".jpeg", "jpeg"}, {".jpe", "jpeg"},
                                                        {".png", "png"},  {".gif", "gif"},   {".bmp", "bmp"},
                                                        {".tif", "tiff"}, {".tiff", "tiff"}};
  const std::string small = ToLower(address);
  for (const auto& [ending, type] : kTypes)
    if (small.ends_with(ending.View()))
      return "<html>\r\n<body>\r\n\t<object width=\"100%\" height=\"100%\" data=\"" + XMLEscapeAttribute(address) +
             "\" type=\"image/" + type.ToStdString() + "\" />\r\n</body>\r\n</html>";
  return {};
}

}  // namespace

// Words come out in the order of the map's keys, so the order in which setters were called doesn't
// show.
void AppendSwitches(const OldSwitches& switches, std::vector<std::string>& arguments) {
  for (const auto& [what, words] : switches) arguments.insert(arguments.end(), words.begin(), words.end());
}

std::string FormatSwitchNumber(double value) {
  std::string text;
  AppendCompactNumber(value, text);
  return text;
}

std::string WebProxy::ToString() const {
  if (type == kUnset) return {};
  if (type == kNone) return "None";
  std::string text = type == kHttp ? "http://" : type == kSocks5 ? "socks5://" : "";
  if (!user.empty()) text += user + (password.empty() ? "" : ":" + password) + "@";
  text += host;
  return port < 0 ? text : text + ":" + std::to_string(port);
}

void WebPageSettings::SetOldSwitch(const char* what, std::vector<std::string> words) {
  RequireOldHtmlModule();
  // Keys are shared with the other setters: words given here for "zoom" replace those of SetZoom,
  // and the reverse.
  m_switches[what] = std::move(words);
}

void WebPageSettings::SetPrintBackground(bool on) {
  RequireHtmlModule();
  m_prints_background = on;
  m_switches["background"] = {on ? "--background" : "--no-background"};
}

void WebPageSettings::SetAllowJavaScript(bool on) {
  RequireHtmlModule();
  m_has_scripts = on;
  m_switches["scripts"] = {on ? "--enable-javascript" : "--disable-javascript"};
}

void WebPageSettings::SetUsername(std::string name) {
  RequireHtmlModule();
  m_user = std::move(name);
}

void WebPageSettings::SetPassword(std::string password) {
  RequireHtmlModule();
  m_password = std::move(password);
}

void WebPageSettings::SetZoom(double zoom) {
  RequireHtmlModule();
  m_zoom = zoom;
  m_switches["zoom"] = {"--zoom", FormatSwitchNumber(zoom)};
}

void WebPageSettings::SetBlockLocalFileAccess(bool blocks) {
  RequireHtmlModule();
  // The field holds the opposite of the parameter.
  m_may_read_files = !blocks;
  m_switches["files"] = {blocks ? "--disable-local-file-access" : "--enable-local-file-access"};
}

void WebPageSettings::SetJavaScriptDelay(int time) {
  RequireHtmlModule();
  m_script_time = time;
  m_switches["script time"] = {"--javascript-delay", std::to_string(time)};
}

void WebPageSettings::SetConvertDelay(int time) {
  RequireChromiumModule();
  m_print_delay = time;
}

void WebPageSettings::SetTimeout(int time) {
  RequireChromiumModule();
  m_timeout = time;
}

WebPage WebPage::FromAddress(std::string address, const WebPageSettings& settings) {
  WebPage page(settings);
  // A wrapped address goes on as text: m_address then stays empty, and ListArguments writes the
  // wrapper to a file.
  if (RequireHtmlModule() == HtmlModule::old) page.m_html = WrapPicture(address);
  if (page.m_html.empty()) page.m_address = std::move(address);
  return page;
}

WebPage WebPage::FromText(std::string html, const WebPageSettings& settings) {
  RequireHtmlModule();
  WebPage page(settings);
  page.m_html = std::move(html);
  return page;
}

std::vector<std::string> WebPage::ListArguments(WorkFolder& folder) const {
  // An empty m_html means that the address is the source. Otherwise the first argument is the path
  // of a file in `folder`, which must exist until the program has read it.
  std::vector<std::string> arguments{m_html.empty() ? m_address : folder.Write(".html", m_html)};
  AppendSwitches(m_switches, arguments);
  const std::pair<const char*, std::string> values[] = {{"--username", m_user},
                                                        {"--password", m_password},
                                                        {"--user-style-sheet", m_style_sheet},
                                                        {"--proxy", m_proxy.ToString()}};
  for (const auto& [name, value] : values)
    if (!value.empty()) arguments.insert(arguments.end(), {name, value});
  return arguments;
}

}  // namespace qox::PDF

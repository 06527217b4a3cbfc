/*
 * Lets C callers turn web pages and HTML strings into pages of a PDF document. A caller creates a
 * converter, sets it up, inserts pages or a table of contents, and then converts into a document;
 * page settings, proxies and contents settings are objects of their own, passed in by handle.
 * Handles are unwrapped and text becomes UTF-8 inside Guard, so failures come back as a
 * QOX_Exception. Some options have setters of their own, while others are stored as command line
 * switches for the older program.
 */
#include "lumosa/QOX_HTML2PDF.h"

#include "addons/html/HtmlConverter.h"
#include "addons/html/HtmlModule.h"
#include "api/frame/NewObjects.h"
#include "api/pdfdoc/Doc.h"

using namespace qox;
using namespace qox::api;
using PDF::ContentsPage;
using PDF::HtmlConverter;
using PDF::WebPageSettings;
using PDF::WebProxy;

namespace {

// The type of the handle picks the overload, so a converter can't be unwrapped as page settings by
// mistake. The reference doesn't own the object, which lives until its Destroy function is called.
HtmlConverter& Get(QOX_HTML2PDF handle) { return Unwrap<HtmlConverter>(handle); }
WebPageSettings& Get(QOX_HTML2PDF_WebPageSettings handle) { return Unwrap<WebPageSettings>(handle); }
std::string Utf8(QOX_UString handle) { return Text(handle).ConvertToUtf8(); }
// Meant for string literals, as it returns one of the two pointers without copying the text.
const char* Choose(bool on, const char* yes, const char* no) { return on ? yes : no; }

// What only the older program lays out
ContentsPage& GetContents(QOX_HTML2PDF_TOCSettings handle) {
  // Comes before the handle is unwrapped, so when the older program is required but absent, the
  // setting is left unchanged.
  PDF::RequireOldHtmlModule();
  return Unwrap<ContentsPage>(handle);
}

// A proxy that says anything is one.
WebProxy& GetProxyInUse(QOX_HTML2PDF_Proxy handle) {
  auto& proxy = Unwrap<WebProxy>(handle);
  // Only an unset type is replaced, so the order of calls doesn't matter: after a host the type is
  // HTTP, and a later QOX_HTML2PDF_ProxySetType still overrules it, while a type that was set
  // first is kept.
  if (proxy.type == WebProxy::kUnset) proxy.type = WebProxy::kHttp;
  return proxy;
}

}  // namespace

QOX_Exception QOX_HTML2PDFCreate(QOX_HTML2PDF* result) {
  // The caller owns the converter and has to give it back through QOX_HTML2PDFDestroy.
  return Guard([&] { *result = reinterpret_cast<QOX_HTML2PDF>(new HtmlConverter); });
}
QOX_Exception QOX_HTML2PDFDestroy(QOX_HTML2PDF converter) { return Destroy<HtmlConverter>(converter); }

QOX_Exception QOX_HTML2PDFStaticConvert(QOX_PDFDoc doc, QOX_UString address, bool* result) {
  return Guard([&] {
    // The converter lives for this call only, so nothing has to be destroyed, but its paper,
    // margins and log can't be set either.
    HtmlConverter converter;
    converter.InsertFromUrl(Utf8(address));
    // Converts before the result is written: true means that no exception came, and after a
    // failure the caller's variable keeps its old value.
    converter.Convert(Doc(doc));
    *result = true;
  });
}
QOX_Exception QOX_HTML2PDFStaticConvert2(QOX_PDFDoc doc, QOX_UString address, QOX_HTML2PDF_WebPageSettings settings,
                                         bool* result) {
  return Guard([&] {
    HtmlConverter converter;
    // The settings apply to this one address; the paper and the other options of the converter
    // keep their defaults.
    converter.InsertFromUrl(Utf8(address), Get(settings));
    converter.Convert(Doc(doc));
    *result = true;
  });
}

QOX_Exception QOX_HTML2PDFInsertFromUrl(QOX_HTML2PDF converter, QOX_UString address) {
  // Names a page for the conversion; the document comes into play only with QOX_HTML2PDFConvert,
  // so insertions have to come before it.
  return Guard([&] { Get(converter).InsertFromUrl(Utf8(address)); });
}
QOX_Exception QOX_HTML2PDFInsertFromUrl2(QOX_HTML2PDF converter, QOX_UString address,
                                         QOX_HTML2PDF_WebPageSettings settings) {
  return Guard([&] { Get(converter).InsertFromUrl(Utf8(address), Get(settings)); });
}
QOX_Exception QOX_HTML2PDFInsertFromHtmlString(QOX_HTML2PDF converter, QOX_UString html) {
  // Takes the markup itself, not an address or a path.
  return Guard([&] { Get(converter).InsertFromHtmlString(Utf8(html)); });
}
QOX_Exception QOX_HTML2PDFInsertFromHtmlString2(QOX_HTML2PDF converter, QOX_UString html,
                                                QOX_HTML2PDF_WebPageSettings settings) {
  return Guard([&] { Get(converter).InsertFromHtmlString(Utf8(html), Get(settings)); });
}
QOX_Exception QOX_HTML2PDFInsertTOC(QOX_HTML2PDF converter) {
  // The empty braces stand for contents settings with their defaults, so no settings handle is
  // needed.
  return Guard([&] { Get(converter).InsertContents({}); });
}
QOX_Exception QOX_HTML2PDFInsertTOC2(QOX_HTML2PDF converter, QOX_HTML2PDF_TOCSettings settings) {
  // Unwraps the settings directly instead of through GetContents, which is for changing them.
  return Guard([&] { Get(converter).InsertContents(Unwrap<ContentsPage>(settings)); });
}

QOX_Exception QOX_HTML2PDFConvert(QOX_HTML2PDF converter, QOX_PDFDoc doc, bool* result) {
  return Guard([&] {
    // Pages go into the caller's document, which isn't saved here. As in the static versions, the
    // result is set only after the conversion came through.
    Get(converter).Convert(Doc(doc));
    *result = true;
  });
}
QOX_Exception QOX_HTML2PDFGetHttpErrorCode(QOX_HTML2PDF converter, int32_t* result) {
  return Guard([&] {
    Get(converter);
    *result = 0;
  });
}
QOX_Exception QOX_HTML2PDFGetLog(QOX_HTML2PDF converter, QOX_UString* result) {
  // The log is copied into a new string, whose handle belongs to the caller.
  return Guard([&] { *result = NewHandle(UString(StringRef(Get(converter).GetLog()))); });
}
QOX_Exception QOX_HTML2PDFSetLogFilePath(QOX_HTML2PDF converter, QOX_UString path) {
  return Guard([&] { Get(converter).SetLogFilePath(Utf8(path)); });
}
QOX_Exception QOX_HTML2PDFSetQuiet(QOX_HTML2PDF converter, bool quiet) {
  return Guard([&] { Get(converter).SetQuiet(quiet); });
}

QOX_Exception QOX_HTML2PDFSetPaperSize(QOX_HTML2PDF converter, int32_t code) {
  // Passes the code of a paper format on as it is; the version below takes width and height
  // instead.
  return Guard([&] { Get(converter).SetPaperSize(code); });
}
QOX_Exception QOX_HTML2PDFSetPaperSize2(QOX_HTML2PDF converter, QOX_UString width, QOX_UString height) {
  // Width and height are text, so they can carry their units, and they are passed on without being
  // parsed here.
  return Guard([&] { Get(converter).SetPaperSize(Utf8(width), Utf8(height)); });
}
QOX_Exception QOX_HTML2PDFSetLandscape(QOX_HTML2PDF converter, bool landscape) {
  return Guard([&] { Get(converter).SetLandscape(landscape); });
}
QOX_Exception QOX_HTML2PDFSetMargins(QOX_HTML2PDF converter, QOX_UString top, QOX_UString bottom, QOX_UString left,
                                     QOX_UString right) {
  // The order is top, bottom, left, right, and not the clockwise one of CSS. All four are strings,
  // so the compiler can't notice a swap.
  return Guard([&] { Get(converter).SetMargins(Utf8(top), Utf8(bottom), Utf8(left), Utf8(right)); });
}
QOX_Exception QOX_HTML2PDFSetDPI(QOX_HTML2PDF converter, int32_t dots_per_inch) {
  return Guard([&] { Get(converter).SetDPI(dots_per_inch); });
}
QOX_Exception QOX_HTML2PDFSetHeader(QOX_HTML2PDF converter, QOX_UString html) {
  return Guard([&] { Get(converter).SetHeader(Utf8(html)); });
}
QOX_Exception QOX_HTML2PDFSetFooter(QOX_HTML2PDF converter, QOX_UString html) {
  return Guard([&] { Get(converter).SetFooter(Utf8(html)); });
}
QOX_Exception QOX_HTML2PDFAddCookie(QOX_HTML2PDF converter, QOX_UString name, QOX_UString value) {
  return Guard([&] { Get(converter).AddCookie(Utf8(name), Utf8(value)); });
}
QOX_Exception QOX_HTML2PDFSetCustomHeader(QOX_HTML2PDF converter, QOX_UString name, QOX_UString value) {
  return Guard([&] { Get(converter).SetCustomHeader(Utf8(name), Utf8(value)); });
}
QOX_Exception QOX_HTML2PDFSetSandbox(QOX_HTML2PDF converter, bool on) {
  return Guard([&] { Get(converter).SetSandbox(on); });
}
QOX_Exception QOX_HTML2PDFSetCompatibilityMode(QOX_HTML2PDF converter, bool on) {
  return Guard([&] { Get(converter).SetCompatibilityMode(on); });
}
QOX_Exception QOX_HTML2PDFSetModulePath(QOX_UString path) {
  // Takes no converter, so the path isn't a setting of one conversion but of the search for the
  // module.
  return Guard([&] { PDF::SetHtmlModulePath(Utf8(path)); });
}
QOX_Exception QOX_HTML2PDFIsModuleAvailable(bool* result) {
  // Either kind of module counts, so true doesn't promise that the settings which need the older
  // program will work.
  return Guard([&] { *result = PDF::FindHtmlModule() != PDF::HtmlModule::none; });
}

QOX_Exception QOX_HTML2PDFSetOutline(QOX_HTML2PDF converter, bool enable, int32_t depth) {
  return Guard([&] {
    // Switches are stored under a readable name, with each argument as an entry of its own. Depth
    // 3 gives "--outline", "--outline-depth", "3"; when the outline is off, the depth is ignored.
    Get(converter).SetOldSwitch("outline",
                                enable ? std::vector<std::string>{"--outline", "--outline-depth", std::to_string(depth)}
                                       : std::vector<std::string>{"--no-outline"});
  });
}
QOX_Exception QOX_HTML2PDFSetPDFCompression(QOX_HTML2PDF converter, bool compress) {
  return Guard([&] {
    // Compression on is expressed by an empty list, that is by giving no argument, and only
    // turning it off adds one.
    Get(converter).SetOldSwitch(
        "compression", compress ? std::vector<std::string>() : std::vector<std::string>{"--no-pdf-compression"});
  });
}
QOX_Exception QOX_HTML2PDFDumpOutline(QOX_HTML2PDF converter, QOX_UString xml_path) {
  // The path follows its switch as a separate argument, so the two must stay next to each other in
  // this order.
  return Guard([&] { Get(converter).SetOldSwitch("outline file", {"--dump-outline", Utf8(xml_path)}); });
}
QOX_Exception QOX_HTML2PDFSetCookieJar(QOX_HTML2PDF converter, QOX_UString path) {
  return Guard([&] { Get(converter).SetOldSwitch("cookies", {"--cookie-jar", Utf8(path)}); });
}
QOX_Exception QOX_HTML2PDFSetImageDPI(QOX_HTML2PDF converter, int32_t dots_per_inch) {
  return Guard([&] {
    // Switches are text, so numbers are spelt out: 300 becomes "--image-dpi", "300".
    Get(converter).SetOldSwitch("image resolution", {"--image-dpi", std::to_string(dots_per_inch)});
  });
}
QOX_Exception QOX_HTML2PDFSetImageQuality(QOX_HTML2PDF converter, int32_t quality) {
  return Guard([&] { Get(converter).SetOldSwitch("image quality", {"--image-quality", std::to_string(quality)}); });
}

QOX_Exception QOX_HTML2PDF_WebPageSettingsCreate(QOX_HTML2PDF_WebPageSettings* result) {
  // Starts from default settings, which one caller can change and then pass to several insertions.
  // The handle has to be given back through the matching Destroy function.
  return Guard([&] { *result = NewObject<QOX_HTML2PDF_WebPageSettings>(WebPageSettings()); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsDestroy(QOX_HTML2PDF_WebPageSettings settings) {
  return Destroy<WebPageSettings>(settings);
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetPrintBackground(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  return Guard([&] { Get(settings).SetPrintBackground(on); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetAllowJavaScript(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  return Guard([&] { Get(settings).SetAllowJavaScript(on); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetBlockLocalFileAccess(QOX_HTML2PDF_WebPageSettings settings, bool block) {
  // True forbids here, while in the setter for JavaScript above true allows.
  return Guard([&] { Get(settings).SetBlockLocalFileAccess(block); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetZoom(QOX_HTML2PDF_WebPageSettings settings, double zoom) {
  return Guard([&] { Get(settings).SetZoom(zoom); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetUsername(QOX_HTML2PDF_WebPageSettings settings, QOX_UString name) {
  return Guard([&] { Get(settings).SetUsername(Utf8(name)); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetPassword(QOX_HTML2PDF_WebPageSettings settings, QOX_UString password) {
  return Guard([&] { Get(settings).SetPassword(Utf8(password)); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetTimeout(QOX_HTML2PDF_WebPageSettings settings, int32_t time) {
  // This time and the two delays below are passed on unchanged, without any conversion of units
  // here.
  return Guard([&] { Get(settings).SetTimeout(time); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetJavaScriptDelay(QOX_HTML2PDF_WebPageSettings settings, int32_t time) {
  return Guard([&] { Get(settings).SetJavaScriptDelay(time); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetConvertDelay(QOX_HTML2PDF_WebPageSettings settings, int32_t time) {
  return Guard([&] { Get(settings).SetConvertDelay(time); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetUserStyleSheet(QOX_HTML2PDF_WebPageSettings settings, QOX_UString path) {
  return Guard([&] { Get(settings).SetUserStyleSheet(Utf8(path)); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetPrintMediaType(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  return Guard([&] { Get(settings).SetPrintMediaType(on); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetProxy(QOX_HTML2PDF_WebPageSettings settings, QOX_HTML2PDF_Proxy proxy) {
  // Unwraps the proxy directly and not through GetProxyInUse, so passing one on doesn't turn an
  // unset type into HTTP. The proxy should be filled in before this call.
  return Guard([&] { Get(settings).SetProxy(Unwrap<WebProxy>(proxy)); });
}

QOX_Exception QOX_HTML2PDF_WebPageSettingsSetLoadImages(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  // Both states have an argument of their own, so on is stated expressly instead of being left to
  // the default of the program. The switches below that use Choose work the same way.
  return Guard([&] { Get(settings).SetOldSwitch("images", {Choose(on, "--images", "--no-images")}); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetSmartShrinking(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  return Guard([&] {
    Get(settings).SetOldSwitch("shrinking", {Choose(on, "--enable-smart-shrinking", "--disable-smart-shrinking")});
  });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetAllowPlugins(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  return Guard([&] { Get(settings).SetOldSwitch("plugins", {Choose(on, "--enable-plugins", "--disable-plugins")}); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetIncludeInOutline(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  // Kept in the settings of a page, so it is separate from the switch of the same name that
  // QOX_HTML2PDFSetOutline stores in the converter. That one turns the outline on, this one
  // decides whether the page appears in it.
  return Guard(
      [&] { Get(settings).SetOldSwitch("outline", {Choose(on, "--include-in-outline", "--exclude-from-outline")}); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetStopSlowScripts(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  return Guard([&] {
    Get(settings).SetOldSwitch("slow scripts", {Choose(on, "--stop-slow-scripts", "--no-stop-slow-scripts")});
  });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetDebugJavaScriptOutput(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  return Guard([&] {
    Get(settings).SetOldSwitch("script output", {Choose(on, "--debug-javascript", "--no-debug-javascript")});
  });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetExternalLinks(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  return Guard([&] {
    Get(settings).SetOldSwitch("external links", {Choose(on, "--enable-external-links", "--disable-external-links")});
  });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetInternalLinks(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  return Guard([&] {
    Get(settings).SetOldSwitch("internal links", {Choose(on, "--enable-internal-links", "--disable-internal-links")});
  });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetProduceForms(QOX_HTML2PDF_WebPageSettings settings, bool on) {
  return Guard([&] { Get(settings).SetOldSwitch("forms", {Choose(on, "--enable-forms", "--disable-forms")}); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetMinimumFontSize(QOX_HTML2PDF_WebPageSettings settings, int32_t size) {
  // The value is a second argument after the switch: 8 gives "--minimum-font-size", "8".
  return Guard([&] { Get(settings).SetOldSwitch("font size", {"--minimum-font-size", std::to_string(size)}); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetDefaultEncoding(QOX_HTML2PDF_WebPageSettings settings, QOX_UString name) {
  return Guard([&] { Get(settings).SetOldSwitch("encoding", {"--encoding", Utf8(name)}); });
}
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetLoadErrorHandling(QOX_HTML2PDF_WebPageSettings settings, uint32_t mode) {
  return Guard([&] {
    constexpr const char* kModes[] = {"abort", "skip", "ignore"};
    // The mode is an index into the words above: 1 gives "skip". For 3 or more no switch is stored
    // and an earlier choice remains, without an exception. As the mode is unsigned, a negative
    // number from the caller becomes a large one and is passed over as well.
    if (mode < std::size(kModes)) Get(settings).SetOldSwitch("errors", {"--load-error-handling", kModes[mode]});
  });
}

QOX_Exception QOX_HTML2PDF_ProxyCreate(QOX_HTML2PDF_Proxy* result) {
  // The proxy is an object of its own, to be destroyed apart from the page settings that it is
  // given to.
  return Guard([&] { *result = NewObject<QOX_HTML2PDF_Proxy>(WebProxy()); });
}
QOX_Exception QOX_HTML2PDF_ProxyDestroy(QOX_HTML2PDF_Proxy proxy) { return Destroy<WebProxy>(proxy); }
QOX_Exception QOX_HTML2PDF_ProxySetType(QOX_HTML2PDF_Proxy proxy, uint32_t type) {
  // Writes the type as given, without GetProxyInUse, so the caller can also set it back to unset.
  return Guard([&] { Unwrap<WebProxy>(proxy).type = type; });
}
QOX_Exception QOX_HTML2PDF_ProxySetPort(QOX_HTML2PDF_Proxy proxy, int32_t port) {
  // This and the setters below go through GetProxyInUse, so a port alone is enough to make an
  // unset proxy an HTTP one.
  return Guard([&] { GetProxyInUse(proxy).port = port; });
}
QOX_Exception QOX_HTML2PDF_ProxySetHost(QOX_HTML2PDF_Proxy proxy, QOX_UString host) {
  return Guard([&] { GetProxyInUse(proxy).host = Utf8(host); });
}
QOX_Exception QOX_HTML2PDF_ProxySetUsername(QOX_HTML2PDF_Proxy proxy, QOX_UString name) {
  return Guard([&] { GetProxyInUse(proxy).user = Utf8(name); });
}
QOX_Exception QOX_HTML2PDF_ProxySetPassword(QOX_HTML2PDF_Proxy proxy, QOX_UString password) {
  return Guard([&] { GetProxyInUse(proxy).password = Utf8(password); });
}

QOX_Exception QOX_HTML2PDF_TOCSettingsCreate(QOX_HTML2PDF_TOCSettings* result) {
  // Creating and destroying these settings works without the older program; only the setters below
  // ask for it.
  return Guard([&] { *result = NewObject<QOX_HTML2PDF_TOCSettings>(ContentsPage()); });
}
QOX_Exception QOX_HTML2PDF_TOCSettingsDestroy(QOX_HTML2PDF_TOCSettings settings) {
  return Destroy<ContentsPage>(settings);
}
QOX_Exception QOX_HTML2PDF_TOCSettingsSetDottedLines(QOX_HTML2PDF_TOCSettings settings, bool on) {
  return Guard([&] { GetContents(settings).has_lines = on; });
}
QOX_Exception QOX_HTML2PDF_TOCSettingsSetLinks(QOX_HTML2PDF_TOCSettings settings, bool on) {
  return Guard([&] { GetContents(settings).has_links = on; });
}
QOX_Exception QOX_HTML2PDF_TOCSettingsSetCaptionText(QOX_HTML2PDF_TOCSettings settings, QOX_UString caption) {
  return Guard([&] { GetContents(settings).caption = Utf8(caption); });
}
QOX_Exception QOX_HTML2PDF_TOCSettingsSetLevelIndentation(QOX_HTML2PDF_TOCSettings settings, int32_t indentation) {
  // The indentation is a whole number of ems, stored as a CSS length: 2 becomes "2em".
  return Guard([&] { GetContents(settings).indent = std::to_string(indentation) + "em"; });
}
QOX_Exception QOX_HTML2PDF_TOCSettingsSetTextSizeShrink(QOX_HTML2PDF_TOCSettings settings, double factor) {
  // The factor stays a number, unlike the indentation, which is stored as text.
  return Guard([&] { GetContents(settings).shrink = factor; });
}
QOX_Exception QOX_HTML2PDF_TOCSettingsSetXsl(QOX_HTML2PDF_TOCSettings settings, QOX_UString path) {
  // Stores only the path; the style sheet isn't opened here, so a wrong path isn't noticed by this
  // call.
  return Guard([&] { GetContents(settings).style_sheet = Utf8(path); });
}

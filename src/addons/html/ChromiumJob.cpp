/*
 * Turns one web page and the shared layout into a command line and a JSON file, runs the program
 * with them and gives back the path of the PDF. The constructor works on its own copy of the
 * layout, since it may fill in margins, but holds the page and the folder by reference, so both
 * must outlive the job. Run lists the arguments before it starts the program, and listing them
 * writes the input files into the work folder. An exit code other than 0 ends in an exception.
 */
#include "addons/html/ChromiumJob.h"

#include "addons/html/HtmlModule.h"
#include "addons/run/AddOn.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Exception.h"
#include "base/values/JSON.h"

namespace qox::PDF {

namespace {

// Null: the program's own words say more.
const char* ExplainExitCode(int code) {
  // Codes without a case, such as 1 or 5, come out as null, and Run then reports the program's
  // output.
  switch (code) {
    case 2:
      return "An internal error happened between the SDK and the HTML2PDF module. Contact Brisel support for "
             "assistance.";
    case 3:
      return "Navigation error. Check your URL in a web browser and verify the network connection. You may enable "
             "logging using SetLogFilePath. If HTML debugging is necessary, use your browser's debugger. If protocol "
             "debugging is necessary, use a network traffic analyzer.";
    case 4:
      return "Connection timeout. Try increasing the timeout setting with SetTimeout.";
    case 6:
      return "No errors occurred, but the output PDF file is missing. It may have been deleted by another process.";
    case 7:
      return "HTML2PDF module crashed. To get more information, enable logging using SetLogFilePath.";
    case 8:
      return "Opening of output file failed. Check that the specified file name is valid.";
    case 9:
      return "Writing of output file failed. Check that you have have access to write to the output folder and enough "
             "disk space there.";
    case 10:
      return "Not enough permission to read or write file. Check that you have access rights to all input and output "
             "files.";
  }
  return nullptr;
}

}  // namespace

// Headers and footers stand in the margins, so these can't be empty then.
ChromiumJob::ChromiumJob(const HtmlLayout& layout, const WebPage& page, WorkFolder& folder)
    : m_layout(layout), m_page(page), m_folder(folder) {
  // In inches. It only replaces a margin of exactly 0: with a header, a top of 0.5 stays 0.5.
  constexpr double kRoom = 0.75;
  if (!m_layout.header.empty() && m_layout.top == 0) m_layout.top = kRoom;
  if (!m_layout.footer.empty() && m_layout.bottom == 0) m_layout.bottom = kRoom;
  // Must come after the margins are filled in, as these count too. A paper 8 wide and 1 high with
  // a header, a footer and no margins gets 0.75 + 0.75 = 1.5 and is refused.
  m_layout.Check();
}

// The text goes into the file that --print-to-pdf-page-config names. Settings that are unset leave
// out their key instead of writing an empty or negative value.
std::string ChromiumJob::DescribePage() const {
  JSONTextWriter out;
  // Picks the JSON type from the C++ type. The test for bool has to come first, because bool is
  // arithmetic too and would be written as a number. Other numbers become doubles, which is why
  // whole numbers below go through Int directly.
  const auto put = [&out](const char* name, const auto& value) {
    out.Key(name);
    if constexpr (std::is_same_v<decltype(value), const bool&>)
      out.Bool(value);
    else if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(value)>>)
      out.Double(value);
    else
      out.String(StringRef(value));
  };
  out.StartObject();
  if (!m_layout.cookies.empty() || !m_layout.headers.empty()) {
    std::string cookies;
    // Cookies a=1 and b=2 give "a=1;b=2" in a single header, in the order of their names, as the
    // map sorts them.
    for (const auto& [name, value] : m_layout.cookies) cookies += (cookies.empty() ? "" : ";") + name + "=" + value;
    out.Key("extraHttpHeaders");
    out.StartObject();
    if (!cookies.empty()) put("Cookie", cookies);
    for (const auto& [name, value] : m_layout.headers) put(name.c_str(), value);
    out.EndObject();
  }
  if (m_layout.height != 0) put("paperHeight", m_layout.height);
  if (m_layout.width != 0) put("paperWidth", m_layout.width);
  if (!m_layout.header.empty()) put("headerTemplate", m_layout.header);
  if (!m_layout.footer.empty()) put("footerTemplate", m_layout.footer);
  put("marginTop", m_layout.top);
  put("marginBottom", m_layout.bottom);
  put("marginLeft", m_layout.left);
  put("marginRight", m_layout.right);
  put("landscape", m_layout.is_landscape);
  put("printBackground", m_page.m_prints_background);
  put("scale", m_page.m_zoom);
  // Sent only as a pair: a user without a password, or the reverse, is dropped.
  if (!m_page.m_user.empty() && !m_page.m_password.empty()) {
    put("userName", m_page.m_user);
    put("userPassword", m_page.m_password);
  }
  // Negative means unset, so a delay of 0 is still written.
  if (m_page.m_print_delay >= 0) {
    out.Key("printDelay");
    out.Int(m_page.m_print_delay);
  }
  if (!m_page.m_has_scripts) {
    out.Key("disableScriptExecution");
    out.Int(1);
  }
  put("logFilePath", m_layout.log);
  put("verbosity", "2");
  out.EndObject();
  return out.GetText().ToStdString();
}

// Has side effects although it is const: it writes the JSON file and, for a page given as text,
// the HTML file. Call it once for a run and keep the folder until the program has ended.
std::vector<std::string> ChromiumJob::ListArguments(const std::string& result) const {
  std::vector<std::string> arguments{"--enable-logging=" + m_layout.log, "--disable-gpu"};
  const auto add = [&arguments](std::initializer_list<std::string> more) {
    arguments.insert(arguments.end(), more.begin(), more.end());
  };
  if (m_page.m_may_read_files) add({"--enable-local-file-accesses", "--allow-file-access-from-files"});
  if (m_page.m_timeout >= 0) add({"--timeout=" + std::to_string(m_page.m_timeout)});
  if (m_page.m_script_time >= 0)
    add({"--run-all-compositor-stages-before-draw", "--virtual-time-budget=" + std::to_string(m_page.m_script_time)});
  if (m_layout.is_careful) add({"--single-process", "--disable-dev-shm-usage", "--disable-software-rasterizer"});
  // The careful mode turns the sandbox off even when has_sandbox is true.
  if (m_layout.is_careful || !m_layout.has_sandbox) add({"--no-sandbox"});
  // The "--" ends the switches by the usual convention, so the page has to stay last. An empty
  // address means that the page was given as text, and the path of its file stands there instead.
  add({"--user-data-dir=" + m_folder.MakePath("-profile"),
       "--print-to-pdf-page-config=" + m_folder.Write(".json", DescribePage()), "--print-to-pdf=" + result, "--",
       m_page.m_address.empty() ? m_folder.Write(".html", m_page.m_html) : m_page.m_address});
  return arguments;
}

std::string ChromiumJob::Run(std::string& output) const {
  std::string result = m_folder.MakePath(".pdf");
  os::ChildOrder order{.program = GetHtmlModulePath(), .arguments = ListArguments(result)};
  if (m_page.m_timeout >= 0) {  // the program keeps to it; this is for one that hangs
    constexpr int64_t kGrace = 60'000;
    const int64_t rests = int64_t{std::max(m_page.m_script_time, 0)} + std::max(m_page.m_print_delay, 0);
    // A timeout of 30000, a script time of 5000 and an unset delay give 60000 + 5000 + 0 + 60000 =
    // 125000 ms. The sum is made in 64 bits because doubling a large int would overflow. Without a
    // timeout, order.most keeps its default.
    order.most = std::chrono::milliseconds(2 * int64_t{m_page.m_timeout} + rests + kGrace);
  }
  const AddOnResult run = RunAddOn(std::move(order));
  // Added before the exit code is checked, so that the caller has the output even when the next
  // lines throw.
  output += run.output;
  const char* const reason = ExplainExitCode(run.exit_code);
  QOX_REQUIRE_AS("exit_code == 0", run.exit_code == 0, "%s", reason ? reason : run.output.c_str());
  return result;
}

}  // namespace qox::PDF

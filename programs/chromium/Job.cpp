/*
 * Turns the command line into the settings of a job: switches up to "--", then the page's address
 * or file name. One switch names a JSON file, whose members stay in page to be looked up later.
 * The constructor raises a Failure when something needed is absent, so a finished Job has a page,
 * an output and a profile.
 */
#include "Job.h"

#include <rapidjson/istreamwrapper.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string_view>

#include "Browser.h"

namespace {

namespace fs = std::filesystem;

// Names of files may have any characters, those that mean something in addresses among them.
std::string MakeAddress(const std::string& given) {
  std::error_code error;
  if (!fs::exists(given, error)) return given.find(':') == given.npos ? "http://" + given : given;
  std::string address = "file://";
  for (const char c : fs::absolute(given).string()) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    // Unsigned, since bytes of UTF-8 letters can be negative as char: "é" is C3 A9 and becomes
    // "%C3%A9", a space becomes "%20".
    const auto byte = static_cast<unsigned char>(c);
    if (byte > 32 && byte < 127 && std::string_view("#?%\"<>\\^`{|}").find(c) == std::string_view::npos)
      address += c;
    else
      address += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
  }
  return address;
}

rapidjson::Document ReadPage(const std::string& path) {
  std::ifstream file(path);
  rapidjson::IStreamWrapper stream(file);
  rapidjson::Document page;
  if (page.ParseStream(stream).HasParseError() || !page.IsObject()) throw Failure(kInternal, "The job can't be read");
  return page;
}

}  // namespace

Job::Job(int count, char** arguments) {
  int place = 1;
  for (; place < count && std::string_view(arguments[place]) != "--"; ++place) {
    const std::string_view argument = arguments[place];
    const size_t equals = argument.find('=');
    const std::string_view name = argument.substr(0, equals);
    // Without "=", equals + 1 would wrap to 0 and give the whole switch as its value.
    const std::string value(equals == argument.npos ? "" : argument.substr(equals + 1));
    if (name == "--timeout") timeout = std::atoi(value.c_str());
    if (name == "--virtual-time-budget") script_time = std::atoi(value.c_str());
    if (name == "--allow-file-access-from-files") may_read_files = true;
    if (name == "--no-sandbox") has_sandbox = false;
    if (name == "--single-process") is_careful = true;
    if (name == "--enable-logging") log = value;
    if (name == "--user-data-dir") profile = value;
    if (name == "--print-to-pdf") output = value;
    if (name == "--print-to-pdf-page-config") page = ReadPage(value);
  }
  if (!page.IsObject() || output.empty() || profile.empty()) throw Failure(kInternal, "The job lacks a file");
  // Here place stands on "--", or on count when there is none; the address comes right after.
  if (++place >= count) throw Failure(kInternal, "The job has no page");
  address = MakeAddress(arguments[place]);
  has_scripts = !page.HasMember("disableScriptExecution");
  if (const auto delay = page.FindMember("printDelay"); delay != page.MemberEnd() && delay->value.IsInt())
    print_delay = delay->value.GetInt();
}

std::string Job::GetText(const char* name) const {
  const auto found = page.FindMember(name);
  return found != page.MemberEnd() && found->value.IsString() ? found->value.GetString() : "";
}

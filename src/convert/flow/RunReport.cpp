/*
 * Writes the outcome of a run as JSON: times by section, the error if there is one, warnings, and
 * one entry for each try. Parts that would be empty are left out, so a run with nothing to tell
 * gives an empty dictionary.
 */
#include "convert/flow/RunReport.h"

#include "base/core/StringStream.h"
#include "base/values/JSONValue.h"

namespace qox::PDF {
namespace {

// Callers know all keys and names in this file.
constexpr const char* kSectionNames[] = {"LayoutGeneral", "LayoutTextShaping", "LayoutImage",
                                         "OOXMLParse",    "OOXMLParagraph",    "OOXMLTable"};
// Totals are matched to names by index, so a new section needs its name at the same place.
static_assert(std::size(kSectionNames) == SectionTimer::e_count);

JSONValue MakeMessage(const RunError& error) {
  JSONValue message = JSONValue::NewDict();
  message.Put("msg", StringRef(error.text));
  // Keeps the name after the last slash of either kind: "a/b.cpp" gives "b.cpp". Without a slash,
  // npos + 1 is 0 and the whole text stays.
  message.Put("file", StringRef(error.file.substr(error.file.find_last_of("/\\") + 1)));
  message.Put("line", error.line);
  message.Put("code", error.code);
  return message;
}

void PutTimes(const SectionTimer& timer, JSONValue& run) {
  const auto to_seconds = [](auto time) { return std::chrono::duration<double>(time).count(); };
  double all = 0;
  for (const SectionTimer::Total& total : timer.GetTotals()) all += to_seconds(total.time);
  // Nothing was timed, and the shares below would divide by zero.
  if (all <= 0) return;
  JSONValue sections = JSONValue::NewDict();
  for (size_t i = 0; i < SectionTimer::e_count; ++i) {
    const SectionTimer::Total& total = timer.GetTotals()[i];
    if (!total.count) continue;
    JSONValue section = JSONValue::NewDict();
    // Shares are of the timed sections' sum, not of the whole run: 3 s and 1 s give 75 and 25.
    section.Put("Percentage", to_seconds(total.time) / all * 100);
    section.Put("NumOfRecords", total.count);
    sections.Put(kSectionNames[i], std::move(section));
  }
  run.Put("total_time", all);
  run.Put("time_stats", std::move(sections));
}

}  // namespace

std::string DescribeRun(const RunInfo& info, const RunError* error, uint32_t tries) {
  JSONValue run = JSONValue::NewDict();
  PutTimes(info.timer, run);
  if (error) {
    JSONValue errors = JSONValue::NewArray();
    errors.SetAt(0, MakeMessage(*error));
    run.Put("Errors", std::move(errors));
  }
  JSONValue warnings = JSONValue::NewArray();
  for (uint32_t i = 0; i < info.warnings.size(); ++i) {
    // Both lists run in step: a warning and its source have the same index.
    const std::source_location& source = info.warning_sources[i];
    warnings.SetAt(i, MakeMessage({info.warnings[i], source.file_name(), source.line()}));
  }
  if (warnings.ArraySize()) run.Put("Warnings", std::move(warnings));
  JSONValue calls = JSONValue::NewArray();
  for (uint32_t i = 0; i < tries; ++i) calls.SetAt(i, JSONValue(StringRef("TryConvert")));
  if (tries) run.Put("info", std::move(calls));
  FlexStringStream<0> json;
  return run.ToJSON(json).ToStdString();
}

}  // namespace qox::PDF

/*
 * Has a separate program find the tables of a PDF file and delivers what it wrote. WriteTables
 * turns the options into arguments, points the program at a path from ResultFile, and hands the
 * result over only after an exit code of 0.
 */
#include "addons/extract/TableData.h"

#include <algorithm>
#include <cstdio>

#include "addons/bridges/BridgeOptions.h"
#include "addons/bridges/Modules.h"
#include "addons/run/AddOn.h"
#include "addons/run/ResultFile.h"
#include "base/core/Exception.h"

namespace qox::PDF {

namespace {

// It begins with "TabularData 1.0.3, ..."; the oldest ones say "zovezu 0.9.1".
bool IsOld(const std::string& output) {
  // Versions are compared number by number: 1.0.3 is old, 1.0.4 and 1.1.0 are not. Without three
  // numbers nothing is compared, and the program does not count as old.
  constexpr int kNeeded[] = {1, 0, 4};
  if (!output.starts_with("TabularData ") && !output.starts_with("zovezu ")) return false;
  int version[3];
  const int count = std::sscanf(output.c_str(), "%*s %d.%d.%d", &version[0], &version[1], &version[2]);
  return count == 3 && std::ranges::lexicographical_compare(version, kNeeded);
}

}  // namespace

void WriteTables(const std::string& pdf, const UString& to, TableFormat format, OptionsBase& options) {
  WorkFolder folder;
  ResultFile result(to, folder);
  os::ChildOrder order{.program = RequireModule(Module::tables), .arguments = {pdf, "-o" + result.GetPath()}};
  // An option that is not set adds no argument; "Pages" with "1" becomes "-p1".
  const auto add = [&](const char* word, const char* name) {
    const OptionValue value = options.Get(name);
    if (!value.IsNone()) order.arguments.push_back(word + value.GetString().ToStdString());
  };
  add("-p", "Pages");
  add("-w", "PDFPassword");
  if (const OptionValue value = options.Get("Language"); !value.IsNone())
    order.arguments.push_back("-n" + JoinLanguages(value.GetString().ToStdString()));
  if (format == TableFormat::json) order.arguments.emplace_back("-fjson");
  const AddOnResult run = RunAddOn(std::move(order));
  std::string reason = run.output;
  if (!reason.empty() && reason.back() != '\n') reason += '\n';
  if (IsOld(run.output)) reason += DescribeOld(Module::tables);
  // The output goes through "%s", as it may hold percent signs of its own.
  QOX_REQUIRE_AS("exit_code == 0", run.exit_code == 0, "%s", reason.c_str());
  result.Deliver();
}

}  // namespace qox::PDF

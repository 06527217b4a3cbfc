// Makes a PDF file of a web page with a browser that is installed. The library tells how (addons/html/ChromiumJob.cpp).
// Errors are exit codes, and text in the output.
#include <signal.h>
#include <unistd.h>

#include <cstdio>

#include "Browser.h"
#include "Job.h"
#include "WebPage.h"
#include "addons/html/Browsers.h"

namespace {

std::vector<std::string> ListArguments(const Job& job) {
  const char* const browser = qox::PDF::FindBrowser();
  if (!browser) throw Failure(kOther, "No browser is installed");
  std::vector<std::string> arguments{
      browser, "--headless", "--remote-debugging-pipe", "--user-data-dir=" + job.profile, "--disable-gpu",
      "--hide-scrollbars", "--font-render-hinting=none", "--no-first-run", "--disable-extensions",
      "--disable-background-networking", "--disable-sync", "--disable-breakpad",
      // frames of other servers stay where their requests are seen
      "--disable-site-isolation-trials", "--disable-features=IsolateOrigins,site-per-process"};
  if (!job.has_sandbox) arguments.push_back("--no-sandbox");
  if (job.is_careful) arguments.push_back("--disable-dev-shm-usage");
  if (job.may_read_files) arguments.push_back("--allow-file-access-from-files");
  return arguments;
}

}  // namespace

int main(int count, char** arguments) {
  signal(SIGPIPE, SIG_IGN);
  try {
    const Job job(count, arguments);
    Browser browser(ListArguments(job), job.log);
    WebPage page(browser, job);
    page.Load();
    page.Print();
    return 0;
  } catch (const Failure& failure) {
    std::puts(failure.what());
    return failure.exit_code;
  }
}

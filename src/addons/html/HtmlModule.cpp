/*
 * Finds the program, tells its kind from its path and keeps both for the whole process in one
 * State behind a lock. A success is final, so a path set later has no effect; a failure is not
 * kept, and the next call searches again. The functions that require a program build on
 * FindHtmlModule and turn a missing or wrong kind into an error.
 */
#include "addons/html/HtmlModule.h"

#include <filesystem>
#include <mutex>

#include "addons/html/Browsers.h"
#include "addons/run/AddOn.h"
#include "base/core/Exception.h"

namespace qox::PDF {

namespace {

namespace fs = std::filesystem;

// Neither name is part of the other, and the first one has "chromium" in it: paths tell the kind by that.
constexpr char kChromium[] = "web-chromium", kOld[] = "html2pdf";

// The lock guards all other fields. `path` is settled once `kind` is no longer none.
struct State {
  std::mutex lock;
  std::string wish, path;
  HtmlModule kind = HtmlModule::none;
};

State& GetState() {
  static State state;
  return state;
}

// Our own program is of no use without a browser.
bool IsUsable(const fs::path& path) {
  // With an error code, is_regular_file reports failure as false instead of throwing.
  std::error_code error;
  return fs::is_regular_file(path, error) && (path.filename() != kChromium || FindBrowser());
}

// The wish may be the program or its folder. A folder is no regular file, so it fails the first
// test and the two names are tried inside it. The browser's program wins over the older one in
// either search, and an unusable wish falls back to the usual places.
std::string Find(const fs::path& wish) {
  if (!wish.empty())
    for (const fs::path& path : {wish, wish / kChromium, wish / kOld})
      if (IsUsable(path)) return fs::absolute(path);
  for (const char* name : {kChromium, kOld})
    if (std::string path = FindAddOn(name); !path.empty() && IsUsable(path)) return path;
  return {};
}

}  // namespace

void SetHtmlModulePath(const std::string& path) {
  {
    // The block frees the lock before the search, which takes it again: a std::mutex can't be
    // locked twice by one thread.
    const std::scoped_lock lock(GetState().lock);
    GetState().wish = path;
  }
  FindHtmlModule();
}

HtmlModule FindHtmlModule() noexcept {
  State& state = GetState();
  const std::scoped_lock lock(state.lock);
  if (state.kind != HtmlModule::none) return state.kind;
  try {
    state.path = Find(state.wish);
  } catch (const std::exception&) {  // a path that can't be looked at
    // The kind stays none, so a later call tries again.
    return HtmlModule::none;
  }
  if (!state.path.empty())
    state.kind = state.path.find("chromium") != state.path.npos ? HtmlModule::chromium : HtmlModule::old;
  return state.kind;
}

HtmlModule RequireHtmlModule() {
  const HtmlModule kind = FindHtmlModule();
  QOX_REQUIRE_AS("!module.Empty()", kind != HtmlModule::none, "%s", DescribeMissingHtmlModule().c_str());
  return kind;
}

std::string GetHtmlModulePath() {
  // Comes before the lock for the same reason: it locks the state itself. After it the path is set
  // and no longer changes.
  RequireHtmlModule();
  const std::scoped_lock lock(GetState().lock);
  return GetState().path;
}

std::string DescribeMissingHtmlModule() {
  return std::string(" Failed to find ") + kChromium + " or " + kOld +
         " modules. You can set the module location manually using `HTML2PDF.SetModulePath()`, or place it in the same "
         "folder as the Lumosa library.\n\nIt also needs a browser: the package chromium-headless-shell or chromium.\n";
}

void RequireOldHtmlModule() {
  QOX_REQUIRE_AS("false", RequireHtmlModule() == HtmlModule::old,
                 "ERROR: This option is deprecated in the latest HTML2PDF module (%s)!", kChromium);
}

void RequireChromiumModule() {
  QOX_REQUIRE_AS("false", RequireHtmlModule() == HtmlModule::chromium,
                 "This option is only supported with the latest HTML2PDF module (%s).", kChromium);
}

}  // namespace qox::PDF

#include <locale.h>

#include <cstdlib>
#include <locale>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <utility>

#include "api/frame/Lumosa.h"
#include "base/core/Exception.h"
#include "base/core/StringRef.h"
#include "base/sys/PathOps.h"
#include "base/sys/Settings.h"
#include "base/sys/Task.h"
#include "crypto/LibraryContext.h"
#include "crypto/path/CRLCache.h"
#include "editor/commands/CurrentDocument.h"
#include "graphics/cms/ColorManagement.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "io/streams/TempFile.h"
#include "os/OpenFileLimit.h"
#include "pdf/font/FontFromMemory.h"
#include "pdf/font/FontSubstFiles.h"
#include "pdf/font/LumosaResources.h"
#include "sdf/security/SecurityManager.h"

namespace qox::Lumosa {
namespace {

constexpr char kLocaleHelp[] = "https://wiki.debian.org/Locale";

// Looks up only a small part of each locale that the environment names.
bool HasLocales() {
  for (const char* variable :
       {"LC_ALL", "LANG", "LC_CTYPE", "LC_NUMERIC", "LC_TIME", "LC_COLLATE", "LC_MONETARY", "LC_MESSAGES", "LC_PAPER",
        "LC_NAME", "LC_ADDRESS", "LC_TELEPHONE", "LC_MEASUREMENT", "LC_IDENTIFICATION"}) {
    const char* const name = std::getenv(variable);
    if (!name || !*name) continue;
    const locale_t found = newlocale(LC_MEASUREMENT_MASK, name, nullptr);
    if (!found) return false;
    freelocale(found);
  }
  return true;
}

// A host whose locale settings name a missing locale would fail later, at the first stream that asks for them.
void CheckLocale() {
  if (HasLocales()) return;
  try {
    std::locale("");
  } catch (const std::runtime_error& e) {
    Common::Throw("localesConfiguredCorrectly", 623, "PDF/Lumosa", "qox::Lumosa::Initialize",
                  "An error was detected with your environment's locale configuration. Please refer to %s for more "
                  "information. Received exception: %s",
                  kLocaleHelp, e.what());
  }
}

std::optional<os::OpenFileLimit>& FileLimit() {
  static std::optional<os::OpenFileLimit> limit;
  return limit;
}

constexpr Step kSteps[] = {
    {1, "locale", CheckLocale, nullptr},
    {2, "paths", CreatePaths, ReleasePaths},
    {3, "ciphers", Crypto::CreateLibraryContext, Crypto::FreeLibraryContext},
    {4, "old temporary files", SDF::TempFile::RemoveStaleFiles, nullptr},
    {5, "open files", [] { FileLimit().emplace(8192); }, [] { FileLimit().reset(); }},
    {6, "resources", nullptr, PDF::Resource::ReleaseResourceDocument},
    {7, "security handlers", nullptr, [] { SDF::SecurityManager::Instance().Reset(); }},
    {8, "lists of revoked certificates", nullptr, Crypto::ForgetCRLs},
    {9, "colours", [] { SetColorManagement(CMS::e_lcms); }, ReleaseColorManagement},
    {10, "fonts", UpdateFontDirectories,
     [] {
       PDF::Fnt::ForgetRegisteredSubstFonts();
       PDF::ForgetFontFiles();
       FT::ReleaseFontLibrary();
     }},
    {11, "edited document", nullptr, PDF::Editor::CurrentDocument::Forget},
    // The last one: while a start is undone, no task may be waiting to hear whether the library runs.
    {12, "tasks", SoloTaskRunner::Start, SoloTaskRunner::Stop},
};

struct State {
  std::recursive_mutex lock;    // held while the library starts or stops
  bool is_changing = false;     // it does so now
  std::span<const Step> steps;  // those done: empty when the library does not run
};

State& GetState() {
  static State state;
  return state;
}

void Undo(std::span<const Step> steps) {
  for (size_t i = steps.size(); i-- > 0;)
    if (steps[i].stop) steps[i].stop();
}

void Do(std::span<const Step> steps) {
  size_t done = 0;
  try {
    for (; done < steps.size(); ++done)
      if (steps[done].start) steps[done].start();
  } catch (...) {
    Undo(steps.first(done));
    throw;
  }
}

// Runs `change` alone, unless a step of the running change has called for another one.
template <class Change>
void ChangeState(Change change) {
  State& state = GetState();
  std::lock_guard lock(state.lock);
  if (state.is_changing) return;
  struct Mark {
    bool& flag;
    explicit Mark(bool& f) : flag(f) { flag = true; }
    ~Mark() { flag = false; }
  } mark(state.is_changing);
  change(state);
}

}  // namespace

std::span<const Step> GetSteps() { return kSteps; }

void Initialize(const char* text, std::span<const Step> steps) {
  if (StringRef(text).EndsWith("DisableGDI")) GetSwitches().m_use_gdi = false;
  ChangeState([steps](State& state) {
    if (!state.steps.empty()) return;
    Do(steps);
    state.steps = steps;
  });
}

void Terminate(int mode) {
  if (mode > 0 || !IsInitialized()) return;
  SoloTaskRunner::Stop();  // before the lock is taken: a running task may ask for it
  ChangeState([](State& state) { Undo(std::exchange(state.steps, {})); });
}

bool IsInitialized() {
  State& state = GetState();
  std::lock_guard lock(state.lock);
  return !state.steps.empty() && !state.is_changing;
}

void UpdateFontDirectories() noexcept {
  try {
    FT::GetFontLibrary()->UseLocalWebFontCatalogue(GetResourceSearchPaths());
  } catch (const std::exception&) {  // then there are no such fonts
  }
}

bool SetResourcesPath(const std::string& path) {
  StoreResourcesPath(path);
  return IsInitialized() || PathOps::Exists(path);
}

}  // namespace qox::Lumosa

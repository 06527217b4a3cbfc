// Start and stop of the library.
#pragma once

#include <span>
#include <string>

namespace qox::Lumosa {

// What has to be done once before the library is used, and undone when it is stopped. Either action may be missing.
struct Step {
  int number;  // steps run in this order when the library starts, in the opposite order when it stops
  const char* name;
  void (*start)();
  void (*stop)();
};
std::span<const Step> GetSteps();

// Starts the library; nothing happens when it runs already. A step that fails is reported as an exception, and the
// steps before it are undone. A text that ends in "DisableGDI" switches the system's drawing services off for good.
void Initialize(const char* text, std::span<const Step> steps = GetSteps());

// Stops the library, unless `mode` is positive.
void Terminate(int mode);

// Waits for a start or stop on another thread; false in one on this thread.
bool IsInitialized();

// True when something is at the path, or the library has been started.
bool SetResourcesPath(const std::string& path);

// Takes the catalogue of fonts ("fonts.json") from the resource search paths, if there is one.
void UpdateFontDirectories() noexcept;

}  // namespace qox::Lumosa

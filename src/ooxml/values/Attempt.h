// Damaged content costs itself, not the document.
#pragma once

#include "base/core/Exception.h"
#include "base/sys/RunInfo.h"
#include "layout/model/LayoutElement.h"

namespace qox::OOXML {

// Warns when `build` fails. Failures of the disk or the memory, and the wish to stop, pass through.
template <class Build>
bool Attempt(RunInfo& info, StringRef what, Build build) {
  try {
    build();
    return true;
  } catch (const Common::BadAllocException&) {
    throw;
  } catch (const Common::Exception& error) {
    info.Warn(what.ToStdString() + ": " + error.GetMessage());
  }
  return false;
}

// Takes back what a `build` that failed has added at the end of `into`.
template <class Build>
bool Attempt(RunInfo& info, Layout::ContentNode& into, StringRef what, Build build) {
  const Layout::Element* last = into.Last();
  if (Attempt(info, what, build)) return true;
  while (into.Last() != last) into.Take(*into.Last());
  return false;
}

}  // namespace qox::OOXML

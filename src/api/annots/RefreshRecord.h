// The settings for new appearances of annotations.
#pragma once

#include "api/frame/OptionRecord.h"
#include "base/values/FindOption.h"
#include "pdf/annot/AppearanceStream.h"

namespace qox::api {

// What the record doesn't say stays as given.
inline PDF::RefreshOptions ReadRefreshOptions(const QOX_OptionBase* record, PDF::RefreshOptions read = {}) {
  const auto options = ReadOptions(record);
  // Pairs each option name with the bool field it fills; a new switch needs just another row, as
  // the loop below reaches the field through the member pointer.
  const std::pair<const char*, bool PDF::RefreshOptions::*> kSwitches[] = {
      {"ActiveOnly", &PDF::RefreshOptions::active_only},
      {"BackgroundOnly", &PDF::RefreshOptions::background_only},
      {"RefreshExisting", &PDF::RefreshOptions::refresh_existing},
      {"UseNonStandardRotation", &PDF::RefreshOptions::any_angle},
      {"UseRoundedCorners", &PDF::RefreshOptions::round_corners}};
  for (const auto& [name, member] : kSwitches) ReadOption(*options, name, read.*member);
  // Read apart from the switches, since the table's member pointers take bool fields only.
  ReadOption(*options, "StateToRefresh", read.state);
  return read;
}

}  // namespace qox::api

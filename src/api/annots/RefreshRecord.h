// The settings for new appearances of annotations.
#pragma once

#include "api/frame/OptionRecord.h"
#include "pdf/annot/AppearanceStream.h"

namespace qox::api {

// What the record doesn't say stays as given.
inline PDF::RefreshOptions ReadRefreshOptions(const QOX_OptionBase* record, PDF::RefreshOptions read = {}) {
  const auto options = ReadOptions(record);
  const std::pair<const char*, bool PDF::RefreshOptions::*> kSwitches[] = {
      {"ActiveOnly", &PDF::RefreshOptions::active_only},
      {"BackgroundOnly", &PDF::RefreshOptions::background_only},
      {"RefreshExisting", &PDF::RefreshOptions::refresh_existing},
      {"UseNonStandardRotation", &PDF::RefreshOptions::any_angle},
      {"UseRoundedCorners", &PDF::RefreshOptions::round_corners}};
  for (const auto& [name, member] : kSwitches)
    if (const OptionValue value = options->Get(name); !value.IsNone()) read.*member = value.GetBool();
  if (const OptionValue state = options->Get("StateToRefresh"); !state.IsNone())
    read.state = state.GetString().ToStdString();
  return read;
}

}  // namespace qox::api

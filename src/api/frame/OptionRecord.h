// The settings that a caller gives to one call, as text or as a dictionary.
#pragma once

#include "api/frame/Handles.h"
#include "base/values/JSONOptionsBase.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::api {

// Without a record, or with one of another kind, there are no settings.
inline std::unique_ptr<OptionsBase> ReadOptions(const QOX_OptionBase* record) {
  if (record && record->m_kind == QOX_OptionDict)
    return std::make_unique<SDF::SDFOptionsBase>(static_cast<SDF::Obj*>(const_cast<void*>(record->m_options)));
  const bool is_text = record && record->m_kind == QOX_OptionJSON && record->m_options;
  return std::make_unique<JSONOptionsBase>(StringRef(is_text ? static_cast<const char*>(record->m_options) : ""));
}

// For calls that change texts: without settings that can't be read, they would change more than the caller wants.
inline std::unique_ptr<OptionsBase> RequireOptions(const QOX_OptionBase* record) {
  if (record && record->m_kind == QOX_OptionJSON && record->m_options) {
    const StringRef text(static_cast<const char*>(record->m_options));
    QOX_REQUIRE_AS("options", text.TrimStart(" \t\r\n").empty() || JSONOptionsBase(text).GetRootKind() == kJsonObject,
                   "The options are no JSON object");
  }
  return ReadOptions(record);
}

}  // namespace qox::api

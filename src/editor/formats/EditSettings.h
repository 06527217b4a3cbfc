// The settings of an editing session, by the names that callers and preference files know; those of sections other than
// "Settings" have the section in front: "ZONE CONTROL/Boxes". A new one needs no change here: who reads it gives its
// name.
//
//   settings.Set("Do Tabs", "false");
//   settings.IsOn("Do Tabs")
#pragma once

#include <map>
#include <string>

#include "base/core/StringRef.h"

namespace qox::PDF::Editor {

class Preferences;

class EditSettings {
public:
  EditSettings();                                         // as they are built in
  explicit EditSettings(const Preferences& preferences);  // of a file, which has to state all that is on

  const std::string& Get(StringRef name) const;  // empty when it isn't set
  bool IsOn(StringRef name) const;
  void Set(StringRef name, std::string value);
  void Switch(StringRef name, bool is_on) { Set(name, is_on ? "true" : "false"); }

private:
  std::map<std::string, std::string, std::less<>> m_values;  // by their names in small letters
};

bool IsTrue(StringRef value);  // "true", or a number that isn't 0

}  // namespace qox::PDF::Editor

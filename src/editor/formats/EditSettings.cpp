/*
 * Holds settings as texts, and reads them as switches only when IsOn asks. Set and Get both turn
 * names into small letters, so callers may write them in any case. The two constructors start from
 * different defaults: sessions without a file get the built-in list, those with one a shorter list
 * that the file's values then replace.
 */
#include "editor/formats/EditSettings.h"

#include <utility>

#include "base/core/Ascii.h"
#include "editor/EditError.h"
#include "editor/formats/Preferences.h"

namespace qox::PDF::Editor {
namespace {

// What is neither here nor set is off.
constexpr std::pair<const char*, const char*> kBuiltIn[] = {
    {"Do Underlining", "true"},
    {"Write Per File Results", "true"},
    {"Detect Bold Text", "true"},
    {"Do Tabs", "true"},
    {"Do Runaround", "true"},
    {"Do Columns", "true"},
    {"Do Remove Overprint", "true"},
    {"Single Line Overset", "true"},
    {"Interactive Editing Defaults", "true"},
    {"Include Cropped Text", "true"},
    {"Max Pages Per Block", "200"},
    {"New Document Path", "New Document.pdf"},
    {"Field Config", "fieldXML.cfg"},
    {"ZONE CONTROL/Vertical Lines", "true"},
    {"ZONE CONTROL/Horizontal Lines", "true"},
};

// For files that don't mention these. "Do Tabs" isn't among them: it is on without a file, but off
// with a file that leaves it out.
constexpr std::pair<const char*, const char*> kWhenMissing[] = {
    {"Include Cropped Text", "true"},       {"Max Pages Per Block", "200"},   {"Hyphenation Dict", "ukhyphen.tex"},
    {"Translation Config", "transXML.cfg"}, {"Field Config", "fieldXML.cfg"},
};
constexpr char kOwner[] = "UlvexServer";  // stands in all files with these settings

}  // namespace

EditSettings::EditSettings() {
  for (const auto& [name, value] : kBuiltIn) Set(name, value);
}

EditSettings::EditSettings(const Preferences& preferences) {
  if (preferences.owner != kOwner)
    FailEdit(EditCode::unexpected_format, "Config has wrong owner '%s'- should be '%s'", preferences.owner.c_str(),
             kOwner);
  // Set before the values of the file, since the later Set of a name wins.
  for (const auto& [name, value] : kWhenMissing) Set(name, value);
  for (const auto& [section, values] : preferences.sections)
    for (const auto& [key, value] : values) Set(section == "Settings" ? key : section + '/' + key, value);
}

const std::string& EditSettings::Get(StringRef name) const {
  // Static, because Get returns a reference that has to outlive the call.
  static const std::string kNone;
  const auto found = m_values.find(ToLower(name.ToStdString()));
  return found == m_values.end() ? kNone : found->second;
}

bool EditSettings::IsOn(StringRef name) const { return IsTrue(Get(name)); }

void EditSettings::Set(StringRef name, std::string value) { m_values[ToLower(name.ToStdString())] = std::move(value); }

// Looks at the digits without computing a number, so their count has no limit. "007" is true and
// "00" false; "12 pages" is true by its leading digits. "-1" begins with no digit and isn't
// "true", so it is false.
bool IsTrue(StringRef value) {
  value = value.TrimStart(" \t");
  StringRef rest = value;
  const StringRef digits = rest.TakeWhile(IsDigit);
  return digits.empty() ? value.EqualsIgnoreCase("true") : !digits.TrimStart("0").empty();
}

}  // namespace qox::PDF::Editor

// Translations as plain text, which programs send that don't know XML. Codes stand where a template has its markups:
// what a markup calls "Prefix", a number, and its "Suffix". Behind the text, a table tells the names of the fonts.
//
//   1D00D1 1S5S1 1P300012P1 Read this first.1FONTS2
//   0000Helvetica9F 0001TimesBold9F
#pragma once

#include <string>

#include "editor/formats/Preferences.h"

namespace qox::PDF::Editor {

constexpr char kFontTable[] = "1FONTS2";  // begins it
constexpr char kFontEnd[] = "9F";         // behind the name of each

bool IsPlainTranslation(StringRef file);

// The same with the markups themselves, as ReadTranslation takes it
std::string ReadPlainTranslation(StringRef file, const Preferences& markups);

}  // namespace qox::PDF::Editor

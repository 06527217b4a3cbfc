// Options of conversions that several programs know, as they take them on their command lines.
#pragma once

#include <optional>
#include <string>

#include "sdf/objects/Obj.h"

namespace qox::PDF {

std::string GetWord(const SDF::Obj* options, SDF::Key key);  // a name or a text; empty for anything else

// These are nothing without an entry, and raise an error for one of another kind.
std::optional<bool> FindSwitch(const SDF::Obj* options, SDF::Key key);
std::optional<int> FindInteger(const SDF::Obj* options, SDF::Key key);
std::optional<std::string> FindPhrase(const SDF::Obj* options, SDF::Key key);
std::optional<std::string> FindPages(const SDF::Obj* options);  // "2-5", or "2-" to the end

std::string JoinLanguages(std::string codes);  // "eng,deu" becomes "eng+deu"

}  // namespace qox::PDF

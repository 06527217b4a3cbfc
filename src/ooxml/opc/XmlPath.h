// One text out of an XML part that no schema describes: "/order[1]/items/item[2]" or
// "/Properties/property[@name='Client']". The part stays parsed, as documents may ask for thousands of texts.
#pragma once

#include <optional>
#include <string>

#include "base/core/StringRef.h"

namespace qox::opc {

class Part;

// Each step names an element, whatever its namespace, and may choose one of several by its number or by an attribute,
// whose letters may be large or small. Prefixes don't count. None when there is no such element, or no readable part.
std::optional<std::string> FindXmlText(Part& part, StringRef path);

// How many elements the last step finds: all of its name, unless it chooses one.
uint32_t CountXmlElements(Part& part, StringRef path);

}  // namespace qox::opc

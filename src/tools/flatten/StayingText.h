// Which texts of a page look the same when they are drawn above all else.
#pragma once

#include <set>
#include <string>

#include "tools/flatten/PageFlattener.h"

namespace qox::PDF {

// By their keys, see TextKey.h
std::set<std::string> FindStayingText(const Page& page, const FlattenSettings& settings, OCG::Context* layers,
                                      RenderPage& renderer);

}  // namespace qox::PDF

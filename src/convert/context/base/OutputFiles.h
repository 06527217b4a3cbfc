// The files that operations make. What is there is never made again: the folder is the server's cache. So each file is
// whole, or isn't there.
#pragma once

#include <functional>
#include <string>

#include "io/streams/Filter.h"

namespace qox::PDF {

bool MakeFileOnce(const std::string& path,
                  const std::function<void(Filters::Filter& to)>& write);  // false: it was there
bool MakeTextOnce(const std::string& path, const std::function<std::string()>& make);

// What clients call a file: "data/" and its path without that of the root. An error for one that lies elsewhere, also
// when only a link leads there.
std::string GetClientPath(const std::string& path, const std::string& root);

}  // namespace qox::PDF

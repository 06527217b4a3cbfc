// The names in content, which tell what it uses of its resources: whatever follows a slash, also in texts and in the
// samples of images. A name too many does no harm.
#pragma once

#include <set>
#include <string>
#include <string_view>

namespace qox::SDF {
class Obj;
}

namespace qox::PDF {

using ContentNames = std::set<std::string, std::less<>>;

void AddNames(std::string_view content, ContentNames& names);

// Of the data up to the place where they are damaged, as viewers read them. They may be far longer than memory.
ContentNames ReadNames(const SDF::Obj& stream);

}  // namespace qox::PDF

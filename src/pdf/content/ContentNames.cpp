/*
 * Collects the names in content by looking for slashes instead of parsing. ReadNames decodes the
 * stream piece by piece and hands AddNames the part whose names are complete, keeping the rest for
 * the next piece.
 */
#include "pdf/content/ContentNames.h"

#include <algorithm>
#include <memory>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "io/streams/Filter.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

void AddNames(std::string_view content, ContentNames& names) {
  constexpr std::string_view kEnds("()<>[]{}/% \t\r\n\f\0", 16);
  for (size_t at = content.find('/'); at != content.npos; at = content.find('/', at)) {
    // The step past the slash comes first, or the search would stop at that slash.
    const size_t end = std::min(content.find_first_of(kEnds, ++at), content.size());
    std::string name;
    for (; at < end; ++at) {
      // Both digits must lie within the name: A#42 gives AB, while A#4 stays as written.
      const int high = content[at] == '#' && at + 2 < end ? HexDigit(content[at + 1]) : -1;
      const int low = high >= 0 ? HexDigit(content[at + 2]) : -1;
      name += low >= 0 ? static_cast<char>(high << 4 | low) : content[at];
      if (low >= 0) at += 2;
    }
    names.insert(std::move(name));
  }
}

ContentNames ReadNames(const SDF::Obj& stream) {
  constexpr size_t kMostOfName = 1 << 16;
  ContentNames names;
  std::string part;
  try {
    const std::unique_ptr<Filters::Filter> data = stream.GetDecodedStream();
    for (size_t count; (count = data->Size()); data->Consume(count)) {
      part.append(reinterpret_cast<const char*>(data->Begin()), count);
      const size_t last = std::min(part.rfind('/'), part.size());  // its name may go on
      // The bytes from the last slash on wait for more, and without a slash all are done. A tail
      // of more than 65536 bytes is taken as it is, so that data without slashes cannot pile up.
      const size_t done = part.size() - last > kMostOfName ? part.size() : last;
      AddNames(std::string_view(part).substr(0, done), names);
      part.erase(0, done);
    }
  } catch (const Common::Exception&) {
  }
  // What was read before the end or an error may still hold a last name.
  AddNames(part, names);
  return names;
}

}  // namespace qox::PDF

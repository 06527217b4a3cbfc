/*
 * Reads a page's content as one string, and blanks the "Q"s in it that close nothing.
 * PrepareToEnclose first has an element reader match the groups, and reads the text only when some
 * of them need blanking. The places that the reader found then serve as indexes into that text.
 */
#include "pdf/content/EnclosedContent.h"

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"

namespace qox::PDF {
namespace {

ElementReaderImpl::Groups MatchGroups(const Page& page) {
  try {
    ElementReaderImpl reader;
    const auto scope = reader.ScopedBegin(page);
    return reader.MatchGroups();
  } catch (const Common::Exception&) {  // nothing can be read, so that nothing is open
    return {};
  }
}

}  // namespace

EnclosedContent PrepareToEnclose(const Page& page) {
  const ElementReaderImpl::Groups groups = MatchGroups(page);
  EnclosedContent content{groups.open, groups.open_marks, {}};
  if (groups.closed.empty()) return content;
  content.balanced = ReadContent(page);
  // Overwriting keeps the length, so that the places still to come stay right.
  for (const size_t place : groups.closed) (*content.balanced)[place] = ' ';
  return content;
}

std::string ReadContent(const Page& page) {
  const SDF::Obj* contents = page.GetContents();
  if (!contents) return {};
  QOX_REQUIRE(contents->IsStream() || contents->IsArray(), "Corrupt page");
  ContentInput input(ContentInput::Parts{*contents});
  std::string text;
  std::exception_ptr error;
  // When Size() throws, size keeps its last value, which isn't zero, and the loop goes on.
  for (size_t size = 1; size;) {
    try {
      size = input.Size();
      if (size) text.append(reinterpret_cast<const char*>(input.Begin()), size);
      input.Consume(size);
    } catch (const Common::Exception&) {
      error = std::current_exception();
    }
  }
  // Line feeds alone count as nothing read. With any other text, the error is dropped.
  const bool is_empty = text.find_first_not_of('\n') == text.npos;
  if (is_empty && error) std::rethrow_exception(error);
  return text;
}

}  // namespace qox::PDF

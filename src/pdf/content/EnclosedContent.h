// Content of a page that shall stand between "q" and "Q", so that it can't disturb what comes behind it.
#pragma once

#include <optional>
#include <string>

#include "pdf/doc/Page.h"

namespace qox::PDF {

struct EnclosedContent {
  // What the content leaves open, and must be closed behind it: open marks may hide what follows, or make it a part of
  // the document's structure.
  int open_groups = 0, open_marks = 0;
  // The content without its surplus "Q"s, if it has any. Viewers pass over a "Q" that has no "q", but between "q" and
  // "Q" it would find one.
  std::optional<std::string> balanced;
};
EnclosedContent PrepareToEnclose(const Page& page);

// All streams that can be read; an error when none can.
std::string ReadContent(const Page& page);

}  // namespace qox::PDF

// A Markdown text as a tree of nodes.
#pragma once

#include <cmark-gfm.h>

#include <memory>

#include "base/core/StringRef.h"

namespace qox::Layout {

using MarkdownTree = std::unique_ptr<cmark_node, void (*)(cmark_node*)>;

// With tables and struck text. Raises an error for a text that would need far more memory than its size: a few hundred
// bytes can ask for millions of table cells. The tree must be freed by the thread that made it.
MarkdownTree ParseMarkdown(StringRef text);

}  // namespace qox::Layout

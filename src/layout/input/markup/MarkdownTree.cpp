/*
 * Parses Markdown with cmark-gfm under a limit on memory. The parser gets an allocator that counts
 * the bytes in use on the current thread; ParseMarkdown feeds it line by line and compares the
 * count with the limit between the calls, where an exception may be raised. Before that, the text
 * is scanned for lines with so many bars that tables would take too long.
 */
#include "layout/input/markup/MarkdownTree.h"

#include <cmark-gfm-core-extensions.h>
#include <cmark-gfm-extension_api.h>
#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <mutex>
#include <new>

#include "base/core/Exception.h"

namespace qox::Layout {
namespace {

constexpr size_t kFreeMemory = 64 << 20, kMemoryPerByte = 100;

// The parser's allocator has no place for a context.
thread_local size_t memory_in_use = 0;

// No exception may pass through the parser, and it can't go on without memory.
void* Count(void* block) {
  if (!block) std::abort();
  memory_in_use += malloc_usable_size(block);
  return block;
}
void Forget(void* block) { memory_in_use -= block ? malloc_usable_size(block) : 0; }

// Has to outlive the trees, whose nodes are freed through it.
cmark_mem counting_memory = {[](size_t count, size_t size) { return Count(std::calloc(count, size)); },
                             [](void* block, size_t size) {
                               // Comes before realloc, after which the size of the old block can't
                               // be asked for any more.
                               Forget(block);
                               return Count(std::realloc(block, size));
                             },
                             [](void* block) {
                               Forget(block);
                               std::free(block);
                             }};

void RegisterExtensions() {
  static std::once_flag once;
  std::call_once(once, cmark_gfm_core_extensions_ensure_registered);
}

// The parser of tables takes the square of their columns for each row.
bool MayHaveTables(StringRef text) {
  constexpr ptrdiff_t kMostColumns = 10'000;
  while (!text.empty()) {
    // Without a line end this is npos. The smaller of it and size - 1, plus 1, is then the whole
    // rest of the text.
    const size_t end = text.View().find('\n');
    const std::string_view line = text.TakeFront(std::min<size_t>(end, text.size() - 1) + 1).View();
    if (std::ranges::count(line, '|') > kMostColumns) return false;
  }
  return true;
}

}  // namespace

MarkdownTree ParseMarkdown(StringRef text) {
  RegisterExtensions();
  // A text of 1 MiB may take 64 + 100 = 164 MiB on top of what the thread holds already, such as
  // earlier trees.
  const size_t most = memory_in_use + kFreeMemory + kMemoryPerByte * text.size();
  const auto check = [&] { QOX_REQUIRE(memory_in_use <= most, "The Markdown text is too complex"); };
  const std::unique_ptr<cmark_parser, void (*)(cmark_parser*)> parser(
      cmark_parser_new_with_mem(CMARK_OPT_SMART | CMARK_OPT_VALIDATE_UTF8, &counting_memory), cmark_parser_free);
  const auto extend = [&](const char* name) {
    cmark_parser_attach_syntax_extension(parser.get(), cmark_find_syntax_extension(name));
  };
  if (MayHaveTables(text)) extend("table");
  extend("strikethrough");
  text.ConsumePrefix("\xEF\xBB\xBF");
  while (!text.empty()) {
    const size_t end = text.View().find('\n');
    const StringRef line = text.TakeFront(end == std::string_view::npos ? text.size() : static_cast<uint32_t>(end) + 1);
    cmark_parser_feed(parser.get(), line.data(), line.size());
    check();
  }
  // The tree has an owner before the last check, so it is freed if that one throws.
  MarkdownTree tree(cmark_parser_finish(parser.get()), cmark_node_free);
  check();
  return tree;
}

}  // namespace qox::Layout

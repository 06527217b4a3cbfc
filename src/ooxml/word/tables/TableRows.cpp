/*
 * Lists the rows that a table is shown with and repeats those in a bound section for each further
 * element of its data. ListRows gathers them in document order; AddRows splits them into runs by
 * their outermost section and calls itself on each run with that section as the new bound. So
 * sections in each other unfold from the outside in.
 */
#include "ooxml/word/tables/TableRows.h"

#include <span>

#include "io/schema/office/w15.h"
#include "ooxml/word/controls/BoundControls.h"
#include "ooxml/word/format/TrackedChanges.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using XML::Node;

constexpr size_t kMostRows = 100000;  // where sections in each other multiply

bool Is(const Node& control, XML::Name kind) {
  if (control.GetName() != w::el::sdt) return false;
  for (const Node* child = control.First(); child; child = child->Next())
    if (child->GetName() == w::el::sdtPr) return child->Child(kind) != nullptr;
  return false;
}

// The outermost one around the row that lies in `outer`
const Node* FindSection(const Node& row, const Node& outer) {
  const Node* found = nullptr;
  // `outer` itself doesn't count: AddRows passes the section it has just entered, and finding that
  // one again would never end.
  for (const Node* node = row.Parent(); node && node != &outer; node = node->Parent())
    if (Is(*node, XML::w15::el::repeatingSection)) found = node;
  return found;
}

// The item of the section that the row stands in. A section with several items has one for each element of the data
// already.
const Node* FindItem(const Node& row, const Node& section) {
  const Node* found = nullptr;
  for (const Node* node = row.Parent(); node && node != &section; node = node->Parent())
    if (Is(*node, XML::w15::el::repeatingSectionItem)) found = node;
  return found;
}

void AddRows(WordBuild& build, std::span<const Node* const> rows, const Node& outer, const std::vector<DataItem>& items,
             std::vector<TableRowRef>& into) {
  for (size_t begin = 0, end; begin < rows.size(); begin = end) {
    end = begin + 1;
    const Node* section = FindSection(*rows[begin], outer);
    if (!section) {
      // The limit holds back only rows with items; plain ones get in even beyond it.
      if (into.size() < kMostRows || items.empty()) into.push_back({rows[begin], items});
      continue;
    }
    while (end < rows.size() && FindSection(*rows[end], outer) == section) ++end;
    const std::span own = rows.subspan(begin, end - begin);
    AddRows(build, own, *section, items, into);
    // The rows are in order, so if the first and the last share an item, those between do too.
    // Without items both are null, which counts as the same.
    if (FindItem(*own.front(), *section) != FindItem(*own.back(), *section)) continue;
    const std::optional<BoundItems> bound = CountBoundItems(build, *section, items);
    // The rows as they stand are number 1. Two rows with a count of 3 become six: both, then both
    // again for 2 and for 3.
    for (uint32_t number = 2; bound && number <= bound->count && into.size() < kMostRows; ++number) {
      std::vector<DataItem> deeper = items;
      deeper.push_back({bound->path, number});
      AddRows(build, own, *section, deeper, into);
    }
  }
}

}  // namespace

std::vector<TableRowRef> ListRows(WordBuild& build, const Node& table) {
  std::vector<const Node*> rows;
  const bool shows_changes = build.document.options.shows_changes;
  for (XML::Walk walk(table); const Node* row = walk.Next();)
    if (row->GetName() == w::el::tr && (shows_changes || !IsRemoved(row->Child(w::el::trPr)))) rows.push_back(row);
  std::vector<TableRowRef> found;
  // A table in a repeated row starts with the items of that row, which its own sections then
  // extend.
  AddRows(build, rows, table, GetDataItems(build), found);
  if (found.size() == kMostRows && !found.back().items.empty())
    build.info.Warn("Further rows of a table with very many are left out");
  return found;
}

}  // namespace qox::OOXML

/*
 * Compares the marks of a source with those of its copy and removes what the copy has lost or
 * doubled. Ranges and comments are matched by their ids, while fields have none and are matched by
 * their nesting. Each mark in `made` needs a counterpart with the same id in `source`, or the
 * lookups with at() throw.
 */
#include "ooxml/word/write/MarkPairs.h"

#include <algorithm>
#include <map>
#include <vector>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/w.h"
#include "ooxml/word/write/TreeWalk.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using XML::Node;

constexpr std::pair<XML::Name, XML::Name> kPairs[] = {
    {w::el::bookmarkStart, w::el::bookmarkEnd},
    {w::el::commentRangeStart, w::el::commentRangeEnd},
    {w::el::moveFromRangeStart, w::el::moveFromRangeEnd},
    {w::el::moveToRangeStart, w::el::moveToRangeEnd},
    {w::el::permStart, w::el::permEnd},
    {w::el::customXmlInsRangeStart, w::el::customXmlInsRangeEnd},
    {w::el::customXmlDelRangeStart, w::el::customXmlDelRangeEnd},
    {w::el::customXmlMoveFromRangeStart, w::el::customXmlMoveFromRangeEnd},
    {w::el::customXmlMoveToRangeStart, w::el::customXmlMoveToRangeEnd},
};

struct Ends {
  std::vector<const Node*> starts, ends;
};
struct Marks {
  std::map<std::pair<XML::Name, std::string>, Ends> ranges;  // by the names of their starts, and their ids
  std::map<std::string, std::vector<const Node*>> comments;  // references, by the ids of the comments
  std::vector<const Node*> fields;                           // their marks and instructions
};

Marks FindMarks(const Node& top) {
  Marks marks;
  // An end is filed under the name of its start, so that both share one entry. Marks without an id
  // share the empty one. Fields need the order of the text, as FindLooseFields pairs them by it.
  VisitNodes(top, [&](const Node& node) {
    const XML::Name name = node.GetName();
    if (name == w::el::fldChar || name == w::el::instrText) marks.fields.push_back(&node);
    const auto id = [&node] { return node.Find(w::Markup::id.name).value_or(StringRef()).ToStdString(); };
    if (name == w::el::commentReference) marks.comments[id()].push_back(&node);
    for (const auto& [start, end] : kPairs) {
      if (name == start) marks.ranges[{start, id()}].starts.push_back(&node);
      if (name == end) marks.ranges[{start, id()}].ends.push_back(&node);
    }
  });
  return marks;
}

// Marks of fields without the other end, and the instructions behind such a start
std::vector<const Node*> FindLooseFields(const std::vector<const Node*>& marks) {
  struct Field {
    bool has_result = false;
    std::vector<const Node*> parts;
  };
  // A stack of open fields: instructions and separators join the innermost one, and an end drops
  // it as complete. Of begin, instruction, begin, end, the first two are left over.
  std::vector<Field> open;
  std::vector<const Node*> loose;
  for (const Node* mark : marks) {
    const auto type = mark->Get(w::FldChar::fldCharType);
    if (mark->GetName() == w::el::fldChar && type == tok::begin) {
      open.push_back({false, {mark}});
    } else if (open.empty()) {
      // Nothing is open, so the mark has lost its begin.
      loose.push_back(mark);
    } else if (mark->GetName() == w::el::fldChar && type == tok::end) {
      open.pop_back();
    } else {
      open.back().parts.push_back(mark);
    }
  }
  for (const Field& field : open) loose.insert(loose.end(), field.parts.begin(), field.parts.end());
  return loose;
}

}  // namespace

void CleanMarks(XML::Tree& tree, const Node& source, const Node& made) {
  // Both are gathered before the first removal, so no walk goes over a tree that is changing.
  const Marks before = FindMarks(source), after = FindMarks(made);
  const auto remove = [&](const std::vector<const Node*>& marks, size_t first = 0) {
    for (; first < marks.size(); ++first) tree.Remove(*marks[first]);
  };
  for (const auto& [key, marks] : after.ranges) {
    const Ends& old = before.ranges.at(key);
    // Equal counts stay, even if the source has only one end. If a loop turns one pair into two
    // starts and two ends, the first of each stays. If a condition leaves one start and no end,
    // the start goes, too.
    if (marks.starts.size() == old.starts.size() && marks.ends.size() == old.ends.size()) continue;
    const bool is_whole = !marks.starts.empty() && !marks.ends.empty();
    remove(marks.starts, is_whole ? 1 : 0);
    remove(marks.ends, is_whole ? 1 : 0);
  }
  for (const auto& [id, references] : after.comments)
    if (references.size() > before.comments.at(id).size()) remove(references, 1);
  // If the source has loose marks itself, those can't be told from new ones, and all stay.
  if (FindLooseFields(before.fields).empty()) remove(FindLooseFields(after.fields));
}

}  // namespace qox::OOXML

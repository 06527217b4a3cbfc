/*
 * Tells whether the field that a w:fldChar begins also ends. The first question about a tree walks
 * all of it and keeps the begins left open in the build, and later ones for the same tree just
 * look there.
 */
#include "ooxml/word/text/FieldEnds.h"

#include <set>

#include "io/schema/office/Tokens.h"
#include "ooxml/word/format/TrackedChanges.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using XML::Node;

struct EndlessFields {
  std::set<const Node*> searched;  // documents, headers and the like
  std::set<const Node*> marks;
};

// Leaves out all that is below the node. Null means that the tree is at its end.
const Node* GetNextBehind(const Node* node) {
  while (node && !node->Next()) node = node->Parent();
  return node ? node->Next() : nullptr;
}

// Fields end in the text that they began in: a text box, a note, or all the rest.
const Node* FindText(const Node* mark) {
  const auto is_text = [](XML::Name name) {
    return name == w::el::txbxContent || name == w::el::footnote || name == w::el::endnote || name == w::el::comment;
  };
  while (mark->Parent() && !is_text(mark->GetName())) mark = mark->Parent();
  return mark;
}

}  // namespace

bool HasEnd(WordBuild& build, const Node& begin) {
  EndlessFields& endless = build.Part<EndlessFields>();
  const Node* root = &begin;
  while (root->Parent()) root = root->Parent();
  if (endless.searched.insert(root).second) {
    std::map<const Node*, std::vector<const Node*>> open;  // by their texts
    const auto skips = [&](const Node& node) {
      return !node.First() || (IsRemoval(node.GetName()) && !build.document.options.shows_changes);
    };
    for (const Node* node = root; node; node = skips(*node) ? GetNextBehind(node) : node->First()) {
      const auto kind = node->GetName() == w::el::fldChar ? node->Get(w::FldChar::fldCharType) : std::nullopt;
      if (!kind) continue;
      std::vector<const Node*>& own = open[FindText(node)];
      // Each text has its own stack, so an end in a note can't close a field outside it. With
      // begin, begin, end, the second begin is closed and the first stays open. An end with
      // nothing open is ignored.
      if (kind == tok::begin) own.push_back(node);
      if (kind == tok::end && !own.empty()) own.pop_back();
    }
    for (const auto& [text, marks] : open) endless.marks.insert(marks.begin(), marks.end());
  }
  return !endless.marks.contains(&begin);
}

}  // namespace qox::OOXML

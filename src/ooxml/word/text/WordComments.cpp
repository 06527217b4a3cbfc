/*
 * Reads a document's comments with their threads and reactions, and tracks which of them are about
 * the text being built. ReadComments fills the flow document once, before the text. After that the
 * marks must be passed in their order: PassCommentMark opens and closes comments in the
 * CommentMarks that the build keeps, and PlaceComments hands the open ones to whoever writes text.
 * At an end mark LacksPlace has to be asked before PassCommentMark, which would close the comment.
 */
#include "ooxml/word/text/WordComments.h"

#include <algorithm>
#include <set>
#include <unordered_map>

#include "io/schema/office/cr.h"
#include "io/schema/office/w15.h"
#include "io/schema/office/w16.h"
#include "io/schema/office/w16cex.h"
#include "io/schema/office/w16cid.h"
#include "io/streams/MemoryFilter.h"
#include "layout/elements/LayoutGroup.h"
#include "layout/input/rich/RichContent.h"

namespace qox::OOXML {

namespace {

namespace cr = XML::cr;
namespace w = XML::w;
namespace w15 = XML::w15;
namespace w16cex = XML::w16cex;
namespace w16cid = XML::w16cid;
using Layout::Comment;
using XML::Node;

void AddText(const Node& node, std::string& into) {
  for (XML::Walk walk(node); const Node* child = walk.Next();) {
    const XML::Name name = child->GetName();
    // Properties are passed over because a paragraph's tab stops are w:tab elements, too, and
    // would turn into tab characters. Other elements are searched for text at any depth.
    if (name == w::el::t)
      into += child->Text().View();
    else if (name == w::el::tab)
      into += '\t';
    else if (name == w::el::br || name == w::el::cr)
      into += '\n';
    else if (name != w::el::pPr && name != w::el::rPr)
      AddText(*child, into);
  }
}

// What stands in a list, by an attribute. The first one with a number counts.
class NodeIndex {
public:
  template <class Attribute>
  NodeIndex(const Node* list, Attribute number) {
    // A null list gives an empty index. The index points into the tree, which must outlive it.
    for (const Node* child = list ? list->First() : nullptr; child; child = child->Next())
      if (const auto own = child->Get(number)) m_nodes.try_emplace(*own, child);
  }
  const Node* Find(uint32_t number) const {
    const auto found = m_nodes.find(number);
    return found == m_nodes.end() ? nullptr : found->second;
  }

private:
  std::unordered_map<uint32_t, const Node*> m_nodes;
};

std::string WriteRichText(const Layout::Group& content) {
  Filters::MemoryFilter file(0, false);
  Filters::FilterWriter writer(file);
  WriteRichContent(content, writer);
  writer.Flush();
  return {reinterpret_cast<const char*>(file.GetBuffer()), file.GetTotalSize()};
}

// Other parts say more of a comment, which they know by the ids of its paragraphs.
class CommentReader {
public:
  explicit CommentReader(const WordBuild& build)
      : m_build(build),
        m_part(build.document.file.main->Related("/comments")),
        m_threads(FindList("/commentsExtended", w15::el::commentsEx), w15::CommentEx::paraId),
        m_ids(FindList("/commentsIds", w16cid::el::commentsIds), w16cid::CommentId::paraId),
        m_more(FindList("/commentsExtensible", w16cex::el::commentsExtensible), w16cex::CommentExtensible::durableId) {
    const Node* comments = FindList("/comments", w::el::comments);
    for (const Node* comment = comments ? comments->First() : nullptr; comment; comment = comment->Next())
      if (comment->GetName() == w::el::comment) Read(*comment);
  }

private:
  const Node* FindList(StringRef relationship, XML::Name root) const {
    return Descend(m_build.document.FindRoot(relationship, m_build.info), root);
  }

  void Read(const Node& node) {
    const auto id = node.Get(w::Comment::id);
    if (!id) return;
    const auto [place, is_new] = m_build.flow.comments.try_emplace(*id);
    // Of two comments with the same id the first stays as it is.
    if (!is_new) return;
    Comment& comment = place->second;
    comment.author = node.Get(w::Comment::author).value_or(StringRef()).ToStdString();
    comment.date = node.Get(w::Comment::date).value_or(StringRef()).ToStdString();
    std::vector<uint32_t> paragraphs;
    for (XML::Walk walk(node); const Node* paragraph = walk.Next();) {
      // Empty paragraphs at the start leave no line breaks: "", "A", "", "B" give "A", two breaks
      // and "B".
      if (!comment.text.empty()) comment.text += '\n';
      AddText(*paragraph, comment.text);
      if (const auto name = paragraph->Get(w::P::w14_paraId)) paragraphs.push_back(*name);
    }
    Layout::Group content;
    std::vector<OpenField> fields;
    BuildBlocks(m_build, {.into = &content, .part = m_part, .fields = &fields}, node);
    // The next comment goes into a group of its own and must not go on from what this one has left
    // here.
    m_build.last = {};
    if (!comment.text.empty()) comment.rich_text = WriteRichText(content);
    for (const uint32_t paragraph : paragraphs) {
      ReadThread(paragraph, comment);
      ReadReactions(paragraph, comment);
    }
    // Comes after the loop above, which sets `answers`. An answer's paragraphs are put down to the
    // first comment of the thread: if 2 answers 1, and 3 answers a paragraph of 2, then 3 answers
    // 1 as well. A parent counts only if it was read earlier.
    for (const uint32_t paragraph : paragraphs) m_owners.try_emplace(paragraph, comment.answers.value_or(*id));
  }

  void ReadThread(uint32_t paragraph, Comment& comment) const {
    const Node* thread = m_threads.Find(paragraph);
    if (!thread) return;
    comment.is_resolved = thread->Get(w15::CommentEx::done).value_or(false);
    const auto outer = m_owners.find(thread->Get(w15::CommentEx::paraIdParent).value_or(0));
    if (outer != m_owners.end()) comment.answers = outer->second;
  }

  void ReadReactions(uint32_t paragraph, Comment& comment) const {
    // The way leads from the paragraph's id over the durable id to the reactions. Where a step is
    // missing, `node` is null and the comment keeps what it has.
    const Node* id = m_ids.Find(paragraph);
    const auto durable = id ? id->Get(w16cid::CommentId::durableId) : std::nullopt;
    const Node* node =
        Descend(durable ? m_more.Find(*durable) : nullptr, w16cex::el::extLst, XML::w16::el::ext, cr::el::reactions);
    for (const Node* kind = node ? node->First() : nullptr; kind; kind = kind->Next()) {
      if (kind->Get(cr::CommentReaction::reactionType) != StringRef("1")) continue;
      comment.reactions.clear();  // the last one of this kind counts
      for (const Node* one = kind->First(); one; one = one->Next())
        if (const Node* user = one->Child(cr::el::user))
          comment.reactions.push_back({user->Get(cr::User::userName).value_or(StringRef()).ToStdString(),
                                       one->Get(cr::CommentReactionInfo::dateUtc).value_or(StringRef()).ToStdString()});
    }
  }

  // The indexes are initialized through FindList, which uses this member, so it must stay declared
  // ahead of them.
  WordBuild m_build;  // of their own, so that their lists and changes leave those of the text alone
  const opc::Part* m_part;
  const NodeIndex m_threads, m_ids, m_more;
  std::unordered_map<uint32_t, int32_t> m_owners;  // the first comment of the thread that a paragraph belongs to
};

// At the same text. Each marks all of it, so that a small file could ask for millions of marks; further ones mark only
// the place where they end.
constexpr size_t kMostOpen = 100;

// `begun` and `placed` only grow, while `open` holds the comments that text written now belongs
// to, in the order in which they were opened.
struct CommentMarks {
  std::vector<int32_t> open;
  std::set<int32_t> begun;   // these, and those that have ended
  std::set<int32_t> placed;  // those of some text
};

// Answers stand where the first comment of their thread does.
std::optional<int32_t> GetComment(const WordBuild& build, const Node& mark) {
  const auto comment = build.flow.comments.find(mark.Get(w::Markup::id).value_or(-1));
  if (comment == build.flow.comments.end() || comment->second.answers) return {};
  return comment->first;
}

}  // namespace

void ReadComments(const WordBuild& build) { CommentReader reader(build); }

const std::vector<int32_t>& PlaceComments(WordBuild& build) {
  CommentMarks& marks = build.Part<CommentMarks>();
  // From here on all open comments count as placed. The returned reference is to the live list,
  // which the next mark changes.
  marks.placed.insert(marks.open.begin(), marks.open.end());
  return marks.open;
}

void PassCommentMark(WordBuild& build, const Node& mark) {
  const std::optional<int32_t> id = GetComment(build, mark);
  if (!id) return;
  CommentMarks& marks = build.Part<CommentMarks>();
  // Each mark that is no start closes its comment. `begun` keeps a repeated start from opening an
  // ended comment again; with 100 open the test stops before it, so the id is not entered.
  if (mark.GetName() != w::el::commentRangeStart)
    std::erase(marks.open, *id);
  else if (marks.open.size() < kMostOpen && marks.begun.insert(*id).second)
    marks.open.push_back(*id);
}

bool LacksPlace(WordBuild& build, const Node& mark) {
  const std::optional<int32_t> id = GetComment(build, mark);
  CommentMarks& marks = build.Part<CommentMarks>();
  if (!id || mark.GetName() == w::el::commentRangeStart || marks.placed.contains(*id)) return false;
  // A range that holds only a picture is still open here, a comment without a start mark is not.
  // Either is open on return, so that text written next takes it along.
  if (std::ranges::find(marks.open, *id) == marks.open.end()) marks.open.push_back(*id);
  marks.begun.insert(*id);
  return true;
}

}  // namespace qox::OOXML

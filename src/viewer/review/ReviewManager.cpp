/*
 * Merges XFDF from others into the shown document and hands out own changes as XFDF, in step with
 * the undo history. In authored mode a text is split: own commands go into m_doc, those of others
 * into m_others, a blank copy shown beside it. The other modes merge all into m_doc; a teacher
 * gets a step for each merge, while for a student m_merged keeps the texts and m_marks their
 * number at each step, so that Undo and Redo can merge them again. Attach must have set up the
 * recorder before changes are merged, taken or undone.
 */
#include "viewer/review/ReviewManager.h"

#include <algorithm>
#include <shared_mutex>

#include "base/core/Exception.h"
#include "forms/fdf/merge/XFDFMerge.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "sdf/doc/Document.h"

namespace qox::View {

using FDF::XMLNode;

namespace {

constexpr char kAuthorId[] = "__qoxAuthorID";

// The first attribute that is present counts, even if its value is empty. Without one the result
// is empty.
std::string ValueOf(const XMLNode& element, std::initializer_list<const char*> attributes) {
  for (const char* const name : attributes)
    if (const std::string* const value = element.FindAttribute(name)) return *value;
  return {};
}

// {'xfdf':'...'}: programs look for this text. The XFDF stands in it as it is.
UString Wrapped(const std::string& xfdf) {
  const std::string text = "{'xfdf':'" + xfdf + "'}";
  return UString(StringRef(text));
}

// The label as an object with one more member. One that is no object stays as it is.
UString WithMember(const UString& label, const std::string& xfdf) {
  const std::string text = label.ConvertToUtf8();
  // With the XFDF X, {"a":1} becomes {"a":1,'xfdf':'X'}. An empty label, as when nothing was
  // undone, has no brace and is returned unchanged.
  const size_t end = text.rfind('}');
  if (end == text.npos) return label;
  const std::string result = text.substr(0, end) + ",'xfdf':'" + xfdf + "'}";
  return UString(StringRef(result));
}

std::set<std::string> NamesIn(const XMLNode& xfdf) {
  std::set<std::string> names;
  for (const char* const list : {"annots", "add", "modify"})
    if (const XMLNode* const annots = xfdf.FindChild(list))
      for (const XMLNode& annot : annots->children) {
        names.insert(ValueOf(annot, {"name"}));
        // A pop-up stands inside its parent's element but has a record of its own, so its name has
        // to be accepted as well.
        if (const XMLNode* const popup = annot.FindChild("popup")) names.insert(ValueOf(*popup, {"name"}));
      }
  for (const UString& name : FDF::GetDeletedAnnots(xfdf)) names.insert(name.ConvertToUtf8());
  return names;
}

// The same pages without anything on them
PDF::PDFDoc MakeBlankCopy(const PDF::PDFDoc& doc) {
  PDF::PDFDoc copy;
  // Each page keeps its number, boxes and rotation, so that page numbers and coordinates in an
  // XFDF text fit the copy, too.
  for (uint32_t number = 1, count = doc.GetPageCount(); number <= count; ++number) {
    const PDF::Page page = doc.GetPage(number);
    PDF::Page blank = copy.PageCreate(page.GetMediaBox());
    blank.SetBox(PDF::PageBox::crop, page.GetCropBox());
    blank.SetRotation(page.GetRotation());
    copy.PagePushBack(blank);
  }
  return copy;
}

}  // namespace

const char* ReviewManager::GetTypeName() const noexcept {
  // Indexed by the mode, so the order has to follow the values of ReviewMode.
  constexpr const char* kNames[] = {"AuthoredChatAnnotMgr", "TeacherChatAnnotMgr", "StudentChatAnnotMgr"};
  return kNames[static_cast<size_t>(m_mode)];
}

void ReviewManager::Attach(RefPtr<SDF::Document> doc, const UString& author) {
  // Attaching the same document for the same author again keeps the records and marks.
  if (m_doc && doc == m_doc->GetHandle() && author == m_author) return;
  Detach();
  m_author = author;
  // Without a document or an author the manager stays detached, and Require fails.
  if (!doc || author.Empty()) return;
  m_doc.emplace(std::move(doc));
  const auto prepare = [this] {
    // Made within Edit, because the recorder writes missing names and authors into the document.
    m_recorder = std::make_unique<AnnotRecorder>(*m_doc, m_author);
    if (m_mode != ReviewMode::authored) return;
    m_others = MakeBlankCopy(*m_doc);
    // With an empty author it only reads: annotations of others are not marked as anybody's.
    m_others_recorder = std::make_unique<AnnotRecorder>(*m_others, UString());
  };
  m_view->Edit(prepare);
  if (m_others) m_view->ShowBeside(m_others->GetHandle());
  // Such a history is not for a file: it has changes of others between its steps.
  m_doc->GetDocument().Part<SDF::UndoHistory>().collaboration_mode = static_cast<int>(m_mode);
}

void ReviewManager::Detach() {
  // Only looks for a history, so that detaching does not create one.
  if (m_doc)
    if (auto* const history = m_doc->GetDocument().FindPart<SDF::UndoHistory>()) history->collaboration_mode = 3;
  m_recorder.reset();
  m_others_recorder.reset();
  // The view lets go of the copy before it is destroyed.
  if (m_others) m_view->ShowBeside(nullptr);
  m_others.reset();
  m_doc.reset();
  m_merged.clear();
  // The mark at index 0 stands for the state before the first step, when nothing was merged.
  m_marks = {0};
  m_mark = 0;
}

void ReviewManager::End() {
  // Needs the view, which is dropped only afterwards.
  Detach();
  m_view = nullptr;
}

UndoSteps& ReviewManager::Steps() const { return *m_view->GetSteps(); }

void ReviewManager::Require() const {
  // The recorder exists only while a document is attached, so this also guards m_doc. The two
  // branches differ just in their message.
  const bool is_ready = m_view && m_recorder && m_view->GetSteps();
  if (m_mode == ReviewMode::authored)
    QOX_REQUIRE_AS("m_extra_annotations && m_annot_recorder", is_ready, "External Annot manager is not valid");
  QOX_REQUIRE_AS("m_annot_recorder", is_ready, "Annot manager is not valid");
}

void ReviewManager::MergeXFDF(const UString& text) {
  Require();
  const XMLNode xfdf = FDF::OpenXFDF(text);
  m_mode == ReviewMode::authored ? MergeAuthored(xfdf) : MergeShared(xfdf);
}

// The two halves of a text, and what the label of the undo step says about the own one.
struct ReviewManager::Merge {
  XMLNode own, others;
  uint32_t num_own = 0, num_others = 0;
  uint32_t added = 0, modified = 0, deleted = 0;  // of the own ones
  std::string type;                               // of the last one

  std::string Describe() const {
    // Two added highlights give "multiple"; one added and one modified annotation give the type of
    // whichever came last.
    const std::string target = added > 1 || modified > 1 || deleted > 1 ? "multiple" : type;
    return "{\"modify_count\": " + std::to_string(modified) + ", \"add_count\": " + std::to_string(added) +
           ", \"delete_count\": " + std::to_string(deleted) + ", \"target_annot_type\": \"" + target +
           "\", \"from_xfdf_merge\": true}";
  }
};

// Own changes come back from the server, too, and are there already.
ReviewManager::Merge ReviewManager::Sort(const XMLNode& xfdf) const {
  Merge merge;
  // Both halves start as the whole text with its commands emptied. So index i means the same
  // command in each, and everything around the commands is kept.
  merge.own = merge.others = xfdf;
  for (XMLNode* const half : {&merge.own, &merge.others})
    for (XMLNode& command : half->children)
      if (command.name == "add" || command.name == "modify" || command.name == "delete") command.children.clear();
  const std::string author = m_author.ConvertToUtf8();
  for (size_t i = 0; i < xfdf.children.size(); ++i) {
    const XMLNode& command = xfdf.children[i];
    const bool is_delete = command.name == "delete";
    if (command.name != "add" && command.name != "modify" && !is_delete) continue;
    for (const XMLNode& item : command.children) {
      if (item.name.empty()) continue;  // text
      // A delete command has the name as its text, the others as an attribute.
      const std::string name = is_delete ? item.GetText() : ValueOf(item, {"name"});
      const RecordedAnnot* const known = m_recorder->Find(name);
      // A deletion names no author, so it counts as own when the recorder knows the annotation.
      const bool is_own = is_delete ? known != nullptr : ValueOf(item, {"title", "author"}) == author;
      if (!is_own) {
        merge.others.children[i].children.push_back(item);
        ++merge.num_others;
        continue;
      }
      // A missing version reads as 0, which is also what a record has without a counter.
      const bool is_same = known && ValueOf(item, {"date", "modified-date"}) == known->date &&
                           std::atoi(ValueOf(item, {"__qoxVersion"}).c_str()) == known->version;
      // An add of a known name is skipped whatever its date, a modify only if date and version are
      // the same.
      if (!is_delete && known && (command.name == "add" || is_same)) continue;
      merge.own.children[i].children.push_back(item);
      ++merge.num_own;
      ++(is_delete ? merge.deleted : command.name == "add" ? merge.added : merge.modified);
      // For a deletion known cannot be null here, since that is what made it an own one.
      merge.type = is_delete ? known->type : item.name;
    }
  }
  return merge;
}

void ReviewManager::MergeAuthored(const XMLNode& xfdf) {
  const Merge merge = Sort(xfdf);
  // Nothing new: neither an edit nor an undo step is made.
  if (merge.num_own + merge.num_others == 0) return;
  m_view->Edit([&] {
    if (merge.num_others) {
      PDF::MergeXFDF(*m_others, merge.others, {});
      // The result is not needed. The call brings the records up to date, so that ShowAnnot finds
      // what was merged.
      m_others_recorder->TakeChanges(true);
    }
    if (!merge.num_own) return;
    m_recorder->NoteChanges();
    // Pending changes get a step of their own first, so that undoing the merge does not take them
    // along.
    if (Steps().HasChanges()) Steps().TakeSnapshot(Steps().GetNextUndo());
    PDF::MergeXFDF(*m_doc, merge.own, {});
    // After the merge, so that the records show its result and TakeChanges does not send it back.
    m_recorder->Accept(NamesIn(merge.own));
    const std::string label = merge.Describe();
    Steps().TakeSnapshot(UString(StringRef(label)));
  });
}

void ReviewManager::MergeShared(const XMLNode& xfdf) {
  // The text was written by this very recorder, so its changes are in the document already.
  if (ValueOf(xfdf, {kAuthorId}) == m_recorder->AuthorId()) return;
  m_view->Edit([&] {
    m_recorder->NoteChanges();
    const bool is_teacher = m_mode == ReviewMode::teacher;
    if (is_teacher && Steps().HasChanges()) Steps().TakeSnapshot(Steps().GetNextUndo());
    PDF::MergeXFDF(*m_doc, xfdf, {});
    m_recorder->Accept(NamesIn(xfdf));
    if (!is_teacher) {
      // A student gets no step for it. The text is kept, because undoing an own step also takes
      // back what was merged after it.
      m_merged.push_back(xfdf);
    } else if (Steps().HasChanges()) {
      Steps().TakeSnapshot(u"{\"change\": \"Merged collaborator's change\"}");
    }
  });
}

UString ReviewManager::TakeSnapshot(const UString& label) {
  Require();
  m_view->Edit([&] {
    // Has to come before the snapshot, after which the changes can no longer be told.
    m_last = m_recorder->TakeChanges(false);
    Steps().TakeSnapshot(label);
    // Cuts off the marks of undone steps, then adds one for the new step. With marks {0, 2, 5},
    // m_mark at 1 and 6 merged texts, the result is {0, 2, 6} with m_mark at 2.
    m_marks.resize(++m_mark);
    m_marks.push_back(m_merged.size());
  });
  return Wrapped(m_last.xfdf);
}

// What the others have changed since a step is no part of it, and comes back after it was undone or redone.
void ReviewManager::MergeLater(size_t first) {
  for (size_t i = first; i < m_merged.size(); ++i) {
    PDF::MergeXFDF(*m_doc, m_merged[i], {});
    // Accepted again, so that the changes of others are not told as part of the undo.
    m_recorder->Accept(NamesIn(m_merged[i]));
  }
}

UString ReviewManager::Step(const std::function<UString()>& step) {
  Require();
  UString label;
  m_view->Edit([&] {
    label = step();
    // All pages are compared, as an undo or redo does not leave its changes noted.
    m_last = m_recorder->TakeChanges(true);
  });
  return WithMember(label, m_last.xfdf);
}

UString ReviewManager::Undo() {
  if (m_mode != ReviewMode::student) return Step([this] { return Steps().Undo(); });
  return Step([this]() -> UString {
    // Own changes that are in no step yet are undone first, on their own. In that case the history
    // and the mark stay where they are.
    const bool has_own_changes = m_recorder->HasChanges();
    // Asked before the changes are reverted, since it names what is about to be taken back.
    const UString label = has_own_changes ? Steps().GetNextUndo() : UString();
    Steps().RevertChanges();
    if (has_own_changes) {
      MergeLater(m_marks[m_mark]);
      return label;
    }
    const UString undone = Steps().Undo();
    // An empty label means that there was nothing to undo, so the mark stays.
    if (!undone.Empty() && m_mark > 0) --m_mark;
    // With marks {0, 2, 6}, undoing the second step goes back to mark 1, and the texts from index
    // 2 on are merged again.
    MergeLater(m_marks[m_mark]);
    return undone;
  });
}

UString ReviewManager::Redo() {
  if (m_mode != ReviewMode::student) return Step([this] { return Steps().Redo(); });
  return Step([this]() -> UString {
    Steps().RevertChanges();
    const UString redone = Steps().Redo();
    // Moves on only if something was redone. From mark 1 of {0, 2, 6} it goes to 2, and of 7
    // merged texts only the last is merged again.
    if (!redone.Empty() && m_mark + 1 < m_marks.size()) ++m_mark;
    MergeLater(m_marks[m_mark]);
    return redone;
  });
}

UString ReviewManager::GetNextUndo() {
  Require();
  // Only reads, so a shared lock does instead of an edit.
  const std::shared_lock reading(m_doc->GetDocument().lock);
  // What was merged since is no step of a student's.
  return Steps().GetNextUndo(m_mode != ReviewMode::student || m_recorder->HasChanges());
}
UString ReviewManager::GetNextRedo() {
  Require();
  const std::shared_lock reading(m_doc->GetDocument().lock);
  return Steps().GetNextRedo();
}

// Here and in GetLastJSON, the changes are those of the last TakeSnapshot, Undo or Redo; merging
// does not touch them.
UString ReviewManager::GetLastXFDF() const { return UString(StringRef(m_last.xfdf)); }
UString ReviewManager::GetLastJSON() const {
  const std::string json = m_last.ToJSON();
  return UString(StringRef(json));
}

std::optional<Rect> ReviewManager::ShowAnnot(const UString& name) {
  Require();
  const std::string text = name.ConvertToUtf8();
  // Own annotations are looked up before those shown beside the document. The second recorder is
  // null except in authored mode.
  for (const AnnotRecorder* const recorder : {m_recorder.get(), m_others_recorder.get()})
    if (const RecordedAnnot* const found = recorder ? recorder->Find(text) : nullptr)
      return m_view->ShowAnnot(found->page, *found->annot);
  return std::nullopt;
}

}  // namespace qox::View

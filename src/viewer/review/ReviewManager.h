// Several people annotate their copies of a document, and a server passes on what each of them changes, as XFDF
// commands. The manager tells the changes made in one viewer, and merges those of the others.
//
//   authored  everybody has his own comments. Those of the others stay out of the document: they lie in a second one,
//             which is shown with it
//   teacher   all change the same comments; a merged change is a step that can be undone
//   student   the same, but an undo takes back no change of the others
//
// It belongs to a viewer, and to the program that asked for it. Without the viewer it can do nothing.
#pragma once

#include <functional>
#include <mutex>
#include <optional>

#include "forms/fdf/xfdf/XMLNode.h"
#include "viewer/changes/UndoSteps.h"
#include "viewer/review/AnnotRecorder.h"

namespace qox::View {

enum class ReviewMode : uint32_t { authored, teacher, student };

// What the manager needs of its viewer.
class iReviewedView {
public:
  virtual ~iReviewedView() = default;
  virtual UndoSteps* GetSteps() = 0;  // null without a document
  // The change has the document for itself, and nothing is drawn meanwhile. Everything is drawn anew afterwards.
  virtual void Edit(const std::function<void()>& change) = 0;
  virtual void ShowBeside(RefPtr<SDF::Document> comments) = 0;  // on the same pages; null: none
  // Brings the annotation into the window, and tells where it lies there.
  virtual std::optional<Rect> ShowAnnot(uint32_t page, SDF::Obj& annot) = 0;
};

class ReviewManager final : public RefCountedObject {
public:
  ReviewManager(iReviewedView& view, ReviewMode mode) : m_mode(mode), m_view(&view) {}
  const char* GetTypeName() const noexcept override;
  ReviewMode GetMode() const noexcept { return m_mode; }

  void Attach(RefPtr<SDF::Document> doc, const UString& author);  // null: the viewer shows no document
  void Detach();
  void End();  // the viewer is gone: whatever is asked from now on is an error

  void MergeXFDF(const UString& xfdf);
  // The results name the changes: {'xfdf':'...'}, or the label of the step with this member.
  UString TakeSnapshot(const UString& label);
  UString Undo();
  UString Redo();
  UString GetNextUndo();
  UString GetNextRedo();
  UString GetLastXFDF() const;  // of the last of these steps
  UString GetLastJSON() const;
  std::optional<Rect> ShowAnnot(const UString& name);

private:
  struct Merge;  // commands, sorted by whose annotations they change

  UndoSteps& Steps() const;
  void Require() const;
  Merge Sort(const FDF::XMLNode& xfdf) const;
  void MergeAuthored(const FDF::XMLNode& xfdf);
  void MergeShared(const FDF::XMLNode& xfdf);
  void MergeLater(size_t first);
  UString Step(const std::function<UString()>& step);

  const ReviewMode m_mode;
  iReviewedView* m_view;
  UString m_author;
  std::optional<PDF::PDFDoc> m_doc;
  std::unique_ptr<AnnotRecorder> m_recorder;
  std::optional<PDF::PDFDoc> m_others;  // the comments of the others
  std::unique_ptr<AnnotRecorder> m_others_recorder;
  AnnotChangeSet m_last;

  // Of a student: what was merged, and how much of it before each step
  std::vector<FDF::XMLNode> m_merged;
  std::vector<size_t> m_marks{0};
  size_t m_mark = 0;
};

}  // namespace qox::View

// The history of a document as a viewer shows it: each step has a label, which the program chose.
//
// The caller has the document for himself, or only reads it for questions.
#pragma once

#include <map>

#include "sdf/history/UndoHistory.h"

namespace qox::View {

class UndoSteps final : public SDF::iRemovalEventListener {
public:
  static const UString& InitialLabel();  // of what the document was like at the beginning
  static const UString& UnknownLabel();

  explicit UndoSteps(RefPtr<SDF::Document> doc);  // the history begins
  UndoSteps(const UndoSteps&) = delete;
  ~UndoSteps() override;

  void TakeSnapshot(const UString& label);
  // The labels of the steps, empty when there was none. What was not recorded yet becomes a step of its own.
  UString Undo();
  UString Redo();
  UString GetNextUndo(bool with_changes = true) const;        // or only what was recorded
  UString GetNextRedo() const;                                // unknown when there is none
  bool HasChanges() const { return m_history.HasChanges(); }  // since the last snapshot
  void RevertChanges();                                       // to the last snapshot
  void RevertAll();                                           // to the beginning of the history

private:
  bool HasUnnamedChanges() const { return HasChanges() || m_history.HasUnnamedChanges(); }
  void OnRemoval(SDF::SnapshotId state) override { m_labels.erase(state.hash); }
  UString GetLabel(SDF::SnapshotId state) const;
  UString GetNewLabel() const;

  const RefPtr<SDF::Document> m_doc;
  SDF::UndoHistory& m_history;
  std::map<uint32_t, UString> m_labels;  // of the step that led to a state
};

}  // namespace qox::View

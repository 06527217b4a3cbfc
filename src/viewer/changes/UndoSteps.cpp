/*
 * Gives labels to the states of a document's undo history, kept in a map under the hash of the
 * state. The constructor records the starting state under the initial label, which then marks
 * where Undo and RevertAll stop. What has not been recorded is turned into a labelled step before
 * it is undone.
 */
#include "viewer/changes/UndoSteps.h"

#include <string>

#include "sdf/history/UndoManager.h"

namespace qox::View {

// Programs compare labels with these.
const UString& UndoSteps::InitialLabel() {
  static const UString label(u"{\"label\":\"initial\"}");
  return label;
}
const UString& UndoSteps::UnknownLabel() {
  static const UString label(u"state not found");
  return label;
}

// The history comes from the document, so m_doc has to be initialised before it. Listening for
// removals keeps the map from holding labels of states that are gone.
UndoSteps::UndoSteps(RefPtr<SDF::Document> doc) : m_doc(std::move(doc)), m_history(SDF::UndoManager::Begin(*m_doc)) {
  m_history.AddRemovalEventListener(*this);
  TakeSnapshot(InitialLabel());
}

// The history is only referred to and may live on with the document, so it must forget this
// listener.
UndoSteps::~UndoSteps() { m_history.RemoveRemovalEventListener(*this); }

// Of what was not recorded yet. Programs know this text, which is no JSON.
UString UndoSteps::GetNewLabel() const {
  const std::string text = "{label: \"none\", snap_id: " + std::to_string(m_history.GetCurrent().hash) + "}";
  return UString(StringRef(text));
}

UString UndoSteps::GetLabel(SDF::SnapshotId state) const {
  const auto found = m_labels.find(state.hash);
  return found == m_labels.end() ? UnknownLabel() : found->second;
}

// When the snapshot fails, the labels stay as they were.
void UndoSteps::TakeSnapshot(const UString& label) {
  if (const SDF::SnapshotTransition taken = m_history.TakeSnapshot(); taken.is_ok) m_labels[taken.current.hash] = label;
}

UString UndoSteps::Undo() {
  if (HasUnnamedChanges()) TakeSnapshot(GetNewLabel());
  // Read before the move: afterwards the current state is the earlier one, with another label.
  const UString label = GetNextUndo();
  // What came before the history belongs to the document.
  if (label.Empty() || label == InitialLabel()) return {};
  m_history.Undo();
  return label;
}

UString UndoSteps::Redo() {
  if (!m_history.CanRedo()) return {};
  // After the move the current state is the one that the step led to, so its label names the step.
  return GetLabel(m_history.Redo().current);
}

UString UndoSteps::GetNextUndo(bool with_changes) const {
  if (with_changes && HasUnnamedChanges()) return GetNewLabel();
  return m_history.CanUndo() ? GetLabel(m_history.GetCurrent()) : UString();
}

UString UndoSteps::GetNextRedo() const {
  return m_history.CanRedo() ? GetLabel(m_history.GetNextRedo()) : UnknownLabel();
}

void UndoSteps::RevertChanges() { m_history.GiveUpChanges(); }

void UndoSteps::RevertAll() {
  RevertChanges();
  while (GetNextUndo() != InitialLabel() && m_history.CanUndo()) m_history.Undo();
}

}  // namespace qox::View

// The C families of undo managers and of the snapshots that they hand out.
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_UndoManager.h"
#include "sdf/doc/Document.h"
#include "sdf/history/UndoManager.h"

using namespace qox;
using namespace qox::api;

namespace {

SDF::UndoManager& Manager(QOX_UndoManager handle) { return Unwrap<SDF::UndoManager>(handle); }
SDF::ResultSnapshot& Step(QOX_ResultSnapshot handle) { return Unwrap<SDF::ResultSnapshot>(handle); }
SDF::DocSnapshot& State(QOX_DocSnapshot handle) { return Unwrap<SDF::DocSnapshot>(handle); }

QOX_ResultSnapshot New(RefPtr<SDF::ResultSnapshot> step) {
  return reinterpret_cast<QOX_ResultSnapshot>(step.release());
}
QOX_DocSnapshot New(RefPtr<SDF::DocSnapshot> state) { return reinterpret_cast<QOX_DocSnapshot>(state.release()); }

template <class Object, class Handle>
QOX_Exception Drop(Handle handle) {
  return Guard([&] { RefPtr<Object>::Adopt(reinterpret_cast<Object*>(handle)).reset(); });
}

}  // namespace

QOX_Exception QOX_PDFDocGetUndoManager(QOX_PDFDoc doc, QOX_UndoManager* result) {
  return Guard([&] {
    auto manager = MakeRef<SDF::UndoManager>(RefPtr(&Unwrap<SDF::Document>(doc)));
    *result = reinterpret_cast<QOX_UndoManager>(manager.release());
  });
}
QOX_Exception QOX_UndoManagerDestroy(QOX_UndoManager manager) { return Drop<SDF::UndoManager>(manager); }
QOX_Exception QOX_UndoManagerTakeSnapshot(QOX_UndoManager manager, QOX_ResultSnapshot* result) {
  return Guard([&] { *result = New(Manager(manager).TakeSnapshot()); });
}
QOX_Exception QOX_UndoManagerUndo(QOX_UndoManager manager, QOX_ResultSnapshot* result) {
  return Guard([&] { *result = New(Manager(manager).Undo()); });
}
QOX_Exception QOX_UndoManagerCanUndo(QOX_UndoManager manager, bool* result) {
  return Guard([&] { *result = Manager(manager).CanUndo(); });
}
QOX_Exception QOX_UndoManagerGetNextUndoSnapshot(QOX_UndoManager manager, QOX_DocSnapshot* result) {
  return Guard([&] { *result = New(Manager(manager).GetNextUndoSnapshot()); });
}
QOX_Exception QOX_UndoManagerRedo(QOX_UndoManager manager, QOX_ResultSnapshot* result) {
  return Guard([&] { *result = New(Manager(manager).Redo()); });
}
QOX_Exception QOX_UndoManagerCanRedo(QOX_UndoManager manager, bool* result) {
  return Guard([&] { *result = Manager(manager).CanRedo(); });
}
QOX_Exception QOX_UndoManagerGetNextRedoSnapshot(QOX_UndoManager manager, QOX_DocSnapshot* result) {
  return Guard([&] { *result = New(Manager(manager).GetNextRedoSnapshot()); });
}
QOX_Exception QOX_UndoManagerDiscardAllSnapshots(QOX_UndoManager manager, QOX_DocSnapshot* result) {
  return Guard([&] { *result = New(Manager(manager).DiscardAllSnapshots()); });
}

QOX_Exception QOX_ResultSnapshotCurrentState(QOX_ResultSnapshot step, QOX_DocSnapshot* result) {
  return Guard([&] { *result = New(Step(step).CurrentState()); });
}
QOX_Exception QOX_ResultSnapshotPreviousState(QOX_ResultSnapshot step, QOX_DocSnapshot* result) {
  return Guard([&] { *result = New(Step(step).PreviousState()); });
}
QOX_Exception QOX_ResultSnapshotIsOk(QOX_ResultSnapshot step, bool* result) {
  return Guard([&] { *result = Step(step).IsOk(); });
}
QOX_Exception QOX_ResultSnapshotIsNullTransition(QOX_ResultSnapshot step, bool* result) {
  return Guard([&] { *result = Step(step).IsNullTransition(); });
}
QOX_Exception QOX_ResultSnapshotDestroy(QOX_ResultSnapshot step) { return Drop<SDF::ResultSnapshot>(step); }

QOX_Exception QOX_DocSnapshotIsValid(QOX_DocSnapshot snapshot, bool* result) {
  return Guard([&] { *result = State(snapshot).IsValid(); });
}
QOX_Exception QOX_DocSnapshotGetHash(QOX_DocSnapshot snapshot, uint32_t* result) {
  return Guard([&] { *result = State(snapshot).GetHash(); });
}
QOX_Exception QOX_DocSnapshotEquals(QOX_DocSnapshot snapshot, QOX_DocSnapshot other, bool* result) {
  return Guard([&] { *result = State(snapshot).Equals(State(other)); });
}
QOX_Exception QOX_DocSnapshotDestroy(QOX_DocSnapshot snapshot) { return Drop<SDF::DocSnapshot>(snapshot); }

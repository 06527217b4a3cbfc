package com.kavello.sdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * Undo and redo: the states of a document that its user goes back to, and forward again.
 *
 * <p>Take a snapshot after each change that the user may want to undo. A step that can't be made is no error, but
 * changes nothing.
 */
public final class UndoManager extends NativeObject implements AutoCloseable {
  private UndoManager(long handle, Lifetime... needs) {
    super(new Lifetime(handle, UndoManager::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static UndoManager of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new UndoManager(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Records what changed since the last state as a new one. States that were undone can't be redone then. */
  public ResultSnapshot takeSnapshot() {
    try (Lifetime use = use()) {
      return ResultSnapshot.of(TakeSnapshot(handle()));
    }
  }

  /** Back to the state before. Changes that were not recorded are lost. */
  public ResultSnapshot undo() {
    try (Lifetime use = use()) {
      return ResultSnapshot.of(Undo(handle()));
    }
  }

  /** Whether there is a state to go back to. */
  public boolean canUndo() {
    try (Lifetime use = use()) {
      return CanUndo(handle());
    }
  }

  /** The state that {@link #undo} would lead to. */
  public DocSnapshot getNextUndoSnapshot() {
    try (Lifetime use = use()) {
      return DocSnapshot.of(GetNextUndoSnapshot(handle()));
    }
  }

  /** Forward to the next state; not with changes that were not recorded. */
  public ResultSnapshot redo() {
    try (Lifetime use = use()) {
      return ResultSnapshot.of(Redo(handle()));
    }
  }

  /** Whether there is a state to go forward to. */
  public boolean canRedo() {
    try (Lifetime use = use()) {
      return CanRedo(handle());
    }
  }

  /** The state that {@link #redo} would lead to. */
  public DocSnapshot getNextRedoSnapshot() {
    try (Lifetime use = use()) {
      return DocSnapshot.of(GetNextRedoSnapshot(handle()));
    }
  }

  /** A snapshot that stands for no state. The history stays as it is. */
  public DocSnapshot discardAllSnapshots() {
    try (Lifetime use = use()) {
      return DocSnapshot.of(DiscardAllSnapshots(handle()));
    }
  }

  private static native void Destroy(long manager);
  private static native long TakeSnapshot(long manager);
  private static native long Undo(long manager);
  private static native boolean CanUndo(long manager);
  private static native long GetNextUndoSnapshot(long manager);
  private static native long Redo(long manager);
  private static native boolean CanRedo(long manager);
  private static native long GetNextRedoSnapshot(long manager);
  private static native long DiscardAllSnapshots(long manager);
}

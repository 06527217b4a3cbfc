package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * Several people annotate their copies of a document in viewers. Each viewer tells what was changed in it, as XFDF, and
 * merges what the others have sent.
 */
public final class ExternalAnnotManager extends NativeObject implements AutoCloseable {
  /** The comments of the others show, but are no part of the document. */
  public static final int AUTHORED = 0;

  /** All change the same comments. */
  public static final int TEACHER = 1;

  /** The same, but an undo takes back no change of the others. */
  public static final int STUDENT = 2;

  private ExternalAnnotManager(long handle, Lifetime... needs) {
    super(new Lifetime(handle, ExternalAnnotManager::Destroy, needs), handle);
  }

  /** For the classes of the library: null for none. */
  public static ExternalAnnotManager of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new ExternalAnnotManager(handle, needs);
  }

  /** Frees it. The viewer keeps its own. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Merges a change of somebody else. An own one that comes back is left out. */
  public synchronized void mergeXFDF(String xfdf) {
    requireNonNull(xfdf);
    try (Lifetime use = use()) {
      MergeXFDF(handle(), xfdf);
    }
  }

  /** Records what has changed as a step with this label. The result has it as XFDF: {'xfdf':'...'}. */
  public synchronized String takeSnapshot(String payload) {
    requireNonNull(payload);
    try (Lifetime use = use()) {
      return TakeSnapshot(handle(), payload);
    }
  }

  /** The label of the step that was undone. One that is an object gets a member 'xfdf' with what this has changed. */
  public synchronized String undo() {
    try (Lifetime use = use()) {
      return Undo(handle());
    }
  }

  /** The same for the next step. */
  public synchronized String redo() {
    try (Lifetime use = use()) {
      return Redo(handle());
    }
  }

  /** The label of the step that would be undone. */
  public synchronized String getNextUndoInfo() {
    try (Lifetime use = use()) {
      return GetNextUndoInfo(handle());
    }
  }

  /** The same for the next step. */
  public synchronized String getNextRedoInfo() {
    try (Lifetime use = use()) {
      return GetNextRedoInfo(handle());
    }
  }

  /** What the last snapshot, undo or redo has changed. */
  public synchronized String getLastXFDF() {
    try (Lifetime use = use()) {
      return GetLastXFDF(handle());
    }
  }

  /** The same as JSON. */
  public synchronized String getLastJSON() {
    try (Lifetime use = use()) {
      return GetLastJSON(handle());
    }
  }

  /** Brings the annotation of this name into the window. The result is its place there; null when there is none. */
  public synchronized Rect jumpToAnnotWithID(String id) {
    requireNonNull(id);
    try (Lifetime use = use()) {
      return Rect.take(JumpToAnnotWithID(handle(), id));
    }
  }

  private static native void Destroy(long manager);
  private static native void MergeXFDF(long manager, String xfdf);
  private static native String TakeSnapshot(long manager, String payload);
  private static native String Undo(long manager);
  private static native String Redo(long manager);
  private static native String GetNextUndoInfo(long manager);
  private static native String GetNextRedoInfo(long manager);
  private static native String GetLastXFDF(long manager);
  private static native String GetLastJSON(long manager);
  private static native long JumpToAnnotWithID(long manager, String id);
}

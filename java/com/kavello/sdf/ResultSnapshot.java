package com.kavello.sdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What a step in the history of a document did, see {@link UndoManager}. */
public final class ResultSnapshot extends NativeObject implements AutoCloseable {
  private ResultSnapshot(long handle, Lifetime... needs) {
    super(new Lifetime(handle, ResultSnapshot::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static ResultSnapshot of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new ResultSnapshot(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** The state after the step. */
  public DocSnapshot currentState() {
    try (Lifetime use = use()) {
      return DocSnapshot.of(CurrentState(handle()));
    }
  }

  /** The state before it. */
  public DocSnapshot previousState() {
    try (Lifetime use = use()) {
      return DocSnapshot.of(PreviousState(handle()));
    }
  }

  /** Whether the step worked. */
  public boolean isOk() {
    try (Lifetime use = use()) {
      return IsOk(handle());
    }
  }

  /** Whether it changed nothing. */
  public boolean isNullTransition() {
    try (Lifetime use = use()) {
      return IsNullTransition(handle());
    }
  }

  private static native long CurrentState(long step);
  private static native long PreviousState(long step);
  private static native boolean IsOk(long step);
  private static native boolean IsNullTransition(long step);
  private static native void Destroy(long step);
}

package com.kavello.sdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** A recorded state of a document, see {@link UndoManager}. */
public final class DocSnapshot extends NativeObject implements AutoCloseable {
  private DocSnapshot(long handle, Lifetime... needs) {
    super(new Lifetime(handle, DocSnapshot::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static DocSnapshot of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new DocSnapshot(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** False for a snapshot that stands for no state. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** A number that equal states share. */
  public int getHash() {
    try (Lifetime use = use()) {
      return GetHash(handle());
    }
  }

  /** Whether both stand for the same state. A closed one equals only itself. */
  @Override
  public boolean equals(Object other) {
    if (other == this) return true;
    if (!(other instanceof DocSnapshot)) return false;
    try (Lifetime use = use(); Lifetime otherUse = ((DocSnapshot) other).use()) {
      return Equals(handle(), ((DocSnapshot) other).handle());
    } catch (IllegalStateException closed) {
      return false;
    }
  }

  @Override
  public int hashCode() {
    return getHash();
  }

  private static native boolean IsValid(long snapshot);
  private static native int GetHash(long snapshot);
  private static native boolean Equals(long snapshot, long other);
  private static native void Destroy(long snapshot);
}

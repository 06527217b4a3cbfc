package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** A later change of a document that a signature forbids. */
public final class DisallowedChange extends NativeObject implements AutoCloseable {
  private DisallowedChange(long handle, Lifetime... needs) {
    super(new Lifetime(handle, DisallowedChange::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static DisallowedChange of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new DisallowedChange(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** The number of the changed object. */
  public int getObjNum() {
    try (Lifetime use = use()) {
      return GetObjNum(handle());
    }
  }

  /** What kind of change: {@link VerificationResult} has the names. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** The same for people to read. */
  public String getTypeAsString() {
    try (Lifetime use = use()) {
      return GetTypeAsString(handle());
    }
  }

  private static native int GetObjNum(long change);
  private static native int GetType(long change);
  private static native String GetTypeAsString(long change);
  private static native void Destroy(long change);
}

package com.kavello.sdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * Walks through the entries of a dictionary or a tree: while {@link #hasNext}, there is a key and a value.
 *
 * <p>It ends with its document, and is at its end when the entry is taken out at which it stands.
 */
public final class DictIterator extends NativeObject {
  private DictIterator(long handle, Lifetime... needs) {
    super(new Lifetime(handle, DictIterator::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static DictIterator of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new DictIterator(handle, needs);
  }

  /** The same as {@link #hasNext}. */
  public synchronized boolean hasCurrent() {
    try (Lifetime use = use()) {
      return HasCurrent(handle());
    }
  }

  /** Whether it stands at an entry. */
  public synchronized boolean hasNext() {
    try (Lifetime use = use()) {
      return HasNext(handle());
    }
  }

  /** The key of that entry. */
  public synchronized Obj key() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), Key(handle()));
    }
  }

  /** The value of that entry. */
  public synchronized Obj value() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), Value(handle()));
    }
  }

  /** Steps to the next entry. */
  public synchronized void next() {
    try (Lifetime use = use()) {
      Next(handle());
    }
  }

  private static native boolean HasCurrent(long iterator);
  private static native boolean HasNext(long iterator);
  private static native long Key(long iterator);
  private static native long Value(long iterator);
  private static native void Next(long iterator);
  private static native void Destroy(long iterator);
}

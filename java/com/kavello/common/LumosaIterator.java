package com.kavello.common;

import java.util.Iterator;
import java.util.NoSuchElementException;

/**
 * Walks through what the library lists. It ends with what it walks through.
 *
 * <p>It does not follow changes: a loop that removes or renames what it finds leaves others out. Collect them first.
 */
public final class LumosaIterator<T> extends NativeObject implements Iterator<T> {
  /** For the classes of the library: makes an element of a native one. */
  public interface Maker<T> {
    T make(Lifetime owner, long handle);
  }

  private final Lifetime owner;
  private final Maker<T> maker;
  private final boolean hasRecords;
  private boolean isAtEnd;

  private LumosaIterator(Lifetime owner, long handle, Maker<T> maker, boolean hasRecords) {
    super(new Lifetime(handle, LumosaIterator::Destroy, owner), handle);
    this.owner = owner;
    this.maker = maker;
    this.hasRecords = hasRecords;
  }

  /** For the classes of the library: null for no iterator. */
  public static <T> LumosaIterator<T> of(Lifetime owner, long handle, Maker<T> maker) {
    return handle == 0 ? null : new LumosaIterator<>(owner, handle, maker, false);
  }

  /** The same for records, which the maker reads at once: they change with the next step. */
  public static <T> LumosaIterator<T> ofRecords(Lifetime owner, long handle, Maker<T> maker) {
    return handle == 0 ? null : new LumosaIterator<>(owner, handle, maker, true);
  }

  @Override
  public synchronized boolean hasNext() {
    if (isAtEnd) return false;
    try (Lifetime use = use()) {
      if (HasNext(handle())) return true;
    }
    isAtEnd = true;
    lifetime().end(); // now, not when it is collected
    return false;
  }

  @Override
  public synchronized T next() {
    if (!hasNext()) throw new NoSuchElementException();
    try (Lifetime use = use()) {
      return maker.make(owner, hasRecords ? Next(handle()) : NextD(handle()));
    }
  }

  /** A second iterator that stands where this one does. */
  public synchronized LumosaIterator<T> copy() {
    if (isAtEnd) return this;
    try (Lifetime use = use()) {
      return new LumosaIterator<>(owner, Clone(handle()), maker, hasRecords);
    }
  }

  private static native void Destroy(long iterator);
  private static native boolean HasNext(long iterator);
  private static native long Next(long iterator);
  private static native long NextD(long iterator);
  private static native long Clone(long iterator);
}

package com.kavello.filters;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * A stream of bytes that is read, or one that is written. Filters form chains: an encoder owns the filter that it
 * writes to.
 *
 * <p>Read and write them with {@link FilterReader} and {@link FilterWriter}. A filter and its chain serve one thread at
 * a time. One that was handed over, to a document or to another filter, is closed.
 */
public class Filter extends NativeObject implements AutoCloseable {
  /** Counts an offset from the beginning. */
  public static final int BEGIN = 0;

  /** Counts it from where the filter stands. */
  public static final int CURRENT = 1;

  /** Counts it from the end. */
  public static final int END = 2;

  private final boolean isLent;
  private Lifetime chain; // of the filters that this one has lent: they end when the chain changes

  /** For a new filter, and what that reads from. */
  protected Filter(long handle, Lifetime... needs) {
    super(new Lifetime(handle, Filter::Destroy, needs), handle);
    isLent = false;
  }

  private Filter(Lifetime chain, long handle) {
    super(chain, handle);
    isLent = true;
  }

  /** What a filter needs that was handed over; nothing when it is null. */
  protected static Lifetime[] needsOf(Filter handedOver) {
    return handedOver == null ? new Lifetime[0] : handedOver.needs();
  }

  /** For the classes of the library: null for no filter. */
  public static Filter of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new Filter(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Takes a filter over in the place of the attached one, which is gone then. */
  public synchronized void attachFilter(Filter attached) {
    try (Lifetime use = use()) {
      long taken = attached.handOver();
      endLent(); // first: the end of the old one may throw what a program's stream has thrown
      AttachFilter(handle(), taken);
    }
  }

  /** Hands the attached filter to the caller; null when there is none. */
  public synchronized Filter releaseAttachedFilter() {
    try (Lifetime use = use()) {
      endLent();
      long released = ReleaseAttachedFilter(handle());
      return released == 0 ? null : new Filter(released, needs());
    }
  }

  /** The attached filter, or null. It stays this one's. */
  public synchronized Filter getAttachedFilter() {
    try (Lifetime use = use()) {
      return lend(GetAttachedFilter(handle()));
    }
  }

  /** The last filter of the chain, which may be this one. It stays where it is. */
  public synchronized Filter getSourceFilter() {
    try (Lifetime use = use()) {
      return lend(GetSourceFilter(handle()));
    }
  }

  /** The kind of the filter. */
  public synchronized String getName() {
    try (Lifetime use = use()) {
      return GetName(handle());
    }
  }

  /** The kind that undoes its work, or else its own. */
  public synchronized String getDecodeName() {
    try (Lifetime use = use()) {
      return GetDecodeName(handle());
    }
  }

  /** How many bytes it has ready to be read, or room for. */
  public synchronized long size() {
    try (Lifetime use = use()) {
      return Size(handle());
    }
  }

  /** Lets a filter that is read deliver at most so many more bytes. Some kinds ignore it. */
  public synchronized void setStreamLength(long length) {
    try (Lifetime use = use()) {
      SetStreamLength(handle(), length);
    }
  }

  /** Writes what the filter still holds; an encoder also ends its data. */
  public synchronized void flush() {
    try (Lifetime use = use()) {
      Flush(handle());
    }
  }

  /** The same of all filters of the chain. */
  public synchronized void flushAll() {
    try (Lifetime use = use()) {
      FlushAll(handle());
    }
  }

  /** Whether it is read, not written. */
  public synchronized boolean isInputFilter() {
    try (Lifetime use = use()) {
      return IsInputFilter(handle());
    }
  }

  /** Whether it can go to another place. */
  public synchronized boolean canSeek() {
    try (Lifetime use = use()) {
      return CanSeek(handle());
    }
  }

  /** Goes to an offset from {@link #BEGIN} and so on. */
  public synchronized void seek(int offset, int origin) {
    try (Lifetime use = use()) {
      Seek(handle(), offset, origin);
    }
  }

  /** Where it stands, counted from the beginning. */
  public synchronized long tell() {
    try (Lifetime use = use()) {
      return Tell(handle());
    }
  }

  /** A new filter that reads the same data. Seek before reading: where it stands depends on the kind. */
  public synchronized Filter createInputIterator() {
    try (Lifetime use = use()) {
      return of(CreateInputIterator(handle()), use);
    }
  }

  /** The path of a filter over a file, else an empty text. */
  public synchronized String getFilePath() {
    try (Lifetime use = use()) {
      return GetFilePath(handle());
    }
  }

  /**
   * Writes all data from here on into a file, in the place of what is there or behind it. The filter stays where it is.
   */
  public synchronized void writeToFile(String path, boolean append) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      WriteToFile(handle(), path, append);
    }
  }

  private Filter lend(long filter) {
    if (filter == 0) return null;
    if (filter == handle()) return this;
    if (isLent) return new Filter(lifetime(), filter);
    if (chain == null) chain = new Lifetime(0, none -> {}, lifetime());
    return new Filter(chain, filter);
  }

  private void endLent() {
    if (isLent) lifetime().end();
    if (chain != null) chain.end();
    chain = null;
  }

  private static native void Destroy(long filter);
  private static native void AttachFilter(long filter, long attached);
  private static native long ReleaseAttachedFilter(long filter);
  private static native long GetAttachedFilter(long filter);
  private static native long GetSourceFilter(long filter);
  private static native String GetName(long filter);
  private static native String GetDecodeName(long filter);
  private static native long Size(long filter);
  private static native void SetStreamLength(long filter, long length);
  private static native void Flush(long filter);
  private static native void FlushAll(long filter);
  private static native boolean IsInputFilter(long filter);
  private static native boolean CanSeek(long filter);
  private static native void Seek(long filter, int offset, int origin);
  private static native long Tell(long filter);
  private static native long CreateInputIterator(long filter);
  private static native String GetFilePath(long filter);
  private static native void WriteToFile(long filter, String path, boolean append);
}

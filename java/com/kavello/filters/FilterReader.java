package com.kavello.filters;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * Reads a filter by the byte or by the block.
 *
 * <p>What was read becomes known to the filter when the reader needs more bytes, and with {@link #tell} and the like.
 * Until then another reader of the filter gets the same bytes again.
 */
public final class FilterReader extends NativeObject implements AutoCloseable {
  private FilterReader(long handle) {
    super(new Lifetime(handle, FilterReader::Destroy), handle);
  }

  /** Makes one that gets its filter later. */
  public FilterReader() {
    this(FilterReaderCreate());
  }

  /** Makes one for a filter, which it doesn't own. */
  public FilterReader(Filter filter) {
    this(create(filter));
    try (Lifetime filterUse = filter.use()) {
      lifetime().setNeeds(filterUse);
    }
  }

  private static long create(Filter filter) {
    try (Lifetime filterUse = filter.use()) {
      return FilterReaderCreate(filter.handle());
    }
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Goes on with another filter. */
  public synchronized void attachFilter(Filter filter) {
    try (Lifetime use = lifetime().useAnew(); Lifetime filterUse = filter.use()) {
      AttachFilter(handle(), filter.handle());
      use.setNeeds(filterUse);
    }
  }

  /** Goes to an offset from {@link Filter#BEGIN} and so on. */
  public synchronized void seek(int offset, int origin) {
    try (Lifetime use = use()) {
      Seek(handle(), offset, origin);
    }
  }

  /** Where the filter stands, counted from the beginning. */
  public synchronized long tell() {
    try (Lifetime use = use()) {
      return Tell(handle());
    }
  }

  /** How many bytes have passed through the filter. */
  public synchronized long count() {
    try (Lifetime use = use()) {
      return Count(handle());
    }
  }

  /** Lets the filter know what has passed, and flushes it. */
  public synchronized void flush() {
    try (Lifetime use = use()) {
      Flush(handle());
    }
  }

  /** The same with all filters of its chain. */
  public synchronized void flushAll() {
    try (Lifetime use = use()) {
      FlushAll(handle());
    }
  }

  /** The next byte; -1 at the end. */
  public synchronized int get() {
    try (Lifetime use = use()) {
      return Get(handle());
    }
  }

  /** The same, but the reader stays before it. */
  public synchronized int peek() {
    try (Lifetime use = use()) {
      return Peek(handle());
    }
  }

  /** Fills an array as far as there are bytes, and returns how many that were. */
  public synchronized long read(byte[] buffer) {
    requireNonNull(buffer);
    try (Lifetime use = use()) {
      return Read(handle(), buffer);
    }
  }

  private static native long FilterReaderCreate();
  private static native long FilterReaderCreate(long filter);
  private static native void Destroy(long reader);
  private static native void AttachFilter(long reader, long filter);
  private static native void Seek(long reader, int offset, int origin);
  private static native long Tell(long reader);
  private static native long Count(long reader);
  private static native void Flush(long reader);
  private static native void FlushAll(long reader);
  private static native int Get(long reader);
  private static native int Peek(long reader);
  private static native long Read(long reader, byte[] buffer);
}

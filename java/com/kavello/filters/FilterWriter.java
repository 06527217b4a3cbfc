package com.kavello.filters;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * Writes into a filter.
 *
 * <p>{@link #flush} when all is written: the filter may still hold some of it.
 */
public final class FilterWriter extends NativeObject implements AutoCloseable {
  private FilterWriter(long handle) {
    super(new Lifetime(handle, FilterWriter::Destroy), handle);
  }

  /** Makes one that gets its filter later. */
  public FilterWriter() {
    this(FilterWriterCreate());
  }

  /** Makes one for a filter, which it doesn't own. */
  public FilterWriter(Filter filter) {
    this(create(filter));
    try (Lifetime filterUse = filter.use()) {
      lifetime().setNeeds(filterUse);
    }
  }

  private static long create(Filter filter) {
    try (Lifetime filterUse = filter.use()) {
      return FilterWriterCreate(filter.handle());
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

  /** Writes a byte. */
  public synchronized void writeUChar(int byteValue) {
    try (Lifetime use = use()) {
      WriteUChar(handle(), (byte) byteValue);
    }
  }

  /** Writes a number as decimal text. */
  public synchronized void writeInt(int number) {
    try (Lifetime use = use()) {
      WriteInt(handle(), number);
    }
  }

  /** Writes a text as UTF-8. */
  public synchronized void writeString(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      WriteString(handle(), text);
    }
  }

  /** The same, and the byte that ends a line (13). */
  public synchronized void writeLine(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      WriteLine(handle(), text);
    }
  }

  /** Writes all that the reader still delivers. */
  public synchronized void writeFilter(FilterReader reader) {
    try (Lifetime use = use(); Lifetime readerUse = reader.use()) {
      WriteFilter(handle(), reader.handle());
    }
  }

  /** Writes bytes, and returns how many. */
  public synchronized long writeBuffer(byte[] buffer) {
    requireNonNull(buffer);
    try (Lifetime use = use()) {
      return WriteBuffer(handle(), buffer);
    }
  }

  private static native long FilterWriterCreate();
  private static native long FilterWriterCreate(long filter);
  private static native void Destroy(long writer);
  private static native void AttachFilter(long writer, long filter);
  private static native void Seek(long writer, int offset, int origin);
  private static native long Tell(long writer);
  private static native long Count(long writer);
  private static native void Flush(long writer);
  private static native void FlushAll(long writer);
  private static native void WriteUChar(long writer, byte byteValue);
  private static native void WriteInt(long writer, int number);
  private static native void WriteString(long writer, String text);
  private static native void WriteLine(long writer, String text);
  private static native void WriteFilter(long writer, long reader);
  private static native long WriteBuffer(long writer, byte[] buffer);
}

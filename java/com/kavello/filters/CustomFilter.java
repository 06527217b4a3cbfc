package com.kavello.filters;

import com.kavello.common.Library;

/**
 * A filter over a stream of the program's own. What a method of that throws ends the operation that called it, and
 * reaches the caller.
 */
public final class CustomFilter extends Filter {
  /** Reads the stream. */
  public static final int READ = 0;

  /** Writes it from its start. */
  public static final int WRITE = 1;

  /** Writes at its end. */
  public static final int APPEND = 2;

  /**
   * What is read or written, on the thread that uses the filter. The stream is needed until {@link #close}, also when
   * the filter was handed over.
   */
  public interface Stream {
    /** Reads up to {@code buffer.length} bytes, and returns how many; 0 or less at the end. */
    int read(byte[] buffer);

    /** Writes all the bytes. */
    void write(byte[] bytes);

    /** Goes to an offset from {@link Filter#BEGIN} and so on. */
    void seek(long offset, int origin);

    /** Where the stream stands. */
    long tell();

    /** Cuts or extends the stream, and returns its new length. */
    default long truncate(long size) {
      throw new UnsupportedOperationException("The stream can't be cut");
    }

    /** Called when the filter is flushed, after the last write. */
    default void flush() {}

    /**
     * Another reader of the same data, which the library takes over; or null: then readers use this stream in turns.
     */
    default Filter createInputIterator() {
      return null;
    }

    /** The filter needs the stream no more. */
    default void close() {}
  }

  /** Makes a filter that is used as {@link #READ} and so on say. Documents need a stream that can seek. */
  public CustomFilter(Stream stream, int mode) {
    super(create(new Callbacks(stream), mode));
  }

  // The filter has its own share in the callback data, so that others can take it over.
  private static long create(Callbacks callbacks, int mode) {
    Library.load();
    long[] created = CustomFilterCreate(callbacks, mode);
    DestroyCallbackData(created[1]);
    return created[0];
  }

  /** What the native filter calls. It doesn't refer to the Java filter, which could never be collected then. */
  private static final class Callbacks {
    private final Stream stream;

    Callbacks(Stream stream) {
      if (stream == null) throw new NullPointerException();
      this.stream = stream;
    }

    private long Seek(long offset, int origin) {
      stream.seek(offset, origin);
      return 0;
    }

    private long Tell() {
      return stream.tell();
    }

    private long Truncate(long size) {
      return stream.truncate(size);
    }

    private long Flush() {
      stream.flush();
      return 0;
    }

    private long Read(long size, long count, long callbackData) {
      byte[] buffer = new byte[Math.toIntExact(size * count)];
      long read = stream.read(buffer);
      AfterRead(this, buffer, read, callbackData);
      return read;
    }

    private long Write(byte[] bytes) {
      stream.write(bytes);
      return bytes.length;
    }

    private long CreateInputIterator() {
      Filter reader = stream.createInputIterator();
      return reader == null ? 0 : reader.handOver();
    }

    private void Destroy() {
      stream.close();
    }
  }

  private static native long[] CustomFilterCreate(Object callbacks, int mode);
  private static native void AfterRead(Object callbacks, byte[] buffer, long count, long callbackData);
  private static native void Destroy(long filter);
  private static native void DestroyCallbackData(long callbackData);
}

package com.kavello.common;

import java.util.function.LongConsumer;

/**
 * The native record of a small value, for the length of a call.
 *
 * <pre>try (Record box = rect.record()) { SetBox(handle(), box.handle()); }</pre>
 */
public final class Record implements AutoCloseable {
  private final long handle;
  private final LongConsumer free;

  public Record(long handle, LongConsumer free) {
    this.handle = handle;
    this.free = free;
  }

  public long handle() {
    return handle;
  }

  @Override
  public void close() {
    free.accept(handle);
  }
}

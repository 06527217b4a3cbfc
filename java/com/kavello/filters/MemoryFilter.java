package com.kavello.filters;

import com.kavello.common.Lifetime;

/** A stream in memory, which grows as it is written. */
public final class MemoryFilter extends Filter {
  /** Makes one to write into, with room for so many bytes at first. */
  public MemoryFilter(long bufferSize) {
    super(MemoryFilterCreate(bufferSize, false));
  }

  /** A copy of what was written, or read. */
  public synchronized byte[] getBuffer() {
    try (Lifetime use = use()) {
      byte[] buffer = GetBuffer(handle());
      use.hold(buffer.length);
      return buffer;
    }
  }

  /** Lets what was written be read from its start. */
  public synchronized void setAsInputFilter() {
    try (Lifetime use = use()) {
      SetAsInputFilter(handle());
      use.hold(size());
    }
  }

  private static native long MemoryFilterCreate(long bufferSize, boolean isInput);
  private static native byte[] GetBuffer(long filter);
  private static native void SetAsInputFilter(long filter);
}

package com.kavello.common;

/** A run of bytes in a file, such as what a signature covers. */
public final class ByteRange {
  static {
    Library.load();
  }

  private final long start;
  private final long size;

  /** For the classes of the library: where the range starts, and how many bytes it has. */
  public ByteRange(long start, long size) {
    this.start = start;
    this.size = size;
  }

  /** Where the range starts. */
  public long getStartOffset() {
    return start;
  }

  /** The first byte behind the range. */
  public long getEndOffset() {
    return start + size;
  }

  /** How many bytes it has. */
  public long getSize() {
    return size;
  }

  @Override
  public boolean equals(Object other) {
    return other instanceof ByteRange && ((ByteRange) other).start == start && ((ByteRange) other).size == size;
  }

  @Override
  public int hashCode() {
    return Long.hashCode(start) * 31 + Long.hashCode(size);
  }

  @Override
  public String toString() {
    return "ByteRange(" + start + ", " + size + ")";
  }
}

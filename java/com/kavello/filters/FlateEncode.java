package com.kavello.filters;

/** Writes what it gets into another filter, as zlib data. Flushing it ends the data. */
public final class FlateEncode extends Filter {
  /**
   * Takes the other filter over; that may be null when this one only tells how a stream of a document is to be stored.
   * The level goes from 0, no compression, to 9; a negative one stands for the library's default.
   */
  public FlateEncode(Filter sink, int level, long bufferSize) {
    super(Create(sink == null ? 0 : sink.handOver(), level, bufferSize), needsOf(sink));
  }

  private static native long Create(long sink, int level, long bufferSize);
}

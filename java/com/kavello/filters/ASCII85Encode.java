package com.kavello.filters;

/** Writes what it gets into another filter, as base-85 text. Flushing it ends the text. */
public final class ASCII85Encode extends Filter {
  /**
   * Takes the other filter over; that may be null when this one only tells how a stream of a document is to be stored.
   * A line gets one character more than the width.
   */
  public ASCII85Encode(Filter sink, int lineWidth, long bufferSize) {
    super(ASCII85EncodeCreate(sink == null ? 0 : sink.handOver(), lineWidth, bufferSize), needsOf(sink));
  }

  private static native long ASCII85EncodeCreate(long sink, int lineWidth, long bufferSize);
}

package com.kavello.pdf;

/** Learns of noteworthy events in the library: see {@link LumosaInternalTools#setAnalyticsHandler}. */
public interface AnalyticsHandler {
  /**
   * Called with each event, on the thread that meets it. The code is 4 for objects of a file that refer to each other in
   * a circle. What it throws is dropped.
   */
  void handleReport(int code, String event, String detail);
}

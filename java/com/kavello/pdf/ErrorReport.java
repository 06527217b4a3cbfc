package com.kavello.pdf;

/** Learns what is left out of a page because it can't be drawn. */
public interface ErrorReport {
  /** Called with each problem, on the thread that draws. The data are those that were given along with the report. */
  void reportError(String message, Object data);
}

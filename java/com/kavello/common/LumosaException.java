package com.kavello.common;

/** An error of the library. {@link #getText} tells what went wrong; the message has all that is known about it. */
public class LumosaException extends RuntimeException {
  private static final long serialVersionUID = 1;
  private static final String SEPARATOR = "%%%";

  // The text is a block of lines, of which people need the one between these.
  private static final String BEFORE_TEXT = "Exception: \n\t Message: ";
  private static final String BEHIND_TEXT = "\n\t Conditional expression: ";

  private final String[] fields = {"", "0", "", "", "", "0"}; // condition, line, file, function, text, code

  /** The message has six fields; one without them is the text itself. */
  public LumosaException(String message) {
    super(message);
    String[] first = message.split(SEPARATOR, 5);
    int last = first.length == 5 ? first[4].lastIndexOf(SEPARATOR) : -1;
    if (last < 0) {
      fields[4] = message;
      return;
    }
    System.arraycopy(first, 0, fields, 0, 4);
    fields[4] = withoutDetails(first[4].substring(0, last)); // the text may have the separator, too
    fields[5] = first[4].substring(last + SEPARATOR.length());
  }

  private static String withoutDetails(String text) {
    int end = text.lastIndexOf(BEHIND_TEXT);
    return end >= 0 && text.startsWith(BEFORE_TEXT) ? text.substring(BEFORE_TEXT.length(), end) : text;
  }

  /** What didn't hold, as the source has it. */
  public String getCondition() {
    return fields[0];
  }

  /** The line of the source file. */
  public int getLine() {
    return Integer.parseInt(fields[1]);
  }

  /** The source file. */
  public String getFile() {
    return fields[2];
  }

  /** The function that failed. */
  public String getFunction() {
    return fields[3];
  }

  /** What went wrong, for people. */
  public String getText() {
    return fields[4];
  }

  /** A number for some kinds of errors; 0 for all others. */
  public long getErrorCode() {
    return Long.parseLong(fields[5]);
  }

  @Override
  public String toString() {
    return getClass().getName() + ": " + getText();
  }
}

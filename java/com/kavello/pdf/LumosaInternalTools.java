package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.sdf.Doc;

/** For the makers of the library: this one has no log, and says so. */
public final class LumosaInternalTools {
  static {
    Library.load();
  }

  private LumosaInternalTools() {}

  /** Whether there is a log: never. */
  public static boolean isLogSystemAvailable() {
    return IsLogSystemAvailable();
  }

  /** Changes the settings of the log; false, as there is none. */
  public static boolean configureLogFromJsonString(String json) {
    requireNonNull(json);
    return ConfigureLogFromJsonString(json);
  }

  /** The settings of the log: none. */
  public static String getDefaultConfigFile() {
    return GetDefaultConfigFile();
  }

  /** Writes into the log. */
  public static void logMessage(int level, String message, String file) {
    requireNonNull(message);
    requireNonNull(file);
    LogMessage(level, message, file);
  }

  /** Writes into a part of the log. */
  public static void logStreamMessage(int level, String stream, String message, String file) {
    requireNonNull(stream);
    requireNonNull(message);
    requireNonNull(file);
    LogStreamMessage(level, stream, message, file);
  }

  /** Changes where the log is; false, as there is none. */
  public static boolean setLogLocation(String folder, String file) {
    requireNonNull(folder);
    requireNonNull(file);
    return SetLogLocation(folder, file);
  }

  /** Changes the name of the log; false, as there is none. */
  public static boolean setLogFileName(String file) {
    requireNonNull(file);
    return SetLogFileName(file);
  }

  /** Changes what a part of the log takes. */
  public static void setThresholdForLogStream(String stream, int level) {
    requireNonNull(stream);
    SetThresholdForLogStream(stream, level);
  }

  /** Changes what the log takes. */
  public static void setDefaultLogThreshold(int level) {
    SetDefaultLogThreshold(level);
  }

  /** Changes what it takes at most. */
  public static void setCutoffLogThreshold(int level) {
    SetCutoffLogThreshold(level);
  }

  /** Lets the log go somewhere; false, as there is none. */
  public static boolean enableLogBackend(int backend) {
    return EnableLogBackend(backend);
  }

  /** Ends that. */
  public static void disableLogBackend(int backend) {
    DisableLogBackend(backend);
  }

  /** Runs nothing, and says so as JSON. */
  public static String runUniversalConversionTests(String options) {
    requireNonNull(options);
    return RunUniversalConversionTests(options);
  }

  /** What the tiles of viewers take, as JSON. */
  public static String getPDFViewTileSummary() {
    return GetPDFViewTileSummary();
  }

  /** Whether the file of a document still has what the document knows of, and all of it can be read. */
  public static boolean checkDocIntegrity(Doc doc) {
    try (Lifetime use = doc.use()) {
      return CheckDocIntegrity(doc.handle());
    }
  }

  /** Sets who learns of noteworthy events, such as signs of damaged files, in the place of who did; null for nobody. */
  public static void setAnalyticsHandler(AnalyticsHandler handler) {
    SetAnalyticsHandler(handler);
  }

  /** Sets who learns of failed assertions: the library has none, so nobody does. */
  public static void setAssertHandler(Object handler) {}

  /** Sets who gets what is logged: nothing is. */
  public static void setLogMessageHandler(Object handler) {}

  private static native boolean IsLogSystemAvailable();
  private static native boolean ConfigureLogFromJsonString(String json);
  private static native String GetDefaultConfigFile();
  private static native void LogMessage(int level, String message, String file);
  private static native void LogStreamMessage(int level, String stream, String message, String file);
  private static native boolean SetLogLocation(String folder, String file);
  private static native boolean SetLogFileName(String file);
  private static native void SetThresholdForLogStream(String stream, int level);
  private static native void SetDefaultLogThreshold(int level);
  private static native void SetCutoffLogThreshold(int level);
  private static native boolean EnableLogBackend(int backend);
  private static native void DisableLogBackend(int backend);
  private static native String RunUniversalConversionTests(String options);
  private static native String GetPDFViewTileSummary();
  private static native boolean CheckDocIntegrity(long doc);
  private static native void SetAnalyticsHandler(Object handler);
}

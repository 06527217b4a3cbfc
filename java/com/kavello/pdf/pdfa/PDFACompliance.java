package com.kavello.pdf.pdfa;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/**
 * Checks a file for PDF/A, the profiles of PDF for archives, and makes it conform when that is wanted.
 *
 * <p>The whole work is done when the object is made. Its errors are those that the file had, also after a conversion.
 */
public final class PDFACompliance extends NativeObject implements AutoCloseable {
  /** No level. */
  public static final int NONE = 0;

  /** PDF/A-1a. */
  public static final int LEVEL_1A = 1;

  /** PDF/A-1b. */
  public static final int LEVEL_1B = 2;

  /** PDF/A-2a. */
  public static final int LEVEL_2A = 3;

  /** PDF/A-2b. */
  public static final int LEVEL_2B = 4;

  /** PDF/A-2u. */
  public static final int LEVEL_2U = 5;

  /** PDF/A-3a. */
  public static final int LEVEL_3A = 6;

  /** PDF/A-3b. */
  public static final int LEVEL_3B = 7;

  /** PDF/A-3u. */
  public static final int LEVEL_3U = 8;

  /** PDF/A-4. */
  public static final int LEVEL_4 = 9;

  /** PDF/A-4e. */
  public static final int LEVEL_4E = 10;

  /** PDF/A-4f. */
  public static final int LEVEL_4F = 11;

  /**
   * Checks or converts a file. The dictionary of options, which may be null, is told of in QOX_PDFACompliance.h.
   */
  public PDFACompliance(boolean convert, String filePath, Obj options) {
    this(create(convert, requireNonNull(filePath), options));
  }

  /** The same with the bytes of a file. */
  public PDFACompliance(boolean convert, byte[] file, Obj options) {
    this(create(convert, requireNonNull(file), options));
  }

  /**
   * The same without a dictionary: the password, which may be null, a level such as {@link #LEVEL_2B}, how many object
   * numbers are kept for an error (0 for all), and whether a check ends with the first one.
   */
  public PDFACompliance(
      boolean convert, String filePath, String password, int conformance, int maxRefObjs, boolean firstStop) {
    this(PDFAComplianceCreate(convert, requireNonNull(filePath), password, conformance, maxRefObjs, firstStop));
  }

  /** The same with the bytes of a file. */
  public PDFACompliance(
      boolean convert, byte[] file, String password, int conformance, int maxRefObjs, boolean firstStop) {
    this(PDFAComplianceCreate(convert, requireNonNull(file), password, conformance, maxRefObjs, firstStop));
  }

  private PDFACompliance(long handle) {
    super(new Lifetime(handle, PDFACompliance::Destroy), handle);
  }

  private static long create(boolean convert, String filePath, Obj options) {
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      return PDFAComplianceCreate(convert, filePath, NativeObject.handleOf(options));
    }
  }

  private static long create(boolean convert, byte[] file, Obj options) {
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      return PDFAComplianceCreate(convert, file, NativeObject.handleOf(options));
    }
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** How many kinds of errors the file had. */
  public synchronized int getErrorCount() {
    try (Lifetime use = use()) {
      return GetErrorCount(handle());
    }
  }

  /** The code of one of them, in ascending order. */
  public synchronized int getError(int index) {
    try (Lifetime use = use()) {
      return GetError(handle(), index);
    }
  }

  /** How many objects are known for an error. */
  public synchronized int getRefObjCount(int errorCode) {
    try (Lifetime use = use()) {
      return GetRefObjCount(handle(), errorCode);
    }
  }

  /** The number of one of them, in ascending order. */
  public synchronized int getRefObj(int errorCode, int index) {
    try (Lifetime use = use()) {
      return GetRefObj(handle(), errorCode, index);
    }
  }

  /** What a code stands for. */
  public static String getPDFAErrorMessage(int errorCode) {
    return GetPDFAErrorMessage(errorCode);
  }

  /** Saves the document; linearized files show their first page before the rest has arrived. */
  public synchronized void save(String filePath, boolean linearize) {
    requireNonNull(filePath);
    try (Lifetime use = use()) {
      Save(handle(), filePath, linearize);
    }
  }

  /** The same as bytes. */
  public synchronized byte[] save(boolean linearize) {
    try (Lifetime use = use()) {
      return Save(handle(), linearize);
    }
  }

  /** The level that a document claims to have; nobody checks whether it does. */
  public static int getDeclaredConformance(Doc doc) {
    try (Lifetime docUse = doc.use()) {
      return GetDeclaredConformance(doc.handle());
    }
  }

  private static native long PDFAComplianceCreate(boolean convert, String filePath, long options);

  private static native long PDFAComplianceCreate(boolean convert, byte[] file, long options);

  private static native long PDFAComplianceCreate(
      boolean convert, String filePath, String password, int conformance, int maxRefObjs, boolean firstStop);

  private static native long PDFAComplianceCreate(
      boolean convert, byte[] file, String password, int conformance, int maxRefObjs, boolean firstStop);

  private static native void Destroy(long compliance);

  private static native int GetErrorCount(long compliance);

  private static native int GetError(long compliance, int index);

  private static native int GetRefObjCount(long compliance, int errorCode);

  private static native int GetRefObj(long compliance, int errorCode, int index);

  private static native String GetPDFAErrorMessage(int errorCode);

  private static native void Save(long compliance, String filePath, boolean linearize);

  private static native byte[] Save(long compliance, boolean linearize);

  private static native int GetDeclaredConformance(long doc);
}

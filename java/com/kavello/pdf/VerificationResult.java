package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import java.util.Arrays;

/** What came out when a signature was checked. It stays good when its document is closed. */
public final class VerificationResult extends NativeObject implements AutoCloseable {
  public static final int DOCUMENT_NO_ERROR = 0;
  public static final int DOCUMENT_CORRUPT = 1;
  public static final int DOCUMENT_NOT_SIGNED = 2;
  public static final int DOCUMENT_BYTE_RANGES_CORRUPT = 3;
  public static final int DOCUMENT_CONTENTS_CORRUPT = 4;

  /** Are the bytes those that were signed? */
  public static final int DIGEST_INCORRECT = 0;
  public static final int DIGEST_CORRECT = 1;
  public static final int DIGEST_CHECK_DISABLED = 2;

  /** By an algorithm that can be cheated. */
  public static final int DIGEST_CORRECT_BUT_WEAK = 3;
  public static final int DIGEST_NO_STATUS = 4;
  public static final int DIGEST_UNKNOWN_ENCODING = 5;
  public static final int DIGEST_UNSUPPORTED = 6;

  /** Do we know who signed? */
  public static final int TRUST_ESTABLISHED = 0;
  public static final int TRUST_NOT_ESTABLISHED = 1;
  public static final int TRUST_CHECK_DISABLED = 2;
  public static final int TRUST_NO_STATUS = 3;
  public static final int TRUST_UNSUPPORTED = 4;

  /** Was the document changed since, and did the signature allow it? */
  public static final int CHANGES_DISALLOWED = 0;
  public static final int CHANGES_ALLOWED = 1;
  public static final int CHANGES_NONE = 2;
  public static final int CHANGES_CHECK_DISABLED = 3;
  public static final int CHANGES_NO_STATUS = 4;
  public static final int CHANGES_UNSUPPORTED = 5;

  /** Which time a signer must have been trusted at. By the signer's clock. */
  public static final int TRUST_TIME_OF_SIGNING = 0;

  /** By a time stamp in the signature. */
  public static final int TRUST_TIME_OF_TIMESTAMP = 1;
  public static final int TRUST_TIME_NOW = 2;
  public static final int DISALLOWED_CHANGE_FORM_FILLED = 0;
  public static final int DISALLOWED_CHANGE_SIGNED = 1;
  public static final int DISALLOWED_CHANGE_PAGE_TEMPLATE_INSTANTIATED = 2;

  /** Created, updated or deleted. */
  public static final int DISALLOWED_CHANGE_ANNOTATION = 3;
  public static final int DISALLOWED_CHANGE_OTHER = 4;
  public static final int DISALLOWED_CHANGE_UNKNOWN = 5;

  private final Lifetime document;

  private VerificationResult(long handle, Lifetime document) {
    super(new Lifetime(handle, VerificationResult::Destroy), handle);
    this.document = document;
  }

  /** For the classes of the library: null for none. */
  public static VerificationResult of(long handle, Lifetime document) {
    return handle == 0 ? null : new VerificationResult(handle, document);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether nothing is wrong. Also true for a field that nobody has signed. */
  public boolean getVerificationStatus() {
    try (Lifetime use = use()) {
      return GetVerificationStatus(handle());
    }
  }

  /** {@link #DOCUMENT_NO_ERROR} and so on. */
  public int getDocumentStatus() {
    try (Lifetime use = use()) {
      return GetDocumentStatus(handle());
    }
  }

  /** {@link #DIGEST_CORRECT} and so on. */
  public int getDigestStatus() {
    try (Lifetime use = use()) {
      return GetDigestStatus(handle());
    }
  }

  /** {@link #TRUST_ESTABLISHED} and so on. */
  public int getTrustStatus() {
    try (Lifetime use = use()) {
      return GetTrustStatus(handle());
    }
  }

  /** {@link #CHANGES_ALLOWED} and so on. */
  public int getPermissionsStatus() {
    try (Lifetime use = use()) {
      return GetPermissionsStatus(handle());
    }
  }

  /** The same for people to read. */
  public String getDocumentStatusAsString() {
    try (Lifetime use = use()) {
      return GetDocumentStatusAsString(handle());
    }
  }

  /** The same for people to read. */
  public String getDigestStatusAsString() {
    try (Lifetime use = use()) {
      return GetDigestStatusAsString(handle());
    }
  }

  /** The same for people to read. */
  public String getTrustStatusAsString() {
    try (Lifetime use = use()) {
      return GetTrustStatusAsString(handle());
    }
  }

  /** The same for people to read. */
  public String getPermissionsStatusAsString() {
    try (Lifetime use = use()) {
      return GetPermissionsStatusAsString(handle());
    }
  }

  /** The field with the signature. */
  public DigitalSignatureField getDigitalSignatureField() {
    try (Lifetime use = use(); Lifetime documentUse = document.use()) {
      return DigitalSignatureField.ofDict(documentUse, GetDigitalSignatureField(handle()));
    }
  }

  /** How the digest was made: {@link com.kavello.crypto.DigestAlgorithm#SHA256} and so on. */
  public int getDigestAlgorithm() {
    try (Lifetime use = use()) {
      return GetDigestAlgorithm(handle());
    }
  }

  /** Later changes that the signature forbids. */
  public DisallowedChange[] getDisallowedChanges() {
    try (Lifetime use = use()) {
      return Arrays.stream(GetDisallowedChanges(handle()))
          .mapToObj(element -> DisallowedChange.of(element))
          .toArray(DisallowedChange[]::new);
    }
  }

  /** What the signature has that the library can't check. */
  public String[] getUnsupportedFeatures() {
    try (Lifetime use = use()) {
      return GetUnsupportedFeatures(handle());
    }
  }

  /** Whether trust was checked. */
  public boolean hasTrustVerificationResult() {
    try (Lifetime use = use()) {
      return HasTrustVerificationResult(handle());
    }
  }

  /** What came out of that; throws when it was not checked. */
  public TrustVerificationResult getTrustVerificationResult() {
    try (Lifetime use = use()) {
      return TrustVerificationResult.of(GetTrustVerificationResult(handle()));
    }
  }

  private static native boolean GetVerificationStatus(long result);
  private static native int GetDocumentStatus(long result);
  private static native int GetDigestStatus(long result);
  private static native int GetTrustStatus(long result);
  private static native int GetPermissionsStatus(long result);
  private static native String GetDocumentStatusAsString(long result);
  private static native String GetDigestStatusAsString(long result);
  private static native String GetTrustStatusAsString(long result);
  private static native String GetPermissionsStatusAsString(long result);
  private static native long GetDigitalSignatureField(long result);
  private static native int GetDigestAlgorithm(long result);
  private static native long[] GetDisallowedChanges(long result);
  private static native String[] GetUnsupportedFeatures(long result);
  private static native boolean HasTrustVerificationResult(long result);
  private static native long GetTrustVerificationResult(long result);
  private static native void Destroy(long result);
}

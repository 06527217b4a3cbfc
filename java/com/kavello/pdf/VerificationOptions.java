package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.crypto.X509Certificate;
import com.kavello.fdf.FDFDoc;

/**
 * How signatures are checked, and whose are trusted.
 *
 * <p>A certificate is trusted by its flags: signers below one with 0x61 are, and with 0x63 also those who certify
 * documents. Others only help to find out who vouches for whom. New options trust one authority for documents.
 */
public final class VerificationOptions extends NativeObject implements AutoCloseable {
  /** Believes the clocks of signers, and accepts SHA-1 and short keys. */
  public static final int COMPATIBILITY_AND_ARCHIVING = 0;

  /** Doesn't, and takes warnings for errors. */
  public static final int MAXIMUM = 1;

  /** Options for one of the levels above. */
  public VerificationOptions(int securityLevel) {
    this(Create(securityLevel));
  }

  private VerificationOptions(long handle) {
    super(new Lifetime(handle, VerificationOptions::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Trusts signers below this certificate, which is in DER or PEM. Data that are none change nothing. */
  public synchronized void addTrustedCertificate(byte[] data) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      AddTrustedCertificate(handle(), data);
    }
  }

  /** Trusts a certificate as far as its flags say. */
  public synchronized void addTrustedCertificate(byte[] data, int flags) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      AddTrustedCertificateFlags(handle(), data, flags);
    }
  }

  /** The same with a file. */
  public synchronized void addTrustedCertificate(String path, int flags) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      AddTrustedCertificateStringFlags(handle(), path, flags);
    }
  }

  /** Knows all certificates of a PKCS #7 file. They have no flags. */
  public synchronized void addTrustedCertificates(byte[] data) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      AddTrustedCertificates(handle(), data);
    }
  }

  /** Trusts the contacts that a viewer has exported, with the flags that the file gives. */
  public synchronized void loadTrustList(FDFDoc fdf) {
    try (Lifetime use = use(); Lifetime fdfUse = fdf.use()) {
      LoadTrustList(handle(), fdf.handle());
    }
  }

  /** How many certificates are known. */
  public synchronized int getTrustedCertificateCount() {
    try (Lifetime use = use()) {
      return GetTrustedCertificateCount(handle());
    }
  }

  /** One of them, from 0. */
  public synchronized X509Certificate getTrustedCertificate(int index) {
    try (Lifetime use = use()) {
      return X509Certificate.of(GetTrustedCertificate(handle(), index));
    }
  }

  /** Whether it is checked what was changed later; so at first, as the following two. */
  public synchronized void enableModificationVerification(boolean on) {
    try (Lifetime use = use()) {
      EnableModificationVerification(handle(), on);
    }
  }

  /** Whether it is checked that the bytes are those that were signed. */
  public synchronized void enableDigestVerification(boolean on) {
    try (Lifetime use = use()) {
      EnableDigestVerification(handle(), on);
    }
  }

  /** Whether it is checked who signed them. */
  public synchronized void enableTrustVerification(boolean on) {
    try (Lifetime use = use()) {
      EnableTrustVerification(handle(), on);
    }
  }

  /** Whether servers are asked for lists of revoked certificates, when neither the signature nor the document tells. */
  public synchronized void enableOnlineCRLRevocationChecking(boolean on) {
    try (Lifetime use = use()) {
      EnableOnlineCRLRevocationChecking(handle(), on);
    }
  }

  /** Whether servers are asked about single certificates; so at first. */
  public synchronized void enableOnlineOCSPRevocationChecking(boolean on) {
    try (Lifetime use = use()) {
      EnableOnlineOCSPRevocationChecking(handle(), on);
    }
  }

  /** Both of these. */
  public synchronized void enableOnlineRevocationChecking(boolean on) {
    try (Lifetime use = use()) {
      EnableOnlineRevocationChecking(handle(), on);
    }
  }

  /** How long each of them may take, in milliseconds. */
  public synchronized void setRevocationTimeout(int milliseconds) {
    try (Lifetime use = use()) {
      SetRevocationTimeout(handle(), milliseconds);
    }
  }

  /** The same with a file. */
  public synchronized void addTrustedCertificate(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      AddTrustedCertificateString(handle(), path);
    }
  }

  private static native long Create(int securityLevel);
  private static native void Destroy(long options);
  private static native void AddTrustedCertificate(long options, byte[] certificate);
  private static native void AddTrustedCertificateFlags(long options, byte[] data, int flags);
  private static native void AddTrustedCertificateStringFlags(long options, String path, int flags);
  private static native void AddTrustedCertificates(long options, byte[] data);
  private static native void LoadTrustList(long options, long fdf);
  private static native int GetTrustedCertificateCount(long options);
  private static native long GetTrustedCertificate(long options, int index);
  private static native void EnableModificationVerification(long options, boolean on);
  private static native void EnableDigestVerification(long options, boolean on);
  private static native void EnableTrustVerification(long options, boolean on);
  private static native void EnableOnlineCRLRevocationChecking(long options, boolean on);
  private static native void EnableOnlineOCSPRevocationChecking(long options, boolean on);
  private static native void EnableOnlineRevocationChecking(long options, boolean on);
  private static native void SetRevocationTimeout(long options, int milliseconds);
  private static native void AddTrustedCertificateString(long options, String path);
}

package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.ByteRange;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.common.Uses;
import com.kavello.crypto.AlgorithmIdentifier;
import com.kavello.crypto.ObjectIdentifier;
import com.kavello.crypto.X509Certificate;
import com.kavello.sdf.Obj;
import java.util.Arrays;

/**
 * A form field for a signature: how a document is signed, and what the signature says.
 *
 * <p>A document is signed while it is saved: a method named ...OnNextSave prepares the field, and the next save fills
 * in the signature, one a save. Documents that are signed already must be saved with {@link
 * com.kavello.sdf.SDFDoc#INCREMENTAL}: any other save makes their signatures invalid.
 */
public final class DigitalSignatureField extends NativeObject implements AutoCloseable {
  /** How a signature is encoded, by the name in its /SubFilter. */
  public static final int X509_RSASHA1 = 0;

  /** The usual one. */
  public static final int PKCS7_DETACHED = 1;
  public static final int PKCS7_SHA1 = 2;

  /** The same with the signer's certificate named in it. */
  public static final int CADES_DETACHED = 3;

  /** A time stamp of the whole document. */
  public static final int RFC3161 = 4;
  public static final int SUB_FILTER_UNKNOWN = 5;
  public static final int SUB_FILTER_ABSENT = 6;

  /** What may be done to a signed document. */
  public static final int NO_CHANGES_ALLOWED = 1;
  public static final int FORM_FILLING_SIGNING_ALLOWED = 2;
  public static final int ANNOTATING_FORM_FILLING_SIGNING_ALLOWED = 3;

  /** Of documents without signatures. */
  public static final int UNRESTRICTED = 4;
  public static final int LOCK_ALL = 0;
  public static final int LOCK_THESE = 1;
  public static final int LOCK_OTHERS = 2;

  private DigitalSignatureField(long handle, Lifetime... needs) {
    super(new Lifetime(handle, DigitalSignatureField::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no field. */
  public static DigitalSignatureField of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new DigitalSignatureField(handle, needs);
  }

  /** For the classes of the library: the field of a dictionary. */
  public static DigitalSignatureField ofDict(Lifetime document, long dict) {
    try (Field field = Field.ofDict(document, dict)) {
      return new DigitalSignatureField(field);
    }
  }

  /** Takes a form field for one; throws when it is of another type. */
  public DigitalSignatureField(Field field) {
    this(create(field), field.needs());
  }

  private static long create(Field field) {
    try (Lifetime use = field.use()) {
      return Create(field.handle());
    }
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** The dictionary of the field. */
  public Obj getSDFObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetSDFObj(handle()));
    }
  }

  /** Whether it is signed, or the next save signs it. */
  public boolean hasCryptographicSignature() {
    try (Lifetime use = use()) {
      return HasCryptographicSignature(handle());
    }
  }

  /** Whether the signature shows on a page. */
  public boolean hasVisibleAppearance() {
    try (Lifetime use = use()) {
      return HasVisibleAppearance(handle());
    }
  }

  /** How the signature is encoded: {@link #PKCS7_DETACHED} and so on. This and the following need a signature. */
  public int getSubFilter() {
    try (Lifetime use = use()) {
      return GetSubFilter(handle());
    }
  }

  /** Who signed, as the signature says; empty when it does not. */
  public String getSignatureName() {
    try (Lifetime use = use()) {
      return GetSignatureName(handle());
    }
  }

  /** Where. */
  public String getLocation() {
    try (Lifetime use = use()) {
      return GetLocation(handle());
    }
  }

  /** Why. */
  public String getReason() {
    try (Lifetime use = use()) {
      return GetReason(handle());
    }
  }

  /** How to reach the signer. */
  public String getContactInfo() {
    try (Lifetime use = use()) {
      return GetContactInfo(handle());
    }
  }

  /** When, by the signer's clock. The year is 0 when it is not said. */
  public Date getSigningTime() {
    try (Lifetime use = use()) {
      return Date.take(GetSigningTime(handle()));
    }
  }

  /** How many certificates stand beside the signature, which only old ones have. */
  public int getCertCount() {
    try (Lifetime use = use()) {
      return GetCertCount(handle());
    }
  }

  /** One of them in DER. */
  public byte[] getCert(int index) {
    try (Lifetime use = use()) {
      return GetCert(handle(), index);
    }
  }

  /** Whether the signature certifies its document: then it is the first one, and says what may be changed. */
  public boolean isCertification() {
    try (Lifetime use = use()) {
      return IsCertification(handle());
    }
  }

  /** How to reach the signer. This and the following two are for a field that the next save signs. */
  public void setContactInfo(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetContactInfo(handle(), text);
    }
  }

  /** Where it is signed. */
  public void setLocation(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetLocation(handle(), text);
    }
  }

  /** Why. */
  public void setReason(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetReason(handle(), text);
    }
  }

  /**
   * What may be changed afterwards: {@link #NO_CHANGES_ALLOWED} and so on. This and the fields that are locked come
   * before what prepares the field.
   */
  public void setDocumentPermissions(int permissions) {
    try (Lifetime use = use()) {
      SetDocumentPermissions(handle(), permissions);
    }
  }

  /** What the signature allows to change. */
  public int getDocumentPermissions() {
    try (Lifetime use = use()) {
      return GetDocumentPermissions(handle());
    }
  }

  /** Which fields can't be changed afterwards: {@link #LOCK_THESE} or {@link #LOCK_OTHERS}, by their full names. */
  public void setFieldPermissions(int action, String[] names) {
    requireNonNull(names);
    try (Lifetime use = use()) {
      SetFieldPermissions(handle(), action, names);
    }
  }

  /** The same for {@link #LOCK_ALL}. */
  public void setFieldPermissions(int action) {
    try (Lifetime use = use()) {
      SetFieldPermissions(handle(), action);
    }
  }

  /** The full names of the fields that can't be changed. */
  public String[] getLockedFields() {
    try (Lifetime use = use()) {
      return GetLockedFields(handle());
    }
  }

  /** Whether a signature forbids to change this very field. */
  public boolean isLockedByDigitalSignature() {
    try (Lifetime use = use()) {
      return IsLockedByDigitalSignature(handle());
    }
  }

  /** Lets the next save sign the field with a PKCS #12 file. */
  public void signOnNextSave(String keyFile, String password) {
    requireNonNull(keyFile);
    requireNonNull(password);
    try (Lifetime use = use()) {
      SignOnNextSave(handle(), keyFile, password);
    }
  }

  /** The same with the bytes of such a file. */
  public void signOnNextSave(byte[] keyFile, String password) {
    requireNonNull(keyFile);
    requireNonNull(password);
    try (Lifetime use = use()) {
      SignOnNextSave(handle(), keyFile, password);
    }
  }

  /** The same with a handler that was added to the document. */
  public void signOnNextSave(long handler) {
    try (Lifetime use = use()) {
      SignOnNextSaveWithCustomHandler(handle(), handler);
    }
  }

  /** Lets the next save certify the document, which must not have signatures yet. */
  public void certifyOnNextSave(String keyFile, String password) {
    requireNonNull(keyFile);
    requireNonNull(password);
    try (Lifetime use = use()) {
      CertifyOnNextSave(handle(), keyFile, password);
    }
  }

  /** The same with the bytes of a PKCS #12 file. */
  public void certifyOnNextSave(byte[] keyFile, String password) {
    requireNonNull(keyFile);
    requireNonNull(password);
    try (Lifetime use = use()) {
      CertifyOnNextSave(handle(), keyFile, password);
    }
  }

  /** The same with a handler that was added to the document. */
  public void certifyOnNextSave(long handler) {
    try (Lifetime use = use()) {
      CertifyOnNextSaveWithCustomHandler(handle(), handler);
    }
  }

  /**
   * How the field wants to be signed: {@link #PKCS7_DETACHED} or {@link #CADES_DETACHED}. A handler that can't do
   * what is mandatory refuses.
   */
  public void useSubFilter(int encoding, boolean makeMandatory) {
    try (Lifetime use = use()) {
      UseSubFilter(handle(), encoding, makeMandatory);
    }
  }

  /** By which digest: {@link com.kavello.crypto.DigestAlgorithm#SHA256} and so on. */
  public void setPreferredDigestAlgorithm(int digest, boolean makeMandatory) {
    try (Lifetime use = use()) {
      SetPreferredDigestAlgorithm(handle(), digest, makeMandatory);
    }
  }

  /** Takes the signature and its appearance away, also from a field that is only prepared. */
  public void clearSignature() {
    try (Lifetime use = use()) {
      ClearSignature(handle());
    }
  }

  /** Checks the signature. An unsaved change of the document does not count. */
  public VerificationResult verify(VerificationOptions options) {
    try (Lifetime use = use(); Lifetime optionsUse = options.use()) {
      return VerificationResult.of(Verify(handle(), options.handle()), lifetime());
    }
  }

  /**
   * Keeps in the document what proved that the certificates were not revoked: the signature can then be checked without
   * the network, also when they have expired. The result must be that of a check without any fault. False when the
   * proof is not complete. Save the document with {@link com.kavello.sdf.SDFDoc#INCREMENTAL} afterwards.
   */
  public boolean enableLTVOfflineVerification(VerificationResult verification) {
    try (Lifetime use = use(); Lifetime verificationUse = verification.use()) {
      return EnableLTVOfflineVerification(handle(), verification.handle());
    }
  }

  /** The certificate of the signer, trusted or not. */
  public X509Certificate getSignerCertFromCMS() {
    try (Lifetime use = use()) {
      return X509Certificate.of(GetSignerCertFromCMS(handle()));
    }
  }

  /** The certificates of the signature as paths, from the signer to who may have certified him. */
  public X509Certificate[][] getCertPathsFromCMS() {
    try (Lifetime use = use()) {
      X509Certificate[][] paths = new X509Certificate[GetCertPathsFromCMSGetSize(handle())][];
      for (int i = 0; i < paths.length; i++) {
        paths[i] = Arrays.stream(GetCertPathsFromCMS(handle(), i))
                       .mapToObj(X509Certificate::of)
                       .toArray(X509Certificate[]::new);
      }
      return paths;
    }
  }

  /** The bytes of the saved file that the signature covers. */
  public ByteRange[] getByteRanges() {
    try (Lifetime use = use()) {
      return GetByteRanges(handle());
    }
  }

  /** Lets an authority stamp the document when it is next saved. The options say whether to trust it. */
  public void timestampOnNextSave(TimestampingConfiguration configuration, VerificationOptions options) {
    try (Lifetime use = use(); Lifetime configurationUse = configuration.use(); Lifetime optionsUse = options.use()) {
      TimestampOnNextSave(handle(), configuration.handle(), options.handle());
    }
  }

  /**
   * Has an authority stamp the signature. The data of the result are the signature with its stamp, for {@link
   * PDFDoc#saveCustomSignature}.
   */
  public TimestampingResult generateContentsWithEmbeddedTimestamp(
      TimestampingConfiguration configuration, VerificationOptions options) {
    try (Lifetime use = use(); Lifetime configurationUse = configuration.use(); Lifetime optionsUse = options.use()) {
      return TimestampingResult.of(
          GenerateContentsWithEmbeddedTimestamp(handle(), configuration.handle(), options.handle()));
    }
  }

  /**
   * Prepares the field for a signature of so many bytes that is made elsewhere. The name becomes that of its handler.
   */
  public void createSigDictForCustomSigning(String filterName, int encoding, int size) {
    requireNonNull(filterName);
    try (Lifetime use = use()) {
      CreateSigDictForCustomSigning(handle(), filterName, encoding, size);
    }
  }

  /** The same for a certification. */
  public void createSigDictForCustomCertification(String filterName, int encoding, int size) {
    requireNonNull(filterName);
    try (Lifetime use = use()) {
      CreateSigDictForCustomCertification(handle(), filterName, encoding, size);
    }
  }

  /** Tells when it is signed. */
  public void setSigDictTimeOfSigning(Date date) {
    try (Lifetime use = use(); Record dateRecord = date.record()) {
      SetSigDictTimeOfSigning(handle(), dateRecord.handle());
    }
  }

  /** The digest of the bytes that the signature covers. */
  public byte[] calculateDigest(int type) {
    try (Lifetime use = use()) {
      return CalculateDigest(handle(), type);
    }
  }

  /** The attributes that are to be signed: the digest, and further ones in DER. */
  public static byte[] generateCMSSignedAttributes(byte[] digest, byte[] more) {
    requireNonNull(digest);
    requireNonNull(more);
    return GenerateCMSSignedAttributes(digest, more);
  }

  /** A further one, which names the signer's certificate. {@link #CADES_DETACHED} demands it. */
  public static byte[] generateESSSigningCertPAdESAttribute(X509Certificate signer, int type) {
    try (Lifetime signerUse = signer.use()) {
      return GenerateESSSigningCertPAdESAttribute(signer.handle(), type);
    }
  }

  /**
   * The whole signature, from the value that the attributes were signed with. The chain are the certificates above the
   * signer's.
   */
  public static byte[] generateCMSSignature(X509Certificate signer, X509Certificate[] chain,
      ObjectIdentifier digestAlgorithm, ObjectIdentifier signatureAlgorithm, byte[] signature,
      byte[] signedAttributes) {
    requireNonNull(signature);
    requireNonNull(signedAttributes);
    try (Lifetime signerUse = signer.use(); Uses chainUses = new Uses(chain);
         Lifetime digestAlgorithmUse = digestAlgorithm.use();
         Lifetime signatureAlgorithmUse = signatureAlgorithm.use()) {
      return GenerateCMSSignature(signer.handle(), chainUses.handles(), digestAlgorithm.handle(),
          signatureAlgorithm.handle(), signature, signedAttributes);
    }
  }

  /** The same for algorithms with parameters. The options may be null. */
  public static byte[] generateCMSSignature(X509Certificate signer, X509Certificate[] chain,
      AlgorithmIdentifier digestAlgorithm, AlgorithmIdentifier signatureAlgorithm, byte[] signature,
      byte[] signedAttributes, CMSSignatureOptions options) {
    requireNonNull(signature);
    requireNonNull(signedAttributes);
    try (Lifetime signerUse = signer.use(); Uses chainUses = new Uses(chain);
         Lifetime digestAlgorithmUse = digestAlgorithm.use(); Lifetime signatureAlgorithmUse = signatureAlgorithm.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      return GenerateCMSSignatureWithAlgoId(signer.handle(), chainUses.handles(), digestAlgorithm.handle(),
          signatureAlgorithm.handle(), signature, signedAttributes, handleOf(options));
    }
  }

  /** The whole signature of a digest with a PKCS #12 file. In PAdES mode it names the signer's certificate. */
  public static byte[] signDigest(byte[] digest, String keyFile, String password, boolean padesMode, int type) {
    requireNonNull(digest);
    requireNonNull(keyFile);
    requireNonNull(password);
    return SignDigestPath(digest, keyFile, password, padesMode, type);
  }

  /** The same with the bytes of such a file. */
  public static byte[] signDigest(byte[] digest, byte[] keyFile, String password, boolean padesMode, int type) {
    requireNonNull(digest);
    requireNonNull(keyFile);
    requireNonNull(password);
    return SignDigestBuffer(digest, keyFile, password, padesMode, type);
  }

  /**
   * Writes what signing and checking signatures do into a file, until the program ends. False when there is such a file
   * already: that one stays.
   */
  public static boolean setDigSigLogFilename(String path) {
    requireNonNull(path);
    return SetDigSigLogFilename(path);
  }

  private static native long Create(long field);
  private static native long GetSDFObj(long field);
  private static native boolean HasCryptographicSignature(long field);
  private static native boolean HasVisibleAppearance(long field);
  private static native int GetSubFilter(long field);
  private static native String GetSignatureName(long field);
  private static native String GetLocation(long field);
  private static native String GetReason(long field);
  private static native String GetContactInfo(long field);
  private static native long GetSigningTime(long field);
  private static native int GetCertCount(long field);
  private static native byte[] GetCert(long field, int index);
  private static native boolean IsCertification(long field);
  private static native void SetContactInfo(long field, String text);
  private static native void SetLocation(long field, String text);
  private static native void SetReason(long field, String text);
  private static native void SetDocumentPermissions(long field, int permissions);
  private static native int GetDocumentPermissions(long field);
  private static native void SetFieldPermissions(long field, int action, String[] names);
  private static native void SetFieldPermissions(long field, int action);
  private static native String[] GetLockedFields(long field);
  private static native boolean IsLockedByDigitalSignature(long field);
  private static native void SignOnNextSave(long field, String keyFile, String password);
  private static native void SignOnNextSave(long field, byte[] keyFile, String password);
  private static native void SignOnNextSaveWithCustomHandler(long field, long handler);
  private static native void CertifyOnNextSave(long field, String keyFile, String password);
  private static native void CertifyOnNextSave(long field, byte[] keyFile, String password);
  private static native void CertifyOnNextSaveWithCustomHandler(long field, long handler);
  private static native void UseSubFilter(long field, int encoding, boolean makeMandatory);
  private static native void SetPreferredDigestAlgorithm(long field, int digest, boolean makeMandatory);
  private static native void ClearSignature(long field);
  private static native long Verify(long field, long options);
  private static native boolean EnableLTVOfflineVerification(long field, long verification);
  private static native long GetSignerCertFromCMS(long field);
  private static native int GetCertPathsFromCMSGetSize(long field);
  private static native long[] GetCertPathsFromCMS(long field, int path);
  private static native ByteRange[] GetByteRanges(long field);
  private static native void TimestampOnNextSave(long field, long configuration, long options);
  private static native long GenerateContentsWithEmbeddedTimestamp(long field, long configuration, long options);
  private static native void CreateSigDictForCustomSigning(long field, String filterName, int encoding, int size);
  private static native void CreateSigDictForCustomCertification(long field, String filterName, int encoding, int size);
  private static native void SetSigDictTimeOfSigning(long field, long date);
  private static native byte[] CalculateDigest(long field, int type);
  private static native byte[] GenerateCMSSignedAttributes(byte[] digest, byte[] more);
  private static native byte[] GenerateESSSigningCertPAdESAttribute(long signer, int type);
  private static native byte[] GenerateCMSSignature(long signer, long[] chain, long digestAlgorithm,
      long signatureAlgorithm, byte[] signature, byte[] signedAttributes);
  private static native byte[] GenerateCMSSignatureWithAlgoId(long signer, long[] chain, long digestAlgorithm,
      long signatureAlgorithm, byte[] signature, byte[] signedAttributes, long options);
  private static native byte[] SignDigestPath(
      byte[] digest, String keyFile, String password, boolean padesMode, int type);
  private static native byte[] SignDigestBuffer(
      byte[] digest, byte[] keyFile, String password, boolean padesMode, int type);
  private static native boolean SetDigSigLogFilename(String path);
  private static native void Destroy(long field);
}

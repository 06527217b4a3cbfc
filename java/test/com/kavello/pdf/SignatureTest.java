package com.kavello.pdf;

import static org.junit.Assert.assertArrayEquals;
import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertFalse;
import static org.junit.Assert.assertNull;
import static org.junit.Assert.assertSame;
import static org.junit.Assert.assertThrows;
import static org.junit.Assert.assertTrue;

import com.kavello.common.ByteRange;
import com.kavello.crypto.DigestAlgorithm;
import com.kavello.crypto.ObjectIdentifier;
import com.kavello.crypto.X509Certificate;
import com.kavello.sdf.SDFDoc;
import java.io.ByteArrayOutputStream;
import org.junit.BeforeClass;
import org.junit.Test;

public class SignatureTest {
  private static String key;

  @BeforeClass
  public static void start() throws Exception {
    Lumosa.initialize();
    key = KeyFile.getPath();
  }

  private static byte[] sign() {
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf")) {
      DigitalSignatureField field = doc.createDigitalSignatureField("Owner");
      field.certifyOnNextSave(key, KeyFile.PASSWORD);
      field.setReason("Ernte 🌱");
      return doc.save(SDFDoc.INCREMENTAL);
    }
  }

  @Test
  public void aSignatureTellsWhoMadeItAndWhetherItHolds() {
    byte[] signed = sign();
    VerificationResult result;
    try (PDFDoc doc = new PDFDoc(signed);
         VerificationOptions options = new VerificationOptions(VerificationOptions.MAXIMUM)) {
      DigitalSignatureField field = doc.getDigitalSignatureFieldIterator().next();
      assertEquals("Ernte 🌱", field.getReason());
      assertTrue(field.isCertification());
      ByteRange[] ranges = field.getByteRanges();
      assertEquals(0, ranges[0].getStartOffset());
      assertEquals(signed.length, ranges[1].getEndOffset());
      options.enableOnlineRevocationChecking(false);
      assertEquals(2, doc.verifySignedDigitalSignatures(options)); // nobody vouches for the signer
      X509Certificate signer = field.getSignerCertFromCMS();
      assertArrayEquals(new String[] {"Ada Gärtner"},
          signer.getSubjectField().getStringValuesForAttribute(ObjectIdentifier.create(2, 5, 4, 3)));
      options.addTrustedCertificate(signer.getData(), 0x63);
      result = field.verify(options);
      assertTrue(result.getTrustVerificationResult().getResultString(), result.getVerificationStatus());
      assertEquals(field.getSDFObj(), result.getDigitalSignatureField().getSDFObj());
      assertEquals(1, field.getCertPathsFromCMS().length);
    }
    assertEquals(VerificationResult.DIGEST_CORRECT, result.getDigestStatus()); // also without its document
    assertThrows(IllegalStateException.class, result::getDigitalSignatureField);
    signed[signed.length / 3] ^= 1;
    try (PDFDoc doc = new PDFDoc(signed); VerificationOptions options = new VerificationOptions(0)) {
      assertEquals(1, doc.verifySignedDigitalSignatures(options));
    }
  }

  /** Signs with the key file after all, but by its own means. */
  private static final class Handler implements SignatureHandler {
    private final ByteArrayOutputStream data = new ByteArrayOutputStream();
    RuntimeException failure;

    @Override
    public String getName() {
      return "Adobe.PPKLite";
    }

    @Override
    public void appendData(byte[] more) {
      data.writeBytes(more);
    }

    @Override
    public boolean reset() {
      data.reset();
      return true;
    }

    @Override
    public byte[] createSignature() {
      if (failure != null) throw failure;
      byte[] digest = DigestAlgorithm.calculateDigest(DigestAlgorithm.SHA256, data.toByteArray());
      return DigitalSignatureField.signDigest(digest, key, KeyFile.PASSWORD, false, DigestAlgorithm.SHA256);
    }
  }

  @Test
  public void aProgramSignsByItsOwnMeans() {
    Handler handler = new Handler();
    byte[] signed;
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf")) {
      long number = doc.addSignatureHandler(handler);
      assertSame(handler, doc.getSignatureHandler(number));
      doc.createDigitalSignatureField("Owner").signOnNextSave(number);
      handler.failure = new IllegalArgumentException("no card");
      assertSame(handler.failure, assertThrows(IllegalArgumentException.class, () -> doc.save(0)));
      handler.failure = null;
      signed = doc.save(0);
      assertSame(handler, doc.removeSignatureHandler(number));
      assertNull(doc.removeSignatureHandler(number));
    }
    try (PDFDoc doc = new PDFDoc(signed); VerificationOptions options = new VerificationOptions(0)) {
      options.enableTrustVerification(false);
      VerificationResult result = doc.getDigitalSignatureFieldIterator().next().verify(options);
      assertEquals(VerificationResult.DIGEST_CORRECT, result.getDigestStatus());
      assertFalse(result.hasTrustVerificationResult());
    }
  }
}

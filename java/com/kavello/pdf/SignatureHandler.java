package com.kavello.pdf;

/**
 * Signs documents in a program's own way, for instance with a key on a card: see {@link PDFDoc#addSignatureHandler}.
 *
 * <p>When a document is saved that it signs, it is reset, gets all bytes that the signature covers, is asked for the
 * signature, and is reset again, all on the thread that saves. What it throws ends the save.
 *
 * <p>For other programs, the signature must tell how it is encoded: once the field is prepared, put the name "SubFilter",
 * such as "adbe.pkcs7.detached", into the dictionary that is its value.
 */
public interface SignatureHandler {
  /** The name that the signature tells as that of its handler, such as "Adobe.PPKLite". */
  String getName();

  /** Takes the next bytes. */
  void appendData(byte[] data);

  /** Forgets all bytes; false when it can't start again. */
  boolean reset();

  /** The signature of the bytes: see {@link DigitalSignatureField#signDigest}. */
  byte[] createSignature();
}

package com.kavello.sdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * What encrypts a document: with which cipher, passwords and rights.
 *
 * <p>Once a document has taken a handler over, ask that for it.
 */
public class SecurityHandler extends NativeObject implements AutoCloseable {
  public static final int RC4_40 = 1;
  public static final int RC4_128 = 2;
  public static final int AES_128 = 3;
  public static final int AES_256 = 4;

  /** Everything. */
  public static final int PERMISSION_OWNER = 1;

  /** Open the document: asks for a password that fits. */
  public static final int PERMISSION_OPEN = 2;

  /** Change it in other ways than those below. */
  public static final int PERMISSION_MODIFY = 3;
  public static final int PERMISSION_PRINT = 4;

  /** Print in full quality. */
  public static final int PERMISSION_PRINT_HIGH = 5;

  /** Copy text and graphics. */
  public static final int PERMISSION_EXTRACT = 6;

  /** Annotate, and fill in forms. */
  public static final int PERMISSION_ANNOTATE = 7;

  /** Fill in forms, and sign. */
  public static final int PERMISSION_FILL_IN = 8;

  /** Extract text for people who can't see it. */
  public static final int PERMISSION_ACCESSIBILITY = 9;

  /** Insert, turn and remove pages, make bookmarks. */
  public static final int PERMISSION_ASSEMBLE = 10;

  SecurityHandler(long handle) {
    super(new Lifetime(handle, SecurityHandler::Destroy), handle);
  }

  private SecurityHandler(Lifetime document, long handle) {
    super(document, handle);
  }

  /** For the classes of the library: the handler of a document, null for none. */
  public static SecurityHandler of(Lifetime document, long handle) {
    return handle == 0 ? null : new SecurityHandler(document, handle);
  }

  /** Makes a handler for AES with a key of 256 bits, without passwords and with all rights granted. */
  public SecurityHandler() {
    this(SecurityHandlerCreate());
  }

  /** Makes one for a cipher: {@link #RC4_40} and so on. */
  public SecurityHandler(int algorithm) {
    this(SecurityHandlerCreate(algorithm));
  }

  /** Makes one from what encryption dictionaries say: the size of the key in bits, and /V. */
  public SecurityHandler(int keyLength, int encodingCode) {
    this(SecurityHandlerCreate(keyLength, encodingCode));
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Makes a new handler with the same settings and passwords. */
  public synchronized SecurityHandler copy() {
    try (Lifetime use = use()) {
      return new SecurityHandler(Clone(handle()));
    }
  }

  /** Sets the password that opens the document; an empty one changes nothing. */
  public synchronized void changeUserPassword(String password) {
    requireNonNull(password);
    try (Lifetime use = use()) {
      ChangeUserPassword(handle(), password);
    }
  }

  /** The same with the bytes of a password. */
  public synchronized void changeUserPassword(byte[] password) {
    requireNonNull(password);
    try (Lifetime use = use()) {
      ChangeUserPasswordBuffer(handle(), password);
    }
  }

  /** Sets the password that gives all rights; an empty one changes nothing. */
  public synchronized void changeMasterPassword(String password) {
    requireNonNull(password);
    try (Lifetime use = use()) {
      ChangeMasterPassword(handle(), password);
    }
  }

  /** The same with the bytes of a password. */
  public synchronized void changeMasterPassword(byte[] password) {
    requireNonNull(password);
    try (Lifetime use = use()) {
      ChangeMasterPasswordBuffer(handle(), password);
    }
  }

  /** The password that opens the document, as far as it is known. */
  public synchronized String getUserPassword() {
    try (Lifetime use = use()) {
      return GetUserPassword(handle());
    }
  }

  /** The password that gives all rights, as far as it is known. */
  public synchronized String getMasterPassword() {
    try (Lifetime use = use()) {
      return GetMasterPassword(handle());
    }
  }

  /** Whether there is a password that opens the document. */
  public synchronized boolean isUserPasswordRequired() {
    try (Lifetime use = use()) {
      return IsUserPasswordRequired(handle());
    }
  }

  /** Whether all rights need a password of their own, as far as is known of a document that was opened. */
  public synchronized boolean isMasterPasswordRequired() {
    try (Lifetime use = use()) {
      return IsMasterPasswordRequired(handle());
    }
  }

  /**
   * Whether a right is granted to users: {@link #PERMISSION_PRINT} and so on. Who has opened the document with the master
   * password may do everything: {@link #PERMISSION_OWNER} tells.
   */
  public synchronized boolean getPermission(int permission) {
    try (Lifetime use = use()) {
      return GetPermission(handle(), permission);
    }
  }

  /**
   * Grants or denies a right to those who only know the user password. What is denied counts only when there is a
   * master password, and another one than that of users.
   */
  public synchronized void setPermission(int permission, boolean allow) {
    try (Lifetime use = use()) {
      SetPermission(handle(), permission, allow);
    }
  }

  /**
   * Chooses the cipher by its revision: 3 is RC4 with 128 bits, 4 AES with 128 bits, 6 AES with 256 bits, 2 RC4 with 40
   * bits.
   */
  public synchronized void changeRevisionNumber(int revision) {
    try (Lifetime use = use()) {
      ChangeRevisionNumber(handle(), revision);
    }
  }

  /** The revision of the encryption. */
  public synchronized int getRevisionNumber() {
    try (Lifetime use = use()) {
      return GetRevisionNumber(handle());
    }
  }

  /** The size of the key in bytes. */
  public synchronized int getKeyLength() {
    try (Lifetime use = use()) {
      return GetKeyLength(handle());
    }
  }

  /** The /V of the encryption dictionary. */
  public synchronized int getEncryptionAlgorithmID() {
    try (Lifetime use = use()) {
      return GetEncryptionAlgorithmID(handle());
    }
  }

  /** The /Filter of the encryption dictionary. */
  public synchronized String getHandlerDocName() {
    try (Lifetime use = use()) {
      return GetHandlerDocName(handle());
    }
  }

  /** Whether the document's metadata are encrypted, too; at first they are. */
  public synchronized void setEncryptMetadata(boolean encrypt) {
    try (Lifetime use = use()) {
      SetEncryptMetadata(handle(), encrypt);
    }
  }

  /**
   * Whether settings were changed since the last save. The next one then makes new keys and writes the whole document.
   */
  public synchronized boolean isModified() {
    try (Lifetime use = use()) {
      return IsModified(handle());
    }
  }

  /** Sets that. */
  public synchronized void setModified(boolean modified) {
    try (Lifetime use = use()) {
      SetModified(handle(), modified);
    }
  }

  /** Whether it uses AES, as far as that was chosen: when a document was opened or saved. */
  public synchronized boolean isAES() {
    try (Lifetime use = use()) {
      return IsAES(handle());
    }
  }

  /** Whether streams are encrypted with AES; which one makes no difference. */
  public synchronized boolean isAES(Obj stream) {
    try (Lifetime use = use(); Lifetime streamUse = stream.use()) {
      return IsAES(handle(), stream.handle());
    }
  }

  /** Whether it uses RC4. */
  public synchronized boolean isRC4() {
    try (Lifetime use = use()) {
      return IsRC4(handle());
    }
  }

  private static native long SecurityHandlerCreate(int algorithm);
  private static native long SecurityHandlerCreate();
  private static native long SecurityHandlerCreate(int keyLength, int encodingCode);
  private static native long Clone(long handler);
  private static native void Destroy(long handler);
  private static native void ChangeUserPassword(long handler, String password);
  private static native void ChangeUserPasswordBuffer(long handler, byte[] password);
  private static native void ChangeMasterPassword(long handler, String password);
  private static native void ChangeMasterPasswordBuffer(long handler, byte[] password);
  private static native String GetUserPassword(long handler);
  private static native String GetMasterPassword(long handler);
  private static native boolean IsUserPasswordRequired(long handler);
  private static native boolean IsMasterPasswordRequired(long handler);
  private static native boolean GetPermission(long handler, int permission);
  private static native void SetPermission(long handler, int permission, boolean allow);
  private static native void ChangeRevisionNumber(long handler, int revision);
  private static native int GetRevisionNumber(long handler);
  private static native int GetKeyLength(long handler);
  private static native int GetEncryptionAlgorithmID(long handler);
  private static native String GetHandlerDocName(long handler);
  private static native void SetEncryptMetadata(long handler, boolean encrypt);
  private static native boolean IsModified(long handler);
  private static native void SetModified(long handler, boolean modified);
  private static native boolean IsAES(long handler);
  private static native boolean IsAES(long handler, long stream);
  private static native boolean IsRC4(long handler);
}

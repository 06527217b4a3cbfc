package com.kavello.sdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Uses;
import com.kavello.filters.Filter;
import com.kavello.filters.FilterReader;
import java.io.IOException;
import java.io.InputStream;
import java.io.OutputStream;
import java.util.Arrays;
import java.util.function.LongUnaryOperator;

/**
 * A document as a store of objects: opening, walking, changing, encrypting and saving it.
 *
 * <p>Threads that share a document lock it: for reading, or for changes. An encrypted one needs its password before it
 * is read.
 */
public final class SDFDoc extends Doc {
  /**
   * Appends the changes to the old file: signatures stay valid only so. This and the following are what a save is asked
   * for; add up what applies.
   */
  public static final int INCREMENTAL = 0x0001;

  /** Leaves out objects that nothing refers to. */
  public static final int REMOVE_UNUSED = 0x0002;

  /** Writes strings in hexadecimal form. */
  public static final int HEX_STRINGS = 0x0004;

  /** Writes no cross-reference table: others then can't open the file. */
  public static final int OMIT_XREF = 0x0008;

  /** The first page shows before the rest has arrived. */
  public static final int LINEARIZED = 0x0010;

  /** For old readers: no object streams, a plain cross-reference table. */
  public static final int COMPATIBLE = 0x0020;

  private SDFDoc(Lifetime owner, long handle) {
    super(owner, handle);
  }

  private SDFDoc(long handle, Lifetime... needs) {
    super(new Lifetime(handle, SDFDoc::Destroy, needs), handle);
    lifetime().holdDocument(0);
  }

  private SDFDoc(LongUnaryOperator create, Filter file) {
    this(create.applyAsLong(file.handOver()), file.needs());
    holdAs(file);
  }

  /** For the classes of the library: another face of a document, null for none. */
  public static SDFDoc of(Lifetime document, long handle) {
    return handle == 0 ? null : new SDFDoc(document, handle);
  }

  /** Makes a document without any objects. */
  public SDFDoc() {
    this(SDFDocCreate());
  }

  /** Opens a file. */
  public SDFDoc(String path) {
    this(SDFDocCreate(requireNonNull(path)));
  }

  /** Opens a file in memory, of which it keeps a copy. */
  public SDFDoc(byte[] data) {
    this(SDFDocCreate(requireNonNull(data)));
    lifetime().holdDocument(data.length);
  }

  /** Opens what a filter reads, and takes that over. */
  public SDFDoc(Filter file) {
    this(SDFDoc::SDFDocCreate, file);
  }

  /** Opens what a stream delivers. */
  public SDFDoc(InputStream file) throws IOException {
    this(SDFDoc::MemStreamCreateDoc, read(file, SDFDoc::MemStreamCreateMemFilt, SDFDoc::MemStreamWriteData));
  }

  /** Shows a document as a store of objects: both are faces of the same one. */
  public SDFDoc(Doc doc) {
    this(lifetimeOf(doc), doc.handle());
  }

  /** True when the document was changed since it was opened or last saved. */
  public boolean isModified() {
    try (Lifetime use = use()) {
      return IsModified(handle());
    }
  }

  /** Where the document was opened or last saved; empty for one in memory. */
  public String getFileName() {
    try (Lifetime use = use()) {
      return GetFileName(handle());
    }
  }

  /** Whether the file was damaged and its table of objects had to be made anew. Save such a document in full. */
  public boolean hasRepairedXRef() {
    try (Lifetime use = use()) {
      return HasRepairedXRef(handle());
    }
  }

  /** True when the changes can't be appended to the old file, as after a change of the encryption. */
  public boolean isFullSaveRequired() {
    try (Lifetime use = use()) {
      return IsFullSaveRequired(handle());
    }
  }

  /** The highest object number plus one. */
  public long xRefSize() {
    try (Lifetime use = use()) {
      return XRefSize(handle());
    }
  }

  /** The first line of the file, such as "%PDF-1.7". */
  public String getHeader() {
    try (Lifetime use = use()) {
      return GetHeader(handle());
    }
  }

  /** Whether new data wait for the next save on disk or in memory. */
  public void enableDiskCaching(boolean enable) {
    try (Lifetime use = use()) {
      EnableDiskCaching(handle(), enable);
    }
  }

  /** Whether the file shows its first page before the rest has arrived. */
  public boolean isLinearized() {
    try (Lifetime use = use()) {
      return IsLinearized(handle());
    }
  }

  /** The dictionary of such a file that tells where things lie; null for any other. */
  public Obj getLinearizationDict() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetLinearizationDict(handle()));
    }
  }

  /** The stream that tells more of that; null for any other file. */
  public Obj getHintStream() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetHintStream(handle()));
    }
  }

  /** The dictionary from which all others are reached. */
  public Obj getTrailer() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetTrailer(handle()));
    }
  }

  /** The object with this number; one that the document doesn't have is null. */
  public Obj getObj(long number) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetObj(handle(), number));
    }
  }

  /** Takes the marks of {@link Obj#setMark} away. */
  public void clearMarks() {
    try (Lifetime use = use()) {
      ClearMarks(handle());
    }
  }

  /** Lets two numbers exchange their objects; whatever refers to one then finds the other. */
  public void swap(long number1, long number2) {
    try (Lifetime use = use()) {
      Swap(handle(), number1, number2);
    }
  }

  /**
   * Copies an object of another document, or of none. A deep copy has copies of all that the object refers to, another
   * one has nulls in their place.
   */
  public Obj importObj(Obj obj, boolean deep) {
    try (Lifetime use = use(); Lifetime objUse = obj.use()) {
      return Obj.of(lifetime(), ImportObj(handle(), obj.handle(), deep));
    }
  }

  /**
   * Copies objects of one other document, with all that they refer to but for those that are left out. What they share
   * is copied once.
   */
  public Obj[] importObjs(Obj[] objects, Obj[] excluded) {
    try (Lifetime use = use(); Uses given = new Uses(objects).ofOneDocument(); Uses leftOut = new Uses(excluded)) {
      long[] copies = ImportObjs(handle(), given.handles(), leftOut.handles());
      return Arrays.stream(copies).mapToObj(copy -> Obj.of(use, copy)).toArray(Obj[]::new);
    }
  }

  /** Makes a name with a number of its own. This and the like are only saved for good when something refers to them. */
  public Obj createIndirectName(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectName(handle(), name));
    }
  }

  /** Makes an empty array. */
  public Obj createIndirectArray() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectArray(handle()));
    }
  }

  /** Makes a boolean. */
  public Obj createIndirectBool(boolean value) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectBool(handle(), value));
    }
  }

  /** Makes an empty dictionary. */
  public Obj createIndirectDict() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectDict(handle()));
    }
  }

  /** Makes a null. */
  public Obj createIndirectNull() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectNull(handle()));
    }
  }

  /** Makes a number. */
  public Obj createIndirectNumber(double value) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectNumber(handle(), value));
    }
  }

  /** Makes a string of any bytes. */
  public Obj createIndirectString(byte[] data) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectString(handle(), data));
    }
  }

  /** Makes a string with a text. */
  public Obj createIndirectString(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectString(handle(), text));
    }
  }

  /** Makes a stream with these data. */
  public Obj createIndirectStream(byte[] data) {
    return createIndirectStream(data, null);
  }

  /** The same through a chain of encoders, which the stream then names and keeps. */
  public Obj createIndirectStream(byte[] data, Filter encoders) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      return Obj.of(use, CreateIndirectStream(handle(), data, encoders == null ? 0 : encoders.handOver()));
    }
  }

  /** Makes a stream with all that a reader still gives. The encoders may be null. */
  public Obj createIndirectStream(FilterReader data, Filter encoders) {
    try (Lifetime use = use(); Lifetime dataUse = data.use()) {
      return Obj.of(use, CreateIndirectStream(handle(), data.handle(), encoders == null ? 0 : encoders.handOver()));
    }
  }

  /**
   * Saves the document; the old file may have the same path. The flags are {@link #INCREMENTAL} and so on; the header
   * is the first line of a file that is written in full, such as "%PDF-1.7".
   */
  public void save(String path, int flags, String header) {
    requireNonNull(path);
    requireNonNull(header);
    try (Lifetime use = use()) {
      Save(handle(), path, flags, null, header);
    }
  }

  /** Saves the document into memory. */
  public byte[] save(int flags, String header) {
    requireNonNull(header);
    try (Lifetime use = use()) {
      return Save(handle(), flags, null, header);
    }
  }

  /** Saves the document into a stream. */
  public void save(OutputStream out, int flags, String header) throws IOException {
    requireNonNull(out);
    requireNonNull(header);
    try (Lifetime use = use()) {
      copy(SaveStream(handle(), flags, null, header), SDFDoc::ReadData, out);
    }
  }

  /** Whether the document needs a password or a key. */
  public boolean isEncrypted() {
    try (Lifetime use = use()) {
      return IsEncrypted(handle());
    }
  }

  /** Opens an encrypted document that needs no password, or whose handler asks for it; false when that fails. */
  public boolean initSecurityHandler() {
    try (Lifetime use = use()) {
      return InitSecurityHandler(handle(), 0);
    }
  }

  /** Opens an encrypted document; false when the password is wrong. */
  public boolean initStdSecurityHandler(String password) {
    requireNonNull(password);
    try (Lifetime use = use()) {
      return InitStdSecurityHandler(handle(), password);
    }
  }

  /** The same with the bytes of a password. */
  public boolean initStdSecurityHandler(byte[] password) {
    requireNonNull(password);
    try (Lifetime use = use()) {
      return InitStdSecurityHandlerBuffer(handle(), password);
    }
  }

  /** What the next save encrypts the document with; null when it does not. Change it in place. */
  public SecurityHandler getSecurityHandler() {
    try (Lifetime use = use()) {
      return SecurityHandler.of(lifetime(), GetSecurityHandler(handle()));
    }
  }

  /** Lets the next save encrypt the document. It takes the handler over. */
  public void setSecurityHandler(SecurityHandler handler) {
    try (Lifetime use = use()) {
      SetSecurityHandler(handle(), handler.handOver());
    }
  }

  /** Lets the next save write the document without encryption. */
  public void removeSecurity() {
    try (Lifetime use = use()) {
      RemoveSecurity(handle());
    }
  }

  /** Waits until no other thread has the document, and keeps it for changes. Saving is one, too. */
  public void lock() {
    try (Lifetime use = use()) {
      Lock(handle());
    }
  }

  /** Ends what {@link #lock} began, also when the document has been closed. */
  public void unlock() {
    try (Lifetime use = lifetime().useToRelease()) {
      if (use != null) Unlock(handle());
    }
  }

  /** {@link #lock}, but waits no longer than this; false when another thread still has it. */
  public boolean tryLock(int milliseconds) {
    try (Lifetime use = use()) {
      return TryLock(handle(), milliseconds);
    }
  }

  /** Waits until no other thread changes the document, and keeps it for reading. */
  public void lockRead() {
    try (Lifetime use = use()) {
      LockRead(handle());
    }
  }

  /** Ends what {@link #lockRead} began, also when the document has been closed. */
  public void unlockRead() {
    try (Lifetime use = lifetime().useToRelease()) {
      if (use != null) UnlockRead(handle());
    }
  }

  /** {@link #lockRead}, but waits no longer than this; false when another thread still changes it. */
  public boolean tryLockRead(int milliseconds) {
    try (Lifetime use = use()) {
      return TryLockRead(handle(), milliseconds);
    }
  }

  /** Whether a file can be written there: its folder exists and lets it. */
  public boolean canSaveToPath(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      return CanSaveToPath(handle(), path);
    }
  }

  private static native long SDFDocCreate();
  private static native long SDFDocCreate(String path);
  private static native long SDFDocCreate(long file);
  private static native long SDFDocCreate(byte[] data);
  private static native void Destroy(long doc);
  private static native boolean IsModified(long doc);
  private static native String GetFileName(long doc);
  private static native boolean HasRepairedXRef(long doc);
  private static native boolean IsFullSaveRequired(long doc);
  private static native long XRefSize(long doc);
  private static native String GetHeader(long doc);
  private static native void EnableDiskCaching(long doc, boolean enable);
  private static native boolean IsLinearized(long doc);
  private static native long GetLinearizationDict(long doc);
  private static native long GetHintStream(long doc);
  private static native long GetTrailer(long doc);
  private static native long GetObj(long doc, long number);
  private static native void ClearMarks(long doc);
  private static native void Swap(long doc, long number1, long number2);
  private static native long ImportObj(long doc, long obj, boolean deep);
  private static native long[] ImportObjs(long doc, long[] objs, long[] excluded);
  private static native long CreateIndirectName(long doc, String name);
  private static native long CreateIndirectArray(long doc);
  private static native long CreateIndirectBool(long doc, boolean value);
  private static native long CreateIndirectDict(long doc);
  private static native long CreateIndirectNull(long doc);
  private static native long CreateIndirectNumber(long doc, double value);
  private static native long CreateIndirectString(long doc, byte[] data);
  private static native long CreateIndirectString(long doc, String text);
  private static native long CreateIndirectStream(long doc, byte[] data, long encoders);
  private static native long CreateIndirectStream(long doc, long data, long encoders);
  private static native void Save(long doc, String path, long flags, ProgressMonitor monitor, String header);
  private static native byte[] Save(long doc, long flags, ProgressMonitor monitor, String header);
  private static native long[] SaveStream(long doc, long flags, ProgressMonitor monitor, String header);
  private static native boolean IsEncrypted(long doc);
  private static native boolean InitSecurityHandler(long doc, long customData);
  private static native boolean InitStdSecurityHandler(long doc, String password);
  private static native boolean InitStdSecurityHandlerBuffer(long doc, byte[] password);
  private static native long GetSecurityHandler(long doc);
  private static native void SetSecurityHandler(long doc, long handler);
  private static native void RemoveSecurity(long doc);
  private static native void Lock(long doc);
  private static native void Unlock(long doc);
  private static native boolean TryLock(long doc, int milliseconds);
  private static native void LockRead(long doc);
  private static native void UnlockRead(long doc);
  private static native boolean TryLockRead(long doc, int milliseconds);
  private static native long MemStreamCreateMemFilt(long bufferSize);
  private static native void MemStreamWriteData(long filter, byte[] data, int size);
  private static native long MemStreamCreateDoc(long filter);
  private static native boolean CanSaveToPath(long doc, String path);
  private static native void ReadData(byte[] buffer, int size, long address);
}

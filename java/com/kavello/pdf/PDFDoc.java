package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;

/**
 * A document. Its pages end with it. Threads that share it lock it: for reading, or for changes.
 *
 * <p>An encrypted document needs its password before it is read.
 */
public final class PDFDoc extends NativeObject implements AutoCloseable {
  /** Makes a new document without pages. */
  public PDFDoc() {
    this(PDFDocCreate());
  }

  /** Opens a file. */
  public PDFDoc(String path) {
    this(PDFDocCreate(requireNonNull(path)));
  }

  /** Opens a file in memory, of which it keeps a copy. */
  public PDFDoc(byte[] data) {
    this(PDFDocCreate(requireNonNull(data)));
  }

  private PDFDoc(long handle) {
    super(new Lifetime(handle, PDFDoc::Close), handle);
  }

  /** Frees the document as soon as no other thread uses it; nothing of it can be used afterwards. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether the document needs a password or a key. */
  public boolean isEncrypted() {
    try (Lifetime use = use()) {
      return IsEncrypted(handle());
    }
  }

  /** Opens an encrypted document that needs no password; throws when it does. */
  public boolean initSecurityHandler() {
    try (Lifetime use = use()) {
      return InitSecurityHandler(handle());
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

  /** Lets the next save write the document without encryption. */
  public void removeSecurity() {
    try (Lifetime use = use()) {
      RemoveSecurity(handle());
    }
  }

  /** Whether the document was changed since it was opened or last saved. */
  public boolean isModified() {
    try (Lifetime use = use()) {
      return IsModified(handle());
    }
  }

  /** Whether the file was damaged and its table of objects had to be made anew. Save such a document in full. */
  public boolean hasRepairedXRef() {
    try (Lifetime use = use()) {
      return HasRepairedXRef(handle());
    }
  }

  /** Whether the file shows its first page before the rest has arrived. */
  public boolean isLinearized() {
    try (Lifetime use = use()) {
      return IsLinearized(handle());
    }
  }

  /** What the document tells about itself: its title, its author and so on. */
  public PDFDocInfo getDocInfo() {
    try (Lifetime use = use()) {
      return new PDFDocInfo(lifetime(), GetDocInfo(handle()));
    }
  }

  /** How many pages there are. */
  public int getPagesCount() {
    try (Lifetime use = use()) {
      return GetPagesCount(handle());
    }
  }

  /** The page of a number, from 1; null when there is none. */
  public Page getPage(int number) {
    try (Lifetime use = use()) {
      return page(GetPage(handle(), number));
    }
  }

  /** Makes an empty page, which is not among those of the document yet. */
  public Page pageCreate(Rect mediaBox) {
    return mediaBox.lend(record -> {
      try (Lifetime use = use()) {
        return page(PageCreate(handle(), record));
      }
    });
  }

  /** Puts a page before all others; one of another document is copied. */
  public void pagePushFront(Page page) {
    try (Lifetime use = use(); Lifetime source = page.use()) {
      PagePushFront(handle(), page.handle());
    }
  }

  /** Puts a page behind all others; one of another document is copied. */
  public void pagePushBack(Page page) {
    try (Lifetime use = use(); Lifetime source = page.use()) {
      PagePushBack(handle(), page.handle());
    }
  }

  /**
   * Copies pages of one other document, with the bookmarks that lead to them if these are wanted. The copies share their
   * fonts and images, and are not among the pages of this document yet.
   */
  public Page[] importPages(Page[] pages, boolean bookmarks) {
    List<Lifetime> sources = new ArrayList<>();
    try (Lifetime use = use()) {
      for (Page page : pages) sources.add(page.use());
      if (sources.stream().distinct().count() > 1) {
        throw new IllegalArgumentException("The pages belong to several documents");
      }
      long[] handles = Arrays.stream(pages).mapToLong(Page::handle).toArray();
      return Arrays.stream(ImportPages(handle(), handles, bookmarks)).mapToObj(this::page).toArray(Page[]::new);
    } finally {
      sources.forEach(Lifetime::close);
    }
  }

  /** Saves the document; the flags are those of {@link com.kavello.sdf.SDFDoc}. The old file may have the same path. */
  public void save(String path, int flags) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      Save(handle(), path, flags, null);
    }
  }

  /** Saves the document into memory. */
  public byte[] save(int flags) {
    try (Lifetime use = use()) {
      return Save(handle(), flags, null);
    }
  }

  /** Saves for viewers that open the document over a network. The document is changed, too. */
  public void saveViewerOptimized(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      SaveViewerOptimized(handle(), path, 0);
    }
  }

  /** Waits until no other thread has the document, and keeps it for changes. */
  public void lock() {
    try (Lifetime use = use()) {
      Lock(handle());
    }
  }

  /** The same, but waits no longer than this; false when another thread still has it. */
  public boolean tryLock(int milliseconds) {
    try (Lifetime use = use()) {
      return TryLock(handle(), milliseconds);
    }
  }

  /** Ends what {@link #lock} began. */
  public void unlock() {
    try (Lifetime use = use()) {
      Unlock(handle());
    }
  }

  /** Waits until no other thread changes the document, and keeps it for reading. */
  public void lockRead() {
    try (Lifetime use = use()) {
      LockRead(handle());
    }
  }

  /** The same, but waits no longer than this; false when another thread still changes it. */
  public boolean tryLockRead(int milliseconds) {
    try (Lifetime use = use()) {
      return TryLockRead(handle(), milliseconds);
    }
  }

  /** Ends what {@link #lockRead} began. */
  public void unlockRead() {
    try (Lifetime use = use()) {
      UnlockRead(handle());
    }
  }

  private Page page(long page) {
    return page == 0 ? null : new Page(lifetime(), page);
  }

  private static native long PDFDocCreate();
  private static native long PDFDocCreate(String path);
  private static native long PDFDocCreate(byte[] data);
  private static native void Close(long doc);
  private static native boolean IsEncrypted(long doc);
  private static native boolean InitSecurityHandler(long doc);
  private static native boolean InitStdSecurityHandler(long doc, String password);
  private static native boolean InitStdSecurityHandlerBuffer(long doc, byte[] password);
  private static native void RemoveSecurity(long doc);
  private static native boolean IsModified(long doc);
  private static native boolean HasRepairedXRef(long doc);
  private static native boolean IsLinearized(long doc);
  private static native long GetDocInfo(long doc);
  private static native int GetPagesCount(long doc);
  private static native long GetPage(long doc, int number);
  private static native long PageCreate(long doc, long mediaBox);
  private static native void PagePushFront(long doc, long page);
  private static native void PagePushBack(long doc, long page);
  private static native long[] ImportPages(long doc, long[] pages, boolean bookmarks);
  private static native void Save(long doc, String path, long flags, ProgressMonitor monitor);
  private static native byte[] Save(long doc, long flags, ProgressMonitor monitor);
  private static native void SaveViewerOptimized(long doc, String path, long options);
  private static native void Lock(long doc);
  private static native boolean TryLock(long doc, int milliseconds);
  private static native void Unlock(long doc);
  private static native void LockRead(long doc);
  private static native boolean TryLockRead(long doc, int milliseconds);
  private static native void UnlockRead(long doc);
}

package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.filters.Filter;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** A file that a document names or carries, or an address on the web. */
public final class FileSpec extends ObjectView {
  private FileSpec(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static FileSpec of(Lifetime owner, long handle) {
    return handle == 0 ? null : new FileSpec(owner, handle);
  }

  /** Takes an object of a document for one. */
  public FileSpec(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Names a file; if it is embedded, the document also gets a copy of its content. */
  public static FileSpec create(Doc doc, String path, boolean embed) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use()) {
      return FileSpec.of(docUse, Create(doc.handle(), path, embed));
    }
  }

  /** Names an address on the web. */
  public static FileSpec createURL(Doc doc, String url) {
    requireNonNull(url);
    try (Lifetime docUse = doc.use()) {
      return FileSpec.of(docUse, CreateURL(doc.handle(), url));
    }
  }

  /** False for an object that the document no longer has. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /**
   * Writes the content into a file. An empty path stands for the name that the document gives it, in the current
   * folder. False when that fails.
   */
  public boolean export(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      return Export(handle(), path);
    }
  }

  /** The content that the document carries, or else the file that it names; null when there is neither. */
  public Filter getFileData() {
    try (Lifetime use = use()) {
      return Filter.of(GetFileData(handle()), lifetime());
    }
  }

  /** The path or address; empty when there is none. */
  public String getFilePath() {
    try (Lifetime use = use()) {
      return GetFilePath(handle());
    }
  }

  /** Sets what a viewer tells about the file. */
  public void setDesc(String description) {
    requireNonNull(description);
    try (Lifetime use = use()) {
      SetDesc(handle(), description);
    }
  }

  private static native long Create(long doc, String path, boolean embed);
  private static native long CreateURL(long doc, String url);
  private static native boolean IsValid(long fileSpec);
  private static native boolean Export(long fileSpec, String path);
  private static native long GetFileData(long fileSpec);
  private static native String GetFilePath(long fileSpec);
  private static native void SetDesc(long fileSpec, String description);
}

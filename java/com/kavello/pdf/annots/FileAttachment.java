package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.FileSpec;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** A file that the page carries. */
public final class FileAttachment extends Markup {
  public static final int GRAPH = 0;
  public static final int PUSH_PIN = 1;
  public static final int PAPERCLIP = 2;
  public static final int TAG = 3;
  public static final int UNKNOWN = 4;

  private FileAttachment(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static FileAttachment of(Lifetime owner, long handle) {
    return handle == 0 ? null : new FileAttachment(owner, handle);
  }

  /** Takes an object of a document for one. */
  public FileAttachment(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** The same with the name of its sign, such as "Tag". */
  public static FileAttachment create(Doc doc, Rect position, String path, String icon) {
    requireNonNull(path);
    requireNonNull(icon);
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return FileAttachment.of(docUse, Create(doc.handle(), positionRecord.handle(), path, icon));
    }
  }

  /** Makes one for a file, in this rectangle. */
  public static FileAttachment create(Doc doc, Rect position, String path) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return FileAttachment.of(docUse, Create(doc.handle(), positionRecord.handle(), path));
    }
  }

  /** The file. */
  public FileSpec getFileSpec() {
    try (Lifetime use = use()) {
      return FileSpec.of(lifetime(), GetFileSpec(handle()));
    }
  }

  /** Changes the file. */
  public void setFileSpec(FileSpec file) {
    try (Lifetime use = use(); Lifetime fileUse = file.use()) {
      SetFileSpec(handle(), file.handle());
    }
  }

  /** Writes the file. */
  public void export(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      Export(handle(), path);
    }
  }

  /** Writes the file into the current folder, with the name that the document gives it. */
  public void export() {
    try (Lifetime use = use()) {
      Export(handle());
    }
  }

  /** Which sign it shows. */
  public int getIcon() {
    try (Lifetime use = use()) {
      return GetIcon(handle());
    }
  }

  /** Changes which sign it shows. */
  public void setIcon(int icon) {
    try (Lifetime use = use()) {
      SetIcon(handle(), icon);
    }
  }

  /** The name of that sign. */
  public String getIconName() {
    try (Lifetime use = use()) {
      return GetIconName(handle());
    }
  }

  /** Changes it by its name. */
  public void setIconName(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetIconName(handle(), name);
    }
  }

  private static native long Create(long doc, long position, String path, String icon);
  private static native long Create(long doc, long position, String path);
  private static native long GetFileSpec(long annot);
  private static native void SetFileSpec(long annot, long file);
  private static native void Export(long annot, String path);
  private static native void Export(long annot);
  private static native int GetIcon(long annot);
  private static native void SetIcon(long annot, int icon);
  private static native String GetIconName(long annot);
  private static native void SetIconName(long annot, String name);
}

package com.kavello.pdf.struct;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.pdf.Page;
import com.kavello.sdf.Obj;

/** What an element has besides other elements: content of a page, or an object such as an annotation. */
public final class ContentItem extends NativeObject implements AutoCloseable {
  /** A mark, with the page or form that it is in. */
  public static final int MCR = 0;

  /** Only its number: it is on the page of the element. */
  public static final int MCID = 1;

  /** An annotation, a form or an image. */
  public static final int OBJR = 2;
  public static final int UNKNOWN = 3;

  ContentItem(long handle, Lifetime document) {
    super(new Lifetime(handle, ContentItem::Destroy, document), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** The kind of item: {@link #MCR} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** The element that it belongs to. */
  public SElement getParent() {
    try (Lifetime use = use()) {
      return SElement.of(GetParent(handle()), lifetimeOfDocument());
    }
  }

  /** The page that it is on; null when nothing tells. */
  public Page getPage() {
    try (Lifetime use = use()) {
      return Page.of(lifetimeOfDocument(), GetPage(handle()));
    }
  }

  /** The item itself: a number or a dictionary. */
  public Obj getSDFObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetSDFObj(handle()));
    }
  }

  /** The number of the mark; -1 when there is none. */
  public int getMCID() {
    try (Lifetime use = use()) {
      return GetMCID(handle());
    }
  }

  /** The form that the mark is in; null when it is in the page itself. */
  public Obj getContainingStm() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetContainingStm(handle()));
    }
  }

  /** What that form belongs to; null when nothing tells. */
  public Obj getStmOwner() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetStmOwner(handle()));
    }
  }

  /** The annotation, form or image; null for a mark. */
  public Obj getRefObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetRefObj(handle()));
    }
  }

  private static native void Destroy(long item);
  private static native int GetType(long item);
  private static native long GetParent(long item);
  private static native long GetPage(long item);
  private static native long GetSDFObj(long item);
  private static native int GetMCID(long item);
  private static native long GetContainingStm(long item);
  private static native long GetStmOwner(long item);
  private static native long GetRefObj(long item);
}

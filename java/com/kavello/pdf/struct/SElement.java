package com.kavello.pdf.struct;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Obj;
import java.util.function.LongFunction;

/** An element of the logical structure, such as a paragraph. It knows the kids that it had when it was looked up. */
public final class SElement extends NativeObject implements AutoCloseable {
  private SElement(long handle, Lifetime document) {
    super(new Lifetime(handle, SElement::Destroy, document), handle);
  }

  /** For the classes of the library: null for a record without an element. */
  public static SElement of(long handle, Lifetime document) {
    return of(handle, object -> document);
  }

  /** The same when the document has to be found by the element's object. */
  public static SElement of(long handle, LongFunction<Lifetime> documentOf) {
    long object = GetSDFObj(handle);
    if (object != 0) return new SElement(handle, documentOf.apply(object));
    Destroy(handle);
    return null;
  }

  /** Takes an object of a document for one. */
  public SElement(Obj dict) {
    this(create(dict), lifetimeOf(dict));
  }

  private static long create(Obj dict) {
    try (Lifetime dictUse = dict.use()) {
      return SElementCreate(dict.handle());
    }
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether its object is the dictionary of an element. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** What it is, such as "H1"; null when it does not say. */
  public String getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** How many elements and content items it has. */
  public int getNumKids() {
    try (Lifetime use = use()) {
      return GetNumKids(handle());
    }
  }

  /** Whether one of these, from 0, is a content item. */
  public boolean isContentItem(int index) {
    try (Lifetime use = use()) {
      return IsContentItem(handle(), index);
    }
  }

  /** A kid that is a content item. */
  public ContentItem getAsContentItem(int index) {
    try (Lifetime use = use()) {
      return new ContentItem(GetAsContentItem(handle(), index), lifetimeOfDocument());
    }
  }

  /** A kid that is an element; null when it is not there. */
  public SElement getAsStructElem(int index) {
    try (Lifetime use = use()) {
      return of(GetAsStructElem(handle(), index), lifetimeOfDocument());
    }
  }

  /** What it belongs to; that of a top element is the tree. */
  public SElement getParent() {
    try (Lifetime use = use()) {
      return of(GetParent(handle()), lifetimeOfDocument());
    }
  }

  /** The tree of its document. */
  public STree getStructTreeRoot() {
    try (Lifetime use = use()) {
      return STree.of(lifetimeOfDocument(), GetStructTreeRoot(handle()));
    }
  }

  /** Whether it has a title. */
  public boolean hasTitle() {
    try (Lifetime use = use()) {
      return HasTitle(handle());
    }
  }

  /** Its title; empty when it has none. */
  public String getTitle() {
    try (Lifetime use = use()) {
      return GetTitle(handle());
    }
  }

  /** Its identifier; null when it has none. */
  public Obj getID() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetID(handle()));
    }
  }

  /** Whether it says which text its content stands for. */
  public boolean hasActualText() {
    try (Lifetime use = use()) {
      return HasActualText(handle());
    }
  }

  /** That text; empty when it is missing. */
  public String getActualText() {
    try (Lifetime use = use()) {
      return GetActualText(handle());
    }
  }

  /** Whether it is described for those who can not see it. */
  public boolean hasAlt() {
    try (Lifetime use = use()) {
      return HasAlt(handle());
    }
  }

  /** That description; empty when it is missing. */
  public String getAlt() {
    try (Lifetime use = use()) {
      return GetAlt(handle());
    }
  }

  /** Its dictionary. */
  public Obj getSDFObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetSDFObj(handle()));
    }
  }

  private static native long SElementCreate(long dict);
  private static native void Destroy(long element);
  private static native boolean IsValid(long element);
  private static native String GetType(long element);
  private static native int GetNumKids(long element);
  private static native boolean IsContentItem(long element, int index);
  private static native long GetAsContentItem(long element, int index);
  private static native long GetAsStructElem(long element, int index);
  private static native long GetParent(long element);
  private static native long GetStructTreeRoot(long element);
  private static native boolean HasTitle(long element);
  private static native String GetTitle(long element);
  private static native long GetID(long element);
  private static native boolean HasActualText(long element);
  private static native String GetActualText(long element);
  private static native boolean HasAlt(long element);
  private static native String GetAlt(long element);
  private static native long GetSDFObj(long element);
}

package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/**
 * A place in a document, and how a viewer shows it.
 *
 * <p>Positions are in the own coordinates of the page.
 */
public final class Destination extends ObjectView {
  /** A point at the upper left corner, and a zoom. */
  public static final int XYZ = 0;

  /** The page. */
  public static final int FIT = 1;

  /** Its width. */
  public static final int FIT_H = 2;

  /** Its height. */
  public static final int FIT_V = 3;

  /** A rectangle. */
  public static final int FIT_R = 4;

  /** These are for what is on the page, without its margins. */
  public static final int FIT_B = 5;
  public static final int FIT_BH = 6;
  public static final int FIT_BV = 7;

  private Destination(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Destination of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Destination(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Destination(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** The upper left corner of the view, and a zoom; 0 leaves that as it is. */
  public static Destination createXYZ(Page page, double left, double top, double zoom) {
    try (Lifetime pageUse = page.use()) {
      return Destination.of(pageUse, CreateXYZ(page.handle(), left, top, zoom));
    }
  }

  /** The whole page. */
  public static Destination createFit(Page page) {
    try (Lifetime pageUse = page.use()) {
      return Destination.of(pageUse, CreateFit(page.handle()));
    }
  }

  /** The width of the page, from this height on. */
  public static Destination createFitH(Page page, double top) {
    try (Lifetime pageUse = page.use()) {
      return Destination.of(pageUse, CreateFitH(page.handle(), top));
    }
  }

  /** The height of the page, from this side on. */
  public static Destination createFitV(Page page, double left) {
    try (Lifetime pageUse = page.use()) {
      return Destination.of(pageUse, CreateFitV(page.handle(), left));
    }
  }

  /** A rectangle of the page. */
  public static Destination createFitR(Page page, double left, double bottom, double right, double top) {
    try (Lifetime pageUse = page.use()) {
      return Destination.of(pageUse, CreateFitR(page.handle(), left, bottom, right, top));
    }
  }

  /** What is on the page, without its margins. */
  public static Destination createFitB(Page page) {
    try (Lifetime pageUse = page.use()) {
      return Destination.of(pageUse, CreateFitB(page.handle()));
    }
  }

  /** Its width, from this height on. */
  public static Destination createFitBH(Page page, double top) {
    try (Lifetime pageUse = page.use()) {
      return Destination.of(pageUse, CreateFitBH(page.handle(), top));
    }
  }

  /** Its height, from this side on. */
  public static Destination createFitBV(Page page, double left) {
    try (Lifetime pageUse = page.use()) {
      return Destination.of(pageUse, CreateFitBV(page.handle(), left));
    }
  }

  /** What an object stands for; a name is looked up in its document. Null when it leads nowhere. */
  public static Destination create(Obj object) {
    try (Lifetime objectUse = object.use()) {
      return Destination.of(objectUse, Create(object.handle()));
    }
  }

  /** Whether it leads anywhere. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** How it is shown: {@link #XYZ} and so on. */
  public int getFitType() {
    try (Lifetime use = use()) {
      return GetFitType(handle());
    }
  }

  /** The page that it leads to. */
  public Page getPage() {
    try (Lifetime use = use()) {
      return Page.of(lifetime(), GetPage(handle()));
    }
  }

  /** Lets it lead to another page. */
  public void setPage(Page page) {
    try (Lifetime use = use(); Lifetime pageUse = page.use()) {
      SetPage(handle(), page.handle());
    }
  }

  /** The array with the page, the kind of fit and its numbers. */
  public Obj getExplicitDestObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetExplicitDestObj(handle()));
    }
  }

  private static native long CreateXYZ(long page, double left, double top, double zoom);
  private static native long CreateFit(long page);
  private static native long CreateFitH(long page, double top);
  private static native long CreateFitV(long page, double left);
  private static native long CreateFitR(long page, double left, double bottom, double right, double top);
  private static native long CreateFitB(long page);
  private static native long CreateFitBH(long page, double top);
  private static native long CreateFitBV(long page, double left);
  private static native long Create(long object);
  private static native boolean IsValid(long destination);
  private static native int GetFitType(long destination);
  private static native long GetPage(long destination);
  private static native void SetPage(long destination, long page);
  private static native long GetExplicitDestObj(long destination);
}

package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** How viewers are to show a document when it is opened. */
public final class PDFDocViewPrefs extends ObjectView {
  /** What is shown beside the page, or instead of the window. */
  public static final int PAGE_MODE_USE_NONE = 0;
  public static final int PAGE_MODE_USE_THUMBS = 1;
  public static final int PAGE_MODE_USE_BOOKMARKS = 2;
  public static final int PAGE_MODE_FULL_SCREEN = 3;
  public static final int PAGE_MODE_USE_LAYERS = 4;
  public static final int PAGE_MODE_USE_ATTACHMENTS = 5;

  /**
   * How the pages lie beside each other. The first page of a pair is an odd one (left) or an even one (right). As the
   * viewer likes.
   */
  public static final int PAGE_LAYOUT_DEFAULT = 0;
  public static final int PAGE_LAYOUT_SINGLE_PAGE = 1;
  public static final int PAGE_LAYOUT_ONE_COLUMN = 2;
  public static final int PAGE_LAYOUT_TWO_COLUMN_LEFT = 3;
  public static final int PAGE_LAYOUT_TWO_COLUMN_RIGHT = 4;
  public static final int PAGE_LAYOUT_TWO_PAGE_LEFT = 5;
  public static final int PAGE_LAYOUT_TWO_PAGE_RIGHT = 6;
  public static final int VIEW_PREF_HIDE_TOOLBAR = 0;
  public static final int VIEW_PREF_HIDE_MENUBAR = 1;
  public static final int VIEW_PREF_HIDE_WINDOW_UI = 2;

  /** The window to the first page. */
  public static final int VIEW_PREF_FIT_WINDOW = 3;

  /** On the screen. */
  public static final int VIEW_PREF_CENTER_WINDOW = 4;

  /** Instead of the file name. */
  public static final int VIEW_PREF_DISPLAY_DOC_TITLE = 5;

  private PDFDocViewPrefs(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static PDFDocViewPrefs of(Lifetime owner, long handle) {
    return handle == 0 ? null : new PDFDocViewPrefs(owner, handle);
  }

  /** Takes an object of a document for one. */
  public PDFDocViewPrefs(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Sets the place at which the document is opened. */
  public void setInitialPage(Destination destination) {
    try (Lifetime use = use(); Lifetime destinationUse = destination.use()) {
      SetInitialPage(handle(), destination.handle());
    }
  }

  /** What is shown beside the pages at first. */
  public int getPageMode() {
    try (Lifetime use = use()) {
      return GetPageMode(handle());
    }
  }

  /** Changes what is shown beside the pages. */
  public void setPageMode(int mode) {
    try (Lifetime use = use()) {
      SetPageMode(handle(), mode);
    }
  }

  /** How the pages are arranged. */
  public int getLayoutMode() {
    try (Lifetime use = use()) {
      return GetLayoutMode(handle());
    }
  }

  /** Changes how the pages are arranged. */
  public void setLayoutMode(int layout) {
    try (Lifetime use = use()) {
      SetLayoutMode(handle(), layout);
    }
  }

  /** Whether a preference is on; off unless the document says otherwise. */
  public boolean getPref(int pref) {
    try (Lifetime use = use()) {
      return GetPref(handle(), pref);
    }
  }

  /** Changes a preference. */
  public void setPref(int pref, boolean on) {
    try (Lifetime use = use()) {
      SetPref(handle(), pref, on);
    }
  }

  /** What is shown beside the pages after full screen. */
  public int getNonFullScreenPageMode() {
    try (Lifetime use = use()) {
      return GetNonFullScreenPageMode(handle());
    }
  }

  /** Changes that. */
  public void setNonFullScreenPageMode(int mode) {
    try (Lifetime use = use()) {
      SetNonFullScreenPageMode(handle(), mode);
    }
  }

  /** Whether one reads from left to right, as one does unless the document says otherwise. */
  public boolean getDirection() {
    try (Lifetime use = use()) {
      return GetDirection(handle());
    }
  }

  /** Changes that. */
  public void setDirection(boolean leftToRight) {
    try (Lifetime use = use()) {
      SetDirection(handle(), leftToRight);
    }
  }

  /** The box of a page that is shown on the screen, such as {@link Page#CROP_BOX}. */
  public int getViewArea() {
    try (Lifetime use = use()) {
      return GetViewArea(handle());
    }
  }

  /** Changes that. */
  public void setViewArea(int box) {
    try (Lifetime use = use()) {
      SetViewArea(handle(), box);
    }
  }

  /** The box to which the pages are cut on the screen. */
  public int getViewClip() {
    try (Lifetime use = use()) {
      return GetViewClip(handle());
    }
  }

  /** Changes that. */
  public void setViewClip(int box) {
    try (Lifetime use = use()) {
      SetViewClip(handle(), box);
    }
  }

  /** The box of a page that is printed. */
  public int getPrintArea() {
    try (Lifetime use = use()) {
      return GetPrintArea(handle());
    }
  }

  /** Changes that. */
  public void setPrintArea(int box) {
    try (Lifetime use = use()) {
      SetPrintArea(handle(), box);
    }
  }

  /** The box to which the pages are cut in print. */
  public int getPrintClip() {
    try (Lifetime use = use()) {
      return GetPrintClip(handle());
    }
  }

  /** Changes that. */
  public void setPrintClip(int box) {
    try (Lifetime use = use()) {
      SetPrintClip(handle(), box);
    }
  }

  private static native void SetInitialPage(long prefs, long destination);
  private static native int GetPageMode(long prefs);
  private static native void SetPageMode(long prefs, int mode);
  private static native int GetLayoutMode(long prefs);
  private static native void SetLayoutMode(long prefs, int layout);
  private static native boolean GetPref(long prefs, int pref);
  private static native void SetPref(long prefs, int pref, boolean on);
  private static native int GetNonFullScreenPageMode(long prefs);
  private static native void SetNonFullScreenPageMode(long prefs, int mode);
  private static native boolean GetDirection(long prefs);
  private static native void SetDirection(long prefs, boolean leftToRight);
  private static native int GetViewArea(long prefs);
  private static native void SetViewArea(long prefs, int box);
  private static native int GetViewClip(long prefs);
  private static native void SetViewClip(long prefs, int box);
  private static native int GetPrintArea(long prefs);
  private static native void SetPrintArea(long prefs, int box);
  private static native int GetPrintClip(long prefs);
  private static native void SetPrintClip(long prefs, int box);
}

package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.sdf.Doc;

/** Puts a text, a picture or a page on pages of a document. */
public final class Stamper extends NativeObject implements AutoCloseable {
  /**
   * How large stamps become, by two numbers. They keep their proportions. The largest that fits into these shares of
   * the page's width and height.
   */
  public static final int RELATIVE_SCALE = 1;

  /** The same in points. */
  public static final int ABSOLUTE_SIZE = 2;

  /** Of a text; the second number says nothing. */
  public static final int FONT_SIZE = 3;

  /** Makes a stamper: a size type such as {@link #ABSOLUTE_SIZE}, the width, and the height. */
  public Stamper(int sizeType, double a, double b) {
    this(StamperCreate(sizeType, a, b));
  }

  private Stamper(long handle) {
    super(new Lifetime(handle, Stamper::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Changes the size. */
  public synchronized void setSize(int sizeType, double a, double b) {
    try (Lifetime use = use()) {
      SetSize(handle(), sizeType, a, b);
    }
  }

  /** Where on the page: -1 is left or at the bottom, 0 in the middle, 1 right or at the top. */
  public synchronized void setAlignment(int horizontal, int vertical) {
    try (Lifetime use = use()) {
      SetAlignment(handle(), horizontal, vertical);
    }
  }

  /** How far from there: inwards from an edge, right and up from the middle. */
  public synchronized void setPosition(double horizontal, double vertical) {
    try (Lifetime use = use()) {
      SetPosition(handle(), horizontal, vertical);
    }
  }

  /** The same; as parts of the page, 1 is its width or height. */
  public synchronized void setPosition(double horizontal, double vertical, boolean usePercentage) {
    try (Lifetime use = use()) {
      SetPosition(handle(), horizontal, vertical, usePercentage);
    }
  }

  /** By how many degrees they are turned, clockwise. */
  public synchronized void setRotation(double degrees) {
    try (Lifetime use = use()) {
      SetRotation(handle(), degrees);
    }
  }

  /** How opaque stamps are, from 0 to 1. */
  public synchronized void setOpacity(double opacity) {
    try (Lifetime use = use()) {
      SetOpacity(handle(), opacity);
    }
  }

  /** The font of texts. Without it they have one with their letters. */
  public synchronized void setFont(Font font) {
    try (Lifetime use = use(); Lifetime fontUse = font.use()) {
      use.addNeed(fontUse);
      SetFont(handle(), font.handle());
    }
  }

  /** The colour of texts in red, green and blue. */
  public synchronized void setFontColor(ColorPt color) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetFontColor(handle(), colorRecord.handle());
    }
  }

  /** Where short lines stand beside the widest one: -1 left, 0 in the middle, 1 right. */
  public synchronized void setTextAlignment(int alignment) {
    try (Lifetime use = use()) {
      SetTextAlignment(handle(), alignment);
    }
  }

  /** Whether they lie below what the page shows. */
  public synchronized void setAsBackground(boolean background) {
    try (Lifetime use = use()) {
      SetAsBackground(handle(), background);
    }
  }

  /** Whether they are annotations, which users can move and delete. */
  public synchronized void setAsAnnotation(boolean annotation) {
    try (Lifetime use = use()) {
      SetAsAnnotation(handle(), annotation);
    }
  }

  /** Whether the next stamps show on screens, as at first. */
  public synchronized void showsOnScreen(boolean onScreen) {
    try (Lifetime use = use()) {
      ShowsOnScreen(handle(), onScreen);
    }
  }

  /** Whether they show on paper, as at first. */
  public synchronized void showsOnPrint(boolean onPrint) {
    try (Lifetime use = use()) {
      ShowsOnPrint(handle(), onPrint);
    }
  }

  /** Stamps a text. */
  public synchronized void stampText(Doc doc, String text, PageSet pages) {
    requireNonNull(text);
    try (Lifetime use = use(); Lifetime docUse = doc.use(); Lifetime pagesUse = pages.use()) {
      StampText(handle(), doc.handle(), text, pages.handle());
    }
  }

  /** Stamps a picture, which may belong to any document. */
  public synchronized void stampImage(Doc doc, Image image, PageSet pages) {
    try (Lifetime use = use(); Lifetime docUse = doc.use(); Lifetime imageUse = image.use();
         Lifetime pagesUse = pages.use()) {
      StampImage(handle(), doc.handle(), image.handle(), pages.handle());
    }
  }

  /** Stamps a page, which may belong to any document. */
  public synchronized void stampPage(Doc doc, Page page, PageSet pages) {
    try (Lifetime use = use(); Lifetime docUse = doc.use(); Lifetime pageUse = page.use();
         Lifetime pagesUse = pages.use()) {
      StampPage(handle(), doc.handle(), page.handle(), pages.handle());
    }
  }

  /** Whether there are such stamps. */
  public static boolean hasStamps(Doc doc, PageSet pages) {
    try (Lifetime docUse = doc.use(); Lifetime pagesUse = pages.use()) {
      return HasStamps(doc.handle(), pages.handle());
    }
  }

  /** Takes stamps away, also those of other stampers, but not those that are annotations. */
  public static void deleteStamps(Doc doc, PageSet pages) {
    try (Lifetime docUse = doc.use(); Lifetime pagesUse = pages.use()) {
      DeleteStamps(doc.handle(), pages.handle());
    }
  }

  private static native long StamperCreate(int sizeType, double a, double b);
  private static native void Destroy(long stamper);
  private static native void SetSize(long stamper, int sizeType, double a, double b);
  private static native void SetAlignment(long stamper, int horizontal, int vertical);
  private static native void SetPosition(long stamper, double horizontal, double vertical);
  private static native void SetPosition(long stamper, double horizontal, double vertical, boolean usePercentage);
  private static native void SetRotation(long stamper, double degrees);
  private static native void SetOpacity(long stamper, double opacity);
  private static native void SetFont(long stamper, long font);
  private static native void SetFontColor(long stamper, long color);
  private static native void SetTextAlignment(long stamper, int alignment);
  private static native void SetAsBackground(long stamper, boolean background);
  private static native void SetAsAnnotation(long stamper, boolean annotation);
  private static native void ShowsOnScreen(long stamper, boolean onScreen);
  private static native void ShowsOnPrint(long stamper, boolean onPrint);
  private static native void StampText(long stamper, long doc, String text, long pages);
  private static native void StampImage(long stamper, long doc, long image, long pages);
  private static native void StampPage(long stamper, long doc, long page, long pages);
  private static native boolean HasStamps(long doc, long pages);
  private static native void DeleteStamps(long doc, long pages);
}

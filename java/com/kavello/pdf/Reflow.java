package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * The text of a page as HTML that flows, for small screens. Its highlights and underlines can be read and changed.
 * {@link Convert#createReflow} makes such an object.
 *
 * <p>The page is read once, by the first method that asks for something: settings count until then.
 */
public final class Reflow extends NativeObject implements AutoCloseable {
  private Reflow(long handle) {
    super(new Lifetime(handle, Reflow::Destroy), handle);
  }

  /** For the classes of the library: null for none. */
  public static Reflow of(long handle) {
    return handle == 0 ? null : new Reflow(handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** One XHTML document with its fonts in it. A page without text has a message instead. */
  public synchronized String getHtml() {
    try (Lifetime use = use()) {
      return GetHtml(handle());
    }
  }

  /**
   * Marks on the text, as a JSON array of objects with "id", "uniqueID", "type" (8: highlight, 9: underline, 10: squiggly
   * line, 11: strike-out), "color", "opacity" and "ranges", the first and the last letter of each stretch. An empty id
   * asks for all marks.
   */
  public synchronized String getAnnot(String id) {
    requireNonNull(id);
    try (Lifetime use = use()) {
      return GetAnnot(handle(), id);
    }
  }

  /**
   * Changes the page: one such object with an id changes that mark as far as its members say, or removes it when it has
   * only the id; without an id, it is a new mark. The result is the mark's id, or empty when it can't be done.
   */
  public synchronized String setAnnot(String json) {
    requireNonNull(json);
    try (Lifetime use = use()) {
      return SetAnnot(handle(), json);
    }
  }

  /** Images, as pictures between the paragraphs (false). */
  public synchronized void setIncludeImages(boolean include) {
    try (Lifetime use = use()) {
      SetIncludeImages(handle(), include);
    }
  }

  /** Whether marks are shown (false). */
  public synchronized void setHTMLOutputTextMarkup(boolean include) {
    try (Lifetime use = use()) {
      SetHTMLOutputTextMarkup(handle(), include);
    }
  }

  /** May hold markup. */
  public synchronized void setMessageWhenNoReflowContent(String content) {
    requireNonNull(content);
    try (Lifetime use = use()) {
      SetMessageWhenNoReflowContent(handle(), content);
    }
  }

  /** May hold markup. */
  public synchronized void setMessageWhenReflowFailed(String content) {
    requireNonNull(content);
    try (Lifetime use = use()) {
      SetMessageWhenReflowFailed(handle(), content);
    }
  }

  /** No images that fill the page (false). */
  public synchronized void setHideBackgroundImages(boolean hide) {
    try (Lifetime use = use()) {
      SetHideBackgroundImages(handle(), hide);
    }
  }

  /** No images below text (false). */
  public synchronized void setHideImagesUnderText(boolean hide) {
    try (Lifetime use = use()) {
      SetHideImagesUnderText(handle(), hide);
    }
  }

  /** No images below invisible text, as scans have it (true). */
  public synchronized void setHideImagesUnderInvisibleText(boolean hide) {
    try (Lifetime use = use()) {
      SetHideImagesUnderInvisibleText(handle(), hide);
    }
  }

  /** Text over images is only part of them (false). */
  public synchronized void setDoNotReflowTextOverImages(boolean doNotReflow) {
    try (Lifetime use = use()) {
      SetDoNotReflowTextOverImages(handle(), doNotReflow);
    }
  }

  /** A font in place of the page's own ones. */
  public synchronized void setFontOverrideName(String fontFamily) {
    requireNonNull(fontFamily);
    try (Lifetime use = use()) {
      SetFontOverrideName(handle(), fontFamily);
    }
  }

  /** Further rules, in CSS. */
  public synchronized void setCustomStyles(String styles) {
    requireNonNull(styles);
    try (Lifetime use = use()) {
      SetCustomStyles(handle(), styles);
    }
  }

  /** The places of tables and recognized zones, as attributes "data-bbox" (false). */
  public synchronized void setIncludeBBoxForRecognizedZones(boolean include) {
    try (Lifetime use = use()) {
      SetIncludeBBoxForRecognizedZones(handle(), include);
    }
  }

  private static native String GetHtml(long reflow);
  private static native String GetAnnot(long reflow, String id);
  private static native String SetAnnot(long reflow, String json);
  private static native void SetIncludeImages(long reflow, boolean include);
  private static native void SetHTMLOutputTextMarkup(long reflow, boolean include);
  private static native void SetMessageWhenNoReflowContent(long reflow, String content);
  private static native void SetMessageWhenReflowFailed(long reflow, String content);
  private static native void SetHideBackgroundImages(long reflow, boolean hide);
  private static native void SetHideImagesUnderText(long reflow, boolean hide);
  private static native void SetHideImagesUnderInvisibleText(long reflow, boolean hide);
  private static native void SetDoNotReflowTextOverImages(long reflow, boolean doNotReflow);
  private static native void SetFontOverrideName(long reflow, String fontFamily);
  private static native void SetCustomStyles(long reflow, String styles);
  private static native void SetIncludeBBoxForRecognizedZones(long reflow, boolean include);
  private static native void Destroy(long reflow);
}

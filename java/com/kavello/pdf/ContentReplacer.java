package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.sdf.Obj;

/**
 * Fills pages that are templates: keys such as [NAME] become values, and areas get another text or picture.
 *
 * <p>The text behind a key keeps its distance to the value, and values look like their keys. What was set holds for all
 * pages that follow.
 */
public final class ContentReplacer extends NativeObject implements AutoCloseable {
  /** Makes one without any values. */
  public ContentReplacer() {
    this(ContentReplacerCreate());
  }

  private ContentReplacer(long handle) {
    super(new Lifetime(handle, ContentReplacer::ContentReplacerDestroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** The value of a key, which stays on the page without one. */
  public synchronized void addString(String key, String value) {
    requireNonNull(key);
    requireNonNull(value);
    try (Lifetime use = use()) {
      AddString(handle(), key, value);
    }
  }

  /**
   * What stands around keys: "[" and "]" at first. When one of them is empty, keys are words, whose case does not
   * count.
   */
  public synchronized void setMatchStrings(String start, String end) {
    requireNonNull(start);
    requireNonNull(end);
    try (Lifetime use = use()) {
      SetMatchStrings(handle(), start, end);
    }
  }

  /** The text that takes the place of what is in an area. */
  public synchronized void addText(Rect area, String text) {
    requireNonNull(text);
    try (Lifetime use = use(); Record areaRecord = area.record()) {
      AddText(handle(), areaRecord.handle(), text);
    }
  }

  /** The picture, an image of the same document, that takes the place of the one that fits an area best. */
  public synchronized void addImage(Rect area, Obj image) {
    try (Lifetime use = use(); Record areaRecord = area.record(); Lifetime imageUse = image.use()) {
      use.addNeed(imageUse);
      AddImage(handle(), areaRecord.handle(), image.handle());
    }
  }

  /** Fills a page. */
  public synchronized void process(Page page) {
    try (Lifetime use = use(); Lifetime pageUse = page.use()) {
      Process(handle(), page.handle());
    }
  }

  private static native long ContentReplacerCreate();
  private static native void ContentReplacerDestroy(long replacer);
  private static native void AddString(long replacer, String templateText, String replacementText);
  private static native void SetMatchStrings(long replacer, String startStr, String endStr);
  private static native void AddText(long replacer, long targetRegion, String replacementText);
  private static native void AddImage(long replacer, long targetRegion, long replacementImage);
  private static native void Process(long replacer, long page);
}

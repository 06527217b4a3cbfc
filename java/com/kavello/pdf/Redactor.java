package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.sdf.Doc;

/**
 * Removes content from a document for good: text, drawings, parts of pictures and notes under rectangles.
 *
 * <p>What was there is in no byte of the file that is saved next. The same words in other places stay: on other pages,
 * in titles and metadata, in attached files and names. {@link Sanitizer} removes most of these.
 */
public final class Redactor {
  static {
    Library.load();
  }

  private Redactor() {}

  /** An area of a page, which count from 1. */
  public static final class Area {
    private final int page;
    private final Rect rect;
    private final boolean isNegative;
    private final String text;

    /**
     * What is in it goes; a negative one stays, and all around it goes. The text, which may be empty, is written
     * there.
     */
    public Area(int page, Rect rect, boolean isNegative, String text) {
      this.page = page;
      this.rect = requireNonNull(rect);
      this.isNegative = isNegative;
      this.text = requireNonNull(text);
    }

    private long create() {
      try (Record box = rect.record()) {
        return RedactionCreate(page, box.handle(), isNegative, text);
      }
    }
  }

  /** How the areas look afterwards. */
  public static final class Appearance {
    /** Whether the areas are painted, in the colours below. */
    public boolean drawOverlay = true;

    public ColorPt areaColor = new ColorPt(1, 1, 1);
    public ColorPt negativeColor = new ColorPt(1, 1, 1);
    public boolean drawBorder = true;

    /** Whether the texts of the areas are written there: in which font (null: any), and in which sizes. */
    public boolean drawText = true;

    public Font font;
    public double smallestText = 2;
    public double largestText = 24;
    public ColorPt textColor = new ColorPt(0, 0, 0);

    /** -1 is left or at the bottom, 0 in the middle, 1 right or at the top. */
    public int alignX = -1;

    public int alignY = 1;
    public boolean wrapText;

    /** Whether the places of what went are painted, in the colour below. */
    public boolean markRemoved;

    public ColorPt removedColor = new ColorPt(0.3, 0.3, 0.3);
  }

  /** Removes what is in these areas, in coordinates of their pages. Areas on pages that do not exist are left out. */
  public static void redact(Doc doc, Area... areas) {
    redact(doc, areas, new Appearance(), false, false);
  }

  /**
   * The same with an appearance. When there is a negative area on some page, those without any can become blank. Coordinates
   * can be those of the page as it is seen, cropped and rotated.
   */
  public static void redact(
      Doc doc, Area[] areas, Appearance look, boolean blankOtherPages, boolean displayCoordinates) {
    long[] redactions = new long[areas.length];
    try (Lifetime use = doc.use(); Lifetime fontUse = look.font == null ? null : look.font.use();
         Record area = look.areaColor.record(); Record negative = look.negativeColor.record();
         Record text = look.textColor.record(); Record removed = look.removedColor.record()) {
      for (int i = 0; i < areas.length; i++) redactions[i] = areas[i].create();
      Redact(doc.handle(), redactions, look.drawOverlay, area.handle(), negative.handle(), look.drawBorder,
          look.drawText, look.font == null ? 0 : look.font.handle(), look.smallestText, look.largestText, text.handle(),
          look.alignX, look.alignY, look.wrapText, look.markRemoved, removed.handle(), blankOtherPages,
          displayCoordinates);
    } finally {
      for (long redaction : redactions) RedactionDestroy(redaction);
    }
  }

  private static native long RedactionCreate(int page, long area, boolean negative, String text);
  private static native void RedactionDestroy(long redaction);
  private static native void Redact(long doc, long[] redactions, boolean drawOverlay, long areaColor,
      long negativeColor, boolean drawBorder, boolean drawText, long font, double smallestText, double largestText,
      long textColor, int alignX, int alignY, boolean wrapText, boolean markRemoved, long removedColor,
      boolean negativeAllPages, boolean pageCoordinates);
}

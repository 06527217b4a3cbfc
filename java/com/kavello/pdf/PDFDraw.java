package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.pdf.ocg.Context;
import com.kavello.sdf.Obj;
import java.awt.image.BufferedImage;
import java.awt.image.DataBufferInt;

/** Draws pages into image files and pictures. It keeps its settings from page to page, of whatever document. */
public final class PDFDraw extends NativeObject implements AutoCloseable {
  /** Makes a drawer for a resolution in pixels per inch. */
  public PDFDraw(double dpi) {
    this(PDFDrawCreate(dpi), new long[1]);
    lifetime().hold(getPixelSize(dpi));
  }

  private final long[] report; // the native record of who learns what can't be drawn

  private PDFDraw(long handle, long[] report) {
    super(new Lifetime(handle, draw -> Destroy(draw, report[0])), handle);
    this.report = report;
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** 0, the only type here. */
  public synchronized void setRasterizerType(int type) {
    try (Lifetime use = use()) {
      SetRasterizerType(handle(), type);
    }
  }

  /** Sets the resolution, in pixels per inch. */
  public synchronized void setDPI(double dpi) {
    try (Lifetime use = use()) {
      SetDPI(handle(), dpi);
      use.hold(getPixelSize(dpi));
    }
  }

  // It keeps the pixels of its last page, which is about as large as a sheet of letter paper.
  private static long getPixelSize(double dpi) {
    return (long) Math.min(400 * dpi * dpi, 1e9);
  }

  /** Sets the size in pixels, in place of a resolution. A width or height of 0 follows from the other. */
  public synchronized void setImageSize(int width, int height, boolean keepAspectRatio) {
    try (Lifetime use = use()) {
      SetImageSize(handle(), width, height, keepAspectRatio);
    }
  }

  /** Sets which box of a page is drawn; at first {@link Page#CROP_BOX}. */
  public synchronized void setPageBox(int box) {
    try (Lifetime use = use()) {
      SetPageBox(handle(), box);
    }
  }

  /** Draws only this part of pages, in their own coordinates. */
  public synchronized void setClipRect(Rect rect) {
    try (Lifetime use = use(); Record rectRecord = rect.record()) {
      SetClipRect(handle(), rectRecord.handle());
    }
  }

  /** Off: draws upside down. */
  public synchronized void setFlipYAxis(boolean flip) {
    try (Lifetime use = use()) {
      SetFlipYAxis(handle(), flip);
    }
  }

  /** Turns pages by {@link Page#ROTATE_90} and so on, beyond their own rotation. */
  public synchronized void setRotate(int rotation) {
    try (Lifetime use = use()) {
      SetRotate(handle(), rotation);
    }
  }

  /** Draws on transparent paper. */
  public synchronized void setPageTransparent(boolean transparent) {
    try (Lifetime use = use()) {
      SetPageTransparent(handle(), transparent);
    }
  }

  /** Sets the colour of the paper, white at first: red, green and blue from 0 to 255. */
  public synchronized void setDefaultPageColor(int red, int green, int blue) {
    try (Lifetime use = use()) {
      SetDefaultPageColor(handle(), (byte) red, (byte) green, (byte) blue);
    }
  }

  /** Whether annotations are drawn. */
  public synchronized void setDrawAnnotations(boolean enable) {
    try (Lifetime use = use()) {
      SetDrawAnnotations(handle(), enable);
    }
  }

  /** Tints the form fields that can be filled in. */
  public synchronized void setHighlightFields(boolean highlight) {
    try (Lifetime use = use()) {
      SetHighlightFields(handle(), highlight);
    }
  }

  /** Shows the annotations and layers that are meant for print, not those for screens. */
  public synchronized void setPrintMode(boolean isPrinting) {
    try (Lifetime use = use()) {
      SetPrintMode(handle(), isPrinting);
    }
  }

  /** Which layers show. Until this is called, it is what each document says. */
  public synchronized void setOCGContext(Context context) {
    try (Lifetime use = lifetime().useAnew(); Lifetime contextUse = context.use()) {
      SetOCGContext(handle(), context.handle());
      use.setNeeds(contextUse);
    }
  }

  /**
   * Whether inks are mixed where they are printed over each other: 0 never, 1 always, 2 in PDF/X documents, as at
   * first.
   */
  public synchronized void setOverprint(int mode) {
    try (Lifetime use = use()) {
      SetOverprint(handle(), mode);
    }
  }

  /** Whether edges are smooth. */
  public synchronized void setAntiAliasing(boolean enable) {
    try (Lifetime use = use()) {
      SetAntiAliasing(handle(), enable);
    }
  }

  /** Whether paths are moved to whole pixels. */
  public synchronized void setPathHinting(boolean enable) {
    try (Lifetime use = use()) {
      SetPathHinting(handle(), enable);
    }
  }

  /** Thin lines: as whole pixels; never thinner than a pixel. */
  public synchronized void setThinLineAdjustment(boolean pixelGridFit, boolean strokeAdjust) {
    try (Lifetime use = use()) {
      SetThinLineAdjustment(handle(), pixelGridFit, strokeAdjust);
    }
  }

  /** Makes smooth edges lighter or darker. */
  public synchronized void setGamma(double exponent) {
    try (Lifetime use = use()) {
      SetGamma(handle(), exponent);
    }
  }

  /** Whether images are smoothed when they are scaled, and whether that may take longer. */
  public synchronized void setImageSmoothing(boolean smoothing, boolean highQuality) {
    try (Lifetime use = use()) {
      SetImageSmoothing(handle(), smoothing, highQuality);
    }
  }

  /** Keeps glyphs from page to page, as at first. */
  public synchronized void setCaching(boolean enable) {
    try (Lifetime use = use()) {
      SetCaching(handle(), enable);
    }
  }

  /** Changes the colours of the picture: 0 not at all, 1 inverted, 2 shades of grey, 3 night. */
  public synchronized void setColorPostProcessMode(int mode) {
    try (Lifetime use = use()) {
      SetColorPostProcessMode(handle(), mode);
    }
  }

  /** Sets who learns what can't be drawn. */
  public synchronized void setErrorReport(ErrorReport callback, Object data) {
    requireNonNull(callback);
    try (Lifetime use = use()) {
      long former = report[0];
      report[0] = SetErrorReportProc(handle(), callback, data);
      if (former != 0) DestroyProcData(former);
    }
  }

  /** Draws a page into a file. The format is "PNG", "JPEG", "TIFF", "BMP" or "RAW", or "PNG8" or "TIFF8". */
  public void export(Page page, String path, String format) {
    export(page, path, format, null);
  }

  /**
   * The same with a dictionary of hints: /ColorSpace is /Gray, /CMYK or /Separation, /BPC 1 for black and white,
   * /Dither true for dots in place of colours, /Quality that of JPEG from 10 to 100, /TileSize the size of parts.
   */
  public synchronized void export(Page page, String path, String format, Obj hints) {
    requireNonNull(path);
    requireNonNull(format);
    try (Lifetime use = use(); Lifetime reading = page.use(); Lifetime hintsUse = hints == null ? null : hints.use()) {
      Export(handle(), page.handle(), path, format, handleOf(hints));
    }
  }

  /** Draws a page. */
  public synchronized BufferedImage getBitmap(Page page) {
    try (Lifetime use = use(); Lifetime reading = page.use()) {
      long[] bitmap = GetBitmap(handle(), page.handle()); // its address, width, height, and bytes in a row
      BufferedImage image = new BufferedImage((int) bitmap[1], (int) bitmap[2], BufferedImage.TYPE_INT_ARGB_PRE);
      SetDataBuf(handle(), bitmap[0], ((DataBufferInt) image.getRaster().getDataBuffer()).getData());
      return image;
    }
  }

  /** Draws a page for each of its inks: cyan, magenta, yellow, black, what is covered at all, then inks of its own. */
  public synchronized Separation[] getSeparationBitmaps(Page page) {
    try (Lifetime use = use(); Lifetime reading = page.use()) {
      return GetSeparationBitmaps(handle(), page.handle());
    }
  }

  private static native long PDFDrawCreate(double dpi);
  private static native void Destroy(long draw, long report);
  private static native void SetRasterizerType(long draw, int type);
  private static native void SetDPI(long draw, double dpi);
  private static native void SetImageSize(long draw, int width, int height, boolean keepAspectRatio);
  private static native void SetPageBox(long draw, int box);
  private static native void SetClipRect(long draw, long rect);
  private static native void SetFlipYAxis(long draw, boolean flip);
  private static native void SetRotate(long draw, int rotation);
  private static native void SetPageTransparent(long draw, boolean transparent);
  private static native void SetDefaultPageColor(long draw, byte r, byte g, byte b);
  private static native void SetDrawAnnotations(long draw, boolean enable);
  private static native void SetHighlightFields(long draw, boolean highlight);
  private static native void SetPrintMode(long draw, boolean isPrinting);
  private static native void SetOCGContext(long draw, long context);
  private static native void SetOverprint(long draw, int mode);
  private static native void SetAntiAliasing(long draw, boolean enable);
  private static native void SetPathHinting(long draw, boolean enable);
  private static native void SetThinLineAdjustment(long draw, boolean pixelGridFit, boolean strokeAdjust);
  private static native void SetGamma(long draw, double exponent);
  private static native void SetImageSmoothing(long draw, boolean smoothing, boolean highQuality);
  private static native void SetCaching(long draw, boolean enable);
  private static native void SetColorPostProcessMode(long draw, int mode);
  private static native long SetErrorReportProc(long draw, Object callback, Object data);
  private static native void Export(long draw, long page, String path, String format, long hints);
  private static native long[] GetBitmap(long draw, long page);
  private static native Separation[] GetSeparationBitmaps(long draw, long page);
  private static native void DestroyProcData(long report);
  private static native void DrawInRect(long draw, long page, long deviceContext, long rect);
  private static native void SetDataBuf(long draw, long bitmap, int[] pixels);
  private static native void SetDataBufByte(long draw, long bitmap, byte[] pixels);
}

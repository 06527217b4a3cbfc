package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Matrix2D;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.filters.Filter;
import com.kavello.pdf.ocg.Context;
import com.kavello.sdf.Doc;
import java.awt.image.BufferedImage;
import java.util.ArrayList;
import java.util.List;

/**
 * Shows a document in a window of the program: scrolled, zoomed, turned, pages side by side. Pages are drawn in the
 * background, and the picture of the window has what is there:
 *
 * <pre>view.onSize(1000, 1200); view.setDoc(doc); ... when a listener hears of a new picture: view.getBuffer(pixels);
 * </pre>
 *
 * <p>Page numbers begin with 1. The viewer shares the document with the program: whoever changes it locks it with
 * {@link #docLock}, and tells the viewer afterwards what to draw again. Listeners are called on threads of the viewer,
 * and may call it.
 */
public final class PDFViewCtrl extends NativeObject implements AutoCloseable {
  /** What {@link #setPageViewMode} takes: the page fills the window. */
  public static final int FIT_PAGE = 0;

  /** The widest page does. */
  public static final int FIT_WIDTH = 1;

  /** The highest page does. */
  public static final int FIT_HEIGHT = 2;

  /** The zoom stays. */
  public static final int ZOOM = 3;

  /** What {@link #setPagePresentationMode} takes: one page. */
  public static final int SINGLE_PAGE = 1;

  /** All pages, in one column. */
  public static final int SINGLE_CONT = 2;

  /** Pages 1 and 2 side by side, or 3 and 4. */
  public static final int FACING = 3;

  /** The same, all rows. */
  public static final int FACING_CONT = 4;

  /** Page 1 alone, or 2 and 3. */
  public static final int FACING_COVER = 5;

  /** The same, all rows. */
  public static final int FACING_COVER_CONT = 6;

  /** What {@link #setTextSelectionMode} takes: along the text. */
  public static final int STRUCTURAL = 0;

  /** What lies in a rectangle. */
  public static final int RECTANGULAR = 1;

  /** Along the text, also when the mouse begins beside it. */
  public static final int STRUCTURAL_FROM_ANYWHERE = 2;

  /** Hears of drawing. */
  public interface RenderListener {
    /** Something is drawn now. */
    void renderBegin();

    /** The window has a new picture. */
    void renderEnd();
  }

  /** What {@link #enableFloatingAnnotTiles} takes: annotations that are plain paths come as text. */
  public static final int ANNOT_OUTLINES = 1;

  /** The same: pictures stay when an annotation only gets another place in the list of its page. */
  public static final int KEEP_RENUMBERED_ANNOTS = 32;

  /** Gets the pictures of annotations, and hears where they go. */
  public interface AnnotTileListener {
    /**
     * Called on a thread of the viewer.
     *
     * @param event 1: a picture; 2: one that is to be multiplied with the page; 3: an outline as text, four bytes in
     *     each number; 128: the picture has moved or has another size; 129: it is gone; 130: all are gone; 131: all are
     *     there; 132: the annotation has another index, which is the width
     * @param pixels 0xAARRGGBB, the colours weighted by the opacity; null for other events
     * @param page its number, from 1
     * @param index in the annotations of the page
     * @param annot the same for all events of an annotation
     * @param x where the annotation lies on its page, in pixels, from the left
     * @param y the same from above
     * @param offsetX where its picture begins, seen from there; of an outline, the width of the annotation
     * @param offsetY the same from above; of an outline, the height
     * @param remaining how many events are still to come
     * @param stamp the same for all events that belong together
     */
    void annotTile(int event, int[] pixels, int width, int height, int stride, int page, int index, long annot, long x,
        long y, int offsetX, int offsetY, int remaining, int stamp);
  }

  /** Hears of another current page. */
  public interface CurrentPageListener {
    /** Called on the thread of the call that has changed the page. The data are those given with the listener. */
    void reportCurrentPage(int currentPage, int numPages, Object data);
  }

  /** Hears what scripts of the document tell the program. */
  public interface JavaScriptEventListener {
    /** Called with the two texts of a script. */
    void handleEvent(String type, String json, Object data);
  }

  /** Hears of each search once. */
  public interface FindTextHandler {
    /** The selection has nothing when nothing was found. */
    void handleFindText(boolean success, Selection selection, Object data);
  }

  /** Hears of each request for a thumbnail once. */
  public interface ThumbAsyncHandler {
    /** The picture is null when there is none. */
    void handleThumbnail(int page, BufferedImage picture, Object data);
  }

  /** What is selected on a page, as it was when the caller asked. */
  public static final class Selection extends NativeObject implements AutoCloseable {
    private Selection(long handle) {
      super(new Lifetime(handle, PDFViewCtrl::SelectionDestroy), handle);
    }

    /** Frees it. */
    @Override
    public void close() {
      lifetime().end();
    }

    /** The page; -1 for none. */
    public int getPageNum() {
      try (Lifetime use = use()) {
        return SelectionGetPageNum(handle());
      }
    }

    /** The corners of its pieces on the page: x1, y1 to x4, y4 of each. */
    public double[] getQuads() {
      try (Lifetime use = use()) {
        return SelectionGetQuads(handle());
      }
    }

    /** The text. */
    public String getAsUnicode() {
      try (Lifetime use = use()) {
        return SelectionGetAsUnicode(handle());
      }
    }

    /** The text with its formats. */
    public String getAsHtml() {
      try (Lifetime use = use()) {
        return SelectionGetAsHtml(handle());
      }
    }
  }

  /** A web address in the text of a page. */
  public static final class LinkInfo {
    private String mUrl;
    private double mX1;
    private double mX2;
    private double mY1;
    private double mY2;

    private LinkInfo() {}

    /** The address. */
    public String getURL() {
      return mUrl;
    }

    /** Where it stands on the page. */
    public Rect getRect() {
      return new Rect(mX1, mY1, mX2, mY2);
    }
  }

  // The library calls these methods by their names. It keeps the object, which must not keep the viewer.
  private static final class Events {
    private volatile RenderListener listener;
    private volatile AnnotTileListener annots;

    void RenderBegin(PDFViewCtrl view) {
      RenderListener now = listener;
      if (now != null) now.renderBegin();
    }

    void RenderEnd() {
      RenderListener now = listener;
      if (now != null) now.renderEnd();
    }

    void NonProgressRepaint(PDFViewCtrl view) {
      RenderEnd();
    }

    void AnnotBitmapProc(PDFViewCtrl view, int event, int[] pixels, int width, int height, int stride, int page,
        int index, long annot, long x, long y, int offsetX, int offsetY, int remaining, int stamp) {
      annots.annotTile(event, pixels, width, height, stride, page, index, annot, x, y, offsetX, offsetY, remaining,
          stamp);
    }
  }

  // The native records of listeners. Threads of the viewer may use them until it ends.
  private static final class Records {
    private final long render;
    private final List<Long> others = new ArrayList<>();

    Records(long render) {
      this.render = render;
    }

    synchronized void add(long record) {
      others.add(record);
    }

    synchronized void free(long view) {
      Destroy(view);
      DestroyRenderData(render, 0, 0, 0, 0, 0, 0);
      for (long record : others) DestroyFindTextData(record);
    }
  }

  private static final class FoundText {
    private final FindTextHandler handler;

    FoundText(FindTextHandler handler) {
      this.handler = handler;
    }

    void nativeHandleFindText(boolean success, long selection, Object data) {
      handler.handleFindText(success, new Selection(selection), data);
    }
  }

  private static final class Thumbnail {
    private final ThumbAsyncHandler handler;

    Thumbnail(ThumbAsyncHandler handler) {
      this.handler = handler;
    }

    void thumbAsyncHandlerProc(int page, boolean wasFound, Object pixels, int width, int height, Object data) {
      BufferedImage picture = null;
      if (wasFound) {
        picture = new BufferedImage(width, height, BufferedImage.TYPE_INT_ARGB_PRE);
        picture.getRaster().setDataElements(0, 0, width, height, pixels);
      }
      handler.handleThumbnail(page, picture, data);
    }
  }

  private final Events events;
  private final Records records;
  private volatile PDFDoc doc; // the one that it shows

  /** A viewer without a document. */
  public PDFViewCtrl() {
    this(new Events());
  }

  private PDFViewCtrl(Events events) {
    this(events, PDFViewCtrlCreate2(null, events));
  }

  private PDFViewCtrl(Events events, long[] handles) {
    this(events, handles[0], new Records(handles[1]));
  }

  private PDFViewCtrl(Events events, long handle, Records records) {
    super(new Lifetime(handle, records::free), handle);
    this.events = events;
    this.records = records;
  }

  /** Frees it. Its listeners hear nothing afterwards. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Sets who hears of drawing; null for nobody. */
  public void setRenderListener(RenderListener listener) {
    events.listener = listener;
  }

  /** Pages are drawn without their annotations from now on: the listener gets a picture of each, to lay over them. */
  public void enableFloatingAnnotTiles(AnnotTileListener listener, int options) {
    requireNonNull(listener);
    try (Lifetime use = use()) {
      events.annots = listener;
      EnableFloatingAnnotTiles(handle(), records.render, options);
    }
  }

  /** Whether the listener also hears when drawing begins. */
  public void setProgressiveRendering(boolean progressive) {
    try (Lifetime use = use()) {
      SetProgressiveRendering(records.render, progressive);
    }
  }

  /** Sets who learns what can't be drawn. */
  public void setErrorReport(ErrorReport report, Object data) {
    requireNonNull(report);
    try (Lifetime use = use()) {
      records.add(SetErrorReportProc(handle(), report, data));
    }
  }

  /** Sets who hears of another current page. */
  public void setCurrentPageListener(CurrentPageListener listener, Object data) {
    requireNonNull(listener);
    try (Lifetime use = use()) {
      records.add(SetCurrentPageProc(handle(), listener, data));
    }
  }

  /** Sets who hears what scripts of the document tell. */
  public void setJavaScriptEventListener(JavaScriptEventListener listener, Object data) {
    requireNonNull(listener);
    try (Lifetime use = use()) {
      records.add(SetJavaScriptEventCallback(handle(), listener, data));
    }
  }

  /** Sets who hears of searches. */
  public void setFindTextHandler(FindTextHandler handler, Object data) {
    requireNonNull(handler);
    try (Lifetime use = use()) {
      records.add(SetFindTextHandler(handle(), new FoundText(handler), data));
    }
  }

  /** Shows a document, in place of the one before. */
  public void setDoc(PDFDoc document) {
    try (Lifetime use = use(); Lifetime documentUse = document.use()) {
      doc = null; // nothing is shown when this fails
      SetDoc(handle(), document.handle());
      doc = document;
    }
  }

  /** The document that is shown; null for none. */
  public PDFDoc getDoc() {
    return doc;
  }

  /** Shows nothing. */
  public void closeDoc() {
    try (Lifetime use = use()) {
      CloseDoc(handle());
      doc = null;
    }
  }

  /** Makes the pages of a conversion in the background, and shows its document meanwhile. */
  public void openUniversalDocument(DocumentConversion conversion) {
    PDFDoc made = conversion.getDoc();
    try (Lifetime use = use(); Lifetime conversionUse = conversion.use()) {
      doc = null;
      OpenUniversalDocumentNoDoc(handle(), conversion.handle());
      doc = made;
    }
  }

  /**
   * Copies the picture of the window: 0xAARRGGBB for each pixel, row by row. The array has room for {@link
   * #getBufferWidth} times {@link #getBufferHeight} of them.
   */
  public void getBuffer(int[] pixels) {
    requireNonNull(pixels);
    try (Lifetime use = use()) {
      GetBuffer(handle(), pixels);
    }
  }

  /** The same after scrolling to a place, in pixels. */
  public void updateData(int[] pixels, int horizontalPosition, int verticalPosition) {
    requireNonNull(pixels);
    try (Lifetime use = use()) {
      UpdateData(handle(), pixels, horizontalPosition, verticalPosition);
    }
  }

  /** The annotations of a page. */
  public Annot[] getAnnotationsOnPage(int page) {
    PDFDoc shown = doc;
    if (shown == null) return new Annot[0];
    try (Lifetime use = use(); Lifetime documentUse = shown.use()) {
      long[] handles = GetAnnotationsOnPage(handle(), page);
      Annot[] annots = new Annot[handles.length];
      for (int i = 0; i < annots.length; ++i) annots[i] = Annot.of(lifetimeOf(shown), handles[i]);
      return annots;
    }
  }

  /** Lets several people annotate the document, see {@link ExternalAnnotManager}. The mode stays the same. */
  public ExternalAnnotManager getExternalAnnotManager(String author, int mode) {
    requireNonNull(author);
    try (Lifetime use = use()) {
      return ExternalAnnotManager.of(GetExternalAnnotManager(handle(), author, mode), lifetime());
    }
  }

  /** For each canvas its first page, or 0 when it has all, its width and its height in pixels. */
  public long[] getAllCanvasPixelSizes() {
    try (Lifetime use = use()) {
      return GetAllCanvasPixelSizes(handle());
    }
  }

  /** Which layers show; null: all. */
  public void setOCGContext(Context context) {
    try (Lifetime use = use(); Lifetime contextUse = context == null ? null : context.use()) {
      SetOCGContext(handle(), handleOf(context));
    }
  }

  /** Which layers show now, as a copy; null when the document has none. */
  public Context getOCGContext() {
    PDFDoc shown = doc;
    if (shown == null) return null;
    try (Lifetime use = use(); Lifetime documentUse = shown.use()) {
      return Context.copy(lifetimeOf(shown), GetOCGContext(handle()));
    }
  }

  /** A map of colours, which a picture has along its upper edge, from dark to light. */
  public void setColorPostProcessMapFile(Filter image) {
    try (Lifetime use = use(); Lifetime imageUse = image.use()) {
      SetColorPostProcessMapFile(handle(), image.handle());
    }
  }

  /** How much of the content of a document is kept, in bytes, and whether on the disk. It must not be shown yet. */
  public static void setViewerCache(Doc document, int maxCacheSize, boolean onDisk) {
    try (Lifetime documentUse = document.use()) {
      SetViewerCache(document.handle(), maxCacheSize, onDisk);
    }
  }

  /** What is selected on a page; below 1: on the first one that has something selected. */
  public Selection getSelection(int page) {
    try (Lifetime use = use()) {
      return new Selection(GetSelection(handle(), page));
    }
  }

  /** The web address at a point of the window; null for none. */
  public LinkInfo getLinkAt(int x, int y) {
    try (Lifetime use = use()) {
      return GetLinkAt(handle(), x, y);
    }
  }

  /** Asks for a small picture of a page, which is made in the background. */
  public void getThumbAsync(int page, ThumbAsyncHandler handler, Object data) {
    requireNonNull(handler);
    try (Lifetime use = use()) {
      GetThumbAsync(handle(), page, new Thumbnail(handler), data);
    }
  }

  /**
   * Locks the document to change it. A thread may lock it several times, and unlocks it as often. Drawing can stop at
   * once; it goes on after the unlocking.
   */
  public void docLock(boolean cancelRendering) {
    try (Lifetime use = use()) {
      DocLock(handle(), cancelRendering);
    }
  }

  /** Ends that. */
  public void docUnlock() {
    try (Lifetime use = use()) {
      DocUnlock(handle());
    }
  }

  /** Like {@link #docLock}, but gives up after a time; false: it did. */
  public boolean docTryLock(int milliseconds) {
    try (Lifetime use = use()) {
      return DocTryLock(handle(), milliseconds);
    }
  }

  /** Locks the document to read it, as others may at the same time. */
  public void docLockRead() {
    try (Lifetime use = use()) {
      DocLockRead(handle());
    }
  }

  /** Ends that. */
  public void docUnlockRead() {
    try (Lifetime use = use()) {
      DocUnlockRead(handle());
    }
  }

  /** Like {@link #docLockRead}, but gives up after a time; false: it did. */
  public boolean docTryLockRead(int milliseconds) {
    try (Lifetime use = use()) {
      return DocTryLockRead(handle(), milliseconds);
    }
  }

  /** Draws again what fields and annotations have changed. Text fields and choices get new appearances before. */
  public void refreshAndUpdate(ViewChangeCollection changes) {
    try (Lifetime use = use(); Lifetime changesUse = changes.use()) {
      RefreshAndUpdate(handle(), changes.handle());
    }
  }

  /** Tells that pages were added, removed or changed. */
  public void updatePageLayout() {
    try (Lifetime use = use()) {
      UpdatePageLayout(handle());
    }
  }

  /** Sets how the zoom follows the window: {@link #FIT_PAGE} and so on. */
  public void setPageViewMode(int mode) {
    try (Lifetime use = use()) {
      SetPageViewMode(handle(), mode);
    }
  }

  /** How the zoom follows the window. */
  public int getPageViewMode() {
    try (Lifetime use = use()) {
      return GetPageViewMode(handle());
    }
  }

  /** The same for pages that come up one by one; above 3: as the others. */
  public void setPageRefViewMode(int mode) {
    try (Lifetime use = use()) {
      SetPageRefViewMode(handle(), mode);
    }
  }

  /** The same for pages that come up one by one. */
  public int getPageRefViewMode() {
    try (Lifetime use = use()) {
      return GetPageRefViewMode(handle());
    }
  }

  /** The zoom that a mode would give. */
  public double getRefZoom(int mode) {
    try (Lifetime use = use()) {
      return GetRefZoom(handle(), mode);
    }
  }

  /** The same for a page. */
  public double getRefZoomForPage(int mode, int page) {
    try (Lifetime use = use()) {
      return GetRefZoomForPage(handle(), mode, page);
    }
  }

  /** Sets which pages show side by side: {@link #SINGLE_PAGE} and so on. */
  public void setPagePresentationMode(int mode) {
    try (Lifetime use = use()) {
      SetPagePresentationMode(handle(), mode);
    }
  }

  /** Which pages show side by side. */
  public int getPagePresentationMode() {
    try (Lifetime use = use()) {
      return GetPagePresentationMode(handle());
    }
  }

  /** Where pages lie in a wider window: below 0 left, 0 in the middle, above right. */
  public void setHorizontalAlign(int align) {
    try (Lifetime use = use()) {
      SetHorizontalAlign(handle(), align);
    }
  }

  /** Where pages lie in a higher window: below 0 above, 0 in the middle, above below. */
  public void setVerticalAlign(int align) {
    try (Lifetime use = use()) {
      SetVerticalAlign(handle(), align);
    }
  }

  /** Sets the pixels between columns and rows, and around all pages. */
  public void setPageSpacing(int columnSpace, int rowSpace, int horizontalPad, int verticalPad) {
    try (Lifetime use = use()) {
      SetPageSpacing(handle(), columnSpace, rowSpace, horizontalPad, verticalPad);
    }
  }

  /** These four. */
  public int[] getPageSpacing() {
    try (Lifetime use = use()) {
      return GetPageSpacing(handle());
    }
  }

  /** Draws a line around each page. */
  public void setPageBorderVisibility(boolean visible) {
    try (Lifetime use = use()) {
      SetPageBorderVisibility(handle(), visible);
    }
  }

  /** Shows squares where a page is transparent. */
  public void setPageTransparencyGrid(boolean enable) {
    try (Lifetime use = use()) {
      SetPageTransparencyGrid(handle(), enable);
    }
  }

  /** The page in the middle of the window, from 1; 0 without a document. */
  public int getCurrentPage() {
    try (Lifetime use = use()) {
      return GetCurrentPage(handle());
    }
  }

  /** How many pages the document has. */
  public int getPagesCount() {
    try (Lifetime use = use()) {
      return GetPagesCount(handle());
    }
  }

  /** Those that show now. */
  public int[] getVisiblePages() {
    try (Lifetime use = use()) {
      return GetVisiblePages(handle());
    }
  }

  /** Shows another page; false when there is none. */
  public boolean gotoFirstPage() {
    try (Lifetime use = use()) {
      return GotoFirstPage(handle());
    }
  }

  /** Shows another page; false when there is none. */
  public boolean gotoLastPage() {
    try (Lifetime use = use()) {
      return GotoLastPage(handle());
    }
  }

  /** Shows another page; false when there is none. */
  public boolean gotoNextPage() {
    try (Lifetime use = use()) {
      return GotoNextPage(handle());
    }
  }

  /** Shows another page; false when there is none. */
  public boolean gotoPreviousPage() {
    try (Lifetime use = use()) {
      return GotoPreviousPage(handle());
    }
  }

  /** Shows a page, from 1; false when there is none. */
  public boolean setCurrentPage(int page) {
    try (Lifetime use = use()) {
      return SetCurrentPage(handle(), page);
    }
  }

  /** Lets a part of a page, in its own space, fill the window. */
  public boolean showRect(int page, Rect rect) {
    try (Lifetime use = use(); Record rectRecord = rect.record()) {
      return ShowRect(handle(), page, rectRecord.handle());
    }
  }

  /** Brings an annotation into the window, and tells where it is there. */
  public Rect showAnnotOnPage(Annot annot, int page) {
    try (Lifetime use = use(); Lifetime annotUse = annot.use()) {
      return Rect.take(ShowAnnotOnPage(handle(), annot.handle(), page));
    }
  }

  /** The zoom; 1 is a pixel for each point. */
  public double getZoom() {
    try (Lifetime use = use()) {
      return GetZoom(handle());
    }
  }

  /** Changes the zoom around the middle of the window. */
  public boolean setZoom(double zoom) {
    try (Lifetime use = use()) {
      return SetZoom(handle(), zoom, true);
    }
  }

  /** The same around a point of the window. */
  public boolean setZoom(int x, int y, double zoom) {
    try (Lifetime use = use()) {
      return SetZoom(handle(), x, y, zoom, true);
    }
  }

  /** Lets the paragraph at a point fill the window; false when there is none. */
  public boolean smartZoom(int x, int y) {
    try (Lifetime use = use()) {
      return SmartZoom(handle(), x, y);
    }
  }

  /** Turns all pages by a quarter. */
  public void rotateClockwise() {
    try (Lifetime use = use()) {
      RotateClockwise(handle());
    }
  }

  /** Turns all pages back by a quarter. */
  public void rotateCounterClockwise() {
    try (Lifetime use = use()) {
      RotateCounterClockwise(handle());
    }
  }

  /** How often they were turned, clockwise. */
  public int getRotation() {
    try (Lifetime use = use()) {
      return GetRotation(handle());
    }
  }

  /** The page at a point of the window; -1 for none. */
  public int getPageNumberFromScreenPt(double x, double y) {
    try (Lifetime use = use()) {
      return GetPageNumberFromScreenPt(handle(), x, y);
    }
  }

  /** From the window, in pixels, to the canvas of all that can be scrolled, in points. */
  public double[] convScreenPtToCanvasPt(double x, double y, int page) {
    try (Lifetime use = use()) {
      return ConvScreenPtToCanvasPt(handle(), x, y, page);
    }
  }

  /** Back from there. */
  public double[] convCanvasPtToScreenPt(double x, double y, int page) {
    try (Lifetime use = use()) {
      return ConvCanvasPtToScreenPt(handle(), x, y, page);
    }
  }

  /** The same for the current page. */
  public double[] convScreenPtToCanvasPt(double x, double y) {
    try (Lifetime use = use()) {
      return ConvScreenPtToCanvasPt(handle(), x, y);
    }
  }

  /** The same for the current page. */
  public double[] convCanvasPtToScreenPt(double x, double y) {
    try (Lifetime use = use()) {
      return ConvCanvasPtToScreenPt(handle(), x, y);
    }
  }

  /** From the canvas to the space of a page. */
  public double[] convCanvasPtToPagePt(double x, double y, int page) {
    try (Lifetime use = use()) {
      return ConvCanvasPtToPagePt(handle(), x, y, page);
    }
  }

  /** Back from there. */
  public double[] convPagePtToCanvasPt(double x, double y, int page) {
    try (Lifetime use = use()) {
      return ConvPagePtToCanvasPt(handle(), x, y, page);
    }
  }

  /** From the window to the space of a page. */
  public double[] convScreenPtToPagePt(double x, double y, int page) {
    try (Lifetime use = use()) {
      return ConvScreenPtToPagePt(handle(), x, y, page);
    }
  }

  /** Back from there. */
  public double[] convPagePtToScreenPt(double x, double y, int page) {
    try (Lifetime use = use()) {
      return ConvPagePtToScreenPt(handle(), x, y, page);
    }
  }

  /** Moves a point of the window to the nearest corner or line end of the drawing. */
  public double[] snapToNearestInDoc(double x, double y) {
    try (Lifetime use = use()) {
      return SnapToNearestInDoc(handle(), x, y);
    }
  }

  /** Sets what counts for that, see {@link GeometryCollection}. */
  public void setSnappingMode(int mode) {
    try (Lifetime use = use()) {
      SetSnappingMode(handle(), mode);
    }
  }

  /** From the space of a page to the window. */
  public Matrix2D getDeviceTransform(int page) {
    try (Lifetime use = use()) {
      return Matrix2D.take(GetDeviceTransform(handle(), page));
    }
  }

  /** Tells the size of the window: at least 16 pixels each. */
  public void onSize(int width, int height) {
    try (Lifetime use = use()) {
      OnSize(handle(), width, height, true, true);
    }
  }

  /** Scrolls, in pixels. */
  public void onScroll(int dx, int dy) {
    try (Lifetime use = use()) {
      OnScroll(handle(), dx, dy, true);
    }
  }

  /** The width of all that can be scrolled, in pixels. */
  public double getCanvasWidth() {
    try (Lifetime use = use()) {
      return GetCanvasWidth(handle());
    }
  }

  /** The height of all that can be scrolled, in pixels. */
  public double getCanvasHeight() {
    try (Lifetime use = use()) {
      return GetCanvasHeight(handle());
    }
  }

  /** How far it is scrolled, in pixels. */
  public double getHScrollPos() {
    try (Lifetime use = use()) {
      return GetHScrollPos(handle());
    }
  }

  /** How far it is scrolled, in pixels. */
  public double getVScrollPos() {
    try (Lifetime use = use()) {
      return GetVScrollPos(handle());
    }
  }

  /** Scrolls to a place. */
  public void setHScrollPos(double position) {
    try (Lifetime use = use()) {
      SetHScrollPos(handle(), position);
    }
  }

  /** Scrolls to a place. */
  public void setVScrollPos(double position) {
    try (Lifetime use = use()) {
      SetVScrollPos(handle(), position);
    }
  }

  /** The size of the picture. */
  public int getBufferWidth() {
    try (Lifetime use = use()) {
      return GetBufferWidth(handle());
    }
  }

  /** The size of the picture. */
  public int getBufferHeight() {
    try (Lifetime use = use()) {
      return GetBufferHeight(handle());
    }
  }

  /** Bytes from one row of the picture to the next. */
  public int getBufferStride() {
    try (Lifetime use = use()) {
      return GetBufferStride(handle());
    }
  }

  /** Whether all that shows is there and up to date; or whether nothing is drawn any more, also for later. */
  public boolean isFinishedRendering(boolean visibleRegionOnly) {
    try (Lifetime use = use()) {
      return IsFinishedRendering(handle(), visibleRegionOnly);
    }
  }

  /** Stops drawing. */
  public void cancelRendering() {
    try (Lifetime use = use()) {
      CancelRendering(handle());
    }
  }

  /** The same. */
  public void cancelRenderingAsync() {
    try (Lifetime use = use()) {
      CancelRenderingAsync(handle());
    }
  }

  /** Draws again what has changed, or everything. */
  public void update(boolean all) {
    try (Lifetime use = use()) {
      Update(handle(), all);
    }
  }

  /** The same for a part of the window, in pixels. */
  public void update(Rect part) {
    try (Lifetime use = use(); Record partRecord = part.record()) {
      Update(handle(), partRecord.handle());
    }
  }

  /** The same for an annotation; page 0 is its own. */
  public void update(Annot annot, int page) {
    try (Lifetime use = use(); Lifetime annotUse = annot.use()) {
      Update(handle(), annot.handle(), page);
    }
  }

  /** The same for a field, with the appearances that it has. */
  public void updateField(Field field) {
    try (Lifetime use = use(); Lifetime fieldUse = field.use()) {
      UpdateField(handle(), field.handle());
    }
  }

  /** Hides an annotation in this viewer, from the next drawing on. */
  public void hideAnnotation(Annot annot) {
    try (Lifetime use = use(); Lifetime annotUse = annot.use()) {
      HideAnnotation(handle(), annot.handle());
    }
  }

  /** Ends that. */
  public void showAnnotation(Annot annot) {
    try (Lifetime use = use(); Lifetime annotUse = annot.use()) {
      ShowAnnotation(handle(), annot.handle());
    }
  }

  /** Whether annotations are drawn. */
  public void setDrawAnnotations(boolean enable) {
    try (Lifetime use = use()) {
      SetDrawAnnotations(handle(), enable);
    }
  }

  /** Tints the form fields that can be filled in. */
  public void setHighlightFields(boolean highlight) {
    try (Lifetime use = use()) {
      SetHighlightFields(handle(), highlight);
    }
  }

  /** Sets the colour for that. */
  public void setFieldHighlightColor(ColorPt color) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetFieldHighlightColor(handle(), colorRecord.handle());
    }
  }

  /** The same for signature fields. */
  public void setSignatureHighlightColor(ColorPt color) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetSignatureHighlightColor(handle(), colorRecord.handle());
    }
  }

  /** Sets the colour around fields that must be filled in. */
  public void setRequiredFieldBorderColor(ColorPt color) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetRequiredFieldBorderColor(handle(), colorRecord.handle());
    }
  }

  /** Whether edges are smooth. */
  public void setAntiAliasing(boolean enable) {
    try (Lifetime use = use()) {
      SetAntiAliasing(handle(), enable);
    }
  }

  /** Whether paths are moved to whole pixels. */
  public void setPathHinting(boolean enable) {
    try (Lifetime use = use()) {
      SetPathHinting(handle(), enable);
    }
  }

  /** Thin lines: as whole pixels; never thinner than a pixel. */
  public void setThinLineAdjustment(boolean pixelGridFit, boolean strokeAdjust) {
    try (Lifetime use = use()) {
      SetThinLineAdjustment(handle(), pixelGridFit, strokeAdjust);
    }
  }

  /** Whether images are smoothed when they are scaled. */
  public void setImageSmoothing(boolean smoothing) {
    try (Lifetime use = use()) {
      SetImageSmoothing(handle(), smoothing);
    }
  }

  /** Keeps glyphs from page to page, as at first. */
  public void setCaching(boolean enable) {
    try (Lifetime use = use()) {
      SetCaching(handle(), enable);
    }
  }

  /** Makes smooth edges lighter or darker. */
  public void setGamma(double exponent) {
    try (Lifetime use = use()) {
      SetGamma(handle(), exponent);
    }
  }

  /** Whether inks are mixed where they are printed over each other, see {@link PDFDraw#setOverprint}. */
  public void setOverprint(int mode) {
    try (Lifetime use = use()) {
      SetOverprint(handle(), mode);
    }
  }

  /** Sets the colour of the paper, from 0 to 255. */
  public void setDefaultPageColor(int red, int green, int blue) {
    try (Lifetime use = use()) {
      SetDefaultPageColor(handle(), (byte) red, (byte) green, (byte) blue);
    }
  }

  /** Sets the colour around the pages. */
  public void setBackgroundColor(int red, int green, int blue, int alpha) {
    try (Lifetime use = use()) {
      SetBackgroundColor(handle(), (byte) red, (byte) green, (byte) blue, (byte) alpha);
    }
  }

  /** Changes all colours: 0 not at all, 1 inverted, 2 by brightness along a map, 3 for the night. */
  public void setColorPostProcessMode(int mode) {
    try (Lifetime use = use()) {
      SetColorPostProcessMode(handle(), mode);
    }
  }

  /** How colours are changed. */
  public int getColorPostProcessMode() {
    try (Lifetime use = use()) {
      return GetColorPostProcessMode(handle());
    }
  }

  /** A map between two colours, 0xAARRGGBB. */
  public void setColorPostProcessColors(int whiteColor, int blackColor) {
    try (Lifetime use = use()) {
      SetColorPostProcessColors(handle(), whiteColor, blackColor);
    }
  }

  /** What becomes of a colour. */
  public ColorPt getPostProcessedColor(ColorPt color) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      return ColorPt.take(GetPostProcessedColor(handle(), colorRecord.handle()));
    }
  }

  /** Tells that the layers of the document were changed. */
  public void updateOCGContext() {
    try (Lifetime use = use()) {
      UpdateOCGContext(handle());
    }
  }

  /** Sets how {@link #select(double, double, double, double)} selects: {@link #STRUCTURAL} and so on. */
  public void setTextSelectionMode(int mode) {
    try (Lifetime use = use()) {
      SetTextSelectionMode(handle(), mode);
    }
  }

  /** A number that the viewer keeps for the program. */
  public int getToolMode() {
    try (Lifetime use = use()) {
      return GetToolMode(handle());
    }
  }

  /** Selects between two points of the window; the result tells whether something is selected. */
  public boolean select(double x1, double y1, double x2, double y2) {
    try (Lifetime use = use()) {
      return Select(handle(), x1, y1, x2, y2);
    }
  }

  /** The same between points of pages. */
  public boolean select(double x1, double y1, int page1, double x2, double y2, int page2) {
    try (Lifetime use = use()) {
      return Select(handle(), x1, y1, page1, x2, y2, page2);
    }
  }

  /** Selects what lies in a rectangle, from now on. */
  public boolean selectByRect(double x1, double y1, double x2, double y2) {
    try (Lifetime use = use()) {
      return SelectByRect(handle(), x1, y1, x2, y2);
    }
  }

  /** Selects along the text, from now on. */
  public boolean selectByStruct(double x1, double y1, double x2, double y2) {
    try (Lifetime use = use()) {
      return SelectByStruct(handle(), x1, y1, x2, y2);
    }
  }

  /** The same with whole words at the ends. */
  public boolean selectByStructWithSnapping(double x1, double y1, double x2, double y2, boolean snapStart,
      boolean snapEnd) {
    try (Lifetime use = use()) {
      return SelectByStructWithSnapping(handle(), x1, y1, x2, y2, snapStart, snapEnd);
    }
  }

  /** The same; words are whole until the mouse goes back. */
  public boolean selectByStructWithSmartSnapping(double x1, double y1, double x2, double y2) {
    try (Lifetime use = use()) {
      return SelectByStructWithSmartSnapping(handle(), x1, y1, x2, y2);
    }
  }

  /** Selects what a search has found, and shows it. */
  public boolean selectByHighlights(Highlights highlights) {
    try (Lifetime use = use(); Lifetime highlightsUse = highlights.use()) {
      return SelectByHighlights(handle(), highlights.handle());
    }
  }

  /** Selects what was selected before, and shows it. */
  public boolean selectBySelection(Selection selection) {
    try (Lifetime use = use(); Lifetime selectionUse = selection.use()) {
      return SelectBySelection(handle(), selection.handle());
    }
  }

  /** Selects all text. */
  public void selectAll() {
    try (Lifetime use = use()) {
      SelectAll(handle());
    }
  }

  /** Whether something is selected. */
  public boolean hasSelection() {
    try (Lifetime use = use()) {
      return HasSelection(handle());
    }
  }

  /** Selects nothing. */
  public void clearSelection() {
    try (Lifetime use = use()) {
      ClearSelection(handle());
    }
  }

  /** The first page with something selected; -1 for none. */
  public int getSelectionBeginPage() {
    try (Lifetime use = use()) {
      return GetSelectionBeginPage(handle());
    }
  }

  /** The last page with something selected; -1 for none. */
  public int getSelectionEndPage() {
    try (Lifetime use = use()) {
      return GetSelectionEndPage(handle());
    }
  }

  /** Whether something is selected on a page. */
  public boolean hasSelectionOnPage(int page) {
    try (Lifetime use = use()) {
      return HasSelectionOnPage(handle(), page);
    }
  }

  /** Reads a page in the background, for {@link #isThereTextInRect}. */
  public void prepareWords(int page) {
    try (Lifetime use = use()) {
      PrepareWords(handle(), page);
    }
  }

  /** Whether that is done. */
  public boolean wereWordsPrepared(int page) {
    try (Lifetime use = use()) {
      return WereWordsPrepared(handle(), page);
    }
  }

  /** Whether a part of the window has text. */
  public boolean isThereTextInRect(double x1, double y1, double x2, double y2) {
    try (Lifetime use = use()) {
      return IsThereTextInRect(handle(), x1, y1, x2, y2);
    }
  }

  /**
   * Searches in the background, from a page on; -1: from the current one, or behind the last hit. The handler hears
   * of each search once.
   */
  public void findTextAsync(String text, boolean matchCase, boolean matchWholeWord, boolean searchUp, boolean regExp,
      int page) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      FindTextAsync(handle(), text, matchCase, matchWholeWord, searchUp, regExp, page);
    }
  }

  /** The same from the current page on, or behind the last hit. */
  public void findTextAsync(String text, boolean matchCase, boolean matchWholeWord, boolean searchUp, boolean regExp) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      FindTextAsync(handle(), text, matchCase, matchWholeWord, searchUp, regExp);
    }
  }

  /** Ends the search. */
  public void cancelFindText() {
    try (Lifetime use = use()) {
      CancelFindText(handle());
    }
  }

  /** How much of the document was searched, from 0 to 1. */
  public double getFindTextProgress() {
    try (Lifetime use = use()) {
      return GetFindTextProgress(handle());
    }
  }

  /**
   * Reads a page in the background, for {@link #getAnnotTypeUnder}. Lines count as at least so wide, and are hit from
   * this distance, in pixels.
   */
  public void prepareAnnotsForMouse(int page, double distance, double lineWidth) {
    try (Lifetime use = use()) {
      PrepareAnnotsForMouse(handle(), page, distance, lineWidth);
    }
  }

  /** Whether that is done. */
  public boolean wereAnnotsForMousePrepared(int page) {
    try (Lifetime use = use()) {
      return WereAnnotsForMousePrepared(handle(), page);
    }
  }

  /** The type of the annotation at a point of the window, see {@link Annot}; 28: none. */
  public int getAnnotTypeUnder(double x, double y) {
    try (Lifetime use = use()) {
      return GetAnnotTypeUnder(handle(), x, y);
    }
  }

  /** Looks for web addresses in the text of pages that show, for {@link #getLinkAt}. */
  public void setUrlExtraction(boolean enable) {
    try (Lifetime use = use()) {
      SetUrlExtraction(handle(), enable);
    }
  }

  /** Lets steps be undone in this document, and those that are shown later. */
  public void enableUndoRedo() {
    try (Lifetime use = use()) {
      EnableUndoRedo(handle());
    }
  }

  /** Takes a step back: what was changed since the last snapshot, or that snapshot. The result is its label. */
  public String undo() {
    try (Lifetime use = use()) {
      return Undo(handle());
    }
  }

  /** Makes it again. */
  public String redo() {
    try (Lifetime use = use()) {
      return Redo(handle());
    }
  }

  /** The label of the step that would be undone. */
  public String getNextUndoInfo() {
    try (Lifetime use = use()) {
      return GetNextUndoInfo(handle());
    }
  }

  /** The label of the step that would be made again. */
  public String getNextRedoInfo() {
    try (Lifetime use = use()) {
      return GetNextRedoInfo(handle());
    }
  }

  /** Records what has changed as a step. */
  public void takeSnapshot(String label) {
    requireNonNull(label);
    try (Lifetime use = use()) {
      TakeSnapshot(handle(), label);
    }
  }

  /** Whether something has changed since then. */
  public boolean hasChangesSinceSnapshot() {
    try (Lifetime use = use()) {
      return HasChangesSinceSnapshot(handle());
    }
  }

  /** Whether there is a step to undo. */
  public boolean canUndo() {
    try (Lifetime use = use()) {
      return CanUndo(handle());
    }
  }

  /** Whether there is one to make again. */
  public boolean canRedo() {
    try (Lifetime use = use()) {
      return CanRedo(handle());
    }
  }

  /** Takes back what has changed since the last snapshot. */
  public void revertChangesSinceSnapshot() {
    try (Lifetime use = use()) {
      RevertChangesSinceSnapshot(handle());
    }
  }

  /** Takes back all changes. */
  public void revertAllChanges() {
    try (Lifetime use = use()) {
      RevertAllChanges(handle());
    }
  }

  /**
   * Sets where thumbnails come from: those that the document brings along, or drawn ones; whether the disk keeps them.
   * Sizes of 0 stay as they are.
   */
  public void setupThumbnails(boolean useEmbedded, boolean generateAtRuntime, boolean useDiskCache, int maxSideLength,
      long maxCacheSize, double maxCacheShare) {
    try (Lifetime use = use()) {
      SetupThumbnails(handle(), useEmbedded, generateAtRuntime,
          useDiskCache, maxSideLength, maxCacheSize, maxCacheShare);
    }
  }

  /** Answers all requests with nothing. */
  public void cancelAllThumbRequests() {
    try (Lifetime use = use()) {
      CancelAllThumbRequests(handle());
    }
  }

  private native long[] PDFViewCtrlCreate(Object callback);
  private static native long[] PDFViewCtrlCreate2(Object control, Object callback);
  private static native void Destroy(long view);
  private static native void DestroyRenderData(long render, long error, long page, long found, long script,
      long request, long other);
  private static native void DestroyFindTextData(long record);
  private static native void EnableFloatingAnnotTiles(long view, long render, int options);
  private static native void SetProgressiveRendering(long render, boolean progressive);
  private static native long SetErrorReportProc(long view, Object callback, Object data);
  private static native long SetCurrentPageProc(long view, Object callback, Object data);
  private static native long SetJavaScriptEventCallback(long view, Object callback, Object data);
  private static native long SetFindTextHandler(long view, Object callback, Object data);
  private static native void SetDoc(long view, long document);
  private static native long GetDoc(long view);
  private static native void CloseDoc(long view);
  private static native int NumCells();
  private static native void SetRasterizerType(long view, int type);
  private static native long SetRequestRenderInWorkerThreadProc(long view, Object callback, Object data);
  private static native void OpenUniversalDocumentNoDoc(long view, long conversion);
  private static native void GetBuffer(long view, int[] pixels);
  private static native void UpdateData(long view, int[] pixels, int horizontalPosition, int verticalPosition);
  private static native long[] GetAnnotationsOnPage(long view, int page);
  private static native long GetExternalAnnotManager(long view, String author, int mode);
  private static native long[] GetAllCanvasPixelSizes(long view);
  private static native void SetOCGContext(long view, long context);
  private static native long GetOCGContext(long view);
  private static native void SetColorPostProcessMapFile(long view, long image);
  private static native void SetViewerCache(long document, int maxCacheSize, boolean onDisk);
  private static native long GetSelection(long view, int page);
  private static native int SelectionGetPageNum(long selection);
  private static native double[] SelectionGetQuads(long selection);
  private static native String SelectionGetAsUnicode(long selection);
  private static native String SelectionGetAsHtml(long selection);
  private static native void SelectionDestroy(long selection);
  private static native LinkInfo GetLinkAt(long view, int x, int y);
  private static native void GetThumbAsync(long view, int page, Object callback, Object data);
  private static native void DocLock(long view, boolean cancelRendering);
  private static native void DocUnlock(long view);
  private static native boolean DocTryLock(long view, int milliseconds);
  private static native void DocLockRead(long view);
  private static native void DocUnlockRead(long view);
  private static native boolean DocTryLockRead(long view, int milliseconds);
  private static native void RefreshAndUpdate(long view, long changes);
  private static native void UpdatePageLayout(long view);
  private static native void SetPageViewMode(long view, int mode);
  private static native int GetPageViewMode(long view);
  private static native void SetPageRefViewMode(long view, int mode);
  private static native int GetPageRefViewMode(long view);
  private static native double GetRefZoom(long view, int mode);
  private static native double GetRefZoomForPage(long view, int mode, int page);
  private static native void SetPagePresentationMode(long view, int mode);
  private static native int GetPagePresentationMode(long view);
  private static native void SetHorizontalAlign(long view, int align);
  private static native void SetVerticalAlign(long view, int align);
  private static native void SetPageSpacing(long view, int columnSpace, int rowSpace, int horizontalPad,
      int verticalPad);
  private static native int[] GetPageSpacing(long view);
  private static native void SetPageBorderVisibility(long view, boolean visible);
  private static native void SetPageTransparencyGrid(long view, boolean enable);
  private static native int GetCurrentPage(long view);
  private static native int GetPagesCount(long view);
  private static native int[] GetVisiblePages(long view);
  private static native boolean GotoFirstPage(long view);
  private static native boolean GotoLastPage(long view);
  private static native boolean GotoNextPage(long view);
  private static native boolean GotoPreviousPage(long view);
  private static native boolean SetCurrentPage(long view, int page);
  private static native boolean ShowRect(long view, int page, long rect);
  private static native long ShowAnnotOnPage(long view, long annot, int page);
  private static native double GetZoom(long view);
  private static native boolean SetZoom(long view, double zoom, boolean refresh);
  private static native boolean SetZoom(long view, int x, int y, double zoom, boolean refresh);
  private static native boolean SmartZoom(long view, int x, int y);
  private static native void RotateClockwise(long view);
  private static native void RotateCounterClockwise(long view);
  private static native int GetRotation(long view);
  private static native int GetPageNumberFromScreenPt(long view, double x, double y);
  private static native double[] ConvScreenPtToCanvasPt(long view, double x, double y, int page);
  private static native double[] ConvCanvasPtToScreenPt(long view, double x, double y, int page);
  private static native double[] ConvScreenPtToCanvasPt(long view, double x, double y);
  private static native double[] ConvCanvasPtToScreenPt(long view, double x, double y);
  private static native double[] ConvCanvasPtToPagePt(long view, double x, double y, int page);
  private static native double[] ConvPagePtToCanvasPt(long view, double x, double y, int page);
  private static native double[] ConvScreenPtToPagePt(long view, double x, double y, int page);
  private static native double[] ConvPagePtToScreenPt(long view, double x, double y, int page);
  private static native double[] SnapToNearestInDoc(long view, double x, double y);
  private static native void SetSnappingMode(long view, int mode);
  private static native long GetDeviceTransform(long view, int page);
  private static native void OnSize(long view, int width, int height, boolean isFinal, boolean refresh);
  private static native void OnScroll(long view, int dx, int dy, boolean refresh);
  private static native double GetCanvasWidth(long view);
  private static native double GetCanvasHeight(long view);
  private static native double GetHScrollPos(long view);
  private static native double GetVScrollPos(long view);
  private static native void SetHScrollPos(long view, double position);
  private static native void SetVScrollPos(long view, double position);
  private static native int GetBufferWidth(long view);
  private static native int GetBufferHeight(long view);
  private static native int GetBufferStride(long view);
  private static native boolean IsFinishedRendering(long view, boolean visibleRegionOnly);
  private static native void CancelRendering(long view);
  private static native void CancelRenderingAsync(long view);
  private static native void Update(long view, boolean all);
  private static native void Update(long view, long part);
  private static native void Update(long view, long annot, int page);
  private static native void UpdateField(long view, long field);
  private static native void HideAnnotation(long view, long annot);
  private static native void ShowAnnotation(long view, long annot);
  private static native void SetDrawAnnotations(long view, boolean enable);
  private static native void SetHighlightFields(long view, boolean highlight);
  private static native void SetFieldHighlightColor(long view, long color);
  private static native void SetSignatureHighlightColor(long view, long color);
  private static native void SetRequiredFieldBorderColor(long view, long color);
  private static native void SetAntiAliasing(long view, boolean enable);
  private static native void SetPathHinting(long view, boolean enable);
  private static native void SetThinLineAdjustment(long view, boolean pixelGridFit, boolean strokeAdjust);
  private static native void SetImageSmoothing(long view, boolean smoothing);
  private static native void SetCaching(long view, boolean enable);
  private static native void SetGamma(long view, double exponent);
  private static native void SetOverprint(long view, int mode);
  private static native void SetDefaultPageColor(long view, byte red, byte green, byte blue);
  private static native void SetBackgroundColor(long view, byte red, byte green, byte blue, byte alpha);
  private static native void SetColorPostProcessMode(long view, int mode);
  private static native int GetColorPostProcessMode(long view);
  private static native void SetColorPostProcessColors(long view, int whiteColor, int blackColor);
  private static native long GetPostProcessedColor(long view, long color);
  private static native void UpdateOCGContext(long view);
  private static native void SetTextSelectionMode(long view, int mode);
  private static native int GetToolMode(long view);
  private static native boolean Select(long view, double x1, double y1, double x2, double y2);
  private static native boolean Select(long view, double x1, double y1, int page1, double x2, double y2, int page2);
  private static native boolean SelectByRect(long view, double x1, double y1, double x2, double y2);
  private static native boolean SelectByStruct(long view, double x1, double y1, double x2, double y2);
  private static native boolean SelectByStructWithSnapping(long view, double x1, double y1, double x2, double y2,
      boolean snapStart, boolean snapEnd);
  private static native boolean SelectByStructWithSmartSnapping(long view, double x1, double y1, double x2, double y2);
  private static native boolean SelectByHighlights(long view, long highlights);
  private static native boolean SelectBySelection(long view, long selection);
  private static native void SelectAll(long view);
  private static native boolean HasSelection(long view);
  private static native void ClearSelection(long view);
  private static native int GetSelectionBeginPage(long view);
  private static native int GetSelectionEndPage(long view);
  private static native boolean HasSelectionOnPage(long view, int page);
  private static native void PrepareWords(long view, int page);
  private static native boolean WereWordsPrepared(long view, int page);
  private static native boolean IsThereTextInRect(long view, double x1, double y1, double x2, double y2);
  private static native void FindTextAsync(long view, String text, boolean matchCase, boolean matchWholeWord,
      boolean searchUp, boolean regExp, int page);
  private static native void FindTextAsync(long view, String text, boolean matchCase, boolean matchWholeWord,
      boolean searchUp, boolean regExp);
  private static native void CancelFindText(long view);
  private static native double GetFindTextProgress(long view);
  private static native void PrepareAnnotsForMouse(long view, int page, double distance, double lineWidth);
  private static native boolean WereAnnotsForMousePrepared(long view, int page);
  private static native int GetAnnotTypeUnder(long view, double x, double y);
  private static native void SetUrlExtraction(long view, boolean enable);
  private static native void EnableUndoRedo(long view);
  private static native String Undo(long view);
  private static native String Redo(long view);
  private static native String GetNextUndoInfo(long view);
  private static native String GetNextRedoInfo(long view);
  private static native void TakeSnapshot(long view, String label);
  private static native boolean HasChangesSinceSnapshot(long view);
  private static native boolean CanUndo(long view);
  private static native boolean CanRedo(long view);
  private static native void RevertChangesSinceSnapshot(long view);
  private static native void RevertAllChanges(long view);
  private static native void SetupThumbnails(long view, boolean useEmbedded, boolean generateAtRuntime,
      boolean useDiskCache, int maxSideLength, long maxCacheSize, double maxCacheShare);
  private static native void CancelAllThumbRequests(long view);
}

package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/**
 * An annotation of a page: a note, a link, a form field and the like. Each kind has a class of its own in the package
 * annots.
 */
public class Annot extends ObjectView {
  public static final int TYPE_TEXT = 0;
  public static final int TYPE_LINK = 1;
  public static final int TYPE_FREE_TEXT = 2;
  public static final int TYPE_LINE = 3;
  public static final int TYPE_SQUARE = 4;
  public static final int TYPE_CIRCLE = 5;
  public static final int TYPE_POLYGON = 6;
  public static final int TYPE_POLY_LINE = 7;
  public static final int TYPE_HIGHLIGHT = 8;
  public static final int TYPE_UNDERLINE = 9;
  public static final int TYPE_SQUIGGLY = 10;
  public static final int TYPE_STRIKE_OUT = 11;
  public static final int TYPE_STAMP = 12;
  public static final int TYPE_CARET = 13;
  public static final int TYPE_INK = 14;
  public static final int TYPE_POPUP = 15;
  public static final int TYPE_FILE_ATTACHMENT = 16;
  public static final int TYPE_SOUND = 17;
  public static final int TYPE_MOVIE = 18;
  public static final int TYPE_WIDGET = 19;
  public static final int TYPE_SCREEN = 20;
  public static final int TYPE_PRINTER_MARK = 21;
  public static final int TYPE_TRAP_NET = 22;
  public static final int TYPE_WATERMARK = 23;
  public static final int TYPE3_D = 24;
  public static final int TYPE_REDACT = 25;
  public static final int TYPE_PROJECTION = 26;
  public static final int TYPE_RICH_MEDIA = 27;
  public static final int TYPE_UNKNOWN = 28;

  /** When a viewer doesn't know the kind. */
  public static final int INVISIBLE = 0;
  public static final int HIDDEN = 1;
  public static final int PRINT = 2;
  public static final int NO_ZOOM = 3;
  public static final int NO_ROTATE = 4;
  public static final int NO_VIEW = 5;
  public static final int READ_ONLY = 6;
  public static final int LOCKED = 7;
  public static final int TOGGLE_NO_VIEW = 8;
  public static final int LOCKED_CONTENTS = 9;

  /** What lines have at their ends. */
  public static final int LINE_ENDING_SQUARE = 0;
  public static final int LINE_ENDING_CIRCLE = 1;
  public static final int LINE_ENDING_DIAMOND = 2;
  public static final int LINE_ENDING_OPEN_ARROW = 3;
  public static final int LINE_ENDING_CLOSED_ARROW = 4;
  public static final int LINE_ENDING_BUTT = 5;
  public static final int LINE_ENDING_REVERSED_OPEN_ARROW = 6;
  public static final int LINE_ENDING_REVERSED_CLOSED_ARROW = 7;
  public static final int LINE_ENDING_SLASH = 8;
  public static final int LINE_ENDING_NONE = 9;
  public static final int LINE_ENDING_UNKNOWN = 10;
  public static final int NORMAL = 0;
  public static final int ROLLOVER = 1;
  public static final int DOWN = 2;

  protected Annot(Lifetime document, long handle) {
    super(document, handle);
  }

  /** For the classes of the library: an object of the class for its kind; null for no annotation. */
  public static Annot of(Lifetime document, long handle) {
    return handle == 0 ? null : AnnotKinds.of(document, handle, GetType(handle));
  }

  /** Takes an object of a document for an annotation. */
  public Annot(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes an annotation of a kind, in this rectangle. Put it on a page with {@link Page#annotPushBack}. */
  public static Annot create(Doc doc, int type, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Annot.of(docUse, Create(doc.handle(), type, positionRecord.handle()));
    }
  }

  /** False for an object that is none. One that was only taken off its page is still valid. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The kind of annotation: {@link #TYPE_TEXT} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** Whether it is a remark of a reader. */
  public boolean isMarkup() {
    try (Lifetime use = use()) {
      return IsMarkup(handle());
    }
  }

  /** The rectangle in which it lies. */
  public Rect getRect() {
    try (Lifetime use = use()) {
      return Rect.take(GetRect(handle()));
    }
  }

  /** The part of the page that it fills, also when it has no appearance yet. */
  public Rect getVisibleContentBox() {
    try (Lifetime use = use()) {
      return Rect.take(GetVisibleContentBox(handle()));
    }
  }

  /** Changes that rectangle. */
  public void setRect(Rect rect) {
    try (Lifetime use = use(); Record rectRecord = rect.record()) {
      SetRect(handle(), rectRecord.handle());
    }
  }

  /** The text that users have written, or that stands for it. */
  public String getContents() {
    try (Lifetime use = use()) {
      return GetContents(handle());
    }
  }

  /** Changes that text. */
  public void setContents(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetContents(handle(), text);
    }
  }

  /** What happens on an event: 0 is a click; null for nothing. */
  public Obj getTriggerAction(int event) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetTriggerAction(handle(), event));
    }
  }

  /** The page that it is on; null when it does not tell. */
  public Page getPage() {
    try (Lifetime use = use()) {
      return Page.of(lifetime(), GetPage(handle()));
    }
  }

  /** Tells which page it is on. */
  public void setPage(Page page) {
    try (Lifetime use = use(); Lifetime pageUse = page.use()) {
      SetPage(handle(), page.handle());
    }
  }

  /** The text by which programs know it on its page; null for none. */
  public Obj getUniqueID() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetUniqueID(handle()));
    }
  }

  /** Changes the text by which programs know it on its page. */
  public void setUniqueID(String id) {
    requireNonNull(id);
    try (Lifetime use = use()) {
      SetUniqueID(handle(), id);
    }
  }

  /** When it was last changed. */
  public Date getDate() {
    try (Lifetime use = use()) {
      return Date.take(GetDate(handle()));
    }
  }

  /** Changes when it was last changed. */
  public void setDate(Date date) {
    try (Lifetime use = use(); Record dateRecord = date.record()) {
      SetDate(handle(), dateRecord.handle());
    }
  }

  /** A flag: {@link #HIDDEN} and so on. */
  public boolean getFlag(int flag) {
    try (Lifetime use = use()) {
      return GetFlag(handle(), flag);
    }
  }

  /** Changes a flag. */
  public void setFlag(int flag, boolean value) {
    try (Lifetime use = use()) {
      SetFlag(handle(), flag, value);
    }
  }

  /** The number by which the logical structure knows it; -1 for none. */
  public int getStructParent() {
    try (Lifetime use = use()) {
      return GetStructParent(handle());
    }
  }

  /** Changes that number. */
  public void setStructParent(int key) {
    try (Lifetime use = use()) {
      SetStructParent(handle(), key);
    }
  }

  /** The layer that it is on; null for none. */
  public Obj getOptionalContent() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetOptionalContent(handle()));
    }
  }

  /** Changes the layer. */
  public void setOptionalContent(Obj content) {
    try (Lifetime use = use(); Lifetime contentUse = content == null ? null : content.use()) {
      SetOptionalContent(handle(), handleOf(content));
    }
  }

  /** Its colour in red, green and blue. */
  public ColorPt getColorAsRGB() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetColorAsRGB(handle()));
    }
  }

  /** Its colour in cyan, magenta, yellow and black. */
  public ColorPt getColorAsCMYK() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetColorAsCMYK(handle()));
    }
  }

  /** Its colour as a shade of grey. */
  public ColorPt getColorAsGray() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetColorAsGray(handle()));
    }
  }

  /** How many components its colour has; 0 for none. */
  public int getColorCompNum() {
    try (Lifetime use = use()) {
      return GetColorCompNum(handle());
    }
  }

  /** Changes its colour, which has 0, 1, 3 or 4 components. */
  public void setColor(ColorPt color, int componentCount) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetColor(handle(), colorRecord.handle(), componentCount);
    }
  }

  /** By how many degrees it is turned. */
  public int getRotation() {
    try (Lifetime use = use()) {
      return GetRotation(handle());
    }
  }

  /** Changes by how many degrees it is turned. */
  public void setRotation(int degrees) {
    try (Lifetime use = use()) {
      SetRotation(handle(), degrees);
    }
  }

  /**
   * What it shows in a state: {@link #NORMAL} and so on; null for nothing. Buttons have a look for each of their
   * values, with the name of that. Without a name, which is null then, it is the appearance that shows.
   */
  public Obj getAppearance(int state, String name) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetAppearance(handle(), state, name));
    }
  }

  /** Changes what it shows in a state: for one value of a button, or, without a name, always. */
  public void setAppearance(Obj form, int state, String name) {
    try (Lifetime use = use(); Lifetime formUse = form.use()) {
      SetAppearance(handle(), form.handle(), state, name);
    }
  }

  /** Takes away what it shows in a state. The name may be null, too. */
  public void removeAppearance(int state, String name) {
    try (Lifetime use = use()) {
      RemoveAppearance(handle(), state, name);
    }
  }

  /** Which of its appearances it shows now. */
  public String getActiveAppearanceState() {
    try (Lifetime use = use()) {
      return GetActiveAppearanceState(handle());
    }
  }

  /** Changes which of its appearances it shows. */
  public void setActiveAppearanceState(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetActiveAppearanceState(handle(), name);
    }
  }

  /** Draws it anew, as it is now. Until then it looks as before its last changes. */
  public void refreshAppearance() {
    try (Lifetime use = use()) {
      RefreshAppearance(handle());
    }
  }

  /**
   * The same with options, which are true or false: "ActiveOnly" (of a button only the appearance that shows),
   * "RefreshExisting" (false: an appearance that is there stays), "BackgroundOnly", "UseRoundedCorners" and
   * "UseNonStandardRotation" (other angles than quarters count, too).
   */
  public void refreshAppearance(Obj options) {
    try (Lifetime use = use(); Lifetime optionsUse = options == null ? null : options.use()) {
      RefreshAppearanceRefreshOptions(handle(), handleOf(options));
    }
  }

  /** Moves and scales it into another rectangle. Draw it anew afterwards. */
  public void resize(Rect rect) {
    try (Lifetime use = use(); Record rectRecord = rect.record()) {
      Resize(handle(), rectRecord.handle());
    }
  }

  /** Makes it a part of what the page shows. */
  public void flatten(Page page) {
    try (Lifetime use = use(); Lifetime pageUse = page.use()) {
      Flatten(handle(), page.handle());
    }
  }

  /** A text that a program has kept with it; empty for none. */
  public String getCustomData(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return GetCustomData(handle(), key);
    }
  }

  /** Keeps a text with it. */
  public void setCustomData(String key, String value) {
    requireNonNull(key);
    requireNonNull(value);
    try (Lifetime use = use()) {
      SetCustomData(handle(), key, value);
    }
  }

  /** Forgets that text. */
  public void deleteCustomData(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      DeleteCustomData(handle(), key);
    }
  }

  /** How its border looks. */
  public BorderStyle getBorderStyle() {
    try (Lifetime use = use()) {
      long border = GetBorderStyle(handle());
      try {
        return new BorderStyle(
            BSGetStyle(border), BSGetWidth(border), BSGetDash(border), BSGetHR(border), BSGetVR(border));
      } finally {
        BorderStyleDestroy(border);
      }
    }
  }

  /** Changes how its border looks. */
  public void setBorderStyle(BorderStyle style) {
    try (Lifetime use = use(); Record border = record(style)) {
      BSSetWidth(border.handle(), style.width);
      SetBorderStyle(handle(), border.handle());
    }
  }

  private static Record record(BorderStyle style) {
    long border = BorderStyleCreate(style.style, 0, style.horizontalRadius, style.verticalRadius, style.dashes());
    return new Record(border, Annot::BorderStyleDestroy);
  }

  /** Notes that it was changed now. */
  public void setDateToNow() {
    try (Lifetime use = use()) {
      SetDateToNow(handle());
    }
  }

  private static native long Create(long doc, int type, long position);
  private static native boolean IsValid(long annot);
  private static native int GetType(long annot);
  private static native boolean IsMarkup(long annot);
  private static native long GetRect(long annot);
  private static native long GetVisibleContentBox(long annot);
  private static native void SetRect(long annot, long rect);
  private static native String GetContents(long annot);
  private static native void SetContents(long annot, String text);
  private static native long GetTriggerAction(long annot, int event);
  private static native long GetPage(long annot);
  private static native void SetPage(long annot, long page);
  private static native long GetUniqueID(long annot);
  private static native void SetUniqueID(long annot, String id);
  private static native long GetDate(long annot);
  private static native void SetDate(long annot, long date);
  private static native boolean GetFlag(long annot, int flag);
  private static native void SetFlag(long annot, int flag, boolean value);
  private static native int GetStructParent(long annot);
  private static native void SetStructParent(long annot, int key);
  private static native long GetOptionalContent(long annot);
  private static native void SetOptionalContent(long annot, long content);
  private static native long GetColorAsRGB(long annot);
  private static native long GetColorAsCMYK(long annot);
  private static native long GetColorAsGray(long annot);
  private static native int GetColorCompNum(long annot);
  private static native void SetColor(long annot, long color, int componentCount);
  private static native int GetRotation(long annot);
  private static native void SetRotation(long annot, int degrees);
  private static native long GetAppearance(long annot, int state, String name);
  private static native void SetAppearance(long annot, long form, int state, String name);
  private static native void RemoveAppearance(long annot, int state, String name);
  private static native String GetActiveAppearanceState(long annot);
  private static native void SetActiveAppearanceState(long annot, String name);
  private static native void RefreshAppearance(long annot);
  private static native void RefreshAppearanceRefreshOptions(long annot, long options);
  private static native void Resize(long annot, long rect);
  private static native void Flatten(long annot, long page);
  private static native String GetCustomData(long annot, String key);
  private static native void SetCustomData(long annot, String key, String value);
  private static native void DeleteCustomData(long annot, String key);
  private static native long BorderStyleCreate(int style, int width, int hr, int vr);
  private static native long BorderStyleCreate(int style, int width, int hr, int vr, double[] dash);
  private static native void BorderStyleDestroy(long border);
  private static native long GetBorderStyle(long annot);
  private static native void SetBorderStyle(long annot, long border);
  private static native void SetDateToNow(long annot);
  private static native int BSGetStyle(long border);
  private static native void BSSetStyle(long border, int value);
  private static native int BSGetHR(long border);
  private static native void BSSetHR(long border, int value);
  private static native int BSGetVR(long border);
  private static native void BSSetVR(long border, int value);
  private static native double BSGetWidth(long border);
  private static native void BSSetWidth(long border, double value);
  private static native double[] BSGetDash(long border);
  private static native void BSSetDash(long border, double[] value);
}

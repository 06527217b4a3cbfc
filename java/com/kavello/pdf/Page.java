package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Matrix2D;
import com.kavello.common.Record;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** A page of a document. It can be used until that is closed. */
public final class Page extends ObjectView {
  /** The sheet. */
  public static final int MEDIA_BOX = 0;

  /** What is shown of it. */
  public static final int CROP_BOX = 1;

  /** What is printed, before the sheet is cut. */
  public static final int BLEED_BOX = 2;

  /** The sheet after that. */
  public static final int TRIM_BOX = 3;

  /** What its author means by it. */
  public static final int ART_BOX = 4;

  /** The library's own: a crop box for the time being. */
  public static final int USER_CROP_BOX = 5;

  /** Upright. */
  public static final int ROTATE_0 = 0;

  /** A quarter turn, clockwise. */
  public static final int ROTATE_90 = 1;

  /** Upside down. */
  public static final int ROTATE_180 = 2;

  /** A quarter turn, counterclockwise. */
  public static final int ROTATE_270 = 3;

  private Page(Lifetime document, long handle) {
    super(document, handle);
  }

  /** For the classes of the library: null for no page. */
  public static Page of(Lifetime document, long handle) {
    return handle == 0 ? null : new Page(document, handle);
  }

  /** Takes an object of a document for a page. */
  public Page(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** False for an object that is none. Of a page that was removed, {@link #getIndex} is 0. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The page's number in its document, from 1; 0 when it isn't among the pages. */
  public int getIndex() {
    try (Lifetime use = use()) {
      return GetIndex(handle());
    }
  }

  /** A box of the page: {@link #MEDIA_BOX} and so on. Each that is missing is as the next larger one. */
  public Rect getBox(int box) {
    try (Lifetime use = use()) {
      return Rect.take(GetBox(handle(), box));
    }
  }

  /** Sets a box of the page. */
  public void setBox(int box, Rect rect) {
    try (Lifetime use = use(); Record rectRecord = rect.record()) {
      SetBox(handle(), box, rectRecord.handle());
    }
  }

  /** The sheet. */
  public Rect getMediaBox() {
    try (Lifetime use = use()) {
      return Rect.take(GetMediaBox(handle()));
    }
  }

  /** Changes the sheet. */
  public void setMediaBox(Rect rect) {
    try (Lifetime use = use(); Record rectRecord = rect.record()) {
      SetMediaBox(handle(), rectRecord.handle());
    }
  }

  /** What is shown of it. */
  public Rect getCropBox() {
    try (Lifetime use = use()) {
      return Rect.take(GetCropBox(handle()));
    }
  }

  /** Changes what is shown. */
  public void setCropBox(Rect rect) {
    try (Lifetime use = use(); Record rectRecord = rect.record()) {
      SetCropBox(handle(), rectRecord.handle());
    }
  }

  /** Quarter turns, clockwise. */
  public int getRotation() {
    try (Lifetime use = use()) {
      return GetRotation(handle());
    }
  }

  /** Turns the page to {@link #ROTATE_90} and so on, whatever it was before. Degrees are refused. */
  public void setRotation(int rotation) {
    if (rotation < ROTATE_0 || rotation > ROTATE_270) throw new IllegalArgumentException("No rotation: " + rotation);
    try (Lifetime use = use()) {
      SetRotation(handle(), rotation);
    }
  }

  /** One rotation after the other. */
  public static int addRotations(int first, int second) {
    return AddRotations(first, second);
  }

  /** What turns the second rotation into the first. */
  public static int subtractRotations(int first, int second) {
    return SubtractRotations(first, second);
  }

  /** A rotation in degrees. */
  public static int rotationToDegree(int rotation) {
    return RotationToDegree(rotation);
  }

  /** The rotation for so many degrees; {@link #ROTATE_0} for what is no quarter turn. */
  public static int degreeToRotation(int degree) {
    return DegreeToRotation(degree);
  }

  /** The width in points of a box of the page as it is seen, upright. */
  public double getPageWidth(int box) {
    try (Lifetime use = use()) {
      return GetPageWidth(handle(), box);
    }
  }

  /** The height of the same. */
  public double getPageHeight(int box) {
    try (Lifetime use = use()) {
      return GetPageHeight(handle(), box);
    }
  }

  /**
   * Leads from the page to the upright rectangle that viewers show, which begins at 0 0; its y grows downwards if it is
   * flipped.
   */
  public Matrix2D getDefaultMatrix(boolean flipY, int box, int angle) {
    try (Lifetime use = use()) {
      return Matrix2D.take(GetDefaultMatrix(handle(), flipY, box, angle));
    }
  }

  /** The part of the page that its content paints. */
  public Rect getVisibleContentBox() {
    try (Lifetime use = use()) {
      return Rect.take(GetVisibleContentBox(handle()));
    }
  }

  /** The array of the annotations; null when there is none. */
  public Obj getAnnots() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetAnnots(handle()));
    }
  }

  /** How many annotations the page has. */
  public int getNumAnnots() {
    try (Lifetime use = use()) {
      return GetNumAnnots(handle());
    }
  }

  /**
   * An annotation, from 0; null behind the last one, and where a damaged page has none at this place. Form fields come
   * as {@code Widget}; {@code new TextWidget(annot.getSDFObj())} and its like give their own class.
   */
  public Annot getAnnot(int index) {
    try (Lifetime use = use()) {
      return Annot.of(lifetime(), GetAnnot(handle(), index));
    }
  }

  /** Puts an annotation before this one, and turns it with the page; behind the last one it is appended. */
  public void annotInsert(int pos, Annot annot) {
    try (Lifetime use = use(); Lifetime annotUse = annot.use()) {
      AnnotInsert(handle(), pos, annot.handle());
    }
  }

  /**
   * The same, and a new element of the document's logical structure for it, below this one. Options: "Description", a
   * text for those who can't see it, and "InsertIndex", the element's place.
   */
  public void annotInsert(int pos, Annot annot, Obj parent, Obj options) {
    try (Lifetime use = use(); Lifetime annotUse = annot.use();
         Lifetime parentUse = parent == null ? null : parent.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      AnnotInsertWithTagging(handle(), pos, annot.handle(), handleOf(parent), handleOf(options));
    }
  }

  /** Puts an annotation behind all others. */
  public void annotPushBack(Annot annot) {
    try (Lifetime use = use(); Lifetime annotUse = annot.use()) {
      AnnotPushBack(handle(), annot.handle());
    }
  }

  /** Puts an annotation before all others. */
  public void annotPushFront(Annot annot) {
    try (Lifetime use = use(); Lifetime annotUse = annot.use()) {
      AnnotPushFront(handle(), annot.handle());
    }
  }

  /** Takes an annotation away, with its pop-up unless another one has the same. */
  public void annotRemove(Annot annot) {
    try (Lifetime use = use(); Lifetime annotUse = annot.use()) {
      AnnotRemove(handle(), annot.handle());
    }
  }

  /** The same by its number, from 0. */
  public void annotRemove(int index) {
    try (Lifetime use = use()) {
      AnnotRemove(handle(), index);
    }
  }

  /** Makes a form field a part of what the page shows. */
  public void flattenField(Field field) {
    try (Lifetime use = use(); Lifetime fieldUse = field.use()) {
      FlattenField(handle(), field.handle());
    }
  }

  /** What is painted: a stream, or an array of streams; null for an empty page. */
  public Obj getContents() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetContents(handle()));
    }
  }

  /** The fonts, images and the like that the content uses; throws when there are none. */
  public Obj getResourceDict() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetResourceDict(handle()));
    }
  }

  /** The small picture that the page carries; null when there is none. */
  public Obj getThumb() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetThumb(handle()));
    }
  }

  /** Whether an effect leads to the page in presentations. */
  public boolean hasTransition() {
    try (Lifetime use = use()) {
      return HasTransition(handle());
    }
  }

  /** How many 1/72 inches a unit of the page is. */
  public double getUserUnitSize() {
    try (Lifetime use = use()) {
      return GetUserUnitSize(handle());
    }
  }

  /** Sets how many 1/72 inches a unit of the page is. */
  public void setUserUnitSize(double unit) {
    try (Lifetime use = use()) {
      SetUserUnitSize(handle(), unit);
    }
  }

  /** What happens when the page is opened (11) or closed (12). */
  public Action getTriggerAction(int trigger) {
    try (Lifetime use = use()) {
      return Action.of(lifetime(), GetTriggerAction(handle(), trigger));
    }
  }

  /** The entry of the page, or else of the nearest node above it in the page tree that has one. */
  public Obj findInheritedAttribute(String attrib) {
    requireNonNull(attrib);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), FindInheritedAttribute(handle(), attrib));
    }
  }

  /** Scales the page with its content, boxes and annotations. */
  public void scale(double scale) {
    try (Lifetime use = use()) {
      Scale(handle(), scale);
    }
  }

  /**
   * The pixels of the thumbnail, row by row from the top: opacity, red, green and blue from the highest byte to the
   * lowest. Behind them stand its width and its height. Null when there is none.
   */
  public int[] getThumbInfo() {
    try (Lifetime use = use()) {
      return GetThumbInfo(handle());
    }
  }

  private static native boolean IsValid(long page);
  private static native int GetIndex(long page);
  private static native long GetBox(long page, int box);
  private static native void SetBox(long page, int box, long rect);
  private static native long GetMediaBox(long page);
  private static native void SetMediaBox(long page, long rect);
  private static native long GetCropBox(long page);
  private static native void SetCropBox(long page, long rect);
  private static native int GetRotation(long page);
  private static native void SetRotation(long page, int rotation);
  private static native int AddRotations(int r0, int r1);
  private static native int SubtractRotations(int r0, int r1);
  private static native int RotationToDegree(int r);
  private static native int DegreeToRotation(int degree);
  private static native double GetPageWidth(long page, int box);
  private static native double GetPageHeight(long page, int box);
  private static native long GetDefaultMatrix(long page, boolean flipY, int box, int angle);
  private static native long GetVisibleContentBox(long page);
  private static native long GetAnnots(long page);
  private static native int GetNumAnnots(long page);
  private static native long GetAnnot(long page, int index);
  private static native void AnnotInsert(long page, int pos, long annot);
  private static native void AnnotInsertWithTagging(long page, int pos, long annot, long parent, long options);
  private static native void AnnotPushBack(long page, long annot);
  private static native void AnnotPushFront(long page, long annot);
  private static native void AnnotRemove(long page, long annot);
  private static native void AnnotRemove(long page, int index);
  private static native void FlattenField(long page, long field);
  private static native long GetContents(long page);
  private static native long GetResourceDict(long page);
  private static native long GetThumb(long page);
  private static native boolean HasTransition(long page);
  private static native double GetUserUnitSize(long page);
  private static native void SetUserUnitSize(long page, double unit);
  private static native long GetTriggerAction(long page, int trigger);
  private static native long FindInheritedAttribute(long page, String attrib);
  private static native void Scale(long page, double scale);
  private static native int[] GetThumbInfo(long page);
}

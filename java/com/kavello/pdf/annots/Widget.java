package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Action;
import com.kavello.pdf.Annot;
import com.kavello.pdf.ColorPt;
import com.kavello.pdf.Field;
import com.kavello.pdf.Font;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** Shows a form field on a page. */
public class Widget extends Annot {
  protected Widget(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Widget of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Widget(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Widget(Obj object) {
    this(lifetimeOf(object), object.handle());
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

  /** Shows a field in this rectangle. */
  public static Widget create(Doc doc, Rect position, Field field) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record(); Lifetime fieldUse = field.use()) {
      return Widget.of(docUse, Create(doc.handle(), positionRecord.handle(), field.handle()));
    }
  }

  /** The field that it shows. */
  public Field getField() {
    try (Lifetime use = use()) {
      return Field.of(GetField(handle()), lifetime());
    }
  }

  /** How it looks when it is clicked. */
  public int getHighlightingMode() {
    try (Lifetime use = use()) {
      return GetHighlightingMode(handle());
    }
  }

  /** Changes that. */
  public void setHighlightingMode(int mode) {
    try (Lifetime use = use()) {
      SetHighlightingMode(handle(), mode);
    }
  }

  /** The colour of its border. */
  public ColorPt getBorderColor() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetBorderColor(handle()));
    }
  }

  /** How many components that has; 0 for no colour. */
  public int getBorderColorCompNum() {
    try (Lifetime use = use()) {
      return GetBorderColorCompNum(handle());
    }
  }

  /** Changes the colour of its border. */
  public void setBorderColor(ColorPt color, int componentCount) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetBorderColor(handle(), colorRecord.handle(), componentCount);
    }
  }

  /** The colour behind it. */
  public ColorPt getBackgroundColor() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetBackgroundColor(handle()));
    }
  }

  /** How many components that has; 0 for no colour. */
  public int getBackgroundColorCompNum() {
    try (Lifetime use = use()) {
      return GetBackgroundColorCompNum(handle());
    }
  }

  /** Changes the colour behind it. */
  public void setBackgroundColor(ColorPt color, int componentCount) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetBackgroundColor(handle(), colorRecord.handle(), componentCount);
    }
  }

  /** Its text as it is. */
  public String getStaticCaptionText() {
    try (Lifetime use = use()) {
      return GetStaticCaptionText(handle());
    }
  }

  /** Changes its text as it is. */
  public void setStaticCaptionText(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetStaticCaptionText(handle(), text);
    }
  }

  /** Its text under the mouse. */
  public String getRolloverCaptionText() {
    try (Lifetime use = use()) {
      return GetRolloverCaptionText(handle());
    }
  }

  /** Changes its text under the mouse. */
  public void setRolloverCaptionText(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetRolloverCaptionText(handle(), text);
    }
  }

  /** Its text when it is clicked. */
  public String getMouseDownCaptionText() {
    try (Lifetime use = use()) {
      return GetMouseDownCaptionText(handle());
    }
  }

  /** Changes its text when it is clicked. */
  public void setMouseDownCaptionText(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetMouseDownCaptionText(handle(), text);
    }
  }

  /** Its picture as it is; null for none. */
  public Obj getStaticIcon() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetStaticIcon(handle()));
    }
  }

  /** Changes its picture as it is. */
  public void setStaticIcon(Obj icon) {
    try (Lifetime use = use(); Lifetime iconUse = icon == null ? null : icon.use()) {
      SetStaticIcon(handle(), handleOf(icon));
    }
  }

  /** Its picture under the mouse; null for none. */
  public Obj getRolloverIcon() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetRolloverIcon(handle()));
    }
  }

  /** Changes its picture under the mouse. */
  public void setRolloverIcon(Obj icon) {
    try (Lifetime use = use(); Lifetime iconUse = icon == null ? null : icon.use()) {
      SetRolloverIcon(handle(), handleOf(icon));
    }
  }

  /** Its picture when it is clicked; null for none. */
  public Obj getMouseDownIcon() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetMouseDownIcon(handle()));
    }
  }

  /** Changes its picture when it is clicked. */
  public void setMouseDownIcon(Obj icon) {
    try (Lifetime use = use(); Lifetime iconUse = icon == null ? null : icon.use()) {
      SetMouseDownIcon(handle(), handleOf(icon));
    }
  }

  /** Where the text stands beside the picture. */
  public int getIconCaptionRelation() {
    try (Lifetime use = use()) {
      return GetIconCaptionRelation(handle());
    }
  }

  /** Changes where the text stands. */
  public void setIconCaptionRelation(int relation) {
    try (Lifetime use = use()) {
      SetIconCaptionRelation(handle(), relation);
    }
  }

  /** When the picture is scaled. */
  public int getScaleCondition() {
    try (Lifetime use = use()) {
      return GetScaleCondition(handle());
    }
  }

  /** Changes when it is scaled. */
  public void setScaleCondition(int condition) {
    try (Lifetime use = use()) {
      SetScaleCondition(handle(), condition);
    }
  }

  /** Whether it keeps its shape then. */
  public int getScaleType() {
    try (Lifetime use = use()) {
      return GetScaleType(handle());
    }
  }

  /** Changes that. */
  public void setScaleType(int type) {
    try (Lifetime use = use()) {
      SetScaleType(handle(), type);
    }
  }

  /** Which share of the free space is left of the picture, from 0 to 1. */
  public double getHIconLeftOver() {
    try (Lifetime use = use()) {
      return GetHIconLeftOver(handle());
    }
  }

  /** Changes that share. */
  public void setHIconLeftOver(double share) {
    try (Lifetime use = use()) {
      SetHIconLeftOver(handle(), share);
    }
  }

  /** Which share of the free space is below it. */
  public double getVIconLeftOver() {
    try (Lifetime use = use()) {
      return GetVIconLeftOver(handle());
    }
  }

  /** Changes that share. */
  public void setVIconLeftOver(double share) {
    try (Lifetime use = use()) {
      SetVIconLeftOver(handle(), share);
    }
  }

  /** Whether the picture covers the border. */
  public boolean getFitFull() {
    try (Lifetime use = use()) {
      return GetFitFull(handle());
    }
  }

  /** Changes that. */
  public void setFitFull(boolean coversBorder) {
    try (Lifetime use = use()) {
      SetFitFull(handle(), coversBorder);
    }
  }

  /** What happens when it is clicked; null for nothing. */
  public Action getAction() {
    try (Lifetime use = use()) {
      return Action.of(lifetime(), GetAction(handle()));
    }
  }

  /** Changes what happens. */
  public void setAction(Action action) {
    try (Lifetime use = use(); Lifetime actionUse = action == null ? null : action.use()) {
      SetAction(handle(), handleOf(action));
    }
  }

  /** The font of its text; null for none. */
  public Font getFont() {
    try (Lifetime use = use()) {
      return Font.of(lifetime(), GetFont(handle()));
    }
  }

  /** Changes the font of its text. */
  public void setFont(Font font) {
    try (Lifetime use = use(); Lifetime fontUse = font.use()) {
      SetFont(handle(), font.handle());
    }
  }

  /** The size of that; 0: as it fits. */
  public double getFontSize() {
    try (Lifetime use = use()) {
      return GetFontSize(handle());
    }
  }

  /** Changes its size. */
  public void setFontSize(double size) {
    try (Lifetime use = use()) {
      SetFontSize(handle(), size);
    }
  }

  /** The colour of its text. */
  public ColorPt getTextColor() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetTextColor(handle()));
    }
  }

  /** Changes the colour of its text. */
  public void setTextColor(ColorPt color, int componentCount) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetTextColor(handle(), colorRecord.handle(), componentCount);
    }
  }

  /** How many components that has; 0 for no colour. */
  public int getTextColorCompNum() {
    try (Lifetime use = use()) {
      return GetTextColorCompNum(handle());
    }
  }

  private static native int GetRotation(long annot);
  private static native void SetRotation(long annot, int degrees);
  private static native long Create(long doc, long position, long field);
  private static native long GetField(long annot);
  private static native int GetHighlightingMode(long annot);
  private static native void SetHighlightingMode(long annot, int mode);
  private static native long GetBorderColor(long annot);
  private static native int GetBorderColorCompNum(long annot);
  private static native void SetBorderColor(long annot, long color, int componentCount);
  private static native long GetBackgroundColor(long annot);
  private static native int GetBackgroundColorCompNum(long annot);
  private static native void SetBackgroundColor(long annot, long color, int componentCount);
  private static native String GetStaticCaptionText(long annot);
  private static native void SetStaticCaptionText(long annot, String text);
  private static native String GetRolloverCaptionText(long annot);
  private static native void SetRolloverCaptionText(long annot, String text);
  private static native String GetMouseDownCaptionText(long annot);
  private static native void SetMouseDownCaptionText(long annot, String text);
  private static native long GetStaticIcon(long annot);
  private static native void SetStaticIcon(long annot, long icon);
  private static native long GetRolloverIcon(long annot);
  private static native void SetRolloverIcon(long annot, long icon);
  private static native long GetMouseDownIcon(long annot);
  private static native void SetMouseDownIcon(long annot, long icon);
  private static native int GetIconCaptionRelation(long annot);
  private static native void SetIconCaptionRelation(long annot, int relation);
  private static native int GetScaleCondition(long annot);
  private static native void SetScaleCondition(long annot, int condition);
  private static native int GetScaleType(long annot);
  private static native void SetScaleType(long annot, int type);
  private static native double GetHIconLeftOver(long annot);
  private static native void SetHIconLeftOver(long annot, double share);
  private static native double GetVIconLeftOver(long annot);
  private static native void SetVIconLeftOver(long annot, double share);
  private static native boolean GetFitFull(long annot);
  private static native void SetFitFull(long annot, boolean coversBorder);
  private static native long GetAction(long annot);
  private static native void SetAction(long annot, long action);
  private static native long GetFont(long annot);
  private static native void SetFont(long annot, long font);
  private static native double GetFontSize(long annot);
  private static native void SetFontSize(long annot, double size);
  private static native long GetTextColor(long annot);
  private static native void SetTextColor(long annot, long color, int componentCount);
  private static native int GetTextColorCompNum(long annot);
}

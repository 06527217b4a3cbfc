package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** An item of the outline of a document, which viewers show beside the pages. */
public final class Bookmark extends ObjectView {
  private Bookmark(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Bookmark of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Bookmark(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Bookmark(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes an item that is in no outline yet: add it to another one or with {@link PDFDoc#addRootBookmark}. */
  public static Bookmark create(Doc doc, String title) {
    requireNonNull(title);
    try (Lifetime docUse = doc.use()) {
      return Bookmark.of(docUse, Create(doc.handle(), title));
    }
  }

  /** False for an object that is none. An item that was deleted can be added again, and is valid. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** Whether there are items below it. */
  public boolean hasChildren() {
    try (Lifetime use = use()) {
      return HasChildren(handle());
    }
  }

  /** The item behind it; null for the last one. */
  public Bookmark getNext() {
    try (Lifetime use = use()) {
      return Bookmark.of(lifetime(), GetNext(handle()));
    }
  }

  /** The item before it; null for the first one. */
  public Bookmark getPrev() {
    try (Lifetime use = use()) {
      return Bookmark.of(lifetime(), GetPrev(handle()));
    }
  }

  /** The first item below it; null when there is none. */
  public Bookmark getFirstChild() {
    try (Lifetime use = use()) {
      return Bookmark.of(lifetime(), GetFirstChild(handle()));
    }
  }

  /** The last item below it; null when there is none. */
  public Bookmark getLastChild() {
    try (Lifetime use = use()) {
      return Bookmark.of(lifetime(), GetLastChild(handle()));
    }
  }

  /**
   * The item above it. Of one at the top this is the root of the outline; one that is in no outline has none, and
   * throws.
   */
  public Bookmark getParent() {
    try (Lifetime use = use()) {
      return Bookmark.of(lifetime(), GetParent(handle()));
    }
  }

  /** How deep it lies: 1 at the top. */
  public int getIndent() {
    try (Lifetime use = use()) {
      return GetIndent(handle());
    }
  }

  /** The first item with exactly this title among this one, those below it, and its next siblings with theirs. */
  public Bookmark find(String title) {
    requireNonNull(title);
    try (Lifetime use = use()) {
      return Bookmark.of(lifetime(), Find(handle(), title));
    }
  }

  /** Makes a new item, the last below this one. */
  public Bookmark addChild(String title) {
    requireNonNull(title);
    try (Lifetime use = use()) {
      return Bookmark.of(lifetime(), AddChild(handle(), title));
    }
  }

  /** Puts an item below this one, as the last. It must not be in an outline, and brings along what is below it. */
  public void addChild(Bookmark bookmark) {
    try (Lifetime use = use(); Lifetime bookmarkUse = bookmark.use()) {
      AddChild(handle(), bookmark.handle());
    }
  }

  /** Makes a new item behind this one. */
  public Bookmark addNext(String title) {
    requireNonNull(title);
    try (Lifetime use = use()) {
      return Bookmark.of(lifetime(), AddNext(handle(), title));
    }
  }

  /** Puts an item behind this one. */
  public void addNext(Bookmark next) {
    try (Lifetime use = use(); Lifetime nextUse = next.use()) {
      AddNext(handle(), next.handle());
    }
  }

  /** Makes a new item before this one. */
  public Bookmark addPrev(String title) {
    requireNonNull(title);
    try (Lifetime use = use()) {
      return Bookmark.of(lifetime(), AddPrev(handle(), title));
    }
  }

  /** Puts an item before this one. */
  public void addPrev(Bookmark previous) {
    try (Lifetime use = use(); Lifetime previousUse = previous.use()) {
      AddPrev(handle(), previous.handle());
    }
  }

  /** Takes the item out of the outline, with what is below it. It can be added elsewhere. */
  public void delete() {
    try (Lifetime use = use()) {
      Delete(handle());
    }
  }

  /** The same. */
  public void unlink() {
    try (Lifetime use = use()) {
      Unlink(handle());
    }
  }

  /** Whether viewers show what is below the item. */
  public boolean isOpen() {
    try (Lifetime use = use()) {
      return IsOpen(handle());
    }
  }

  /** Changes that. An item without others below it is closed and stays so; the first one opens it. */
  public void setOpen(boolean open) {
    try (Lifetime use = use()) {
      SetOpen(handle(), open);
    }
  }

  /** The number of items visible below it; negative for those that would be if it were open. */
  public int getOpenCount() {
    try (Lifetime use = use()) {
      return GetOpenCount(handle());
    }
  }

  /** The title. */
  public String getTitle() {
    try (Lifetime use = use()) {
      return GetTitle(handle());
    }
  }

  /** The object of the title. */
  public Obj getTitleObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetTitleObj(handle()));
    }
  }

  /** Sets the title. */
  public void setTitle(String title) {
    requireNonNull(title);
    try (Lifetime use = use()) {
      SetTitle(handle(), title);
    }
  }

  /** What happens when it is clicked: an action, or a destination; null for nothing. */
  public Action getAction() {
    try (Lifetime use = use()) {
      return Action.of(lifetime(), GetAction(handle()));
    }
  }

  /** Changes what happens when it is clicked. */
  public void setAction(Action action) {
    try (Lifetime use = use(); Lifetime actionUse = action.use()) {
      SetAction(handle(), action.handle());
    }
  }

  /** Lets nothing happen when it is clicked. */
  public void removeAction() {
    try (Lifetime use = use()) {
      RemoveAction(handle());
    }
  }

  /** The style of the title: bit 1 is italic, bit 2 bold. */
  public int getFlags() {
    try (Lifetime use = use()) {
      return GetFlags(handle());
    }
  }

  /** Changes the style of the title. */
  public void setFlags(int flags) {
    try (Lifetime use = use()) {
      SetFlags(handle(), flags);
    }
  }

  /** The colour of the title: red, green and blue from 0 to 1. */
  public double[] getColor() {
    try (Lifetime use = use()) {
      return GetColor(handle());
    }
  }

  /** Sets the colour of the title. */
  public void setColor(double red, double green, double blue) {
    try (Lifetime use = use()) {
      SetColor(handle(), red, green, blue);
    }
  }

  private static native long Create(long doc, String title);
  private static native boolean IsValid(long bookmark);
  private static native boolean HasChildren(long bookmark);
  private static native long GetNext(long bookmark);
  private static native long GetPrev(long bookmark);
  private static native long GetFirstChild(long bookmark);
  private static native long GetLastChild(long bookmark);
  private static native long GetParent(long bookmark);
  private static native int GetIndent(long bookmark);
  private static native long Find(long start, String title);
  private static native long AddChild(long parent, String title);
  private static native void AddChild(long parent, long bookmark);
  private static native long AddNext(long bookmark, String title);
  private static native void AddNext(long bookmark, long next);
  private static native long AddPrev(long bookmark, String title);
  private static native void AddPrev(long bookmark, long previous);
  private static native void Delete(long bookmark);
  private static native void Unlink(long bookmark);
  private static native boolean IsOpen(long bookmark);
  private static native void SetOpen(long bookmark, boolean open);
  private static native int GetOpenCount(long bookmark);
  private static native String GetTitle(long bookmark);
  private static native long GetTitleObj(long bookmark);
  private static native void SetTitle(long bookmark, String title);
  private static native long GetAction(long bookmark);
  private static native void SetAction(long bookmark, long action);
  private static native void RemoveAction(long bookmark);
  private static native int GetFlags(long bookmark);
  private static native void SetFlags(long bookmark, int flags);
  private static native double[] GetColor(long bookmark);
  private static native void SetColor(long bookmark, double red, double green, double blue);
}

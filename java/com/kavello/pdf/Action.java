package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** What happens when something in a document is clicked, opened or changed. */
public final class Action extends ObjectView {
  public static final int GO_TO = 0;
  public static final int GO_TO_R = 1;
  public static final int GO_TO_E = 2;
  public static final int LAUNCH = 3;
  public static final int THREAD = 4;
  public static final int URI = 5;
  public static final int SOUND = 6;
  public static final int MOVIE = 7;
  public static final int HIDE = 8;
  public static final int NAMED = 9;
  public static final int SUBMIT_FORM = 10;
  public static final int RESET_FORM = 11;
  public static final int IMPORT_DATA = 12;
  public static final int JAVA_SCRIPT = 13;
  public static final int SET_OCG_STATE = 14;
  public static final int RENDITION = 15;
  public static final int TRANS = 16;
  public static final int GO_TO3_D_VIEW = 17;
  public static final int RICH_MEDIA_EXECUTE = 18;
  public static final int GO_TO_DP = 19;
  public static final int UNKNOWN = 20;

  /** The flags of an action that submits or resets a form. The fields that it names are left out. */
  public static final int EXCLUDE = 0;
  public static final int INCLUDE_NO_VALUE_FIELDS = 1;

  /** As an HTML form. */
  public static final int EXPORT_FORMAT = 2;
  public static final int GET_METHOD = 3;
  public static final int SUBMIT_COORDINATES = 4;
  public static final int XFDF = 5;
  public static final int INCLUDE_APPEND_SAVES = 6;
  public static final int INCLUDE_ANNOTATIONS = 7;

  /** The whole document. */
  public static final int SUBMIT_PDF = 8;
  public static final int CANONICAL_FORMAT = 9;
  public static final int EXCL_NON_USER_ANNOTS = 10;
  public static final int EXCL_F_KEY = 11;
  public static final int EMBED_FORM = 13;

  private Action(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Action of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Action(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Action(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Leads to a place in the document. */
  public static Action createGoto(Destination destination) {
    try (Lifetime destinationUse = destination.use()) {
      return Action.of(destinationUse, CreateGoto(destination.handle()));
    }
  }

  /** The same; the document learns the key as the name of the place. */
  public static Action createGoto(byte[] key, Destination destination) {
    requireNonNull(key);
    try (Lifetime destinationUse = destination.use()) {
      return Action.of(destinationUse, CreateGoto(key, destination.handle()));
    }
  }

  /** Leads to a page of another document; pages count from 0 here. */
  public static Action createGotoRemote(FileSpec file, int pageNumber) {
    try (Lifetime fileUse = file.use()) {
      return Action.of(fileUse, CreateGotoRemote(file.handle(), pageNumber));
    }
  }

  /** The same, in a new window or not. */
  public static Action createGotoRemote(FileSpec file, int pageNumber, boolean newWindow) {
    try (Lifetime fileUse = file.use()) {
      return Action.of(fileUse, CreateGotoRemote(file.handle(), pageNumber, newWindow));
    }
  }

  /** Leads to an address on the web. */
  public static Action createURI(Doc doc, String uri) {
    requireNonNull(uri);
    try (Lifetime docUse = doc.use()) {
      return Action.of(docUse, CreateURI(doc.handle(), uri));
    }
  }

  /** Sends the form data to an address. */
  public static Action createSubmitForm(FileSpec url) {
    try (Lifetime urlUse = url.use()) {
      return Action.of(urlUse, CreateSubmitForm(url.handle()));
    }
  }

  /** Starts a program, or opens a file. */
  public static Action createLaunch(Doc doc, String path) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use()) {
      return Action.of(docUse, CreateLaunch(doc.handle(), path));
    }
  }

  /** Hides form fields. */
  public static Action createHideField(Doc doc, String[] fieldNames) {
    requireNonNull(fieldNames);
    try (Lifetime docUse = doc.use()) {
      return of(docUse, CreateHideField(doc.handle(), fieldNames));
    }
  }

  /** Reads form data from a file. */
  public static Action createImportData(Doc doc, String path) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use()) {
      return Action.of(docUse, CreateImportData(doc.handle(), path));
    }
  }

  /** Gives all form fields their first values. */
  public static Action createResetForm(Doc doc) {
    try (Lifetime docUse = doc.use()) {
      return Action.of(docUse, CreateResetForm(doc.handle()));
    }
  }

  /** Runs a script. */
  public static Action createJavaScript(Doc doc, String script) {
    requireNonNull(script);
    try (Lifetime docUse = doc.use()) {
      return Action.of(docUse, CreateJavaScript(doc.handle(), script));
    }
  }

  /** Always true: a missing action is null. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The kind of action: {@link #GO_TO} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** The place that it leads to; null for none. */
  public Destination getDest() {
    try (Lifetime use = use()) {
      return Destination.of(lifetime(), GetDest(handle()));
    }
  }

  /** The action that follows this one, or an array of them; null when it is the last. */
  public Action getNext() {
    try (Lifetime use = use()) {
      return Action.of(lifetime(), GetNext(handle()));
    }
  }

  /** A flag of an action that submits or resets a form: {@link #EXCLUDE} and so on. */
  public boolean getFormActionFlag(int flag) {
    try (Lifetime use = use()) {
      return GetFormActionFlag(handle(), flag);
    }
  }

  /** Changes such a flag. */
  public void setFormActionFlag(int flag, boolean value) {
    try (Lifetime use = use()) {
      SetFormActionFlag(handle(), flag, value);
    }
  }

  /** Whether the action, or one that follows it, changes the document. */
  public boolean needsWriteLock() {
    try (Lifetime use = use()) {
      return NeedsWriteLock(handle());
    }
  }

  /**
   * Hides or resets fields, imports form data or runs a script, when the action is for that. Others do nothing: where
   * they lead to is for the program to see. Scripts run once {@link Lumosa#enableJavaScript} allows them.
   */
  public void execute() {
    try (Lifetime use = use()) {
      Execute(handle());
    }
  }

  /** Asks the scripts of a field about a change of its text. */
  public KeyStrokeActionResult executeKeyStrokeAction(KeyStrokeEventData data) {
    try (Lifetime use = use(); Lifetime dataUse = data.use()) {
      return KeyStrokeActionResult.of(ExecuteKeyStrokeAction(handle(), data.handle()));
    }
  }

  private static native long CreateGoto(long destination);
  private static native long CreateGoto(byte[] key, long destination);
  private static native long CreateGotoRemote(long file, int pageNumber);
  private static native long CreateGotoRemote(long file, int pageNumber, boolean newWindow);
  private static native long CreateURI(long doc, String uri);
  private static native long CreateSubmitForm(long url);
  private static native long CreateLaunch(long doc, String path);
  private static native long CreateHideField(long doc, String[] fieldNames);
  private static native long CreateImportData(long doc, String path);
  private static native long CreateResetForm(long doc);
  private static native long CreateJavaScript(long doc, String script);
  private static native boolean IsValid(long action);
  private static native int GetType(long action);
  private static native long GetDest(long action);
  private static native long GetNext(long action);
  private static native boolean GetFormActionFlag(long action, int flag);
  private static native void SetFormActionFlag(long action, int flag, boolean value);
  private static native boolean NeedsWriteLock(long action);
  private static native void Execute(long action);
  private static native long ExecuteKeyStrokeAction(long action, long data);
}

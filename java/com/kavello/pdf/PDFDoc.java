package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.LumosaIterator;
import com.kavello.common.Record;
import com.kavello.common.Uses;
import com.kavello.fdf.FDFDoc;
import com.kavello.filters.Filter;
import com.kavello.filters.FilterReader;
import com.kavello.pdf.struct.STree;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.SecurityHandler;
import com.kavello.sdf.UndoManager;
import java.io.IOException;
import java.io.InputStream;
import java.io.OutputStream;
import java.util.Arrays;
import java.util.function.LongUnaryOperator;

/**
 * A document. Its pages and all that is in it end with it. Threads that share it lock it: for reading, or for changes.
 *
 * <p>An encrypted document needs its password before it is read. The flags of saves are those of {@link
 * com.kavello.sdf.SDFDoc}.
 */
public final class PDFDoc extends Doc {
  /** What {@link #fdfExtract} takes. The fields and their values. */
  public static final int FDF_FORMS = 0;

  /** Comments and links. */
  public static final int FDF_ANNOTS = 1;

  /** All that a document without the form needs to get it, too. */
  public static final int FDF_ALL = 2;
  public static final int FDF_LINKS = 3;

  /** From each page to its picture at 96 dots per inch. */
  public static final int FDF_PAGE_MATRICES = 4;
  public static final int FDF_COMMENTS = 5;

  /** What comes with pages that are copied or moved; add up what applies. The bookmarks that lead to them. */
  public static final int IMPORT_BOOKMARKS = 1;

  /** The same, but of bookmarks with an action only those that go to a page. */
  public static final int IMPORT_GOTO_BOOKMARKS = 2;

  /** Not their part of the logical structure. */
  public static final int SKIP_STRUCTURE = 8;

  /** Which annotations become a part of their pages; add up what applies. Form fields: the form is gone afterwards. */
  public static final int FLATTEN_FORMS = 1;
  public static final int FLATTEN_MARKUPS = 2;
  public static final int FLATTEN_LINKS = 4;
  public static final int FLATTEN_ALL = 8;

  /** What {@link #verifySignedDigitalSignatures} finds. There are none. */
  public static final int SIGNATURES_NONE = 0;

  /** One has failed at least. */
  public static final int SIGNATURES_FAILURE = 1;

  /** None has failed, but not every signer is trusted. */
  public static final int SIGNATURES_UNTRUSTED = 2;

  /** The same, and one has what the library can't check. */
  public static final int SIGNATURES_UNSUPPORTED = 3;
  public static final int SIGNATURES_VERIFIED = 4;

  private PDFDoc(Lifetime owner, long handle) {
    super(owner, handle);
  }

  private PDFDoc(long handle, Lifetime... needs) {
    super(new Lifetime(handle, PDFDoc::Close, needs), handle);
    lifetime().holdDocument(0);
  }

  private PDFDoc(LongUnaryOperator create, Filter file) {
    this(create.applyAsLong(file.handOver()), file.needs());
    holdAs(file);
  }

  /** For the classes of the library: a new document, null for none. */
  public static PDFDoc of(long handle) {
    return handle == 0 ? null : new PDFDoc(handle);
  }

  /** Makes a new document without pages. */
  public PDFDoc() {
    this(PDFDocCreate());
  }

  /** Opens a file. */
  public PDFDoc(String path) {
    this(PDFDocCreate(requireNonNull(path)));
  }

  /** Opens a file in memory, of which it keeps a copy. */
  public PDFDoc(byte[] data) {
    this(PDFDocCreate(requireNonNull(data)));
    lifetime().holdDocument(data.length);
  }

  /** Opens what a filter reads, and takes that over. */
  public PDFDoc(Filter file) {
    this(PDFDoc::PDFDocCreateFilter, file);
  }

  /** Opens what a stream delivers. */
  public PDFDoc(InputStream file) throws IOException {
    this(PDFDoc::MemStreamCreateDoc, read(file, PDFDoc::MemStreamCreateMemFilt, PDFDoc::MemStreamWriteData));
  }

  /** Shows a document as its readers know it: both are faces of the same one. */
  public PDFDoc(Doc doc) {
    this(lifetimeOf(doc), doc.handle());
  }

  /** Form data and comments: {@link #FDF_FORMS} and so on. */
  public FDFDoc fdfExtract(int content) {
    try (Lifetime use = use()) {
      return FDFDoc.of(FDFExtract(handle(), content));
    }
  }

  /** The same of some pages. Fields come with the first page. */
  public FDFDoc fdfExtract(PageSet pages, int content) {
    try (Lifetime use = use(); Lifetime pagesUse = pages.use()) {
      return FDFDoc.of(FDFExtract(handle(), pages.handle(), content));
    }
  }

  /** The data of these annotations. */
  public FDFDoc fdfExtract(Annot[] annots) {
    try (Lifetime use = use(); Uses annotsUses = new Uses(annots)) {
      return FDFDoc.of(FDFExtract(handle(), annotsUses.handles()));
    }
  }

  /** Commands that bring such changes into another copy of the document: {@link FDFDoc#mergeAnnots} runs them. */
  public FDFDoc fdfExtract(Annot[] added, Annot[] modified, Annot[] deleted) {
    try (Lifetime use = use(); Uses addedUses = new Uses(added); Uses modifiedUses = new Uses(modified);
         Uses deletedUses = new Uses(deleted)) {
      return FDFDoc.of(FDFExtract(handle(), addedUses.handles(), modifiedUses.handles(), deletedUses.handles()));
    }
  }

  /**
   * Takes form data and comments over. Fields that have no value there become empty, and annotations whose name a page
   * has already are left out.
   */
  public void fdfMerge(FDFDoc fdf) {
    try (Lifetime use = use(); Lifetime fdfUse = fdf.use()) {
      FDFMerge(handle(), fdf.handle());
    }
  }

  /** The same, but annotations that are there already are changed, and those that are missing there deleted. */
  public void fdfUpdate(FDFDoc fdf) {
    try (Lifetime use = use(); Lifetime fdfUse = fdf.use()) {
      FDFUpdate(handle(), fdf.handle());
    }
  }

  /**
   * Takes form data and comments over that are stored as XML. Annotations that are there already are changed. The
   * options may be null, or have these as true: "Force" for annotations without names or with equal ones, which are an
   * error otherwise, and "UseNonStandardRotation" for appearances that turn by other angles than quarters.
   */
  public void mergeXFDF(Filter xfdf, Obj options) {
    try (Lifetime use = use(); Lifetime xfdfUse = xfdf.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      MergeXFDF(handle(), xfdf.handle(), handleOf(options));
    }
  }

  /** The same with a text. */
  public void mergeXFDF(String textOrFile, Obj options) {
    requireNonNull(textOrFile);
    try (Lifetime use = use(); Lifetime optionsUse = options == null ? null : options.use()) {
      MergeXFDFString(handle(), textOrFile, handleOf(options));
    }
  }

  /** The dictionary from which all others are reached. */
  public Obj getTrailer() {
    try (Lifetime use = use()) {
      return Obj.of(use, GetTrailer(handle()));
    }
  }

  /** The catalog. */
  public Obj getRoot() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetRoot(handle()));
    }
  }

  /** The root of the page tree. */
  public Obj getPages() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetPages(handle()));
    }
  }

  /** What the document tells about itself: its title, its author and so on. */
  public PDFDocInfo getDocInfo() {
    try (Lifetime use = use()) {
      return PDFDocInfo.of(lifetime(), GetDocInfo(handle()));
    }
  }

  /** Whether the file was damaged and its table of objects had to be made anew. Save such a document in full. */
  public boolean hasRepairedXRef() {
    try (Lifetime use = use()) {
      return HasRepairedXRef(handle());
    }
  }

  /** Whether the document was changed since it was opened or last saved. */
  public boolean isModified() {
    try (Lifetime use = use()) {
      return IsModified(handle());
    }
  }

  /** Whether the file shows its first page before the rest has arrived. */
  public boolean isLinearized() {
    try (Lifetime use = use()) {
      return IsLinearized(handle());
    }
  }

  /** Whether the document tells its logical structure. */
  public boolean isTagged() {
    try (Lifetime use = use()) {
      return IsTagged(handle());
    }
  }

  /** Whether there are signature fields, signed or not. */
  public boolean hasSignatures() {
    try (Lifetime use = use()) {
      return HasSignatures(handle());
    }
  }

  /** Whether the document needs a password or a key. */
  public boolean isEncrypted() {
    try (Lifetime use = use()) {
      return IsEncrypted(handle());
    }
  }

  /** Opens an encrypted document that needs no password; false when it does. */
  public boolean initSecurityHandler() {
    try (Lifetime use = use()) {
      return InitSecurityHandler(handle());
    }
  }

  /** Opens an encrypted document; false when the password is wrong. */
  public boolean initStdSecurityHandler(String password) {
    requireNonNull(password);
    try (Lifetime use = use()) {
      return InitStdSecurityHandler(handle(), password);
    }
  }

  /** The same with the bytes of a password. */
  public boolean initStdSecurityHandler(byte[] password) {
    requireNonNull(password);
    try (Lifetime use = use()) {
      return InitStdSecurityHandlerBuffer(handle(), password);
    }
  }

  /** What the next save encrypts the document with; null when it does not. Change it in place. */
  public SecurityHandler getSecurityHandler() {
    try (Lifetime use = use()) {
      return SecurityHandler.of(lifetime(), GetSecurityHandler(handle()));
    }
  }

  /** Lets the next save encrypt the document. It takes the handler over. */
  public void setSecurityHandler(SecurityHandler handler) {
    try (Lifetime use = use()) {
      SetSecurityHandler(handle(), handler.handOver());
    }
  }

  /** Lets the next save write the document without encryption. */
  public void removeSecurity() {
    try (Lifetime use = use()) {
      RemoveSecurity(handle());
    }
  }

  /** Saves the document; the old file may have the same path. */
  public void save(String path, int flags) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      Save(handle(), path, flags, null);
    }
  }

  /** Saves the document into memory. */
  public byte[] save(int flags) {
    try (Lifetime use = use()) {
      return Save(handle(), flags, null);
    }
  }

  /** Saves the document into a stream. */
  public void save(OutputStream out, int flags) throws IOException {
    requireNonNull(out);
    try (Lifetime use = use()) {
      copy(SaveStream(handle(), flags), PDFDoc::ReadData, out);
    }
  }

  /**
   * Saves for viewers that open the document over a network: without encryption, and with a thumbnail for each page that
   * takes long to draw. The document is changed, too.
   */
  public void saveViewerOptimized(String path) {
    saveViewerOptimized(path, null);
  }

  /**
   * The same with options, which may be null: THUMB_SIZE, the longer side of a thumbnail in pixels (1024 at first);
   * COMPLEXITY_THRESHOLD from 0 to 100, the higher, the fewer pages get one (50); MINIMUM_INITIAL_THUMBNAILS, how many
   * pages at the beginning always do (1).
   */
  public void saveViewerOptimized(String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = use(); Lifetime optionsUse = options == null ? null : options.use()) {
      SaveViewerOptimized(handle(), path, handleOf(options));
    }
  }

  /** The same into memory. */
  public byte[] saveViewerOptimized(Obj options) {
    try (Lifetime use = use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return SaveViewerOptimizedBuffer(handle(), handleOf(options));
    }
  }

  /** Gives each page a small picture, whose longer side has so many pixels. */
  public void generateThumbnails(long size) {
    try (Lifetime use = use()) {
      GenerateThumbnails(handle(), size);
    }
  }

  /** Lets signature fields be signed by a program of yours; returns the number of this handler. */
  public long addSignatureHandler(SignatureHandler handler) {
    requireNonNull(handler);
    try (Lifetime use = use()) {
      return AddSignatureHandler(handle(), handler);
    }
  }

  /** Lets signature fields be signed with a key file; returns the number of this handler. */
  public long addStdSignatureHandler(String keyFile, String password) {
    requireNonNull(keyFile);
    requireNonNull(password);
    try (Lifetime use = use()) {
      return AddStdSignatureHandlerFromFile(handle(), keyFile, password);
    }
  }

  /** The same with the bytes of a key file. */
  public long addStdSignatureHandler(byte[] keyFile, String password) {
    requireNonNull(keyFile);
    requireNonNull(password);
    try (Lifetime use = use()) {
      return AddStdSignatureHandlerFromBuffer(handle(), keyFile, password);
    }
  }

  /** Lets the document forget a handler, and returns it; null for one that is not of Java. */
  public SignatureHandler removeSignatureHandler(long handler) {
    try (Lifetime use = use()) {
      return (SignatureHandler) RemoveSignatureHandler(handle(), handler);
    }
  }

  /** The handler of a number; null for none, and for one that is not of Java. */
  public SignatureHandler getSignatureHandler(long handler) {
    try (Lifetime use = use()) {
      return (SignatureHandler) GetSignatureHandler(handle(), handler);
    }
  }

  /** Makes a signature field. */
  public DigitalSignatureField createDigitalSignatureField(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return DigitalSignatureField.of(CreateDigitalSignatureField(handle(), name), lifetime());
    }
  }

  /** Makes a signature field with a name that is free. */
  public DigitalSignatureField createDigitalSignatureField() {
    try (Lifetime use = use()) {
      return DigitalSignatureField.of(CreateDigitalSignatureField(handle()), use);
    }
  }

  /** All signature fields. */
  public LumosaIterator<DigitalSignatureField> getDigitalSignatureFieldIterator() {
    try (Lifetime use = use()) {
      return LumosaIterator.of(
          lifetime(), GetDigitalSignatureFieldIteratorBegin(handle()), DigitalSignatureField::ofDict);
    }
  }

  /** Checks all signatures: {@link #SIGNATURES_VERIFIED} and so on. */
  public int verifySignedDigitalSignatures(VerificationOptions options) {
    try (Lifetime use = use(); Lifetime optionsUse = options.use()) {
      return VerifySignedDigitalSignatures(handle(), options.handle());
    }
  }

  /** What signatures allow to change: {@link DigitalSignatureField} names it. */
  public int getDigitalSignaturePermissions() {
    try (Lifetime use = use()) {
      return GetDigitalSignaturePermissions(handle());
    }
  }

  /**
   * Writes the file that the document was last saved as, with a signature that was made elsewhere, see {@link
   * DigitalSignatureField#createSigDictForCustomSigning}.
   */
  public void saveCustomSignature(byte[] signature, DigitalSignatureField field, String path) {
    requireNonNull(signature);
    requireNonNull(path);
    try (Lifetime use = use(); Lifetime fieldUse = field.use()) {
      SaveCustomSignaturePath(handle(), signature, field.handle(), path);
    }
  }

  /** The same into a filter, which stays the caller's. */
  public void saveCustomSignature(byte[] signature, DigitalSignatureField field, Filter output) {
    requireNonNull(signature);
    try (Lifetime use = use(); Lifetime fieldUse = field.use(); Lifetime outputUse = output.use()) {
      SaveCustomSignatureCustomFilter(handle(), signature, field.handle(), output.handle());
    }
  }

  /** How many pages there are. */
  public int getPagesCount() {
    try (Lifetime use = use()) {
      return GetPagesCount(handle());
    }
  }

  /** The page of a number, from 1; null when there is none. */
  public Page getPage(int pageNumber) {
    try (Lifetime use = use()) {
      return Page.of(lifetime(), GetPage(handle(), pageNumber));
    }
  }

  /** All pages. */
  public LumosaIterator<Page> getPageIterator() {
    try (Lifetime use = use()) {
      return LumosaIterator.of(use, GetPageIteratorBegin(handle()), Page::of);
    }
  }

  /** The pages from this number on. */
  public LumosaIterator<Page> getPageIterator(int pageNumber) {
    try (Lifetime use = use()) {
      return LumosaIterator.of(lifetime(), GetPageIterator(handle(), pageNumber), Page::of);
    }
  }

  /** Makes an empty page, which is not among those of the document yet. */
  public Page pageCreate(Rect mediaBox) {
    try (Lifetime use = use(); Record mediaBoxRecord = mediaBox.record()) {
      return Page.of(lifetime(), PageCreate(handle(), mediaBoxRecord.handle()));
    }
  }

  /** Puts a page before the one that the iterator would return next, or behind all others when it is at its end. */
  public void pageInsert(LumosaIterator<Page> where, Page page) {
    if (!where.hasNext()) {
      pagePushBack(page);
      return;
    }
    try (Lifetime use = use(); Lifetime whereUse = where.use(); Lifetime pageUse = page.use()) {
      PageInsert(handle(), where.handle(), page.handle());
    }
  }

  /** Puts a page before all others; one of another document is copied. */
  public void pagePushFront(Page page) {
    try (Lifetime use = use(); Lifetime pageUse = page.use()) {
      PagePushFront(handle(), page.handle());
    }
  }

  /** Puts a page behind all others; one of another document is copied. */
  public void pagePushBack(Page page) {
    try (Lifetime use = use(); Lifetime pageUse = page.use()) {
      PagePushBack(handle(), page.handle());
    }
  }

  /**
   * Takes the page away that the iterator would return next. Go on with a new
   * iterator.<pre>doc.pageRemove(doc.getPageIterator(3)); // page 3</pre>
   */
  public void pageRemove(LumosaIterator<Page> where) {
    try (Lifetime use = use(); Lifetime whereUse = where.use()) {
      PageRemove(handle(), where.handle());
    }
  }

  /**
   * Copies pages of another document, in their order, before a page of this one, or behind all for a number above the
   * last. The flags are {@link #IMPORT_BOOKMARKS} and so on.
   */
  public void insertPages(int insertBefore, Doc source, PageSet pages, int flags) {
    try (Lifetime use = use(); Lifetime sourceUse = source.use(); Lifetime pagesUse = pages.use()) {
      InsertPageSet(handle(), insertBefore, source.handle(), pages.handle(), flags);
    }
  }

  /** The same for pages that leave their document, which may be this one. Another one keeps a page at least. */
  public void movePages(int moveBefore, Doc source, PageSet pages, int flags) {
    try (Lifetime use = use(); Lifetime sourceUse = source.use(); Lifetime pagesUse = pages.use()) {
      MovePageSet(handle(), moveBefore, source.handle(), pages.handle(), flags);
    }
  }

  /**
   * Copies pages of one other document, with the bookmarks that lead to them if these are wanted. The copies share
   * their fonts and images, and are not among the pages of this document yet.
   */
  public Page[] importPages(Page[] pages, boolean bookmarks) {
    try (Lifetime use = use(); Uses sources = new Uses(pages).ofOneDocument()) {
      long[] copies = ImportPages(handle(), sources.handles(), bookmarks);
      return Arrays.stream(copies).mapToObj(copy -> Page.of(use, copy)).toArray(Page[]::new);
    }
  }

  /**
   * Draws the annotations that have no appearance yet. The options, which may be null, are those of {@link
   * Annot#refreshAppearance(Obj)}; with "RefreshExisting" all are drawn anew.
   */
  public void refreshAnnotAppearances(Obj options) {
    try (Lifetime use = use(); Lifetime optionsUse = options == null ? null : options.use()) {
      RefreshAnnotAppearances(handle(), handleOf(options));
    }
  }

  /** Makes annotations a part of what the pages show: {@link #FLATTEN_FORMS} and so on, added up. */
  public void flattenAnnotations(long flags) {
    try (Lifetime use = use()) {
      FlattenAnnotationsAdvanced(handle(), flags);
    }
  }

  /** The same for all, or only for form fields. */
  public void flattenAnnotations(boolean formsOnly) {
    try (Lifetime use = use()) {
      FlattenAnnotations(handle(), formsOnly);
    }
  }

  /** The dictionary of the form; null when there is none. */
  public Obj getAcroForm() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetAcroForm(handle()));
    }
  }

  /** All form fields. One that shows at several places comes once for each. */
  public LumosaIterator<Field> getFieldIterator() {
    try (Lifetime use = use()) {
      return LumosaIterator.of(lifetime(), GetFieldIteratorBegin(handle()), Field::ofDict);
    }
  }

  /** The form fields from the one of this name on; none when there is no such one. */
  public LumosaIterator<Field> getFieldIterator(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return LumosaIterator.of(lifetime(), GetFieldIterator(handle(), name), Field::ofDict);
    }
  }

  /** The form field of this name; null when there is none. */
  public Field getField(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return Field.of(GetField(handle(), name), lifetime());
    }
  }

  /**
   * Makes a form field: {@link Field#BUTTON} and so on. Its values may be null. It shows nowhere until it gets a widget,
   * such as a {@link com.kavello.pdf.annots.TextWidget}.
   */
  public Field fieldCreate(String name, int type, Obj value, Obj defaultValue) {
    requireNonNull(name);
    try (Lifetime use = use(); Lifetime valueUse = value == null ? null : value.use();
         Lifetime defaultValueUse = defaultValue == null ? null : defaultValue.use()) {
      return Field.of(FieldCreate(handle(), name, type, handleOf(value), handleOf(defaultValue)), lifetime());
    }
  }

  /** The same with texts, which may be empty. */
  public Field fieldCreate(String name, int type, String value, String defaultValue) {
    requireNonNull(name);
    requireNonNull(value);
    requireNonNull(defaultValue);
    try (Lifetime use = use()) {
      return Field.of(FieldCreate(handle(), name, type, value, defaultValue), lifetime());
    }
  }

  /** Draws the form fields anew. */
  public void refreshFieldAppearances() {
    try (Lifetime use = use()) {
      RefreshFieldAppearances(handle());
    }
  }

  /** Marks text, as a file or a text in the format of highlight files tells. */
  public void addHighlights(String fileOrText) {
    requireNonNull(fileOrText);
    try (Lifetime use = use()) {
      AddHighlights(handle(), fileOrText);
    }
  }

  /**
   * Appends copies of two pages whose texts are marked where they differ; tells in how many places.
   *
   * <p>Options of this and the following: the colours "ColorA" and "ColorB" (red * 65536 + green * 256 + blue),
   * "OpacityA" and "OpacityB" from 0 to 1, and the booleans "ShowPlaceholders" (a bar where only the other text has
   * something), "CompareStyles" (fonts, sizes and colours count, too) and "CompareUsingZOrder" (text in the order of the
   * content, not in columns). The first and the last are true at first.
   */
  public int appendTextDiff(Page a, Page b) {
    try (Lifetime use = use(); Lifetime aUse = a.use(); Lifetime bUse = b.use()) {
      return AppendTextDiffPage(handle(), a.handle(), b.handle());
    }
  }

  /** The same with all pages of two documents: the first of each, the second of each, and so on. */
  public int appendTextDiff(Doc a, Doc b, Obj options) {
    try (Lifetime use = use(); Lifetime aUse = a.use(); Lifetime bUse = b.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      return AppendTextDiffDoc(handle(), a.handle(), b.handle(), handleOf(options));
    }
  }

  /**
   * Marks in two documents where their texts differ; tells in how many places. All annotations and form fields that they
   * have become a part of their pages first.
   */
  public static int highlightTextDiff(Doc a, Doc b, Obj options) {
    try (Lifetime aUse = a.use(); Lifetime bUse = b.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      return HighlightTextDiff(a.handle(), b.handle(), handleOf(options));
    }
  }

  /**
   * Appends a page that shows two pages on top of each other, each in its colour: "ColorA" and "ColorB". One of them may
   * be null. The option "AddGroupAnnots" puts squares around what only one page has.
   */
  public void appendVisualDiff(Page a, Page b, Obj options) {
    try (Lifetime use = use(); Lifetime aUse = a == null ? null : a.use(); Lifetime bUse = b == null ? null : b.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      AppendVisualDiff(handle(), handleOf(a), handleOf(b), handleOf(options));
    }
  }

  /** The first item of the outline; null when there is none. */
  public Bookmark getFirstBookmark() {
    try (Lifetime use = use()) {
      return Bookmark.of(lifetime(), GetFirstBookmark(handle()));
    }
  }

  /** Puts an item at the end of the outline. */
  public void addRootBookmark(Bookmark bookmark) {
    try (Lifetime use = use(); Lifetime bookmarkUse = bookmark.use()) {
      AddRootBookmark(handle(), bookmark.handle());
    }
  }

  /** What happens when the document is opened: an action or a destination; null for nothing. */
  public Action getOpenAction() {
    try (Lifetime use = use()) {
      return Action.of(lifetime(), GetOpenAction(handle()));
    }
  }

  /** Changes what happens then. */
  public void setOpenAction(Action action) {
    try (Lifetime use = use(); Lifetime actionUse = action.use()) {
      SetOpenAction(handle(), action.handle());
    }
  }

  /**
   * What happens before the document is closed (17), saved (18), printed (20), and after that (19, 21); null for
   * nothing.
   */
  public Action getTriggerAction(int trigger) {
    try (Lifetime use = use()) {
      return Action.of(lifetime(), GetTriggerAction(handle(), trigger));
    }
  }

  /**
   * Runs the scripts that the document has as a whole, once {@link Lumosa#enableJavaScript} allows it; otherwise they
   * wait for the first event of a field.
   */
  public void jsContextInitialize() {
    try (Lifetime use = use()) {
      JSContextInitialize(handle());
    }
  }

  /** Lets the document carry a file under this key. */
  public void addFileAttachment(String key, FileSpec file) {
    requireNonNull(key);
    try (Lifetime use = use(); Lifetime fileUse = file.use()) {
      AddFileAttachment(handle(), key, file.handle());
    }
  }

  /** The label that holds for a page. */
  public PageLabel getPageLabel(int pageNumber) {
    try (Lifetime use = use()) {
      return PageLabel.take(lifetime(), GetPageLabel(handle(), pageNumber));
    }
  }

  /** Lets a label hold from this page on, up to the next one. */
  public void setPageLabel(int pageNumber, PageLabel label) {
    try (Lifetime use = use(); Lifetime labelUse = label.use(); Record labelRecord = label.record()) {
      SetPageLabel(handle(), pageNumber, labelRecord.handle());
    }
  }

  /** Takes the label away that holds for a page: the one before it goes on. */
  public void removePageLabel(int pageNumber) {
    try (Lifetime use = use()) {
      RemovePageLabel(handle(), pageNumber);
    }
  }

  /** The logical structure; null when there is none. */
  public STree getStructTree() {
    try (Lifetime use = use()) {
      return STree.of(lifetime(), GetStructTree(handle()));
    }
  }

  /** Whether there are layers. */
  public boolean hasOC() {
    try (Lifetime use = use()) {
      return HasOC(handle());
    }
  }

  /** The array of the layers; null when there are none. */
  public Obj getOCGs() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetOCGs(handle()));
    }
  }

  /** Which layers are on at first; null when there are none. */
  public Obj getOCGConfig() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetOCGConfig(handle()));
    }
  }

  /** Makes a name with a number of its own. This and the like are only saved for good when something refers to them. */
  public Obj createIndirectName(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectName(handle(), name));
    }
  }

  /** Makes an empty array. */
  public Obj createIndirectArray() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectArray(handle()));
    }
  }

  /** Makes a boolean. */
  public Obj createIndirectBool(boolean value) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectBool(handle(), value));
    }
  }

  /** Makes an empty dictionary. */
  public Obj createIndirectDict() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectDict(handle()));
    }
  }

  /** Makes a null. */
  public Obj createIndirectNull() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectNull(handle()));
    }
  }

  /** Makes a number. */
  public Obj createIndirectNumber(double value) {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectNumber(handle(), value));
    }
  }

  /** Makes a string of any bytes. */
  public Obj createIndirectString(byte[] data) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectString(handle(), data));
    }
  }

  /** Makes a string with a text. */
  public Obj createIndirectString(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), CreateIndirectString(handle(), text));
    }
  }

  /** Makes a stream with these data. */
  public Obj createIndirectStream(byte[] data) {
    return createIndirectStream(data, null);
  }

  /** The same through a chain of encoders, which the stream then names and keeps. */
  public Obj createIndirectStream(byte[] data, Filter encoders) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      return Obj.of(use, CreateIndirectStream(handle(), data, encoders == null ? 0 : encoders.handOver()));
    }
  }

  /** Makes a stream with all that a reader still gives. The encoders may be null. */
  public Obj createIndirectStream(FilterReader data, Filter encoders) {
    try (Lifetime use = use(); Lifetime dataUse = data.use()) {
      return Obj.of(use, CreateIndirectStream(handle(), data.handle(), encoders == null ? 0 : encoders.handOver()));
    }
  }

  /** Waits until no other thread has the document, and keeps it for changes. Saving is one, too. */
  public void lock() {
    try (Lifetime use = use()) {
      Lock(handle());
    }
  }

  /** Ends what {@link #lock} began, also when the document has been closed. */
  public void unlock() {
    try (Lifetime use = lifetime().useToRelease()) {
      if (use != null) Unlock(handle());
    }
  }

  /** {@link #lock}, but waits no longer than this; false when another thread still has it. */
  public boolean tryLock(int milliseconds) {
    try (Lifetime use = use()) {
      return TryLock(handle(), milliseconds);
    }
  }

  /** Waits until no other thread changes the document, and keeps it for reading. */
  public void lockRead() {
    try (Lifetime use = use()) {
      LockRead(handle());
    }
  }

  /** Ends what {@link #lockRead} began, also when the document has been closed. */
  public void unlockRead() {
    try (Lifetime use = lifetime().useToRelease()) {
      if (use != null) UnlockRead(handle());
    }
  }

  /** {@link #lockRead}, but waits no longer than this; false when another thread still changes it. */
  public boolean tryLockRead(int milliseconds) {
    try (Lifetime use = use()) {
      return TryLockRead(handle(), milliseconds);
    }
  }

  /** How viewers are to show the document. */
  public PDFDocViewPrefs getViewPrefs() {
    try (Lifetime use = use()) {
      return PDFDocViewPrefs.of(lifetime(), GetViewPrefs(handle()));
    }
  }

  /** Undo and redo. */
  public UndoManager getUndoManager() {
    try (Lifetime use = use()) {
      return UndoManager.of(GetUndoManager(handle()), lifetime());
    }
  }

  /** Whether the document's file is still on its way. */
  public boolean hasDownloader() {
    try (Lifetime use = use()) {
      return HasDownloader(handle());
    }
  }

  /** How many bytes of such a file have arrived. An error for all others. */
  public long getDownloadedByteCount() {
    try (Lifetime use = use()) {
      return GetDownloadedByteCount(handle());
    }
  }

  /** How many bytes such a file has. An error for all others. */
  public long getTotalRemoteByteCount() {
    try (Lifetime use = use()) {
      return GetTotalRemoteByteCount(handle());
    }
  }

  /** Whether the document was changed since the last snapshot of its undo manager, or the last save. */
  public boolean hasChangesSinceSnapshot() {
    try (Lifetime use = use()) {
      return HasChangesSinceSnapshot(handle());
    }
  }

  /** Saves the document into a filter, which stays the caller's. */
  public void save(Filter filter, int flags) {
    try (Lifetime use = use(); Lifetime filterUse = filter.use()) {
      SaveCustomFilter(handle(), filter.handle(), flags);
    }
  }

  /**
   * Writes only what a save with {@link com.kavello.sdf.SDFDoc#INCREMENTAL} would append; false when nothing can be.
   */
  public boolean saveIncrementalData(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      return SaveIncrementalData(handle(), path);
    }
  }

  /** Where the document was opened or last saved; empty for one in memory. */
  public String getFileName() {
    try (Lifetime use = use()) {
      return GetFileName(handle());
    }
  }

  private static native long FDFExtract(long doc, int content);
  private static native long FDFExtract(long doc, long pages, int content);
  private static native long FDFExtract(long doc, long[] annots);
  private static native long FDFExtract(long doc, long[] added, long[] modified, long[] deleted);
  private static native void FDFMerge(long doc, long fdf);
  private static native void FDFUpdate(long doc, long fdf);
  private static native void MergeXFDF(long doc, long xfdf, long options);
  private static native void MergeXFDFString(long doc, String textOrFile, long options);
  private static native long PDFDocCreate();
  private static native long PDFDocCreate(String path);
  private static native long PDFDocCreateFilter(long file);
  private static native long PDFDocCreate(byte[] data);
  private static native void Close(long doc);
  private static native long GetTrailer(long doc);
  private static native long GetRoot(long doc);
  private static native long GetPages(long doc);
  private static native long GetDocInfo(long doc);
  private static native boolean HasRepairedXRef(long doc);
  private static native boolean IsModified(long doc);
  private static native boolean IsLinearized(long doc);
  private static native boolean IsTagged(long doc);
  private static native boolean HasSignatures(long doc);
  private static native boolean IsEncrypted(long doc);
  private static native boolean InitSecurityHandler(long doc);
  private static native boolean InitStdSecurityHandler(long doc, String password);
  private static native boolean InitStdSecurityHandlerBuffer(long doc, byte[] password);
  private static native long GetSecurityHandler(long doc);
  private static native void SetSecurityHandler(long doc, long handler);
  private static native void RemoveSecurity(long doc);
  private static native void Save(long doc, String path, long flags, ProgressMonitor monitor);
  private static native byte[] Save(long doc, long flags, ProgressMonitor monitor);
  private static native long[] SaveStream(long doc, long flags);
  private static native void SaveViewerOptimized(long doc, String path, long options);
  private static native byte[] SaveViewerOptimizedBuffer(long doc, long options);
  private static native void GenerateThumbnails(long doc, long size);
  private static native long AddSignatureHandler(long doc, Object handler);
  private static native long AddStdSignatureHandlerFromFile(long doc, String keyFile, String password);
  private static native long AddStdSignatureHandlerFromBuffer(long doc, byte[] keyFile, String password);
  private static native Object RemoveSignatureHandler(long doc, long handler);
  private static native Object GetSignatureHandler(long doc, long handler);
  private static native long CreateDigitalSignatureField(long doc, String name);
  private static native long CreateDigitalSignatureField(long doc);
  private static native long GetDigitalSignatureFieldIteratorBegin(long doc);
  private static native int VerifySignedDigitalSignatures(long doc, long options);
  private static native int GetDigitalSignaturePermissions(long doc);
  private static native void SaveCustomSignaturePath(long doc, byte[] signature, long field, String path);
  private static native void SaveCustomSignatureCustomFilter(long doc, byte[] signature, long field, long output);
  private static native int GetPagesCount(long doc);
  private static native long GetPage(long doc, int pageNumber);
  private static native long GetPageIteratorBegin(long doc);
  private static native long GetPageIterator(long doc, int pageNumber);
  private static native long PageCreate(long doc, long mediaBox);
  private static native void PageInsert(long doc, long where, long page);
  private static native void PagePushFront(long doc, long page);
  private static native void PagePushBack(long doc, long page);
  private static native void PageRemove(long doc, long where);
  private static native void InsertPageSet(long doc, int insertBefore, long source, long pages, int flags);
  private static native void MovePageSet(long doc, int moveBefore, long source, long pages, int flags);
  private static native long[] ImportPages(long doc, long[] pages, boolean bookmarks);
  private static native void RefreshAnnotAppearances(long doc, long options);
  private static native void FlattenAnnotationsAdvanced(long doc, long flags);
  private static native void FlattenAnnotations(long doc, boolean formsOnly);
  private static native long GetAcroForm(long doc);
  private static native long GetFieldIteratorBegin(long doc);
  private static native long GetFieldIterator(long doc, String name);
  private static native long GetField(long doc, String name);
  private static native long FieldCreate(long doc, String name, int type, long value, long defaultValue);
  private static native long FieldCreate(long doc, String name, int type, String value, String defaultValue);
  private static native void RefreshFieldAppearances(long doc);
  private static native void AddHighlights(long doc, String fileOrText);
  private static native int AppendTextDiffPage(long doc, long a, long b);
  private static native int AppendTextDiffDoc(long doc, long a, long b, long options);
  private static native int HighlightTextDiff(long a, long b, long options);
  private static native void AppendVisualDiff(long doc, long a, long b, long options);
  private static native long GetFirstBookmark(long doc);
  private static native void AddRootBookmark(long doc, long bookmark);
  private static native long GetOpenAction(long doc);
  private static native void SetOpenAction(long doc, long action);
  private static native long GetTriggerAction(long doc, int trigger);
  private static native void JSContextInitialize(long doc);
  private static native void AddFileAttachment(long doc, String key, long file);
  private static native long GetPageLabel(long doc, int pageNumber);
  private static native void SetPageLabel(long doc, int pageNumber, long label);
  private static native void RemovePageLabel(long doc, int pageNumber);
  private static native long GetStructTree(long doc);
  private static native boolean HasOC(long doc);
  private static native long GetOCGs(long doc);
  private static native long GetOCGConfig(long doc);
  private static native long CreateIndirectName(long doc, String name);
  private static native long CreateIndirectArray(long doc);
  private static native long CreateIndirectBool(long doc, boolean value);
  private static native long CreateIndirectDict(long doc);
  private static native long CreateIndirectNull(long doc);
  private static native long CreateIndirectNumber(long doc, double value);
  private static native long CreateIndirectString(long doc, byte[] data);
  private static native long CreateIndirectString(long doc, String text);
  private static native long CreateIndirectStream(long doc, byte[] data, long encoders);
  private static native long CreateIndirectStream(long doc, long data, long encoders);
  private static native void Lock(long doc);
  private static native void Unlock(long doc);
  private static native boolean TryLock(long doc, int milliseconds);
  private static native void LockRead(long doc);
  private static native void UnlockRead(long doc);
  private static native boolean TryLockRead(long doc, int milliseconds);
  private static native long GetViewPrefs(long doc);
  private static native long GetUndoManager(long doc);
  private static native long MemStreamCreateMemFilt(long bufferSize);
  private static native void MemStreamWriteData(long filter, byte[] data, int size);
  private static native long MemStreamCreateDoc(long filter);
  private static native boolean HasChangesSinceSnapshot(long doc);
  private static native boolean HasDownloader(long doc);
  private static native long GetDownloadedByteCount(long doc);
  private static native long GetTotalRemoteByteCount(long doc);
  private static native void ReadData(byte[] buffer, int size, long address);
  private static native void SaveCustomFilter(long doc, long filter, int flags);
  private static native void SaveCustomFilter2();
  private static native boolean SaveIncrementalData(long doc, String path);
  private static native String GetFileName(long doc);
}

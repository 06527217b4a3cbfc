package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Doc;

/**
 * Makes pages of web pages and of text in HTML, with their links and with bookmarks for their headings.
 *
 * <p>A browser draws them: the package chromium-headless-shell or chromium must be installed, else most methods fail.
 * Pages may show pictures of this machine, but no other files: see {@link WebPageSettings#setBlockLocalFileAccess}.
 */
public final class HTML2PDF extends NativeObject implements AutoCloseable {
  /** Makes one without pages. */
  public HTML2PDF() {
    this(HTML2PDFCreate());
  }

  private HTML2PDF(long handle) {
    super(new Lifetime(handle, HTML2PDF::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Appends a web page to a document in one call. */
  public static boolean convert(Doc doc, String address) {
    requireNonNull(address);
    try (Lifetime docUse = doc.use()) {
      return Convert(doc.handle(), address);
    }
  }

  /** The same with settings. */
  public static boolean convert(Doc doc, String address, WebPageSettings settings) {
    requireNonNull(address);
    try (Lifetime docUse = doc.use(); Lifetime settingsUse = settings.use()) {
      return Convert(doc.handle(), address, settings.handle());
    }
  }

  /** Whether a browser, or another program that does the same, is there. */
  public static boolean isModuleAvailable() {
    return IsModuleAvailable();
  }

  /** Another program, or the folder where it lies. It counts until the first one has been found. */
  public static void setModulePath(String path) {
    requireNonNull(path);
    SetModulePath(path);
  }

  /** Adds a web page, by its address or the path of its file. */
  public synchronized void insertFromURL(String address) {
    requireNonNull(address);
    try (Lifetime use = use()) {
      InsertFromURL(handle(), address);
    }
  }

  /** The same with settings. */
  public synchronized void insertFromURL(String address, WebPageSettings settings) {
    requireNonNull(address);
    try (Lifetime use = use(); Lifetime settingsUse = settings.use()) {
      InsertFromURL(handle(), address, settings.handle());
    }
  }

  /** Adds a page that is given as HTML. */
  public synchronized void insertFromHtmlString(String html) {
    requireNonNull(html);
    try (Lifetime use = use()) {
      InsertFromHtmlString(handle(), html);
    }
  }

  /** The same with settings. */
  public synchronized void insertFromHtmlString(String html, WebPageSettings settings) {
    requireNonNull(html);
    try (Lifetime use = use(); Lifetime settingsUse = settings.use()) {
      InsertFromHtmlString(handle(), html, settings.handle());
    }
  }

  /** Adds a table of contents. Only an older program knows this: with a browser it fails. */
  public synchronized void insertTOC() {
    try (Lifetime use = use()) {
      InsertTOC(handle());
    }
  }

  /** The same with settings. */
  public synchronized void insertTOC(TOCSettings settings) {
    try (Lifetime use = use(); Lifetime settingsUse = settings.use()) {
      InsertTOC(handle(), settings.handle());
    }
  }

  /** Appends all pages to a document. After a failure it is as before. Pages stay for the next conversion. */
  public synchronized boolean convert(Doc doc) {
    try (Lifetime use = use(); Lifetime docUse = doc.use()) {
      return Convert(handle(), doc.handle());
    }
  }

  /** 0: nothing tells it. */
  public synchronized int getHTTPErrorCode() {
    try (Lifetime use = use()) {
      return GetHTTPErrorCode(handle());
    }
  }

  /** What the browser said during the last conversion. */
  public synchronized String getLog() {
    try (Lifetime use = use()) {
      return GetLog(handle());
    }
  }

  /** Where the browser writes what it has to say. */
  public synchronized void setLogFilePath(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      SetLogFilePath(handle(), path);
    }
  }

  /** Whether errors are only thrown, and not printed, too. */
  public synchronized void setQuiet(boolean quiet) {
    try (Lifetime use = use()) {
      SetQuiet(handle(), quiet);
    }
  }

  /** The number that printer drivers have for a paper: 1 is Letter, 9 is A4. */
  public synchronized void setPaperSize(int code) {
    try (Lifetime use = use()) {
      SetPaperSize(handle(), code);
    }
  }

  /** Lengths such as "21cm", in in, cm, m, mm, px, pt or pc. */
  public synchronized void setPaperSize(String width, String height) {
    requireNonNull(width);
    requireNonNull(height);
    try (Lifetime use = use()) {
      SetPaperSize(handle(), width, height);
    }
  }

  /** Whether the paper lies on its side. */
  public synchronized void setLandscape(boolean landscape) {
    try (Lifetime use = use()) {
      SetLandscape(handle(), landscape);
    }
  }

  /** Lengths, as those of the paper. */
  public synchronized void setMargins(String top, String bottom, String left, String right) {
    requireNonNull(top);
    requireNonNull(bottom);
    requireNonNull(left);
    requireNonNull(right);
    try (Lifetime use = use()) {
      SetMargins(handle(), top, bottom, left, right);
    }
  }

  /** How many pixels an inch has in the lengths that follow: 72 at first. */
  public synchronized void setDPI(int dotsPerInch) {
    try (Lifetime use = use()) {
      SetDPI(handle(), dotsPerInch);
    }
  }

  /** Elements of the classes date, title, url, pageNumber and totalPages are filled in. */
  public synchronized void setHeader(String html) {
    requireNonNull(html);
    try (Lifetime use = use()) {
      SetHeader(handle(), html);
    }
  }

  /** As the header. */
  public synchronized void setFooter(String html) {
    requireNonNull(html);
    try (Lifetime use = use()) {
      SetFooter(handle(), html);
    }
  }

  /** For the servers of the pages. */
  public synchronized void addCookie(String name, String value) {
    requireNonNull(name);
    requireNonNull(value);
    try (Lifetime use = use()) {
      AddCookie(handle(), name, value);
    }
  }

  /** A header of the requests for the pages, and what they show. */
  public synchronized void setCustomHeader(String name, String value) {
    requireNonNull(name);
    requireNonNull(value);
    try (Lifetime use = use()) {
      SetCustomHeader(handle(), name, value);
    }
  }

  /** The browser has none as root, and where the system allows no user namespaces: false is needed there. */
  public synchronized void setSandbox(boolean on) {
    try (Lifetime use = use()) {
      SetSandbox(handle(), on);
    }
  }

  /** For machines that lack much. */
  public synchronized void setCompatibilityMode(boolean on) {
    try (Lifetime use = use()) {
      SetCompatibilityMode(handle(), on);
    }
  }

  /** Whether there are bookmarks, and how deep. Only an older program knows this: with a browser it fails. */
  public synchronized void setOutline(boolean enable, int depth) {
    try (Lifetime use = use()) {
      SetOutline(handle(), enable, depth);
    }
  }

  /** Writes the bookmarks to a file. Only an older program knows this: with a browser it fails. */
  public synchronized void dumpOutline(String xmlPath) {
    requireNonNull(xmlPath);
    try (Lifetime use = use()) {
      DumpOutline(handle(), xmlPath);
    }
  }

  /** Whether the pages are compressed. Only an older program knows this: with a browser it fails. */
  public synchronized void setPDFCompression(boolean compress) {
    try (Lifetime use = use()) {
      SetPDFCompression(handle(), compress);
    }
  }

  /** The resolution of pictures. Only an older program knows this: with a browser it fails. */
  public synchronized void setImageDPI(int dotsPerInch) {
    try (Lifetime use = use()) {
      SetImageDPI(handle(), dotsPerInch);
    }
  }

  /** How well JPEG pictures are kept. Only an older program knows this: with a browser it fails. */
  public synchronized void setImageQuality(int quality) {
    try (Lifetime use = use()) {
      SetImageQuality(handle(), quality);
    }
  }

  /** A file with cookies. Only an older program knows this: with a browser it fails. */
  public synchronized void setCookieJar(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      SetCookieJar(handle(), path);
    }
  }

  /** Settings of one page. Changes count for pages that are inserted afterwards. */
  public static final class WebPageSettings extends NativeObject implements AutoCloseable {
    /** Makes one with the usual settings. */
    public WebPageSettings() {
      this(WebPageSettingsCreate());
    }

    private WebPageSettings(long handle) {
      super(new Lifetime(handle, HTML2PDF::WebPageSettingsDestroy), handle);
    }

    /** Frees it. What it was given to keeps a copy. */
    @Override
    public void close() {
      lifetime().end();
    }

    /** Whether colours and pictures behind the text are drawn. */
    public synchronized void setPrintBackground(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetPrintBackground(handle(), on);
      }
    }

    /** Whether its scripts run. */
    public synchronized void setAllowJavaScript(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetAllowJavaScript(handle(), on);
      }
    }

    /** Whether frames, objects and scripts are kept from files of this machine. They are at first. */
    public synchronized void setBlockLocalFileAccess(boolean block) {
      try (Lifetime use = use()) {
        HTML2PDF.SetBlockLocalFileAccess(handle(), block);
      }
    }

    /** 1 is the size that the page says. */
    public synchronized void setZoom(double zoom) {
      try (Lifetime use = use()) {
        HTML2PDF.SetZoom(handle(), zoom);
      }
    }

    /** For the page's own server, with a password. */
    public synchronized void setUsername(String name) {
      requireNonNull(name);
      try (Lifetime use = use()) {
        HTML2PDF.SetUsername(handle(), name);
      }
    }

    /** For the page's own server, with a name. */
    public synchronized void setPassword(String password) {
      requireNonNull(password);
      try (Lifetime use = use()) {
        HTML2PDF.SetPassword(handle(), password);
      }
    }

    /** How many milliseconds loading may take; negative: for ever. */
    public synchronized void setTimeout(int time) {
      try (Lifetime use = use()) {
        HTML2PDF.SetTimeout(handle(), time);
      }
    }

    /** How many milliseconds scripts have once the page is loaded. */
    public synchronized void setJavaScriptDelay(int time) {
      try (Lifetime use = use()) {
        HTML2PDF.SetJavaScriptDelay(handle(), time);
      }
    }

    /** How many milliseconds the page rests before it is printed. */
    public synchronized void setConvertDelay(int time) {
      try (Lifetime use = use()) {
        HTML2PDF.SetConvertDelay(handle(), time);
      }
    }

    /** Only for an older program: browsers ignore it. */
    public synchronized void setUserStyleSheet(String path) {
      requireNonNull(path);
      try (Lifetime use = use()) {
        HTML2PDF.SetUserStyleSheet(handle(), path);
      }
    }

    /** Only for an older program: browsers ignore it. */
    public synchronized void setPrintMediaType(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetPrintMediaType(handle(), on);
      }
    }

    /** Whether there are pictures. Only an older program knows this: with a browser it fails. */
    public synchronized void setLoadImages(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetLoadImages(handle(), on);
      }
    }

    /** Whether wide pages shrink. Only an older program knows this: with a browser it fails. */
    public synchronized void setSmartShrinking(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetSmartShrinking(handle(), on);
      }
    }

    /** In points. Only an older program knows this: with a browser it fails. */
    public synchronized void setMinimumFontSize(int size) {
      try (Lifetime use = use()) {
        HTML2PDF.SetMinimumFontSize(handle(), size);
      }
    }

    /** Of pages that name none. Only an older program knows this: with a browser it fails. */
    public synchronized void setDefaultEncoding(String name) {
      requireNonNull(name);
      try (Lifetime use = use()) {
        HTML2PDF.SetDefaultEncoding(handle(), name);
      }
    }

    /** Whether there are plug-ins. Only an older program knows this: with a browser it fails. */
    public synchronized void setAllowPlugins(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetAllowPlugins(handle(), on);
      }
    }

    /** Whether its headings become bookmarks. Only an older program knows this: with a browser it fails. */
    public synchronized void setIncludeInOutline(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetIncludeInOutline(handle(), on);
      }
    }

    /** Whether they are ended. Only an older program knows this: with a browser it fails. */
    public synchronized void setStopSlowScripts(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetStopSlowScripts(handle(), on);
      }
    }

    /** Whether messages of scripts are written. Only an older program knows this: with a browser it fails. */
    public synchronized void setDebugJavaScriptOutput(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetDebugJavaScriptOutput(handle(), on);
      }
    }

    /**
     * 0: the conversion fails, 1: the page is skipped, 2: errors are ignored. Only an older program knows this: with a
     * browser it fails.
     */
    public synchronized void setLoadErrorHandling(int mode) {
      try (Lifetime use = use()) {
        HTML2PDF.SetLoadErrorHandling(handle(), mode);
      }
    }

    /** Whether links to other pages stay. Only an older program knows this: with a browser it fails. */
    public synchronized void setExternalLinks(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetExternalLinks(handle(), on);
      }
    }

    /** Whether links within the page stay. Only an older program knows this: with a browser it fails. */
    public synchronized void setInternalLinks(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetInternalLinks(handle(), on);
      }
    }

    /** Whether forms can be filled. Only an older program knows this: with a browser it fails. */
    public synchronized void setProduceForms(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetProduceForms(handle(), on);
      }
    }

    /** Only for an older program: browsers ignore it. */
    public synchronized void setProxy(Proxy proxy) {
      try (Lifetime use = use(); Lifetime proxyUse = proxy.use()) {
        HTML2PDF.SetProxy(handle(), proxy.handle());
      }
    }
  }

  /** A server between an older program and the web. */
  public static final class Proxy extends NativeObject implements AutoCloseable {
    /** Makes one with the usual settings. */
    public Proxy() {
      this(ProxyCreate());
    }

    private Proxy(long handle) {
      super(new Lifetime(handle, HTML2PDF::ProxyDestroy), handle);
    }

    /** Frees it. What it was given to keeps a copy. */
    @Override
    public void close() {
      lifetime().end();
    }

    /** 0: not set, 1: no proxy, 2: HTTP, 3: SOCKS5. */
    public synchronized void setType(int type) {
      try (Lifetime use = use()) {
        HTML2PDF.ProxySetType(handle(), type);
      }
    }

    /** Makes an unset one HTTP, as do all that follow. */
    public synchronized void setPort(int port) {
      try (Lifetime use = use()) {
        HTML2PDF.ProxySetPort(handle(), port);
      }
    }

    /** Its address. */
    public synchronized void setHost(String host) {
      requireNonNull(host);
      try (Lifetime use = use()) {
        HTML2PDF.ProxySetHost(handle(), host);
      }
    }

    /** For signing in. */
    public synchronized void setUsername(String name) {
      requireNonNull(name);
      try (Lifetime use = use()) {
        HTML2PDF.ProxySetUsername(handle(), name);
      }
    }

    /** For signing in. */
    public synchronized void setPassword(String password) {
      requireNonNull(password);
      try (Lifetime use = use()) {
        HTML2PDF.ProxySetPassword(handle(), password);
      }
    }
  }

  /** The looks of a table of contents, which only an older program makes. */
  public static final class TOCSettings extends NativeObject implements AutoCloseable {
    /** Makes one with the usual settings. */
    public TOCSettings() {
      this(TOCCreate());
    }

    private TOCSettings(long handle) {
      super(new Lifetime(handle, HTML2PDF::TOCDestroy), handle);
    }

    /** Frees it. What it was given to keeps a copy. */
    @Override
    public void close() {
      lifetime().end();
    }

    /** Whether dashes lie between titles and page numbers. */
    public synchronized void setDottedLines(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetDottedLines(handle(), on);
      }
    }

    /** Whether entries lead to their pages. */
    public synchronized void setLinks(boolean on) {
      try (Lifetime use = use()) {
        HTML2PDF.SetLinks(handle(), on);
      }
    }

    /** What stands above it. */
    public synchronized void setCaptionText(String caption) {
      requireNonNull(caption);
      try (Lifetime use = use()) {
        HTML2PDF.SetCaptionText(handle(), caption);
      }
    }

    /** How far a level is indented, in ems. */
    public synchronized void setLevelIndentation(int indentation) {
      try (Lifetime use = use()) {
        HTML2PDF.SetLevelIndentation(handle(), indentation);
      }
    }

    /** How large the text of a level is, beside the one above. */
    public synchronized void setTextSizeShrink(double factor) {
      try (Lifetime use = use()) {
        HTML2PDF.SetTextSizeShrink(handle(), factor);
      }
    }

    /** A style sheet in place of all this. */
    public synchronized void setXsl(String path) {
      requireNonNull(path);
      try (Lifetime use = use()) {
        HTML2PDF.SetXsl(handle(), path);
      }
    }
  }

  private static native long HTML2PDFCreate();
  private static native void Destroy(long converter);
  private static native void InsertFromURL(long converter, String address);
  private static native void InsertFromURL(long converter, String address, long settings);
  private static native void InsertFromHtmlString(long converter, String html);
  private static native void InsertFromHtmlString(long converter, String html, long settings);
  private static native void InsertTOC(long converter);
  private static native void InsertTOC(long converter, long settings);
  private static native boolean Convert(long converter, long doc);
  private static native boolean Convert(long doc, String address);
  private static native boolean Convert(long doc, String address, long settings);
  private static native int GetHTTPErrorCode(long converter);
  private static native String GetLog(long converter);
  private static native void SetModulePath(String path);
  private static native boolean IsModuleAvailable();
  private static native void SetLogFilePath(long converter, String path);
  private static native void SetQuiet(long converter, boolean quiet);
  private static native void SetPaperSize(long converter, int code);
  private static native void SetPaperSize(long converter, String width, String height);
  private static native void SetLandscape(long converter, boolean landscape);
  private static native void SetMargins(long converter, String top, String bottom, String left, String right);
  private static native void SetDPI(long converter, int dotsPerInch);
  private static native void SetHeader(long converter, String html);
  private static native void SetFooter(long converter, String html);
  private static native void AddCookie(long converter, String name, String value);
  private static native void SetCustomHeader(long converter, String name, String value);
  private static native void SetSandbox(long converter, boolean on);
  private static native void SetCompatibilityMode(long converter, boolean on);
  private static native void SetOutline(long converter, boolean enable, int depth);
  private static native void DumpOutline(long converter, String xmlPath);
  private static native void SetPDFCompression(long converter, boolean compress);
  private static native void SetImageDPI(long converter, int dotsPerInch);
  private static native void SetImageQuality(long converter, int quality);
  private static native void SetCookieJar(long converter, String path);
  private static native long WebPageSettingsCreate();
  private static native void WebPageSettingsDestroy(long settings);
  private static native void SetPrintBackground(long settings, boolean on);
  private static native void SetAllowJavaScript(long settings, boolean on);
  private static native void SetBlockLocalFileAccess(long settings, boolean block);
  private static native void SetZoom(long settings, double zoom);
  private static native void SetUsername(long settings, String name);
  private static native void SetPassword(long settings, String password);
  private static native void SetTimeout(long settings, int time);
  private static native void SetJavaScriptDelay(long settings, int time);
  private static native void SetConvertDelay(long settings, int time);
  private static native void SetUserStyleSheet(long settings, String path);
  private static native void SetPrintMediaType(long settings, boolean on);
  private static native void SetLoadImages(long settings, boolean on);
  private static native void SetSmartShrinking(long settings, boolean on);
  private static native void SetMinimumFontSize(long settings, int size);
  private static native void SetDefaultEncoding(long settings, String name);
  private static native void SetAllowPlugins(long settings, boolean on);
  private static native void SetIncludeInOutline(long settings, boolean on);
  private static native void SetStopSlowScripts(long settings, boolean on);
  private static native void SetDebugJavaScriptOutput(long settings, boolean on);
  private static native void SetLoadErrorHandling(long settings, int mode);
  private static native void SetExternalLinks(long settings, boolean on);
  private static native void SetInternalLinks(long settings, boolean on);
  private static native void SetProduceForms(long settings, boolean on);
  private static native void SetProxy(long settings, long proxy);
  private static native long ProxyCreate();
  private static native void ProxyDestroy(long proxy);
  private static native void ProxySetType(long settings, int type);
  private static native void ProxySetPort(long settings, int port);
  private static native void ProxySetHost(long settings, String host);
  private static native void ProxySetUsername(long settings, String name);
  private static native void ProxySetPassword(long settings, String password);
  private static native long TOCCreate();
  private static native void TOCDestroy(long settings);
  private static native void SetDottedLines(long settings, boolean on);
  private static native void SetLinks(long settings, boolean on);
  private static native void SetCaptionText(long settings, String caption);
  private static native void SetLevelIndentation(long settings, int indentation);
  private static native void SetTextSizeShrink(long settings, double factor);
  private static native void SetXsl(long settings, String path);
}

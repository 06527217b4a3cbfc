/* Out of PDF: the first page of each document must look in other programs as it does here, and its words must be in
 * the new files. A browser shows the web page, the e-book and the SVG drawing; mutool, where it is installed, the XPS
 * and the TIFF file. For the documents see pictures.h. */
#define _XOPEN_SOURCE 700
#include "pictures.h"

enum { kMostFiles = 1000 };

/* QOX_ConvertToEpub takes a fourth argument, so this wrapper gives it the three-argument shape
   that the convert column below calls. */
static QOX_Exception ToBook(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return QOX_ConvertToEpub(doc, path, options, NULL);
}

static struct {
  const char* name;
  QOX_Exception (*convert)(QOX_PDFDoc, QOX_UString, QOX_Obj);
  const char* words; /* prints the text of the whole document */
  /* Sums over the documents: first pages compared, pages that passed, distinct words in the
     sources, and how many of those the new file lacks. */
  int pages, alike, num_words, lost;
} formats[] = {
    {"page.html", QOX_ConvertToHtml, "cat page.html/*.xhtml | sed 's/<[^>]*>//g'", 0, 0, 0, 0},
    {"page.epub", ToBook, "unzip -qo page.epub -d book; cat book/OEBPS/*.xhtml | sed 's/<[^>]*>//g'", 0, 0, 0, 0},
    {"page.svg", QOX_ConvertDocToSvgWithOptions, "cat page*.svg | sed 's/<[^>]*>//g'", 0, 0, 0, 0},
    {"page.xps", QOX_ConvertToXps, "mutool draw -q -F txt page.xps", 0, 0, 0, 0},
    {"page.tif", QOX_ConvertToTiff, NULL, 0, 0, 0, 0}};
/* The order of the table counts: entries 0 to 2 go to the browser, in frames placed by the same
   index, and the rest need mutool. */
enum { kBrowserFormats = 3, kFormats = 5 };

/* The mean of a square of 8 x 8 pixels. What lies outside of the picture is white. */
static int GetMean(const Picture* picture, int left, int top, int channel) {
  /* The sum is 64 * 255 = 16320 at most. Pixels are three bytes each, row by row. */
  int sum = 0;
  for (int y = top; y < top + 8; ++y)
    for (int x = left; x < left + 8; ++x)
      sum += x < picture->width && y < picture->height
                 ? picture->pixels[((size_t)y * (size_t)picture->width + (size_t)x) * 3 + (size_t)channel]
                 : 255;
  return sum / 64;
}

/* Letters may be a little bolder, and stand a little aside. */
static bool IsAlike(const Picture* page, const Picture* shown, int left) {
  int inked = 0, others = 0;
  /* Only whole squares are compared: of a page 612 pixels wide the last 4 columns are left out. */
  for (int y = 0; y + 8 <= page->height; y += 8) {
    for (int x = 0; x + 8 <= page->width; x += 8) {
      bool has_ink = false, differs = false;
      for (int channel = 0; channel < 3; ++channel) {
        const int a = GetMean(page, x, y, channel), b = GetMean(shown, left + x, y, channel);
        /* White is 255, so a mean below 249 in one channel of either picture makes the square
           inked. A difference above 32 implies this too, as one of the means must then be below
           223. */
        has_ink |= a < 249 || b < 249;
        differs |= abs(a - b) > 32;
      }
      inked += has_ink;
      others += differs;
    }
  }
  /* A tenth of the inked squares may differ, counted as if there were at least 20 of them. With
     300 inked squares 30 may differ; with 5 inked squares 2 may, but not 3. */
  return others * 10 <= (inked > 20 ? inked : 20);
}

static Picture ReadPicture(const char* path, double dpi) {
  QOX_PDFDoc doc;
  OK(QOX_PDFDocCreate(&doc));
  const QOX_UString name = String(path);
  /* If the conversion fails, the pixels stay NULL: Compare counts that as a difference, and the
     caller's free does nothing. */
  Picture picture = {0, 0, NULL};
  if (!QOX_ConvertToPdf(doc, name)) picture = DrawPage(doc, 1, dpi);
  OK(QOX_UStringDestroy(name));
  OK(QOX_PDFDocDestroy(doc));
  return picture;
}

static void Compare(const char* file, int format, const Picture* page, const Picture* shown, int left) {
  ++formats[format].pages;
  if (shown->pixels && IsAlike(page, shown, left)) {
    ++formats[format].alike;
  } else {
    printf("%s looks different as %s\n", file, formats[format].name);
  }
}

/* Side by side in one window */
static void ShowInBrowser(const char* file, const Picture* page) {
  char command[500];
  FILE* frames = fopen("frames.html", "w");
  fputs("<body style='margin:0'>", frames);
  const char* const first[] = {"page.html/cover.xhtml", "book/OEBPS/cover.xhtml", "first.svg"};
  /* Each frame is as wide as the page, so for 612 pixels they begin at 0, 612 and 1224, the same
     offsets that Compare gets below. */
  for (int i = 0; i < kBrowserFormats; ++i)
    fprintf(frames,
            "<iframe src='%s' style='position:absolute;border:0;top:0;left:%dpx;width:%dpx;height:%dpx'></iframe>",
            first[i], i * page->width, page->width, page->height);
  /* The page must be closed, and so written out, before the browser loads it. */
  fclose(frames);
  snprintf(command, sizeof command,
           "ln -sf \"$(ls page*.svg | head -n 1)\" first.svg; chromium-headless-shell --headless --no-sandbox "
           "--disable-gpu --hide-scrollbars --allow-file-access-from-files --user-data-dir=profile "
           "--window-size=%d,%d --screenshot=shown.png \"file://$PWD/frames.html\" 2>&1",
           kBrowserFormats * page->width, page->height);
  Run(command);
  const Picture shown = ReadPicture("shown.png", 96);
  for (int i = 0; i < kBrowserFormats; ++i) Compare(file, i, page, &shown, i * page->width);
  free(shown.pixels);
}

/* Needs the sorted list that Export left in the file words. comm prints the lines found only
   there, so a source of 200 words of which 3 are missing gives 200 and 3. */
static void CountWords(int format) {
  char command[500];
  if (!formats[format].words) return;
  snprintf(command, sizeof command,
           "(%s) 2>/dev/null | grep -oE '[A-Za-z]{3,}' | sort -u >found; wc -l <words; comm -23 words found | wc -l",
           formats[format].words);
  int count = 0, lost = 0;
  CHECK(sscanf(Run(command), "%d %d", &count, &lost) == 2);
  formats[format].num_words += count;
  formats[format].lost += lost;
}

static void Export(const char* path, QOX_PDFDoc doc, bool has_mutool) {
  const Picture page = DrawPage(doc, 1, 72);
  bool was_modified, is_modified; /* a damaged file is repaired when it is opened */
  if (!page.pixels) return;
  OK(QOX_PDFDocIsModified(doc, &was_modified));
  /* The path reaches the shell as a quoted variable, so spaces or quotes in it do no harm. */
  CHECK(setenv("SOURCE", path, 1) == 0);
  /* The copy is taken before the conversions, so that cmp can show at the end that they left the
     source file alone. */
  Run("cp \"$SOURCE\" source.pdf; pdftotext source.pdf - 2>/dev/null | grep -oE '[A-Za-z]{3,}' | sort -u >words");
  for (int i = 0; i < kFormats; ++i) {
    const QOX_UString name = String(formats[i].name);
    OK(formats[i].convert(doc, name, NULL));
    OK(QOX_UStringDestroy(name));
    /* For the e-book this also unpacks the folder book, from which ShowInBrowser takes its second
       frame, so it must come first. */
    if (i < kBrowserFormats || has_mutool) CountWords(i);
  }
  ShowInBrowser(path, &page);
  for (int i = kBrowserFormats; i < kFormats && has_mutool; ++i) {
    char command[200];
    snprintf(command, sizeof command, "mutool draw -q -r 72 -o shown.png %s 1 2>&1", formats[i].name);
    Run(command);
    const Picture shown = ReadPicture("shown.png", 72);
    Compare(path, i, &page, &shown, 0);
    free(shown.pixels);
  }
  free(page.pixels);
  OK(QOX_PDFDocIsModified(doc, &is_modified));
  CHECK(is_modified == was_modified);
  CHECK(system("cmp \"$SOURCE\" source.pdf") == 0);
  /* Files left behind would mix with those of the next document, whose first SVG file is found
     with a wildcard. */
  Run("rm -r page* book shown.png");
}

int main(void) {
  /* Static, because a thousand paths of PATH_MAX bytes may be too much for the stack. */
  static char files[kMostFiles][PATH_MAX];
  const int count = FindDocuments(files, kMostFiles);
  CHECK(count > 0);
  const bool has_mutool = system("command -v mutool >/dev/null") == 0;
  if (system("command -v chromium-headless-shell >/dev/null") != 0) return puts("no browser is installed: skipped"), 0;
  EnterNewFolder();
  OK(QOX_LumosaInitialize(NULL));
  for (int i = 0; i < count; ++i) {
    QOX_PDFDoc doc = OpenDocument(files[i]);
    if (!doc) continue;
    Export(files[i], doc, has_mutool);
    OK(QOX_PDFDocDestroy(doc));
  }
  OK(QOX_LumosaTerminate());
  RemoveFolder();
  for (int i = 0; i < kFormats; ++i) {
    printf("%s: %d of %d pages alike, %d of %d words lost\n", formats[i].name, formats[i].alike, formats[i].pages,
           formats[i].lost, formats[i].num_words);
    /* Written as products, so that a format with no pages, as XPS without mutool, passes with 0 >=
       0. Of 200 pages 190 must be alike. */
    CHECK(formats[i].alike * 100 >= formats[i].pages * 95);
    CHECK(formats[i].lost * 100 <= formats[i].num_words * 5);
  }
  return failures != 0;
}

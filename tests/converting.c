/* Files of other kinds as pages of a document. */
#define _POSIX_C_SOURCE 200809L /* popen, mkdtemp */
#include "lumosa/QOX_Convert.h"

#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_DocumentConversion.h"
#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_ObjSet.h"
#include "lumosa/QOX_PDFDoc.h"
#include "sample.h"

/* Converts text, PDF, Markdown, pictures, SVG, Word files and messages to PDF pages and lets other
   programs judge the result. main moves to a new temporary folder first, so the plain file names
   used here lie there, and text.txt and pages.pdf are written over again and again. SavedText
   saves a document as pages.pdf and returns its text; the checks that call pdfinfo or qpdf
   themselves read the file it left, so it must run before them. Content is written with an
   explicit size, because some of it contains zero bytes. */
static void Write(const char* name, const void* bytes, size_t size) {
  FILE* file = fopen(name, "wb");
  CHECK(fwrite(bytes, 1, size, file) == size);
  fclose(file);
}

/* Returns the error instead of checking it, so that the caller can wrap the call in OK or FAILS
   and the report names the caller's line. Each call replaces text.txt. */
static QOX_Exception Convert(QOX_PDFDoc doc, const char* bytes, size_t size, QOX_Obj options) {
  Write("text.txt", bytes, size);
  const QOX_UString path = String("text.txt");
  const QOX_Exception error = QOX_ConvertFromText(doc, path, options);
  OK(QOX_UStringDestroy(path));
  return error;
}

static uint32_t CountPages(QOX_PDFDoc doc) {
  uint32_t count = 0;
  OK(QOX_PDFDocGetPageCount(doc, &count));
  return count;
}

/* What another program reads from the pages; nothing when the file has faults. */
static const char* SavedText(QOX_PDFDoc doc) {
  OK(Save(doc, "pages.pdf", 0));
  /* The `&&` keeps pdftotext from running when qpdf finds faults, so the text checks fail as well.
     The words of qpdf go to check.log and stay out of the returned text. */
  return Run("qpdf --check pages.pdf >check.log && pdftotext pages.pdf -");
}

/* The same words in three encodings, each with another line end: CR LF, CR and LF. All must come
   out as the same UTF-8 text. Two samples start with a byte order mark; the windows one has none
   and must be recognised without it. */
static void Encodings(void) {
  static const char utf8[] = "\xEF\xBB\xBFGr\xC3\xB6\xC3\x9F\r\n\r\nfin";
  static const char windows[] = "Gr\xF6\xDF\rfin";
  static const char utf16[] = "\xFF\xFEG\0r\0\xF6\0\xDF\0\n\0f\0i\0n\0";
  const struct {
    const char* bytes;
    /* The UTF-16 sample is full of zero bytes, so strlen would stop early. The size drops only the
       zero that the compiler adds. */
    size_t size;
  } texts[] = {{utf8, sizeof utf8 - 1}, {windows, sizeof windows - 1}, {utf16, sizeof utf16 - 1}};
  for (size_t i = 0; i < 3; ++i) {
    QOX_PDFDoc doc = NULL;
    OK(QOX_PDFDocCreate(&doc));
    OK(Convert(doc, texts[i].bytes, texts[i].size, NULL));
    const char* text = SavedText(doc);
    CHECK(strstr(text, "Gr\xC3\xB6\xC3\x9F\n") && strstr(text, "fin\n"));
    OK(QOX_PDFDocDestroy(doc));
  }
}

/* Pages come behind those that are there, also after a save has finished the fonts of these. */
static void SeveralTexts(void) {
  QOX_PDFDoc doc = NULL;
  OK(QOX_PDFDocCreate(&doc));
  /* A form feed ends a page, and the one at the end opens no further page: two pages, not three. */
  OK(Convert(doc, "one\ftwo\f", 8, NULL));
  CHECK(CountPages(doc) == 2);
  CHECK(strstr(SavedText(doc), "two"));
  OK(Convert(doc, "Next", 4, NULL));
  /* An empty file is refused and must leave the document as it was, so the count is 2 + 1 = 3. */
  FAILS(Convert(doc, "", 0, NULL), "Unrecognized text encoding");
  CHECK(CountPages(doc) == 3);
  const char* text = SavedText(doc);
  CHECK(strstr(text, "one") && strstr(text, "two") && strstr(text, "Next"));
  OK(QOX_PDFDocDestroy(doc));
}

static void Options(void) {
  QOX_PDFDoc doc = NULL;
  QOX_ObjSet set = NULL;
  QOX_Obj options = NULL, put;
  OK(QOX_PDFDocCreate(&doc));
  OK(QOX_ObjSetCreate(&set));
  OK(QOX_ObjSetCreateDict(set, &options));
  /* The sizes leave room for a single line on a page, so the two lines of the text make two pages. */
  OK(QOX_ObjPutNumber(options, "PageHeight", 4, &put));
  OK(QOX_ObjPutNumber(options, "FontSize", 72, &put));
  OK(Convert(doc, "a\nb", 3, options));
  CHECK(CountPages(doc) == 2);
  OK(QOX_ObjPutNumber(options, "MarginLeft", 9, &put));
  FAILS(Convert(doc, "a", 1, options), "The margins leave no room");
  /* MarginLeft 9 is still set, yet the error is about the string: the types of the values are
     checked before the margins. Neither failure may add a page. */
  OK(QOX_ObjPutString(options, "FontSize", "12", &put));
  FAILS(Convert(doc, "a", 1, options), "value must be a double");
  CHECK(CountPages(doc) == 2);
  OK(QOX_ObjSetDestroy(set));
  OK(QOX_PDFDocDestroy(doc));
}

/* Destroys `text` as well, so a caller can pass a fresh string and must not use it afterwards.
   `order` starts at 1, so a failed comparison counts as unequal. */
static bool IsText(QOX_UString text, const char* expected) {
  QOX_UString other = String(expected);
  int32_t order = 1;
  OK(QOX_UStringCompare(text, other, 0, &order));
  OK(QOX_UStringDestroy(other));
  OK(QOX_UStringDestroy(text));
  return order == 0;
}

static void StepByStep(void) {
  static const char text[] = "one\ftwo\fthree";
  QOX_Filter file = NULL;
  uint8_t* buffer = NULL;
  QOX_ObjSet set = NULL;
  QOX_Obj options = NULL, put;
  QOX_DocumentConversion conversion = NULL, same = NULL;
  QOX_UString label = NULL;
  QOX_PDFDoc doc = NULL;
  /* Start values that no check accepts, so a call that leaves its result unset is noticed. */
  uint32_t status = 9, pages = 9;
  double progress = -1;
  OK(QOX_ObjSetCreate(&set));
  OK(QOX_ObjSetCreateDict(set, &options));
  /* A filter in memory has no file name, so this option tells the kind of the content; upper case
     must do as well. */
  OK(QOX_ObjPutString(options, "FileExtension", "TXT", &put));
  OK(QOX_FilterCreateMemoryFilter(sizeof text - 1, true, &file));
  OK(QOX_FilterMemoryFilterGetBuffer(file, &buffer));
  /* The buffer has to be filled before the conversion is made from the filter. */
  memcpy(buffer, text, sizeof text - 1);
  OK(QOX_ConvertStreamingPdfConversionWithFilter(file, options, &conversion));
  /* The options go before the first page is converted, so the conversion must have taken what it
     needs from them. */
  OK(QOX_ObjSetDestroy(set));

  OK(QOX_DocumentConversionGetProgressLabel(conversion, &label));
  CHECK(IsText(label, "Initializing"));
  OK(QOX_DocumentConversionConvertNextPage(conversion));
  OK(QOX_DocumentConversionGetProgressLabel(conversion, &label));
  /* The label names the page that comes next: one page is done, so it says 2. */
  CHECK(IsText(label, "Converting page 2"));
  /* This handle is kept to the end. It must show the pages that are added later and outlive the
     conversion, and it needs its own destroy. */
  OK(QOX_DocumentConversionGetDoc(conversion, &doc));
  CHECK(CountPages(doc) == 1);
  CHECK(strstr(SavedText(doc), "one")); /* a save in between costs the later pages nothing */

  /* The copy carries on with the same conversion after the first handle is gone: its count of 3
     includes the page converted before the copy. */
  OK(QOX_DocumentConversionCopyCtor(conversion, &same));
  OK(QOX_DocumentConversionDestroy(conversion));
  OK(QOX_DocumentConversionTryConvert(same, &status));
  OK(QOX_DocumentConversionGetNumConvertedPages(same, &pages));
  OK(QOX_DocumentConversionGetProgress(same, &progress));
  CHECK(status == QOX_ConversionFinished && pages == 3 && progress == 1);
  OK(QOX_DocumentConversionDestroy(same));
  CHECK(strstr(SavedText(doc), "three"));
  /* The spaces belong to the check: pdfinfo indents text by its depth in the structure tree, so
     the text must lie inside a tagged element. */
  CHECK(strstr(Run("pdfinfo -struct-text pages.pdf"), "    \"three\""));
  OK(QOX_PDFDocDestroy(doc));

  /* Its pages and their tags come behind those of another document. */
  const QOX_UString path = String("pages.pdf");
  OK(QOX_PDFDocCreate(&doc));
  OK(Convert(doc, "zero", 4, NULL));
  OK(QOX_ConvertToPdf(doc, path));
  /* Writes over pages.pdf, the file just converted, so its pages must already be in `doc`. */
  SavedText(doc);
  const char* tags = Run("pdfinfo -struct-text pages.pdf");
  /* The second search starts at "zero", so it finds "one" only behind it. The `&&` keeps it from
     searching in NULL. */
  CHECK(strstr(tags, "zero") && strstr(strstr(tags, "zero"), "one"));
  FAILS(QOX_ConvertPageToSvg(NULL, path), "Page missing Doc parent");
  OK(QOX_UStringDestroy(path));
  OK(QOX_PDFDocDestroy(doc));
}

static void FailedAndCancelled(void) {
  QOX_DocumentConversion conversion = NULL;
  QOX_UString path = String("text.txt"), error = NULL;
  uint32_t status = 9;
  /* Leaves text.txt empty, which no conversion accepts. */
  fclose(fopen("text.txt", "wb"));
  OK(QOX_ConvertStreamingPdfConversionWithPath(path, NULL, &conversion));
  /* TryConvert itself succeeds and tells the failure through the status and the error string,
     while Convert below returns it as an error. */
  OK(QOX_DocumentConversionTryConvert(conversion, &status));
  CHECK(status == QOX_ConversionFailed);
  OK(QOX_DocumentConversionGetErrorString(conversion, &error));
  CHECK(IsText(error, "document layout failed: Unrecognized text encoding"));
  FAILS(QOX_DocumentConversionConvert(conversion), "Unrecognized text encoding");
  OK(QOX_DocumentConversionDestroy(conversion));

  OK(QOX_ConvertStreamingPdfConversionWithPath(path, NULL, &conversion));
  /* Cancelled before the first step, the conversion of the same empty file ends as incomplete and
     not as failed. */
  OK(QOX_DocumentConversionCancelConversion(conversion));
  OK(QOX_DocumentConversionTryConvert(conversion, &status));
  CHECK(status == QOX_ConversionIncomplete);
  OK(QOX_DocumentConversionDestroy(conversion));
  OK(QOX_UStringDestroy(path));
}

/* A folder with a broken picture between two good ones. */
static void Pictures(void) {
  static const char gif[] = "GIF89a\1\0\1\0\x80\0\0\0\0\0\xFF\xFF\xFF,\0\0\0\0\1\0\1\0\0\2\2D\1\0;";
  QOX_ObjSet set = NULL;
  QOX_Obj options = NULL, put;
  QOX_DocumentConversion conversion = NULL;
  QOX_PDFDoc doc = NULL;
  uint32_t status = 9, warnings = 9;
  const QOX_UString path = String("pictures");
  CHECK(system("mkdir pictures") == 0);
  Write("pictures/a.gif", gif, sizeof gif - 1);
  Write("pictures/b.png", "text", 4);
  Write("pictures/c.GIF", gif, sizeof gif - 1);
  OK(QOX_ObjSetCreate(&set));
  OK(QOX_ObjSetCreateDict(set, &options));
  /* The extension does not limit a folder to one kind: both GIF files become pages though the
     option says png. */
  OK(QOX_ObjPutString(options, "FileExtension", "png", &put));
  OK(QOX_ObjPutBool(options, "RemovePadding", true, &put));
  OK(QOX_ConvertStreamingPdfConversionWithPath(path, options, &conversion));
  OK(QOX_DocumentConversionTryConvert(conversion, &status));
  OK(QOX_DocumentConversionGetNumWarnings(conversion, &warnings));
  OK(QOX_DocumentConversionGetDoc(conversion, &doc));
  /* The broken picture costs one warning and no page; the conversion still finishes with the other
     two. */
  CHECK(status == QOX_ConversionFinished && warnings == 1 && CountPages(doc) == 2);
  SavedText(doc);
  CHECK(strstr(Run("pdfinfo pages.pdf"), "612 x 612 pts"));
  /* Here the document goes before its conversion, in StepByStep after it; both orders must work. */
  OK(QOX_PDFDocDestroy(doc));
  OK(QOX_DocumentConversionDestroy(conversion));

  /* The patterns match c.GIF and a.gif and leave only the broken b.png. With no page to make, the
     warning turns into an error. */
  CHECK(system("rm pictures/*F pictures/*f") == 0); /* no picture can be read */
  OK(QOX_ConvertStreamingPdfConversionWithPath(path, options, &conversion));
  FAILS(QOX_DocumentConversionConvert(conversion), "Image format not recognized.");
  OK(QOX_DocumentConversionDestroy(conversion));
  OK(QOX_ObjSetDestroy(set));
  OK(QOX_UStringDestroy(path));
}

/* Each kind of file that has a conversion; the folder is that of the sources. */
static void ByName(const char* sources) {
  /* Each name belongs to the error at the same place in the next array; NULL there means that the
     conversion must succeed. */
  const char* names[] = {"examples/garden.pdf", "README.md", "CMakePresets.json", "nothing.txt"};
  const char* errors[] = {NULL, NULL, "Unable to find printer", "Input file does not exist."};
  QOX_PDFDoc doc = NULL;
  OK(QOX_PDFDocCreate(&doc));
  for (int i = 0; i < 4; ++i) {
    char name[1000];
    /* The working folder is no longer that of the sources, so the names need the full path. At
       most 899 characters of folder and the longest name fit into 1000. */
    snprintf(name, sizeof name, "%s/%s", sources, names[i]);
    const QOX_UString path = String(name);
    /* Both macros expand to `do ... while (0)`, which lets them stand before `else` without
       braces. */
    if (errors[i])
      FAILS(QOX_ConvertToPdf(doc, path), errors[i]);
    else
      OK(QOX_ConvertToPdf(doc, path));
    OK(QOX_UStringDestroy(path));
  }
  const uint32_t pages = CountPages(doc);
  CHECK(pages > 1);
  SavedText(doc);
  CHECK(strstr(Run("qpdf --json --json-key=outlines pages.pdf | grep Java"), "In Java"));
  /* The digits that pdftoppm puts into the name depend on the number of pages, so the pattern
     catches the file and gives it a fixed name. */
  Run("pdftoppm -r 36 -f 1 -l 1 -png pages.pdf page && mv page*.png page.png");
  const QOX_UString picture = String("page.png");
  OK(QOX_ConvertToPdf(doc, picture));
  OK(QOX_UStringDestroy(picture));
  CHECK(CountPages(doc) == pages + 1);

  static const char svg[] = "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"40\" height=\"20\"/>";
  const QOX_UString drawing = String("drawing.svg");
  Write("drawing.svg", svg, sizeof svg - 1);
  OK(QOX_ConvertToPdf(doc, drawing));
  OK(QOX_UStringDestroy(drawing));
  SavedText(doc);
  /* The drawing is 40 by 20 pixels at 96 to the inch, and 72 points make an inch: 40 * 72 / 96 =
     30 and 20 * 72 / 96 = 15. Without -l pdfinfo would show the size of the first page only. */
  CHECK(strstr(Run("pdfinfo -l 99 pages.pdf"), "30 x 15 pts"));
  OK(QOX_PDFDocDestroy(doc));
}

/* The content tells what a file is; the name counts for damaged ones only. */
static void WordFiles(void) {
  static const char word[] =
      "<?xml version=\"1.0\"?><w:wordDocument xmlns:w=\"http://schemas.microsoft.com/office/word/2003/wordml\"><w:body>"
      "<w:p><w:r><w:t>Dear Ann</w:t></w:r></w:p></w:body></w:wordDocument>";
  const char* names[] = {"letter.xml", "letter.dat", "letter.png", "letter.doc"};
  const char* errors[] = {NULL, NULL, "This file type is not supported", "File is not a valid zip archive."};
  QOX_PDFDoc doc = NULL;
  QOX_DocumentConversion conversion = NULL;
  OK(QOX_PDFDocCreate(&doc));
  for (int i = 0; i < 4; ++i) {
    const QOX_UString path = String(names[i]);
    /* The first two files are whole and convert under either name. The others get only the first
       50 bytes, so the name decides: png is refused at once, while doc is tried as an office file
       and fails there. */
    Write(names[i], word, errors[i] ? 50 : sizeof word - 1);
    if (errors[i])
      FAILS(QOX_ConvertWordToPdf(doc, path, NULL), errors[i]);
    else
      OK(QOX_ConvertWordToPdf(doc, path, NULL));
    OK(QOX_UStringDestroy(path));
  }
  const QOX_UString path = String("letter.xml");
  /* Takes the address of an existing document and adds its pages to that one. */
  OK(QOX_ConvertStreamingPdfConversionWithPdfAndPath(&doc, path, NULL, &conversion));
  OK(QOX_DocumentConversionConvert(conversion));
  OK(QOX_DocumentConversionDestroy(conversion));
  OK(QOX_UStringDestroy(path));
  /* Two pages from the loop and one from the streaming conversion, each closed by a form feed. The
     whole text is compared, so a page left by a failed file would show. */
  CHECK(strcmp(SavedText(doc), "Dear Ann\n\n\fDear Ann\n\n\fDear Ann\n\n\f") == 0);
  OK(QOX_PDFDocDestroy(doc));
}

/* What is no office file is tried as a message, but not where only Word documents are wanted. */
static void Messages(void) {
  static const char message[] = "From: Ann\nSubject: Tea\n\nAt five.\n";
  Write("message.dat", message, sizeof message - 1);
  const QOX_UString path = String("message.dat");
  QOX_PDFDoc doc = NULL;
  OK(QOX_PDFDocCreate(&doc));
  /* The same file is refused here and accepted by the next call, so the refusal must leave the
     document usable. */
  FAILS(QOX_ConvertWordToPdf(doc, path, NULL), "This file type is not supported");
  OK(QOX_ConvertOfficeToPdfWithPath(doc, path, NULL));
  const char* text = SavedText(doc);
  CHECK(strstr(text, "Tea") && strstr(text, "At five."));
  OK(QOX_UStringDestroy(path));
  OK(QOX_PDFDocDestroy(doc));
}

int main(void) {
  /* mkdtemp writes the final name over the X characters, so this has to be an array and not a
     pointer to a literal. */
  char folder[] = "/tmp/convertingXXXXXX", sources[900];
  /* Has to come before chdir, because ByName later needs the folder the program was started in. */
  CHECK(getcwd(sources, sizeof sources));
  CHECK(mkdtemp(folder) && chdir(folder) == 0);
  OK(QOX_LumosaInitialize(NULL));
  Encodings();
  SeveralTexts();
  Options();
  StepByStep();
  FailedAndCancelled();
  Pictures();
  ByName(sources);
  WordFiles();
  Messages();
  OK(QOX_LumosaTerminate());
  CHECK(system("rm -r \"$PWD\"") == 0);
  return failures != 0;
}

/* A brochure for another country: its text goes to translators and comes back a third longer, a name is replaced in a
 * book of 300 pages, a logo is exchanged, and a paragraph gets another colour. Nothing else may move. For the documents
 * see pictures.h. */
#define _XOPEN_SOURCE 700
#include <math.h>

#include "pictures.h"

/* Runs four editing jobs on each document found and counts how often the result is fine. For each
   job main opens the document anew and copies it to source.pdf; the job changes the document, and
   Note records the verdict. Translation and renaming are judged by command line tools that compare
   words and their places in saved files, logo and colour by comparing the pixels of page 1 before
   and after. The jobs exchange files by fixed names in a new working folder, so they can't run
   side by side. A document on which a job finds nothing to do is not counted for it. */
enum { kMostFiles = 1000, kPagesOfBook = 300 };

/* The order is that of the entries in jobs, which are looked up by these numbers; kJobs is their
   count. */
enum Job { kTranslation, kName, kLogo, kColour, kJobs };
static struct {
  const char* name;
  /* How many documents the job was judged on, and how many of these came out well. */
  int files, fine;
} jobs[kJobs] = {{"translation", 0, 0}, {"name", 0, 0}, {"logo", 0, 0}, {"colour", 0, 0}};
/* The path of the document at work, set by main before each job, for the messages of Note. */
static const char* file;

static void Note(enum Job job, bool is_fine) {
  ++jobs[job].files;
  jobs[job].fine += is_fine;
  if (!is_fine) printf("%s: %s\n", file, jobs[job].name);
}

static void SaveAs(QOX_PDFDoc doc, const char* path) {
  const QOX_UString name = String(path);
  OK(QOX_PDFDocSave(doc, name, 0));
  OK(QOX_UStringDestroy(name));
}

/* Each paragraph is followed by its first words again. */
static void Translate(QOX_PDFDoc doc) {
  const QOX_UString text = String("text.xlf"), translated = String("translated.xlf");
  int num_words = 0, lost = 0;
  if (!QOX_TransPDFExtractXLIFF(doc, text, NULL)) {
    /* Old targets are dropped, and each source line gets a new target after it: the source with
       its tags, then its first third of words, rounded up. For 7 words the loop runs to (7 + 2) /
       3 = 3, so "a b c d e f g" ends in "a b c". */
    Run("awk '/^<target/ {next} {print} /^<source>/ {"
        "  plain = $0; gsub(/<[^>]*>/, \"\", plain); count = split(plain, word, \" \");"
        "  target = $0; sub(/<source>/, \"<target>\", target); sub(/<.source>$/, \"\", target);"
        "  for (i = 1; i <= (count + 2) / 3; ++i) target = target \" \" word[i];"
        "  print target \"</target>\"}' text.xlf >translated.xlf");
    /* An error doesn't end the job. The document is saved and measured all the same, and the error
       counts in the verdict below. */
    const QOX_Exception error = QOX_TransPDFApplyXLIFF(doc, translated, NULL);
    SaveAs(doc, "translated.pdf");
    /* Both lists are sorted, as comm needs them, and keep duplicates: a word wanted five times and
       found four times counts as one lost. Tags and entities are removed first, since they are no
       text of the page. */
    CHECK(
        sscanf(Run("grep '^<target>' translated.xlf | sed 's/<[^>]*>//g; s/&[a-z]*;/ /g' | grep -oE '[A-Za-z]{3,}' |"
                   " sort >wanted; pdftotext -raw translated.pdf - 2>/dev/null | grep -oE '[A-Za-z]{3,}' | sort >found;"
                   " wc -l <wanted; comm -23 wanted found | wc -l"),
               "%d %d", &num_words, &lost) == 2);
    /* An empty answer of diff means that both files list the same pictures. */
    const bool has_pictures = !*Run(
        "pdfimages -list source.pdf 2>/dev/null | cut -c 1-60 >pictures;"
        "pdfimages -list translated.pdf 2>/dev/null | cut -c 1-60 | diff pictures -");
    /* Up to a tenth of the words may be lost: of 200 wanted ones 20 may be missing, 21 not.
       Without any word of three letters there is nothing to judge. */
    if (num_words) Note(kTranslation, !error && lost * 10 <= num_words && has_pictures);
  }
  OK(QOX_UStringDestroy(text));
  OK(QOX_UStringDestroy(translated));
}

/* The most frequent word gets its letters in reverse order, as the fonts have these. */
static void ReplaceName(QOX_PDFDoc doc) {
  QOX_PDFDoc book;
  uint32_t count, num_pages = 0;
  char name[100] = "", other[100] = "";
  int words = 0, moved = 0, left = 0;
  sscanf(Run("name=$(pdftotext source.pdf - 2>/dev/null | grep -owE '[A-Za-z]{4,40}' | sort | uniq -c | sort -rn |"
             " awk 'NR == 1 {print $2}'); echo $name; echo $name | rev"),
         "%99s %99s", name, other);
  /* Equal when the word reads the same backwards, and also when the document has no such word,
     because both are empty then. */
  if (!strcmp(name, other)) return;
  OK(QOX_PDFDocGetPageCount(doc, &count));
  OK(QOX_PDFDocCreate(&book));
  /* Whole copies are appended until there are at least 300 pages: 7 pages go in 43 times and make
     301. The count must not be 0, or the loop would never end; main sees to that. */
  for (; num_pages < kPagesOfBook; num_pages += count) OK(QOX_PDFDocInsertPages(book, num_pages + 1, doc, 1, count, 0));
  SaveAs(book, "book.pdf");
  const QOX_OptionBase options = {"{\"MatchCase\": true, \"WholeWords\": true, \"ReflowMode\": 1}", QOX_OptionJSON};
  const QOX_UString from = String(name), to = String(other);
  OK(QOX_FindReplaceFindReplaceText(book, from, to, &options));
  OK(QOX_UStringDestroy(from));
  OK(QOX_UStringDestroy(to));
  SaveAs(book, "renamed.pdf");
  OK(QOX_PDFDocDestroy(book));
  /* The shell reads the word from its environment in the last grep below. */
  CHECK(setenv("NAME", name, 1) == 0);
  /* Writes position and text of each word, one a line, and joins line n of both files. A word has
     moved if it is more than one point away, measured by the squared distance. The last number
     counts lines that still have the old name. */
  CHECK(
      sscanf(Run("for i in book renamed; do pdftotext -bbox $i.pdf - 2>/dev/null |"
                 " sed -nE 's/ *<word xMin=\"(.*)\" yMin=\"(.*)\" xMax.*>(.*)<.word>/\\1 \\2 \\3/p' >$i; done;"
                 " paste -d ' ' book renamed | awk '{++words; x = $1 - $4; y = $2 - $5; if (x * x + y * y > 1) ++moved}"
                 " END {print words + 0, moved + 0}'; grep -cw \"$NAME\" renamed"),
             "%d %d %d", &words, &moved, &left) == 3);
  /* One word in a hundred may move, so 50 of 5000, but the old name must be gone completely. */
  Note(kName, !left && moved * 100 <= words);
}

/* The answer, which the caller frees; null after an error. */
static char* RunCommand(const char* command) {
  const QOX_UString text = String(command);
  QOX_UString answer;
  uint32_t size;
  const QOX_Exception error = QOX_ContentEditRunXML(text, &answer);
  OK(QOX_UStringDestroy(text));
  if (error) return NULL;
  /* The first call has no buffer and asks only for the size, the second one fills the memory. */
  OK(QOX_UStringConvertToUtf8(answer, NULL, 0, true, &size));
  char* const result = malloc(size);
  OK(QOX_UStringConvertToUtf8(answer, result, size, true, &size));
  OK(QOX_UStringDestroy(answer));
  return result;
}

typedef struct {
  /* Room for the 39 characters that FindObject reads at most, and the final zero. */
  char id[40];
  double left, bottom, right, top;
} Object;

/* The first one of its kind, as the answer to "Edit Page" has it. Pictures may stand on their heads. */
static bool FindObject(const char* answer, const char* kind, Object* object) {
  const char* const begin = answer ? strstr(answer, kind) : NULL;
  double x1, y1, x2, y2;
  if (!begin || sscanf(begin + strlen(kind), " OID=\"%39[^\"]", object->id) != 1 ||
      sscanf(strstr(begin, "\"TR\""), "\"TR\" X=\"%lf\" Y=\"%lf\"", &x1, &y1) != 2 ||
      sscanf(strstr(begin, "\"BL\""), "\"BL\" X=\"%lf\" Y=\"%lf\"", &x2, &y2) != 2)
    return false;
  /* The two corners can come in either order when a picture is turned over, so the smaller value
     is taken for left and bottom. */
  object->left = fmin(x1, x2);
  object->bottom = fmin(y1, y2);
  object->right = fmax(x1, x2);
  object->top = fmax(y1, y2);
  return true;
}

/* Whether the page looks different there, and nowhere else. A pixel is a point. */
static bool HasOnlyChanged(const Object* object, const Picture* before, const Picture* after) {
  enum { kMargin = 4 };
  int inside = 0, outside = 0;
  /* A page that could not be drawn or has another size is a failure, not an equal picture. */
  if (!before->pixels || !after->pixels || before->width != after->width || before->height != after->height)
    return false;
  for (int y = 0; y < before->height; ++y) {
    for (int x = 0; x < before->width; ++x) {
      const size_t place = ((size_t)y * (size_t)before->width + (size_t)x) * 3;
      /* Rows are counted from the top, the object's edges from the bottom. On a page 792 high, row
         0 is at 792 and row 791 at 1. */
      const int up = before->height - y;
      if (!memcmp(before->pixels + place, after->pixels + place, 3)) continue;
      /* Four pixels of tolerance: for an object from 100 to 200, changes at x from 97 to 203
         belong to it, while 96 and 204 are outside. */
      const bool is_beside = x <= object->left - kMargin || x >= object->right + kMargin;
      const bool is_above_or_below = up >= object->top + kMargin || up <= object->bottom - kMargin;
      is_beside || is_above_or_below ? ++outside : ++inside;
    }
  }
  /* A command without any effect fails, too, because something inside must have changed. */
  return inside && !outside;
}

static void ChangeObject(QOX_PDFDoc doc, enum Job job, const char* kind, const char* format) {
  Object object;
  char command[500];
  QOX_Page first = NULL;
  QOX_PageRotate rotation = QOX_PageRotate0;
  /* Turned pages are left out uncounted, since the object's coordinates are compared directly with
     places in the picture. */
  if (QOX_PDFDocGetPage(doc, 1, &first) || !first || QOX_PageGetRotation(first, &rotation) || rotation) return;
  OK(QOX_ContentEditBegin(doc));
  char* const page = RunCommand("<Command Name='Edit Page'><StartPage>1</StartPage></Command>");
  const bool is_found = FindObject(page, kind, &object);
  free(page);
  if (!is_found) return;
  const Picture before = DrawPage(doc, 1, 72);
  snprintf(command, sizeof command, format, object.id);
  /* The answer may be null, which free accepts. A command that failed leaves the page as it was,
     and HasOnlyChanged turns that down. */
  free(RunCommand(command));
  OK(QOX_ContentEditEnd());
  const Picture after = DrawPage(doc, 1, 72);
  Note(job, HasOnlyChanged(&object, &before, &after));
  free(before.pixels);
  free(after.pixels);
}

int main(void) {
  static char files[kMostFiles][PATH_MAX];
  static const char logo[] = "GIF89a\1\0\1\0\x80\0\0\xFF\0\xFF\xFF\xFF\xFF,\0\0\0\0\1\0\1\0\0\2\2D\1\0;";
  const int count = FindDocuments(files, kMostFiles);
  CHECK(count > 0);
  EnterNewFolder();
  FILE* picture = fopen("logo.gif", "wb");
  CHECK(fwrite(logo, 1, sizeof logo - 1, picture) == sizeof logo - 1);
  fclose(picture);
  OK(QOX_LumosaInitialize(NULL));
  for (int i = 0; i < count; ++i) {
    for (int job = 0; job < kJobs; ++job) {
      file = files[i];
      /* Opened again for each job, so that no job sees the changes of the one before. */
      QOX_PDFDoc doc = OpenDocument(file);
      uint32_t num_pages;
      if (!doc) break;
      /* The path travels in the environment and is quoted, so blanks in it do no harm. */
      CHECK(setenv("SOURCE", file, 1) == 0 && system("cp \"$SOURCE\" source.pdf") == 0);
      /* Skips all four jobs and ends the loop, but still passes the line that destroys the
         document. */
      if (QOX_PDFDocGetPageCount(doc, &num_pages) || !num_pages) job = kJobs;
      if (job == kTranslation) Translate(doc);
      if (job == kName) ReplaceName(doc);
      if (job == kLogo)
        ChangeObject(
            doc, kLogo, "Type=\"Image\"",
            "<Command Name='Replace Image OID' OID='%s'><File>logo.gif</File><Scale>Stretch</Scale></Command>");
      if (job == kColour)
        ChangeObject(doc, kColour, "Subtype=\"Text\"",
                     "<Command Name='Set Colour'><OID>%s</OID><F><RGB>1 0 1 1</RGB></F></Command>");
      OK(QOX_PDFDocDestroy(doc));
    }
  }
  OK(QOX_LumosaTerminate());
  RemoveFolder();
  for (int job = 0; job < kJobs; ++job) {
    printf("%s: fine in %d of %d documents\n", jobs[job].name, jobs[job].fine, jobs[job].files);
    /* Nine of ten must be fine: 18 of 20 pass, 17 don't. A job that was never judged passes with 0
       >= 0. */
    CHECK(jobs[job].fine * 100 >= jobs[job].files * 90);
  }
  return failures != 0;
}

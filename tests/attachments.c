/* Files that a document carries or names. */
#define _POSIX_C_SOURCE 200809L
#include <stdlib.h>
#include <sys/stat.h>
#include <unistd.h>

#include "lumosa/QOX_FileSpec.h"
#include "lumosa/QOX_FilterReader.h"
#include "lumosa/QOX_Image.h"
#include "lumosa/QOX_NameTree.h"
#include "lumosa/QOX_Obj.h"
#include "sample.h"

/* Checks file specifications in three steps: files embedded in a document, files and URLs it
   merely names, and the rewinding of uncompressed stream data. The steps work with relative names,
   so main first creates a temporary folder and makes it the current one, and removes it at the
   end. Attach goes through a saved out.pdf and reads the attachment back with qpdf and with the
   library. Export reports through its result whether a file was written, and FileHas then compares
   what lies on disk. */
static void WriteFile(const char* path, const char* content) {
  FILE* file = fopen(path, "wb");
  CHECK(file && fputs(content, file) >= 0 && fclose(file) == 0);
}

/* Reads at most 99 bytes, which leaves room for the terminator; expected content has to be shorter
   than that. A file that can't be opened counts as not having it. */
static bool FileHas(const char* path, const char* content) {
  char text[100] = "";
  FILE* file = fopen(path, "rb");
  if (!file) return false;
  text[fread(text, 1, sizeof text - 1, file)] = 0;
  fclose(file);
  return strcmp(text, content) == 0;
}

/* Two outcomes are kept apart: the call itself must not raise an error, even when nothing could be
   written, and done tells whether the export took place. */
static bool Export(QOX_FileSpec spec, const char* path) {
  const QOX_UString string = String(path);
  bool done = false;
  OK(QOX_FileSpecExport(spec, string, &done));
  QOX_UStringDestroy(string);
  return done;
}

static QOX_FileSpec Create(QOX_SDFDoc doc, const char* path, bool embed) {
  const QOX_UString string = String(path);
  QOX_FileSpec spec = NULL;
  OK(QOX_FileSpecCreate(doc, string, embed, &spec));
  QOX_UStringDestroy(string);
  return spec;
}

static void Attach(void) {
  /* The length 5 leaves out the terminator of the literal. */
  const QOX_ByteString key = {(const uint8_t*)"notes", 5};
  QOX_SDFDoc doc = NewDocument();
  QOX_FileSpec spec, again;
  QOX_NameTree tree;
  QOX_Obj obj;
  const QOX_UString missing = String("missing"), desc = String("What I noted");
  bool yes;

  WriteFile("n\xC3\xB6tes.txt", "some notes");
  spec = Create(doc, "n\xC3\xB6tes.txt", true);
  OK(QOX_FileSpecSetDesc(spec, desc));
  OK(QOX_FileSpecSetDesc(NULL, desc));
  /* Cleared first, so that the check below can tell whether the failed call wrote to it. */
  again = NULL;
  FAILS(QOX_FileSpecCreate(doc, missing, true, &again), "Unable to open the file");
  /* The order matters: again must be seen to be null before the copy fills it. A null exception
     means success, hence the negated calls. */
  CHECK(!again && !QOX_FileSpecCopy(spec, &again) && !QOX_FileSpecCompare(spec, again, &yes) && yes);
  OK(QOX_NameTreeCreate(doc, "EmbeddedFiles", &tree));
  OK(QOX_NameTreePut(tree, key, spec));
  OK(Save(doc, "out.pdf", QOX_SDFDocSaveRemoveUnused));
  OK(QOX_SDFDocDestroy(doc));
  const char* list = Run("qpdf --list-attachments --verbose out.pdf && qpdf --show-attachment=notes out.pdf");
  CHECK(strstr(list, "n\xC3\xB6tes.txt") && strstr(list, "What I noted") && strstr(list, "some notes"));

  /* The content goes where the caller says, even over the document's own file. */
  CHECK(remove("n\xC3\xB6tes.txt") == 0);
  /* The original file is gone by now, so the content can come only from the saved document. */
  OK(QOX_SDFDocCreateFromFileString("out.pdf", &doc));
  OK(QOX_NameTreeFind(doc, "EmbeddedFiles", &tree));
  OK(QOX_NameTreeGetValue(tree, key, &obj));
  OK(QOX_FileSpecCreateFromObj(obj, &spec));
  CHECK(Export(spec, "copy.txt") && FileHas("copy.txt", "some notes"));
  /* An empty path means the name that the spec carries, in the current folder. */
  CHECK(Export(spec, "") && FileHas("n\xC3\xB6tes.txt", "some notes"));
  CHECK(!Export(spec, "no/such/folder"));
  /* This overwrites the very file that doc was opened from, and the export after it must still
     find the content. */
  CHECK(Export(spec, "./out.pdf") && FileHas("out.pdf", "some notes") && Export(spec, "copy.txt"));
  CHECK(FileHas("copy.txt", "some notes"));
  OK(QOX_SDFDocDestroy(doc));
  QOX_UStringDestroy(missing), QOX_UStringDestroy(desc);
}

/* Files outside of the document. */
static void Refer(void) {
  QOX_SDFDoc doc = NewDocument();
  QOX_FileSpec spec;
  QOX_Obj obj;
  QOX_UString path;
  QOX_Filter data;
  QOX_FilterReader reader;
  uint64_t n;
  char text[20];
  uint32_t length;
  bool yes;

  OK(QOX_FileSpecCreateURL(doc, "http://a.b/c", &spec));
  CHECK(!QOX_FileSpecGetFilePath(spec, &path) && !QOX_UStringGetLength(path, &length) && length == 12);
  OK(QOX_UStringDestroy(path));
  CHECK(!QOX_FileSpecGetFileData(spec, &data) && !data);

  WriteFile("outside", "outside");
  /* A plain string serves as a file specification too, not just a dictionary. */
  OK(QOX_SDFDocCreateIndirectString(doc, (const uint8_t*)"outside", 7, &obj));
  OK(QOX_FileSpecCreateFromObj(obj, &spec));
  OK(QOX_FileSpecGetFileData(spec, &data));
  OK(QOX_FilterReaderCreate(data, &reader));
  CHECK(!QOX_FilterReaderRead(reader, text, sizeof text, &n) && n == 7);
  /* The reader works on the filter, so it goes first. */
  OK(QOX_FilterReaderDestroy(reader));
  OK(QOX_FilterDestroy(data));
  /* Emptying the target before the source is read would lose the content. */
  CHECK(Export(spec, "") && FileHas("outside", "outside")); /* onto itself */

  /* What never ends is no file, and a document does not choose the folder. */
  CHECK(!Export(Create(doc, "/dev/zero", false), "zeros") && access("zeros", F_OK) != 0);
  CHECK(mkdir("sub", 0700) == 0);
  WriteFile("sub/inner", "inner");
  /* Of "sub/inner" just the last part is used for the target, so the file lands beside the folder
     and not in it. */
  CHECK(Export(Create(doc, "sub/inner", false), "") && FileHas("inner", "inner"));
  /* The last part of "sub/.." is no file name, so nothing is written; a null spec gives false with
     either kind of path. */
  CHECK(!Export(Create(doc, "sub/..", false), "") && !Export(NULL, "x") && !Export(NULL, ""));

  CHECK(!QOX_FileSpecIsValid(spec, &yes) && yes && !QOX_FileSpecIsValid(NULL, &yes) && !yes);
  CHECK(!QOX_FileSpecGetSDFObj(spec, &obj) && obj == spec);
  const QOX_Exception error = QOX_FileSpecGetFilePath(NULL, &path);
  CHECK(strcmp(QOX_GetCondExpr(error), "fs") == 0);
  OK(QOX_SDFDocDestroy(doc));
}

/* Data that isn't compressed lies in the document's file, of which nobody gets more than that. */
static void Rewind(void) {
  /* The stream holds 7 bytes and has no filter, and the catalog's File entry leads to the same
     stream through its EF dictionary. There is no cross-reference table, so the objects have to be
     found without one. */
  static const char text[] =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /File <</EF <</F 4 0 R>>>>>> endobj\n"
      "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj 3 0 obj <</Type /Page /Parent 2 0 R>> endobj\n"
      "4 0 obj <</Length 7>> stream\ncontent\nendstream endobj trailer <</Root 1 0 R /Size 5>>\n";
  QOX_SDFDoc doc;
  QOX_Obj stream, trailer, file;
  QOX_Filter data[4];
  OK(QOX_SDFDocCreateFromMemoryBuffer((const uint8_t*)text, sizeof text - 1, &doc));
  OK(QOX_SDFDocGetObj(doc, 4, &stream));
  OK(QOX_SDFDocGetTrailer(doc, &trailer));
  OK(QOX_ObjFindObj(trailer, "Root", &file));
  OK(QOX_ObjFindObj(file, "File", &file));
  /* Four ways to the same 7 bytes: as a file, decoded, raw and as image data. */
  OK(QOX_FileSpecGetFileData(file, &data[0]));
  OK(QOX_ObjGetDecodedStream(stream, &data[1]));
  OK(QOX_ObjGetRawStream(stream, false, &data[2]));
  OK(QOX_ImageGetImageData(stream, &data[3]));
  for (int i = 0; i < 4; ++i) {
    QOX_FilterReader reader;
    int64_t size;
    for (int again = 0; again < 2; ++again) {
      char read[20] = "";
      uint64_t n;
      OK(QOX_FilterReaderCreate(data[i], &reader));
      /* Up to 20 bytes are asked for, and the reader must stop after 7 although more of the file
         follows. The zeroed buffer ends the string for strcmp. */
      CHECK(!QOX_FilterReaderRead(reader, read, sizeof read, &n) && n == 7 && strcmp(read, "content") == 0);
      OK(QOX_FilterReaderDestroy(reader));
      OK(QOX_FilterSeek(data[i], 0, QOX_FILTER_BEGIN));
    }
    CHECK(!QOX_FilterSeek(data[i], 0, QOX_FILTER_END) && !QOX_FilterTell(data[i], &size) && size == 7);
    /* Position 7 is the end and allowed; 8 is one too far. */
    FAILS(QOX_FilterSeek(data[i], 8, QOX_FILTER_BEGIN), "outside of the stream");
    OK(QOX_FilterDestroy(data[i]));
  }
  OK(QOX_SDFDocDestroy(doc));
}

int main(void) {
  char folder[] = "/tmp/attachments-XXXXXX", command[60];
  CHECK(mkdtemp(folder) && chdir(folder) == 0);
  Attach();
  Refer();
  Rewind();
  /* The path is absolute, so it still holds while the folder is the current one. */
  snprintf(command, sizeof command, "rm -r %s", folder);
  CHECK(system(command) == 0);
  return failures != 0;
}

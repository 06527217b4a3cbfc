/* Objects, sets and trees as a C program meets them. With a path, it leaves the document that it builds there. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_FilterReader.h"
#include "lumosa/QOX_FilterWriter.h"
#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_NameTree.h"
#include "lumosa/QOX_NumberTree.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_ObjSet.h"
#include "lumosa/QOX_SDFDoc.h"
#include "lumosa/QOX_UString.h"
#include "lumosa/QOX_Vector.h"
#include "sample.h"

/* Build compresses these bytes into the page's content and SaveAndOpen compares the decoded stream
   with them, so both measure with strlen and leave the closing zero out. */
static const char text_ops[] = "BT /F1 24 Tf 72 700 Td (Objects make a page) Tj ET";

/* Gives capital alpha and omega from a zero-terminated array of code units. The caller owns the
   string and must destroy it. */
static QOX_UString Greek(void) {
  const QOX_Unicode alpha_omega[] = {0x391, 0x3A9, 0};
  QOX_UString text = NULL;
  OK(QOX_UStringCreateFromString(alpha_omega, &text));
  return text;
}

/* A page with one line of text, and a Greek title. */
static void Build(QOX_SDFDoc doc) {
  /* Most calls below hand back the stored object through x, where it is simply overwritten by the
     next. Only the check on Root and the step from Resources to Font read it. */
  QOX_Obj trailer, catalog, pages, kids, page, fonts, font, info, content, x;
  QOX_UString title = Greek();
  OK(QOX_SDFDocGetTrailer(doc, &trailer));
  OK(QOX_SDFDocCreateIndirectDict(doc, &catalog));
  OK(QOX_SDFDocCreateIndirectDict(doc, &pages));
  OK(QOX_SDFDocCreateIndirectDict(doc, &page));
  OK(QOX_SDFDocCreateIndirectDict(doc, &info));
  QOX_Filter flate;
  OK(QOX_FilterCreateFlateEncode(NULL, -1, 256, &flate));
  OK(QOX_SDFDocCreateIndirectStream(doc, (const uint8_t*)text_ops, strlen(text_ops), flate, &content));

  /* The catalog is an indirect object, so putting it stores a reference and hands back the same
     handle. A copy would fail the check. */
  OK(QOX_ObjPut(trailer, "Root", catalog, &x));
  CHECK(x == catalog);
  OK(QOX_ObjPut(trailer, "Info", info, &x));
  OK(QOX_ObjPutText(info, "Title", title, &x));
  OK(QOX_ObjPutName(catalog, "Type", "Catalog", &x));
  OK(QOX_ObjPut(catalog, "Pages", pages, &x));
  OK(QOX_ObjPutName(pages, "Type", "Pages", &x));
  OK(QOX_ObjPutNumber(pages, "Count", 1, &x));
  OK(QOX_ObjPutArray(pages, "Kids", &kids));
  OK(QOX_ObjPushBack(kids, page, &x));
  OK(QOX_ObjPutName(page, "Type", "Page", &x));
  OK(QOX_ObjPut(page, "Parent", pages, &x));
  OK(QOX_ObjPutRect(page, "MediaBox", 0, 0, 612, 792, &x));
  OK(QOX_ObjPut(page, "Contents", content, &x));
  /* Here x becomes the new Resources dictionary, and the next call puts Font into it. A call that
     writes x must not come between the two. */
  OK(QOX_ObjPutDict(page, "Resources", &x));
  OK(QOX_ObjPutDict(x, "Font", &fonts));
  OK(QOX_ObjPutDict(fonts, "F1", &font));
  OK(QOX_ObjPutName(font, "Type", "Font", &x));
  OK(QOX_ObjPutName(font, "Subtype", "Type1", &x));
  OK(QOX_ObjPutName(font, "BaseFont", "Helvetica", &x));
  QOX_UStringDestroy(title);
}

/* Follows a NULL-terminated list of keys down from the trailer. A key that is not found makes the
   handle null, which ends the loop, so the caller gets null instead of a crash on the next key.
   The result belongs to the document and is not released by the caller. */
static QOX_Obj Walk(QOX_SDFDoc doc, const char* const* path) {
  QOX_Obj at;
  OK(QOX_SDFDocGetTrailer(doc, &at));
  for (; *path && at; ++path) OK(QOX_ObjFindObj(at, *path, &at));
  return at;
}

/* Builds a document, saves it to memory, opens those bytes as a second document and checks that
   one, so that the title and the page content have passed through the writer and the parser. */
static void SaveAndOpen(const char* keep_as) {
  static const char* const to_title[] = {"Info", "Title", NULL};
  static const char* const to_kids[] = {"Root", "Pages", "Kids", NULL};
  QOX_SDFDoc doc, saved;
  const uint8_t* data;
  const char* header;
  uint64_t size;
  uint32_t objects;

  OK(QOX_SDFDocCreate(&doc));
  Build(doc);
  OK(QOX_SDFDocXRefSize(doc, &objects));
  /* Build makes five indirect objects: catalog, pages, page, info and content. The table also has
     entry 0, the head of the free list, which gives 6. Kids, Resources and the font are direct and
     add nothing, so a new indirect object in Build changes this number. */
  CHECK(objects == 6);
  OK(QOX_SDFDocSaveMemory(doc, &data, &size, 0, NULL, "%PDF-1.5"));
  /* This must come before the first document is destroyed. All checks below read from the second
     one. */
  OK(QOX_SDFDocCreateFromMemoryBuffer(data, size, &saved));
  OK(QOX_SDFDocDestroy(doc)); /* the data go with it */

  OK(QOX_SDFDocGetHeader(saved, &header));
  CHECK(strcmp(header, "%PDF-1.5") == 0);
  QOX_UString expected = Greek(), title;
  OK(QOX_UStringCreate(&title));
  OK(QOX_ObjGetAsPDFText(Walk(saved, to_title), &title));
  /* Starts at a value other than 0, so that a comparison that leaves it unwritten fails the check. */
  int32_t order = 1;
  OK(QOX_UStringCompare(title, expected, 0, &order));
  CHECK(order == 0);

  QOX_Obj page, content;
  QOX_Filter decoded;
  uint8_t* window;
  OK(QOX_ObjGetAt(Walk(saved, to_kids), 0, &page));
  OK(QOX_ObjFindObj(page, "Contents", &content));
  OK(QOX_ObjGetDecodedStream(content, &decoded));
  OK(QOX_FilterSize(decoded, &size));
  OK(QOX_FilterBegin(decoded, &window));
  /* The size is compared first, so memcmp does not run when the window holds more or fewer bytes
     than the text. */
  CHECK(size == strlen(text_ops) && memcmp(window, text_ops, size) == 0);
  OK(QOX_FilterDestroy(decoded));

  /* The second document is the one kept, so the file has been through a save and a load already.
     It gets another header version than the one in memory. */
  if (keep_as) {
    const QOX_UString path = String(keep_as);
    OK(QOX_SDFDocSave(saved, path, QOX_SDFDocSaveRemoveUnused, NULL, "%PDF-1.7"));
    QOX_UStringDestroy(path);
  }
  QOX_UStringDestroy(title);
  QOX_UStringDestroy(expected);
  OK(QOX_SDFDocDestroy(saved));
}

/* Shared by Json and the tests after SaveAndOpen. It must exist before the first call of Json, and
   what Json makes stays in it, so callers release nothing. */
static QOX_ObjSet set;

/* Parses a text into the shared set and returns null when it is refused. A refusal must also carry
   the parser's message, so callers need only test the result. */
static QOX_Obj Json(const char* json) {
  const QOX_UString text = String(json);
  QOX_Obj made = NULL;
  const QOX_Exception error = QOX_ObjSetCreateFromJson(set, text, &made);
  /* Both sides are 0 or 1. Either there is no error and an object, or an error and no object: for
     the text 7 both sides are 0. */
  CHECK(!error == !!made);
  if (error) FAILS(error, "Unable to parse json string");
  QOX_UStringDestroy(text);
  return made;
}

/* One object of each kind, by its code, and what each question for a kind answers. */
static void Kinds(void) {
  /* The order is that of the kind codes, 0 for null up to 7 for stream. The loop below uses one
     index for both, so an entry out of place breaks the check. */
  static QOX_Exception (*const questions[])(QOX_Obj, bool*) = {
      QOX_ObjIsNull,   QOX_ObjIsBool, QOX_ObjIsNumber, QOX_ObjIsName,
      QOX_ObjIsString, QOX_ObjIsDict, QOX_ObjIsArray,  QOX_ObjIsStream,
  };
  QOX_UString text = Greek();
  QOX_SDFDoc doc;
  /* Row 0 is made through the set, except for its stream, and row 1 through the document. Each
     column holds one kind, and its two objects must have equal values. */
  QOX_Obj objs[2][8], x;
  uint32_t kind, number;
  bool yes;
  OK(QOX_ObjSetCreateNull(set, &objs[0][QOX_ObjKindNull]));
  OK(QOX_ObjSetCreateBool(set, true, &objs[0][QOX_ObjKindBool]));
  OK(QOX_ObjSetCreateNumber(set, 2, &objs[0][QOX_ObjKindNumber]));
  OK(QOX_ObjSetCreateName(set, "Name", &objs[0][QOX_ObjKindName]));
  OK(QOX_ObjSetCreateString(set, text, &objs[0][QOX_ObjKindString]));
  OK(QOX_ObjSetCreateDict(set, &objs[0][QOX_ObjKindDict]));
  OK(QOX_ObjSetCreateArray(set, &objs[0][QOX_ObjKindArray]));
  /* An object of the set leads to the document behind it. The stream of row 0 and all of row 1 are
     made there. */
  OK(QOX_ObjGetDoc(objs[0][0], &doc));
  OK(QOX_SDFDocCreateIndirectStream(doc, NULL, 0, NULL, &objs[0][QOX_ObjKindStream]));

  OK(QOX_SDFDocCreateIndirectNull(doc, &objs[1][QOX_ObjKindNull]));
  OK(QOX_SDFDocCreateIndirectBool(doc, true, &objs[1][QOX_ObjKindBool]));
  OK(QOX_SDFDocCreateIndirectNumber(doc, 2, &objs[1][QOX_ObjKindNumber]));
  OK(QOX_SDFDocCreateIndirectName(doc, "Name", &objs[1][QOX_ObjKindName]));
  OK(QOX_SDFDocCreateIndirectStringFromUString(doc, text, &objs[1][QOX_ObjKindString]));
  OK(QOX_SDFDocCreateIndirectDict(doc, &objs[1][QOX_ObjKindDict]));
  OK(QOX_SDFDocCreateIndirectArray(doc, &objs[1][QOX_ObjKindArray]));
  QOX_FilterReader reader;
  QOX_Filter empty;
  /* An empty source for the stream of row 1, which goes through a reader and must still equal the
     stream made from no data at all. The reader is destroyed before the filter that it reads from. */
  OK(QOX_FilterCreateMemoryFilter(0, true, &empty));
  OK(QOX_FilterSetStreamLength(empty, 0));
  OK(QOX_FilterReaderCreate(empty, &reader));
  OK(QOX_SDFDocCreateIndirectStreamFromFilter(doc, reader, NULL, &objs[1][QOX_ObjKindStream]));
  OK(QOX_FilterReaderDestroy(reader));
  OK(QOX_FilterDestroy(empty));

  for (uint32_t i = 0; i < 8; ++i) {
    OK(QOX_ObjGetType(objs[0][i], &kind));
    CHECK(kind == i);
    for (uint32_t k = 0; k < 8; ++k) {
      OK(questions[k](objs[0][i], &yes));
      /* Exactly one question may answer yes for each object. For the name, i is 3 and only k = 3
         gives true. */
      CHECK(yes == (k == i));
    }
    OK(QOX_ObjIsContainer(objs[0][i], &yes));
    /* Dictionary, array and stream have the highest codes, 5 to 7, so one comparison separates
       containers from plain values. */
    CHECK(yes == (i >= QOX_ObjKindDict));
    OK(QOX_ObjIsEqualValue(objs[0][i], objs[1][i], &yes));
    CHECK(yes);

    /* Objects of the set are numbered, and looking the number up must lead back to the same
       handle, not to an equal copy. */
    OK(QOX_ObjGetObjNum(objs[0][i], &number));
    OK(QOX_SDFDocGetObj(doc, number, &x));
    CHECK(x == objs[0][i]);
    OK(QOX_ObjSetMark(x, true));
  }
  /* All eight objects were marked in the loop. After it x is still the last of them, the stream,
     and it stands for the others here. */
  OK(QOX_SDFDocClearMarks(doc));
  OK(QOX_ObjIsMarked(x, &yes));
  CHECK(!yes);

  static const uint8_t bytes[] = {0, 0xFF};
  uint64_t size;
  double two = 0;
  const char* name;
  OK(QOX_ObjSetBool(objs[0][QOX_ObjKindBool], false));
  OK(QOX_ObjGetBool(objs[0][QOX_ObjKindBool], &yes));
  CHECK(!yes);
  OK(QOX_ObjSetNumber(objs[0][QOX_ObjKindNumber], 2.5));
  OK(QOX_ObjGetNumber(objs[0][QOX_ObjKindNumber], &two));
  CHECK(two == 2.5);
  OK(QOX_ObjSetName(objs[0][QOX_ObjKindName], "Other"));
  OK(QOX_ObjGetName(objs[0][QOX_ObjKindName], &name));
  CHECK(strcmp(name, "Other") == 0);
  /* The first byte is zero, so the size of 2 can only come from the length that is passed along. */
  OK(QOX_ObjSetString(objs[0][QOX_ObjKindString], (QOX_ByteString){bytes, 2}));
  OK(QOX_ObjSize(objs[0][QOX_ObjKindString], &size));
  CHECK(size == 2);
  OK(QOX_ObjSetUString(objs[0][QOX_ObjKindString], text));
  OK(QOX_ObjSize(objs[0][QOX_ObjKindString], &size));
  /* Two bytes of byte order mark and two bytes for each of the two letters make 6. */
  CHECK(size == 6);
  QOX_UStringDestroy(text);
}

/* What was written through an encoder, as it is stored and as it reads. */
static void Streams(void) {
  static const uint8_t data[] = {1, 2, 3};
  QOX_SDFDoc doc;
  QOX_Obj stream;
  QOX_Filter encoder, filter, out;
  QOX_FilterWriter writer;
  uint8_t* window;
  uint64_t size;
  uint32_t number;
  char reference[32];
  /* The object itself is not needed. It only leads to the document of the shared set. */
  OK(QOX_ObjGetDoc(Json("{}"), &doc));
  OK(QOX_SDFDocCreateIndirectStream(doc, NULL, 0, NULL, &stream));
  OK(QOX_FilterCreateASCII85Encode(NULL, 80, 64, &encoder));
  OK(QOX_ObjSetStreamDataWithFilter(stream, data, sizeof data, encoder));
  OK(QOX_ObjGetRawStream(stream, true, &filter));
  OK(QOX_FilterSize(filter, &size));
  OK(QOX_FilterBegin(filter, &window));
  /* ASCII85 turns three bytes into four characters. 1, 2, 3 padded with a zero make 16909056,
     whose digits in base 85 begin 0, 27, 45, 30; adding 33 to each gives the four characters
     compared. The end mark takes two more, hence at least 6, and the comparison leaves room for
     line breaks. */
  CHECK(size >= 6 && memcmp(window, "!<N?", 4) == 0);
  OK(QOX_FilterDestroy(filter));
  OK(QOX_ObjGetDecodedStream(stream, &filter));
  OK(QOX_FilterSize(filter, &size));
  OK(QOX_FilterBegin(filter, &window));
  CHECK(size == 3 && memcmp(window, data, 3) == 0);
  OK(QOX_FilterDestroy(filter));
  /* Plain data replace the encoded data. The raw length of 2 shows that nothing of the earlier
     encoding is left in it. */
  OK(QOX_ObjSetStreamData(stream, data, 2));
  OK(QOX_ObjGetRawStreamLength(stream, &size));
  CHECK(size == 2);
  OK(QOX_FilterCreateASCII85Encode(NULL, 80, 64, &encoder));
  FAILS(QOX_ObjSetStreamDataWithFilter(Json("[]"), data, 3, encoder), "can't be invoked on Obj of this type.");

  OK(QOX_FilterCreateMemoryFilter(64, false, &out));
  OK(QOX_FilterWriterCreate(out, &writer));
  OK(QOX_ObjWrite(stream, writer));
  /* The writer may still hold bytes back. Without the flush the buffer and the count read below
     could fall short. */
  OK(QOX_FilterWriterFlush(writer));
  OK(QOX_FilterMemoryFilterGetBuffer(out, &window));
  OK(QOX_FilterCount(out, &size));
  OK(QOX_ObjGetObjNum(stream, &number));
  /* Writing an indirect object gives only its reference, such as 12 0 R, and neither its
     dictionary nor its data. The count is compared first, as the buffer is not a terminated
     string. */
  sprintf(reference, "%u 0 R", number);
  CHECK(size == strlen(reference) && memcmp(window, reference, size) == 0);
  OK(QOX_FilterWriterDestroy(writer));
  OK(QOX_FilterDestroy(out));
}

static void JsonTexts(void) {
  /* The first four are an empty text and bare values, for the outermost value must be an object or
     an array. The last two break off in the middle. */
  static const char* const refused[] = {"", "7", "null", "\"text\"", "{\"a\":}", "[1, 2"};
  /* Static because of its size, which also makes it start as zeros: the memset leaves the last
     byte alone, and that byte ends the string. A hundred thousand open brackets must come back as
     an ordinary refusal and not exhaust the call stack. */
  static char deep[100001];
  QOX_Obj list, x;
  uint64_t size;
  uint32_t kind;
  bool yes;
  for (size_t i = 0; i < sizeof refused / sizeof *refused; ++i) CHECK(!Json(refused[i]));
  memset(deep, '[', sizeof deep - 1);
  CHECK(!Json(deep));

  const QOX_Obj dict = Json("{\"a\": null, \"b\": [1, null, \"\xCE\x91\", true]}");
  OK(QOX_ObjIsIndirect(dict, &yes));
  CHECK(yes);
  /* Nulls in the text are left out. The dictionary has one entry for two keys, and the list three
     items for four, so the string is found at 1 and the boolean at 2. */
  OK(QOX_ObjSize(dict, &size));
  CHECK(size == 1);
  OK(QOX_ObjFindObj(dict, "b", &list));
  OK(QOX_ObjSize(list, &size));
  CHECK(size == 3);
  OK(QOX_ObjGetAt(list, 1, &x));
  const uint8_t* bytes;
  OK(QOX_ObjGetBuffer(x, &bytes));
  OK(QOX_ObjSize(x, &size));
  /* The two UTF-8 bytes CE 91 are U+0391. Text beyond ASCII is stored as big-endian UTF-16 behind
     its mark FE FF, which makes 4 bytes. */
  CHECK(size == 4 && memcmp(bytes, "\xFE\xFF\x03\x91", 4) == 0);
  OK(QOX_ObjGetAt(list, 2, &x));
  OK(QOX_ObjGetType(x, &kind));
  CHECK(kind == QOX_ObjKindBool);
}

static void Equality(void) {
  /* Numbers are compared with a tolerance: 2 equals 2.005 but not 2.01. Kinds are not converted,
     so true differs from 1 and an empty array from an empty dictionary. The numbers stand in
     arrays because Json refuses bare values. */
  static const struct {
    const char *a, *b;
    bool equal;
  } cases[] = {
      {"[2]", "[2.005]", true},
      {"[2]", "[2.01]", false},
      {"[3]", "[3.0]", true},
      {"{\"x\": [1, \"y\"]}", "{\"x\": [1, \"y\"]}", true},
      {"{\"x\": 1}", "{\"y\": 1}", false},
      {"[1, 2]", "[1]", false},
      {"[true]", "[1]", false},
      {"[]", "{}", false},
  };
  bool equal;
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    const QOX_Obj a = Json(cases[i].a), b = Json(cases[i].b);
    OK(QOX_ObjIsEqualValue(a, b, &equal));
    if (equal != cases[i].equal) fprintf(stderr, "%s and %s\n", cases[i].a, cases[i].b);
    CHECK(equal == cases[i].equal);
    /* This asks for the same object and not for the same value. Each call of Json makes a new
       object, so the answer is no even for equal texts. */
    OK(QOX_ObjIsEqual(a, b, &equal));
    CHECK(!equal);
  }

  /* Objects that hold themselves end the comparison, but equal only what does the same. */
  QOX_Obj loop1 = Json("{}"), loop2 = Json("{}"), five = Json("{\"X\": 5}"), x;
  /* Json gives indirect objects, so the entry is a reference and a dictionary can hold itself. A
     comparison that did not remember the pairs it has met would not end. */
  OK(QOX_ObjPut(loop1, "X", loop1, &x));
  OK(QOX_ObjPut(loop2, "X", loop2, &x));
  OK(QOX_ObjIsEqualValue(loop1, loop2, &equal));
  CHECK(equal);
  OK(QOX_ObjIsEqualValue(five, loop1, &equal));
  CHECK(!equal);

  /* An entry more is a difference, also when its value was met before. */
  OK(QOX_ObjPut(loop1, "Y", loop1, &x));
  /* loop1 now has X and Y, loop2 only X. Looking at the values alone would find nothing but pairs
     that were met already. */
  OK(QOX_ObjIsEqualValue(loop1, loop2, &equal));
  CHECK(!equal);
}

static void Dictionaries(void) {
  QOX_Obj dict = Json("{\"b\": 2, \"a\": 1}"), x = NULL;
  QOX_DictIterator it, end;
  uint64_t size;
  const char* name;
  bool yes;

  /* A null put here counts in the size, which becomes 3, although a search for it gives a null
     handle. In a parsed text such an entry is left out instead. */
  OK(QOX_ObjPutNull(dict, "c"));
  OK(QOX_ObjFindObj(dict, "c", &x));
  CHECK(!x);
  OK(QOX_ObjSize(dict, &size));
  CHECK(size == 3);
  /* The name b is taken, so the first rename reports false without an error, and a is still there
     for the second one. */
  OK(QOX_ObjRename(dict, "a", "b", &yes));
  CHECK(!yes);
  OK(QOX_ObjRename(dict, "a", "z", &yes));
  CHECK(yes);

  OK(QOX_ObjGetDictIterator(dict, &it));
  OK(QOX_DictIteratorKey(it, &x));
  OK(QOX_ObjGetName(x, &name));
  /* With a renamed to z, b comes first whether the entries run by name or in the order of arrival. */
  CHECK(strcmp(name, "b") == 0);
  /* Erasing through an iterator uses it up. It reports no next entry although two remain, and a
     second erase with it is refused. */
  OK(QOX_ObjErase(dict, it));
  OK(QOX_DictIteratorHasNext(it, &yes));
  CHECK(!yes);
  FAILS(QOX_ObjErase(dict, it), "Please call HasNext to verify the iterator.");
  OK(QOX_DictIteratorDestroy(it));
  /* Searching for a missing key gives an iterator at the end, not a null one, and it must be
     destroyed like any other. */
  OK(QOX_ObjFind(dict, "b", &end));
  OK(QOX_DictIteratorHasNext(end, &yes));
  CHECK(!yes);
  OK(QOX_DictIteratorDestroy(end));

  /* Reset so that the last check of this group can show that the failed Get wrote nothing into it. */
  it = NULL;
  FAILS(QOX_ObjGet(dict, "b", &it), "The dictionary does not contain required key: b");
  FAILS(QOX_ObjGetNumber(dict, &(double){0}), "GetNumber() can't be invoked on Obj of this type.");
  FAILS(QOX_ObjGetAt(Json("[1]"), 1, &x), "Index is out of range");
  FAILS(QOX_ObjSize(NULL, &size), "The given handle is null");
  CHECK(!it);

  QOX_ObjSet other;
  QOX_Obj foreign;
  OK(QOX_ObjSetCreate(&other));
  OK(QOX_ObjSetCreateDict(other, &foreign));
  FAILS(QOX_ObjPut(dict, "d", foreign, &x), "Objects cannot belong to different documents");
  /* After the assignment each handle is still destroyed once, other here and set at the end of
     main. Values goes on using set. */
  OK(QOX_ObjSetAssign(set, &other));
  OK(QOX_ObjSetDestroy(other));
}

/* Each kind of value, put, inserted before the others and appended. */
static void Values(void) {
  const QOX_Matrix2D matrix = {1, 2, 3, 4, 5, 6};
  QOX_UString text = Greek();
  /* Both lists start with a 0, which shows where insertion at the front and appending put their
     items. reference is an indirect array, and direct is the 7 inside it, a value that already has
     a holder. */
  QOX_Obj dict = Json("{}"), first = Json("[0]"), last = Json("[0]"), x, direct, reference = Json("[7]"), expected, got;
  bool yes;
  OK(QOX_ObjGetAt(reference, 0, &direct));
/* Stores one value in three ways and compares the three results. The kind is pasted into the
   function names, and an empty kind gives the variants that take an object. Array, Dict and Null
   take no value and cannot go through the macro, so they follow it by hand. */
#define EACH(kind, ...)                                      \
  OK(QOX_ObjPut##kind(dict, #kind, __VA_ARGS__, &x));        \
  OK(QOX_ObjInsert##kind(first, 0, __VA_ARGS__, &expected)); \
  OK(QOX_ObjPushBack##kind(last, __VA_ARGS__, &got));        \
  OK(QOX_ObjIsEqualValue(x, expected, &yes));                \
  CHECK(yes);                                                \
  OK(QOX_ObjIsEqualValue(x, got, &yes));                     \
  CHECK(yes)
  EACH(Name, "N");
  EACH(Bool, true);
  EACH(Number, 2.5);
  EACH(String, "bytes");
  EACH(StringWithSize, "a\0b", 3);
  EACH(Text, text);
  EACH(, reference);
  EACH(, direct);
  EACH(Rect, 1, 2, 3, 4);
  EACH(Matrix, matrix);
#undef EACH
  OK(QOX_ObjPutArray(dict, "Array", &x));
  OK(QOX_ObjInsertArray(first, 0, &x));
  OK(QOX_ObjPushBackArray(last, &x));
  OK(QOX_ObjPutDict(dict, "Dict", &x));
  OK(QOX_ObjInsertDict(first, 0, &x));
  OK(QOX_ObjPushBackDict(last, &x));
  /* An index past the end is accepted both for inserting and for erasing, whereas reading at such
     an index is refused. */
  OK(QOX_ObjInsertNull(first, 99, &x));
  OK(QOX_ObjPushBackNull(last, &x));
  OK(QOX_ObjEraseAt(first, 99));
  /* What the appended list must hold, in the order of the calls above. JSON has no names, and its
     nulls are dropped, so the 1 at index 1 and the final 0 at index 13 only keep the places, and
     the calls below replace them. */
  const QOX_Obj same = Json(
      "[0, 1, true, 2.5, \"bytes\", \"a\\u0000b\", \"\xCE\x91\xCE\xA9\", [7], 7, [1, 2, 3, 4], [1, 2, 3, 4, 5, 6], [], "
      "{}, 0]");
  OK(QOX_ObjEraseAt(same, 1));
  OK(QOX_ObjInsertName(same, 1, "N", &x));
  OK(QOX_ObjEraseAt(same, 13));
  OK(QOX_ObjPushBackNull(same, &x));
  OK(QOX_ObjIsEqualValue(last, same, &yes));
  CHECK(yes);
  QOX_UStringDestroy(text);
}

/* The result points into the caller's buffer and is good only until that buffer is filled again.
   The length leaves out the closing zero. */
static QOX_ByteString Key(int number, char* buffer) {
  sprintf(buffer, "key %d", number);
  return (QOX_ByteString){(const uint8_t*)buffer, (uint32_t)strlen(buffer)};
}

/* A thousand keys in disorder, of which every third is erased. */
static void Trees(void) {
  enum { count = 1000 };
  QOX_SDFDoc doc;
  QOX_NameTree names = NULL, again;
  QOX_NumberTree numbers;
  QOX_Obj value, x;
  QOX_DictIterator it, other;
  char buffer[16];
  double number;
  bool more;

  OK(QOX_SDFDocCreate(&doc));
  OK(QOX_NameTreeFind(doc, "Dests", &names));
  CHECK(!names);
  OK(QOX_NameTreeCreate(doc, "Dests", &names));
  OK(QOX_NameTreeFind(doc, "Dests", &again));
  CHECK(names == again);
  OK(QOX_SDFDocCreateIndirectDict(doc, &value));
  OK(QOX_NumberTreeCreate(value, &numbers));
  for (int i = 0; i < count; ++i) {
    /* 7 and 1000 have no common factor, so each key from -10 to 989 comes exactly once, out of
       order: -10, -3, 4 and so on, and -9 only at i = 143, as 1001 % 1000 is 1. */
    const int key = i * 7 % count - 10;
    OK(QOX_SDFDocCreateIndirectNumber(doc, key, &value));
    /* Both trees get the same indirect object, so that lookups in the two can later be compared by
       handle. */
    OK(QOX_NameTreePut(names, Key(key, buffer), value));
    OK(QOX_NumberTreePut(numbers, key, value));
  }
  /* Erases -10, -7 and so on up to 989, by key in one tree and through an iterator in the other. */
  for (int key = -10; key < count - 10; key += 3) {
    OK(QOX_NameTreeEraseKey(names, Key(key, buffer)));
    OK(QOX_NumberTreeGetIterator(numbers, key, &it));
    OK(QOX_NumberTreeErase(numbers, it));
    OK(QOX_DictIteratorDestroy(it));
  }
  for (int key = -10; key < count - 10; ++key) {
    OK(QOX_NameTreeGetValue(names, Key(key, buffer), &x));
    OK(QOX_NumberTreeGetValue(numbers, key, &value));
    /* A missing key gives null from both trees, so the handles agree there too. Null must come
       just for the erased keys: -10 gives 0 % 3 and is gone, -9 gives 1 % 3 and is there. */
    CHECK(x == value && !x == ((key + 10) % 3 == 0));
  }
  int found = 0;
  /* One below the lowest possible key, so the first comparison holds. The strict order then also
     rules out duplicates. */
  double previous = -11;
  OK(QOX_NumberTreeGetIteratorBegin(numbers, &it));
  /* A null exception means success, so more is read only after it has been written. A failing call
     ends the loop. */
  while (!QOX_DictIteratorHasNext(it, &more) && more) {
    OK(QOX_DictIteratorKey(it, &x));
    OK(QOX_ObjGetNumber(x, &number));
    CHECK(number > previous);
    previous = number;
    ++found;
    OK(QOX_DictIteratorNext(it));
  }
  /* From -10 to 989 in steps of 3 there are 999 / 3 + 1 = 334 erased keys, which leaves 666. */
  CHECK(found == count - 334);
  /* Stepping on from the end is allowed. Only reading a key there is refused. */
  OK(QOX_DictIteratorNext(it));
  FAILS(QOX_DictIteratorKey(it, &x), "Dereferencing NULL Name/NumberTreeIterator");
  OK(QOX_NameTreeGetIteratorBegin(names, &other));
  FAILS(QOX_DictIteratorAssign(it, &other), "Iterator types do not match.");
  OK(QOX_DictIteratorDestroy(other));
  OK(QOX_DictIteratorDestroy(it));

  /* A value that another container holds is copied. */
  OK(QOX_ObjPutDict(numbers, "Held", &value));
  /* Key 0 survived the erasing, as 10 % 3 is 1, so this put meets an existing entry. The erase
     that follows must leave no value for it, neither the old nor the new. */
  OK(QOX_NameTreePut(names, Key(0, buffer), value));
  OK(QOX_NameTreeGetIterator(names, Key(0, buffer), &it));
  OK(QOX_NameTreeErase(names, it));
  OK(QOX_DictIteratorHasNext(it, &more));
  CHECK(!more);
  OK(QOX_DictIteratorDestroy(it));
  OK(QOX_NumberTreeEraseKey(numbers, -9));
  OK(QOX_NameTreeGetValue(names, Key(0, buffer), &x));
  OK(QOX_NumberTreeGetValue(numbers, -9, &value));
  CHECK(!x && !value);
  OK(QOX_SDFDocDestroy(doc));
}

/* SaveAndOpen works on documents of its own and runs before the set is created. The other tests,
   apart from Trees, need the set. */
int main(int argc, char** argv) {
  SaveAndOpen(argc > 1 ? argv[1] : NULL);
  OK(QOX_ObjSetCreate(&set));
  Kinds();
  Streams();
  JsonTexts();
  Equality();
  Dictionaries();
  Values();
  Trees();
  OK(QOX_ObjSetDestroy(set));
  return failures != 0;
}

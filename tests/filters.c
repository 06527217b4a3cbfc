/* Filters as a C programmer uses them: in memory, in files, and over a stream of his own. */
#define _POSIX_C_SOURCE 200809L
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

#include "lumosa/QOX_FilterReader.h"
#include "lumosa/QOX_FilterWriter.h"
#include "lumosa/QOX_Obj.h"
#include "sample.h"

/* A stream of the client: it reads and writes in small pieces and notes its calls. */
typedef struct {
  char data[8000];
  /* The position may move freely between 0 and size; Read counts on it not being past the end. */
  int64_t size, position;
  /* The most bytes that one call of Read gives or one call of Write accepts. With 0, a write of
     one byte or more fails. */
  uint64_t piece;
  /* Names of the calls in order, each followed by a space, so that a test can compare the whole
     sequence as one string. */
  char calls[400];
  /* Counts the calls of Destroy. One Client serves several filters in turn, so the number goes on
     rising and shows just when each filter lets go of its stream. */
  int destroyed;
} Client;

/* Once the log is full, further names are cut off; one byte is kept for the ending zero. */
static void Note(Client* c, const char* call) { strncat(c->calls, call, sizeof c->calls - strlen(c->calls) - 1); }

static int32_t Seek(void* stream, int32_t offset, int32_t origin) {
  Client* c = stream;
  Note(c, "seek ");
  /* An offset from the end is added to the size, so -4 stands before the last four bytes. */
  c->position = offset + (origin == QOX_FILTER_BEGIN ? 0 : origin == QOX_FILTER_CURRENT ? c->position : c->size);
  return 0;
}
static int64_t Tell(void* stream) { return ((Client*)stream)->position; }
/* Only the size changes; the position stays where it was. The result is the new size, which
   QOX_FilterTruncate hands on to its caller. */
static int64_t Truncate(void* stream, int64_t size) { return ((Client*)stream)->size = size; }
static int32_t Flush(void* stream) {
  Note(stream, "flush ");
  return 0;
}
/* Returns bytes, at most piece of them and no more than are left: asked for 500 with a piece of
   100 it gives 100, and at the end 0. A caller must therefore ask again until it has enough. */
static uint64_t Read(void* to, uint64_t size, uint64_t count, void* stream) {
  Client* c = stream;
  const uint64_t rest = c->size - c->position;
  uint64_t n = size * count < c->piece ? size * count : c->piece;
  if (n > rest) n = rest;
  memcpy(to, c->data + c->position, n);
  c->position += n;
  return n;
}
static uint64_t Write(const void* from, uint64_t size, uint64_t count, void* stream) {
  Client* c = stream;
  char call[40];
  /* Notes the count and not the bytes, and does so before the size is checked, so refused writes
     are in the log too. */
  snprintf(call, sizeof call, "write%d ", (int)count);
  Note(c, call);
  /* All or nothing: a write larger than piece stores no byte and returns 0, which the filter has
     to report as an error. */
  if (size * count > c->piece) return 0;
  memcpy(c->data + c->position, from, size * count);
  c->position += size * count;
  /* Writing over old bytes keeps the size; only a write past the end extends it. */
  if (c->position > c->size) c->size = c->position;
  return size * count;
}
static void Destroy(void* stream) { ++((Client*)stream)->destroyed; }

static const QOX_FilterCallbacks kCallbacks = {Seek, Tell, Truncate, Flush, Read, Write, NULL, Destroy};

/* The filter calls Destroy on the client when it goes, but the Client itself lives on the stack of
   the test and can be opened again. */
static QOX_Filter Open(Client* client, uint32_t mode) {
  QOX_Filter filter = NULL;
  CHECK(!QOX_FilterCreateCustomWithStruct(mode, client, &kCallbacks, &filter));
  return filter;
}

static void Writing(void) {
  /* What the calls below write, 65 bytes in all. That is one more than the 64 bytes the memory
     filter starts with, so it has to grow on the way. */
  static const char expected[] = "-5 65535 -2147483648 4294967295 -9 18446744073709551615 text\nBUF\r";
  QOX_Filter memory, copy;
  QOX_FilterWriter writer;
  QOX_FilterReader reader;
  uint64_t n;
  uint8_t* bytes;
  char text[100] = "";
  int32_t byte;

  /* Asked for 10 bytes, the filter makes room for 64. */
  CHECK(!QOX_FilterCreateMemoryFilter(10, false, &memory) && !QOX_FilterSize(memory, &n) && n == 64);
  CHECK(!QOX_FilterWriterCreate(NULL, &writer));
  /* A writer may be made without a filter, but then both writing and counting fail until one is
     attached. */
  FAILS(QOX_FilterWriterWriteUChar(writer, 'x'), "Output stream is corrupt");
  FAILS(QOX_FilterWriterCount(writer, &n), "The writer has no filter");
  CHECK(!QOX_FilterWriterAttachFilter(writer, memory));
  /* Numbers are written as decimal text with nothing between them, so the spaces are written
     separately. The values lie at the limits of their types, where a wrong width or sign would
     show. */
  CHECK(!QOX_FilterWriterWriteInt16(writer, -5) && !QOX_FilterWriterWriteUChar(writer, ' '));
  CHECK(!QOX_FilterWriterWriteUInt16(writer, 65535) && !QOX_FilterWriterWriteUChar(writer, ' '));
  CHECK(!QOX_FilterWriterWriteInt32(writer, INT32_MIN) && !QOX_FilterWriterWriteUChar(writer, ' '));
  CHECK(!QOX_FilterWriterWriteUInt32(writer, UINT32_MAX) && !QOX_FilterWriterWriteUChar(writer, ' '));
  CHECK(!QOX_FilterWriterWriteInt64(writer, -9) && !QOX_FilterWriterWriteUChar(writer, ' '));
  CHECK(!QOX_FilterWriterWriteUInt64(writer, UINT64_MAX) && !QOX_FilterWriterWriteString(writer, " te"));
  /* The line end is the character given, and a null string adds nothing, in WriteString as in
     WriteLine. */
  CHECK(!QOX_FilterWriterWriteLine(writer, "xt", '\n') && !QOX_FilterWriterWriteString(writer, NULL));
  CHECK(!QOX_FilterWriterWriteBuffer(writer, "BUF", 3, &n) && n == 3 && !QOX_FilterWriterWriteLine(writer, NULL, '\r'));
  CHECK(!QOX_FilterWriterCount(writer, &n) && n == strlen(expected));

  /* The filter was made for writing; turned into an input, it gives back the same bytes from the
     start. */
  CHECK(!QOX_FilterMemoryFilterSetAsInputFilter(memory) && !QOX_FilterMemoryFilterGetBuffer(memory, &bytes));
  CHECK(memcmp(bytes, expected, n) == 0);
  CHECK(!QOX_FilterReaderCreate(memory, &reader));
  /* Peek leaves the byte in place, so Get returns the same one. */
  CHECK(!QOX_FilterReaderPeek(reader, &byte) && byte == '-' && !QOX_FilterReaderGet(reader, &byte) && byte == '-');
  CHECK(!QOX_FilterReaderAttachFilter(reader, memory)); /* forgets what was read */
  CHECK(!QOX_FilterReaderRead(reader, text, 10, &n) && n == 10 && strncmp(text, expected, 10) == 0);

  int64_t position;
  CHECK(!QOX_FilterReaderTell(reader, &position) && position == 10);
  /* Tell follows the place in the stream, but the count begins again after a seek. */
  CHECK(!QOX_FilterReaderSeek(reader, -4, QOX_FILTER_END) && !QOX_FilterReaderCount(reader, &n) && n == 0);
  /* Only four bytes are left, so a read of ten succeeds with n = 4. */
  CHECK(!QOX_FilterReaderRead(reader, text, 10, &n) && n == 4 && strncmp(text, "BUF\r", 4) == 0);
  /* The end gives -1, and gives it again when asked again. */
  CHECK(!QOX_FilterReaderGet(reader, &byte) && byte == -1 && !QOX_FilterReaderGet(reader, &byte) && byte == -1);
  FAILS(QOX_FilterReaderSeek(reader, 0, 7), "Invalid Seek Reference.");

  /* WriteFilter copies from where the reader stands, so the reader goes back to the start first. */
  CHECK(!QOX_FilterReaderSeek(reader, 0, QOX_FILTER_BEGIN) && !QOX_FilterCreateMemoryFilter(0, false, &copy));
  CHECK(!QOX_FilterWriterAttachFilter(writer, copy) && !QOX_FilterWriterWriteFilter(writer, reader));
  CHECK(!QOX_FilterWriterTell(writer, &position) && position == (int64_t)strlen(expected));
  CHECK(!QOX_FilterWriterFlushAll(writer) && !QOX_FilterReaderFlushAll(reader) && !QOX_FilterReaderFlush(reader));
  /* The writer and the reader do not own their filters, which are destroyed one by one afterwards. */
  CHECK(!QOX_FilterWriterDestroy(writer) && !QOX_FilterReaderDestroy(reader));
  CHECK(!QOX_FilterMemoryFilterReset(copy) && !QOX_FilterCount(copy, &n) && n == 0);
  CHECK(!QOX_FilterDestroy(copy) && !QOX_FilterDestroy(memory) && !QOX_FilterDestroy(NULL));
}

static void Chains(void) {
  /* The bytes go from the writer through flate and ascii into memory; each filter holds the next
     one. */
  QOX_Filter memory, ascii, flate, other;
  QOX_FilterWriter writer;
  const char* name;
  uint64_t n;
  uint8_t* bytes;
  bool yes;

  CHECK(!QOX_FilterCreateMemoryFilter(0, false, &memory));
  CHECK(!QOX_FilterCreateASCII85Encode(memory, 72, 256, &ascii));
  CHECK(!QOX_FilterCreateFlateEncode(NULL, 12, 256, &flate) && !QOX_FilterAttachFilter(flate, ascii));
  CHECK(!QOX_FilterGetName(ascii, &name) && strcmp(name, "ASCII85Encode") == 0);
  CHECK(!QOX_FilterGetDecodeName(flate, &name) && strcmp(name, "FlateDecode") == 0);
  CHECK(!QOX_FilterGetAttachedFilter(flate, &other) && other == ascii);
  /* Attaching the filter that is already there must not destroy it. The attached filter is the
     next in the chain, the source filter the last, hence ascii above and memory here. */
  CHECK(!QOX_FilterAttachFilter(flate, ascii) && !QOX_FilterGetSourceFilter(flate, &other) && other == memory);
  CHECK(!QOX_FilterIsInputFilter(flate, &yes) && !yes && !QOX_FilterCanSeek(flate, &yes) && !yes);
  FAILS(QOX_FilterSeek(flate, 0, QOX_FILTER_BEGIN), "Seek is not supported by this filter");
  FAILS(QOX_FilterCreateInputIterator(ascii, &other),
        "CreateInputIterator() is not supported by this filter (\"ASCII85Encode\")");

  CHECK(!QOX_FilterWriterCreate(flate, &writer) && !QOX_FilterWriterWriteString(writer, "hello"));
  /* The writer first hands its bytes to flate; then FlushAll makes the filters of the chain
     finish, down to memory. Before that the end mark of ASCII85 is not there. */
  CHECK(!QOX_FilterWriterFlush(writer) && !QOX_FilterFlushAll(flate));
  CHECK(!QOX_FilterCount(memory, &n) && !QOX_FilterMemoryFilterGetBuffer(memory, &bytes));
  CHECK(n > 5 && memcmp(bytes + n - 2, "~>", 2) == 0);

  /* Without its sink, an encoder fails where it would write. */
  CHECK(!QOX_FilterReleaseAttachedFilter(ascii, &other) && other == memory);
  /* A released filter belongs to the caller again, and a second release finds nothing and gives
     null. From here on each of the three has to be destroyed on its own. */
  CHECK(!QOX_FilterReleaseAttachedFilter(flate, &other) && other == ascii);
  CHECK(!QOX_FilterReleaseAttachedFilter(flate, &other) && !other);
  CHECK(!QOX_FilterDestroy(flate) && !QOX_FilterCreateFlateEncode(NULL, -1, 16, &flate));
  /* Writing succeeds because the bytes are still held back; the missing sink is noticed only at
     the flush. */
  CHECK(!QOX_FilterWriterAttachFilter(writer, flate) && !QOX_FilterWriterWriteString(writer, "hello"));
  FAILS(QOX_FilterWriterFlush(writer), "The attached stream is corrupt");
  CHECK(!QOX_FilterWriterDestroy(writer));
  CHECK(!QOX_FilterDestroy(flate) && !QOX_FilterDestroy(ascii) && !QOX_FilterDestroy(memory));
}

static void Streams(void) {
  /* Sets of callbacks that cannot work and must be refused at creation. The client is NULL, so a
     filter that called one of them would crash. */
  static const struct {
    uint32_t mode;
    QOX_FilterCallbacks callbacks;
    const char* message;
  } cases[] = {
      {QOX_FILTER_READ, {.write = Write}, "An input stream needs a callback that reads"},
      {QOX_FILTER_WRITE, {.read = Read}, "An output stream needs a callback that writes"},
      {QOX_FILTER_READ,
       {.read = Read, .seek = Seek},
       "A stream that can be positioned needs a callback that tells where it stands"},
  };
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    QOX_Filter filter;
    FAILS(QOX_FilterCreateCustomWithStruct(cases[i].mode, NULL, &cases[i].callbacks, &filter), cases[i].message);
  }
}

/* Returns a new string that the caller destroys. */
static QOX_UString Path(const char* folder, const char* name) {
  char path[400];
  snprintf(path, sizeof path, "%s/%s", folder, name);
  return String(path);
}

static void Files(void) {
  /* An array and not a pointer to a literal, because mkdtemp writes the final name into it. */
  char folder[] = "/tmp/filters-XXXXXX";
  CHECK(mkdtemp(folder));
  const QOX_UString source = Path(folder, "source"), target = Path(folder, "target");
  /* The detour names the same file as source in another spelling, for the comparison of paths
     below. */
  const QOX_UString detour = Path(folder, "./source"), missing = Path(folder, "missing"), empty = String("");
  QOX_Filter memory, file, twin;
  QOX_UString path;
  uint8_t* bytes;
  uint64_t n;
  int64_t position;
  bool yes;

  CHECK(!QOX_FilterCreateMemoryFilter(300, true, &memory) && !QOX_FilterMemoryFilterGetBuffer(memory, &bytes));
  /* Byte i is i modulo 256, so its value tells where a piece of the file came from. */
  for (int i = 0; i < 300; ++i) bytes[i] = (uint8_t)i;
  /* Writing to a file reads the filter but puts its position back, here to 0 and below to 100. */
  CHECK(!QOX_FilterWriteToFile(memory, source, false) && !QOX_FilterTell(memory, &position) && position == 0);

  CHECK(!QOX_FilterCreateMappedFileFromUString(source, &file) && !QOX_FilterMappedFileFileSize(file, &n) && n == 300);
  CHECK(!QOX_FilterSeek(file, 100, QOX_FILTER_BEGIN));
  /* Each call writes from the position to the end, 200 bytes. The first starts the file and the
     second appends to it, hence the 400 bytes below. */
  CHECK(!QOX_FilterWriteToFile(file, target, false) && !QOX_FilterWriteToFile(file, target, true));
  CHECK(!QOX_FilterTell(file, &position) && position == 100);
  CHECK(!QOX_FilterGetFilePath(file, &path) && !QOX_PathCompare(path, source, &yes) && yes);
  CHECK(!QOX_UStringDestroy(path));

  CHECK(!QOX_FilterCreateMappedFileFromUString(target, &twin) && !QOX_FilterMappedFileFileSize(twin, &n) && n == 400);
  /* At 200 the second copy begins, and its first byte is 100, where the source was read from. The
     length of 7 makes the stream end after seven bytes, though the file goes on. */
  CHECK(!QOX_FilterSeek(twin, 200, QOX_FILTER_BEGIN) && !QOX_FilterSetStreamLength(twin, 7));
  CHECK(!QOX_FilterSize(twin, &n) && n == 7 && !QOX_FilterBegin(twin, &bytes) && bytes[0] == 100);
  CHECK(!QOX_FilterConsume(twin, 7) && !QOX_FilterSize(twin, &n) && n == 0);
  /* Going back to a count of 1 reports the 7 bytes consumed before the call. */
  CHECK(!QOX_FilterSetCount(twin, 1, &n) && n == 7);
  CHECK(!QOX_FilterMappedFileCompare(file, twin, &yes) && !yes && !QOX_FilterMappedFileCompare(file, file, &yes) &&
        yes);

  const QOX_Exception error = QOX_FilterMappedFileCompare(file, memory, &yes);
  /* The failed comparison leaves yes as the last good one set it, true. */
  CHECK(strcmp(QOX_GetMessage(error), "The second filter is not a MappedFile") == 0 && yes);
  CHECK(strcmp(QOX_GetFunction(error), "QOX_FilterMappedFileCompare") == 0);
  CHECK(strcmp(QOX_GetCondExpr(error), "temp2!=0") == 0);
  FAILS(QOX_FilterMappedFileFileSize(memory, &n), "This filter is not a MappedFile");
  FAILS(QOX_FilterMemoryFilterReset(file), "This filter is not a MemoryFilter");
  /* A failed creation must not touch the variable: memory still holds the old filter, which is
     destroyed below. */
  CHECK(QOX_FilterCreateMappedFileFromUString(missing, &memory) && memory);

  /* Files are compared, not spellings: source and detour are equal, while a missing file does not
     even equal itself. Two empty paths are equal. */
  const struct {
    QOX_UString a, b;
    bool equal;
  } pairs[] = {{empty, empty, true},
               {empty, source, false},
               {missing, missing, false},
               {source, target, false},
               {source, detour, true}};
  for (size_t i = 0; i < sizeof pairs / sizeof *pairs; ++i)
    CHECK(!QOX_PathCompare(pairs[i].a, pairs[i].b, &yes) && yes == pairs[i].equal);

  CHECK(!QOX_FilterDestroy(file) && !QOX_FilterDestroy(twin) && !QOX_FilterDestroy(memory));
  const QOX_UString strings[] = {source, target, detour, missing, empty};
  for (size_t i = 0; i < sizeof strings / sizeof *strings; ++i) QOX_UStringDestroy(strings[i]);
  char command[60];
  snprintf(command, sizeof command, "rm -r %s", folder);
  CHECK(system(command) == 0);
}

static void ClientStreams(void) {
  Client client = {.piece = 100};
  QOX_Filter filter, iterator, sink;
  QOX_FilterWriter writer;
  QOX_FilterReader reader;
  char text[3000], back[3000];
  uint64_t n;
  int64_t size;
  bool yes;
  /* The pattern repeats every 251 bytes, which fits neither blocks of 1024 nor pieces of 100, so a
     block that is lost or out of place shows up. */
  for (size_t i = 0; i < sizeof text; ++i) text[i] = (char)(i % 251);

  /* Write refuses more than this at once, so it must be no smaller than the blocks of 1024 the
     filter sends. */
  client.piece = 1024;
  filter = Open(&client, QOX_FILTER_WRITE);
  CHECK(!QOX_FilterWriterCreate(filter, &writer) && !QOX_FilterWriterWriteBuffer(writer, text, 2500, &n));
  /* 2500 bytes go out as 1024, 1024 and the remaining 452 at the flush, with no seek in between. */
  CHECK(!QOX_FilterWriterFlush(writer) && strcmp(client.calls, "write1024 write1024 write452 flush ") == 0);
  CHECK(!QOX_FilterWriterSeek(writer, 10, QOX_FILTER_BEGIN) && !QOX_FilterWriterWriteString(writer, "ten"));
  /* The three bytes replace old ones in the middle, so the size remains 2500. */
  CHECK(!QOX_FilterWriterFlush(writer) && client.size == 2500 && memcmp(client.data + 10, "ten", 3) == 0);
  /* A stream that is only written cannot be iterated. */
  CHECK(QOX_FilterCreateInputIterator(filter, &iterator));
  CHECK(!QOX_FilterTruncate(filter, 2000, &size) && size == 2000 && client.destroyed == 0);
  /* From now on the stream takes nothing. A single byte still fits into the buffer, so the error
     comes with the flush. */
  client.piece = 0;
  CHECK(!QOX_FilterWriterWriteUChar(writer, 'x'));
  FAILS(QOX_FilterWriterFlush(writer), "Error writing to the file");
  CHECK(!QOX_FilterWriterDestroy(writer) && !QOX_FilterDestroy(filter) && client.destroyed == 1);

  /* Two readers take turns, though the stream gives little at a time. */
  client.piece = 100;
  filter = Open(&client, QOX_FILTER_READ);
  CHECK(!QOX_FilterCanSeek(filter, &yes) && yes && !QOX_FilterCreateInputIterator(filter, &iterator));
  /* One call of Read gives 100 bytes at most, so the filter has to call it several times to fill
     500. */
  CHECK(!QOX_FilterReaderCreate(filter, &reader) && !QOX_FilterReaderRead(reader, back, 500, &n) && n == 500);
  CHECK(!QOX_FilterReaderDestroy(reader) && !QOX_FilterReaderCreate(iterator, &reader));
  /* The iterator starts at byte 0 though the first reader has moved the shared stream on. It gets
     the 2000 bytes left after the truncation, which are fewer than it asked for. */
  CHECK(!QOX_FilterReaderRead(reader, back, sizeof back, &n) && n == 2000 && memcmp(back, client.data, n) == 0);
  /* The filter and its iterator share the client, so the stream is destroyed only when both are
     gone. */
  CHECK(!QOX_FilterReaderDestroy(reader) && !QOX_FilterDestroy(iterator) && client.destroyed == 1);
  CHECK(!QOX_FilterDestroy(filter) && client.destroyed == 2);

  /* What is taken over dies with its new owner, and when the call fails. */
  CHECK(!QOX_FilterCreateASCII85Encode(Open(&client, QOX_FILTER_APPEND), 72, 256, &sink));
  CHECK(!QOX_FilterDestroy(sink) && client.destroyed == 3);
  CHECK(QOX_FilterAttachFilter(NULL, Open(&client, QOX_FILTER_WRITE)) && client.destroyed == 4);

  /* With Read as the only callback the stream cannot be positioned, truncation gives 0, and the
     end goes unnoticed: destroyed stays at 4. */
  CHECK(!QOX_FilterCreateCustom(QOX_FILTER_READ, &client, NULL, NULL, NULL, Read, NULL, NULL, NULL, &filter));
  CHECK(!QOX_FilterCanSeek(filter, &yes) && !yes && !QOX_FilterTruncate(filter, 5, &size) && size == 0);
  CHECK(!QOX_FilterDestroy(filter) && client.destroyed == 4);
}

/* A document that is read from one stream of the client and saved into another. */
static void Documents(void) {
  /* The broken client has no bytes at all and so cannot be a document. */
  Client in = {.piece = 100}, out = {.piece = 1024}, broken = {.piece = 100};
  QOX_SDFDoc doc = NewDocument();
  QOX_Obj trailer, root;
  QOX_Filter filter;
  const uint8_t* data;
  uint64_t size;

  OK(QOX_SDFDocSaveMemory(doc, &data, &size, QOX_SDFDocSaveCompatible, NULL, "%PDF-1.7"));
  CHECK(size < sizeof in.data);
  /* Copied before the document is destroyed, since the saved bytes are not freed here and may go
     with it. */
  memcpy(in.data, data, size);
  in.size = (int64_t)size;
  OK(QOX_SDFDocDestroy(doc));

  /* The document takes over the filter and destroys it with itself, hence in.destroyed is 1 only
     after the document is gone. */
  OK(QOX_SDFDocCreateFromFilter(Open(&in, QOX_FILTER_READ), &doc));
  OK(QOX_SDFDocGetTrailer(doc, &trailer));
  CHECK(!QOX_ObjFindObj(trailer, "Root", &root) && !QOX_ObjSize(root, &size) && size == 3);
  filter = Open(&out, QOX_FILTER_WRITE);
  OK(QOX_SDFDocSaveStream(doc, filter, QOX_SDFDocSaveCompatible, "%PDF-1.7"));
  /* Saving does not take over the filter, unlike opening, so it is destroyed here. */
  OK(QOX_FilterDestroy(filter));
  OK(QOX_SDFDocSaveMemory(doc, &data, &size, QOX_SDFDocSaveCompatible, NULL, "%PDF-1.7"));
  /* Saving the same document to a stream and to memory must give the same bytes. */
  CHECK(out.destroyed == 1 && (uint64_t)out.size == size && memcmp(out.data, data, size) == 0);
  OK(QOX_SDFDocDestroy(doc));
  CHECK(in.destroyed == 1);

  /* Cleared, since the old document is gone and the next check wants to see that a failed opening
     leaves no new one behind. */
  doc = NULL;
  CHECK(QOX_SDFDocCreateFromFilter(Open(&broken, QOX_FILTER_READ), &doc) && !doc && broken.destroyed == 1);
}

int main(void) {
  Writing();
  Chains();
  Streams();
  Files();
  ClientStreams();
  Documents();
  return failures != 0;
}

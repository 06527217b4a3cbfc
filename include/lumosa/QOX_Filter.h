/* Filters: every stream of bytes that the library reads or writes, and every codec between them.
 *
 * A filter is either an input filter, which is read, or an output filter, which is written. Filters form chains: an
 * encoder owns the filter that it writes to, its attached filter. Read and write them with QOX_FilterReader.h and
 * QOX_FilterWriter.h, or window by window:
 *
 *   for (QOX_FilterSize(filter, &size); size; QOX_FilterSize(filter, &size)) {
 *     QOX_FilterBegin(filter, &bytes);
 *     ...                                 the window: `size` bytes to read, or room for as many
 *     QOX_FilterConsume(filter, used);
 *   }
 *
 * The caller owns the filters that functions create, unless he hands them on. A function that takes a filter over owns
 * it from the call on, even when it fails. A filter and its chain serve one thread at a time.
 */
#ifndef QOX_FILTER_H
#define QOX_FILTER_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* What an offset counts from. */
enum QOX_FilterOrigin { QOX_FILTER_BEGIN = 0, QOX_FILTER_CURRENT = 1, QOX_FILTER_END = 2 };

/* Creation */

/* An encoder that writes what it gets to the sink as base-85 text. The sink is taken over; it may be null when the
 * encoder only tells how a stream of a document is to be stored. A line gets one character more than the width.
 * QOX_FilterFlush ends the text. */
QOX_Exception QOX_FilterCreateASCII85Encode(QOX_Filter sink, uint32_t line_width, uint64_t buffer_size,
                                            QOX_Filter* result);

/* The same for zlib data. The level goes from 0, no compression, to 9; a negative one stands for the library's default,
 * see QOX_LumosaSetDefaultFlateCompressionLevel. */
QOX_Exception QOX_FilterCreateFlateEncode(QOX_Filter sink, int32_t level, uint64_t buffer_size, QOX_Filter* result);

/* An input filter over a file. */
QOX_Exception QOX_FilterCreateMappedFileFromUString(QOX_UString path, QOX_Filter* result);

/* A stream in memory. An output filter grows as it is written, from room for `buffer_size` bytes on, at least 64; an
 * input filter delivers so many bytes, which the caller puts in through QOX_FilterMemoryFilterGetBuffer. */
QOX_Exception QOX_FilterCreateMemoryFilter(uint64_t buffer_size, bool is_input, QOX_Filter* result);

/* Input filters that give the pixels of an image: 8 bits a component, rows from the top without padding, whatever the
 * image is made of. With A, each pixel ends with its opacity, which the masks of the image tell; `clear_hidden` makes
 * those black that can't be seen. The image is a QOX_Image, or the object of one. */
QOX_Exception QOX_FilterCreateImage2RGB(QOX_Image image, QOX_Filter* result);
QOX_Exception QOX_FilterCreateImage2RGBFromObj(QOX_Obj image, QOX_Filter* result);
QOX_Exception QOX_FilterCreateImage2RGBA(QOX_Image image, bool clear_hidden, QOX_Filter* result);
QOX_Exception QOX_FilterCreateImage2RGBAFromObj(QOX_Obj image, bool clear_hidden, QOX_Filter* result);
/* The same for elements, also for images that are written into the content. Their soft masks don't count. The filter is
 * good as long as the element. */
QOX_Exception QOX_FilterCreateImage2RGBFromElement(QOX_Element image, QOX_Filter* result);
QOX_Exception QOX_FilterCreateImage2RGBAFromElement(QOX_Element image, bool clear_hidden, QOX_Filter* result);

/* A stream of the client's own, made of callbacks. They are called on the thread that uses the filter, while it does,
 * and all get the client's `stream` back.
 *
 * An input filter needs `read`, an output filter `write`, a stream that can be positioned `seek` and `tell`; the other
 * callbacks may be null. Documents are only opened from streams that can be positioned. */

/* Goes to an offset from an origin of QOX_FilterOrigin. 0: done. Places that 32 bits can't tell are reached in steps.
 */
typedef int32_t (*QOX_FilterSeekProc)(void* stream, int32_t offset, int32_t origin);
/* Where the stream stands. */
typedef int64_t (*QOX_FilterTellProc)(void* stream);
/* Cuts or extends the stream; QOX_FilterTruncate returns what this does. */
typedef int64_t (*QOX_FilterTruncateProc)(void* stream, int64_t new_size);
/* Called when the filter is flushed, after the last `write`. What it returns is ignored. */
typedef int32_t (*QOX_FilterFlushProc)(void* stream);
/* Reads up to size * count bytes and returns their number, 0 at the end. The size is always 1. */
typedef uint64_t (*QOX_FilterReadProc)(void* to, uint64_t size, uint64_t count, void* stream);
/* Writes size * count bytes and returns their number. Fewer are an error. */
typedef uint64_t (*QOX_FilterWriteProc)(const void* from, uint64_t size, uint64_t count, void* stream);
/* A new input filter over the same data, which the library owns, or null. Without one, the library reads through the
 * stream itself, which several readers then use in turns. */
typedef QOX_Filter (*QOX_FilterCreateInputIteratorProc)(void* stream);
/* Called once, when the filter and the input iterators that share its stream are destroyed: the last use of it. */
typedef void (*QOX_FilterDestroyProc)(void* stream);

typedef struct {
  QOX_FilterSeekProc seek;
  QOX_FilterTellProc tell;
  QOX_FilterTruncateProc truncate;
  QOX_FilterFlushProc flush;
  QOX_FilterReadProc read;
  QOX_FilterWriteProc write;
  QOX_FilterCreateInputIteratorProc create_input_iterator;
  QOX_FilterDestroyProc destroy;
} QOX_FilterCallbacks;

enum QOX_FilterOpenMode {
  QOX_FILTER_READ = 0,
  QOX_FILTER_WRITE = 1,
  QOX_FILTER_APPEND = 2 /* every write goes to the end */
};

/* The table is copied. The filter reads and writes from the start of the stream, wherever that stands. Flush an output
 * filter before it is destroyed: what it still holds is lost otherwise. */
QOX_Exception QOX_FilterCreateCustomWithStruct(uint32_t mode, void* stream, const QOX_FilterCallbacks* callbacks,
                                               QOX_Filter* result);

/* The same with single callbacks. QOX_FilterTruncate does nothing and returns 0. */
QOX_Exception QOX_FilterCreateCustom(uint32_t mode, void* stream, QOX_FilterSeekProc seek, QOX_FilterTellProc tell,
                                     QOX_FilterFlushProc flush, QOX_FilterReadProc read, QOX_FilterWriteProc write,
                                     QOX_FilterCreateInputIteratorProc create_input_iterator,
                                     QOX_FilterDestroyProc destroy, QOX_Filter* result);

/* Frees the filter and its chain; null is allowed. */
QOX_Exception QOX_FilterDestroy(QOX_Filter filter);

/* Chains */

/* Takes `attached` over in the place of the one before, which is destroyed. */
QOX_Exception QOX_FilterAttachFilter(QOX_Filter filter, QOX_Filter attached);

/* Hands the attached filter to the caller; null when there is none. */
QOX_Exception QOX_FilterReleaseAttachedFilter(QOX_Filter filter, QOX_Filter* result);

/* The attached filter, or null. It stays the filter's. */
QOX_Exception QOX_FilterGetAttachedFilter(QOX_Filter filter, QOX_Filter* result);

/* The last filter of the chain, which may be the filter itself. It stays where it is. */
QOX_Exception QOX_FilterGetSourceFilter(QOX_Filter filter, QOX_Filter* result);

/* The kind of the filter, and the kind that undoes its work or else its own. The texts are never freed. */
QOX_Exception QOX_FilterGetName(QOX_Filter filter, const char** result);
QOX_Exception QOX_FilterGetDecodeName(QOX_Filter filter, const char** result);

/* Data */

/* Where the window starts. */
QOX_Exception QOX_FilterBegin(QOX_Filter filter, uint8_t** result);

/* How many bytes the window has: to read, 0 at the end of the data, or to fill. An empty window is renewed first. */
QOX_Exception QOX_FilterSize(QOX_Filter filter, uint64_t* result);

/* Tells that so many bytes at the start of the window were read or filled. */
QOX_Exception QOX_FilterConsume(QOX_Filter filter, uint64_t count);

/* How many bytes were consumed since the filter was made or the count was set; for a memory filter that is written, how
 * many it holds. */
QOX_Exception QOX_FilterCount(QOX_Filter filter, uint64_t* result);

/* Sets that count; the result is the old one. */
QOX_Exception QOX_FilterSetCount(QOX_Filter filter, uint64_t new_count, uint64_t* result);

/* Lets an input filter deliver at most so many more bytes. Some kinds ignore it. */
QOX_Exception QOX_FilterSetStreamLength(QOX_Filter filter, uint64_t length);

/* Writes what an output filter still holds; an encoder also ends its data. The second function goes on along the chain.
 */
QOX_Exception QOX_FilterFlush(QOX_Filter filter);
QOX_Exception QOX_FilterFlushAll(QOX_Filter filter);

QOX_Exception QOX_FilterIsInputFilter(QOX_Filter filter, bool* result);
QOX_Exception QOX_FilterCanSeek(QOX_Filter filter, bool* result);

/* Goes to an offset from an origin of QOX_FilterOrigin, and sets the count to 0. Fails when the filter can't seek. */
QOX_Exception QOX_FilterSeek(QOX_Filter filter, int64_t offset, int32_t origin);

/* The position, counted from the start. Fails for kinds that have none. */
QOX_Exception QOX_FilterTell(QOX_Filter filter, int64_t* result);

/* Gives a file a new length; the result is the length reached. Fails for kinds that have none. */
QOX_Exception QOX_FilterTruncate(QOX_Filter filter, int64_t new_size, int64_t* result);

/* A new input filter over the same data, which the caller owns. Seek before reading: where it stands depends on the
 * kind. Fails for kinds that can't be read twice. */
QOX_Exception QOX_FilterCreateInputIterator(QOX_Filter filter, QOX_Filter* result);

/* The path of a filter over a file, else an empty string. The caller frees it. */
QOX_Exception QOX_FilterGetFilePath(QOX_Filter filter, QOX_UString* result);

/* Single kinds; they fail for any other */

/* Whether two mapped files are the same file. */
QOX_Exception QOX_FilterMappedFileCompare(QOX_Filter first, QOX_Filter second, bool* result);

/* The size of a mapped file in bytes. */
QOX_Exception QOX_FilterMappedFileFileSize(QOX_Filter filter, uint64_t* result);

/* The bytes of a memory filter. They move when it grows. */
QOX_Exception QOX_FilterMemoryFilterGetBuffer(QOX_Filter filter, uint8_t** result);

/* Turns a memory filter that was written into an input filter over what was written; another one stays as it is. */
QOX_Exception QOX_FilterMemoryFilterSetAsInputFilter(QOX_Filter filter);

/* Brings a memory filter back to its start; what was written into an output filter is forgotten. */
QOX_Exception QOX_FilterMemoryFilterReset(QOX_Filter filter);

/* Files */

/* Writes all data from the filter's position on to a file, in the place of what is there or behind it. The filter stays
 * where it is. */
QOX_Exception QOX_FilterWriteToFile(QOX_Filter filter, QOX_UString path, bool append);

/* Whether both paths lead to one existing file; two empty paths are equal, too. */
QOX_Exception QOX_PathCompare(QOX_UString first, QOX_UString second, bool* result);

#ifdef __cplusplus
}
#endif

#endif

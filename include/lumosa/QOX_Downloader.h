/* Documents that are shown while their file still arrives, such as one from a web server. The program fetches the bytes
 * by any means; the library tells which ones it needs, and what can be shown. Pages that are not there yet are blank.
 *
 *   QOX_DownloaderCreate(&callbacks, file_size, NULL, false, 65536, &downloader);
 *   QOX_PDFDocCreateFromFilter(downloader, &doc);          takes the downloader over; a password comes next
 *   QOX_PDFDocDownloaderInitialize(doc, downloader);       from now on, callbacks tell what has arrived
 *   QOX_PDFDocDownloadPages(doc, &page, 1, true, false);   what the user looks at comes first
 *
 * Linearized files tell where each page lies, so that their pages arrive one by one. Of other files, all pages arrive
 * with the last byte; when only what is needed is fetched, reading such a page waits for its data.
 *
 * Callbacks come from threads of the library and from those that read the document, one request after the other. They
 * may use the document and deliver data, at once or later. None runs any more when QOX_DownloaderStop or
 * QOX_PDFDocDestroy returns, unless it has called that function, or the document was locked by the caller.
 */
#ifndef QOX_DOWNLOADER_H
#define QOX_DOWNLOADER_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The file of the download, which also is a stream. Who opens no document over it frees it with QOX_FilterDestroy. */
typedef QOX_Filter QOX_Downloader;
/* Tells QOX_DownloadComplete which download an answer belongs to. Answers that come too late are ignored. */
typedef struct QOX_DownloadRequestBody* QOX_DownloadRequest;

typedef void (*QOX_DownloadEventProc)(QOX_PDFDoc doc, void* data);
typedef void (*QOX_DownloadPageProc)(QOX_PDFDoc doc, uint32_t page, uint32_t object, void* data);

/* All but the first may be null. `data` is passed to all but the first. The object is the number of the page's or the
 * thumbnail's object. */
typedef struct {
  /* Fetch these bytes of the file and hand them to QOX_DownloadComplete. The result and `reserved` mean nothing. */
  void* (*request)(QOX_DownloadRequest request, uint64_t offset, uint64_t length, void* request_data,
                   const void* reserved);
  void* request_data;
  QOX_DownloadPageProc page_ready;
  QOX_DownloadEventProc outline_ready; /* the bookmarks, and the places that they lead to */
  QOX_DownloadEventProc named_destinations_ready;
  QOX_DownloadEventProc info_ready; /* title, author and so on */
  QOX_DownloadPageProc thumbnail_ready;
  QOX_DownloadEventProc finished; /* the whole file has arrived */
  void* unused;
  int32_t (*current_page)(QOX_PDFDoc doc, void* data); /* the pages around it are fetched first */
  void* data;
} QOX_DownloadCallbacks;

/* Asks for both ends of the file and returns when they are there, so another thread has to deliver them, or the request
 * itself. The data are kept in a file at `cache_path`, from which a later download goes on; without a path, or when
 * caching on the disk is switched off, only for as long as they are needed. With `on_demand_only`, nothing is fetched
 * in advance. Requests are for chunks of this size. */
QOX_Exception QOX_DownloaderCreate(const QOX_DownloadCallbacks* callbacks, uint64_t file_size, QOX_UString cache_path,
                                   bool on_demand_only, uint64_t chunk_size, QOX_Downloader* result);
/* The answer to a request, or to several that lie side by side. Chunks that are not whole are asked for again. Null as
 * data tells that the request has failed: the download ends, and who waits for data gets an error. */
QOX_Exception QOX_DownloadComplete(const void* data, uint64_t offset, uint64_t length, QOX_DownloadRequest request);
/* Ends the download. What has arrived can still be read. */
QOX_Exception QOX_DownloaderStop(QOX_Downloader downloader);

/* Whether pages can arrive one by one. */
QOX_Exception QOX_DownloaderIsLinearizationValid(QOX_Downloader downloader, bool* result);
QOX_Exception QOX_GetDownloadChunkSize(QOX_Downloader downloader, uint64_t* result);
/* Where the chunks begin that a page needs; the array must have exactly the size that the first function tells. There
 * are none before the document is initialized. */
QOX_Exception QOX_DownloaderGetRequiredChunksSize(QOX_Downloader downloader, uint32_t page, uint64_t* result);
QOX_Exception QOX_DownloaderGetRequiredChunks(QOX_Downloader downloader, uint32_t page, uint64_t* chunks,
                                              uint64_t size);
/* True when the document's information can be read; otherwise it is fetched. */
QOX_Exception QOX_DownloaderPrefetchDocInfo(QOX_Downloader downloader, bool* result);

/* Binds the document to its download. */
QOX_Exception QOX_PDFDocDownloaderInitialize(QOX_PDFDoc doc, QOX_Downloader downloader);
/* From now on everything is fetched, with more requests at a time. */
QOX_Exception QOX_PDFDocDownloaderTriggerFullDownload(QOX_PDFDoc doc, QOX_Downloader downloader);
/* Nothing happens for a document that is there as a whole. With `clear_queue`, requests that wait for their turn are
 * dropped before. */
QOX_Exception QOX_PDFDocDownloadPages(QOX_PDFDoc doc, const uint32_t* pages, uint64_t count, bool clear_queue,
                                      bool with_thumbnails);
/* The image of a page's thumbnail; null when there is none, or when it still has to arrive. */
QOX_Exception QOX_PDFDocDownloadThumb(QOX_PDFDoc doc, uint32_t page, QOX_Obj* result);

#ifdef __cplusplus
}
#endif

#endif

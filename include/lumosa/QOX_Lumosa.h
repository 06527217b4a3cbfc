/* The library as a whole: start and stop, version, paths, and settings that hold everywhere.
 *
 * Start the library before anything else and stop it at the end, when no other thread uses it any more. Everything but
 * the paths may also be set before the start, and outlives the stop unless a function says otherwise; paths are
 * forgotten when the library stops, and between a stop and the next start they can't be set.
 */
#ifndef QOX_LUMOSA_H
#define QOX_LUMOSA_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Starts the library; does nothing when it runs already. The text may be null. When it ends in "DisableGDI", the
 * drawing services of the system are not used. After an error the library is not started, and may be started again. */
QOX_Exception QOX_LumosaInitialize(const char* text);

/* The same. The options are not used yet. */
QOX_Exception QOX_LumosaInitializeEx(const char* text, const char* options_json);

/* Stops the library and frees all error objects, which must not be used any more. */
QOX_Exception QOX_LumosaTerminate(void);

/* The same for a mode of 0 or below. A positive mode only frees the error objects. */
QOX_Exception QOX_LumosaTerminateEx(int32_t mode);

QOX_Exception QOX_LumosaGetVersion(double* version);

/* The text is never freed. */
QOX_Exception QOX_LumosaGetVersionString(const char** version);

/* Whether documents may run their JavaScript; at first they may not. */
QOX_Exception QOX_LumosaEnableJavaScript(bool enable);
QOX_Exception QOX_LumosaIsJavaScriptEnabled(bool* enabled);

/* Where the library looks for its resource files and add-on modules: first in the search paths, in the order in which
 * they were added. A path names a folder, or a file, whose folder is then searched as well.
 * `found` tells whether the path exists; once the library is started it is always true. */
QOX_Exception QOX_LumosaSetResourcesPath(QOX_UString path, bool* found);
QOX_Exception QOX_LumosaGetResourcesPath(QOX_UString* path);
QOX_Exception QOX_LumosaAddResourceSearchPath(QOX_UString path);

/* Lets a file in memory take the place of the built-in one that holds the standard 14 fonts and the predefined CMaps: a
 * PDF whose trailer has them by name in the dictionaries /F and /C. The data are not copied: keep them unchanged until
 * the library stops or gets other ones. Size 0 brings the built-in file back. When the data are no such file, the
 * function fails and everything stays as it was. */
QOX_Exception QOX_LumosaSetResourceData(const uint8_t* data, uint32_t size);

/* The folder in which the library makes its own folder for temporary files; ignored when it doesn't exist. At first it
 * is the system's. */
QOX_Exception QOX_LumosaSetTempPath(QOX_UString path);

/* The library's own folder for temporary files, with "/" at the end. It is created when missing. */
QOX_Exception QOX_LumosaGetTempPath(QOX_UString* path);

/* Where files are kept that save work the next time, such as fonts from the web and the list of installed ones. When none
 * is set, that is the folder for temporary files. */
QOX_Exception QOX_LumosaSetPersistentCachePath(QOX_UString path);

/* For documents that are created or opened from now on: whether they may keep data in temporary files, and how many
 * bytes of drawn pages a viewer keeps, on the disk or in memory. At first true, 512 MiB and true. */
QOX_Exception QOX_LumosaSetDefaultDiskCachingEnabled(bool enable);
QOX_Exception QOX_LumosaSetViewerCache(uint64_t max_size, bool on_disk);

/* How hard streams are compressed: from 0, not at all, to 9; -1, the initial value, leaves it to the library. Values
 * beyond these count as the nearest. */
QOX_Exception QOX_LumosaSetDefaultFlateCompressionLevel(int32_t level);

/* How real numbers are written to and read from PDF syntax. The procedures may be called on several threads at once;
 * null brings the library's own back. A writer puts a zero-terminated text into the buffer and returns where it starts.
 * A reader returns whether the text is a number. */
typedef const char* (*QOX_NumberWriteProc)(double number, char* buffer, int32_t buffer_size);
typedef bool (*QOX_NumberReadProc)(const char* text, double* number);
QOX_Exception QOX_LumosaSetNumberWriteProc(QOX_NumberWriteProc proc);
QOX_Exception QOX_LumosaSetNumberReadProc(QOX_NumberReadProc proc);

/* What converts colours between devices. Each start of the library brings the first one. The second one has no profiles
 * of its own for gray, XYZ and Lab, and keeps colours exact where the first one keeps how they look together. Any other
 * value changes nothing. */
enum QOX_ColorManagement { QOX_COLOR_LCMS = 0, QOX_COLOR_ICM = 1, QOX_COLOR_NONE = 2 };
QOX_Exception QOX_LumosaSetColorManagement(uint32_t type);

/* ICC profiles for RGB and CMYK colours that come without one, in place of sRGB and coated web offset printing. They
 * are forgotten with the next other colour management, and when the library stops. A profile for other colours is
 * refused. The library takes the filter, also when the function fails. */
QOX_Exception QOX_LumosaSetDefaultDeviceCMYKProfile(QOX_UString path);
QOX_Exception QOX_LumosaSetDefaultDeviceRGBProfile(QOX_UString path);
QOX_Exception QOX_LumosaSetDefaultDeviceCMYKProfileFromFilter(QOX_Filter profile);
QOX_Exception QOX_LumosaSetDefaultDeviceRGBProfileFromFilter(QOX_Filter profile);

/* The character collections of composite fonts. */
enum QOX_CharacterOrdering {
  QOX_ORDERING_OTHER = 0,
  QOX_ORDERING_JAPAN1 = 1,
  QOX_ORDERING_JAPAN2 = 2,
  QOX_ORDERING_GB1 = 3,
  QOX_ORDERING_CNS1 = 4,
  QOX_ORDERING_KOREA1 = 5
};

/* Names the font file for fonts of a character collection that a document does not embed. `added` is false, and nothing
 * changes, when the file can't be opened. */
QOX_Exception QOX_LumosaAddFontSubst(int32_t ordering, QOX_UString font_file, bool* added);

/* Names the font file for a font that a document does not embed, until the library stops. Other fonts of the file serve
 * those of their own names. `added` is false, and nothing changes, when the file can't be opened or is no font. */
QOX_Exception QOX_LumosaAddFontSubstFromName(const char* font_name, QOX_UString font_file, bool* added);

/* Makes a security handler for a document whose encryption dictionary has this /Filter, key size and /V: see
 * QOX_SecurityHandlerCreateFromEncCode. The document takes it over; null when there is none. `custom_data` comes from
 * who opens the document with QOX_SDFDocInitSecurityHandler. */
typedef QOX_SecurityHandler (*QOX_SecurityHandlerFactory)(const char* name, int32_t key_bits, int32_t encoding_code,
                                                          void* custom_data);

/* Registers a kind of security handler until the library stops. It takes the place of an earlier one with this name,
 * even of the built-in "Standard". The names are copied. */
QOX_Exception QOX_LumosaRegisterSecurityHandler(const char* name, const char* display_name,
                                                QOX_SecurityHandlerFactory factory);

/* Registers the library's own encryption under the name "QOX_Custom" with the identifier behind it, so that documents
 * encrypted by QOX_KavelloCustomSecurityHandlerCreate with this identifier can be opened. */
QOX_Exception QOX_LumosaAddKavelloCustomHandler(uint32_t custom_id);

/* The kinds that are registered now, ordered by name. The items are of type QOX_SecurityHandlerInfo; the caller frees
 * the iterator with QOX_IteratorDestroy. */
typedef struct {
  const char* name;
  const char* display_name;
  QOX_SecurityHandlerFactory factory;
} QOX_SecurityHandlerInfo;
QOX_Exception QOX_LumosaGetSecHdlrInfoIterator(QOX_Iterator* result);

/* The fonts of the system as JSON text, {"fonts":[...]}. The list is always empty. */
QOX_Exception QOX_LumosaGetSystemFontList(QOX_UString* json);

/* Does nothing: the library keeps no log. */
QOX_Exception QOX_LumosaSetLogLevel(int32_t level);

#ifdef __cplusplus
}
#endif

#endif

/* Sounds on pages, as an icon. */
#ifndef QOX_SOUNDANNOT_H
#define QOX_SOUNDANNOT_H

#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_SoundIcon { QOX_SoundSpeaker, QOX_SoundMic, QOX_SoundUnknown } QOX_SoundIcon;

QOX_Exception QOX_SoundAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_SoundAnnot* result);
QOX_Exception QOX_SoundAnnotCreateFromObj(QOX_Obj dictionary, QOX_SoundAnnot* result);
QOX_Exception QOX_SoundAnnotCreateFromAnnot(QOX_Annot annot, QOX_SoundAnnot* result);
/* With its lower left corner there. */
QOX_Exception QOX_SoundAnnotCreateAtPoint(QOX_SDFDoc doc, const QOX_Point* corner, QOX_SoundAnnot* result);
/* The library takes the filter, which has the bare samples, also when the call fails. */
QOX_Exception QOX_SoundAnnotCreateWithData(QOX_SDFDoc doc, const QOX_Rect* position, QOX_Filter samples,
                                           uint32_t bits_per_sample, uint32_t samples_per_second, uint32_t channels,
                                           QOX_SoundAnnot* result);

/* The stream of samples, or null. */
QOX_Exception QOX_SoundAnnotGetSoundStream(QOX_SoundAnnot annot, QOX_Obj* result);
QOX_Exception QOX_SoundAnnotSetSoundStream(QOX_SoundAnnot annot, QOX_Obj stream);
QOX_Exception QOX_SoundAnnotGetIcon(QOX_SoundAnnot annot, QOX_SoundIcon* result);
QOX_Exception QOX_SoundAnnotSetIcon(QOX_SoundAnnot annot, QOX_SoundIcon icon);
QOX_Exception QOX_SoundAnnotGetIconName(QOX_SoundAnnot annot, const char** result);
QOX_Exception QOX_SoundAnnotSetIconName(QOX_SoundAnnot annot, const char* name);

#ifdef __cplusplus
}
#endif

#endif

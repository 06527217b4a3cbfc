/* Tells whether programs are there that some functions of QOX_Convert.h need. Others make them: they aren't part of the
 * library, and QOX_LumosaAddResourceSearchPath says where they are. */
#ifndef QOX_STRUCTUREDOUTPUTMODULE_H
#define QOX_STRUCTUREDOUTPUTMODULE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Both: for QOX_ConvertToWord, ...ToExcel and ...ToPowerPoint. */
QOX_Exception QOX_StructuredOutputModuleIsModuleAvailable(bool* result);
QOX_Exception QOX_PDF2WordModuleIsModuleAvailable(bool* result);
QOX_Exception QOX_PDF2HtmlReflowParagraphsModuleIsModuleAvailable(bool* result); /* for HTML that flows */
QOX_Exception QOX_CADModuleIsModuleAvailable(bool* result);                      /* for QOX_ConvertFromCAD */
QOX_Exception QOX_AdvancedImagingModuleIsModuleAvailable(bool* result);          /* for QOX_ConvertFromDICOM */

#ifdef __cplusplus
}
#endif
#endif

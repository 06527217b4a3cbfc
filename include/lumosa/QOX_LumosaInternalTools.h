/* Diagnostics. The library keeps no log: what configures or fills one is accepted and has no effect, and the answers are
 * false. Texts that are returned are freed with QOX_UStringDestroy.
 */
#ifndef QOX_LUMOSA_INTERNAL_TOOLS_H
#define QOX_LUMOSA_INTERNAL_TOOLS_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_LumosaInternalToolsIsLogSystemAvailable(bool* available);
QOX_Exception QOX_LumosaInternalToolsConfigureLogFromJsonString(QOX_UString json, bool* configured);
QOX_Exception QOX_LumosaInternalToolsGetDefaultConfigFile(QOX_UString* file);
QOX_Exception QOX_LumosaInternalToolsLogMessage(int32_t level, QOX_UString message, QOX_UString file);
QOX_Exception QOX_LumosaInternalToolsLogStreamMessage(int32_t level, QOX_UString stream, QOX_UString message,
                                                      QOX_UString file);
QOX_Exception QOX_LumosaInternalToolsSetLogLocation(QOX_UString folder, QOX_UString file, bool* set);
QOX_Exception QOX_LumosaInternalToolsSetLogFileName(QOX_UString file, bool* set);
QOX_Exception QOX_LumosaInternalToolsSetThresholdForLogStream(QOX_UString stream, int32_t level);
QOX_Exception QOX_LumosaInternalToolsSetDefaultLogThreshold(int32_t level);
QOX_Exception QOX_LumosaInternalToolsSetCutoffLogThreshold(int32_t level);
QOX_Exception QOX_LumosaInternalToolsEnableLogBackend(int32_t backend, bool* enabled);
QOX_Exception QOX_LumosaInternalToolsDisableLogBackend(int32_t backend);

/* Runs nothing and says so: {"result" : "nothing"} */
QOX_Exception QOX_LumosaInternalToolsRunUniversalConversionTests(QOX_UString options, QOX_UString* result);

/* The tiles that viewers hold, as JSON; empty when there is no viewer. */
QOX_Exception QOX_LumosaInternalToolsGetPDFViewTileSummary(QOX_UString* summary);

#ifdef __cplusplus
}
#endif

#endif

/*
 * Answers the logging calls of the C interface without logging anything, and hands out a tile
 * summary and a fixed test result. Calls that report success through a bool go through Refuse,
 * which answers false. Where texts are checked, CheckTexts does it first, and its error becomes
 * the result. Strings handed out are new handles that the caller frees.
 */
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_LumosaInternalTools.h"
#include "viewer/tiles/TileSummary.h"

using namespace qox;
using namespace qox::api;

namespace {

// There is no log. Its texts are still checked, so that a caller's mistake shows.
template <class... Texts>
QOX_Exception CheckTexts(Texts... texts) {
  // Converts the texts from left to right; the first that fails, a null handle for instance, ends
  // the row and its error is returned.
  return Guard([&] { (Text(texts).ConvertToUtf8(), ...); });
}

// On an error the answer is left as it was.
QOX_Exception Refuse(QOX_Exception error, bool* answer) {
  if (!error) *answer = false;
  return error;
}

}  // namespace

QOX_Exception QOX_LumosaInternalToolsIsLogSystemAvailable(bool* available) { return Refuse(nullptr, available); }

QOX_Exception QOX_LumosaInternalToolsConfigureLogFromJsonString(QOX_UString json, bool* configured) {
  return Refuse(CheckTexts(json), configured);
}

QOX_Exception QOX_LumosaInternalToolsGetDefaultConfigFile(QOX_UString* file) {
  return Guard([&] { *file = NewHandle(UString()); });
}

QOX_Exception QOX_LumosaInternalToolsLogMessage(int32_t, QOX_UString message, QOX_UString file) {
  return CheckTexts(message, file);
}

QOX_Exception QOX_LumosaInternalToolsLogStreamMessage(int32_t, QOX_UString stream, QOX_UString message,
                                                      QOX_UString file) {
  return CheckTexts(stream, message, file);
}

// Neither text is looked at, so null handles pass here.
QOX_Exception QOX_LumosaInternalToolsSetLogLocation(QOX_UString, QOX_UString, bool* set) {
  return Refuse(nullptr, set);
}

QOX_Exception QOX_LumosaInternalToolsSetLogFileName(QOX_UString, bool* set) { return Refuse(nullptr, set); }

QOX_Exception QOX_LumosaInternalToolsSetThresholdForLogStream(QOX_UString stream, int32_t) {
  return CheckTexts(stream);
}

QOX_Exception QOX_LumosaInternalToolsSetDefaultLogThreshold(int32_t) { return nullptr; }

QOX_Exception QOX_LumosaInternalToolsSetCutoffLogThreshold(int32_t) { return nullptr; }

QOX_Exception QOX_LumosaInternalToolsEnableLogBackend(int32_t, bool* enabled) { return Refuse(nullptr, enabled); }

QOX_Exception QOX_LumosaInternalToolsDisableLogBackend(int32_t) { return nullptr; }

QOX_Exception QOX_LumosaInternalToolsGetPDFViewTileSummary(QOX_UString* summary) {
  return Guard([&] { *summary = NewHandle(UString(View::WriteTileSummary())); });
}

// The first argument is ignored, and the result is the same for each call.
QOX_Exception QOX_LumosaInternalToolsRunUniversalConversionTests(QOX_UString, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString(u"{\"result\" : \"nothing\"}")); });
}

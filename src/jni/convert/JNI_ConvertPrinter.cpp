/*
 * Installs, removes and configures the printer used for conversions. No function takes a handle,
 * so the name and mode are settings kept behind the C API and shared by its callers, not tied to
 * one object.
 */
#include "com_kavello_pdf_ConvertPrinter.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, pdf_ConvertPrinter_Install, jstring name) { Call<QOX_ConvertPrinterInstall>(env, name); }
NATIVE(void, pdf_ConvertPrinter_Uninstall) { Call<QOX_ConvertPrinterUninstall>(env); }
NATIVE(jboolean, pdf_ConvertPrinter_IsInstalled, jstring name) {
  return Call<QOX_ConvertPrinterIsInstalled>(env, name);
}
NATIVE(jstring, pdf_ConvertPrinter_GetPrinterName) { return Call<QOX_ConvertPrinterGetPrinterName>(env); }
NATIVE(void, pdf_ConvertPrinter_SetPrinterName, jstring name) { Call<QOX_ConvertPrinterSetPrinterName>(env, name); }
// The mode is an integer passed through unchecked, and GetMode returns it in the same form.
NATIVE(void, pdf_ConvertPrinter_SetMode, jint mode) { Call<QOX_ConvertPrinterSetMode>(env, mode); }
NATIVE(jint, pdf_ConvertPrinter_GetMode) { return Call<QOX_ConvertPrinterGetMode>(env); }

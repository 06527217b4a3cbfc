/*
 * Starts a print job for a document, with its settings given as handles.
 */
#include "com_kavello_pdf_Print.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, pdf_Print_StartPrintJob, jlong doc, jstring printer, jstring job, jstring output_file, jlong pages,
       jlong settings, jlong layers) {
  // The jlong{0} fills a C parameter that Java lacks; without it, layers would move into that
  // place.
  Call<QOX_PrintStartPrintJob>(env, doc, printer, job, output_file, pages, settings, jlong{0}, layers);
}

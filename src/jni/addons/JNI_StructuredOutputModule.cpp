// Whether programs of others are there
#include "com_kavello_pdf_AdvancedImagingModule.h"
#include "com_kavello_pdf_CADModule.h"
#include "com_kavello_pdf_PDF2HtmlReflowParagraphsModule.h"
#include "com_kavello_pdf_PDF2WordModule.h"
#include "com_kavello_pdf_StructuredOutputModule.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// One source serves five Java classes. The class is part of each function name, which is how the
// JVM finds the right one, and every name needs the header of its class included above.
NATIVE(jboolean, pdf_AdvancedImagingModule_IsModuleAvailable) {
  return Call<QOX_AdvancedImagingModuleIsModuleAvailable>(env);
}
NATIVE(jboolean, pdf_CADModule_IsModuleAvailable) { return Call<QOX_CADModuleIsModuleAvailable>(env); }
NATIVE(jboolean, pdf_PDF2HtmlReflowParagraphsModule_IsModuleAvailable) {
  return Call<QOX_PDF2HtmlReflowParagraphsModuleIsModuleAvailable>(env);
}
NATIVE(jboolean, pdf_PDF2WordModule_IsModuleAvailable) { return Call<QOX_PDF2WordModuleIsModuleAvailable>(env); }
// Like the other four, this asks the library on each call and keeps no answer here.
NATIVE(jboolean, pdf_StructuredOutputModule_IsModuleAvailable) {
  return Call<QOX_StructuredOutputModuleIsModuleAvailable>(env);
}

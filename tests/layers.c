/* Layers as a C program meets them; another program finds them in the saved file. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_OCG.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "sample.h"

/* Builds two layers, checks how their states decide what is visible, and has qpdf find their names
   in the saved file. The configuration holds the initial states, a context created from it holds
   the current ones, and the membership object combines both layers under a policy. So the states
   have to be set before the context is created. */
static QOX_OCG NewLayer(QOX_PDFDoc doc, const char* name) {
  const QOX_UString text = String(name);
  QOX_OCG layer = NULL;
  OK(QOX_OCGCreate(doc, text, &layer));
  OK(QOX_UStringDestroy(text));
  return layer;
}

int main(void) {
  char path[] = "/tmp/layersXXXXXX", command[200];
  QOX_PDFDoc doc = NewDocument();
  QOX_OCGConfig config;
  QOX_OCGContext context, copy;
  QOX_OCMD either;
  QOX_Obj object;
  QOX_OCMDVisibilityPolicy policy;
  const char* state;
  bool yes;

  const QOX_OCG text = NewLayer(doc, "text"), grid = NewLayer(doc, "grid");
  OK(QOX_OCGConfigCreate(doc, true, &config));
  OK(QOX_OCGSetInitialState(grid, config, false));
  OK(QOX_OCGSetLocked(text, config, true));
  OK(QOX_OCGIsLocked(text, config, &yes));
  CHECK(yes);
  OK(QOX_OCGIsValid(text, &yes));
  CHECK(yes);
  OK(QOX_OCGIsValid(config, &yes));
  /* A configuration is no layer, though the call accepts its handle. */
  CHECK(!yes);
  OK(QOX_PDFDocGetOCGs(doc, &object));
  OK(QOX_OCGConfigSetOrder(config, object));
  OK(QOX_OCGConfigGetInitBaseState(config, &state));
  CHECK(strcmp(state, "ON") == 0);

  OK(QOX_OCGContextCreateFromConfig(config, &context));
  OK(QOX_OCMDCreate(doc, object, QOX_OCMDAllOn, &either));
  OK(QOX_OCMDIsCurrentlyVisible(either, context, &yes));
  /* grid starts off and text keeps the base state ON: not all are on, but under the next policy
     one is enough. */
  CHECK(!yes);
  OK(QOX_OCMDSetVisibilityPolicy(either, QOX_OCMDAnyOn));
  OK(QOX_OCMDGetVisibilityPolicy(either, &policy));
  CHECK(policy == QOX_OCMDAnyOn);
  OK(QOX_OCMDIsCurrentlyVisible(either, context, &yes));
  CHECK(yes);
  OK(QOX_OCGContextCopy(context, &copy));
  OK(QOX_OCGContextResetStates(context, false));
  /* The copy was made before the reset and keeps its own states. */
  OK(QOX_OCGGetCurrentState(text, copy, &yes));
  CHECK(yes);
  OK(QOX_OCGContextDestroy(copy));
  OK(QOX_OCGContextDestroy(context));
  OK(QOX_OCGContextDestroy(NULL));

  close(mkstemp(path));
  OK(Save(doc, path, 0));
  /* The --qdf form is uncompressed, so grep can see the names. */
  snprintf(command, sizeof command, "qpdf --check %s; qpdf --qdf --static-id %s - | grep -a /Name", path, path);
  const char* seen = Run(command);
  CHECK(strstr(seen, "No syntax") && strstr(seen, "(text)") && strstr(seen, "(grid)"));
  unlink(path);
  OK(QOX_PDFDocDestroy(doc));
  return failures != 0;
}

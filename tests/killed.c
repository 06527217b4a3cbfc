/* A process that is killed while it saves leaves the old file or the new one, and the next save tidies up. */
#define _POSIX_C_SOURCE 200809L
#include <signal.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include "lumosa/lumosa.h"
#include "sample.h"

/* Kills a process at varying moments while it saves and checks the file it leaves. The parent
   writes a document whose two parts both carry 0, then a child opens it and saves it over and over
   with rising numbers. After the kill the parent opens the file itself and wants two equal
   numbers. The library is stopped before the fork, so that the child starts its own. */
static const char* const kParts[] = {"First", "Second"};

/* Two objects get the number of the edit, with a megabyte between them. */
static void Edit(QOX_SDFDoc doc, double number) {
  /* A save cut off between the parts would show as two different numbers. */
  static const uint8_t ballast[1 << 20];
  QOX_Obj root, part, entry;
  OK(QOX_PDFDocGetRoot(doc, &root));
  for (int i = 0; i < 2; ++i) {
    OK(QOX_SDFDocCreateIndirectStream(doc, ballast, sizeof ballast, NULL, &part));
    OK(QOX_ObjPutNumber(part, "Edit", number, &entry));
    OK(QOX_ObjPut(root, kParts[i], part, &entry));
  }
}

static void SaveForever(const char* path, uint32_t flags) {
  QOX_SDFDoc doc = NULL;
  OK(QOX_LumosaInitialize(NULL));
  OK(QOX_SDFDocCreateFromFileString(path, &doc));
  for (int i = 1; !failures; ++i) {
    Edit(doc, i);
    OK(Save(doc, path, flags));
  }
  /* Reached only after a failure; otherwise the loop runs until the parent kills it. _exit skips
     the exit handlers and buffered output inherited from the parent. */
  _exit(1);
}

static void CheckWhole(const char* path) {
  char command[200];
  double numbers[2] = {0, 0};
  QOX_SDFDoc doc = NULL;
  QOX_Obj root, part, entry;
  OK(QOX_SDFDocCreateFromFileString(path, &doc));
  OK(QOX_PDFDocGetRoot(doc, &root));
  for (int i = 0; i < 2; ++i) {
    OK(QOX_ObjFindObj(root, kParts[i], &part));
    OK(QOX_ObjFindObj(part, "Edit", &entry));
    OK(QOX_ObjGetNumber(entry, &numbers[i]));
  }
  /* Which save won doesn't matter, only that both parts come from the same one. */
  CHECK(numbers[0] == numbers[1]);
  OK(QOX_SDFDocDestroy(doc));
  snprintf(command, sizeof command, "qpdf --check %s 2>&1", path);
  CHECK(strstr(Run(command), "No syntax or stream encoding errors found"));
}

int main(void) {
  char folder[] = "/tmp/killed-XXXXXX", path[100], command[200];
  if (!mkdtemp(folder)) return 1;
  snprintf(path, sizeof path, "%s/a.pdf", folder);
  for (int round = 0; round < 24 && !failures; ++round) {
    /* From 20 ms in the first round to 105.1 ms in the last, so the kill hits different stages of
       a save. */
    const struct timespec pause = {0, 20000000 + 3700000 * round};
    OK(QOX_LumosaInitialize(NULL));
    const QOX_SDFDoc doc = NewDocument();
    Edit(doc, 0);
    OK(Save(doc, path, 0)); /* removes what the last round has left */
    OK(QOX_SDFDocDestroy(doc));
    OK(QOX_LumosaTerminate());
    snprintf(command, sizeof command, "ls %s", folder);
    /* Any temporary file left beside the document fails here. */
    CHECK(strcmp(Run(command), "a.pdf\n") == 0);

    const pid_t child = fork();
    if (child == 0) SaveForever(path, round % 2 ? QOX_SDFDocSaveIncremental : 0);
    nanosleep(&pause, NULL);
    kill(child, SIGKILL);
    /* The child has to be gone before its file is examined. */
    waitpid(child, NULL, 0);
    OK(QOX_LumosaInitialize(NULL));
    CheckWhole(path);
    OK(QOX_LumosaTerminate());
  }
  snprintf(command, sizeof command, "rm -r %s", folder);
  Run(command);
  return failures != 0;
}

/*
 * Prints small documents made in memory and checks where the pages go: to a file, nowhere after a
 * cancel, or to a printer. One job object is changed step by step, so each case begins with what
 * the last one left in it.
 */
#include "convert/print/PrintJob.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "convert/pages/test/PageSource.h"
#include "io/streams/test/TempFolder.h"

namespace qox::PDF {
namespace {

TEST(PrintJob, GoesIntoAFileOrToAPrinter) {
  const PageSource source("BT /F 12 Tf 30 30 Td (One) Tj ET");
  const Filters::TempFolder folder;
  PrintJob job;
  job.output = folder.Path("a.pdf");
  job.pages = {1, 1, 1};
  Print(source.pdf, job);
  EXPECT_EQ(PDFDoc::CreateFromMappedFile(job.output).GetPageCount(), 3u);

  // The flag is set before the job begins, so b.pdf must not appear: the one file in the folder is
  // a.pdf.
  const std::atomic<bool> cancel = true;
  job.output = folder.Path("b.pdf");
  job.cancel = &cancel;
  Print(source.pdf, job);
  EXPECT_EQ(folder.NumFiles(), 1u);

  job.output = {};
  job.printer = UString(u"no such printer");
  EXPECT_THROW(Print(source.pdf, job), Common::Exception);
}

TEST(PrintJob, RefusesWrongSettings) {
  PageSource source("");
  for (const char* const settings : {"[]", "<</CopyCount .5>>", "<</NupType 6>>", "<</Collation 1>>"})
    EXPECT_THROW(ReadPrintSettings(source.Make(settings)), Common::Exception) << settings;
}

}  // namespace
}  // namespace qox::PDF

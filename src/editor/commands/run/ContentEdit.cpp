/*
 * Wraps the steps of an edit so that an EditError leaves them as the library's common exception,
 * which names the task and gives the text of the error's code. Begin makes a document current,
 * RunXML works on what is current then, and End commits its session, so the calls have to come in
 * this order.
 */
#include "editor/commands/run/ContentEdit.h"

#include "editor/EditError.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/run/RunCommands.h"

namespace qox::PDF::Editor::ContentEdit {
namespace {

// Callers know this text. What it can't tell may follow.
template <class Work>
auto Run(const char* task, Work work, bool tells_more = false) {
  try {
    return work();
  } catch (const EditError& error) {
    Common::Throw("err_code == kNoError", 0, "PDF/ContentEdit", "qox::PDF::`anonymous-namespace'::ceCheckError",
                  "Error performing content editing task '%s'; received error message '%s'%s%s", task,
                  GetCodeText(error.GetErrorCode()), tells_more ? ": " : "",
                  tells_more ? error.GetMessage().c_str() : "");
  }
}

}  // namespace

void Begin(const PDFDoc& doc) {
  Run("qox::PDF::ContentEdit::Begin", [&] { CurrentDocument::Set(doc.GetHandle()); });
}

UString RunXML(const UString& commands) {
  const auto run = [&] { return UString(RunCommands(commands.ConvertToUtf8())); };
  return Run("qox::PDF::ContentEdit::RunXML", run, true);
}

void End() {
  Run("qox::PDF::ContentEdit::End", [] {
    CurrentDocument document;
    // The document may have been closed since Begin. Callers then read only "Does not exist", as
    // End doesn't let its own text follow.
    if (!document.IsThere()) FailEdit(EditCode::does_not_exist, "No PDFDoc to update!");
    document.GetSession().Commit();
  });
}

}  // namespace qox::PDF::Editor::ContentEdit

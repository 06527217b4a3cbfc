/*
 * Moves a document over to the file it was saved to, or copies its present file elsewhere.
 * GoOnWith takes the saved file as the new source through ReOpen and then drops the marks that
 * described the old one, before the writer commits and the parts are told.
 */
#include "sdf/save/SavedFile.h"

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/cache/RecentlyUsedCache.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MappedFile.h"
#include "sdf/doc/Document.h"
#include "sdf/history/UndoHistory.h"
#include "sdf/read/OpenDocument.h"
#include "sdf/save/DocWriter.h"
#include "sdf/save/Draft.h"

namespace qox::SDF {

bool IsOwnFile(const Document& doc, const std::string& path) {
  return doc.source && std::string_view(doc.source->GetName()) == "MappedFile" &&
         Filters::PathCompare(doc.source->GetFilePath(), UString(StringRef(path)));
}

void CopyToPath(Document& doc, const std::string& path) {
  // The copy would read from the very file that it is to replace.
  if (IsOwnFile(doc, path)) return;
  Draft draft(path);
  Filters::CopyToFilter(*doc.OpenAt(0), *draft.Open());
  draft.TakePlace();
}

void ReOpen(Document& doc, std::unique_ptr<Filters::Filter> file) {
  // Checked before anything is cleared, so a filter that can't be used leaves the document as it
  // was.
  QOX_REQUIRE_AS("(stream.get() == NULL || (stream->CanSeek() && stream->IsInputFilter()))",
                 file->CanSeek() && file->IsInputFilter(), "The filter can't read or seek.");
  doc.resources.Clear();
  Attach(doc, std::move(file));
}

void GoOnWith(Document& doc, std::unique_ptr<Filters::Filter> saved, DocWriter& writer) {
  ReOpen(doc, std::move(saved));
  doc.has_repaired_xref = doc.has_moved_table = false;
  doc.misplaced.clear();
  writer.Commit();
  doc.parts.Reopened();
}

// The list of documents used last follows.
void SetFileName(Document& doc, const UString& path) {
  // A first name is no renaming. The old name is needed here, so it is replaced afterwards.
  if (!doc.file_name.Empty() && !(doc.file_name == path))
    Common::RecentlyUsedCache::RenameDocument(doc.file_name, path);
  doc.file_name = path;
}

void ReadSignature(Document& doc, Indirect& dict, uint64_t position) {
  dict.UnloadDirect();
  dict.SetState(Indirect::e_in_use);
  dict.SetLocation(position);
  if (auto* history = doc.FindPart<UndoHistory>()) history->OnSigned(dict);
}

}  // namespace qox::SDF

/*
 * Checks what a document says of the files in it, and mends their specifications and the /AF and
 * /Names of the catalog. CheckFileSpec takes one dictionary, settles names and descriptions, and
 * then decides whether the embedded file may stay; it returns true only from part 3 on.
 * Associations gathers over many calls: Note takes what /AF entries name and AddFile the files
 * found, so Finish has to come after both. CheckNames sees to the name trees of the catalog and
 * uses PutInTree to build a missing one.
 */
#include "tools/conformance/document/Attachments.h"

#include <set>

#include "io/streams/ReadAllBytes.h"
#include "pdf/doc/Date.h"
#include "pdf/doc/FileSpec.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NameTree.h"
#include "tools/conformance/xmp/XmpTypes.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

// Both /UF and /F must be there. The name is read first, from whichever entry has it, and then
// fills the one that is missing.
void CheckFileNames(ConformanceRun& run, Obj& spec) {
  const UString name = FileSpec::GetFilePath(&spec);
  if (!SDF::FindLive(&spec, N::UF) && run.Report(Finding::no_file_name, &spec)) spec.PutText(N::UF, name);
  if (SDF::FindLive(&spec, N::F) || !run.Report(Finding::no_file_name, &spec)) return;
  spec.PutString(N::F, name.ConvertToUtf8());
  Obj* const files = SDF::FindDict(&spec, N::EF);
  // The new /F needs a file under the same key in /EF, so the first stream there is entered as /F
  // too.
  if (files && files->Size() && files->DictBegin().Value()->IsStream() && !files->FindObj(N::F))
    files->PutCopy(N::F, *files->DictBegin().Value());
}

void CheckDescription(ConformanceRun& run, Obj& spec, Obj& file) {
  if (!file.IsStream()) {
    run.Report(Finding::corrupt_document, &spec);
    return;
  }
  const Obj* const type = SDF::FindName(&file, N::Subtype);
  if (!(type && IsMIMEType(type->GetName())) && run.Report(Finding::no_mime_type, &spec))
    file.PutName(N::Subtype, "application/octet-stream");
  Obj* const parameters = SDF::FindDict(&file, N::Params);
  // Dates are asked for only where /Params exists; its absence isn't reported here.
  if (!parameters) return;
  const Obj* const date = SDF::FindLive(parameters, "ModDate");
  if ((date && date->IsString()) || !run.Report(Finding::no_modification_date, parameters)) return;
  const Obj* const creation = SDF::FindLive(parameters, "CreationDate");
  Date now;
  now.SetCurrentTime();
  // The date of creation is the better stand-by for a lost date of change; the current time serves
  // only when that is missing too.
  parameters->PutString("ModDate",
                        creation && creation->IsString() ? SDF::BytesOf(*creation).ToStdString() : now.ToString());
}

// Files of any kind are part of the document only when it says what they are to it.
void CheckAssociation(ConformanceRun& run, Obj& spec) {
  // Needs an /EF dictionary, which CheckFileSpec has made sure of before the call.
  for (const SDF::DictEntry entry : SDF::FindDict(&spec, N::EF)->Entries()) CheckDescription(run, spec, *entry.value);
  if (!SDF::FindName(&spec, "AFRelationship") && run.Report(Finding::no_relationship, &spec))
    spec.PutName("AFRelationship", "Unspecified");
}

// An empty file, or one that can't be read, is no archive. The exception ends here, so one broken
// attachment becomes an ordinary refusal.
bool IsArchive(const ConformanceRun& run, const Obj& spec) {
  constexpr size_t kLargest = size_t(1) << 31;
  try {
    const auto data = FileSpec::GetFileData(&spec, false, false);
    const std::vector<unsigned char> file = data ? Filters::ReadAll(*data, kLargest) : std::vector<unsigned char>();
    return !file.empty() && run.is_archive(file);
  } catch (const Common::Exception&) {
    return false;
  }
}

// Of attachments, by name. Two of one name both stay.
void PutInTree(ConformanceRun& run, Obj& names) {
  SDF::NameTree tree = SDF::NameTree::Create(run.doc.GetDocument(), "EmbeddedFiles");
  const Obj* const associated = SDF::FindArray(run.doc.GetRoot(), "AF");
  std::set<std::string> taken;
  for (size_t i = 0; associated && i < associated->Size(); ++i) {
    Obj* const spec = associated->GetAt(i);
    if (!spec->IsDict()) continue;
    const std::string name = FileSpec::GetFilePath(spec).ConvertToUtf8();
    std::string key = name;
    // Counts up until the key is new: three files named a.txt get "a.txt", "a.txt (2)" and "a.txt
    // (3)".
    for (int copy = 2; !taken.insert(key).second; ++copy) key = name + " (" + std::to_string(copy) + ')';
    if (!key.empty()) tree.Put(key, spec->Clone());
  }
  // With nothing to enter, an empty tree is still written, because the level asks for the entry
  // itself.
  if (!SDF::FindLive(&names, "EmbeddedFiles")) names.PutDict("EmbeddedFiles")->PutArray(N::Names);
}

}  // namespace

bool CheckFileSpec(ConformanceRun& run, Obj& spec) {
  const bool is_one = SDF::HasName(&spec, N::Type, N::Filespec) || SDF::HasName(&spec, N::Type, N::F);
  if (is_one && run.IsPDFUA() && SDF::FindDict(&spec, N::EF)) CheckFileNames(run, spec);
  if (!is_one || !run.IsPDFA()) return false;
  if (!run.IsPart1()) CheckFileNames(run, spec);
  if (!SDF::FindDict(&spec, N::EF)) return false;
  if (run.GetPart() >= 3) CheckAssociation(run, spec);
  // Part 2 and plain level 4 accept only files that are archives themselves; part 1 accepts none,
  // and the other levels take any kind.
  const bool must_be_archive = run.GetPart() == 2 || run.GetLevel() == e_4;
  const bool is_allowed = must_be_archive ? IsArchive(run, spec) : !run.IsPart1();
  if (is_allowed || !run.Report(Finding::embedded_file, &spec)) return run.GetPart() >= 3;
  spec.Erase(N::EF);
  // Related files belong to the embedded ones and go with them.
  spec.Erase("RF");
  return false;
}

// /AF is one dictionary or an array of them. The direct objects are kept, so that a reference and
// the object it leads to compare as equal in Finish.
void Associations::Note(const Obj& owner) {
  const Obj* const files = SDF::FindLive(&owner, "AF");
  if (!files) return;
  if (files->IsDict()) m_named.insert(files->GetDirect());
  for (size_t i = 0; files->IsArray() && i < files->Size(); ++i) m_named.insert(files->GetAt(i)->GetDirect());
}

void Associations::Finish(ConformanceRun& run) const {
  if (run.GetPart() != 3) return;
  std::vector<Obj*> missing;
  // Missing files are gathered before anything is written, so the catalog gets an /AF only when
  // there is something to put in it.
  for (Obj* const spec : m_files)
    if (!m_named.contains(spec->GetDirect()) && run.Report(Finding::not_associated, spec)) missing.push_back(spec);
  if (missing.empty()) return;
  Obj& associated = SDF::GetOrCreateArray(*run.doc.GetRoot(), "AF");
  for (const Obj* const spec : missing) associated.PushBackCopy(*spec);
}

void CheckNames(ConformanceRun& run) {
  Obj& catalog = *run.doc.GetRoot();
  Obj* names = SDF::FindDict(&catalog, N::Names);
  if (!run.IsPDFA()) return;
  if (run.GetLevel() == e_4f && !SDF::FindLive(names, "EmbeddedFiles") &&
      run.Report(Finding::no_embedded_files_tree, names ? names : &catalog)) {
    if (!names) names = catalog.PutDict(N::Names);
    PutInTree(run, *names);
  }
  // Erases an entry of /Names only if it is there and Report asks for it. It holds names by
  // reference and so sees a dictionary made just above.
  const auto refuse = [&](const char* key, Finding finding) {
    if (SDF::FindLive(names, key) && run.Report(finding, names)) names->Erase(key);
  };
  if (run.IsPart1()) refuse("EmbeddedFiles", Finding::embedded_files_tree);
  refuse("JavaScript", Finding::scripts);
  refuse("AlternatePresentations", Finding::alternate_presentations);
}

}  // namespace qox::PDF::PDFA

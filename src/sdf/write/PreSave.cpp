// What is still to be done before a document is written: work that waited for it, and entries that a saved file needs
// or must not have.
#include "os/Random.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

void Remove(Obj* dict, Key key) {
  if (dict && dict->IsDict() && dict->FindObj(key)) dict->Erase(key);
}

// An entry of a stream that is one value or an array of them, as an array.
Obj& MakeArray(Obj& stream, N key) {
  Obj* value = stream.FindObj(key);
  if (value && value->IsArray() && !value->IsIndirect()) return *value;
  const ObjHolder old(value ? value->GetDirect()->Clone() : nullptr);
  Obj& array = *stream.PutArray(key);
  if (!old) return array;
  for (size_t i = 0, n = old->IsArray() ? old->Size() : 1; i < n; ++i)
    array.PushBackCopy(old->IsArray() ? *old->GetAt(i) : *old);
  return array;
}

// The parameters of the first filter; null when it has none.
Obj* FirstParameters(const Obj& stream) {
  Obj* parameters = stream.FindObj(N::DecodeParms);
  if (parameters && parameters->IsArray()) parameters = parameters->Size() ? parameters->GetAt(0) : nullptr;
  return parameters && parameters->IsDict() ? parameters : nullptr;
}

// The catalog's metadata may stay readable in an encrypted file. Then the stream says so itself: not all readers look
// at what the encryption dictionary says.
void MarkMetadata(Document& doc, Obj& metadata) {
  const SecurityHandler* handler = doc.crypt.writing.get();
  const bool is_open = handler && handler->GetEncryptionAlgorithmID() >= 4 && !handler->GetEncryptMetadata();
  const Obj* filters = metadata.FindObj(N::Filter);
  const Obj* first = filters && filters->IsArray() ? filters->Size() ? filters->GetAt(0) : nullptr : filters;
  const bool has_mark = first && first->IsName(N::Crypt);
  const Obj* given = has_mark ? FirstParameters(metadata) : nullptr;
  const Obj* name = given ? given->FindObj(N::Name) : nullptr;
  if (name ? is_open || !name->IsName("Identity") : !is_open && !has_mark) return;

  Obj& names = MakeArray(metadata, N::Filter);
  Obj& parameters = MakeArray(metadata, N::DecodeParms);
  while (parameters.Size() < names.Size()) parameters.PushBackNull();
  if (has_mark) {
    names.EraseAt(0);
    parameters.EraseAt(0);
  }
  if (!is_open) return;
  names.InsertName(0, N::Crypt);
  Obj* identity = parameters.InsertDict(0);
  identity->PutName(N::Type, "CryptFilterDecodeParms");
  identity->PutName(N::Name, "Identity");
}

// The keys of an encrypted file were made with its identifier. One that had none keeps them with an empty one.
void PutId(Obj& trailer, bool keeps_keys) {
  unsigned char id[16];
  os::FillRandom(id, sizeof id);
  Obj* ids = trailer.PutArray(N::ID);
  for (int i = 0; i < 2; ++i) ids->PushBackString(StringRef(id, keeps_keys ? 0 : sizeof id));
}

}  // namespace

// Readers need all of the encryption dictionary before they can decrypt anything, so nothing of it is an object of its
// own, which would be encrypted or packed.
static void EmbedReferences(Obj& dict, int levels_left = 8) {
  std::vector<std::string> names;
  for (auto [key, value] : dict.Entries())
    if (value->IsIndirect() || value->IsDict()) names.push_back(key->Text().ToStdString());
  for (const std::string& name : names) {
    Obj* value = dict.FindObj(name);
    if (!value || value->IsStream()) continue;
    if (dict.Find(name).Value()->IsIndirect()) value = dict.PutCopy(name, *value->GetDirect());
    if (value->IsDict() && levels_left) EmbedReferences(*value, levels_left - 1);
  }
}

void PrepareForSave(Document& doc) {
  for (SaveStep step : {SaveStep::pictures, SaveStep::fonts, SaveStep::trailer}) doc.parts.BeforeSave(step);
  Obj& trailer = **doc.xref.GetEntry(0);
  if (!trailer.FindObj(N::ID)) PutId(trailer, doc.crypt.writing && !doc.crypt.writing->IsModified());
  if (doc.crypt.writing) {
    doc.crypt.writing->FillEncryptDict(doc);
    if (Obj* encrypt = trailer.FindObj(N::Encrypt); encrypt && encrypt->IsDict()) EmbedReferences(*encrypt);
  } else {
    trailer.Erase(N::Encrypt);
  }
  const Obj* root = trailer.FindObj(N::Root);
  if (!root) return;
  Remove(root->FindObj(N::ViewerPreferences), "Rights");
  Remove(root->FindObj(N::Perms), "UR3");
  if (Obj* metadata = root->FindObj(N::Metadata); metadata && metadata->IsStream()) MarkMetadata(doc, *metadata);
}

}  // namespace qox::SDF

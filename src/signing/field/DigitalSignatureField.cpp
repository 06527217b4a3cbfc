/*
 * Reads, clears and creates signature fields of a form. A DigitalSignatureField keeps the resolved
 * field dictionary, and most getters go through GetSigDict to the signature dictionary under its
 * V, so they fail on a field without one; HasCryptographicSignature can be asked first.
 * ListSignedFields walks the form for fields that are signed, and ClearSignature relies on it to
 * decide whether the form's signature flags may go. CreateDigitalSignatureField finds a free name
 * when none is given.
 */
#include "signing/field/DigitalSignatureField.h"

#include <unordered_set>

#include "pdf/annot/Annot.h"
#include "pdf/content/ElementReader.h"
#include "pdf/field/FieldTree.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/SignatureManager.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The order is that of SubFilterType: GetSubFilter turns a position into the enum, and
// SubFilterToString goes the other way. "ETSI.RFC3161" is 4. A name that isn't here becomes 5, the
// size of the table, which SubFilterToString refuses.
constexpr const char* kSubFilters[] = {"adbe.x509.rsa_sha1", "adbe.pkcs7.detached", "adbe.pkcs7.sha1",
                                       "ETSI.CAdES.detached", "ETSI.RFC3161"};

std::vector<unsigned char> CopyBytes(const Obj& string) {
  const StringRef bytes = SDF::BytesOf(string);
  return {bytes.begin(), bytes.end()};
}

bool IsWidgetVisible(Obj* widget) {
  const Annot annot(widget);
  const Rect rect = annot.GetRect();
  // A place without a size is one where both sides are 0; a mere line still counts as visible if
  // something is painted.
  if ((rect.x1 == rect.x2 && rect.y1 == rect.y2) || annot.GetFlag(Annot::e_hidden) || annot.GetFlag(Annot::e_no_view))
    return false;
  Obj* const appearance = annot.GetAppearance();
  if (!appearance) return false;
  ElementReader reader;
  reader.Begin(*appearance, SDF::FindDict(appearance, N::Resources));
  while (const Element* element = reader.Next())
    if (IsPaintingElement(*element)) return true;
  return false;
}

// The document is no longer certified by a signature that goes.
void EraseCertification(SDF::Document& doc, const Obj& signature) {
  Obj* const permissions = SDF::FindDict(doc.GetRoot(), N::Perms);
  const Obj* const certifying = SDF::FindLive(permissions, "DocMDP");
  // Another signature may be the one that certifies, and its entry must stay.
  if (!certifying || !certifying->IsEqual(&signature)) return;
  permissions->Erase("DocMDP");
  if (permissions->Size() == 0) doc.GetRoot()->Erase(N::Perms);
}

// Without signatures, the file needn't be kept to the last byte.
void UpdateSignatureFlags(SDF::Document& doc) {
  // Both low bits go and the others stay: 7 becomes 4. The form is written to only if a bit was
  // set, so it was found by then.
  constexpr uint32_t kSignedAndAppendOnly = 3;
  if (!ListSignedFields(doc).empty()) return;
  Obj* const form = SDF::FindDict(doc.GetRoot(), N::AcroForm);
  const Obj* const flags = SDF::FindNumber(form, N::SigFlags);
  const auto value = flags ? static_cast<uint32_t>(flags->GetNumber()) : 0;
  if (value & kSignedAndAppendOnly) form->PutNumber(N::SigFlags, value & ~kSignedAndAppendOnly);
}

}  // namespace

const char* DigitalSignatureField::SubFilterToString(SubFilterType type) {
  if (type >= std::size(kSubFilters)) QOX_FAIL("Unrecognized or disallowed SubFilter enum");
  return kSubFilters[type];
}

DigitalSignatureField::DigitalSignatureField(const Field& in_field) {
  QOX_REQUIRE(in_field.IsValid() && in_field.FindAttribute(N::FT) && in_field.GetType() == Field::e_signature,
              "Field argument to DigitalSignatureField constructor is not valid or not a Signature field");
  // The argument may be a widget of the field. Keeping the resolved dictionary makes fields
  // reached through different widgets compare equal, which ListSignedFields needs.
  mp_field_dict_obj = in_field.ResolveFieldDict().GetSDFObj();
  QOX_REQUIRE_AS("mp_field_dict_obj && mp_field_dict_obj->IsDict()", mp_field_dict_obj && mp_field_dict_obj->IsDict(),
                 "Field dictionary is invalid");
}

SDF::Document& DigitalSignatureField::GetDocument() const { return mp_field_dict_obj->RequireDoc(); }

Obj& DigitalSignatureField::GetSigDict() const {
  Obj* const signature = mp_field_dict_obj ? mp_field_dict_obj->FindObj(N::V) : nullptr;
  QOX_REQUIRE(signature, "Either digital signature field or dictionary is invalid");
  return *signature;
}

// Tells only that Contents is there, not that the signature is valid. A field without V gives
// false here, where GetSigDict would fail.
bool DigitalSignatureField::HasCryptographicSignature() const {
  QOX_REQUIRE_AS("mp_field_dict_obj", mp_field_dict_obj, "Digital signature field is invalid");
  return SDF::FindLive(SDF::FindDict(mp_field_dict_obj, N::V), N::Contents) != nullptr;
}

bool DigitalSignatureField::HasVisibleAppearance() const {
  for (Obj* widget : Field(mp_field_dict_obj).GetWidgets())
    if (IsWidgetVisible(widget)) return true;
  return false;
}

// V is erased only after the certification and the pending signature were compared with it, since
// `signature` refers to the object under V. The flags come last, because ListSignedFields would
// otherwise still find this field. They are updated even if there was no V.
void DigitalSignatureField::ClearSignature(bool remove_appearance) {
  SDF::Document& doc = GetDocument();
  if (mp_field_dict_obj->FindObj(N::V)) {  // also one without /Contents, which nobody could sign over
    const Obj& signature = GetSigDict();
    EraseCertification(doc, signature);
    auto* signatures = doc.FindPart<SDF::SignatureManager>();
    if (signatures && signatures->GetPendingSignature() == signature.GetIndirect())
      signatures->CancelPendingSignature();
    if (remove_appearance) mp_field_dict_obj->Erase(N::AP);
    mp_field_dict_obj->Erase(N::V);
  }
  UpdateSignatureFlags(doc);
}

DigitalSignatureField::SubFilterType DigitalSignatureField::GetSubFilter() const {
  const Obj* const name = GetSigDict().FindObj(N::SubFilter);
  const StringRef text = name ? name->GetName() : "";
  if (text.empty()) return e_absent;
  return static_cast<SubFilterType>(std::find(std::begin(kSubFilters), std::end(kSubFilters), text) - kSubFilters);
}

// The numbers are pairs of a start and a length: [0 840 960 240] gives {0, 840} and {960, 240},
// with a gap from 840 to 960 for the signature itself. Whether the ranges overlap or lie within
// the file isn't checked here.
std::vector<ByteRange> DigitalSignatureField::GetByteRanges() const {
  const Obj* const ranges = GetSigDict().FindObj(N::ByteRange);
  QOX_REQUIRE(ranges, "Sig dict missing ByteRange.");
  QOX_REQUIRE(ranges->IsArray(), "ByteRange not an array.");
  QOX_REQUIRE(ranges->Size() == 4, "Invalid ByteRange size.");
  uint64_t numbers[4];
  for (size_t i = 0; i < 4; ++i) {
    // This is 2 to the power of 53. The check must precede the cast, as a double such as -5 has no
    // defined value as uint64_t. Fractions are cut off.
    constexpr double kLimit = 9007199254740992;  // beyond it, not every number can be told
    const double number = ranges->GetAt(i)->GetNumber();
    QOX_REQUIRE(number >= 0 && number < kLimit, "ByteRange holds what is no place in a file.");
    numbers[i] = static_cast<uint64_t>(number);
  }
  return {{numbers[0], numbers[1]}, {numbers[2], numbers[3]}};
}

std::vector<unsigned char> DigitalSignatureField::GetContents() const {
  const Obj* const contents_entry = GetSigDict().FindObj(N::Contents);
  QOX_REQUIRE_AS("contents_entry && contents_entry->IsString()", contents_entry && contents_entry->IsString(),
                 "Missing or corrupt Contents in digital signature dictionary");
  // The whole string is copied, so zeros that fill up the space reserved for the signature are
  // still at its end.
  return CopyBytes(*contents_entry);
}

uint32_t DigitalSignatureField::GetCertCount() const {
  const Obj* const cert = GetSigDict().FindObj("Cert");
  if (!cert) return 0;
  QOX_REQUIRE(cert->IsArray() || cert->IsString(), "Cert is neither array nor string");
  // A string is a single certificate, or none if it is empty.
  return cert->IsArray() ? static_cast<uint32_t>(cert->Size()) : cert->Size() > 0;
}

std::vector<unsigned char> DigitalSignatureField::GetCert(uint32_t index) const {
  const Obj* const cert = GetSigDict().FindObj("Cert");
  // Without Cert, any index gives empty bytes instead of a failure, unlike an index beyond the end
  // of an array.
  if (!cert) return {};
  if (cert->IsArray()) {
    QOX_REQUIRE(index < cert->Size(), "Index out of range");
    return CopyBytes(*cert->GetAt(index));
  }
  QOX_REQUIRE(cert->IsString(), "Cert is neither array nor byte string");
  QOX_REQUIRE_AS("index == 0", index == 0, "Index out of range - Cert is a byte string, not an array");
  return CopyBytes(*cert);
}

bool DigitalSignatureField::HasSigRefTransformMethod(const char* method) const {
  const Obj* const references = SDF::FindArray(&GetSigDict(), "Reference");
  for (size_t i = 0; references && i < references->Size(); ++i)
    if (SDF::HasName(references->GetAt(i), "TransformMethod", method)) return true;
  return false;
}

Date DigitalSignatureField::GetSigningTime() const {
  Date time;
  if (Obj* const text = GetSigDict().FindObj(N::M)) time.Attach(text);
  return time;
}

void DigitalSignatureField::SetSigDictTimeOfSigning(Date time) {
  time.Update(GetSigDict().PutString(N::M, StringRef("")));
}

UString DigitalSignatureField::GetSigDictText(SDF::Key key) const {
  const Obj* const text = GetSigDict().FindObj(key);
  // A missing entry and an empty one look the same to the caller.
  return text ? text->GetAsPDFText() : UString();
}

DigitalSignatureFieldIterator::DigitalSignatureFieldIterator(SDF::Document& doc)
    : m_at(SDF::FindDict(doc.GetRoot(), N::AcroForm)) {
  // The walk may start at a field of another type, so the first stop is sought here, before anyone
  // calls Current.
  SkipOthers();
}

std::vector<DigitalSignatureField> ListSignedFields(SDF::Document& doc) {
  std::vector<DigitalSignatureField> fields;
  std::unordered_set<const Obj*> known;  // by other widgets
  for (DigitalSignatureFieldIterator at(doc); !at.AtEnd(); at.Next()) {
    const DigitalSignatureField field = at.Current();
    // The dictionary is noted even if it isn't signed, so each field is examined once, however
    // many widgets lead to it.
    if (known.insert(field.GetSDFObj()).second && field.HasCryptographicSignature()) fields.push_back(field);
  }
  return fields;
}

namespace {

UString NameSignature(uint32_t number) { return UString(StringRef("Signature" + std::to_string(number))); }

// The first free name where none was given back, found without a look at each: its number is doubled until a name is
// free, then the last one in use before it is sought.
UString FindFreeName(acroforms::FieldTree& fields) {
  const auto is_free = [&](uint32_t number) {
    UString remaining;
    return !fields.FindDeepest(NameSignature(number), remaining);
  };
  // `used` is 0 or a number in use, and `free` is one whose name is free; both loops keep it so
  // once the first has ended. With 1 to 5 in use, 1, 2 and 4 are tried and 8 is free; then 6 is
  // free and 5 is not, which leaves "Signature6". If 3 was given back, the result is the same: a
  // free name, though not the first.
  uint32_t used = 0, free = 1;
  while (!is_free(free)) free = 2 * (used = free);
  while (free - used > 1) {
    const uint32_t middle = used + (free - used) / 2;
    (is_free(middle) ? free : used) = middle;
  }
  return NameSignature(free);
}

}  // namespace

DigitalSignatureField CreateDigitalSignatureField(SDF::Document& doc, UString name) {
  acroforms::FieldTree fields(doc);
  if (name.Empty()) name = FindFreeName(fields);
  bool joins_other;
  // The constructor checks again that what Create returned is a signature field, and fails
  // otherwise.
  return DigitalSignatureField(fields.Create(name, Field::e_signature, joins_other));
}

}  // namespace qox::PDF

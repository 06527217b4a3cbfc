// A form field for a signature, and what the signature says about itself.
//
//   the field:      /FT /Sig  /V signature  /Lock what the signature will forbid  /SV how the field wants to be signed
//   its signature:  /SubFilter (how it is encoded)  /Contents (the signature proper)  /ByteRange [start length start
//                   length] (the bytes it covers)  /M (date)  /Name /Reason /Location /ContactInfo
//                   /Reference (what it forbids, see SignatureLock.h)
//
// The class is a pointer to the field's dictionary, which belongs to the document. A field that the next save will sign
// has its signature already, with room for what is missing.
#pragma once

#include "base/core/ByteRange.h"
#include "pdf/doc/Date.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldSearch.h"

namespace qox::PDF {

class DigitalSignatureField {
public:
  enum SubFilterType : uint32_t {
    e_adbe_x509_rsa_sha1,
    e_adbe_pkcs7_detached,
    e_adbe_pkcs7_sha1,
    e_ETSI_CAdES_detached,
    e_ETSI_RFC3161,  // a time stamp of the whole document
    e_unknown,
    e_absent
  };
  static const char* SubFilterToString(SubFilterType type);  // an error for the last two

  explicit DigitalSignatureField(const Field& field);  // an error unless it is a field for a signature
  // Of a dictionary that was a field's before.
  static DigitalSignatureField Wrap(SDF::Obj* field_dict) noexcept { return DigitalSignatureField(field_dict); }

  SDF::Obj* GetSDFObj() const noexcept { return mp_field_dict_obj; }
  SDF::Document& GetDocument() const;
  SDF::Obj& GetSigDict() const;  // the signature; an error when there is none
  bool HasCryptographicSignature() const;
  bool HasVisibleAppearance() const;
  // Makes the field one that waits to be signed.
  void ClearSignature(bool remove_appearance = true);

  SubFilterType GetSubFilter() const;
  std::vector<ByteRange> GetByteRanges() const;
  std::vector<unsigned char> GetContents() const;
  uint32_t GetCertCount() const;  // of /Cert, which only old signatures have
  std::vector<unsigned char> GetCert(uint32_t index) const;
  bool HasSigRefTransformMethod(const char* method) const;
  bool IsCertification() const { return HasSigRefTransformMethod("DocMDP"); }

  Date GetSigningTime() const;  // what the signer's clock said
  void SetSigDictTimeOfSigning(Date time);
  UString GetSigDictText(SDF::Key key) const;  // empty when there is none
  void SetSigDictText(SDF::Key key, const UString& text) { GetSigDict().PutText(key, text); }

private:
  explicit DigitalSignatureField(SDF::Obj* field_dict) noexcept : mp_field_dict_obj(field_dict) {}

  SDF::Obj* mp_field_dict_obj;
};

// Walks the fields for signatures, signed or not.
class DigitalSignatureFieldIterator {
public:
  explicit DigitalSignatureFieldIterator(SDF::Document& doc);

  bool AtEnd() const noexcept { return m_at.AtEnd(); }
  DigitalSignatureField Current() const { return DigitalSignatureField::Wrap(m_at.GetField()); }
  void Next() {
    m_at.Next();
    SkipOthers();
  }

private:
  void SkipOthers() {
    while (!m_at.AtEnd() && !m_at.IsForSignature()) m_at.Next();
  }

  FieldSearch m_at;
};

// Those that are signed, or will be with the next save.
std::vector<DigitalSignatureField> ListSignedFields(SDF::Document& doc);

// A new field. One without a name gets a free one.
DigitalSignatureField CreateDigitalSignatureField(SDF::Document& doc, UString name);

}  // namespace qox::PDF

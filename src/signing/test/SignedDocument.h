// Documents with signatures for tests, and the authority that has certified their signers.
#pragma once

#include "crypto/test/TestAuthority.h"
#include "pdf/field/FieldTree.h"
#include "sdf/doc/PageTree.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/test/SavedDocument.h"
#include "signing/field/SignOnSave.h"
#include "signing/field/SignatureLock.h"
#include "signing/field/StdSignatureHandler.h"

namespace qox::PDF {

// Fixture for tests that sign documents: it adds fields to an open document, signs while saving
// and lets the program pdfsig judge the file. A signature goes from AddSignatureField through
// SignOnNextSave into the saved file, and Find gets its field back by name.
class SignedDocument : public SDF::SavedDocument {
protected:
  using N = SDF::N;
  using Obj = SDF::Obj;
  using DocRef = RefPtr<SDF::Document>;

  // "ec" and "rsa" can sign.
  static TestAuthority& Authority() {
    static TestAuthority authority;
    // The initialiser runs on the first call only, so the keys are made once per process and
    // shared by all tests that use this class.
    static const bool is_ready = [] {
      authority.Certify("rsa", "keyUsage=digitalSignature", TestAuthority::kRSA);
      authority.Certify("ec");
      return true;
    }();
    EXPECT_TRUE(is_ready);
    return authority;
  }

  static std::unique_ptr<SDF::SignatureHandler> Signer(const std::string& name) {
    return std::make_unique<SDF::StdSignatureHandler>(
        Common::ParsePKCS12(Authority().Path(name + ".p12"), TestAuthority::kPassword));
  }
  // On the first page, where it shows.
  static DigitalSignatureField AddSignatureField(SDF::Document& doc, const UString& name) {
    const DigitalSignatureField field = CreateDigitalSignatureField(doc, name);
    PutOnPage(doc, *field.GetSDFObj());
    return field;
  }
  static Obj& AddTextField(SDF::Document& doc, const UString& name) {
    bool joins_other;
    Obj& field = *acroforms::FieldTree(doc).Create(name, Field::e_text, joins_other).GetSDFObj();
    PutOnPage(doc, field);
    return field;
  }
  static void PutOnPage(SDF::Document& doc, Obj& field) {
    Obj& page = *SDF::ListPages(doc)[0];
    field.PutName(N::Type, "Annot");
    field.PutName(N::Subtype, "Widget");
    field.PutRect(N::Rect, 0, 0, 0, 0);
    field.PutNumber("F", 4);
    // Page and widget must know each other: /P leads to the page, and /Annots of the page lists
    // the widget.
    field.PutCopy(N::P, page);
    SDF::GetOrCreateArray(page, N::Annots).PushBackCopy(field);
  }
  // Signs with the key of the signer and saves as `file`.
  void Sign(SDF::Document& doc, const UString& field, const std::string& file, const std::string& signer = "ec",
            SignatureKind kind = SignatureKind::approval, uint32_t flags = SDF::e_incremental) const {
    // This only prepares the signature. It is made during the save that follows, when the bytes to
    // be signed are settled.
    SignOnNextSave(AddSignatureField(doc, field), kind, Signer(signer));
    SDF::SaveToPath(doc, Path(file), flags, "%PDF-1.7");
  }
  static DigitalSignatureField Find(SDF::Document& doc, const UString& name) {
    return DigitalSignatureField(FindField(doc.GetRoot()->FindObj(N::AcroForm), name).Current());
  }

  void ExpectValid(const std::string& file, int signatures, const std::string& options = "") const {
    // `options` stands directly before the file name, so it has to end with a space. With -nocert
    // pdfsig checks the signatures but not the certificates.
    Shell("timeout 60 pdfsig -nocert " + options + file);
    const std::string said = Contents("log");
    int valid = 0;
    // The step by one character keeps the next search from finding the same place again.
    for (size_t at = 0; (at = said.find("Signature is Valid", at)) != std::string::npos; ++at) ++valid;
    EXPECT_EQ(valid, signatures) << file << said;
  }
};

}  // namespace qox::PDF

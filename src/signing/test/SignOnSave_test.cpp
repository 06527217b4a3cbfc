// Fields are prepared, the save signs them, and other programs find the signatures good.
#include "base/core/Exception.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Save.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/security/StdSecurityHandler.h"
#include "signing/test/SignedDocument.h"

namespace qox::PDF {
namespace {

// Signs form fields of a PDF as it is saved, then checks the result from the written file and from
// the field in memory. SignOnNextSave prepares a field and the following SaveToPath completes the
// signature, so whatever is to be signed has to be set between opening the document and that save.
// ExpectAccepted lets the openssl program judge a signature, and ErrorOf turns a refusal into text
// that can be compared. The tests go through keys and encodings, a document with a password, calls
// that fail, field locks and damaged field trees.
class SignOnSave : public SignedDocument {
protected:
  // OpenSSL checks the signature against the bytes that it covers. With -cades, it must name its certificate.
  void ExpectAccepted(const std::string& file, const DigitalSignatureField& field, const std::string& options) const {
    const std::string bytes = Contents(file);
    std::string covered;
    // The ranges leave out the gap that holds the signature itself. With ranges {0, 100} and {300,
    // 50}, the 150 bytes joined here skip 100 to 299.
    for (const ByteRange& range : field.GetByteRanges()) covered += bytes.substr(range.offset, range.size);
    // The stream is a temporary, so it is flushed and closed at the end of the statement, before
    // openssl reads the file.
    std::ofstream(m_folder / "covered", std::ios::binary) << covered;
    const std::vector<unsigned char> cms = field.GetContents();
    std::ofstream(m_folder / "cms", std::ios::binary) << std::string(cms.begin(), cms.end());
    // -binary keeps openssl from translating line ends, which would change the digest. The input
    // names are relative, so the command has to run in m_folder.
    EXPECT_EQ(Shell("openssl cms -verify -binary -inform DER -in cms -content covered -purpose any -out /dev/null " +
                    options + " -CAfile " + Authority().Path("root.pem").ConvertToUtf8()),
              0)
        << Contents("log");
  }
};

// An action that throws nothing gives an empty string, so a refusal that fails to happen shows up
// as a mismatch with the expected message. Exceptions of other types pass through and fail the
// test.
std::string ErrorOf(const std::function<void()>& action) {
  try {
    action();
    return "";
  } catch (const Common::Exception& e) {
    return e.GetMessage();
  }
}

}  // namespace

TEST_F(SignOnSave, EveryKeyAndFormAndSave) {
  const struct {
    const char* signer;
    DigitalSignatureField::SubFilterType encoding;
    Crypto::DigestAlgorithm::Type digest;
    uint32_t flags;
    SignatureKind kind;
  } cases[] = {
      {"rsa", DigitalSignatureField::e_adbe_pkcs7_detached, Crypto::DigestAlgorithm::e_sha256, 0,
       SignatureKind::approval},
      {"rsa", DigitalSignatureField::e_ETSI_CAdES_detached, Crypto::DigestAlgorithm::e_sha512, SDF::e_linear_layout,
       SignatureKind::certification},
      {"ec", DigitalSignatureField::e_adbe_pkcs7_detached, Crypto::DigestAlgorithm::e_sha384, SDF::e_incremental,
       SignatureKind::certification},
      {"ec", DigitalSignatureField::e_ETSI_CAdES_detached, Crypto::DigestAlgorithm::e_sha1, SDF::e_legacy_syntax,
       SignatureKind::approval},
  };
  for (const auto& [signer, encoding, digest, flags, kind] : cases) {
    SCOPED_TRACE(std::string(signer) + std::to_string(encoding));
    const DocRef doc = Open(Path("a.pdf"));
    DigitalSignatureField field = AddSignatureField(*doc, u"first");
    UseSubFilter(field, encoding, true);
    SetPreferredDigestAlgorithm(field, digest, true);
    SignOnNextSave(field, kind, Signer(signer));
    // The text imitates the entries that a save has to fill in. A save that searched the output
    // for these words could patch the Reason instead of the real entries.
    field.SetSigDictText("Reason", u"/Contents <00>) /ByteRange [0 0 0 0]");
    SDF::SaveToPath(*doc, Path("b.pdf"), flags, "%PDF-1.7");
    EXPECT_EQ(field.GetSubFilter(), encoding);
    EXPECT_EQ(field.IsCertification(), kind == SignatureKind::certification);
    const bool is_pades = encoding == DigitalSignatureField::e_ETSI_CAdES_detached;
    ExpectAccepted("b.pdf", field, is_pades ? "-cades" : "");
    ExpectValid("b.pdf", 1);
    // The field was signed by the save above, so preparing it again must throw. Both expected
    // texts are cut to 44 characters, the length compared here.
    EXPECT_EQ(ErrorOf([&] { SignOnNextSave(field, kind, Signer(signer)); }).substr(0, 44),
              kind == SignatureKind::approval ? "Signature already cryptographically signed. "
                                              : "Cannot certify -- certification already pres");
    // The second signature goes on the document still in memory, the third on one reopened from
    // disk. All three must hold in d.pdf, so later saves may not disturb earlier signatures.
    Sign(*doc, u"second", "c.pdf", "rsa");
    Sign(*Open(Path("c.pdf")), u"third", "d.pdf", "ec");
    ExpectValid("d.pdf", 3);
  }
}

TEST_F(SignOnSave, EncryptedDocuments) {
  const DocRef doc = Open(Path("a.pdf"));
  auto security = std::make_unique<SDF::StdSecurityHandler>(SDF::StdSecurityHandler::e_aes_256);
  // The password is set before the handler is moved into the document, because the pointer is
  // empty afterwards.
  security->ChangeUserPassword(UString(u"secret"));
  SDF::SetSecurityHandler(*doc, std::move(security));
  Sign(*doc, u"first", "b.pdf", "rsa", SignatureKind::approval, 0);
  Sign(*doc, u"second", "c.pdf");
  ExpectValid("c.pdf", 2, "-upw secret ");
}

TEST_F(SignOnSave, WhatFailsLeavesTheFieldAsItWas) {
  const DocRef doc = Open(Path("a.pdf"));
  DigitalSignatureField a = AddSignatureField(*doc, u"a"), b = AddSignatureField(*doc, UString());
  const auto sign = [](DigitalSignatureField field) { SignOnNextSave(field, SignatureKind::approval, Signer("ec")); };
  b.GetSDFObj()->PutDict("Lock")->PutName("Action", "Some");
  EXPECT_EQ(ErrorOf([&] { sign(b); }), "Invalid Action name");
  // Without this the bad Lock would still be there, and the next check could fail for the wrong
  // reason.
  b.GetSDFObj()->Erase("Lock");
  // Flag 64 marks the DigestMethod constraint as required, which signing refuses here.
  b.GetSDFObj()->PutDict("SV")->PutNumber("Ff", 64);
  EXPECT_EQ(ErrorOf([&] { sign(b); }), "Required DigestMethod constraint for signing is not supported.");
  b.GetSDFObj()->Erase("SV");
  // Two refused attempts must leave no signature dictionary behind, so reading a text from it
  // throws.
  EXPECT_EQ(ErrorOf([&] { b.GetSigDictText("Reason"); }), "Either digital signature field or dictionary is invalid");
  EXPECT_FALSE(b.HasCryptographicSignature());

  SignOnNextSave(a, SignatureKind::certification, Signer("ec"));
  // Field a is prepared but not saved, and only one signature can wait for a save.
  EXPECT_EQ(ErrorOf([&] { sign(b); }), "Must save document before signing a second signature.");
  EXPECT_FALSE(b.HasCryptographicSignature());
  // Clearing the waiting certification also takes Perms out of the root and makes room for b to be
  // signed.
  a.ClearSignature();
  EXPECT_FALSE(doc->GetRoot()->FindObj(N::Perms));
  sign(b);
  SDF::SaveToPath(*doc, Path("b.pdf"), SDF::e_incremental, "");
  ExpectValid("b.pdf", 1);
  b.ClearSignature();
  EXPECT_EQ(doc->GetRoot()->FindObj(N::AcroForm)->FindObj(N::SigFlags)->GetNumber(), 0);
}

TEST_F(SignOnSave, LocksAreTakenIntoTheSignature) {
  const struct {
    FieldPermissions action;
    // The expected lists are compared in order, which is the order the fields are added below. The
    // name "none" matches no field and drops out, and excluding a locks the signature field too.
    std::vector<UString> names, locked;
  } cases[] = {{e_lock_all, {}, {u"a", u"b", u"signature"}},
               {e_include, {u"a", u"none"}, {u"a"}},
               {e_exclude, {u"a"}, {u"b", u"signature"}}};
  for (const auto& [action, names, locked] : cases) {
    const DocRef doc = Open(Path("a.pdf"));
    const Field a(&AddTextField(*doc, u"a")), b(&AddTextField(*doc, u"b"));
    const DigitalSignatureField field = AddSignatureField(*doc, u"signature");
    EXPECT_EQ(GetDocumentPermissions(field), e_annotating_formfilling_signing_allowed);
    SetDocumentPermissions(field, e_formfilling_signing_allowed);
    EXPECT_TRUE(GetLockedFields(field).empty());
    // The next call must replace this choice, not add to it: including a afterwards has to give
    // {a}, without b.
    SetFieldPermissions(field, e_include, {u"b"});
    SetFieldPermissions(field, action, names);
    EXPECT_EQ(GetLockedFields(field), locked);
    SignOnNextSave(field, SignatureKind::certification, Signer("ec"));
    SDF::SaveToPath(*doc, Path("b.pdf"), 0, "%PDF-1.7");
    // With Lock gone, the same answer can only come from what the save put into the signature.
    field.GetSDFObj()->Erase("Lock");
    EXPECT_EQ(GetLockedFields(field), locked);
    EXPECT_EQ(GetDigitalSignaturePermissions(*doc), e_formfilling_signing_allowed);
    // Field a is locked by e_lock_all and by including it, so only e_exclude frees it. Field b is
    // free only when a alone is included.
    EXPECT_EQ(IsLockedByDigitalSignature(a), action != e_exclude);
    EXPECT_EQ(IsLockedByDigitalSignature(b), action != e_include);
    EXPECT_EQ(ErrorOf([&] { SetDocumentPermissions(field, e_no_changes_allowed); }),
              "Cannot set document permissions: digital signature field is already signed.");
  }
  EXPECT_EQ(ErrorOf([&] { SetFieldPermissions(AddSignatureField(*Open(Path("a.pdf")), u"x"), e_lock_all, {u"a"}); }),
            "Action argument is e_lock_all, but field names supplied");
}

// Damaged forms must not hide what they have: a document would count as unsigned.
TEST_F(SignOnSave, SignaturesAreFoundWhereverTheyHang) {
  // Only the downward link is written; the kid gets no Parent.
  const auto add_kid = [](Obj& field, Obj& kid) { SDF::GetOrCreateArray(field, N::Kids).PushBackCopy(kid); };
  const std::pair<const char*, std::function<void(SDF::Document&, Obj&)>> cases[] = {
      {"a widget that doesn't know its field",
       [&](SDF::Document& doc, Obj& field) { add_kid(field, *doc.CreateIndirectDict()); }},
      {"a list without widgets", [](SDF::Document&, Obj& field) { field.PutArray(N::Kids); }},
      {"a field below it",
       [&](SDF::Document& doc, Obj& field) {
         // A name of its own makes this kid a field, not just a widget.
         Obj& kid = *doc.CreateIndirectDict();
         kid.PutText(N::T, u"x");
         add_kid(field, kid);
       }},
      {"fields before it that hold each other many times",
       [&](SDF::Document& doc, Obj& field) {
         Obj& fields = *doc.GetRoot()->FindObj(N::AcroForm)->FindObj(N::Fields);
         Obj* knot = doc.CreateIndirectDict();
         // Every level holds the one below twice, so 41 dictionaries give 2^40 paths to the
         // lowest. A search that follows every path would practically never end; it has to
         // remember what it has visited.
         for (int i = 0; i < 40; ++i) {
           Obj& above = *doc.CreateIndirectDict();
           for (int k = 0; k < 2; ++k) add_kid(above, *knot);
           knot = &above;
         }
         // At the front, the knot is met before the signature field, which the next line confirms
         // is no longer first.
         fields.InsertCopy(0, *knot);
         EXPECT_NE(fields.GetObjIndex(&field), 0u);
       }},
  };
  for (const auto& [name, damage] : cases) {
    const DocRef doc = Open(Path("a.pdf"));
    const DigitalSignatureField field = AddSignatureField(*doc, u"signature");
    damage(*doc, *field.GetSDFObj());
    SignOnNextSave(field, SignatureKind::certification, Signer("ec"));
    SDF::SaveToPath(*doc, Path("b.pdf"), 0, "%PDF-1.7");
    const DocRef saved = Open(Path("b.pdf"));
    // ASSERT stops here on a wrong count, since the next line reads element 0.
    ASSERT_EQ(ListSignedFields(*saved).size(), 1u) << name;
    // The field belongs to another document object, so the two are matched by object number, which
    // this save must keep.
    EXPECT_EQ(ListSignedFields(*saved)[0].GetSDFObj()->GetObjNum(), field.GetSDFObj()->GetObjNum()) << name;
    EXPECT_EQ(GetDigitalSignaturePermissions(*saved), e_annotating_formfilling_signing_allowed) << name;
  }
}

}  // namespace qox::PDF

// Signatures cover the whole saved file, whatever its form, and other programs find them good.
#include "base/core/Exception.h"
#include "io/streams/StdFile.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/history/UndoHistory.h"
#include "sdf/save/CustomSignature.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/save/SignatureManager.h"
#include "sdf/security/SecurityStore.h"
#include "sdf/test/SavedDocument.h"

namespace qox::SDF {
namespace {

// Fixture that lets openssl make the signatures and pdfsig judge them, so that neither side of the
// check relies on the code under test.
class SigningTest : public SavedDocument {
protected:
  // Collects the bytes to be signed and passes them to Sign. CreateSignature doesn't clear them,
  // so Reset has to come before the next signature when a handler is used again. It refers to the
  // test, which must outlive it.
  class Signer : public SignatureHandler {
  public:
    explicit Signer(const SigningTest& test) : m_test(test) {}
    UString GetName() override { return u"Adobe.PPKLite"; }
    void AppendData(const unsigned char* data, size_t size) override {
      m_data.append(reinterpret_cast<const char*>(data), size);
    }
    bool Reset() override {
      m_data.clear();
      return true;
    }
    std::vector<unsigned char> CreateSignature() override { return m_test.Sign(m_data); }

  private:
    const SigningTest& m_test;
    std::string m_data;
  };

  void SetUp() override {
    SavedDocument::SetUp();
    ASSERT_EQ(Shell("openssl req -x509 -newkey rsa:2048 -nodes -keyout key -out cert -subj /CN=Signer -days 9"), 0);
  }
  std::vector<unsigned char> Sign(const std::string& data) const {
    std::ofstream(m_folder / "data", std::ios::binary) << data;
    // The signature is detached: the data itself stays out of it. -binary keeps openssl from
    // changing line ends, which would make the digest differ from that of the file's bytes.
    EXPECT_EQ(Shell("openssl cms -sign -binary -md sha256 -in data -signer cert -inkey key -outform DER -out sig"), 0);
    const std::string signature = Contents("sig");
    return {signature.begin(), signature.end()};
  }

  // The value decides the kind: with null it becomes a text field, otherwise a signature field
  // holding that dictionary. The form is created with the first field, and the empty rectangle
  // keeps the widget invisible.
  static Obj* AddField(Document& doc, const std::string& name, Obj* value) {
    Obj* root = doc.GetRoot();
    Obj* form = root->FindObj("AcroForm");
    if (!form) (form = root->PutDict("AcroForm"))->PutArray("Fields");
    Obj* field = doc.CreateIndirectDict();
    field->PutName(N::Type, "Annot");
    field->PutName(N::Subtype, "Widget");
    field->PutName(N::FT, value ? "Sig" : "Tx");
    field->PutString(N::T, name);
    field->PutRect("Rect", 0, 0, 0, 0);
    field->PutCopy("P", *ListPages(doc)[0]);
    if (value) field->PutCopy(N::V, *value);
    form->FindObj("Fields")->PushBackCopy(*field);
    return field;
  }
  // Returns the field, not the signature dictionary, which is found under V. Contents and
  // ByteRange are left to the save or to the caller.
  static Obj* AddSignature(Document& doc, const std::string& name) {
    Obj* dict = doc.CreateIndirectDict();
    dict->PutName(N::Type, "Sig");
    dict->PutName(N::Filter, "Adobe.PPKLite");
    dict->PutName("SubFilter", "adbe.pkcs7.detached");
    return AddField(doc, name, dict);
  }
  void ExpectValid(const std::string& file, int signatures) const {
    Shell("timeout 60 pdfsig -nocert " + file + " | tee said");
    const std::string said = Contents("said");
    int valid = 0, total = 0;
    for (size_t at = 0; (at = said.find("Signature is Valid", at)) != std::string::npos; ++at) ++valid;
    for (size_t at = 0; (at = said.find("Total document signed", at)) != std::string::npos; ++at) ++total;
    // The count of valid signatures must be exact, but one that covers the whole file is enough:
    // once a second is appended, the first covers only the part before it.
    EXPECT_EQ(valid, signatures) << file << said;
    EXPECT_GE(total, 1) << file << said;
  }
};

}  // namespace

TEST_F(SigningTest, EveryFormOfSave) {
  for (uint32_t flags :
       {uint32_t{e_prune_unreachable}, uint32_t{e_legacy_syntax}, uint32_t{e_linear_layout}, uint32_t{e_incremental}}) {
    const RefPtr<Document> doc = Open(Path("a.pdf"));
    Document& impl = *doc;
    impl.Part<UndoHistory>();
    const auto handler = impl.Part<SignatureManager>().AddSignatureHandler(std::make_unique<Signer>(*this));
    Obj* field = AddSignature(*doc, "first");
    // Nothing is signed yet. The handler is called during the save, when the final bytes are
    // known.
    impl.Part<SignatureManager>().SetPendingSignature(*field, handler);
    SaveToPath(impl, Path("b.pdf"), flags, "%PDF-1.7");
    ExpectValid("b.pdf", 1);
    EXPECT_EQ(field->FindObj(N::V)->FindObj("ByteRange")->GetAt(0)->GetNumber(), 0);

    // A second one keeps the first.
    field = AddSignature(*doc, "second");
    // The first signature stays valid only if the bytes it covers don't change, so this save must
    // add to the file and not rewrite it.
    impl.Part<SignatureManager>().SetPendingSignature(*field, handler);
    Filters::StdFile file(Path("c.pdf"), Filters::StdFile::e_write_mode);
    SaveToFilter(impl, file);
    ExpectValid("c.pdf", 2);
  }
}

TEST_F(SigningTest, TheCallerSigns) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  Document& impl = *doc;
  impl.Part<UndoHistory>();
  // The name, like the reason below, contains text that looks like a signature's entry. Whoever
  // looks for the place by searching for such text would write into the wrong string.
  Obj* field = AddSignature(*doc, "own (/Contents <00>)");
  Obj* dict = field->FindObj(N::V);
  dict->PutText("Reason", u"not ) this /Contents<00>");
  dict->PutString(N::Contents, std::string(4000, '\0'));
  // The placeholders have ten digits so that the real offsets fit in without moving anything.
  for (int range : {0, 1111111111, 1111111111, 1111111111}) {
    Obj* ranges = dict->FindObj("ByteRange");
    (ranges ? ranges : dict->PutArray("ByteRange"))->PushBackNumber(range);
  }
  SaveToPath(impl, Path("b.pdf"), e_incremental, "");

  // What a caller does: he fills in the ranges and signs what they cover.
  std::string file = Contents("b.pdf");
  // The range leaves out the hex string with its brackets. 4000 bytes take 8000 digits, so a start
  // of 1000 gives an end of 9002.
  const size_t start = file.find("<0000000000"), end = file.find('>', start) + 1;
  std::string ranges =
      "[0 " + std::to_string(start) + " " + std::to_string(end) + " " + std::to_string(file.size() - end) + "]";
  const size_t place = file.rfind("[0 1111111111");
  // Blanks fill the array up to its old length, which keeps both offsets true. This must happen
  // before signing, since the ranges are part of the signed bytes.
  ranges.resize(file.find(']', place) + 1 - place, ' ');
  file.replace(place, ranges.size(), ranges);
  std::ofstream(m_folder / "b.pdf", std::ios::binary) << file;
  const auto signature = Sign(file.substr(0, start) + file.substr(end));

  // One byte more than the 4000 reserved. It must be refused before anything is written, as the
  // next check compares the file on disk.
  EXPECT_THROW(SaveCustomSignatureToPath(impl, std::vector<unsigned char>(4001), field, Path("b.pdf")),
               Common::Exception);
  EXPECT_EQ(Contents("b.pdf"), file);
  const auto saved = SaveCustomSignatureToBuffer(impl, signature, field);
  EXPECT_EQ(saved.size(), file.size());
  SaveCustomSignatureToPath(impl, signature, field, Path("b.pdf"));
  ExpectValid("b.pdf", 1);
  EXPECT_EQ(dict->FindObj(N::Contents)->GetRawBuffer()[0], signature[0]);
}

TEST_F(SigningTest, LocksFields) {
  // The numbers are the expected flags of the fields a and b, where 1 means read-only. "All" locks
  // b too, though the list names only a.
  const struct {
    const char* action;
    int a, b;
  } cases[] = {{"All", 1, 1}, {"Include", 1, 0}, {"Exclude", 0, 1}};
  for (const auto& [action, a, b] : cases) {
    const RefPtr<Document> doc = MakeDocument();
    const auto lock = doc->CreateIndirectDict();
    lock->PutName("Action", action);
    lock->PutArray("Fields")->PushBackString("a");
    Obj* fields[] = {AddField(*doc, "a", nullptr), AddField(*doc, "b", nullptr)};
    UpdateAcroFormForSigs(*doc, lock);
    for (const int i : {0, 1}) {
      const Obj* flags = fields[i]->FindObj("Ff");
      EXPECT_EQ(flags ? flags->GetNumber() : 0, i ? b : a) << action;
    }
    // 3 is the sum of 1, signatures exist, and 2, the file may only be appended to.
    EXPECT_EQ(doc->GetRoot()->FindObj("AcroForm")->FindObj("SigFlags")->GetNumber(), 3);
  }
}

// As OpenSSL makes them.
TEST_F(SigningTest, ReadsWhatIsKeptForLaterChecks) {
  // The one certificate serves as authority, subject and responder. set -e makes any failing step
  // fail the whole script.
  ASSERT_EQ(Shell(R"((set -e
    openssl x509 -in cert -outform DER -out cert.der
    printf '[ca]\ndefault_ca=x\n[x]\ndatabase=index\ndefault_md=sha256\ndefault_crl_days=9\n' >config
    serial=$(openssl x509 -in cert -noout -serial | cut -d= -f2)
    printf 'V\t991231000000Z\t\t%s\tunknown\t/CN=Signer\n' $serial >index
    openssl ca -gencrl -config config -keyfile key -cert cert -out crl.pem
    openssl crl -in crl.pem -outform DER -out crl
    openssl ocsp -issuer cert -cert cert -reqout request
    openssl ocsp -index index -CA cert -rsigner cert -rkey key -reqin request -respout ocsp))"),
            0)
      << Contents("log");
  const RefPtr<Document> doc = MakeDocument();
  const auto add = [&](Obj* array, const std::string& name) {
    const std::string data = Contents(name);
    array->PushBackCopy(*doc->CreateIndirectStream(data.data(), data.size(), nullptr));
  };
  Obj* dss = doc->CreateIndirectDict();
  EXPECT_TRUE(Common::GetRevocationInfoFromDSS(*dss).crls.empty());
  add(dss->PutArray("CRLs"), "crl");
  add(dss->PutArray("OCSPs"), "ocsp");
  add(dss->PutArray("Certs"), "cert.der");
  // An entry that can't be parsed is skipped without losing the good one, so of two lists one is
  // counted.
  const std::string damaged = "no list";
  dss->FindObj("CRLs")->PushBackCopy(*doc->CreateIndirectStream(damaged.data(), damaged.size(), nullptr));
  const auto evidence = Common::GetRevocationInfoFromDSS(*dss);
  EXPECT_EQ(evidence.crls.size(), 1);
  EXPECT_EQ(evidence.ocsp_responses.size(), 1);
  const auto certs = Common::GetCertsFromDSS(*dss);
  ASSERT_EQ(certs.size(), 1);
  EXPECT_EQ(certs[0].GetSubjectField().GetAllAttributesAndValues().at(0).value, UString(u"Signer"));
}

}  // namespace qox::SDF

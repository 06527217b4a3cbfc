// Encryption: files of another program open with either password, and ours open there.
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "base/core/Exception.h"
#include "io/codecs/test/Run.h"
#include "io/streams/test/TempFolder.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Save.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/security/KavelloCustomSecurityHandler.h"
#include "sdf/security/SecurityManager.h"
#include "sdf/streams/SaveJournal.h"
#include "sdf/test/TestDocument.h"

namespace qox::SDF {
namespace {

constexpr char kTitle[] = "a title that is encrypted";
constexpr char kMetadata[] = "<?xpacket begin=''?>some metadata<?xpacket end='w'?>";

// Fixture for encryption in both directions. A test writes plain.pdf with MakePlain, lets qpdf
// encrypt it or sets a handler and saves it here, then reopens the result and compares it through
// ExpectContent or with what qpdf reports.
class Security : public testing::Test {
protected:
  std::string Path(const std::string& name) const { return m_folder.Path(name).ConvertToUtf8(); }

  // What the command prints. "{}" stands for the folder.
  std::string Run(std::string command) const {
    // The loop ends because the path put in holds no "{}" itself. The redirection added below
    // belongs to the last command of a pipeline, so after filters only their output reaches the
    // log. The exit status isn't looked at: callers judge by the returned text or by the file the
    // command should have written.
    for (size_t at; (at = command.find("{}")) != std::string::npos;) command.replace(at, 2, Path("."));
    std::system((command + " > " + Path("log") + " 2>&1").c_str());
    return m_folder.Contents("log");
  }
  void Save(Document& doc, const std::string& name) const {
    Filters::StdFile file(Path(name).c_str(), Filters::StdFile::e_write_mode);
    SaveJournal journal;
    WriteDocument(doc, file, &journal);
  }
  RefPtr<Document> Open(const std::string& name) const { return MakeRef<Document>(m_folder.Path(name)); }

  void MakePlain() const {
    Document doc;
    Obj* trailer = doc.GetObj(0);
    Obj* root = trailer->PutCopy("Root", *doc.CreateIndirectDict());
    root->PutName("Type", "Catalog");
    root->PutString("Lang", "en-GB");
    Obj* pages = root->PutCopy("Pages", *doc.CreateIndirectDict());
    pages->PutName("Type", "Pages");
    pages->PutNumber("Count", 1);
    Obj* page = pages->PutArray("Kids")->PushBackCopy(*doc.CreateIndirectDict());
    page->PutName("Type", "Page");
    page->PutCopy("Parent", *pages);
    page->PutRect("MediaBox", 0, 0, 100, 100);
    // Metadata hangs on the catalog and on the page, so with the kinds that leave metadata in
    // clear text a reader has to get a page's stream right too, not just that of the document. The
    // size leaves out the closing zero byte, as ExpectContent compares the whole stream with the
    // string.
    for (Obj* owner : {root, page}) {
      Obj* metadata = doc.CreateIndirectStream(kMetadata, sizeof kMetadata - 1, nullptr);
      metadata->PutName("Type", "Metadata");
      metadata->PutName("Subtype", "XML");
      owner->PutCopy("Metadata", *metadata);
    }
    trailer->PutCopy("Info", *doc.CreateIndirectDict())->PutString("Title", kTitle);
    Save(doc, "plain.pdf");
  }
  // Needs a document that is unlocked already. It reads strings, then streams, which may be
  // encrypted by different rules.
  static void ExpectContent(Document& doc) {
    Obj* root = doc.GetRoot();
    EXPECT_EQ(root->FindObj("Lang")->GetUTF8String(), "en-GB");
    EXPECT_EQ(doc.GetObj(0)->FindObjWithPath("Info/Title")->GetUTF8String(), kTitle);
    const Obj* page = root->FindObjWithPath("Pages/Kids")->GetAt(0);
    for (const Obj* owner : {static_cast<const Obj*>(root), page})
      EXPECT_EQ(Filters::ReadAll(*owner->FindObj("Metadata")->GetDecodedStream()), kMetadata);
    // The new document has no key, so the import must carry the data over decrypted; a copy of the
    // raw bytes would fail the comparison here.
    const auto other = MakeRef<Document>();
    const Obj* copy = ImportObj(*other, root->FindObj("Metadata"), true);
    EXPECT_EQ(Filters::ReadAll(*copy->GetDecodedStream()), kMetadata);
  }
  // The cast is unchecked, so call this only once a handler is set. It is the one used for
  // writing: a right or password changed through it shows in the next save.
  static StdSecurityHandler& Handler(Document& doc) { return static_cast<StdSecurityHandler&>(*doc.crypt.writing); }

  Filters::TempFolder m_folder;
};

// Each entry follows the two passwords of qpdf's --encrypt and starts with the key length in bits.
// Together they cover RC4 with 40 and 128 bits, and AES with 128 bits and with 256 bits in
// revisions 6 and 5. qpdf writes the RC4 ones only with --allow-weak-crypto.
constexpr const char* kKinds[] = {
    "40", "128 --use-aes=n", "128 --use-aes=y --cleartext-metadata", "256 --cleartext-metadata", "256 --force-R5",
};

}  // namespace

TEST_F(Security, BothPasswordsOpenAndSurviveChanges) {
  MakePlain();
  for (const std::string kind : kKinds) {
    for (const std::string packing : {"generate", "disable"}) {
      SCOPED_TRACE(kind + ", object streams: " + packing);
      // The accented letter is there because its bytes depend on the revision: the 40 and 128 bit
      // schemes take it as the single byte E9, those with 256 bits as the UTF-8 bytes C3 A9. An
      // ASCII password would open the file even if the two were mixed up.
      Run("qpdf --allow-weak-crypto --object-streams=" + packing + " --encrypt us\xC3\xA9r owner " + kind +
          " -- {}/plain.pdf {}/in.pdf");
      for (const std::string password : {"us\xC3\xA9r", "owner"}) {
        const RefPtr<Document> doc = Open("in.pdf");
        Document& impl = *doc;
        EXPECT_TRUE(impl.IsLocked());
        // Taking the encryption away needs the content in readable form, so it is refused while
        // the document is locked.
        EXPECT_THROW(SetSecurityHandler(impl, nullptr), Common::Exception);
        // Either outcome is fine. With object streams the catalog may itself need the key, without
        // them it can be reached. What counts is that this early attempt leaves nothing behind
        // that spoils the same lookup in ExpectContent.
        try {
          impl.GetRoot()->FindObj("Lang");  // its text can't be read yet
        } catch (const Common::Exception&) {
        }
        // A wrong password is an answer, not an error: the call returns false, and the same
        // document must still accept the right one on the next line.
        EXPECT_FALSE(InitStdSecurityHandler(impl, UString(u"wrong")));
        ASSERT_TRUE(InitStdSecurityHandler(impl, UString(StringRef(password))));
        EXPECT_TRUE(InitSecurityHandler(impl, nullptr));  // asks for no other password
        EXPECT_FALSE(impl.IsLocked());
        ExpectContent(*doc);
        // Only the owner password gives full rights, while the line after holds for both, as it
        // tells that the file has an owner password of its own.
        EXPECT_EQ(Handler(*doc).GetPermission(SecurityHandler::e_master), password == "owner");
        EXPECT_TRUE(Handler(*doc).IsMasterPasswordRequired());

        if (packing == "generate") continue;
        // When the file was opened with the user password, the owner password was never typed, yet
        // out.pdf has to open with it. What the file kept for it must therefore survive the change
        // of rights, which itself has to show in the report.
        Handler(*doc).SetPermission(SecurityHandler::e_print_doc, false);
        Save(*doc, "out.pdf");
        for (const std::string again : {"us\xC3\xA9r", "owner"}) {
          const std::string report = Run("qpdf --password=" + again + " --check --show-encryption {}/out.pdf");
          EXPECT_NE(report.find("No syntax or stream encoding errors"), std::string::npos) << report;
          EXPECT_NE(report.find(again == "owner" ? "is owner password" : "is user password"), std::string::npos);
          EXPECT_NE(report.find("print low resolution: not allowed"), std::string::npos) << report;
        }
      }
    }
  }
}

// Its objects are found by a scan of the file, and those in object streams only with the key.
TEST_F(Security, DamagedFilesOpenAndAreSaved) {
  MakePlain();
  for (const std::string packing : {"generate", "disable"}) {
    SCOPED_TRACE(packing);
    Run("qpdf --object-streams=" + packing + " --encrypt user owner 256 -- {}/plain.pdf {}/in.pdf");
    const std::string file = m_folder.Contents("in.pdf");
    // Cuts off the last startxref and the offset after it, so nothing tells the reader where the
    // cross-reference data lies.
    m_folder.File("in.pdf", file.substr(0, file.rfind("startxref")));
    const RefPtr<Document> doc = Open("in.pdf");
    Document& impl = *doc;
    EXPECT_TRUE(impl.IsLocked() && impl.has_repaired_xref);
    // Touches the objects while the key is missing; number 0 is the trailer and is passed over.
    // Whatever fails to load now must load properly once the password is given.
    for (uint32_t number = 1; number < impl.xref.GetSize(); ++number) impl.GetObj(number)->IsDict();
    ASSERT_TRUE(InitStdSecurityHandler(impl, StringRef("user")));
    ExpectContent(*doc);
    SaveToPath(impl, m_folder.Path("out.pdf"), 0, "%PDF-1.7");
    const RefPtr<Document> saved = Open("out.pdf");
    ASSERT_TRUE(InitStdSecurityHandler(*saved, StringRef("owner")));
    ExpectContent(*saved);
  }
}

TEST_F(Security, APasswordChangesAlone) {
  MakePlain();
  // The last two members are the passwords that must work after the change. The third case
  // replaces the owner password after opening with the user password alone.
  const struct {
    const char* opened_with;
    void (StdSecurityHandler::*change)(StringRef);
    std::string user, owner;
  } cases[] = {
      {"owner", &StdSecurityHandler::ChangeUserPassword, "new", "owner"},
      {"owner", &StdSecurityHandler::ChangeMasterPassword, "user", "new"},
      {"user", &StdSecurityHandler::ChangeMasterPassword, "user", "new"},
  };
  for (const std::string kind : kKinds) {
    Run("qpdf --allow-weak-crypto --encrypt user owner " + kind + " -- {}/plain.pdf {}/in.pdf");
    for (const auto& c : cases) {
      SCOPED_TRACE(kind + ", opened with " + c.opened_with + ", then " + c.user + " and " + c.owner);
      const RefPtr<Document> doc = Open("in.pdf");
      ASSERT_TRUE(InitStdSecurityHandler(*doc, StringRef(c.opened_with)));
      (Handler(*doc).*c.change)("new");
      Save(*doc, "out.pdf");
      // All three are tried on each file, so the replaced password is tested as well. In the first
      // case "user" equals neither c.user nor c.owner, and the report may then contain neither
      // phrase.
      for (const std::string password : {"user", "owner", "new"}) {
        const std::string report = Run("qpdf --password=" + password + " --show-encryption {}/out.pdf");
        EXPECT_EQ(report.find("is owner password") != std::string::npos, password == c.owner) << report;
        EXPECT_EQ(report.find("is user password") != std::string::npos, password == c.user) << report;
      }
    }
  }
}

// What another program says when a right is missing
TEST_F(Security, RightsAreThoseOfTheStandard) {
  MakePlain();
  // The second member lists the lines qpdf marks as not allowed when just this right is taken
  // away. Without e_print_doc both print lines go, without e_print_faithful only the one for high
  // resolution.
  const struct {
    SecurityHandler::Permission right;
    std::string missing;
  } cases[] = {
      {SecurityHandler::e_modify, "modify other"},
      {SecurityHandler::e_print_doc, "print low resolution\nprint high resolution"},
      {SecurityHandler::e_print_faithful, "print high resolution"},
      {SecurityHandler::e_copy_content, "extract for any purpose"},
      {SecurityHandler::e_annotate, "modify annotations"},
      {SecurityHandler::e_fill_in, "modify forms"},
      {SecurityHandler::e_assemble, "modify document assembly"},
  };
  for (const auto& c : cases) {
    const RefPtr<Document> doc = Open("plain.pdf");
    auto handler = std::make_unique<StdSecurityHandler>();
    // No user password is set, so qpdf can open the file below without one and shows the rights
    // that are left.
    handler->ChangeMasterPassword(StringRef("owner"));
    handler->SetPermission(c.right, false);
    SetSecurityHandler(*doc, std::move(handler));
    Save(*doc, "out.pdf");
    // sed keeps only the lines with a missing right and strips the mark from them. grep drops
    // qpdf's summary line "modify anything", which would come on top of the single rights for
    // changes.
    EXPECT_EQ(Run("qpdf --show-encryption {}/out.pdf | sed -n 's/: not allowed//p' | grep -v anything"),
              c.missing + "\n");
  }
}

TEST_F(Security, PasswordsFollowTheRevision) {
  MakePlain();
  for (uint32_t revision : {2, 3, 4, 6}) {
    SCOPED_TRACE(revision);
    const RefPtr<Document> doc = Open("plain.pdf");
    auto handler = std::make_unique<StdSecurityHandler>();
    // The password is set before the revision, so the handler has to encode it for the revision
    // chosen afterwards: one byte for each accented letter up to 4, UTF-8 for 6.
    handler->ChangeUserPassword(UString(u"\u00E9t\u00E9"));
    handler->ChangeRevisionNumber(revision);
    handler->SetEncryptMetadata(false);
    SetSecurityHandler(*doc, std::move(handler));
    Obj* catalog = doc->GetRoot();
    catalog->FindObj(N::Pages)->PutCopy("Test", *catalog);  // yet it must be there before the password
    Save(*doc, "out.pdf");
    EXPECT_NE(Run("qpdf --password=\xC3\xA9t\xC3\xA9 --check {}/out.pdf").find("No syntax"), std::string::npos);
    const RefPtr<Document> saved = Open("out.pdf");
    // A repair by scanning would find the objects even if the file's own table were wrong, and so
    // would hide a bad save.
    EXPECT_FALSE(saved->has_repaired_xref);
    EXPECT_TRUE(InitStdSecurityHandler(*saved, UString(u"\u00E9t\u00E9")));
    ExpectContent(*saved);
    EXPECT_FALSE(Handler(*saved).IsMasterPasswordRequired());
  }
  StdSecurityHandler handler;
  // This Cyrillic letter has no place in the encoding of the older revisions. The change must be
  // refused as a whole, leaving the handler at revision 6 where it began.
  handler.ChangeUserPassword(UString(u"\u0416"));
  EXPECT_THROW(handler.ChangeRevisionNumber(4), Common::Exception);
  EXPECT_EQ(handler.GetRevisionNumber(), 6u);
}

// As those do that follow the standard; ours stay as they were typed.
TEST_F(Security, PasswordsMayBePreparedByTheirWriter) {
  MakePlain();
  Run("qpdf --encrypt m2 owner 256 -- {}/plain.pdf {}/other.pdf");
  // Preparation turns the superscript two into a plain 2, so the first one matches "m2". The
  // superscript three becomes 3 and doesn't fit. The soft hyphen vanishes, and the empty password
  // that remains must not open the file either.
  for (const auto& [password, fits] : {std::pair(u"m\u00B2", true), {u"m\u00B3", false}, {u"\u00AD", false}})
    EXPECT_EQ(InitStdSecurityHandler(*Open("other.pdf"), UString(password)), fits);
}

TEST_F(Security, TheKeyHasItsSizeWhateverLengthSays) {
  MakePlain();
  for (const std::string kind : {"40", "128 --use-aes=n", "128 --use-aes=n --force-V4", "128 --use-aes=y", "256"}) {
    Run("qpdf --allow-weak-crypto --encrypt user owner " + kind + " -- {}/plain.pdf {}/in.pdf");
    const std::string file = m_folder.Contents("in.pdf"), length = "/Length " + kind.substr(0, kind.find(' '));
    // The 8 is the length of "/Length ", so for 128 this gives "/Length 999". The misspelled key
    // in the list below stands for a missing entry.
    const std::string nines = "/Length " + std::string(length.size() - 8, '9');
    for (std::string wrong : {"/Length 0", "/Length 16", "/Length -1", "/Longth 1", nines.c_str()}) {
      SCOPED_TRACE(kind + " " + wrong);
      // Padding keeps the file's size, and with it the offsets in its cross-reference table.
      // Nothing gets cut, since the shortest original, "/Length 40", has 10 characters and the
      // fixed replacements have no more.
      wrong.resize(length.size(), ' ');
      std::string changed = file;
      // The last match is taken, because streams earlier in the file have a /Length too.
      changed.replace(changed.rfind(length), length.size(), wrong);
      m_folder.File("changed.pdf", changed);
      const RefPtr<Document> doc = Open("changed.pdf");
      ASSERT_TRUE(InitStdSecurityHandler(*doc, StringRef("user")));
      ExpectContent(*doc);
    }
  }
}

TEST_F(Security, TheOwnSchemeNeedsItsIdentifier) {
  MakePlain();
  for (const char16_t* password : {u"", u"secret"}) {
    const RefPtr<Document> doc = Open("plain.pdf");
    // Each round needs an identifier of its own: one registered in the first would be known in the
    // second, and the stranger there would be no stranger. 4294967295 is the largest value of the
    // type.
    const uint32_t id = *password ? 4294967295 : 7;
    SetSecurityHandler(*doc, std::make_unique<KavelloCustomSecurityHandler>(id, UString(password)));
    Save(*doc, "out.pdf");
    const RefPtr<Document> stranger = Open("out.pdf");
    EXPECT_TRUE(stranger->IsLocked());
    // Until the identifier is registered, even the empty password doesn't help, and the call
    // throws instead of returning false as it does for a wrong password.
    EXPECT_THROW(ImportObj(*MakeRef<Document>(), stranger->GetRoot(), true), Common::Exception);
    EXPECT_THROW(InitStdSecurityHandler(*stranger, UString(password)), Common::Exception);

    KavelloCustomSecurityHandler::Register(id);
    const RefPtr<Document> saved = Open("out.pdf");
    // With the empty password the document unlocks on opening; with "secret" it waits for
    // InitStdSecurityHandler.
    EXPECT_EQ(saved->IsLocked(), *password != 0);
    EXPECT_TRUE(InitStdSecurityHandler(*saved, UString(password)));
    ExpectContent(*saved);
    Handler(*saved).SetPermission(SecurityHandler::e_modify, false);
    Save(*saved, "again.pdf");
    const RefPtr<Document> again = Open("again.pdf");
    EXPECT_TRUE(InitStdSecurityHandler(*again, UString(password)));
    ExpectContent(*again);
  }
}

TEST_F(Security, ClientsHandlersAreNotAskedUnasked) {
  static int calls = 0;
  // Hands back the pointer the caller gave to InitSecurityHandler, so each call below decides what
  // the factory returns. The counter is static because a lambda with captures couldn't become a
  // plain function pointer.
  auto factory = [](const char*, int, int, void* data) -> SecurityHandler* {
    ++calls;
    return static_cast<SecurityHandler*>(data);
  };
  MakePlain();
  Run("qpdf --encrypt '' owner 256 -- {}/plain.pdf {}/in.pdf");
  std::string file = m_folder.Contents("in.pdf");
  // Both names have 9 characters, so offsets stay right. Only the name changes: the data is still
  // that of the standard scheme, which is why a StdSecurityHandler with the empty password can
  // open it in the end.
  file.replace(file.find("/Standard"), 9, "/Clients_");
  m_folder.File("in.pdf", file);
  const RefPtr<Document> doc = Open("in.pdf");
  EXPECT_THROW(InitSecurityHandler(*doc, nullptr), Common::Exception);
  SecurityManager::Instance().RegisterSecurityHandler("Clients_", {"A client's", factory});
  EXPECT_TRUE(Open("in.pdf")->IsLocked());
  EXPECT_EQ(calls, 0);
  // The factory returns null here, which counts as a failed attempt and leaves the document ready
  // for the next one.
  EXPECT_FALSE(InitSecurityHandler(*doc, nullptr));
  EXPECT_TRUE(InitSecurityHandler(*doc, new StdSecurityHandler));
  ExpectContent(*doc);
}

// The pages can be read without a password, and survive a save without it; the attachment needs it.
TEST_F(Security, AFileMayHideItsAttachmentsAlone) {
  constexpr char kSecret[] = "only for some";
  {
    Document doc;
    Obj* attachment = doc.CreateIndirectStream(kSecret, sizeof kSecret - 1, nullptr);
    attachment->PutName(N::Type, "EmbeddedFile");
    Obj* root = doc.GetObj(0)->PutCopy(N::Root, *doc.CreateIndirectDict());
    root->PutName(N::Type, N::Catalog);
    root->PutCopy("File", *attachment);
    auto handler = std::make_unique<StdSecurityHandler>();
    handler->ChangeUserPassword(StringRef("user"));
    SetSecurityHandler(doc, std::move(handler));
    Save(doc, "all.pdf");
  }
  std::string file = m_folder.Contents("all.pdf");
  // Both texts have 22 characters, so offsets stay right. Without StmF and StrF, streams and
  // strings count as not encrypted, and EFF alone still names a filter, for embedded files.
  const std::string all = "/StmF/StdCF/StrF/StdCF", attachments = "/EFF/StdCF            ";
  ASSERT_NE(file.find(all), std::string::npos);
  m_folder.File("in.pdf", file.replace(file.find(all), all.size(), attachments));
  const RefPtr<Document> doc = Open("in.pdf");
  EXPECT_FALSE(doc->IsLocked());
  EXPECT_THROW(doc->GetRoot()->FindObj("File")->GetDecodedStream(), Common::Exception);
  doc->GetRoot()->PutString("Lang", "en");
  // The attachment can't be decrypted at this point, so it must pass through the save as it is,
  // together with what is needed to open it later.
  SaveToPath(*doc, m_folder.Path("out.pdf"), 0, "%PDF-1.7");
  const RefPtr<Document> saved = Open("out.pdf");
  EXPECT_EQ(saved->GetRoot()->FindObj("Lang")->GetUTF8String(), "en");
  ASSERT_TRUE(InitStdSecurityHandler(*saved, StringRef("user")));
  EXPECT_EQ(Filters::ReadAll(*saved->GetRoot()->FindObj("File")->GetDecodedStream()), kSecret);
}

TEST(SecurityCorpus, OpensWithItsPasswords) {
  // Runs only where the variable names a folder of sample files. Each line of the list holds a
  // file name, a tab and the password, which may be empty.
  const char* corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) GTEST_SKIP();
  const std::string folder = std::string(corpus) + "/";
  std::ifstream list(folder + "passwords.tsv");
  for (std::string name, password; std::getline(list, name, '\t') && std::getline(list, password);) {
    const auto doc = MakeRef<Document>(UString(folder + name));
    EXPECT_TRUE(InitStdSecurityHandler(*doc, UString(password))) << name;
  }
  // The password gives a key of 48 bits, but the cipher takes 128.
  const auto short_key = MakeRef<Document>(UString(folder + "pdf/viewer/issue19484_2.pdf"));
  EXPECT_TRUE(InitStdSecurityHandler(*short_key, StringRef("")));
  EXPECT_TRUE(FindDict(short_key->GetRoot(), "Pages"));
  // Only its attachments are encrypted.
  const auto doc =
      MakeRef<Document>(UString(folder + "pdf/structure/enc-XI-R6_V5_U_attachment_encrypted-attachments.pdf"));
  EXPECT_FALSE(doc->IsLocked());
  const Obj* attachment = doc->GetObj(60);
  EXPECT_THROW(attachment->GetDecodedStream(), Common::Exception);
  EXPECT_TRUE(InitStdSecurityHandler(*doc, StringRef("attachment")));
  EXPECT_EQ(Filters::ReadAll(*attachment->GetDecodedStream()).size(), 30u);
}

}  // namespace qox::SDF

// Saving documents, judged by another program, with files that must survive whatever happens.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "sdf/doc/PageTree.h"
#include "sdf/doc/SDFDoc.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/security/SecurityHandler.h"

namespace qox::SDF {
namespace {

class SavingTest : public testing::Test {
protected:
  void SetUp() override {
    m_folder = std::filesystem::temp_directory_path() / ("saving_test" + std::to_string(getpid()));
    std::filesystem::create_directories(m_folder);
    MakeDocument()->GetImpl().SaveToPath(Path("a.pdf"), 0, "%PDF-1.7");
  }
  void TearDown() override { std::filesystem::remove_all(m_folder); }

  UString Path(const std::string& name) const { return UString(StringRef((m_folder / name).string())); }
  static RefPtr<SDFDoc> Open(const UString& path) { return MakeRef<SDFDoc>(path); }
  int Shell(const std::string& command) const {
    return std::system(("cd " + m_folder.string() + " && " + command + " >log 2>&1").c_str());
  }
  std::string Contents(const std::string& name) const {
    std::ifstream file(m_folder / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  // Linearized files tell of the first page's own objects, which qpdf remarks on.
  void ExpectSound(const std::string& name, const std::string& title) const {
    const int found = Shell("qpdf --check " + name + " >check 2>&1; test $? != 2 && " +
                            "! grep WARNING check | grep -vE 'page 0 has shared|in hint table but not computed'");
    EXPECT_EQ(found, 0) << name << ": " << Contents("log") << Contents("check");
    std::filesystem::remove(m_folder / "check");
    EXPECT_EQ(Title(*Open(Path(name))), title) << name;
  }

  // Pages that share one long stream, and a title.
  static RefPtr<SDFDoc> MakeDocument() {
    const auto doc = MakeRef<SDFDoc>();
    Obj* root = doc->CreateIndirectDict();
    Obj* pages = doc->CreateIndirectDict();
    const std::string data(20000, 'q');
    Obj* content = doc->CreateIndirectStream(data.data(), data.size(), nullptr);
    (*doc->GetImpl().xref.GetEntry(0))->PutCopy(N::Root, *root);
    root->PutName(N::Type, N::Catalog);
    root->PutCopy(N::Pages, *pages);
    pages->PutName(N::Type, N::Pages);
    pages->PutNumber(N::Count, 3);
    Obj* kids = pages->PutArray(N::Kids);
    for (int i = 0; i < 3; ++i) {
      Obj* page = doc->CreateIndirectDict();
      page->PutName(N::Type, N::Page);
      page->PutCopy(N::Parent, *pages);
      page->PutRect(N::MediaBox, 0, 0, 100, 100);
      page->PutDict(N::Resources);
      page->PutCopy(N::Contents, *content);
      kids->PushBackCopy(*page);
    }
    SetTitle(*doc, "first");
    return doc;
  }
  static void SetTitle(SDFDoc& doc, const std::string& title) {
    Obj* trailer = *doc.GetImpl().xref.GetEntry(0);
    Obj* info = trailer->FindObj(N::Info);
    if (!info) trailer->PutCopy(N::Info, *(info = doc.CreateIndirectDict()));
    info->PutString(N::Title, title);
  }
  static std::string Title(SDFDoc& doc) {
    const Obj* info = (*doc.GetImpl().xref.GetEntry(0))->FindObj(N::Info);
    return info ? info->FindObj(N::Title)->GetUTF8String() : "";
  }

  std::filesystem::path m_folder;
};

// While it lives, reads from the open file fail.
class UnreadableFile {
public:
  explicit UnreadableFile(const std::filesystem::path& path) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
      if (std::filesystem::read_symlink(entry, error) != path) continue;
      const int descriptor = std::stoi(entry.path().filename());
      m_kept.emplace_back(descriptor, dup(descriptor));
    }
    const int unreadable = open("/dev/null", O_WRONLY);
    for (const auto& [descriptor, kept] : m_kept) dup2(unreadable, descriptor);
    close(unreadable);
  }
  ~UnreadableFile() {
    for (const auto& [descriptor, kept] : m_kept) {
      dup2(kept, descriptor);
      close(kept);
    }
  }

private:
  std::vector<std::pair<int, int>> m_kept;
};

}  // namespace

// What is damaged is saved as null. What the disk only failed to give for a while must not be.
TEST_F(SavingTest, AFailingDiskLosesNothing) {
  for (uint32_t flags : {uint32_t{e_legacy_syntax}, uint32_t{e_prune_unreachable}, uint32_t{e_linear_layout}}) {
    const RefPtr<SDFDoc> doc = Open(Path("a.pdf"));
    {
      const UnreadableFile failing(m_folder / "a.pdf");
      for (Indirect* object : doc->GetImpl().xref) {
        if (!object || object->IsFree() || object->Loaded()) continue;
        EXPECT_THROW(object->GetDirect(), Common::ReadFailure);
      }
      EXPECT_THROW(doc->GetImpl().SaveToPath(Path("b.pdf"), flags, "%PDF-1.7"), Common::Exception);
    }
    doc->GetImpl().SaveToPath(Path("b.pdf"), flags, "%PDF-1.7");
    ExpectSound("b.pdf", "first");
    EXPECT_EQ(ListPages(Open(Path("b.pdf"))->GetImpl()).size(), 3);
  }
}

TEST_F(SavingTest, EveryFormIsSoundAndGoesOn) {
  for (uint32_t flags : {0u, uint32_t{e_prune_unreachable}, e_prune_unreachable | e_legacy_syntax,
                         uint32_t{e_incremental}, e_incremental | e_legacy_syntax, uint32_t{e_strings_as_hex},
                         uint32_t{e_linear_layout}, e_linear_layout | e_legacy_syntax}) {
    const RefPtr<SDFDoc> doc = Open(Path("a.pdf"));
    for (const char* title : {"one", "two"}) {
      SetTitle(*doc, title);
      doc->GetImpl().SaveToPath(Path("b.pdf"), flags, "%PDF-1.7");
      ExpectSound("b.pdf", title);
      EXPECT_EQ(Title(*doc), title);
    }
    EXPECT_EQ(Contents("b.pdf").starts_with(Contents("a.pdf")), (flags & e_incremental) != 0);
    std::filesystem::remove(m_folder / "b.pdf");
  }
}

TEST_F(SavingTest, RemovedContentLeavesTheFile) {
  const RefPtr<SDFDoc> doc = Open(Path("a.pdf"));
  SetTitle(*doc, "secret");
  doc->GetImpl().SaveToPath(Path("b.pdf"), e_legacy_syntax, "%PDF-1.7");
  (*doc->GetImpl().xref.GetEntry(0))->Erase(N::Info);
  doc->GetImpl().private_dict.PutBool("QOX_REDACTED", true);
  doc->GetImpl().SaveToPath(Path("b.pdf"), e_incremental, "%PDF-1.7");
  EXPECT_EQ(Contents("b.pdf").find("secret"), std::string::npos);
  EXPECT_FALSE(doc->GetImpl().IsFullSaveRequired());
}

TEST_F(SavingTest, AnUnchangedDocumentIsCopied) {
  Open(Path("a.pdf"))->GetImpl().SaveToPath(Path("b.pdf"), 0, "%PDF-1.7");
  EXPECT_EQ(Contents("a.pdf"), Contents("b.pdf"));

  const RefPtr<SDFDoc> doc = Open(Path("a.pdf"));
  doc->GetImpl().SaveToBuffer(e_incremental, "");
  SetTitle(*doc, "changed");
  const auto saved = doc->GetImpl().SaveToBuffer(e_incremental, "");
  std::ofstream(m_folder / "b.pdf", std::ios::binary).write(reinterpret_cast<const char*>(saved.data()), saved.size());
  ExpectSound("b.pdf", "changed");
}

TEST_F(SavingTest, TheOwnFileByAnyName) {
  std::filesystem::create_symlink("a.pdf", m_folder / "link.pdf");
  for (const char* name : {"a.pdf", "./a.pdf", "link.pdf"}) {
    for (uint32_t flags : {uint32_t{e_incremental}, uint32_t{e_prune_unreachable}}) {
      const RefPtr<SDFDoc> doc = Open(Path("a.pdf"));
      for (const char* title : {"one", "two"}) {
        SetTitle(*doc, title);
        doc->GetImpl().SaveToPath(Path(name), flags, "%PDF-1.7");
        ExpectSound("a.pdf", title);
      }
    }
  }
  EXPECT_TRUE(std::filesystem::is_symlink(m_folder / "link.pdf"));
}

TEST_F(SavingTest, AFailureChangesNothing) {
  signal(SIGXFSZ, SIG_IGN);
  rlimit limit, small;
  getrlimit(RLIMIT_FSIZE, &limit);
  for (uint32_t flags : {uint32_t{e_incremental}, 0u, uint32_t{e_linear_layout}}) {
    const std::string before = Contents("a.pdf");
    const RefPtr<SDFDoc> doc = Open(Path("a.pdf"));
    SetTitle(*doc, "kept");
    const std::string data(100000, 'x');
    Obj* stream = doc->CreateIndirectStream(data.data(), data.size(), nullptr);
    (*doc->GetImpl().xref.GetEntry(0))->FindObj(N::Info)->PutCopy("Extra", *stream);
    small = limit;
    small.rlim_cur = 30000;
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_THROW(doc->GetImpl().SaveToPath(Path("a.pdf"), flags, "%PDF-1.7"), Common::Exception);
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_EQ(Contents("a.pdf"), before);
    doc->GetImpl().SaveToPath(Path("a.pdf"), flags, "%PDF-1.7");
    ExpectSound("a.pdf", "kept");
  }
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(m_folder), {}), 2);  // with the log
}

TEST_F(SavingTest, KeepsWhatAnotherProgramAppended) {
  const RefPtr<SDFDoc> doc = Open(Path("a.pdf"));
  const RefPtr<SDFDoc> other = Open(Path("a.pdf"));
  SetTitle(*other, "theirs");
  other->GetImpl().SaveToPath(Path("a.pdf"), e_incremental, "");
  SetTitle(*doc, "ours");
  EXPECT_THROW(doc->GetImpl().SaveToPath(Path("a.pdf"), e_incremental, ""), Common::Exception);
  ExpectSound("a.pdf", "theirs");
}

TEST_F(SavingTest, EncryptionStaysAndGoes) {
  const std::string kinds[] = {"--allow-weak-crypto --encrypt u o 40 --",
                               "--allow-weak-crypto --encrypt u o 128 --use-aes=n --",
                               "--encrypt u o 128 --use-aes=y --cleartext-metadata --", "--encrypt u o 256 --"};
  for (const std::string& kind : kinds) {
    ASSERT_EQ(Shell("qpdf " + kind + " a.pdf e.pdf"), 0) << Contents("log");
    const RefPtr<SDFDoc> locked = Open(Path("e.pdf"));
    locked->CreateIndirectDict();
    EXPECT_THROW(locked->GetImpl().SaveToPath(Path("lost.pdf"), 0, "%PDF-1.7"), Common::Exception);
    EXPECT_FALSE(std::filesystem::exists(m_folder / "lost.pdf"));

    for (uint32_t flags : {uint32_t{e_incremental}, uint32_t{e_prune_unreachable}, uint32_t{e_linear_layout}}) {
      const RefPtr<SDFDoc> doc = Open(Path("e.pdf"));
      ASSERT_TRUE(doc->GetImpl().InitStdSecurityHandler(StringRef("u")));
      SetTitle(*doc, "secret");
      doc->GetImpl().SaveToPath(Path("f.pdf"), flags, "%PDF-1.7");
      EXPECT_EQ(Shell("qpdf --password=o --decrypt f.pdf g.pdf"), 0) << kind << Contents("log");
      ExpectSound("g.pdf", "secret");
      EXPECT_EQ(Contents("f.pdf").find("secret"), std::string::npos);

      doc->GetImpl().SetSecurityHandler(nullptr);
      doc->GetImpl().SaveToPath(Path("f.pdf"), flags, "%PDF-1.7");
      ExpectSound("f.pdf", "secret");
    }
  }
}

}  // namespace qox::SDF

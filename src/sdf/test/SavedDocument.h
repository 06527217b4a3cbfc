// A small document on disk, and what another program says about it and about what became of it.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "base/text/UString.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

namespace qox::SDF {

// A fixture: each test starts with a fresh a.pdf in a folder of its own, which is removed at the
// end.
class SavedDocument : public testing::Test {
protected:
  void SetUp() override {
    // The process number keeps test programs that run at the same time out of each other's folder.
    m_folder = std::filesystem::temp_directory_path() / ("sdf_test" + std::to_string(getpid()));
    std::filesystem::create_directories(m_folder);
    SaveToPath(*MakeDocument(), Path("a.pdf"), 0, "%PDF-1.7");
  }
  void TearDown() override { std::filesystem::remove_all(m_folder); }

  UString Path(const std::string& name) const { return UString(StringRef((m_folder / name).string())); }
  static RefPtr<Document> Open(const UString& path) { return MakeRef<Document>(path); }
  // Runs in the folder and returns 0 on success. The redirection belongs to the last command of a
  // line, so output that is wanted in a file goes through tee. The log is overwritten by the next
  // call and must be read before that.
  int Shell(const std::string& command) const {
    return std::system(("cd " + m_folder.string() + " && " + command + " >log 2>&1").c_str());
  }
  std::string Contents(const std::string& name) const {
    std::ifstream file(m_folder / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  void ExpectSound(const std::string& name, const std::string& title) const {
    EXPECT_EQ(Shell("qpdf --check " + name), 0) << name << ": " << Contents("log");
    EXPECT_EQ(Title(*Open(Path(name))), title) << name;
  }

  // Pages that share one long stream, and a title.
  static RefPtr<Document> MakeDocument() {
    const auto doc = MakeRef<Document>();
    Obj* root = doc->CreateIndirectDict();
    Obj* pages = doc->CreateIndirectDict();
    const std::string data(20000, 'q');
    Obj* content = doc->CreateIndirectStream(data.data(), data.size(), nullptr);
    (*doc->xref.GetEntry(0))->PutCopy(N::Root, *root);
    root->PutName(N::Type, N::Catalog);
    // The node is still empty here and is filled afterwards, so what the catalog gets is a
    // reference to it.
    root->PutCopy(N::Pages, *pages);
    pages->PutName(N::Type, N::Pages);
    // Must agree with the number of pages made below.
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
  // Makes the Info dictionary on first use and changes the same one later. Entry 0 of the table is
  // the trailer.
  static void SetTitle(Document& doc, const std::string& title) {
    Obj* trailer = *doc.xref.GetEntry(0);
    Obj* info = trailer->FindObj(N::Info);
    if (!info) trailer->PutCopy(N::Info, *(info = doc.CreateIndirectDict()));
    info->PutString(N::Title, title);
  }
  // A document without Info has an empty title.
  static std::string Title(Document& doc) {
    const Obj* info = (*doc.xref.GetEntry(0))->FindObj(N::Info);
    return info ? info->FindObj(N::Title)->GetUTF8String() : "";
  }

  std::filesystem::path m_folder;
};

}  // namespace qox::SDF

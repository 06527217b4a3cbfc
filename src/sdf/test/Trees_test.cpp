// Name and number trees: grown in random order, read by another program, and damaged.
#include <gtest/gtest.h>

#include <random>

#include "base/core/Exception.h"
#include "io/streams/test/TempFolder.h"
#include "sdf/doc/Document.h"
#include "sdf/test/TestDocument.h"
#include "sdf/trees/NameTree.h"
#include "sdf/trees/NumberTree.h"
#include "sdf/trees/Scripts.h"

namespace qox::SDF {
namespace {

// Grows name and number trees through Put and Erase or builds damaged ones by hand, then checks
// them by lookup with GetValue and by walking their iterators. The fixture supplies a document
// with one page, complete enough for qpdf to open, and its AddFile makes the attachments that are
// put into a name tree. Some trees are laid directly over dictionaries the test has filled, so
// they start out in shapes that Put itself might not make.
std::string Name(int number) { return "file " + std::to_string(number); }

class Trees : public testing::Test {
protected:
  Trees() {
    Obj* root = (*doc->xref.GetEntry(0))->Put(N::Root, doc->CreateIndirectDict()).Value();
    root->PutName(N::Type, N::Catalog);
    Obj* pages = root->Put(N::Pages, doc->CreateIndirectDict()).Value();
    pages->PutName(N::Type, N::Pages);
    pages->PutNumber(N::Count, 1);
    Obj* page = pages->PutArray(N::Kids)->PushBack(doc->CreateIndirectDict());
    page->PutName(N::Type, N::Page);
    page->Put(N::Parent, pages);
    page->PutRect(N::MediaBox, 0, 0, 100, 100);
  }
  // The name serves as the content too. The specification leads to the data through its EF
  // dictionary, which is where qpdf looks for an attachment.
  Obj* AddFile(const std::string& name) {
    Obj* spec = doc->CreateIndirectDict();
    spec->PutName(N::Type, N::Filespec);
    spec->PutString(N::UF, name);
    spec->PutString(N::F, name);
    Obj* data = doc->CreateIndirectStream(name.data(), name.size(), nullptr);
    data->PutName(N::Type, "EmbeddedFile");
    spec->PutDict("EF")->Put(N::F, data);
    return spec;
  }
  // Keys come in the order in which they are stored, not sorted, so a tree out of order shows.
  static std::vector<int> Keys(const NumberTree& tree) {
    std::vector<int> keys;
    for (NTreeNode it = tree.GetIteratorBegin(); !it.AtEnd(); it.Next())
      keys.push_back(static_cast<int>(it.Key()->GetNumber()));
    return keys;
  }

  RefPtr<Document> doc = MakeRef<Document>();
};

TEST_F(Trees, KeepTheirOrderWhileKeysComeAndGo) {
  constexpr int kCount = 3000;
  NameTree tree = NameTree::Create(*doc, "EmbeddedFiles");
  std::vector<int> numbers(kCount);
  for (int i = 0; i < kCount; ++i) numbers[i] = i;
  // The fixed seed repeats the same order in every run, so a failure can be reproduced.
  std::shuffle(numbers.begin(), numbers.end(), std::mt19937(7));
  for (int number : numbers) tree.Put(Name(number), AddFile(Name(number)));
  for (int number = 1000; number < 2500; ++number) tree.Erase(Name(number));  // whole leaves
  tree.Put(Name(1), AddFile("replaced"));

  std::string previous;
  int found = 0;
  // The tree is looked up anew from the document, so this also shows that it is properly attached
  // there.
  for (NTreeNode it = NameTree::Find(*doc, "EmbeddedFiles").GetIteratorBegin(); !it.AtEnd(); it.Next()) {
    // Names are ordered as text, with "file 10" before "file 2". Strictly less also rules out a
    // key that is there twice.
    EXPECT_LT(previous, it.Key()->GetUTF8String());
    previous = it.Key()->GetUTF8String();
    ++found;
  }
  EXPECT_EQ(found, kCount / 2);
  for (int number : {0, 999, 2500, 2999}) EXPECT_NE(tree.GetValue(Name(number)), nullptr) << number;
  // Both ends of the erased range, and a number that was never added.
  for (int number : {1000, 2499, 3000}) EXPECT_EQ(tree.GetValue(Name(number)), nullptr) << number;
  EXPECT_EQ(tree.GetValue(Name(1))->FindObj(N::F)->GetUTF8String(), "replaced");

  Filters::TempFolder folder;
  Filters::StdFile file(folder.Path("a.pdf").ConvertToUtf8().c_str(), Filters::StdFile::e_write_mode);
  WriteDocument(*doc, file, nullptr);
  file.Flush();
  const std::string listed = folder.Run("qpdf --list-attachments a.pdf");
  // qpdf prints a line for each attachment: 3000 added and 1500 erased leave 1500, and replacing
  // "file 1" changes nothing about that.
  EXPECT_EQ(std::count(listed.begin(), listed.end(), '\n'), kCount / 2) << listed.substr(0, 400);
}

TEST_F(Trees, ScriptsAreReadUpToADamagedOne) {
  EXPECT_TRUE(GetDocumentJavaScripts(*doc).empty());
  NameTree tree = NameTree::Create(*doc, N::JavaScript);
  const auto add = [&](const char* name, const char* kind) {
    Obj* action = doc->CreateIndirectDict();
    action->PutName(N::S, kind);
    tree.Put(name, action);
    return action;
  };
  // The first is UTF-16 with a byte order mark: 00 62 is "b" and 04 31 is U+0431. Its length is
  // given because of the zero byte. The second has no mark and is read as PDFDocEncoding, where 80
  // is the bullet, U+2022.
  const std::string utf16("\xFE\xFF\0b\x04\x31", 6), bytes = "c\x80";
  add("a", "JavaScript")->PutText(N::JS, UString(u"a\u0431"));
  add("b", "JavaScript")->Put(N::JS, doc->CreateIndirectStream(utf16.data(), utf16.size(), nullptr));
  add("c", "JavaScript")->Put(N::JS, doc->CreateIndirectStream(bytes.data(), bytes.size(), nullptr));
  add("d", "URI")->PutString(N::JS, "d");
  add("e", "JavaScript");
  add("f", "JavaScript")->Put(N::JS, doc->CreateIndirectStream("x", 1, nullptr)).Value()->PutName(N::Filter, "None");
  add("g", "JavaScript")->PutString(N::JS, "g");
  // "d" is an action of another kind, "e" has no script and "f" names an unknown filter. "g" would
  // be fine, but it lies behind them and isn't reached.
  EXPECT_EQ(GetDocumentJavaScripts(*doc), (std::vector<UString>{u"a\u0431", u"b\u0431", u"c\u2022"}));
}

TEST_F(Trees, LeavesOfOtherProducersAreSplitUp) {
  Obj* root = doc->CreateIndirectDict();
  Obj* pairs = root->PutArray(N::Nums);
  // All 5000 pairs lie in a single leaf. The keys are even, so 777 below is a new one and makes
  // 5001.
  for (int i = 0; i < 5000; ++i) {
    pairs->PushBackNumber(2 * i);
    pairs->PushBackNumber(i);
  }
  NumberTree tree(root);
  tree.Put(777, new Number(-1));
  const std::vector<int> keys = Keys(tree);
  EXPECT_EQ(keys.size(), 5001u);
  EXPECT_TRUE(std::is_sorted(keys.begin(), keys.end()));
  EXPECT_EQ(tree.GetValue(777)->GetNumber(), -1);
  EXPECT_EQ(tree.GetValue(9998)->GetNumber(), 4999);
  // Limits belong to the nodes below the root, so splitting must not give it any.
  EXPECT_EQ(root->FindObj(N::Limits), nullptr);
  EXPECT_LE(root->FindObj(N::Kids)->Size(), 40u);
}

TEST_F(Trees, FindWhatIsBeyondTheLimitsOfTheirRoot) {
  Obj* root = doc->CreateIndirectDict();
  NumberTree tree(root);
  for (int key = 100; key < 150; ++key) tree.Put(key, new Number(key));
  const auto set_limits = [&] {
    Obj* limits = root->PutArray(N::Limits);
    limits->PushBackNumber(100);
    limits->PushBackNumber(149);
  };
  set_limits();
  // 7 lies below the limits of 100 to 149. When 200 is added, the limits are an empty array, set
  // at the end of the first round.
  for (int key : {7, 200}) {
    tree.Put(key, new Number(key));
    EXPECT_NE(tree.GetValue(key), nullptr) << key;
    root->PutArray(N::Limits);  // damaged ones don't count
  }
  set_limits();  // as if another program had added the last one
  // The limits now say 149 again although 200 is in the tree, so those of the root must not decide
  // whether a key is looked for.
  EXPECT_NE(tree.GetValue(200), nullptr);
}

TEST_F(Trees, ReplaceValuesInLeavesThatAreNotSorted) {
  Obj* root = doc->CreateIndirectDict();
  Obj* pairs = root->PutArray(N::Nums);
  for (int key : {5, 3, 1, 5, 3, 1}) pairs->PushBackNumber(key);  // 5: 3, 1: 5, 3: 1
  NumberTree tree(root);
  // A binary search could miss a key in such a leaf, and Put would then add it a second time. The
  // values change and the order 5, 1, 3 stays.
  for (int key : {5, 1, 3}) tree.Put(key, new Number(-key));
  EXPECT_EQ(Keys(tree), (std::vector{5, 1, 3}));
  EXPECT_EQ(tree.GetValue(5)->GetNumber(), -5);
}

TEST_F(Trees, WhatCannotBeSplitLosesNothing) {
  Obj* damaged = doc->CreateIndirectDict();  // the last of forty leaves has no limits
  Obj* kids = damaged->PutArray(N::Kids);
  for (int first = 0; first < 800; first += 20) {
    Obj* leaf = kids->PushBack(doc->CreateIndirectDict());
    Obj* pairs = leaf->PutArray(N::Nums);
    for (int key = first; key < first + 20; ++key) {
      pairs->PushBackNumber(key);
      pairs->PushBackNumber(key);
    }
    // Leaves start at 0, 20 and so on up to 780, and the last one is left without limits.
    if (first == 780) break;
    Obj* limits = leaf->PutArray(N::Limits);
    limits->PushBackNumber(first);
    limits->PushBackNumber(first + 19);
  }
  NumberTree tree(damaged);
  tree.Put(-1, new Number(5));
  // 40 leaves of 20 keys, and the new one.
  EXPECT_EQ(Keys(tree).size(), 801u);

  Dict free;  // in no document
  // The tree object is made anew for each key, so whatever it knows has to be in the dictionary.
  // That belongs to no document which could hold further nodes, so the pairs have to stay
  // together.
  for (int key = 0; key < 50; ++key) NumberTree(&free).Put(key, new Number(key));
  EXPECT_EQ(Keys(NumberTree(&free)).size(), 50u);
}

TEST_F(Trees, RangesFollowTheRemovalOfPages) {
  // Keys are the first pages of ranges. Without page 3, the range from 5 starts at 4, and the one
  // from 3 stays, as its next page moves up. If it had that page alone, as in 0, 3, 4, it goes and
  // the range from 4 takes its key.
  struct Case {
    std::vector<int> before;
    int removed_page;
    std::vector<int> after;
  } const cases[] = {
      {{0, 3, 5}, 3, {0, 3, 4}}, {{0, 3, 4}, 3, {0, 3}}, {{0, 3, 5}, 7, {0, 3, 5}}, {{0, 3, 5}, 0, {0, 2, 4}}};
  for (const Case& c : cases) {
    NumberTree tree(doc->CreateIndirectDict());
    for (int key : c.before) tree.Put(key, new Number(key));
    tree.EraseAndShift(tree.GetIteratorAtOrBefore(c.removed_page));
    EXPECT_EQ(Keys(tree), c.after) << c.removed_page;
  }
  NumberTree large(doc->CreateIndirectDict());
  for (int key = 0; key < 1000; ++key) large.Put(3 * key, new Number(key));
  large.EraseAndShift(large.GetIteratorAtOrBefore(100));
  // Page 100 lies in the range from 99, which stays. Later keys drop by one: 102 becomes 101 and
  // keeps its value, (101 + 1) / 3 = 34.
  for (int key : {99, 101, 1499, 2996}) EXPECT_EQ(large.GetValue(key)->GetNumber(), (key + 1) / 3) << key;
}

TEST_F(Trees, EndWhenTheyContainThemselves) {
  Obj* root = doc->CreateIndirectDict();
  Obj* limits = root->PutArray(N::Limits);
  limits->PushBackString("a");
  limits->PushBackString("z");
  // "m" lies within the limits, so a lookup does go down into the root again and has to give up by
  // itself. It then reports nothing found, while walking and changing the tree throw.
  root->PutArray(N::Kids)->PushBack(root);
  root->FindObj(N::Kids)->PushBack(root);
  NameTree tree(root);
  EXPECT_EQ(tree.GetValue("m"), nullptr);
  EXPECT_THROW(tree.GetIteratorBegin(), Common::Exception);
  EXPECT_THROW(tree.Put("m", doc->CreateIndirectDict()), Common::Exception);
}

}  // namespace
}  // namespace qox::SDF

// The object interface over all kinds: who answers what, ownership, order, text forms.
#include <gtest/gtest.h>

#include <random>
#include <thread>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "base/values/JSONValue.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Visitors.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {
namespace {

// Checks the object model: which kinds have which operations, how objects are written, compared,
// converted, loaded and freed, and who owns them. Written turns an object into its bytes and
// ErrorOf turns an exception into its message, so that many tests come down to comparing strings.
// Loose objects belong to the test that makes them until they are put into another object or
// handed to a document; indirect ones belong to their document, and others only refer to them. The
// tests share no state.
std::string Written(const Obj& object, const WriteContext* context = nullptr) {
  Filters::MemoryFilter memory(64, false);
  Filters::FilterWriter writer(memory);
  object.Write(writer, context);
  writer.Flush();
  return {reinterpret_cast<char*>(memory.GetBuffer()), memory.Count()};
}

// Success gives an empty text, so one comparison covers both outcomes. Exceptions of other types
// pass through and fail the test.
template <class Action>
std::string ErrorOf(Action&& action) {
  try {
    action();
  } catch (const Common::Exception& e) {
    return e.GetMessage();
  }
  return "";
}

// Letters of kinds: Null, Bool, number (#), name (/), String, Dict, Array, streaM, and a reference to a number (R).
struct Operation {
  const char* name;
  const char* kinds;  // that have it
  std::function<void(Obj&)> call;
};

TEST(Obj, EveryOperationOnEveryKind) {
  Document doc;
  std::map<char, std::function<Obj*()>> kinds = {
      {'N', [] { return new Null; }},
      {'B', [] { return new Bool(true); }},
      {'#', [] { return new Number(1); }},
      {'/', [] { return new Name("Some"); }},
      {'S', [] { return new Str("text"); }},
      {'D', [] { return new Dict; }},
      {'A', [] { return new Array; }},
      {'M',
       [&] {
         return FileStream::CreateIndirectHelper(doc, nullptr, "data", 4, nullptr, std::make_unique<Dict>(), nullptr);
       }},
      {'R', [&] { return doc.AddObj(new Number(2)); }},
  };
  // A stream has the operations of a dictionary because it answers for its own. A reference passes
  // calls on to its number, yet SetNumberNoSetDirty is not among what it has.
  const Operation operations[] = {
      {"GetBool", "B", [](Obj& o) { o.GetBool(); }},
      {"SetBool", "B", [](Obj& o) { o.SetBool(false); }},
      {"GetNumber", "#R", [](Obj& o) { o.GetNumber(); }},
      {"SetNumber", "#R", [](Obj& o) { o.SetNumber(3); }},
      {"SetNumberNoSetDirty", "#", [](Obj& o) { o.SetNumberNoSetDirty(3); }},
      {"GetBuffer", "S", [](Obj& o) { o.GetBuffer(); }},
      {"GetAsPDFText", "S", [](Obj& o) { o.GetAsPDFText(); }},
      {"GetUTF8String", "S/", [](Obj& o) { o.GetUTF8String(); }},
      {"SetString", "S", [](Obj& o) { o.SetString(UString(u"x")); }},
      {"SetString", "S", [](Obj& o) { o.SetString(nullptr, 0); }},
      {"GetName", "/", [](Obj& o) { o.GetName(); }},
      {"SetName", "/", [](Obj& o) { o.SetName("x"); }},
      {"GetObjNum", "MR", [](Obj& o) { o.GetObjNum(); }},
      {"GetGenNum", "MR", [](Obj& o) { o.GetGenNum(); }},
      {"GetOffset", "MR", [](Obj& o) { o.GetOffset(); }},
      {"DictBegin", "DM", [](Obj& o) { o.DictBegin(); }},
      {"DictEnd", "DM", [](Obj& o) { o.DictEnd(); }},
      {"Find", "DM", [](Obj& o) { o.Find(N::Type); }},
      {"FindObj", "DM", [](Obj& o) { o.FindObj("x"); }},
      {"Put", "DM", [](Obj& o) { o.PutBool("x", true); }},
      {"Get", "DM",
       [](Obj& o) {
         // Get throws for a missing key, so the key is put in first. Other kinds must skip this,
         // or the error would name Put and not Get.
         if (o.IsDict() || o.IsStream()) o.PutBool("x", true);
         o.Get("x");
       }},
      {"Erase", "DM", [](Obj& o) { o.Erase("x"); }},
      {"Rename", "DM", [](Obj& o) { o.Rename("x", "y"); }},
      {"Insert", "A", [](Obj& o) { o.InsertNull(7); }},
      {"PushBack", "A", [](Obj& o) { o.PushBackNumber(1); }},
      {"GetAt", "A",
       [](Obj& o) {
         // An empty array would report a bad index, so it gets an element first. The condition
         // keeps the other kinds from failing in PushBack.
         if (o.IsArray()) o.PushBackNull();
         o.GetAt(0);
       }},
      {"EraseAt", "A", [](Obj& o) { o.EraseAt(0); }},
      {"GetObjIndex", "A", [](Obj& o) { o.GetObjIndex(&o); }},
      {"IsNewStream", "M", [](Obj& o) { o.IsNewStream(); }},
      {"GetRawStreamLength", "M", [](Obj& o) { o.GetRawStreamLength(); }},
      {"GetRawStream", "M", [](Obj& o) { o.GetRawStream(true); }},
      {"GetDecodedStream", "M", [](Obj& o) { o.GetDecodedStream(); }},
      {"SetStreamData", "M", [](Obj& o) { o.SetStreamData(nullptr, 0, nullptr); }},
      {"FindObjWithPath", "DAM", [](Obj& o) { o.FindObjWithPath("x"); }},
  };
  for (const auto& [letter, make] : kinds) {
    for (const Operation& operation : operations) {
      // Each pair gets a new object, because many operations change theirs.
      Obj* object = make();
      std::string error = ErrorOf([&] { operation.call(*object); });
      bool has_it = std::strchr(operation.kinds, letter);
      EXPECT_EQ(error, has_it ? "" : std::string(operation.name) + "() can't be invoked on Obj of this type.")
          << letter << ' ' << operation.name;
      // The stream and the reference belong to the document, while the other seven kinds are loose
      // and must be deleted here.
      DeleteOrUnlink(object);
    }
  }
}

TEST(Obj, PdfSyntax) {
  Dict dict;
  dict.PutName(N::Type, N::Page);
  dict.PutArray("Kids")->PushBackRect(0, 0.5, 612, -792);
  // The space, the number sign and the byte beyond ASCII cannot stand in a name as they are, so
  // each becomes # and two hexadecimal digits.
  dict.PutName("Z", "A B#\xE9");
  // The length is given because the last byte is zero. The literal is split so that 7 and A are
  // not read as digits of the escapes before them. In the output, byte 5 needs all three octal
  // digits, since a 7 follows it; byte 0x1B is followed by a backslash and can stay \33.
  dict.PutString("B", StringRef("(\\)\n\x05"
                                "7\x1B\x7F"
                                "A\0",
                                10));
  dict.PutNull("N");
  dict.PutBool("A", true);
  // The keys come out sorted, whatever the order in which they were put, and the null entry is
  // written too.
  EXPECT_EQ(Written(dict),
            "<</A true/B(\\(\\\\\\)\\n\\0057\\33\\177A\\0)/Kids[[0 0.5 612 -792]]/N null/Type/Page/Z/A#20B#23#E9>>");
  EXPECT_EQ(GetEscapedNameText(Name("A B")), "A#20B");
  Array numbers;
  // The lines hold 1 to 51, 52 to 101 and 102 to 120, hence two breaks.
  for (int i = 1; i <= 120; ++i) numbers.PushBackNumber(i);
  std::string text = Written(numbers);
  EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 2);
  EXPECT_NE(text.find("51\n52 "), text.npos);
  EXPECT_NE(text.find("101\n102 "), text.npos);
  Document doc;
  const WriteContext hexadecimal{.hex_strings = true};
  EXPECT_EQ(Written(*doc.AddObj(new Str("\xFF("))->GetDirect(), &hexadecimal), "<FF28>");
}

// Against a map that does the same: insertion, removal, renaming and iteration over many blocks.
TEST(Dict, BehavesLikeASortedMap) {
  Dict dict;
  std::map<std::string, double> expected;
  // The fixed seed gives the same sequence on every run, so a failure can be repeated.
  std::mt19937 random(1);
  // An ASSERT leaves only the function it stands in and needs one that returns nothing, as this
  // lambda does.
  auto check = [&] {
    ASSERT_EQ(dict.Size(), expected.size());
    auto it = expected.begin();
    for (auto [key, value] : dict) {
      ASSERT_EQ(key->c_str(), it->first);
      ASSERT_EQ(value->GetNumber(), it++->second);
    }
  };
  for (int i = 0; i < 6000; ++i) {
    // With 6000 rounds over 3000 numbers, many keys come again and replace their old value.
    std::string key = (i % 3 ? "K" : "a long key ") + std::to_string(random() % 3000);
    expected[key] = i;
    dict.PutNumber(key, i);
    if (i % 7 == 0) {
      std::string other = "K" + std::to_string(random() % 3000);
      expected.erase(other);
      dict.Erase(other);
    }
  }
  check();
  auto entry = dict.Find(expected.begin()->first);
  while (expected.size() > 5) {  // a place stays good while its neighbours go
    auto next = std::next(expected.begin());
    dict.Erase(next->first);
    expected.erase(next);
    ASSERT_EQ(entry.Value()->GetNumber(), expected.begin()->second);
  }
  check();
  // The new key is taken, so nothing may be renamed and the result is the end.
  EXPECT_EQ(dict.Obj::Rename(expected.begin()->first, expected.rbegin()->first), dict.end());
  // The map is not renamed along, so its first value is still the one that the moved entry must
  // carry.
  EXPECT_EQ(dict.Obj::Rename(expected.begin()->first, "zz").Value()->GetNumber(), expected.begin()->second);
  // "zz" sorts after every key that starts with K or a, so the renamed entry must have moved to
  // the end of the iteration.
  EXPECT_STREQ(std::prev(expected.end())->first.c_str() < std::string("zz") ? "zz" : "", [&] {
    const char* last = "";
    for (auto [key, value] : dict) last = key->c_str();
    return last;
  }());
}

TEST(Dict, NullCountsAsAbsent) {
  Dict dict;
  // The entry takes up a place and Get returns it, but FindObj, Find and Rename treat the key as
  // missing.
  dict.PutNull("Foo");
  EXPECT_EQ(dict.FindObj("Foo"), nullptr);
  EXPECT_EQ(dict.Size(), 1u);
  EXPECT_TRUE(dict.Get("Foo").Value()->IsNull());
  EXPECT_EQ(dict.Obj::Rename("Foo", "Bar"), dict.end());
  EXPECT_EQ(ErrorOf([&] { dict.Get("Bar"); }), "The dictionary does not contain required key: Bar");
  EXPECT_EQ(ErrorOf([&] { dict.Erase(dict.Find("Foo")); }),
            "Invalid iterator to erase. Please call HasNext to verify the iterator.");
}

TEST(Name, BuiltInTextsAndOthers) {
  EXPECT_EQ(Lookup("Type", 4), 234);
  EXPECT_EQ(Lookup("Subtype", 7), 847);
  EXPECT_EQ(Lookup("Length", 6), 806);
  EXPECT_EQ(Lookup("Filter", 6), 76);
  EXPECT_EQ(Lookup("IRT", 3), 1807);
  // A beginning or an extension of a built-in text is not a match, nor is the empty text.
  for (const char* text : {"", "Typ", "Types", "a text of more than 25 bytes"})
    EXPECT_EQ(Lookup(text, std::strlen(text)), -1);
  for (const char* text : {"Type", "F1", "1234567", "12345678", ""}) {
    Name name("a name with a text of its own");
    // The first 12 bytes are "a name with ". The new text lies inside the old one, so it must be
    // copied before the old one is given up.
    name.SetName(name.c_str() + 12);  // from itself
    EXPECT_STREQ(name.GetName(), "a text of its own");
    name.SetName(text);
    EXPECT_STREQ(name.GetName(), text);
    EXPECT_TRUE(name.IsName(text));
  }
  Dict dict;
  dict.PutNumber("Foo", 1);
  dict.PutNumber(N::Type, 1);
  // A key that changed its text would no longer stand in its sorted place, so keys refuse, whether
  // their text is built in or not.
  for (auto [key, value] : dict) EXPECT_NE(ErrorOf([&] { key->SetName("A"); }), "");
}

TEST(Doc, OwnersReachNestedObjects) {
  Document doc, other;
  Obj* page = doc.CreateIndirectDict();
  auto* array = new Array;
  // The number lies in an array, in a dictionary, in another array, and none of them has a
  // document yet.
  Obj* nested = array->PushBackDict()->PutArray("Own")->PushBackNumber(5);
  EXPECT_EQ(nested->GetDoc(), nullptr);
  page->Put("Foo", array);
  // A direct object has no number of its own and answers with that of the indirect object around
  // it, however deep it lies.
  EXPECT_EQ(nested->GetObjNum(), 1u);
  EXPECT_EQ(array->GetAt(0)->Get("Own").Key()->GetDoc(), &doc);
  EXPECT_TRUE(page->IsDirty());
  page->ClearDirty();
  // Setting the value it already has is no change, so the page stays clean. The 6 below marks the
  // page through all the levels between.
  nested->SetNumber(5);
  EXPECT_FALSE(page->IsDirty());
  nested->SetNumber(6);
  EXPECT_TRUE(page->IsDirty());

  std::vector<DirectPathStep> path;
  FindDirectPath(*nested, path);
  // The steps are Foo, 0, Own and 0.
  EXPECT_EQ(path.size(), 4u);
  EXPECT_EQ(FollowDirectPath(path, page), nested);
  // Slashes at the ends do not count, and an index may be hexadecimal. Text that is not wholly a
  // number finds nothing, while a number outside the array throws.
  EXPECT_EQ(page->FindObjWithPath("/Foo/0/Own/0x0/"), nested);
  EXPECT_EQ(page->FindObjWithPath("Foo/0a"), nullptr);
  EXPECT_EQ(ErrorOf([&] { page->FindObjWithPath("Foo/-1"); }), "Array::GetAt - Index is out of range");

  Obj* foreign = other.CreateIndirectDict();
  EXPECT_EQ(ErrorOf([&] { page->PutCopy("X", *foreign); }), "Objects cannot belong to different documents");
  EXPECT_EQ(ErrorOf([&] { array->PushBackCopy(*foreign); }), "Objects cannot belong to different documents");
  // An indirect object is only referred to, so it can contain itself, and the call returns the
  // object and not a copy.
  EXPECT_EQ(page->PutCopy("Self", *page), page);
  page->PutNull("Null");
  EXPECT_EQ(page->Get("Null").Value(), doc.SharedNull());
}

TEST(Doc, FreeMissingAndSwappedObjects) {
  Document doc;
  Document& impl = doc;
  Obj* a = impl.AddObj(new Number(1));
  Obj* b = impl.AddObj(new Number(2));
  Dict refs;
  refs.PutCopy("A", *a);
  // Swap exchanges the contents: the first object is still number 1 but now holds 2. SwapObjNums
  // below exchanges the numbers, and the references follow the object.
  impl.Swap(1, 2);
  EXPECT_EQ(a->GetNumber(), 2);
  impl.SwapObjNums(1, 2);
  EXPECT_EQ(impl.GetObj(2), a);
  EXPECT_EQ(Written(refs), "<</A 2 0 R>>");
  impl.FreeObj(static_cast<Indirect&>(*a));
  EXPECT_TRUE(a->IsNull());
  EXPECT_EQ(refs.FindObj("A"), nullptr);
  EXPECT_FALSE(IsLiveNull(a));
  // Entry 0 heads the list of free entries, and its offset is the number of the next one, here the
  // 2 just freed.
  EXPECT_EQ(impl.GetObj(0)->GetOffset(), 2u);
  EXPECT_EQ(impl.AddObj(nullptr)->GetObjNum(), 3u);  // 2 may still be referred to
  // A number beyond the table gives a null object with the number 0 and no error.
  EXPECT_TRUE(impl.GetObj(99)->IsNull());
  EXPECT_EQ(impl.GetObj(99)->GetObjNum(), 0u);
  EXPECT_EQ(ErrorOf([&] { impl.Swap(b->GetObjNum(), 99); }), "Swap operation failed.");
}

// Objects that know their number and refer to the next one; parsing the last one asks for itself.
struct Loader : iObjLoader {
  void GetObj(Indirect& object) override {
    // This object fails on every attempt, which the test with threads counts.
    QOX_REQUIRE(object.GetNumber() != 50, "damaged");
    auto* dict = new Dict;
    dict->PutNumber("Number", object.GetNumber());
    // The question reaches the object while it is still being loaded, on the same thread. It must
    // neither wait for itself nor start another load, and the answer is that it is null.
    if (object.GetNumber() == 999) dict->PutBool("Own", object.IsNull());
    object.SetDirect(dict);
  }
  ObjHolder ReadStored(const Indirect&) override { return nullptr; }
};

TEST(Doc, ThreadsLoadTogether) {
  Document doc;
  Document& impl = doc;
  // An object added without a value is read when it is first used, which fails as long as there is
  // no loader.
  EXPECT_EQ(ErrorOf([&] { impl.AddObj(nullptr)->GetType(); }), "Document is not attached to a file");
  impl.loader = std::make_unique<Loader>();
  while (impl.xref.GetSize() < 1000) impl.AddObj(nullptr);
  std::vector<std::thread> threads;
  std::atomic<int> errors = 0;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&] {
      // All threads go through the numbers in the same order, so that they often want the same
      // object at once.
      for (uint32_t n = 1; n < 1000; ++n) {
        std::string error = ErrorOf([&] { EXPECT_EQ(impl.GetObj(n)->FindObj("Number")->GetNumber(), n); });
        if (!error.empty()) ++errors;
      }
    });
  }
  for (auto& thread : threads) thread.join();
  // Each of the four threads meets object 50 once.
  EXPECT_EQ(errors, 4);  // a failed load is tried again
  EXPECT_TRUE(impl.GetObj(999)->FindObj("Own")->GetBool());
}

TEST(Doc, SwapsWhatIsStillInTheFile) {
  Document doc;
  Document& impl = doc;
  impl.loader = std::make_unique<Loader>();
  for (int i = 0; i < 2; ++i) impl.AddObj(nullptr);
  impl.Swap(1, 2);
  // The loader writes down the number of the object it is asked for, so a 2 found in object 1
  // shows that the swap also holds for contents not read before it.
  EXPECT_EQ(impl.GetObj(1)->FindObj("Number")->GetNumber(), 2);
  EXPECT_EQ(impl.GetObj(2)->FindObj("Number")->GetNumber(), 1);
}

TEST(Obj, EqualByValue) {
  Document doc;
  EqualityOptions options;
  auto equal = [&](const Obj& a, const Obj& b) { return a.IsEqualValue(&b, ObjSkipSet(), true, options); };
  // Numbers are equal within a tolerance: a difference of 0.005 passes and one of 0.01 does not.
  EXPECT_TRUE(equal(Number(1), Number(1.005)));
  EXPECT_FALSE(equal(Number(1), Number(1.01)));
  // The same text in one byte per character and in UTF-16 with its mark. The length is given
  // because of the zero bytes.
  EXPECT_TRUE(equal(Str("abc"), Str(StringRef("\xFE\xFF\0a\0b\0c", 8))));
  // [1 0 R 2 0 R] and [3 0 R 3 0 R], where 1 equals 3 and 2 does not
  Obj* one = doc.CreateIndirectDict();
  Obj* two = doc.CreateIndirectDict();
  Obj* three = doc.CreateIndirectDict();
  two->PutBool("Other", true);
  Array different, same;
  different.PushBackCopy(*one);
  different.PushBackCopy(*two);
  same.PushBackCopy(*three);
  same.PushBackCopy(*three);
  // Object 3 has already proved equal to 1 when it is compared with 2. What is remembered must be
  // the pair, not that 3 was seen.
  EXPECT_FALSE(equal(different, same));
  EXPECT_FALSE(different.IsEqualValue(&same, true, options));
  // two chains of 100,000 that end in themselves
  Obj* ends[2] = {one, three};
  for (Obj*& end : ends) {
    // The last link refers to itself, so the comparison ends only if it notices pairs that it has
    // already begun.
    end->PutCopy("Next", *end);
    for (int i = 0; i < 100000; ++i) {
      Obj* link = doc.CreateIndirectDict();
      link->PutCopy("Next", *end);
      end = link;
    }
  }
  EXPECT_TRUE(equal(*ends[0], *ends[1]));
}

TEST(Obj, DeepNestingNeedsNoDeepStack) {
  Document doc;
  Obj* outer = new Array;
  // Each new array takes over the one before. Freeing them by one nested call per level would need
  // a million stack frames.
  for (int i = 0; i < 1000000; ++i) {
    auto* next = new Array(1);
    next->PushBack(outer);
    outer = next;
  }
  doc.FreeObj(static_cast<Indirect&>(*doc.AddObj(outer)));
}

TEST(Str, TextThatLooksLikeAByteOrderMark) {
  // Stored in one byte per character, the first three would begin like the marks of UTF-16 in both
  // byte orders and of UTF-8, and be read back wrongly.
  for (const char16_t* text : {u"\u00FE\u00FFx", u"\u00FF\u00FEx", u"\u00EF\u00BB\u00BFx", u"caf\u00E9", u"a\u4E2D"}) {
    EXPECT_EQ(Str(UString(text)).GetAsPDFText(), UString(text));
  }
}

TEST(Obj, VariantsGiveTheSameObjectBack) {
  Document doc;
  Obj* page = doc.CreateIndirectDict();
  Dict dict;
  // The bar introduces marks in the variant form, as in |N| for a name. Keys, names and strings
  // that begin with one must still come back unchanged.
  dict.PutNumber("|key", 2.5);
  dict.PutCopy("Page", *page);
  Obj* values = dict.PutArray("Values");
  for (const char* name : {"Type", "|x", "", "\xE9"}) values->PushBackName(name);
  for (StringRef text :
       {StringRef("abc"), StringRef("|x"), StringRef(""), StringRef("\0\xFF\0z", 4), StringRef("|N|a")}) {
    values->PushBackString(text);
  }
  values->PushBackBool(true);
  values->PushBackNull();
  JSONValue variant;
  dict.ToVariant(variant);
  // The reference to the page needs the document to find its object again.
  ObjHolder copy(CreateObjFromVariant(variant, &doc));
  EXPECT_EQ(Written(*copy), Written(dict));

  ObjHolder options(CreateFromJSON(UString(u"{\"DPI\": 72.0, \"Names\": [\"|N|A\", \"b\"]}")));
  EXPECT_EQ(Written(*options), "<</DPI 72/Names[/A (b)]>>");
  // Text that is not JSON gives null and no exception.
  EXPECT_EQ(CreateFromJSON(UString(u"{no JSON")), nullptr);
}

TEST(Obj, XmlDump) {
  Document doc;
  Obj* dict = doc.CreateIndirectDict();
  dict->PutNumber("I", 2);
  dict->PutNumber("F", 2.5);
  dict->PutString("S", "a<b");
  Obj* stream = FileStream::CreateIndirectHelper(doc, nullptr, "q Q", 3, nullptr, std::make_unique<Dict>(), nullptr);
  dict->PutArray("A")->PushBackCopy(*stream);
  // This closes a loop. The set of active objects lets the dump leave the entry out, so the stream
  // shows only its length and data.
  stream->PutCopy("Back", *dict);
  Filters::MemoryFilter memory(64, false);
  Filters::FilterWriter writer(memory);
  XMLTextWriter xml(writer, true, false);
  std::set<const Obj*> active;
  dict->WriteTree(xml, nullptr, active);
  xml.EndAllElements();
  writer.Flush();
  std::string text(reinterpret_cast<char*>(memory.GetBuffer()), memory.Count());
  // Line ends are dropped so that the expected text can be written in one piece.
  std::erase(text, '\n');
  EXPECT_EQ(text,
            R"(<DICT><ARRAY KEY="A"><STREAM><INT VAL="3" KEY="Length" />)"
            R"(<DATA ENCODING="ASCII" MODE="FILTERED">q Q</DATA></STREAM></ARRAY><FIXED VAL="2.500000" KEY="F" />)"
            R"(<INT VAL="2" KEY="I" /><STRING ENCODING="HEX" KEY="S">613C62</STRING></DICT>)");
}

TEST(Visitors, FreeingSparesWhatOthersUse) {
  Document doc;
  Obj* page = doc.CreateIndirectDict();
  Obj* font = doc.CreateIndirectDict();
  Obj* descriptor = font->PutCopy("FontDescriptor", *doc.CreateIndirectDict());
  Obj* encoding = font->PutCopy("Encoding", *doc.CreateIndirectDict());
  Obj* differences = encoding->PutCopy("Differences", *doc.CreateIndirectArray());
  // The descriptor refers back to the font. That loop must not keep the two alive.
  descriptor->PutCopy("Font", *font);
  // The page also uses the encoding, so it has to survive, and with it the differences that it
  // leads to.
  page->PutCopy("Other", *encoding);
  DeletingDirtCleaner(doc).Free(static_cast<Indirect&>(*font));
  EXPECT_TRUE(font->IsFree());
  EXPECT_TRUE(descriptor->IsFree());
  EXPECT_FALSE(encoding->IsFree());
  EXPECT_FALSE(differences->IsFree());

  auto* nested = static_cast<Array*>(differences->GetDirect());
  FindDirectObjVisitor finder(*nested);
  // The walk meets the page again through itself and must still end. It finds the array by way of
  // Other and Differences.
  page->PutCopy("Back", *page);
  page->Accept(finder);
  EXPECT_TRUE(finder.HasFound());
}

}  // namespace
}  // namespace qox::SDF

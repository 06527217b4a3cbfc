/*
 * Uses a dictionary of a document as a set of options: options parsed from JSON are copied into
 * it, changed and read back, both through the dictionary and through a copy made of it.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/values/JSONOptionsBase.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::SDF {

TEST(SDFOptionsBase, AnObjectOfADocumentTakesAndGivesOptions) {
  const auto doc = MakeRef<Document>();
  Obj* dict = doc->CreateIndirectDict();
  const std::string json = R"({"list":[1,"\u00e4",{"deep":true}],"rect":[1,2,3,4],"text":"old"})";
  {
    JSONOptionsBase source{StringRef(json)};
    SDFOptionsBase options(dict);
    CopyOptions(options, source);
    options.PutString("text", "new").EndSubOptions();  // nothing is open
    EXPECT_EQ(options.Get("list").GetArray(), dict->FindObj("list"));
    EXPECT_EQ(options.Get("rect").GetRect(options).y2, 4);
  }
  EXPECT_EQ(dict->FindObj("list")->GetAt(1)->GetAsPDFText(), u"\u00e4");

  // A name is no kind of option, so the copy counts list, rect and text but not this.
  dict->PutName("name", "no option");
  const auto copy = SDFOptionsBase::CreateCopy(dict);
  EXPECT_EQ(copy->GetCount(), 3u);
  EXPECT_EQ(copy->Get("text").GetString(), "new");
  EXPECT_TRUE(copy->Get("name").IsNone());
  const auto list = copy->MakeSubOptions(copy->Get("list"));
  EXPECT_EQ(list->Get("1").GetString(), "\u00e4");
  // List items are asked for by index, as text or as a number. Outside 0 to 2 the answer is none,
  // not an exception.
  EXPECT_TRUE(list->Get("-1").IsNone());
  EXPECT_TRUE(list->Get(9).IsNone());
  EXPECT_TRUE(list->MakeSubOptions(list->Get(2))->Get("deep").GetBool());
  // The options must start from a dictionary; an array is refused.
  EXPECT_THROW(SDFOptionsBase(dict->FindObj("list")), Common::Exception);
}

}  // namespace qox::SDF

// Requests in JSON, and what comes back.
#include <gtest/gtest.h>

#include "base/core/StringStream.h"
#include "pdf/doc/CustomQuery.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

TEST(CustomQuery, ShowsAndChangesObjects) {
  PDFDoc doc;  // the catalog is object 2, the page tree 3
  doc.PagePushBack(doc.PageCreate({0, 0, 100, 200}));
  // The expected answers are put together with the page's number, whatever it turns out to be.
  const std::string page = std::to_string(doc.GetPage(1).GetSDFObj()->GetObjNum());
  // What a request can't use is left out, such as "x" and object 99, while "3" counts as a number;
  // a page that doesn't exist gives null. In the last case the part for get already shows the new
  // Note, although it stands before the part for set in the answer.
  const struct {
    std::string request, answer;
  } cases[] = {
      {R"([{"get": {}}, 7])", R"([{"get":{}},{}])"},
      {R"("text")", "{}"},
      {R"({"get": {"objectsByNum": [2, "x", 99, "3"], "pagesByNum": [9]}})",
       R"({"get":{"objectsByNum":{"2":{"__|P":"X","direct":{"Pages":{"__|P":"X","obj":3},"Type":"|N|Catalog",)"
       R"("Version":"|N|1.4"},"obj":2},"3":{"__|P":"X","direct":{"Count":1,"Kids":[{"__|P":"X","obj":)" +
           page + R"(}],"Type":"|N|Pages"},"obj":3}},"pagesByNum":{"9":null}}})"},
      {R"({"set": {"pagesByNum": {"1": {"Parent": {"__|P": "X", "obj": 3}, "Type": "|N|Page", "Note": "|S||x"}}},
           "get": {"pagesByNum": [1]}})",
       R"({"get":{"pagesByNum":{"1":{"__|P":"X","direct":{"Note":"|S||x","Parent":{"__|P":"X","obj":3},)"
       R"("Type":"|N|Page"},"obj":)" +
           page + R"(}}},"set":{"pagesByNum":{"1":{"__|P":"X","direct":{"Note":"|S||x","Parent":{"__|P":"X",)" +
           R"("obj":3},"Type":"|N|Page"},"obj":)" + page + "}}}}"},
  };
  // The requests run in turn on one document, so a change made by one stays for what follows.
  for (const auto& [request, answer] : cases) {
    StdStringStream out;
    EXPECT_EQ(CustomQuery(doc.GetDocument(), JSONValue::ParseJSON(StringRef(request))).ToJSON(out).ToStdString(),
              answer);
  }
  // Only the leading |S| marks a string and is taken off; the bar after it belongs to the text.
  EXPECT_EQ(doc.GetPage(1).GetSDFObj()->FindObj("Note")->GetUTF8String(), "|x");
}

}  // namespace qox::PDF

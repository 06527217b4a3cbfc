/*
 * Checks the JSON reader and writer and the options built on them, down to the exact texts and
 * messages. The tests pin behaviour that callers can notice: how numbers are converted, which of
 * two equal names wins, and when options stop taking values. ErrorOf turns a raised library
 * exception into one string, so that its origin and its message are compared together.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/values/JSONOptionsBase.h"

namespace qox {
namespace {

// The message of the library error that an operation raises, and the function that it names.
template <class Operation>
std::string ErrorOf(Operation operation) {
  // Only Common::Exception is caught; another exception leaves the helper and fails the test.
  try {
    operation();
  } catch (const Common::Exception& e) {
    return e.GetFileName() + ": " + e.GetFunction() + ": " + e.GetMessage();
  }
  return "no error";
}

}  // namespace

TEST(JSONReader, FindsValuesByType) {
  JSONReader reader;
  ASSERT_TRUE(reader.Parse(R"({"i":7,"n":-1,"d":1e0,"t":true,"s":"","a":[1,2],"i":8,"z":null})"));
  int32_t i = 0;
  uint32_t u = 0;
  double d = 0;
  EXPECT_TRUE(reader.GetIntMember("i", &i));
  // Of two members with the same name, the reader finds the first.
  EXPECT_EQ(i, 7);
  // The typed getters go by how the number is written: 7 is an integer and 1e0 a double. GetValue
  // followed by GetDouble converts instead.
  EXPECT_FALSE(reader.GetDoubleMember("i", &d));
  EXPECT_FALSE(reader.GetUIntMember("n", &u));
  EXPECT_TRUE(reader.GetDoubleMember("d", &d));
  EXPECT_EQ(reader.GetValue("i").GetDouble(), 7);
  EXPECT_TRUE(reader.GetValue("t").GetBool());
  EXPECT_EQ(reader.GetValue("s").GetString().data(), nullptr);
  EXPECT_TRUE(reader.HasMember("z"));
  // A null member and a missing one both read as none; only HasMember tells them apart.
  EXPECT_TRUE(reader.GetValue("z").IsNone());
  EXPECT_TRUE(reader.GetValue("missing").IsNone());
  EXPECT_TRUE(reader.GetValue(0).IsNone());  // the root is no array
  const JSONReader array(reader.GetValue("a"));
  EXPECT_EQ(array.GetArraySize(), 2u);
  EXPECT_EQ(array.GetValue(1).GetDouble(), 2);
  EXPECT_TRUE(array.GetValue(2).IsNone());
}

TEST(JSONReader, ReportsWhatIsNoJSON) {
  const struct {
    std::string text, message;
    uint32_t offset;
  } cases[] = {
      {"", "The document is empty.", 0},
      {"[1] 2", "The document root must not be followed by other values.", 4},
      {std::string(1000000, '['), "The document is nested too deeply.", 1000},
  };
  for (const auto& c : cases) {
    JSONReader reader;
    EXPECT_FALSE(reader.Parse(c.text));
    EXPECT_EQ(reader.GetErrorMessage(), c.message);
    EXPECT_NEAR(reader.GetErrorOffset(), c.offset, 1);
    // A failed parse leaves no root, which WorkerVar::ParseJSON relies on to fall back to plain
    // text.
    EXPECT_EQ(reader.GetRootKind(), kJsonNone);
  }
}

TEST(JSONTextWriter, LaysOutEachForm) {
  const auto write = [](JSONTextWriter::Form form) {
    JSONTextWriter w(form);
    w.StartObject();
    w.Key("a\n\x01\"");
    w.StartArray();
    for (double number : {1.0, -0.0, 1.0 / 3, 1e-7, 1e21, 1e300, double(NAN)}) w.Double(number);
    w.StartObject();
    w.Key("x");
    w.Int(-5);
    w.EndObject();
    w.StartArray();
    w.EndArray();
    w.EndArray();
    w.Key("e");
    w.StartObject();
    w.EndObject();
    w.EndObject();
    w.EndObject();  // one too many
    return w.GetText().ToStdString();
  };
  // The pretty form keeps ".0" on whole doubles, drops the sign of -0.0 and puts an object inside
  // an array on its own line. NaN has no JSON notation and becomes null in both forms.
  EXPECT_EQ(write(JSONTextWriter::e_pretty), R"({
    "a\n\u0001\"": [1.0, 0.0, 0.3333333333333333, 1e-7, 1e21, 1e300, null,
        {
            "x": -5
        }, []],
    "e": {}
})");
  // The compatible form writes doubles with six significant digits and without ".0", so 1.0
  // becomes 1 and 1/3 becomes 0.333333.
  EXPECT_EQ(write(JSONTextWriter::e_compatible),
            R"({"a\n\u0001\"":[1,0,0.333333,1e-07,1e21,1e300,null,{"x":-5},[]],"e":{}})");
}

TEST(JSONOptionsBase, KeepsWhatIsPut) {
  JSONOptionsBase options;
  options.PutNumber("a", 1.2345678901234567e-100).PutBool("b", true).PutString("c", "x").PutRect("r", {1, 2, 3, 4});
  EXPECT_EQ(options.GetCount(), 4u);
  EXPECT_EQ(options.Get("a").GetDouble(), 1.2345678901234567e-100);
  EXPECT_TRUE(options.Get("b").GetBool());
  EXPECT_EQ(options.Get("c").GetString(), "x");
  EXPECT_TRUE(options.Get("d").IsNone());
  EXPECT_EQ(options.Get("r").GetRect(options).y2, 4);
  // A rectangle is kept as an array of four numbers, whose elements can be read by index or by the
  // index as a name.
  const auto sub = options.MakeSubOptions(options.Get("r"));
  EXPECT_EQ(sub->GetCount(), 4u);
  EXPECT_EQ(sub->Get(0).m_name, "0");
  EXPECT_EQ(sub->Get("1").GetDouble(), 2);
  EXPECT_TRUE(sub->Get("4").IsNone());

  // The first read closes the options to further values, so the calls to Get above are what makes
  // this fail.
  EXPECT_EQ(ErrorOf([&] { options.PutBool("late", true); }),
            "JSONOptionsBase: qox::JSONOptionsBase::PutBool: The options were read already and take no more values");
  // Sub-options are read-only from the start and give a different message.
  EXPECT_EQ(ErrorOf([&] { sub->PutNumber("n", 1); }),
            "JSONOptionsBase: qox::JSONOptionsBase::PutNumber: Read-only JSONOptionBase Object!");
}

TEST(KeyValuePair, ConvertsNumbersAndChecksKinds) {
  JSONOptionsBase options(R"({"n":[2.5,3.5,-2.5,3000000000,2.9,-1],"r":[1,2,3,"x"]})");
  const auto n = options.MakeSubOptions(options.Get("n"));
  // GetInt rounds halves to the even neighbour: 2.5 gives 2, 3.5 gives 4 and -2.5 gives -2. What
  // does not fit wraps: 3000000000 - 4294967296 = -1294967296.
  EXPECT_EQ(n->Get(0).GetInt(), 2);
  EXPECT_EQ(n->Get(1).GetInt(), 4);
  EXPECT_EQ(n->Get(2).GetInt(), -2);
  EXPECT_EQ(n->Get(3).GetInt(), -1294967296);
  // GetUInt cuts the fraction off rather than rounding, and -1 wraps to 4294967295.
  EXPECT_EQ(n->Get(4).GetUInt(), 2u);
  EXPECT_EQ(n->Get(5).GetUInt(), 4294967295u);
  // GetRect reads each side through GetDouble, so the text "x" raises the error in that function's
  // name.
  EXPECT_EQ(ErrorOf([&] { options.Get("r").GetRect(options); }),
            "OptionSupport: qox::KeyValuePair::GetDouble: value must be a double");
}

TEST(CopyOptions, CopiesTheWholeTree) {
  const std::string text = R"({"a":1.5,"o":{"p":"x","q":{}},"n":null,"r":[1.0,[true,"y"],{"z":2.0}],"b":false})";
  JSONOptionsBase from(text), to;
  std::string copied = static_cast<JSONOptionsBase&>(CopyOptions(to, from)).AsString().ToStdString();
  // The layout is stripped before comparing, which works because no name or text here contains a
  // space or line break.
  std::erase_if(copied, [](char c) { return c == ' ' || c == '\n'; });
  // The null member "n" is not copied, while empty objects are, and 1.0 and 2.0 stay doubles.
  EXPECT_EQ(copied, R"({"a":1.5,"o":{"p":"x","q":{}},"r":[1.0,[true,"y"],{"z":2.0}],"b":false})");
}

}  // namespace qox

// One stream of typed values as bytes, JSON text and hashes.
#include <gtest/gtest.h>

#include <functional>

#include "base/format/BinaryKeyValueSerializer.h"
#include "base/format/HashingSerializer.h"
#include "base/format/JsonSerializer.h"
#include "base/values/JSONValue.h"

namespace qox {
namespace {

using Sink = KeyValueSerializerBase;
using Writing = std::function<void(Sink&)>;

// Borrows the JSON serializer, which writes bytes as hex digits, and cuts the digits out from
// between the quotes of the value.
std::string Hex(StringRef bytes) {
  JsonSerializer json;
  json.WriteBytes("h", bytes);
  return json.GetText().ExtractBetween(": \"", "\"").ToStdString();
}

BinaryKeyValueSerializer Binary(const Writing& write) {
  BinaryKeyValueSerializer out;
  write(out);
  return out;
}

// Drops line breaks and spaces, so expectations need no layout; spaces inside a text would be lost
// too.
std::string Json(const BinaryKeyValueSerializer& stream) {
  JsonSerializer json;
  stream.Replay(json);
  std::string text = json.GetText().ToStdString();
  std::erase(text, '\n');
  std::erase(text, ' ');
  return text;
}

// Mixes text and number keys, value types and nesting, with edge cases among them: a text with a
// zero byte inside, a null text, ids above 16 bits, and -3, which wraps to the id 4294967293.
void WriteAllKinds(Sink& out) {
  out.Write("text", "a\n\"b").Write("size", StringRef("x\0y", 3)).Write("no text", static_cast<const char*>(nullptr));
  out.Write("d", 1.5).Write(7, 2.0).Write(4294967295u, true).Write("no", false).WriteNull("null").WriteNull(70000);
  out.Write("i8", int8_t{-1}).Write("i32", -5).Write("i64", int64_t{1} << 40).Write("u32", 4000000000u);
  out.Write("u64", UINT64_MAX).Write(-3, int8_t{-2}).Write(5, int64_t{-9}).Write(6, 8u).Write(8, uint64_t{3});
  out.Write("p", PointerValue{16}).Write(9, PointerValue{17}).Write("pair", Int32Pair{1, -2}).Write(1, Int32Pair{3, 4});
  out.Write("point", DoublePair{1.5, 2.5}).WriteBytes("bytes", StringRef("\x01\xFF", 2)).Write(2, "id text");
  // Key lengths on both sides of what one byte can count.
  out.Write(std::string(255, 'k'), 1).Write(std::string(256, 'K'), 2);
  out.BeginObject("o").BeginArray(3);
  out.Write("", 1).BeginObject("").Write("m", 1).EndObject();
  out.EndArray().BeginObject(4).EndObject().EndObject();
}

TEST(BinaryKeyValueSerializer, HasTheBytesOfTheFormat) {
  // Writing and reading could change alike and still pass a round trip; fixed bytes notice it. The
  // row that writes ab twice shows that a C string and a StringRef give different bytes.
  const std::pair<const char*, Writing> cases[] = {
      {"13017704000000000000f03f", [](Sink& out) { out.Write("w", 1.0); }},
      {"1505000807000000", [](Sink& out) { out.Write(5, 7); }},
      {"16409c00000807000000", [](Sink& out) { out.Write(40000, 7); }},
      {"15ffff11", [](Sink& out) { out.Write(4294967295u, true); }},
      {"130161016162001301610202000000"
       "6162",
       [](Sink& out) { out.Write("a", "ab").Write("a", StringRef("ab")); }},
      {"1301610d07ff0e", [](Sink& out) { out.BeginArray("a").Write("", int8_t{-1}).EndArray(); }},
  };
  for (const auto& [bytes, write] : cases) EXPECT_EQ(Hex(Binary(write).GetBytes()), bytes);
}

TEST(BinaryKeyValueSerializer, ReplaysWhatWasWritten) {
  const BinaryKeyValueSerializer written = Binary(WriteAllKinds);
  BinaryKeyValueSerializer again;
  written.Replay(again);
  EXPECT_EQ(again.GetBytes(), written.GetBytes());
  EXPECT_EQ(again.GetDigest(), written.GetDigest());
  // One more end, though it matches no begin, must change the digest, even after the digest has
  // been read once.
  again.EndArray();
  EXPECT_NE(again.GetDigest(), written.GetDigest());
  for (uint32_t size = 0; size < written.GetBytes().size(); ++size) {  // cut off anywhere
    // A block of exactly this size lets a memory checker catch a read past the cut.
    const auto block = std::make_unique<char[]>(size);
    std::copy_n(written.GetBytes().data(), size, block.get());
    // Diff alters both of its arguments, so each round needs a new copy of the whole stream.
    BinaryKeyValueSerializer cut(StringRef(block.get(), size)), rest = written;
    cut.Replay(again.Reset());
    // An entry cut in half must not make the replayed stream longer than its source.
    EXPECT_LE(again.GetBytes().size(), size);
    BinaryKeyValueSerializer::Diff(cut, rest);
  }
}

TEST(BinaryKeyValueSerializer, DiffMatchesMembersByTheirKeys) {
  // The members are copied into a vector, since the array behind an initializer_list is gone by
  // the time the writing runs.
  const auto style = [](std::initializer_list<std::pair<const char*, int>> members) {
    return [members = std::vector(members)](Sink& out) {
      out.BeginObject("style");
      for (const auto& [key, value] : members) out.Write(key, value);
      out.EndObject().Write("same", 1);
    };
  };
  // Order does not matter, and equal members vanish from both sides. An object that differs stays
  // on both, even if one is left empty, and a pair that differs stays whole: [1.0,2.0] against
  // [1.0,3.0].
  const struct {
    Writing a, b;
    const char *a_left, *b_left;
  } cases[] = {
      {style({{"x", 1}, {"y", 2}}), style({{"x", 1}, {"y", 2}}), "{}", "{}"},
      {style({{"x", 1}, {"y", 2}}), style({{"y", 2}, {"x", 1}}), "{}", "{}"},
      {style({{"x", 1}, {"y", 2}}), style({{"x", 1}, {"y", 3}}), "{\"style\":{\"y\":2}}", "{\"style\":{\"y\":3}}"},
      {style({{"x", 1}, {"y", 2}}), style({{"y", 2}}), "{\"style\":{\"x\":1}}", "{\"style\":{}}"},
      {style({{"long", 1}}), style({{"a", 5}, {"long", 1}}), "{\"style\":{}}", "{\"style\":{\"a\":5}}"},
      {[](Sink& out) { out.Write(1, 1); }, [](Sink& out) { out.Write(1, 1).Write(2, 2); }, "{}", "{\"2\":2}"},
      {[](Sink& out) {
         out.Write("a", Int32Pair{1, 2}).Write("b", DoublePair{1, 2});
       },
       [](Sink& out) {
         out.Write("a", Int32Pair{1, 2}).Write("b", DoublePair{1, 3});
       },
       "{\"b\":[1.0,2.0]}", "{\"b\":[1.0,3.0]}"},
  };
  for (const auto& c : cases) {
    BinaryKeyValueSerializer a = Binary(c.a), b = Binary(c.b);
    // The result speaks for a alone: where only b has the extra member 2, it is false although b
    // keeps something.
    const bool has_left = BinaryKeyValueSerializer::Diff(a, b);
    EXPECT_EQ(has_left, !a.GetBytes().empty());
    EXPECT_EQ(Json(a), c.a_left);
    EXPECT_EQ(Json(b), c.b_left);
  }
}

TEST(JsonSerializer, WritesEveryKind) {
  JsonSerializer json;
  KeyValueSerializerWithImpl forwarder;
  // Goes to the null serializer, as no other is set yet, and so is missing from the text below.
  forwarder.Write("lost", 1);
  forwarder.SetImpl(&json);
  forwarder.Write("text", "a\n\"b").Write(7, 2.0).Write(4294967295u, int8_t{-1}).Write("u64", UINT64_MAX);
  forwarder.Write("pair", Int32Pair{1, -2}).Write("point", DoublePair{1.5, 2.5}).WriteBytes("h", StringRef("\x01\xFF"));
  json.Write("v", JSONValue::ParseJSON(R"({"": null, "list": [1, {"a": true}, "x"], "none": {}})"));
  EXPECT_EQ(json.GetText().ToStdString(), R"({
    "text": "a\n\"b",
    "7": 2.0,
    "-1": -1,
    "u64": 18446744073709551615,
    "pair": [1, -2],
    "point": [1.5, 2.5],
    "h": "01ff",
    "v": {
        "": null,
        "list": [1,
            {
                "a": true
            }, "x"],
        "none": {}
    }
})");
  // Even with nothing written the text is a complete object.
  json.Reset();
  EXPECT_EQ(json.GetText(), "{}");
}

TEST(HashingSerializer, TellsStreamsApart) {
  const auto hash = [](const Writing& write, bool values_only = false) {
    HashingSerializer out(values_only);
    write(out);
    return out.GetHash();
  };
  // a and b differ in key and in kind of nesting but hold the same value 1, so they may agree only
  // when values alone are hashed.
  const Writing a = [](Sink& out) { out.BeginObject("o").Write("a", 1).EndObject(); };
  const Writing b = [](Sink& out) { out.BeginArray("o").Write("b", 1).EndArray(); };
  EXPECT_EQ(hash([](Sink&) {}), 0u);
  EXPECT_NE(hash(a), hash(b));
  EXPECT_EQ(hash(a, true), hash(b, true));
  EXPECT_EQ(hash(WriteAllKinds), hash([](Sink& out) { WriteAllKinds(out); }));
  // Known values: the hash of the bytes that are fed.
  EXPECT_EQ(hash([](Sink& out) { out.Write(5, 7u); }), StringRef("\5\0\0\0\7\0\0\0", 8).Hash());
  // A 64-bit integer and a double of equal value hash alike.
  EXPECT_EQ(hash([](Sink& out) { out.Write("k", int64_t{5}); }), hash([](Sink& out) { out.Write("k", 5.0); }));
}

}  // namespace
}  // namespace qox

/*
 * Tests functions made from PDF text, one kind after another: exponential, stitching, sampled and
 * PostScript. They are evaluated through the fixture's Eval and compared with results worked out
 * by hand. Two tests look at ways of evaluating instead: remembered results under two threads, and
 * many places at once against one by one. The last test collects the errors of malformed
 * functions.
 */
#include "pdf/colour/Function.h"

#include <gtest/gtest.h>

#include <cmath>
#include <thread>

#include "base/core/Exception.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

using Numbers = std::vector<double>;

struct FunctionTest : testing::Test, TextObjects {
  Numbers Eval(const Function& function, Numbers in) {
    // The filler -99 shows up in the comparison if the function leaves an output unwritten.
    Numbers out(function.GetOutputCardinality(), -99);
    function.Eval(in.data(), out.data());
    return out;
  }
  // Makes the function and also runs it on zeros, because some errors, such as an empty stack,
  // appear only then. A failed check without a message is told by the text of its condition.
  std::string ErrorOf(SDF::Obj* object) {
    try {
      Function function{object};
      Numbers out(function.GetOutputCardinality()), in(function.GetInputCardinality());
      function.Eval(in.data(), out.data());
    } catch (const Common::Exception& e) {
      return e.GetMessage().empty() ? e.GetCondExpr() : e.GetMessage();
    }
    return "";
  }
  // The program takes no inputs. The range gives the number of outputs and is wide enough to let
  // 2147483648 through uncut.
  SDF::Obj* Program(const std::string& text, int outputs = 1) {
    std::string range;
    for (int i = 0; i < outputs; ++i) range += "-4000000000 4000000000 ";
    return MakeStream("/FunctionType 4 /Domain [] /Range [" + range + "]", text);
  }
};

TEST_F(FunctionTest, InterpolatesBetweenTwoColours) {
  const Function plain{Make("<</FunctionType 2 /Domain [0 1] /N 1>>")};
  // The input 2 is cut to the domain, and without C0 and C1 the result runs from 0 to 1.
  EXPECT_EQ(Eval(plain, {2}), Numbers{1});
  const Function colours{
      Make("<</FunctionType 2.7 /Domain [0 1] /N 2 /C0 [0 0 0] /C1 [1 .5 4] /Range [0 1 0 1 0 .5]>>")};
  // .5 squared is .25, which scales C1 to .25, .125 and 1; the range then cuts the last to .5. The
  // type 2.7 counts as 2.
  EXPECT_EQ(Eval(colours, {.5}), (Numbers{.25, .125, .5}));
  EXPECT_EQ(Eval(Function{Make("/idenTity")}, {7}), Numbers{7});
}

TEST_F(FunctionTest, StitchesAtTheBounds) {
  const std::string flat = "<</FunctionType 2 /Domain [0 1] /N 1 /C0 [0] /C1 [1]>>";
  const Function two{
      Make("<</FunctionType 3 /Domain [0 1] /Bounds [.5] /Encode [0 1 1 0] /Functions [" + flat + flat + "]>>")};
  // .25 is halfway to the bound .5, so the first function gets .5.
  EXPECT_EQ(Eval(two, {.25}), Numbers{.5});
  EXPECT_EQ(Eval(two, {.5}), Numbers{1});  // belongs to the second
  EXPECT_EQ(Eval(two, {.75}), Numbers{.5});
  // 9 is cut to 1, the end of the second part, whose reversed encoding turns it into 0.
  EXPECT_EQ(Eval(two, {9}), Numbers{0});
}

TEST_F(FunctionTest, ReadsBetweenSamples) {
  const std::string head = "/FunctionType 0 /Domain [0 1] /Range [0 1] /BitsPerSample 8 /Size [2] ";
  const std::string samples("\0\xFF", 2);
  EXPECT_EQ(Eval(Function{MakeStream(head, samples)}, {.25}), Numbers{.25});
  EXPECT_EQ(Eval(Function{MakeStream(head, samples)}, {1.5}), Numbers{1});
  // /Decode [1 0] reverses the values of the samples, while /Encode [1 0] in the next case
  // reverses the position between them. Both turn .25 into .75.
  EXPECT_EQ(Eval(Function{MakeStream(head + "/Decode [1 0]", samples)}, {.25}), Numbers{.75});
  EXPECT_EQ(Eval(Function{MakeStream(head + "/Encode [1 0]", samples)}, {.25}), Numbers{.75});
  // Samples of 12 bits, the outputs of a grid point side by side
  const Function wide{
      MakeStream("/FunctionType 0 /Domain [0 1] /Range [0 1 0 1] /BitsPerSample 12 /Size [1]", "\xAB\xC1\x23")};
  // The three bytes split into ABC and 123 in hexadecimal, 2748 and 291, each divided by the
  // largest number of 12 bits. With one grid point the input makes no difference.
  EXPECT_EQ(Eval(wide, {.4}), (Numbers{2748 / 4095., 291 / 4095.}));
  // The first input varies fastest
  const Function plane{MakeStream("/FunctionType 0 /Domain [0 1 0 1] /Range [0 255] /BitsPerSample 8 /Size [2 2]",
                                  std::string("\0\x10\x20\x70", 4))};
  // The point 1, 0 is the second sample, hexadecimal 10. The centre below is the mean of 0, 16, 32
  // and 112.
  EXPECT_NEAR(Eval(plane, {1, 0})[0], 16, 1e-9);
  EXPECT_NEAR(Eval(plane, {.5, .5})[0], 40, 1e-9);
}

TEST_F(FunctionTest, RemembersResultsOfTheRightFunction) {
  // Six inputs, so results are kept. Both functions have the same inputs.
  const std::string head =
      "/FunctionType 0 /Domain [0 1 0 1 0 1 0 1 0 1 0 1] /Range [0 1] /BitsPerSample 8 /Size [2 1 1 1 1 1]";
  // The functions differ only in the order of their samples: one gives x, the other 1 - x. A
  // result remembered for the wrong one would be noticed, except near x = .5.
  const Function up{MakeStream(head, std::string("\0\xFF", 2))}, down{MakeStream(head, std::string("\xFF\0", 2))};
  const auto check = [&] {
    for (int i = 0; i < 3000; ++i) {
      // The inputs start over after 1500 rounds, so the second half asks again for results that
      // were computed before.
      const double x = i % 1500 / 1500.;
      ASSERT_NEAR(Eval(up, {x, 0, 0, 0, 0, 0})[0], x, 1e-9);
      ASSERT_NEAR(Eval(down, {x, 0, 0, 0, 0, 0})[0], 1 - x, 1e-9);
    }
  };
  // Both threads evaluate the same two function objects at the same time.
  std::thread other(check);
  check();
  other.join();
}

TEST_F(FunctionTest, RunsPrograms) {
  // The outputs are the top of the stack, with zeros in front when it holds fewer: `3 4` gives 0,
  // 3 and 4. Where arithmetic has no result, the first operand stays: 1 0 div is 1, and -4 sqrt is
  // -4.
  const std::pair<const char*, Numbers> cases[] = {
      {"{ 3 4 }", {0, 3, 4}},
      {"{ 1 0 div 7 0 idiv -7 2 idiv }", {1, 7, -3}},
      {"{ -5 2 mod -5 0 mod -2147483648 -1 idiv }", {-1, -5, 2147483648.}},
      {"{ -2.5 round 2.5 round -2.7 truncate }", {-3, 3, -2}},
      {"{ -4 sqrt 0 ln 10000000000 cvi }", {-4, 0, -2147483648.}},
      {"{ 0 1 atan 1 0 atan -1 0 atan }", {0, 90, 270}},
      {"{ 1 3 bitshift 8 -2 bitshift 12 10 and }", {8, 2, 8}},
      {"{ true 0 and { 5 } { 6 } ifelse 0 { 7 } if 1 1 eq { 8 } { 9 } ifelse }", {5, 7, 8}},
      {"{ 1 2 3 3 1 roll }", {3, 1, 2}},
      {"{ 1 2 3 3 -1 roll }", {2, 3, 1}},
      {"{ 4 5 1 copy }", {4, 5, 5}},
      {"{ 4 5 1 index }", {4, 5, 4}},
      {"{ 1 false { 2 { 3 } { 4 } ifelse } { 5 6 gt { 7 } { 8 } ifelse } ifelse 9 }", {1, 8, 9}},
      {"{ pop pop 1 { 2 } if } 3 add", {0, 0, 5}},
  };
  // In the last case, pop does nothing on an empty stack, and the text behind the closing bracket
  // still runs: 2 + 3 is 5.
  for (const auto& [text, results] : cases) EXPECT_EQ(Eval(Function{Program(text, 3)}, {}), results) << text;
}

TEST_F(FunctionTest, ManyPlacesGetWhatEachWouldGet) {
  constexpr size_t kPlaces = 70;
  Numbers places;
  // Places are three numbers apart though the programs have two inputs, so the third must be
  // skipped. The factor 9 keeps them within the domain.
  for (size_t i = 0; i < 3 * kPlaces; ++i) places.push_back(std::sin(static_cast<double>(i)) * 9);
  for (const char* text : {"{ 2 copy add 90 mul sin dup mul 3 1 roll 180 mul sin exch 3 -1 roll }",
                           "{ sub 4 mul floor 3 mod dup 0 div exch sqrt neg }", "{ exch pop 2 exch atan }", "{ }",
                           "{ pop pop pop 7 }", "{ 2 copy gt { exch } if 0.5 exp }", "{ 1 index }"}) {
    const Function function{MakeStream("/FunctionType 4 /Domain [-9 9 -9 9] /Range [-1 1 -2 2 -300 300]", text)};
    Numbers all(3 * kPlaces);
    function->EvalMany(places.data(), 3, kPlaces, all.data());
    for (size_t i = 0; i < kPlaces; ++i) {
      const Numbers one = Eval(function, {places[3 * i], places[3 * i + 1]});
      // The comparison is exact, so both ways must calculate alike. NaN differs even from itself
      // and needs its own test.
      for (size_t k = 0; k < 3; ++k)
        ASSERT_TRUE(one[k] == all[3 * i + k] || (std::isnan(one[k]) && std::isnan(all[3 * i + k]))) << text << i;
    }
  }
}

TEST_F(FunctionTest, RefusesWhatIsWrong) {
  std::string deep;
  // With 99 numbers on the stack, copying two would make 101, one more than the stack may hold.
  for (int i = 0; i < 99; ++i) deep += "1 ";
  const std::string one = "<</FunctionType 2 /Domain [0 1] /N 1>>",
                    three = "<</FunctionType 2 /Domain [0 1] /N 1 /C0 [0 0 0] /C1 [1 1 1]>>";
  SDF::Obj* ring = Make("<</FunctionType 3 /Domain [0 1] /Bounds [] /Encode [0 1] /Functions []>>");
  // The function becomes one of its own parts, which its text could not express.
  ring->FindObj("Functions")->PushBack(ring);
  // Of the sampled functions, the first needs three bytes but has two, and the grid of the second
  // has 65536 * 65536 points, a product too large for 32 bits.
  const std::pair<SDF::Obj*, const char*> cases[] = {
      {Make("/Linear"), "Unknown function type."},
      {Make("<</FunctionType 1 /Domain [0 1]>>"), "Unknown function type."},
      {Make("<</FunctionType 2 /Domain [0 1] /N 1 /Range [0 1 0 1] /C0 [0 0 0]>>"),
       "Invalid size of function's C0 array."},
      {Make("<</FunctionType 3 /Domain [0 1] /Bounds [] /Encode [] /Functions []>>"),
       "Invalid size of Stitching Bounds array"},
      {Make("<</FunctionType 3 /Domain [0 1] /Bounds [.5] /Encode [0 1 0 1] /Functions [" + three + one + "]>>"),
       "Stitching functions must have the same cardinality"},
      {ring, "A function or colour space refers to itself"},
      {MakeStream("/FunctionType 0 /Domain [0 1] /Range [0 1] /BitsPerSample 8 /Size [3]", "ab"),
       "BitsPerSample per sample is not valid."},
      {MakeStream("/FunctionType 0 /Domain [0 1 0 1] /Range [0 1] /BitsPerSample 8 /Size [65536 65536]", "ab"),
       "The function has invalid sample size."},
      {Program("1 { 2 }"), "Invalid PostScript function"},
      {Program("{ 1 { 2 } }"), "Invalid PostScript function. if/ifelse statements don't match the procedure brackets."},
      {Program("{ foo }"), "Unknown operator: foo encountered in a PostScript function"},
      {Program("{ /x }"), "Invalid operand to a PostScript function"},
      {Program("{ add }"), "exec_stack.size()>=2"},
      {Program("{ 1 -1 index }"), "i1<stack_sz"},
      {Program("{" + deep + "2 copy }"), "i1<=stack_sz && i1+stack_sz<101"},
  };
  for (const auto& [object, error] : cases) EXPECT_EQ(ErrorOf(object), error);
}

}  // namespace
}  // namespace qox::PDF

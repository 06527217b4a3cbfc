/*
 * Checks how formulas in Word documents are read into layout elements, from Office math, drawings,
 * ruby text and EQ fields. Read() wraps a piece of XML in a small document, reads it and flattens
 * the first paragraph to a string, in which Writer spells formulas as letters and braces. The
 * tests compare such strings, so a change to this notation also changes the expected values in
 * their tables. ReadMath(), Field(), Text() and Arg() put the XML together.
 */
#include <gtest/gtest.h>

#include "layout/elements/insets/Formula.h"
#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

namespace math = Layout::math;

// Each part by its first letter, with its rows in braces
struct Writer {
  // Parts follow each other with nothing between them, and nested rows come back here through
  // Join(). std::visit needs an overload for every kind of part, so a new kind doesn't compile
  // until it has one below.
  static std::string Write(const math::Row& row) {
    std::string text;
    for (const math::Part& part : row) text += std::visit(Writer(), part.what);
    return text;
  }
  // Takes pointers, so that rows can be listed without copying them. An empty row keeps its
  // braces, as in r{x}{} for a root without a degree, so that the place of a row tells its role.
  static std::string Join(char name, std::initializer_list<const math::Row*> rows) {
    std::string text(1, name);
    for (const math::Row* row : rows) text += '{' + Write(*row) + '}';
    return text;
  }
  static std::string Join(std::string name, const std::vector<math::Row>& rows) {
    for (const math::Row& row : rows) name += '{' + Write(row) + '}';
    return name;
  }
  std::string operator()(const math::Text& part) const { return part.text; }
  std::string operator()(const math::Space& part) const { return part.ems ? "_" : ""; }
  std::string operator()(const math::Fraction& part) const { return Join('f', {&part.above, &part.below}); }
  std::string operator()(const math::Root& part) const { return Join('r', {&part.radicand, &part.degree}); }
  std::string operator()(const math::Brackets& part) const {
    return Join(part.opening + part.separator + part.closing, part.parts);
  }
  std::string operator()(const math::Scripts& part) const { return Join('s', {&part.base, &part.below, &part.above}); }
  std::string operator()(const math::Limits& part) const { return Join('l', {&part.base, &part.below, &part.above}); }
  std::string operator()(const math::Accent& part) const { return Join('a', {&part.base}); }
  std::string operator()(const math::Cover& part) const { return Join('c', {&part.base}); }
  std::string operator()(const math::Frame& part) const { return Join('x', {&part.content}); }
  // The cells are one flat list, so the number of columns tells where rows end: g2{a}{=b}{c}{} has
  // two rows of two.
  std::string operator()(const math::Grid& part) const {
    return Join('g' + std::to_string(part.columns.size()), part.cells);
  }
  std::string operator()(const math::Pile& part) const { return Join("p", part.layers); }
  // The division gives whole points, negative for lowered text: a w:hpsRaise of 20 half-points
  // comes out as ^10.
  std::string operator()(const math::Raised& part) const {
    return Join("^" + std::to_string(part.raise / 40), {part.content});
  }
  std::string operator()(const math::PageText& text) const { return "#" + text.otherwise; }
  std::string operator()(const math::Phantom& part) const { return Join(part.is_seen ? 'v' : 'h', {&part.content}); }
};

// Looks at the direct children of the first paragraph only. The semicolon after a formula shows
// where one was split in two. The document stays in a variable because the loop follows plain
// pointers into it.
std::string Read(const std::string& content, const std::string& settings = "") {
  const auto document = WordFile(Paragraph(content)).Add("settings", "settings", settings).Read();
  std::string text;
  const auto* paragraph = Layout::AsNode(document->GetBody().First());
  for (const Layout::Element* element = paragraph->First(); element; element = element->Next()) {
    if (const auto* formula = Layout::As<Layout::Formula>(element)) text += Writer::Write(formula->parts) + ';';
    if (const auto* run = Layout::As<Layout::TextRun>(element)) text += run->text;
    if (Layout::As<Layout::Field>(element)) text += '#';
  }
  return text;
}

std::string ReadMath(const std::string& content) {
  return Read("<m:oMath xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'>" + content +
              "</m:oMath>");
}

// A field, one mark, instruction or text in a run each
std::string Field(const std::string& instruction, const std::string& result) {
  const auto run = [](const std::string& content) { return "<m:r>" + content + "</m:r>"; };
  const auto mark = [&](const std::string& kind) { return run("<w:fldChar w:fldCharType='" + kind + "'/>"); };
  return mark("begin") + run("<w:instrText>" + instruction + "</w:instrText>") + mark("separate") +
         run("<m:t>" + result + "</m:t>") + mark("end");
}

std::string Text(const std::string& text) { return "<m:r><m:t>" + text + "</m:t></m:r>"; }
std::string Arg(const std::string& name, const std::string& text) {
  return "<m:" + name + ">" + Text(text) + "</m:" + name + ">";
}

// A calculation such as =2*3 is worked out, so 6 shows and not the stored 9. A PAGE field between
// other parts splits the formula and becomes a field of its own, but inside a root it stays in the
// formula, as #9 with its stored text.
TEST(WordMath, ReadsOfficeMath) {
  // m:degHide without a value counts as set, so the degree 3 is dropped. The unknown m:news gives
  // way to its content. Grids are as wide as their cells need: a count of 4000000000 still gives
  // g2, and the short row c gets an empty second cell.
  const struct {
    std::string content, shown;
  } cases[] = {
      {Text("ab=-1"), "ab;=\u22121;"},  // in pieces, so that lines can end
      {"<m:f>" + Arg("num", "1") + Arg("den", "2") + "</m:f>", "f{1}{2};"},
      {"<m:d><m:dPr><m:begChr m:val=''/><m:sepChr m:val=','/></m:dPr>" + Arg("e", "a") + Arg("e", "b") + "</m:d>",
       ",){a}{b};"},
      {"<m:rad><m:radPr><m:degHide/></m:radPr>" + Arg("deg", "3") + Arg("e", "x") + "</m:rad>", "r{x}{};"},
      {"<m:nary><m:naryPr><m:chr m:val='S'/></m:naryPr>" + Arg("sub", "i") + Arg("sup", "n") + Arg("e", "x") +
           "</m:nary>",
       "l{S}{i}{n}_x;"},
      {"<m:phant><m:phantPr><m:show m:val='0'/></m:phantPr>" + Arg("e", "x") + "</m:phant>", "h{x};"},
      {"<m:news>" + Arg("e", "x") + "</m:news><w:ins w:id='1'>" + Text("y") + "</w:ins>", "xy;"},
      {"<m:r><w:ins w:id='1'><w:rPr/><m:t>x</m:t></w:ins></m:r>" + Text("y"), "xy;"},  // as Word has it
      {Text("z") + Field("=2*3", "9") + Text("+1"), "z6;+1;"},
      {Text("z") + Field("PAGE", "9") + Text("+1"), "z;#+1;"},
      {"<m:rad><m:e>" + Field("PAGE", "9") + "</m:e></m:rad>" + Field("EQ \\f(1,2)", ""), "r{#9}{}f{1}{2};"},
      {Text("x") + "<m:r><w:br w:type='page'/></m:r>" + MakeRun("y"), "x;\fy;"},
      {"<m:eqArr>" + Arg("e", "a&amp;=b") + Arg("e", "c") + "</m:eqArr>", "g2{a}{=b}{c}{};"},
      {"<m:m><m:mPr><m:mcs><m:mc><m:mcPr><m:count m:val='4000000000'/></m:mcPr></m:mc></m:mcs></m:mPr><m:mr>" +
           Arg("e", "a") + Arg("e", "b") + "</m:mr></m:m>",
       "g2{a}{b};"},
  };
  for (const auto& one : cases) EXPECT_EQ(ReadMath(one.content), one.shown) << one.content;
  // A hundred nested roots must not make reading fail. Just the innermost x is looked for, so the
  // check doesn't depend on how many levels are kept.
  std::string deep = Text("x");
  for (int i = 0; i < 100; ++i) deep = "<m:rad><m:e>" + deep + "</m:e></m:rad>";
  EXPECT_NE(ReadMath(deep).find("{x}"), std::string::npos);
}

TEST(WordMath, ReadsFormulasInShapes) {
  const std::string canvas =
      "<w:r><w:drawing><wp:inline xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
      "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
      "xmlns:a14='http://schemas.microsoft.com/office/drawing/2010/main' "
      "xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'><wp:extent cx='12700' cy='12700'/>"
      "<a:graphic><a:graphicData><lc:lockedCanvas "
      "xmlns:lc='http://schemas.openxmlformats.org/drawingml/2006/lockedCanvas'><a:sp><a:spPr><a:prstGeom prst='rect'/>"
      "</a:spPr><a:txSp><a:txBody><a:p><a14:m><m:oMath><m:r><a:rPr "
      "sz='3000'/><m:t>x</m:t></m:r></m:oMath></a14:m></a:p>"
      "</a:txBody></a:txSp></a:sp></lc:lockedCanvas></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>";
  const auto document = WordFile(Paragraph(canvas)).Read();
  const Layout::Formula* formula = nullptr;
  for (const Layout::Element* at = document.get(); at && !formula; at = Layout::NextInTree(*at, *document))
    formula = Layout::As<Layout::Formula>(at);
  ASSERT_TRUE(formula);
  EXPECT_EQ(Writer::Write(formula->parts), "x");
  // In drawings sz is in hundredths of a point, so 3000 means 30 points.
  EXPECT_EQ(formula->parts[0].style->Get<&Layout::ResolvedFormat::size>(), Layout::ToUnits({30}));
}

// A ruby becomes a pile, the raised reading first and the base second. That takes a base of plain
// letters: with a tab in it, the base stays ordinary text and the reading is dropped.
TEST(WordMath, ReadingsStandAboveTheirText) {
  const auto ruby = [](const std::string& base) {
    return "<w:r><w:ruby><w:rubyPr><w:hpsRaise w:val='20'/></w:rubyPr><w:rt>" + MakeRun("a") + "</w:rt><w:rubyBase>" +
           base + "</w:rubyBase></w:ruby></w:r>";
  };
  EXPECT_EQ(Read(ruby(MakeRun("b"))), "p{^10{a}}{b};");
  EXPECT_EQ(Read(ruby("<w:r><w:t>b</w:t><w:tab/></w:r>")), "b\t") << "more than letters";
}

// Arguments may be split by the list separator of the settings, here a semicolon, or by a comma. A
// fraction with one argument or an open bracket shows nothing, not even the stored text. Without a
// number, \s raises by 4 points and \s\do lowers by 2. The last case must give the same kind of
// pile as w:ruby.
TEST(WordMath, ReadsEquationFields) {
  const struct {
    std::string instruction, shown;
  } cases[] = {
      {"\\f(1;2)", "f{1}{2};"},
      {"a \\f(1,2) b", "a f{1}{2} b;"},
      {"\\f(1)", ""},
      {"\\r(,x)", "r{x}{};"},
      {"\\b \\bc\\{ (x)", "{}{x};"},
      {"\\b \\lc\\[ \\rc\\) (x)", "[){x};"},
      {"\\s\\up8(2)\\s(2)\\s\\do(2)", "^8{2}^4{2}^-2{2};"},
      {"\\a \\al \\co4000000000 \\hs3 (a,b)", "g2{a}{b};"},
      {"\\i \\su(i=1,n,i)", "l{\u2211}{i=1}{n}_i;"},
      {"\\d \\fo10 \\li() \\d \\fo10", "_ ;"},
      {"\\o \\ac(=,/)\\x(a)\\l(a,b,c)", "p{=}{/}x{a}a,b,c;"},
      {"\\f(1,\\f(2,3", ""},
      {"\\* jc2 \\* \"Font:MS Mincho\" \\* hps11 \\o\\ad(\\s\\up 10(a),b)", "p{^10{a}}{b};"},  // a reading
  };
  for (const auto& one : cases)
    EXPECT_EQ(Read("<w:fldSimple w:instr='EQ " + one.instruction + "'>" + MakeRun("old") + "</w:fldSimple>",
                   "<w:listSeparator w:val=';'/>"),
              one.shown)
        << one.instruction;
  // Nothing is compared here: the call only has to return. A parser that went one call deeper for
  // each of the 100000 brackets could run out of stack.
  Read("<w:fldSimple w:instr='EQ \\f" + std::string(100000, '(') + "'/>");
}

}  // namespace
}  // namespace qox::OOXML

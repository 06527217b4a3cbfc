/*
 * Converts short RTF texts held in tables of cases and compares what comes out with what is
 * expected. Two of the tests walk the tree of the main document and flatten it into a short
 * notation, which makes the order of text and the nesting of tables visible. The third looks for a
 * piece of XML in the document or in a part related to it, for properties that the notation leaves
 * out. Each case is converted on its own with a fresh RunInfo, and a failure prints its input or
 * the whole XML.
 */
#include "legacy/rtf/story/Rtf.h"

#include <gtest/gtest.h>

#include "io/schema/office/w.h"

namespace qox::Legacy {
namespace {

namespace el = XML::w::el;

std::unique_ptr<opc::Package> Convert(const std::string& file, RunInfo& info) {
  return ConvertRtf(ByteSpan({file.begin(), file.end()}), info);
}

std::string GetXml(const opc::Package& package, StringRef part) {
  // An empty part name means the main document; others, such as "/footnotes", are looked up from
  // there. If a part is missing, the words "no part" come back, so the search fails with a
  // readable message instead of following a null pointer.
  const opc::Part* found = package.Related("/officeDocument");
  if (found && !part.empty()) found = found->Related(part);
  return found ? found->Data().AsText().ToStdString() : "no part";
}

// Paragraphs end with "$", cells stand in brackets, rows end with ";".
void Show(const XML::Node& node, std::string& text) {
  const XML::Name name = node.GetName();
  if (name == el::t) text += node.Text().ToStdString();
  if (name == el::delText) text += "-" + node.Text().ToStdString() + "-";
  if (name == el::instrText) text += "{" + node.Text().ToStdString() + "}";
  if (name == el::tab) text += "\t";
  if (name == el::br) text += "/";
  // Properties are left out with all their children. Tab stops in paragraph properties have the
  // same element name as tabs in text and would show up as such.
  if (name == el::pPr || name == el::tblPr || name == el::tcPr) return;
  if (name == el::tc) text += "[";
  for (const XML::Node* child = node.First(); child; child = child->Next()) Show(*child, text);
  // The closing signs come after the children, so a table in a cell reads from the inside out:
  // "[[a$];b$];" is a row whose cell holds a table and then the paragraph b.
  if (name == el::p) text += "$";
  if (name == el::tc) text += "]";
  if (name == el::tr) text += ";";
}

TEST(Rtf, TextIsWhole) {
  // Negative numbers are 16-bit units written with a sign: -10179 + 65536 is D83D and -8704 +
  // 65536 is DE00, which together make one emoji. In the case with \bin2 the next two bytes are
  // data, so both braces are swallowed and the one after "e" closes the group. An unknown group is
  // dropped only if it is marked with \*, so "d" stays. The IF field has another one in its
  // instruction and therefore leaves only its result.
  constexpr std::pair<const char*, const char*> kCases[] = {
      {R"({\rtf1 a{\b b}c\par d})", "abc$d$"},
      {R"({\rtf1 a\_b\~c\-d\{\\\}})", "a\u2011b\u00A0c\u00ADd{\\}$"},
      // Each character that is told by its number hides as many others as \uc says, and a brace ends them.
      {R"({\rtf1\uc1 \u8364?\u8364\'80x{\u8364}y\uc2\u8364 ??z\uc0\u8364 q})", "€€x€y€z€q$"},
      {R"({\rtf1 \u-10179?\u-8704?})", "😀$"},
      // The second half of a double-byte character may be a letter.
      {R"({\rtf1\ansicpg932 \'83v\'83\'8d})", "プロ$"},
      {R"({\rtf1\ansicpg1252{\fonttbl{\f1\fcharset204 Arial;}}\'e4\f1\'e4})", "äд$"},
      {R"({\rtf1 a{\*\unknown b{c}}{\unknown d}{\*\x\bin2 }}e}f})", "adf$"},
      {R"({\rtf1 a\'g1b)", "ag1b$"},
      {R"({\rtf1 a{\deleted b}c\page d\tab e})", "a-b-c/d\te$"},
      {R"({\rtf1\sectnum\sect\sectnum})", "{SECTION}1${SECTION}2$"},
      // Labels stay where no list makes them anew.
      {R"({\rtf1{\*\listtable{\list{\listlevel}\listid7}}{\*\listoverridetable{\listoverride\listid7\ls1}})"
       R"({\listtext 1.\tab}\pard\ls1 a\par\pard{\pntext -\tab}b\par})",
       "a$-\tb$"},
      {R"({\rtf1{\field{\*\fldinst HYPERLINK "x"}{\fldrslt a{\field{\*\fldinst REF y}{\fldrslt b}}c}}d})",
       "{HYPERLINK \"x\"}abcd$"},
      {R"({\rtf1{\field{\*\fldinst IF {\field{\*\fldinst PAGE}{\fldrslt 3}} = 1}{\fldrslt x}}})", "x$"},
  };
  for (const auto& [file, text] : kCases) {
    RunInfo info;
    const auto package = Convert(file, info);
    std::string shown;
    Show(package->Related("/officeDocument")->Content().Root(), shown);
    EXPECT_EQ(shown, text) << file;
    // Warnings have to appear exactly when the text does not end with a brace. Here that is the
    // case with the broken \'g1, whose outer group stays open; a new case without its last brace
    // will be expected to warn as well.
    EXPECT_EQ(info.warnings.empty(), StringRef(file).EndsWith("}")) << file;
  }
}

TEST(Rtf, TablesKeepTheirCells) {
  // A row without its own \trowd takes the cells of the row before. Merged cells come out as one:
  // an empty second cell leaves no paragraph, while its text would follow as a paragraph of the
  // same cell. Text after the last row that no \cell ends becomes plain paragraphs.
  constexpr std::pair<const char*, const char*> kCases[] = {
      // Paragraphs are in the table until their format is new.
      {R"({\rtf1\trowd\cellx1000\cellx2000\intbl a\par b\cell c\cell\row d\cell e\cell\row\pard f\par})",
       "[a$b$][c$];[d$][e$];f$"},
      {R"({\rtf1\trowd\cellx1000\intbl a\cell\row b\par c})", "[a$];b$c$"},
      {R"({\rtf1\trowd\clmgf\cellx1000\clmrg\cellx2000\intbl a\cell\cell\row})", "[a$];"},
      {R"({\rtf1\trowd\clmgf\cellx1000\clmrg\cellx2000\intbl a\cell b\cell\row})", "[a$b$];"},
      {R"({\rtf1\intbl\itap2 a\nestcell{\*\nesttableprops\trowd\cellx500\nestrow}{\nonesttables\par})"
       R"(\pard\intbl b\cell\trowd\cellx1000\row\pard c})",
       "[[a$];b$];c$"},
  };
  for (const auto& [file, text] : kCases) {
    RunInfo info;
    const auto package = Convert(file, info);
    std::string shown;
    Show(package->Related("/officeDocument")->Content().Root(), shown);
    EXPECT_EQ(shown, text) << file;
  }
}

TEST(Rtf, WordsBecomeProperties) {
  // Several numbers change their unit or base. A border of 15 twips is 0.75 points, or 6 eighths,
  // and a line count starting at 3 is written as 2. The picture is 2880 wide, less 720 cropped, at
  // 50 percent: 1080 twips or 54pt. The two rows have edges at -100, 2000, 4000 and at 0, 3000,
  // 4000, which gives grid columns of 100, 2000, 1000 and 1000.
  constexpr std::tuple<const char*, const char*, const char*> kCases[] = {
      {R"(\b\fs30 a)", "", R"(<w:b/><w:bCs/><w:sz w:val="30"/><w:szCs w:val="30"/>)"},
      {R"(\deff2{\fonttbl{\f1 A;}{\f2\fcharset128 \'82\'a0;}}a)", "", R"(w:ascii="あ")"},
      {R"({\colortbl;\red10\green0\blue130;}\highlight1\up6 a)", "", R"(<w:position w:val="6"/>)"},
      {R"({\colortbl;\red10\green0\blue130;}\highlight1 a)", "", R"(<w:highlight w:val="darkBlue"/>)"},
      {R"(\rtlch\afs30 \ltrch\fs20 a)", "", R"(<w:sz w:val="20"/><w:szCs w:val="30"/>)"},
      {R"(\rtlch\afs30 \ltrch\fs20 {\rtlch\fs40 a})", "", R"(<w:sz w:val="40"/><w:szCs w:val="40"/>)"},
      {R"(\pard\rtlpar\ql\li720 a)", "", R"(<w:ind w:right="720"/><w:jc w:val="right"/>)"},
      {R"(\pard\tqc\tldot\tx2880 a)", "", R"(<w:tab w:val="center" w:leader="dot" w:pos="2880"/>)"},
      // Columns are equal unless each has a width.
      {R"(\cols2\colno2\colw3000 a)", "", R"(<w:cols w:num="2" w:space="720"/>)"},
      {R"(\linemod1\linestarts3 a)", "", R"(w:countBy="1" w:start="2")"},
      {R"(\pard\phpg\posxc a)", "", R"(w:xAlign="center")"},
      {R"(\pard\brdrb\brdrdb\brdrw15\brsp40 a)", "",
       R"(<w:bottom w:val="double" w:color="000000" w:sz="6" w:space="2"/>)"},
      {R"(\trowd\trgaph100\trleft-100\cellx2000\cellx4000\intbl a\cell b\cell\row\trowd\cellx3000\cellx4000 c\cell d\cell\row)",
       "", R"(<w:gridCol w:w="100"/><w:gridCol w:w="2000"/><w:gridCol w:w="1000"/><w:gridCol w:w="1000"/>)"},
      {R"(\trowd\clbrdrt\brdrtbl\clbrdrb\brdrs\cellx2000\intbl a\cell\row)", "",
       R"(<w:tcBorders><w:bottom w:val="single" w:color="000000" w:sz="1" w:space="0"/></w:tcBorders>)"},
      {R"(\trowd\trgaph100\trleft50\cellx2000\intbl a\cell\row)", "", R"(<w:tblInd w:w="150" w:type="dxa"/>)"},
      {R"({\pict\pngblip\picwgoal2880\pichgoal1440\picscalex50\piccropl720 89504E470D0A1A0A})", "",
       R"(style="width:54pt;height:72pt")"},
      {R"({\pict\picwgoal200 474946383961040008000000})", "", R"(style="width:10pt;height:6pt")"},
      {R"({\header a}{\header b}c)", "/header", "<w:t xml:space=\"preserve\">b<"},
      {R"({\shp{\*\shpinst\shpright100\shpbottom100{\sp{\sn shapeType}{\sv 0}}{\sp{\sn pVerticies}{\sv 8;3;(0,0);(9,0);(9,9)}})"
       R"({\sp{\sn pSegmentInfo}{\sv 2;3;16384;2;24577}}{\shptxt in it}}{\shprslt no}})",
       "", R"(path="m0,0l9,0,9,9x")"},
      {R"({\shp{\*\shpinst\shpright100\shpbottom100{\sp{\sn fHidden}{\sv 1}}}})", "", "visibility:hidden"},
      {R"({\shp{\*\shpinst\shpwr2\shpwrk1{\sp{\sn pctHoriz}{\sv 400}}{\sp{\sn sizerelh}{\sv 0}}}})", "",
       R"(mso-width-percent:400;mso-width-relative:margin;)"},
      {R"({\shp{\*\shpinst\shpwr2\shpwrk1}})", "", R"(<w10:wrap type="square" side="left"/>)"},
      {R"({\pict{\*\picprop{\sp{\sn fHorizRule}{\sv 1}}{\sp{\sn pctHR}{\sv 500}}{\sp{\sn alignHR}{\sv 1}}})"
       R"(\picwgoal200 474946383961040008000000})",
       "", R"(o:hr="t" o:hralign="center" o:hrpct="500")"},
      {R"(a{\super\chftn{\footnote b}})", "/footnotes", R"(<w:footnote w:id="1">)"},
      {R"(a*{\footnote\ftnalt b})", "", R"(<w:endnoteReference w:customMarkFollows="1" w:id="1"/>)"},
      {R"(\facingp{\header h}a)", "", R"(w:type="even")"},
      {R"({\stylesheet{\s1 caf\'e9;}}a)", "/styles", R"(<w:name w:val="café"/>)"},
      {R"({\*\listtable{\list{\listlevel\levelnfc45\levelstartat1{\leveltext\'02\'00.;}}\listid7}})"
       R"({\*\listoverridetable{\listoverride\listid7\ls1}}a)",
       "/numbering", R"(<w:numFmt w:val="hebrew1"/><w:suff w:val="tab"/><w:lvlText w:val="%1."/>)"},
  };
  for (const auto& [words, part, xml] : kCases) {
    RunInfo info;
    // No space is put after \rtf1, so a case must not begin with a digit, which would be read as
    // part of its number.
    const auto package = Convert("{\\rtf1" + std::string(words) + "}", info);
    const std::string whole = GetXml(*package, part);
    // This is a plain search in the text, so the order of attributes and the spacing must match as
    // written. It shows that the piece is there, not that it is there once or in the right place.
    EXPECT_NE(whole.find(xml), std::string::npos) << words << "\n" << whole;
  }
}

}  // namespace
}  // namespace qox::Legacy

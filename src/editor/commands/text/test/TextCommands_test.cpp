/*
 * Runs text commands on one page with a single text frame, and checks the text drawn on the page
 * or the answers. Begin makes a fresh document and BeginAgain finds the frame's identifier, which
 * Run then puts into the commands. Tests that look at the page end the edit first, while those
 * about attributes read the answers of the open edit.
 */
#include "editor/commands/text/TextCommands.h"

#include <gtest/gtest.h>

#include <regex>

#include "editor/EditError.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/run/ContentEdit.h"
#include "sdf/test/TextObjects.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF::Editor {
namespace {

// The content streams choose these by their resource names, F for the regular font and B for the
// bold one.
constexpr char kFonts[] =
    "/Font <</F <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>> "
    "/B <</Type /Font /Subtype /Type1 /BaseFont /Helvetica-Bold>> >>";

struct TextCommandsTest : testing::Test, TextObjects {
  ~TextCommandsTest() override { CurrentDocument::Forget(); }

  // Replaces the whole document, so that a test can call it for each of its cases without carrying
  // over earlier changes.
  void Begin(const std::string& content) {
    pdf = PDFDoc();
    doc = pdf.GetHandle();
    SDF::Obj* const page = Make(std::string("<</Type /Page /MediaBox [0 0 300 200] /Resources <<") + kFonts + ">> >>");
    page->Put("Contents", MakeStream("", content));
    pdf.PagePushBack(Page(page));
    BeginAgain();
  }

  // Starts an edit of the document as it is now. After ContentEdit::End this shows what survives
  // in the PDF itself, and the identifier is read anew. A failed ASSERT_TRUE leaves only this
  // function, so the caller would go on with the old id.
  void BeginAgain() {
    ContentEdit::Begin(pdf);
    const std::string answer = Run("<Command Name='Edit Page'/>");
    std::smatch frame;
    ASSERT_TRUE(std::regex_search(answer, frame, std::regex("Subtype=\"Text\" OID=\"([^\"]*)\""))) << answer;
    id = frame[1];
  }

  // The frame is called "FRAME" in the commands, and its identifier "NAME". The answers come without indents; or what
  // the error says
  std::string Run(std::string commands) const {
    // The match minds upper and lower case, so the Name attributes of the commands stay as they
    // are.
    commands = std::regex_replace(commands, std::regex("FRAME"), "OID=\"" + id + '"');
    commands = std::regex_replace(commands, std::regex("NAME"), id);
    try {
      return std::regex_replace(ContentEdit::RunXML(UString(commands)).ConvertToUtf8(), std::regex("\n\t*"), "");
    } catch (const Common::Exception& error) {
      return error.GetMessage();
    }
  }

  // What the page says, with "|" for line ends
  std::string GetShownText() const {
    // Reads the page of the PDF and not the edit session, so changes have to be written by
    // ContentEdit::End before.
    Text::TextExtractor extractor;
    extractor.Begin(pdf.GetPage(1), nullptr, Text::e_drawn_text);
    std::string text = UString(extractor.ShareText()->units).ConvertToUtf8();
    std::ranges::replace(text, '\n', '|');
    // Drops the line end after the last line. For empty text, size() - 1 wraps to the largest
    // value and substr still gives an empty string.
    return text.substr(0, text.size() - 1);
  }

  PDFDoc pdf;
  std::string id;
};

// One paragraph of two lines, and a second one
constexpr char kText[] =
    "BT /F 10 Tf 14 TL 20 150 Td (The quick brown fox) Tj T* (jumps over it.) Tj T* (Then it sleeps.) Tj ET";

// Positions count letters from 0 through the whole frame, and a line end counts as one. In kText
// the "x" of "fox" is 18, the line end 19 and the "j" of "jumps" 20, so deleting 3 from 18 joins
// the lines to "foumps". A position past the end, such as 999, appends. The HTML case starts with
// the ligature U+FB01, which has to come out as the two letters "fi".
TEST_F(TextCommandsTest, ChangeWhatThePageShows) {
  const std::pair<const char*, const char*> kCases[] = {
      {"<Command Name='Insert Text' FRAME Pos='4'><Text>very </Text></Command>",
       "The very quick|brown fox jumps|over it.|Then it sleeps."},
      {"<Command Name='Insert Text' FRAME Pos='0'><Text>Oh! </Text></Command>",
       "Oh! The quick|brown fox jumps|over it.|Then it sleeps."},
      {"<Command Name='Insert Text' FRAME Pos='999'><Text> Well.</Text></Command>",
       "The quick brown fox|jumps over it.|Then it sleeps. Well."},
      {"<Command Name='Insert Text' FRAME Pos='9'><Text>est<br/>and</Text></Command>",
       "The quickest|and brown fox|jumps over it.|Then it sleeps."},
      {"<Command Name='Insert Text' FRAME Pos='4'><HTML>&lt;b&gt;\xEF\xAC\x81ne&lt;/b&gt; </HTML></Command>",
       "The fine quick|brown fox jumps|over it.|Then it sleeps."},
      {"<Command Name='Delete Text' FRAME Pos='3' GlyphCount='6'/>", "The brown fox|jumps over it.|Then it sleeps."},
      {"<Command Name='Delete Text' FRAME Pos='18' GlyphCount='3'/>",
       "The quick brown|foumps over it.|Then it sleeps."},
      {"<Command Name='Delete Text' FRAME/><Command Name='Insert Text' FRAME Pos='0'><Text>New</Text></Command>",
       "New"},
  };
  // Every case gets a new document, because the positions are those of the unchanged kText.
  for (const auto& [commands, expected] : kCases) {
    Begin(kText);
    const std::string answer = Run(commands);
    ContentEdit::End();
    EXPECT_EQ(GetShownText(), expected) << commands << '\n' << answer;
  }
}

// Each expected string is only a part of the answer or of the error message. The space behind
// changed letters is counted with them when the whole frame is asked: 5 bold letters from 4 are
// told as 6. Asking for just those 5 leaves it out, as the underline case does with 2, 1 and 2.
TEST_F(TextCommandsTest, TellWhatTextLooksLike) {
  // Some numbers follow from kText. The frame has 19 + 1 + 14 + 1 + 15 = 50 letters, line and
  // paragraph ends included, which is the count once Set Colour has made them all red. In
  // Helvetica at 10 points "The " is about 20 wide, so "quick" runs from about 40 to 63, and the
  // points at 42 and 62 hit its first and last letters. Differing stroke widths are told as -1. In
  // a key that becomes a tag, the blank and the "<" turn into "_".
  const std::pair<const char*, const char*> kCases[] = {
      {"<Command Name='Set Bold' FRAME Pos='4' GlyphCount='5'>TRUE</Command>"
       "<Command Name='Get Text Attributes' FRAME><Key Name='Bold'/></Command>",
       "<Key Name=\"Bold\" GlyphCount=\"4\">false</Key><Key Name=\"Bold\" GlyphCount=\"6\">true</Key>"},
      {"<Command Name='Set Font Size' FRAME Pos='0' GlyphCount='3'><FontSize>20</FontSize></Command>"
       "<Command Name='Get Text Attributes' FRAME Pos='0' GlyphCount='5'><Key Name='FontSize'/></Command>",
       "<Key Name=\"FontSize\" GlyphCount=\"4\">20</Key><Key Name=\"FontSize\" GlyphCount=\"1\">10</Key>"},
      {"<Command Name='Set Text Colour' FRAME><F><RGB>1 0 0 1</RGB></F></Command>"
       "<Command Name='Get Text Attributes' FRAME><Key Name='Fill RGB'/></Command>",
       ">1 0 0</Key>"},
      {"<Command Name='Set Underline' FRAME Pos='4' GlyphCount='5'>true</Command>"
       "<Command Name='Set Underline' FRAME Pos='6' GlyphCount='1'>false</Command>"
       "<Command Name='Get Text Attributes' FRAME Pos='4' GlyphCount='5'><Key Name='Underline'/></Command>",
       "GlyphCount=\"2\">true</Key><Key Name=\"Underline\" GlyphCount=\"1\">false</Key>"
       "<Key Name=\"Underline\" GlyphCount=\"2\">true</Key>"},
      {"<Command Name='Dump Text Box' FRAME/>", "<TextBox Lines=\"3\"><Line Num=\"0\"><UC>84 20 147.93 26.11 "},
      {"<Command Name='Copy Text' FRAME Pos='4' GlyphCount='5'><OutputRes>/dev/null</OutputRes></Command>",
       "GlyphCount=\"5\"><Text>quick</Text><HTML>&lt;p&gt;&lt;span style = &quot;font-family: Helvetica;font-size: "
       "10px;color: #000000;&quot;&gt;quick&lt;/span&gt;&lt;/p&gt;</HTML></Command>"},
      {"<Command Name='Text Sel From Points'><Point><X>42</X><Y>152</Y></Point><Point><X>62</X><Y>152</Y></Point>"
       "</Command>",
       "<TextSelection Pos=\"4\" GlyphCount=\"5\" />"},
      {"<Command Name='Set Para Attribs' FRAME Pos='0'><Key Name='TextAlign'>Center</Key><Key Name='Mine' Type='int'>7"
       "</Key></Command><Command Name='Get Para Attribs' FRAME><Key Name='TextAlign'/><Key Name='Mine'/></Command>",
       "<Key Name=\"TextAlign\" Type=\"name\">Center</Key><Key Name=\"TextAlign\" Type=\"name\">Start</Key>"
       "<Key Name=\"Mine\" Type=\"int\">7</Key><Key Name=\"Mine\" Type=\"none\">none</Key>"},
      {"<Command Name='Set Para Attribs' FRAME><Key Name='StartIndent' Type='int'>1 2 3</Key></Command>",
       "Set Para Attribs"},
      {"<Command Name='Set Text Align' FRAME><Fitting><Shrink><FontSize>1</FontSize></Shrink><VAlignment>Bottom"
       "</VAlignment></Fitting></Command><Command Name='Get Text Align' FRAME/>",
       "<TextAlign Valign=\"B\" /><Fitting Shrink=\"true\" Stretch=\"false\" />"},
      {"<Command Name='AlignParaText'><GID>1</GID><Align>justifyRIGHT</Align></Command>"
       "<Command Name='Get Para Attribs' FRAME><Key Name='TextAlign'/></Command>",
       ">JustifyRight</Key><Key Name=\"TextAlign\" Type=\"name\">JustifyRight</Key>"},
      {"<Command Name='AlignParaText'><GID>1</GID><Align>middle</Align></Command>", "'middle' in tag Align"},
      {"<Command Name='Set Text Colour' FRAME Pos='0' GlyphCount='3'><F><RGB>0 1 0 1</RGB></F></Command>"
       "<Command Name='Set Colour'><OID>NAME</OID><F><RGB>1 0 0 1</RGB></F></Command>"
       "<Command Name='Get Text Attributes' FRAME><Key Name='Fill RGB'/></Command>",
       "GlyphCount=\"50\" SwatchIndex=\"1\">1 0 0</Key>"},
      {"<Command Name='Set Text Stroke Width' FRAME Pos='0' GlyphCount='3'><Width>2</Width></Command>"
       "<Command Name='Get Stroke Widths'><OID>NAME</OID></Command>",
       "<StrokeWidth>-1 </StrokeWidth>"},
      {"<Command Name='Set Swatches'><OID>NAME</OID><F>1</F><S>0</S><P>5</P></Command>"
       "<Command Name='Get Swatches'><OID>NAME</OID></Command>",
       "<Swatches><F>1 </F><S>0 </S><Op>0 </Op></Swatches>"},
      {"<Command Name='Insert Undo' FRAME Pos='4' GlyphCount='5'/>", "<OutputUndo Pos=\"4\" GlyphCount=\"5\" />"},
      {"<Command Name='Set Font Size' FRAME><FontSize>-1</FontSize></Command>", "Bad font size: -1.00"},
      {"<Command Name='Set Char Space' FRAME>1e30</Command>", "1e+30 is too much for <Set Char Space>"},
      {"<Command Name='Set Para Attribs' FRAME><Key Name='Leading' Type='real'>1e30</Key></Command>",
       "'1e30' for Leading"},
      {"<Command Name='Set Para Attribs' FRAME><Key Name='a b&lt;'>x</Key></Command>", "<a_b_>Default</a_b_>"},
      {"<Command Name='Set Font' FRAME><FontName>NoSuchFontAnywhere</FontName></Command>",
       "Font NoSuchFontAnywhere not available for <Set Font>"},
      {"<Command Name='Insert Text' FRAME><Text>a</Text></Command>", "Expected Pos"},
  };
  for (const auto& [commands, expected] : kCases) {
    Begin(kText);
    // Identifiers are taken out so that the expected strings needn't know them.
    const std::string answer = std::regex_replace(Run(commands), std::regex(" OID=\"[^\"]*\""), "");
    EXPECT_NE(answer.find(expected), answer.npos) << commands << '\n' << answer;
  }
}

// Also where one string of the content has both
TEST_F(TextCommandsTest, DividedParagraphsStayApart) {
  // The whole text is one string. Position 10 is the "b" of "brown", so "red" ends the first
  // paragraph and "brown fox" becomes the second.
  Begin("BT /F 10 Tf 20 150 Td (The quick brown fox) Tj ET");
  Run("<Command Name='Insert Text' FRAME Pos='10'><Text>red<br/></Text></Command>");
  ContentEdit::End();
  // The frame is recognised again from the written page, so the division has to be kept in the PDF
  // and not just in the session.
  BeginAgain();
  const std::string copied = Run("<Command Name='Copy Text' FRAME/>");
  // The paragraph has to close right after "red". If the two had been joined again, more text
  // would stand before the closing tag.
  EXPECT_NE(copied.find("red&lt;/span&gt;&lt;/p&gt;"), copied.npos) << copied;
}

TEST_F(TextCommandsTest, CopiedTextKeepsItsLook) {
  Begin("BT /F 10 Tf 20 150 Td (A plain word) Tj /B 14 Tf 1 0 0 rg (, fat) Tj ET");
  // "A plain word" takes 0 to 11, and the comma and the space 12 and 13, so these 3 letters are
  // "fat", in bold, red and 14 points.
  const std::string copied = Run("<Command Name='Copy Text' FRAME Pos='14' GlyphCount='3'/>");
  std::smatch name;
  // The identifier stands for the copied text with its look. Without it the insert below has
  // nothing to name, so the test stops.
  ASSERT_TRUE(std::regex_search(copied, name, std::regex("<RawTextID>(.*)</RawTextID>"))) << copied;
  Run("<Command Name='Insert Text' FRAME Pos='0'><RawTextID>" + std::string(name[1]) + "</RawTextID></Command>");
  // Asks for 4 letters, one more than were inserted. A count of 3 then shows that the look ends
  // before the "A", which keeps its own.
  const std::string looks =
      Run("<Command Name='Get Text Attributes' FRAME Pos='0' GlyphCount='4'><Key Name='Fill RGB'/><Key Name='Bold'/>"
          "<Key Name='FontSize'/></Command>");
  for (const char* const look :
       {"GlyphCount=\"3\" SwatchIndex=\"1\">1 0 0</Key>", "GlyphCount=\"3\">true</Key>", "GlyphCount=\"3\">14</Key>"})
    EXPECT_NE(looks.find(look), looks.npos) << looks;
  ContentEdit::End();
  // No space comes between "fat" and "A", as only the three letters were copied.
  EXPECT_EQ(GetShownText(), "fatA plain word, fat");
}

}  // namespace
}  // namespace qox::PDF::Editor

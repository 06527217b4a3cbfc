/*
 * Checks that form fields show the values of the XFA data where there are any, and their own
 * values otherwise. OpenForm builds a small file around a packet, and Values joins the texts of
 * the fields in the order of the iterator. Setting a field removes the XFA entry, so what the data
 * said about the other fields must be kept in the fields by then. The second test does the same
 * for buttons, whose data hold a text rather than the name of a state.
 */
#include "pdf/field/XfaValues.h"

#include <gtest/gtest.h>

#include "pdf/doc/PDFDoc.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"

namespace qox::PDF {
namespace {

// Old stands here three times, and the field Page[0].Old[0] must take the nested one, not its
// namesakes beside Page. Unknown has no field, and the 1 for Box names no state of that button,
// which keeps Yes.
constexpr char kData[] = R"(<x:data xmlns:x="http://www.xfa.org/schema/xfa-data/1.0/">
  <f> <Name>Ann</Name> <Name>B&amp;C</Name>
      <Old/> <Page><Old>deep</Old></Page> <Old>later</Old>
      <Box>1</Box> <Unknown>x</Unknown> </f> </x:data>)";

// `xfa` becomes the value of the XFA key as it stands, an array or a reference; object 10 is the
// stream with the packet. The level #one[0] is missing in the data, where both Name elements lie
// directly below f.
PDFDoc OpenForm(const std::string& xfa, const std::string& packet) {
  const std::string file = "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /AcroForm <</Fields [3 0 R] /XFA " + xfa +
                           ">>>> endobj\n"
                           "2 0 obj <</Type /Pages /Kids [] /Count 0>> endobj\n"
                           "3 0 obj <</T (f[0]) /Kids [4 0 R 5 0 R 9 0 R]>> endobj\n"
                           "4 0 obj <</T (#one[0]) /Parent 3 0 R /Kids [6 0 R 7 0 R]>> endobj\n"
                           "5 0 obj <</T (Page[0]) /Parent 3 0 R /Kids [8 0 R]>> endobj\n"
                           "6 0 obj <</T (Name[0]) /Parent 4 0 R /FT /Tx /V (old)>> endobj\n"
                           "7 0 obj <</T (Name[1]) /Parent 4 0 R /FT /Tx>> endobj\n"
                           "8 0 obj <</T (Old[0]) /Parent 5 0 R /FT /Tx /V (own)>> endobj\n"
                           "9 0 obj <</T (Box[0]) /Parent 3 0 R /FT /Btn /V /Yes>> endobj\n"
                           "10 0 obj <</Length " +
                           std::to_string(packet.size()) + ">> stream\n" + packet +
                           "\nendstream endobj trailer <</Root 1 0 R /Size 11>>\n";
  return PDFDoc::CreateFromBuffer(file.data(), file.size());
}

// The comma follows each value, so a field without one still shows: "old,,own,Yes,".
std::string Values(const PDFDoc& doc) {
  std::string values;
  for (FieldIterator field(doc.GetAcroForm()); !field.AtEnd(); field.Next())
    values += GetValueText(field.Current(), GetFieldValue(field.Current())).ConvertToUtf8() + ",";
  return values;
}

TEST(XfaValues, AreThoseOfTheFields) {
  const std::string datasets = std::string("<datasets>") + kData + "</datasets>";
  const struct {
    std::string xfa, packet;
    const char* values;
  } kCases[] = {
      {"[(template) 3 0 R (datasets) 10 0 R]", datasets, "Ann,B&C,deep,Yes,"},
      {"10 0 R", "<xdp>" + datasets + "</xdp>", "Ann,B&C,deep,Yes,"},
      {"[(datasets) 10 0 R]", datasets.substr(0, datasets.find("<Old")), "Ann,B&C,own,Yes,"},
      {"[(template) 10 0 R]", datasets, "old,,own,Yes,"},
  };
  // The third packet breaks off before the first Old, so both names are still read from unclosed
  // XML while Old keeps its own value. The fourth has the data under template, where they must be
  // ignored.
  for (const auto& c : kCases) {
    const PDFDoc doc = OpenForm(c.xfa, c.packet);
    EXPECT_EQ(Values(doc), c.values) << c.xfa;
    // In the first three cases the field already shows this text, and XFA has to go all the same.
    SetFieldValue(FindField(doc.GetAcroForm(), UString(u"f[0].#one[0].Name[1]")).Current(), UString(u"B&C"));
    EXPECT_FALSE(doc.GetAcroForm()->FindObj("XFA"));
    SetFieldValue(FindField(doc.GetAcroForm(), UString(u"f[0].#one[0].Name[1]")).Current(), UString(u""));
    // The first field was never set, yet must still begin with "Ann" or "old" now that XFA is
    // gone.
    EXPECT_EQ(Values(doc).substr(0, 3), std::string(c.values, 3));
  }
}

// The data say "1" for the first button, and the second one has an appearance of that name.
TEST(XfaValues, ButtonsAreKnownByTheirTexts) {
  const std::string data = "<x:data xmlns:x='http://www.xfa.org/schema/xfa-data/1.0/'><f><a>1</a><b>x</b></f></x:data>";
  const std::string button = " 0 obj <</Subtype /Widget /Parent 3 0 R /AP <</N <</";
  // `button` lacks its object number in front and the name of its state behind: object 5 gets
  // state 0, object 6 state 1.
  const std::string file =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /AcroForm <</Fields [9 0 R] /XFA 7 0 R>>>> endobj\n"
      "2 0 obj <</Type /Pages /Kids [] /Count 0>> endobj\n"
      "3 0 obj <</T (a[0]) /Parent 9 0 R /FT /Btn /Ff 32768 /Opt [(1) (2)] /V /0 /Kids [5 0 R 6 0 R]>> endobj\n"
      "4 0 obj <</T (b[0]) /Parent 9 0 R /FT /Tx>> endobj\n5" +
      button + "0 8 0 R>>>> /AS /0>> endobj\n6" + button + "1 8 0 R>>>> /AS /Off>> endobj\n7 0 obj <</Length " +
      std::to_string(data.size()) + ">> stream\n" + data +
      "\nendstream endobj\n8 0 obj <</Length 0>> stream\n\nendstream endobj\n"
      "9 0 obj <</T (f[0]) /Kids [3 0 R 4 0 R]>> endobj trailer <</Root 1 0 R /Size 10>>\n";
  const PDFDoc doc = PDFDoc::CreateFromBuffer(file.data(), file.size());
  // The text 1 is the first entry of Opt and so means state 0, which is listed for each of the two
  // buttons. Taken as a state name, it would select the second button.
  EXPECT_EQ(Values(doc), "0,0,x,");
  SetFieldValue(FindField(doc.GetAcroForm(), UString(u"f[0].b[0]")).Current(), UString(u"y"));
  EXPECT_EQ(Values(doc), "0,0,y,");
}

}  // namespace
}  // namespace qox::PDF

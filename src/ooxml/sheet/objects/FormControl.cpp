/*
 * Reads what a form control is and which state it has, and draws that state, while its text comes
 * from the drawing. ReadControl makes the FormControl that the other two functions take: MakeRoom
 * moves the text to the right, and DrawState puts the mark into the space this leaves. Both
 * measure from the same constants and ask HasMark, so a change to either affects text and mark
 * together.
 */
#include "ooxml/sheet/objects/FormControl.h"

#include "base/text/NumberFormat.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "io/schema/office/x14.h"
#include "layout/elements/Paragraph.h"
#include "layout/elements/boxes/Box.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/values/Record.h"

namespace qox::Sheets {

namespace {

namespace tok = XML::tok;
using Kind = FormControl::Kind;
using Layout::Shape;
using Layout::Unit;
using Layout::Vec;

constexpr OOXML::TokenRow<Kind> kKinds[] = {{tok::CheckBox, Kind::check_box},
                                            {tok::Radio, Kind::radio},
                                            {tok::Drop, Kind::list},
                                            {tok::Label, Kind::label},
                                            {tok::GBox, Kind::group}};
constexpr StringRef kOldCheckBox = "[b2x]CheckBox:";  // files that come from older ones have the state in the name

constexpr Unit kIndent = 200, kMark = 340, kGap = 160;  // of the mark, which is as high as wide
constexpr uint32_t kBlack = 0xFF000000, kWhite = 0xFFFFFFFF;

bool HasMark(const FormControl& control) { return control.kind == Kind::check_box || control.kind == Kind::radio; }

}  // namespace

std::optional<FormControl> ReadControl(const XML::Node& control, const opc::Part& sheet) {
  const StringRef id = control.Get(XML::x::Control::r_id).value_or(StringRef());
  StringRef name = control.Get(XML::x::Control::name).value_or(StringRef());
  // The name is tested and shortened before the state is read: of "[b2x]CheckBox:1" the "1" is
  // left, which means checked. Any other control without an id is still returned, as Kind::other,
  // whereas an id that leads to no usable part gives no control at all.
  if (id.empty())
    return name.ConsumePrefix(kOldCheckBox) ? FormControl{.kind = Kind::check_box, .is_checked = name == "1"}
                                            : FormControl();
  opc::Part* part = sheet.Related(id);
  if (!part || !part->ContentType().EndsWith("+xml")) return {};
  using Properties = XML::x14::FormControlPr;
  const XML::Node* properties = part->Content().Root().Child(XML::x14::el::formControlPr);
  if (!properties) return {};
  return FormControl{.kind = OOXML::Map(kKinds, properties->Get(Properties::objectType), Kind::other),
                     .is_checked = properties->Get(Properties::checked) == tok::Checked,
                     .items = properties->Get(Properties::fmlaRange).value_or(StringRef()),
                     .selected = properties->Get(Properties::sel).value_or(0)};
}

void MakeRoom(const FormControl& control, OOXML::DrawingObject& drawing, Layout::Area place) {
  if (!HasMark(control)) return;
  // Two units make one twip, hence the division. It comes after the multiplication, so that an odd
  // length doesn't lose its half twip.
  const auto to_emu = [](Unit length) { return XML::Emu{length} * OOXML::kEmuPerTwip / 2; };
  // This is 200 + 340 + 80 = 620 units for a wide enough place. A narrower one leaves the text a
  // width of 0, not a negative one.
  const Unit before = std::min(kIndent + kMark + kGap / 2, place.width);
  OOXML::FlowTransformation& text = drawing.text_place.emplace();
  text.offset = OOXML::EmuPair{to_emu(place.x + before), to_emu(place.y)};
  text.size = OOXML::EmuPair{to_emu(place.width - before), to_emu(place.height)};
}

static void DrawSelected(const Calc::Scalar& value, Layout::Area place, const std::shared_ptr<Layout::Style>& style,
                         Layout::Canvas& into) {
  auto& figure = into.Add<Layout::Figure>();
  figure.matrix.m_h = place.x, figure.matrix.m_v = place.y;
  figure.size = {place.width, place.height};
  auto& box = figure.Add<Layout::Box>();
  box.width = place.width, box.height = place.height;
  box.background = kWhite;
  box.down = Layout::Alignment::middle;
  box.excess = Layout::Excess::is_cut;
  // Values that are neither number nor text leave the box blank, but its white background is still
  // drawn.
  const double* number = std::get_if<double>(&value);
  const std::string* text = std::get_if<std::string>(&value);
  if (number || text)
    box.Add<Layout::Paragraph>(style).Add<Layout::TextRun>(text ? *text : FormatDouble(*number), style);
}

void DrawState(const FormControl& control, const std::vector<Calc::Scalar>& values, Layout::Area place,
               const std::shared_ptr<Layout::Style>& style, Layout::Canvas& into) {
  // `selected` counts from 1 and is unsigned: 1 takes values[0], while 0 wraps round to
  // 4294967295, fails the comparison and so selects nothing. A number beyond the cells ends the
  // same way.
  if (control.kind == Kind::list)
    return DrawSelected(control.selected - 1 < values.size() ? values[control.selected - 1] : Calc::Scalar(), place,
                        style, into);
  if (!HasMark(control)) return;
  // The mark is centred in the height: in a place 500 high it starts 80 below the top.
  const Vec corner{place.x + kIndent, place.y + (place.height - kMark) / 2};
  const Vec middle{corner.x + kMark / 2, corner.y + kMark / 2};
  const auto frame = std::make_shared<Shape>(), mark = std::make_shared<Shape>();
  frame->fill = kWhite;
  frame->stroke = kBlack;
  if (control.kind == Kind::radio) {
    frame->width = 10;
    frame->AddCircle(middle, 140);
    mark->fill = kBlack;
    mark->AddCircle(middle, 70);
  } else {
    frame->width = 28;
    frame->AddRect({corner.x, corner.y, kMark, kMark});
    mark->stroke = kBlack;
    mark->width = 40;
    // The points of the tick are offsets within the square of 340 and don't follow kMark, so they
    // need adjusting when it changes.
    mark->MoveTo(corner + Vec{70, 150});
    mark->LineTo(corner + Vec{160, 265});
    mark->LineTo(corner + Vec{265, 115});
  }
  auto& figure = into.Add<Layout::Figure>();
  figure.size = into.size;
  figure.shapes.push_back(frame);
  // The mark has to come after the frame, whose white fill would otherwise cover it.
  if (control.is_checked) figure.shapes.push_back(mark);
}

}  // namespace qox::Sheets

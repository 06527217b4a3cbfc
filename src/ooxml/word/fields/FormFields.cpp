// Form fields of old documents. They become what they look like.
#include <cmath>

#include "io/schema/office/Tokens.h"
#include "layout/drawing/QRCode.h"
#include "layout/elements/insets/Canvas.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/fields/FieldKinds.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using Layout::Unit;
using XML::Node;

// The corners of the box are moved in by half of this, which leaves room for the outer half of the
// line.
constexpr Unit kLine = 28;

// A square with a line around it, crossed when it is checked
std::unique_ptr<Layout::Canvas> DrawCheckBox(double points, bool is_checked, uint32_t color) {
  // The side is 1.1 times the size of the text, and 85% of it counts as height above the baseline:
  // at 10 points, the box is 11 points wide and 9.35 of them stand above.
  const Unit side = Layout::ToUnits({points * 1.1}), above = side * 85 / 100;
  auto box = std::make_unique<Layout::Canvas>(Layout::Vec{side, above});
  auto lines = std::make_shared<Layout::Shape>();
  lines->stroke = color;
  lines->width = kLine;
  // The box, seen from its upper left corner; a part of it stands below the baseline.
  const Unit left = kLine / 2, right = side - kLine / 2, top = left, bottom = right;
  lines->MoveTo({left, top});
  for (const Layout::Vec corner : {Layout::Vec{right, top}, {right, bottom}, {left, bottom}}) lines->LineTo(corner);
  lines->Close();
  if (is_checked) {
    lines->MoveTo({left, top});
    lines->LineTo({right, bottom});
    lines->MoveTo({right, top});
    lines->LineTo({left, bottom});
  }
  box->Add<Layout::Figure>().shapes.push_back(std::move(lines));
  return box;
}

// Blue, green and red, as numbers of two hexadecimal digits
uint32_t ReadColor(const std::string* text, uint32_t otherwise) {
  StringRef digits = text ? StringRef(*text) : StringRef();
  digits.ConsumePrefixIgnoreCase("0x");
  uint32_t bgr = 0;
  if (digits.empty() || !digits.ParseHexUInt32(&bgr)) return otherwise;
  // Red and blue change places and the colour becomes opaque: "0xFF8000" has blue FF and green 80,
  // which gives 0xFF0080FF. Digits above the lowest six are dropped.
  return 0xFF000000 | (bgr & 0xFF) << 16 | (bgr & 0xFF00) | (bgr >> 16 & 0xFF);
}

}  // namespace

FieldContent ShowCheckBox(const FieldCall& call) {
  const Node* box = Descend(call.field.form, w::el::checkBox);
  const Node *size = Descend(box, w::el::size), *state = Descend(box, w::el::checked);
  // The default counts only if no state is stored. With neither, the box is empty.
  if (!state) state = Descend(box, w::el::default_);
  const XML::Emu stated = size ? size->Get(w::HpsMeasure::val).value_or(0) : 0;
  const Layout::ResolvedFormat text = MakeFormat(call.run, FontSlot::ascii, call.paper);
  // A size that is missing or not positive gives way to that of the text around. The result is cut
  // to whole points below, 10.5 to 10.
  const double points = stated > 0 ? ToPoints(stated) : Layout::ToPoints(text.size);
  return {.element = DrawCheckBox(std::floor(points), state && IsOn(*state), text.color)};
}

FieldContent ShowSelection(const FieldCall& call) {
  const Node* list = Descend(call.field.form, w::el::ddList);
  const Node* result = Descend(list, w::el::result);
  int32_t left = result ? result->Get(w::DecimalNumber::val).value_or(0) : 0;
  for (const Node* entry = list ? list->First() : nullptr; entry; entry = entry->Next()) {
    // The result counts entries from 0, and other elements don't lower the count, as the name is
    // tested first. With 1, the second entry is taken. If that one has no text, the count has
    // passed zero, no later entry fits, and the file's result stays.
    if (entry->GetName() != w::el::listEntry || left-- != 0) continue;
    if (const auto text = entry->Get(w::String::val)) return {.text = text->ToStdString()};
  }
  return {.keeps_result = true};
}

FieldContent ShowBarcode(const FieldCall& call) {
  const FieldInstruction& instruction = call.instruction;
  // Other kinds of barcodes keep the result from the file.
  if (!StringRef(instruction.GetArgument(1)).EqualsIgnoreCase("QR")) return {.keeps_result = true};
  constexpr Unit kSquare = 120;
  Layout::QRCodeLook look;
  look.foreground = ReadColor(instruction.Find('f'), look.foreground);
  look.background = ReadColor(instruction.Find('b'), look.background);
  // A switch that is missing or no number leaves the given default.
  const auto read = [&instruction](char name, uint32_t otherwise) {
    const std::string* text = instruction.Find(name);
    uint32_t number = 0;
    return text && StringRef(*text).ParseUInt32(&number) ? number : otherwise;
  };
  const std::string* level = instruction.Find('q');
  constexpr StringRef kLevels = "1L2M3Q4H";
  // Each level has a digit and a letter side by side, so half the index is the level: "3" and "Q"
  // stand at 4 and 5 and both give 2. Other signs leave the default of the look.
  const uint32_t known = level && !level->empty() ? kLevels.FindChar(level->front()) : StringRef::kNotFound;
  if (known != StringRef::kNotFound) look.error_level = known / 2;
  look.quarter_turns = read('r', 0) % 4;
  // The switch is a percentage, held between 10 and 1000: 150 makes squares of 180 units.
  look.square = static_cast<Unit>(kSquare * std::clamp(read('s', 100), 10u, 1000u) / 100);

  const Layout::QRCode code = Layout::DrawQRCode(instruction.GetArgument(0), look);
  auto picture = std::make_unique<Layout::Canvas>(code.size);
  auto& figure = picture->Add<Layout::Figure>();
  figure.is_picture = true;
  figure.shapes = code.shapes;
  return {.element = std::move(picture)};
}

}  // namespace qox::OOXML

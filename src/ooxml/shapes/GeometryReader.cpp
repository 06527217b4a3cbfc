/*
 * Turns the guides and paths of a custom shape into the numbered slots of a Geometry, and reads
 * the adjustments that a shape states for a preset. GeometryReader takes formulas as text: Read
 * splits one into words, FindOperand turns each word into a slot, and AddFormula or AddConstant
 * stores the result. Guides are read on demand through FindName, which calls back into Read, so
 * their order in the file doesn't matter. They have to be added before the coordinates that name
 * them are read.
 */
#include "ooxml/shapes/GeometryReader.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
using Operation = Geometry::Operation;
using Step = Geometry::Step;
using XML::Node;

// Several words may stand for one operation, as ?: and if do. The number says how many operands
// Read collects; words behind them are ignored.
constexpr OperationRow kOperations[] = {{"*/", Operation::multiply_divide, 3},
                                        {"+-", Operation::add_subtract, 3},
                                        {"+/", Operation::add_divide, 3},
                                        {"pin", Operation::pin, 3},
                                        {"cos", Operation::cosine, 2},
                                        {"sin", Operation::sine, 2},
                                        {"?:", Operation::choose, 3},
                                        {"if", Operation::choose, 3},
                                        {"val", Operation::value, 1},
                                        {"sum", Operation::add_subtract, 3},
                                        {"prod", Operation::product, 3},
                                        {"mid", Operation::middle, 2},
                                        {"abs", Operation::absolute, 1},
                                        {"min", Operation::least, 2},
                                        {"max", Operation::greatest, 2},
                                        {"mod", Operation::length, 3},
                                        {"at2", Operation::direction, 2},
                                        {"atan2", Operation::direction, 2},
                                        {"tan", Operation::tangent, 2},
                                        {"cat2", Operation::cosine_of_direction, 3},
                                        {"cosatan2", Operation::cosine_of_direction, 3},
                                        {"sat2", Operation::sine_of_direction, 3},
                                        {"sinatan2", Operation::sine_of_direction, 3},
                                        {"sqrt", Operation::root, 1},
                                        {"sumangle", Operation::add_degrees, 3},
                                        {"ellipse", Operation::ellipse, 3}};

// Names that every geometry knows. Guides can't take them.
constexpr Guide kBuiltInGuides[] = {{"l", "0"},
                                    {"t", "0"},
                                    {"r", "w"},
                                    {"b", "h"},
                                    {"hc", "*/ w 1 2"},
                                    {"vc", "*/ h 1 2"},
                                    {"wd2", "*/ w 1 2"},
                                    {"hd2", "*/ h 1 2"},
                                    {"ss", "min w h"},
                                    {"ls", "max w h"},
                                    {"cd2", "10800000"},
                                    {"cd4", "5400000"},
                                    {"cd8", "2700000"},
                                    {"3cd4", "16200000"},
                                    {"3cd8", "8100000"},
                                    {"5cd8", "13500000"},
                                    {"7cd8", "18900000"},
                                    {"wd3", "*/ w 1 3"},
                                    {"wd4", "*/ w 1 4"},
                                    {"wd5", "*/ w 1 5"},
                                    {"wd6", "*/ w 1 6"},
                                    {"wd8", "*/ w 1 8"},
                                    {"wd10", "*/ w 1 10"},
                                    {"wd12", "*/ w 1 12"},
                                    {"wd32", "*/ w 1 32"},
                                    {"hd3", "*/ h 1 3"},
                                    {"hd4", "*/ h 1 4"},
                                    {"hd5", "*/ h 1 5"},
                                    {"hd6", "*/ h 1 6"},
                                    {"hd8", "*/ h 1 8"},
                                    {"ssd2", "*/ ss 1 2"},
                                    {"ssd4", "*/ ss 1 4"},
                                    {"ssd6", "*/ ss 1 6"},
                                    {"ssd8", "*/ ss 1 8"},
                                    {"ssd16", "*/ ss 1 16"},
                                    {"ssd32", "*/ ss 1 32"}};

// Limits how deep ReadGuide may call itself, so that a long chain of guides can't use up the
// stack.
constexpr int kMostGuidesInEachOther = 200;
constexpr const char* kBlanks = " \t\r\n";

const Guide* FindBuiltIn(StringRef name) {
  for (const Guide& guide : kBuiltInGuides)
    if (guide.name == name) return &guide;
  return nullptr;
}

// Read relies on text moving on behind the word that is returned. An empty word means that the
// text is at its end.
StringRef TakeWord(StringRef& text) {
  text = text.TrimStart(kBlanks);
  return text.TakeUntilAnyOf(kBlanks);
}

}  // namespace

const OperationRow* FindOperation(StringRef name) {
  for (const OperationRow& row : kOperations)
    if (row.name == name) return &row;
  return nullptr;
}

// The highest bit marks a constant, so its slot can't be mistaken for that of an adjustment or a
// formula. The rest is the index in constants.
Geometry::Slot GeometryReader::AddConstant(double value) {
  m_geometry.constants.push_back(value);
  return Geometry::kConstant + static_cast<Slot>(m_geometry.constants.size() - 1);
}

// Formulas are numbered behind the adjustments: with two of those, the first formula gets 2 + (2 +
// 1 - 1) = 4. So all adjustments have to be there before the first formula, or slots already given
// out would point to the wrong entries.
Geometry::Slot GeometryReader::AddFormula(const Geometry::Formula& formula) {
  m_geometry.formulas.push_back(formula);
  return Geometry::kFirstAdjustment + static_cast<Slot>(m_geometry.adjustments.size() + m_geometry.formulas.size() - 1);
}

void GeometryReader::AddAdjustment(StringRef name, double value) {
  m_slots[name.View()] = Geometry::kFirstAdjustment + static_cast<Slot>(m_geometry.adjustments.size());
  m_geometry.adjustments.push_back({name.ToStdString(), value});
}

// All names are entered before any guide is read, which lets a formula find guides that stand
// further down.
void GeometryReader::AddGuides(std::vector<Guide> guides) {
  m_guides = std::move(guides);
  m_is_begun.assign(m_guides.size(), false);
  for (size_t i = 0; i < m_guides.size(); ++i) m_by_names.emplace(m_guides[i].name.View(), i);
  // Guides that an earlier one needed have been read by then and are passed over.
  for (size_t i = 0; i < m_guides.size(); ++i)
    if (!m_is_begun[i]) ReadGuide(i);
}

void GeometryReader::ReadGuide(size_t index) {
  // Set before the formula is read, as this is how a circle is noticed. If a is "+- b 1 0" and b
  // is "+- a 1 0", reading a leads to b, which finds a begun and takes 0. So b is 0 + 1 - 0 = 1
  // and a is 1 + 1 - 0 = 2.
  m_is_begun[index] = true;
  ++m_depth;
  const Slot slot = Read(m_guides[index].formula);
  --m_depth;
  const StringRef name = m_guides[index].name;
  // A later guide of the same name replaces the slot for formulas read after it, while its own
  // formula still finds the earlier one.
  if (!FindBuiltIn(name)) m_slots[name.View()] = slot;
}

// A guide may use later ones. Those that use each other in a circle find a 0.
std::optional<Geometry::Slot> GeometryReader::FindName(StringRef name) {
  if (name == "w") return Geometry::kWidth;
  if (name == "h") return Geometry::kHeight;
  const auto known = m_slots.find(name.View());
  if (known != m_slots.end()) return known->second;
  // Built-in guides are read at their first use and then remembered, so a shape stores only those
  // that it needs. Reading ssd8 brings in ss first, which gets the slot before it.
  if (const Guide* built_in = FindBuiltIn(name)) return m_slots[built_in->name.View()] = Read(built_in->formula);
  const auto later = m_by_names.find(name.View());
  if (later == m_by_names.end()) return {};
  // At the limit only this use becomes 0. The guide itself isn't marked as begun, so AddGuides
  // still reads it in its turn.
  if (m_is_begun[later->second] || m_depth >= kMostGuidesInEachOther) return AddConstant(0);
  ReadGuide(later->second);
  return m_slots[name.View()];
}

std::optional<Geometry::Slot> GeometryReader::FindOperand(StringRef word) {
  double number = 0;
  // Some names begin with a digit, such as 3cd4. ParseDouble therefore has to refuse words that
  // aren't numbers as a whole, or that name would be read as 3.
  if (word.ParseDouble(&number)) return AddConstant(number);
  return FindName(word);
}

// Names without a meaning are left out, and a formula that lacks operands is 0.
Geometry::Slot GeometryReader::Read(StringRef formula) {
  double number = 0;
  if (formula.ParseDouble(&number)) return AddConstant(number);
  const StringRef first = TakeWord(formula);
  const OperationRow* row = FindOperation(first);
  if (!row) {
    // A formula may be just a name, as "w" is for the built-in r. It then shares the slot of that
    // name, and no formula is added.
    const std::optional<Slot> named = FindName(first);
    return named ? *named : AddConstant(0);
  }
  Geometry::Formula result{row->operation};
  size_t count = 0;
  while (count < row->operand_count) {
    const StringRef word = TakeWord(formula);
    if (word.empty()) return AddConstant(0);
    if (const std::optional<Slot> operand = FindOperand(word)) result.operands[count++] = *operand;
  }
  // The operands were read first, so any formulas they brought in have lower slots than this one,
  // as Geometry requires. A val needs no formula, since the slot of its operand already is the
  // result.
  return row->operation == Operation::value ? result.operands[0] : AddFormula(result);
}

std::shared_ptr<const Geometry> ReadGeometry(const Node& custom) {
  auto geometry = std::make_shared<Geometry>();
  GeometryReader reader(*geometry);
  std::vector<Guide> guides;
  // Both lists become ordinary guides, so a custom shape has no entries in adjustments and its
  // formulas begin at slot 2.
  for (const XML::Name name : {a::el::avLst, a::el::gdLst}) {
    const Node* list = custom.Child(name);
    if (!list) continue;
    for (XML::Walk walk(*list); const Node* guide = walk.Next();)
      guides.push_back(
          {guide->Get(a::GeomGuide::name).value_or(StringRef()), guide->Get(a::GeomGuide::fmla).value_or(StringRef())});
  }
  reader.AddGuides(std::move(guides));
  // Coordinates may be numbers, names or whole formulas, all of which Read takes. A missing node
  // or attribute is passed on as an empty text.
  const auto read = [&](const Node* node, auto attribute) {
    return reader.Read(node ? node->Get(attribute).value_or(StringRef()) : StringRef());
  };
  if (const Node* text = custom.Child(a::el::rect))
    geometry->text = {read(text, a::GeomRect::l), read(text, a::GeomRect::t), read(text, a::GeomRect::r),
                      read(text, a::GeomRect::b)};

  // The last number is how many points a step has, each with x and y, so a cubicBezTo adds six
  // numbers.
  constexpr std::tuple<XML::Name, Step, size_t> kSteps[] = {{a::el::moveTo, Step::move, 1},
                                                            {a::el::lnTo, Step::line, 1},
                                                            {a::el::cubicBezTo, Step::curve, 3},
                                                            {a::el::quadBezTo, Step::conic, 2}};
  const Node* paths = custom.Child(a::el::pathLst);
  if (!paths) return geometry;
  for (XML::Walk walk(*paths); const Node* node = walk.Next();) {
    Geometry::Path& path = geometry->paths.emplace_back();
    path.space.width = static_cast<double>(node->Get(a::Path2D::w).value_or(0));
    path.space.height = static_cast<double>(node->Get(a::Path2D::h).value_or(0));
    // True without the attribute as well, and for any kind of fill other than none.
    path.is_filled = node->Get(a::Path2D::fill) != XML::tok::none;
    path.is_stroked = node->Get(a::Path2D::stroke).value_or(true);
    for (XML::Walk steps(*node); const Node* step = steps.Next();) {
      if (step->GetName() == a::el::close) path.steps.push_back(Step::close);
      if (step->GetName() == a::el::arcTo) {
        path.steps.push_back(Step::arc);
        // The order is that of Step::arc: height radius, start angle, swing, width radius.
        for (const auto attribute :
             {a::Path2DArcTo::hR, a::Path2DArcTo::stAng, a::Path2DArcTo::swAng, a::Path2DArcTo::wR})
          path.numbers.push_back(read(step, attribute));
      }
      for (const auto& [name, kind, count] : kSteps) {
        if (step->GetName() != name) continue;
        path.steps.push_back(kind);
        XML::Walk points(*step);
        // Always adds the full count, even if points are missing. Steps and numbers are two
        // separate lists, so one number too few would shift those of all later steps.
        for (size_t i = 0; i < count; ++i) {
          const Node* point = points.Next();
          path.numbers.push_back(read(point, a::AdjPoint2D::x));
          path.numbers.push_back(read(point, a::AdjPoint2D::y));
        }
      }
    }
  }
  return geometry;
}

// The result has one value for each adjustment of the preset, in the same order, however the list
// is arranged. Those that the list doesn't name keep their default, and without a list all of them
// do.
std::vector<double> ReadAdjustments(const Geometry& geometry, const Node* list) {
  std::vector<double> values;
  for (const Geometry::Adjustment& adjustment : geometry.adjustments) {
    values.push_back(adjustment.value);
    if (!list) continue;
    for (XML::Walk walk(*list); const Node* guide = walk.Next();) {
      // The walk doesn't stop at a match, so if a name comes twice, the later number counts.
      if (guide->Get(a::GeomGuide::name) != StringRef(adjustment.name)) continue;
      StringRef formula = guide->Get(a::GeomGuide::fmla).value_or(StringRef());
      // Adjustments are stated as "val 50000", of which only the number is wanted.
      formula.ConsumePrefix("val ");
      formula.ParseDouble(&values.back());
    }
  }
  return values;
}

}  // namespace qox::OOXML

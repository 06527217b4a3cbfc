/*
 * Builds a document from JSON text, or changes one element by it. TakeMembers looks up the keys of
 * a type's table, Take converts each value by the type of its member, and structures lead back to
 * TakeMembers, so the types steer the way. TakeChildren makes the elements and goes down the tree.
 * Reading is lenient: what is missing or unknown is passed over, a value of the wrong type mostly
 * leaves the old one, and many numbers are brought into range. Text that is no JSON, a missing
 * document and too many levels are refused.
 */
#include <cstring>
#include <map>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/text/Base64Text.h"
#include "base/text/Unicode.h"
#include "base/values/FourLaneHasher.h"
#include "base/values/JSON.h"
#include "io/streams/MemoryFilter.h"
#include "layout/store/StoredDocument.h"
#include "layout/store/StoredProperties.h"
#include "layout/store/StoredTypes.h"
#include "layout/store/ValueRanges.h"

namespace qox::Layout {
namespace {

// Within lines, lengths are counted in sixteenths, and sums must not overflow.
constexpr Unit kLongest = kMostUnits / 8;

// What stands in the wrong place is skipped, as are elements that nobody knows.
bool MayHold(Kind parent, Kind child) {
  switch (child) {
    case Kind::section:
      return parent == Kind::document;
    case Kind::table_row:
      return parent == Kind::table;
    case Kind::table_cell:
      return parent == Kind::table_row;
    case Kind::figure:
      return parent == Kind::canvas;
    case Kind::chart:
      return parent == Kind::figure;
    case Kind::box:
      // A chart takes boxes and nothing else; any other parent of a box is judged by the common
      // rule below.
      if (parent == Kind::chart) return true;
      [[fallthrough]];
    default:
      if (parent == Kind::chart) return false;
      return parent != Kind::document && parent != Kind::table && parent != Kind::table_row && parent != Kind::canvas;
  }
}

// Makes an element of one of the types.
template <class... Types>
std::unique_ptr<Element> MakeElement(Kind kind, TypeList<Types...>) {
  std::unique_ptr<Element> made;
  ((kind == Types::kKind && (made.reset(new Types(MakeBlank<Types>())), true)) || ...);
  return made;
}

std::vector<unsigned char> DecodeBytes(const std::string& text) {
  const std::string bytes = Common::Base64DecodeText(text);
  return {bytes.begin(), bytes.end()};
}

// One reader serves one text, since the serials and shared records in its maps have their meaning
// only there. Overloads do the choosing: a type with rules of its own has its own TakeMembers,
// TakeLarge or TakeMore, and the templates serve the rest.
class DocumentReader {
public:
  explicit DocumentReader(const OptionValue& resources) : m_resources(resources) {}

  // TakeMore comes last, since it checks and completes what the table has just filled. A key that
  // isn't there changes nothing, so a text for SetState may hold only what differs.
  template <class T>
  void TakeMembers(const JSONReader& object, T& into) {
    const auto take = [&](const auto& property) {
      const StringRef key = property.key.GetText();
      if (!object.HasMember(key)) return;
      Take(object.GetValue(key), into.*property.member);
      if (!property.is_number) Limit(into.*property.member);
    };
    std::apply([&](const auto&... property) { (take(property), ...); }, kProperties<T>);
    TakeMore(object, into);
  }

  void TakeElement(const JSONReader& object, Element& into) {
    VisitElement(into, [&](auto& one) { TakeMembers(object, one); });
  }

  void TakeChildren(const JSONReader& object, ContentNode& into) {
    const Level level(*this);
    const JSONReader children(object.GetValue(PropertyKey("Children").GetText()));
    for (uint32_t i = 0; i < children.GetArraySize(); ++i) {
      const JSONReader child(children.GetValue(i));
      int32_t number = 0;
      Take(child.GetValue(PropertyKey("Type").GetText()), number);
      // A child that may not stand here is dropped with all that it holds, since its children are
      // reached only through the inserted element.
      for (const auto& [kind, type] : kTypeNumbers)
        if (type == number && MayHold(into.GetKind(), kind)) {
          Element& element = into.Insert(MakeElement(kind, ElementTypes()));
          TakeElement(child, element);
          if (ContentNode* node = AsNode(&element)) TakeChildren(child, *node);
        }
    }
  }

private:
  // Chosen by the type of the member. The plain overloads win over this one, so it gets what needs
  // no limit or has one elsewhere.
  template <class T>
  static void Limit(T&) {}
  static void Limit(Unit& length) { length = std::clamp(length, -kLongest, kLongest); }
  static void Limit(double& number) { number = std::clamp<double>(number, -kLongest, kLongest); }
  static void Limit(std::optional<int32_t>& number) {
    if (number) Limit(*number);
  }

  // Values of other types change nothing. Null is nothing, where there may be nothing.
  template <class T>
  void Take(const OptionValue& value, T& into) {
    const bool is_number = value.m_val_type == kJsonNumber;
    if constexpr (std::is_same_v<T, bool>) {
      if (value.m_val_type == kJsonBool) into = value.m_bool;
    } else if constexpr (std::is_same_v<T, uint64_t>) {  // a serial
      // Numbers in the text only tell serials apart: the first 7 gets a fresh serial and each
      // later 7 the same one, so links hold within the document and don't meet elements that exist
      // already. 0 stays 0.
      if (is_number)
        into = value.m_number == 0 ? 0 : m_serials.try_emplace(value.m_number, Element::MakeSerial()).first->second;
    } else if constexpr (std::is_same_v<T, int32_t>) {
      if (is_number) into = ToInt32Saturated(value.m_number);
    } else if constexpr (std::is_same_v<T, uint32_t>) {
      // -1 becomes 0 and 5000000000 becomes 4294967295; without the clamp the cast would be
      // undefined for them.
      if (is_number) into = static_cast<uint32_t>(std::clamp(value.m_number, 0., 4294967295.));
    } else if constexpr (std::is_same_v<T, double>) {
      if (is_number) into = value.m_number;
    } else if constexpr (std::is_same_v<T, GivenLength>) {
      if (is_number) into = Points{std::clamp(value.m_number, -ToPoints(kLongest), ToPoints(kLongest))};
    } else if constexpr (std::is_enum_v<T>) {
      static_assert(kRange<T>.first != kRange<T>.second, "the range of the enumeration is missing");
      constexpr auto first = static_cast<double>(kRange<T>.first), last = static_cast<double>(kRange<T>.second);
      // The range is checked before the cast, so a number past the last value changes nothing.
      // Fractions are cut off, 1.5 to 1.
      if (is_number && value.m_number >= first && value.m_number <= last) into = static_cast<T>(value.m_number);
    } else if constexpr (std::is_same_v<T, std::string>) {
      if (value.m_val_type == kJsonString) into = value.m_text.ToStdString();
    } else if constexpr (std::is_same_v<T, Vec>) {
      const JSONReader both(value);
      Take(both.GetValue(0), into.x);
      Take(both.GetValue(1), into.y);
      Limit(into.x);
      Limit(into.y);
    } else if constexpr (std::is_same_v<T, Matrix2D>) {
      double* const numbers[] = {&into.m_a, &into.m_b, &into.m_c, &into.m_d, &into.m_h, &into.m_v};
      const JSONReader all(value);
      for (uint32_t i = 0; i < std::size(numbers); ++i) {
        Take(all.GetValue(i), *numbers[i]);
        Limit(*numbers[i]);
      }
    } else if constexpr (kIsOptional<T>) {
      if (value.IsNone()) return into.reset();
      // A value that is there already is changed in place, so an object with one key keeps the
      // other members.
      if (!into) into = MakeBlank<std::decay_t<decltype(*into)>>();
      Take(value, *into);
    } else if constexpr (kIsShared<T>) {
      TakeShared(value, into);
    } else {
      TakeLarge(value, into);
    }
  }
  template <class T>
  void TakeLarge(const OptionValue& value, T& into) {
    if (value.m_val_type == kJsonObject) TakeMembers(JSONReader(value), into);
  }
  template <class T>
  void TakeLarge(const OptionValue& value, Sides<T>& into) {
    const JSONReader object(value);
    for (const auto& [side, key] : kStoredSides) {
      Take(object.GetValue(key.GetText()), into[side]);
      Limit(into[side]);
    }
  }
  template <class T>
  void TakeLarge(const OptionValue& value, std::vector<T>& into) {
    const Level level(*this);
    const JSONReader all(value);
    if (!all.IsRootArray()) return;
    // An array replaces the whole list, and each entry starts blank. One of the wrong type still
    // takes its place, so the others don't shift.
    into.clear();
    for (uint32_t i = 0; i < all.GetArraySize(); ++i) {
      T one = MakeBlank<T>();
      Take(all.GetValue(i), one);
      into.push_back(std::move(one));
    }
  }
  template <class T, size_t kSize>
  void TakeLarge(const OptionValue& value, std::array<T, kSize>& into) {
    const JSONReader all(value);
    for (uint32_t i = 0; i < kSize; ++i) Take(all.GetValue(i), into[i]);
  }
  template <class T>
  void TakeLarge(const OptionValue& value, std::map<int32_t, T>& into) {
    const JSONReader all(value);
    for (uint32_t i = 0; i < all.GetArraySize(); ++i) {
      const JSONReader one(all.GetValue(i));
      // Unlike a list, the map isn't cleared: a known Id changes its entry, a new one adds an
      // entry, and an Id that comes twice changes the same entry twice.
      TakeMembers(one, into[ToInt32Saturated(one.GetValue(PropertyKey("Id").GetText()).m_number)]);
    }
  }

  // By the name of its record, or in its place. What is shared already stays as others know it.
  template <class T>
  void TakeShared(const OptionValue& value, std::shared_ptr<T>& into) {
    using Made = std::remove_const_t<T>;
    const Level level(*this);
    if (value.m_val_type == kJsonObject) {
      // Makes a changed copy of the old object, so others that hold the old one see no difference.
      into = MakeShared(JSONReader(value), into.get());
    } else if (value.m_val_type == kJsonString) {
      StringRef number = value.m_text;
      // The digit keeps apart record types of which one name begins like the other. As the full
      // name is the key in m_shared, a key belongs to one type, which the cast from void below
      // counts on.
      if (!number.ConsumePrefix(kRecordName<Made>) || number.Front() < '0' || number.Front() > '9') return;
      // The empty place is there before the record is read. A record that names itself, directly
      // or through others, finds null and isn't read again, which ends the recursion. The place
      // stays valid meanwhile, as insertions don't move the entries of a std::map.
      const auto [place, is_new] = m_shared.try_emplace(value.m_text.ToStdString());
      const OptionValue record = is_new ? m_resources.GetValue(value.m_text) : OptionValue();
      if (record.m_val_type == kJsonObject) place->second = MakeShared<Made>(JSONReader(record), nullptr);
      if (place->second) into = std::static_pointer_cast<Made>(place->second);
    } else if constexpr (!std::is_same_v<Made, Style> && !std::is_same_v<Made, ListStyle>) {
      // Null or another type clears the pointer, but not one to a style: that stays as it was.
      into = nullptr;
    }
  }
  template <class T>
  std::shared_ptr<std::remove_const_t<T>> MakeShared(const JSONReader& object, const T* old) {
    const auto made = old ? std::make_shared<std::remove_const_t<T>>(*old) : std::make_shared<std::remove_const_t<T>>();
    TakeMembers(object, *made);
    if constexpr (std::is_same_v<std::remove_const_t<T>, Group>) TakeChildren(object, *made);
    return made;
  }

  void TakeMembers(const JSONReader& object, ResolvedFormat& into) {
    // The way through a Style gives formats the same keys and limits as styles have. SetFormat
    // comes first, so that keys left out keep their old values.
    Style style;
    style.SetFormat(into);
    TakeMembers(object, style);
    into = style.Resolve().text;
  }
  // Word processors have the same limits.
  void TakeMembers(const JSONReader& object, Style& into) {
    constexpr Unit kLargestText = 1638 * 40;
    TakeStated(object, into, kStylePlaces);
    // Only own values are limited. Setting an inherited one would make it the style's own and cut
    // it off from its base.
    if (const Unit* size = into.FindOwn<&ResolvedFormat::size>())
      into.Set<&ResolvedFormat::size>(std::clamp(*size, 1, kLargestText));
    if (const Unit* spacing = into.FindOwn<&ResolvedFormat::spacing>())
      into.Set<&ResolvedFormat::spacing>(std::clamp(*spacing, -kLargestText, kLargestText));
    if (const uint32_t* stretch = into.FindOwn<&ResolvedFormat::stretch>())
      into.Set<&ResolvedFormat::stretch>(std::clamp(*stretch, 1u, 600u));
  }
  void TakeMembers(const JSONReader& object, ListStyle& into) {
    // Starts from the old levels: if Levels is no array, they are put back as they were. If it is
    // shorter, only the first levels change, and those past kMostListLevels are dropped.
    std::vector<ListLevel> levels = into.GetLevels();
    Take(object.GetValue(PropertyKey("Levels").GetText()), levels);
    for (size_t i = 0; i < std::min(levels.size(), kMostListLevels); ++i)
      into.GetLevel(static_cast<uint32_t>(i)) = std::move(levels[i]);
  }
  void TakeMembers(const JSONReader& object, math::Part& into) {
    uint32_t type = 0;
    Take(object.GetValue(PropertyKey("Type").GetText()), type);
    // Nothing old is kept, and a style is there before Take, which leaves the pointer alone when
    // the text has none. Type is the place in the variant, so another order of its alternatives
    // would change what stored documents mean.
    into = {std::make_shared<Style>(),
            MakePart(type, std::make_index_sequence<std::variant_size_v<decltype(into.what)>>())};
    Take(object.GetValue(PropertyKey("Style").GetText()), into.style);
    std::visit([&](auto& what) { TakeMembers(object, what); }, into.what);
  }
  template <size_t... kIndex>
  static decltype(math::Part::what) MakePart(uint32_t type, std::index_sequence<kIndex...>) {
    decltype(math::Part::what) made;
    ((kIndex == type && (made.emplace<kIndex>(), true)) || ...);
    return made;
  }
  void TakeMembers(const JSONReader& object, ImageSource& into) {
    std::string text;
    Take(object.GetValue("Data"), text);
    Take(object.GetValue(PropertyKey("Name").GetText()), into.key);
    Take(object.GetValue("AsStored"), into.is_as_stored);
    // Fails only when the picture is opened, so a document without its pictures can still be read.
    into.open = []() -> std::unique_ptr<Filters::Filter> { QOX_FAIL("The document came without this picture"); };
    if (text.empty()) return;
    const std::string bytes = Common::Base64DecodeText(text);
    const auto digest = Common::FourLaneHasher().Update(bytes).Digest();
    // With data, the key comes from the bytes and not from the stored name, so equal pictures get
    // equal keys.
    into.key.assign(digest.begin(), digest.end());
    const auto file = std::make_shared<Filters::MemoryFilter>(bytes.size(), true);
    std::memcpy(file->GetBuffer(), bytes.data(), bytes.size());
    // The function shares the file, so the bytes live as long as some copy of it does.
    into.open = [file] { return file->CreateInputIterator(); };
  }
  void TakeMembers(const JSONReader& object, EmbeddedFonts& into) {
    const JSONReader fonts(object.GetValue(PropertyKey("Children").GetText())), names(object.GetValue("OtherNames"));
    for (uint32_t i = 0; i < fonts.GetArraySize(); ++i) {
      const JSONReader font(fonts.GetValue(i));
      std::string name, data;
      bool is_bold = false, is_italic = false;
      Take(font.GetValue(PropertyKey("Name").GetText()), name);
      Take(font.GetValue(PropertyKey("Bold").GetText()), is_bold);
      Take(font.GetValue(PropertyKey("Italic").GetText()), is_italic);
      Take(font.GetValue("Data"), data);
      into.Add(name, is_bold, is_italic, std::make_shared<FT::FontData>(DecodeBytes(data)));
    }
    for (uint32_t i = 0; i < names.GetMemberCount(); ++i) {
      const OptionValue other = names.GetMemberAt(i);
      if (other.m_val_type == kJsonString) into.AddOtherName(other.m_name, other.m_text);
    }
  }

  template <size_t... kIndex>
  void TakeStated(const JSONReader& object, Style& into, std::index_sequence<kIndex...>) {
    if (const JSONReader bases(object.GetValue(PropertyKey("Bases").GetText())); bases.IsRootArray()) {
      into.ForgetBases();
      for (uint32_t i = 0; i < bases.GetArraySize(); ++i) {
        std::shared_ptr<const Style> base;
        Take(bases.GetValue(i), base);
        if (base) into.AddBase(std::move(base));
      }
    }
    (TakeStated<std::get<kIndex>(kStyleProperties).member>(object, std::get<kIndex>(kStyleProperties).key, into), ...);
    // A flag has three states: true and false are the style's own, and null gives it back to the
    // bases. A missing key leaves it as it was.
    uint32_t set = 0, unset = 0;
    for (const auto& [flag, key] : kStoredFlags) {
      const OptionValue value = object.GetValue(key.GetText());
      if (value.m_val_type == kJsonBool)
        (value.m_bool ? set : unset) |= flag;
      else if (object.HasMember(key.GetText()))
        into.ForgetFlags(flag);
    }
    if (unset) into.SetFlags(unset, false);
    if (set) into.SetFlags(set, true);
  }
  template <auto kProperty>
  void TakeStated(const JSONReader& object, const PropertyKey& key, Style& into) {
    if (!object.HasMember(key.GetText())) return;
    const OptionValue value = object.GetValue(key.GetText());
    if (value.IsNone()) return into.Forget<kProperty>();
    // Begins with the style's own value or that of an empty style, not with an inherited one, so a
    // value that is stated in part takes nothing over from the bases.
    auto taken = into.FindOwn<kProperty>() ? *into.FindOwn<kProperty>()
                                           : std::decay_t<decltype(into.Get<kProperty>())>(Style().Get<kProperty>());
    Take(value, taken);
    Limit(taken);
    into.Set<kProperty>(std::move(taken));
  }

  // What is no plain member, and what must hold in any document
  template <class T>
  void TakeMore(const JSONReader&, T&) {}
  void TakeMore(const JSONReader& object, Shape& into) {
    std::vector<Unit> path;
    for (Unit& length : into.dashes) Limit(length);
    if (!object.HasMember("Path")) return;
    Take(object.GetValue("Path"), path);
    for (Unit& length : path) Limit(length);
    into.steps.clear();
    into.points.clear();
    // A step is its number and then the coordinates of its points: one with a single point at i =
    // 3 ends at 3 + 1 + 2 = 6. The first mistake ends the reading, but the steps before it stay,
    // so there are just as many points as the steps need.
    for (size_t i = 0; i < path.size();) {
      if (path[i] < 0 || path[i] > static_cast<Unit>(Shape::Step::close)) return;
      const auto step = static_cast<Shape::Step>(path[i]);
      if (i == 0 && step != Shape::Step::move) return;
      const size_t end = i + 1 + 2 * CountPoints(step);
      if (end > path.size()) return;
      into.steps.push_back(step);
      for (++i; i < end; i += 2) into.points.push_back({path[i], path[i + 1]});
    }
  }
  void TakeMore(const JSONReader& object, TableCell& into) {
    uint32_t columns = into.GetColumnSpan(), rows = into.GetRowSpan();
    Take(object.GetValue(PropertyKey("HorizontalSpan").GetText()), columns);
    Take(object.GetValue(PropertyKey("VerticalSpan").GetText()), rows);
    into.SetSpans(columns, rows);
  }
  void TakeMore(const JSONReader& object, Box& into) {
    if (!object.HasMember("Shapes")) return;
    if (object.GetValue("Shapes").IsNone()) {
      into.draw_shapes = nullptr;
      return;
    }
    GrowingShapes shapes;
    Take(object.GetValue("Shapes"), shapes);
    // DrawShapes follows each shape without asking, so parts whose shape couldn't be read must go
    // first.
    std::erase_if(shapes.parts, [](const GrowingShapes::Part& part) { return !part.shape; });
    into.draw_shapes = [shapes = std::move(shapes)](Vec size) { return DrawShapes(shapes, size); };
  }
  // Ems are multiples of the text size, so they need a closer limit than lengths: at the largest
  // size, 1638 * 40 = 65520, 100 ems are 6552000 already.
  static void LimitEms(double& ems) { ems = std::clamp(ems, -100., 100.); }
  void TakeMore(const JSONReader&, math::Space& into) { LimitEms(into.ems); }
  void TakeMore(const JSONReader&, math::Grid& into) {
    LimitEms(into.row_ems);
    LimitEms(into.column_ems);
  }
  void TakeMore(const JSONReader&, Figure& into) { std::erase(into.shapes, nullptr); }
  void TakeMore(const JSONReader&, ChartAxis& into) {
    // Only cuts the list: the smaller of both sizes never lengthens it.
    into.names.resize(std::min(into.names.size(), kMostCategoryLevels));
    for (ChartNames& level : into.names) OrderPoints(level);
    OrderPoints(into.days);
  }
  void TakeMore(const JSONReader&, ChartErrorBars& into) { OrderPoints(into.minus), OrderPoints(into.plus); }
  void TakeMore(const JSONReader&, ChartSeries& into) {
    OrderPoints(into.values), OrderPoints(into.across), OrderPoints(into.sizes), OrderPoints(into.own);
    into.points = std::min(into.points, kMostChartPoints);
  }
  void TakeMore(const JSONReader&, TabStop& into) { into.percent = std::clamp(into.percent, 0, 100); }
  // Afterwards an item has a style, if only an empty one, and a level below kMostListLevels.
  void TakeMore(const JSONReader&, ListItem& into) {
    if (!into.style) into.style = std::make_shared<ListStyle>();
    into.level = std::min<uint32_t>(into.level, kMostListLevels - 1);
  }

  // Counts how deep children, lists and shared objects are nested, all in one number, since each
  // of them calls the reader again and uses stack. The count grows only after the check, so a
  // Level that fails leaves it right, as no destructor runs for it.
  class Level {
  public:
    explicit Level(DocumentReader& reader) : m_count(reader.m_levels) {
      QOX_REQUIRE(m_count < kMostStoredLevels, "The document has too many levels");
      ++m_count;
    }
    ~Level() { --m_count; }

  private:
    uint32_t& m_count;
  };

  const JSONReader m_resources;
  uint32_t m_levels = 0;
  std::map<double, uint64_t> m_serials;                   // by the numbers that stand for them
  std::map<std::string, std::shared_ptr<void>> m_shared;  // by the names of the records; null while one is read
};

}  // namespace

std::shared_ptr<FlowDocument> ReadDocument(StringRef json) {
  JSONReader root;
  QOX_REQUIRE(Uni::IsStrictUTF8(json) && root.Parse(json), "The text is no JSON");
  const OptionValue value = root.GetValue("Document");
  QOX_REQUIRE(value.m_val_type == kJsonObject, "The text is no document");
  const JSONReader object(value);
  auto document = std::make_shared<FlowDocument>();
  // A new document has an element already. It is taken out only when something was read behind it,
  // so a text without usable children still gives a document with one.
  Element& first = *document->First();
  DocumentReader reader(root.GetValue("Resources"));
  reader.TakeMembers(object, *document);
  reader.TakeChildren(object, *document);
  if (first.Next()) document->Take(first);
  return document;
}

void SetState(Element& element, StringRef json) {
  JSONReader object;
  QOX_REQUIRE(Uni::IsStrictUTF8(json) && object.Parse(json), "The text is no JSON");
  // Without resources, names of records lead nowhere and leave what was shared before.
  DocumentReader(OptionValue()).TakeElement(object, element);
}

}  // namespace qox::Layout

// The format of paragraphs and of text, of which only some properties are stated. The others come from the styles that
// this one is based on, and change with them.
#pragma once

#include <memory>
#include <tuple>
#include <vector>

#include "layout/styles/ResolvedFormat.h"
#include "layout/values/Property.h"

namespace qox::Layout {

// All properties that a style can state, but for the flags of text. Documents are written with these names.
inline constexpr std::tuple kStyleProperties{
    Property{"FontFamily", &ResolvedFormat::font},
    Property{"Locale", &ResolvedFormat::language},
    Property{"FontSize", &ResolvedFormat::size},
    Property{"Color", &ResolvedFormat::color},
    Property{"TextBackgroundColor", &ResolvedFormat::background},
    Property{"TextBorder", &ResolvedFormat::border},
    Property{"SpacingAdjustment", &ResolvedFormat::spacing},
    Property{"VerticalPositionAdjustment", &ResolvedFormat::raise},
    Property{"XScaling", &ResolvedFormat::stretch},
    Property{"UnderlineStyle", &ResolvedFormat::underline},
    Property{"UnderlineColor", &ResolvedFormat::underline_color},
    Property{"EmphasisMark", &ResolvedFormat::emphasis},
    Property{"StrokeWidth", &ResolvedFormat::outline},
    Property{"StrokeColor", &ResolvedFormat::outline_color},
    Property{"HRef", &ResolvedFormat::link},
    Property{"Comment", &ResolvedFormat::comments},
    Property{"StartIndent", &ResolvedParagraph::start_indent},
    Property{"EndIndent", &ResolvedParagraph::end_indent},
    Property{"TextIndent", &ResolvedParagraph::first_indent},
    Property{"SpaceBefore", &ResolvedParagraph::before},
    Property{"SpaceAfter", &ResolvedParagraph::after},
    Property{"Justification", &ResolvedParagraph::justification},
    Property{"LineHeightMode", &ResolvedParagraph::height_rule},
    Property{"LineHeightMultiple", &ResolvedParagraph::line_height},
    Property{"LineHeightExactly", &ResolvedParagraph::fixed_height},
    Property{"LineGrid", &ResolvedParagraph::line_grid},
    Property{"Overflow", &ResolvedParagraph::overflow},
    Property{"GridCharSpace", &ResolvedParagraph::letter_grid},
    Property{"TabStops", &ResolvedParagraph::tabs},
    Property{"DefaultTabStop", &ResolvedParagraph::tab_width},
    Property{"SpacesPerTab", &ResolvedParagraph::spaces_per_tab},
    Property{"HyphenZone", &ResolvedParagraph::hyphen_zone},
    Property{"PageBreakBefore", &ResolvedParagraph::begins_page},
    Property{"KeepLinesTogether", &ResolvedParagraph::keeps_together},
    Property{"KeepWithNext", &ResolvedParagraph::keeps_with_next},
    Property{"HasLineNumbers", &ResolvedParagraph::has_line_numbers},
    Property{"OrphanLineLimit", &ResolvedParagraph::first_lines},
    Property{"WidowLineLimit", &ResolvedParagraph::last_lines},
    Property{"DisplayRtl", &ResolvedParagraph::right_to_left},
    Property{"SetsLettersApart", &ResolvedParagraph::sets_letters_apart},
    Property{"SetsDigitsApart", &ResolvedParagraph::sets_digits_apart},
    Property{"HangsPunctuation", &ResolvedParagraph::hangs_punctuation},
    Property{"OutlineLevel", &ResolvedParagraph::outline_level},
    Property{"Background", &ResolvedParagraph::background},
    Property{"Borders", &ResolvedParagraph::border},
    Property{"BorderBetween", &ResolvedParagraph::between},
};

class Style {
public:
  Style() = default;
  Style(const Style&) = default;
  Style& operator=(const Style&) = delete;
  ~Style();

  // Such as style.Set<&ResolvedFormat::size>(480)
  template <auto kProperty, class Value>
  Style& Set(Value&& value) {
    Find(m_values, kProperty) = std::forward<Value>(value);
    m_stated |= GetBit<kProperty>();
    return *this;
  }
  // The reference is good until this style or one of its bases changes.
  template <auto kProperty>
  const auto& Get() const {
    const Style* source = FindSource(GetBit<kProperty>());
    return Find(source ? source->m_values : GetDefaults(), kProperty);
  }

  // By this style or one that it is based on.
  template <auto kProperty>
  bool IsStated() const {
    return FindSource(GetBit<kProperty>());
  }

  // What this style states itself; null: nothing.
  template <auto kProperty>
  const auto* FindOwn() const {
    return m_stated & GetBit<kProperty>() ? &Find(m_values, kProperty) : nullptr;
  }
  template <auto kProperty>
  void Forget() {
    m_stated &= ~GetBit<kProperty>();
  }

  // Flags that exclude or complete each other are stated together: who wants small capitals gets no inherited large
  // ones.
  Style& SetFlags(uint32_t flags, bool value);
  uint32_t GetFlags() const;
  uint32_t GetStatedFlags() const { return m_stated_flags; }  // by this style itself, whether they are set or not
  uint32_t GetOwnFlags() const { return m_values.text.flags & m_stated_flags; }
  void ForgetFlags(uint32_t flags) { m_stated_flags &= ~flags; }

  // States all properties of text, so that none is inherited.
  Style& SetFormat(const ResolvedFormat& format);

  // What two bases state, the first one decides, or else those that it is based on itself. False, and nothing is
  // changed, when the base is this style or based on it.
  bool AddBase(std::shared_ptr<const Style> base);
  const std::vector<std::shared_ptr<const Style>>& GetBases() const { return m_bases; }
  void ForgetBases() { m_bases.clear(); }

  ResolvedParagraph Resolve() const;

private:
  template <class T, class Other>
  static constexpr bool IsSame(T property, Other other) {
    if constexpr (std::is_same_v<T, Other>) return property == other;
    return false;
  }
  template <auto kProperty>
  static constexpr uint64_t GetBit() {
    constexpr uint64_t bit = std::apply(
        [](auto... properties) {
          uint64_t found = 0, next = 1;
          ((found |= IsSame(properties.member, kProperty) ? next : 0, next <<= 1), ...);
          return found;
        },
        kStyleProperties);
    static_assert(bit != 0, "the property is missing in the list");
    return bit;
  }
  template <class Values, class T>
  static constexpr auto& Find(Values& values, T ResolvedFormat::*property) {
    return values.text.*property;
  }
  template <class Values, class T>
  static constexpr auto& Find(Values& values, T ResolvedParagraph::*property) {
    return values.*property;
  }

  static const ResolvedParagraph& GetDefaults();
  const Style* FindSource(uint64_t bit) const;
  std::vector<const Style*> ListSources() const;

  ResolvedParagraph m_values;
  uint64_t m_stated = 0;                                      // a bit for each of the properties
  uint32_t m_stated_flags = 0;                                // of the text
  mutable std::vector<std::shared_ptr<const Style>> m_bases;  // the last owner empties them
};

// Of a style that several elements may share: the element's own, for changes.
inline Style& Own(std::shared_ptr<Style>& style) {
  if (style.use_count() != 1) style = std::make_shared<Style>(*style);
  return *style;
}

}  // namespace qox::Layout

// How the types of documents are told apart in written ones.
#pragma once

#include "layout/elements/ElementTypes.h"
#include "layout/paginate/fonts/EmbeddedFonts.h"
#include "layout/styles/ListStyle.h"

namespace qox::Layout {

// The writer counts children, lists and shared records with one counter, so one thing can take
// several levels: a style with a base takes three, for the style, its list of bases and the base.
// Level 500 is still written, level 501 is an error.
constexpr uint32_t kMostStoredLevels = 500;  // of elements, styles and formulas in each other
// Levels count from 0, so 49 is the highest; a stored level of 4e9 is read as that.
constexpr size_t kMostListLevels = 50;

// The numbers under "Type". Written documents have them.
constexpr std::pair<Kind, int32_t> kTypeNumbers[] = {
    {Kind::anchor, 5},     {Kind::text_run, 7},    {Kind::group, 8},        {Kind::box, 12},
    {Kind::paragraph, 14}, {Kind::table_cell, 15}, {Kind::table, 16},       {Kind::table_row, 17},
    {Kind::image, 19},     {Kind::section, 23},    {Kind::canvas, 24},      {Kind::floating_box, 28},
    {Kind::field, 40},     {Kind::figure, 100},    {Kind::note, 101},       {Kind::running_text, 102},
    {Kind::formula, 103},  {Kind::rule, 104},      {Kind::line_break, 105}, {Kind::chart, 106},
};

// What several elements may share has a name made of this and a number.
template <class T>
constexpr const char* kRecordName = nullptr;
// The text is both the key under which the writer gathers the records of a kind and the front of
// their names, as in TStyle1. A type that goes through PutShared into a document needs such a
// text, because no std::string can be made of the null pointer above.
template <>
inline constexpr const char* kRecordName<Style> = "TStyle";
template <>
inline constexpr const char* kRecordName<ListStyle> = "ListStyle";
template <>
inline constexpr const char* kRecordName<ListItem> = "ListItem";
template <>
inline constexpr const char* kRecordName<Shape> = "Shape";
template <>
inline constexpr const char* kRecordName<Gradient> = "Gradient";
template <>
inline constexpr const char* kRecordName<Picture> = "Picture";
template <>
inline constexpr const char* kRecordName<ImageSource> = "Image";
template <>
inline constexpr const char* kRecordName<Lettering> = "Lettering";
// Its record also gets the child elements, which are no members; PutRecord adds them.
template <>
inline constexpr const char* kRecordName<Group> = "Content";
template <>
inline constexpr const char* kRecordName<EmbeddedFonts> = "Fonts";

// Styles hold these flags as bits of one number, but each is written as a property of its own, so
// that a style can state one and leave another to its bases.
struct StoredFlag {
  uint32_t flag;
  PropertyKey key;
};
// A flag needs a row here to be written at all. One that is turned off is written as false and not
// left out, since only a stated false undoes the bold of a base.
constexpr StoredFlag kStoredFlags[] = {
    {e_bold, "Bold"},
    {e_italic, "Italic"},
    {e_double_strike, "DoubleStrikethrough"},
    {e_strike, "Strikethrough"},
    {e_all_capitals, "AllCaps"},
    {e_small_capitals, "SmallCaps"},
    {e_superscript, "Superscript"},
    {e_subscript, "Subscript"},
    {e_standard_ligatures, "StandardLigatures"},
    {e_kerning, "Kerning"},
    {e_historical_ligatures, "HistoricalLigatures"},
    {e_contextual_ligatures, "ContextualLigatures"},
    {e_discretionary_ligatures, "DiscretionaryLigatures"},
    {e_contextual_alternates, "ContextualAlternatives"},
    {e_right_to_left, "RightToLeft"},
    {e_not_selectable, "NonSelectable"},
};

struct StoredSide {
  Direction side;
  PropertyKey key;
};
// Each side has its own key, so a single one that differs can be written alone.
constexpr StoredSide kStoredSides[] = {
    {Direction::left, "Left"},
    {Direction::up, "Up"},
    {Direction::right, "Right"},
    {Direction::down, "Down"},
};

// For calls with the place of each property
constexpr auto kStylePlaces = std::make_index_sequence<std::tuple_size_v<decltype(kStyleProperties)>>();

// The path of a shape is one row of numbers, and this count tells where a step ends: a curve takes
// 7 numbers, itself and three pairs, a close takes 1 and the other steps 3.
constexpr size_t CountPoints(Shape::Step step) {
  return step == Shape::Step::close ? 0 : step == Shape::Step::curve ? 3 : 1;
}

// An element that says nothing yet, and the same of all other types.
template <class T>
T MakeBlank() {
  // The writer leaves out what equals these blanks, so a changed default also changes what a
  // lacking key stands for in documents already written.
  if constexpr (std::is_same_v<T, Paragraph> || std::is_same_v<T, Note>)
    return T(std::make_shared<Style>());
  else if constexpr (std::is_same_v<T, TextRun>)
    return T({}, std::make_shared<Style>());
  else if constexpr (std::is_same_v<T, Field>)
    return T(Field::Shows::page, std::make_shared<Style>());
  else if constexpr (std::is_same_v<T, Image>)
    return T(nullptr, {});
  else if constexpr (std::is_same_v<T, Canvas>)
    return T(Vec());
  else if constexpr (std::is_same_v<T, Anchor>)
    return T({});
  else if constexpr (std::is_same_v<T, RunningText>)
    return T({}, {});
  else if constexpr (std::is_same_v<T, Formula>)
    return T(math::Row());
  else if constexpr (std::is_same_v<T, Rule>)
    return T(0);
  else if constexpr (std::is_same_v<T, ListItem>)
    return T{.style = std::make_shared<ListStyle>()};
  else if constexpr (std::is_same_v<T, math::Part>)
    return T{std::make_shared<Style>(), {}};
  else if constexpr (std::is_same_v<T, LineBreak>)
    return T(false, false);
  else
    return T();
}

template <class T>
constexpr bool kIsShared = false;
// This matches pointers to const as well; T is then const itself, and the writer strips that
// before it looks up kRecordName.
template <class T>
constexpr bool kIsShared<std::shared_ptr<T>> = true;
template <class T>
constexpr bool kIsOptional = false;
template <class T>
constexpr bool kIsOptional<std::optional<T>> = true;
// Rare is tested and dereferenced like an optional, so the same code writes both.
template <class T>
constexpr bool kIsOptional<Rare<T>> = true;

}  // namespace qox::Layout

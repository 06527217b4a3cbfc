// How a parent asks an element to stand in a room, and what it hears back.
//
// Elements never change while pages are made. What doesn't fit is told by a small value, a Rest, with which the same
// element is placed again in the next room: the same room and the same Rest always give the same result.
#pragma once

#include <memory>

#include "layout/model/LayoutElement.h"
#include "layout/values/Units.h"

namespace qox::Layout {

struct PaginationRun;

constexpr Unit kEndless = kMostUnits;

// Where an element goes on. Each kind of element has its own.
struct Rest {
  virtual ~Rest() = default;
};
using RestPtr = std::shared_ptr<const Rest>;  // null: from the beginning

struct PlacementContext {
  Vec origin{};              // of the room, on the page; the pen of the drawing is there
  Unit width = 0;            // of the room
  Unit height = 0;           // kEndless when only the size is wanted
  Unit above = 0;            // that the content above wants to keep free, inside the room
  bool is_empty = true;      // nothing stands above, so that something must be placed though it may not fit
  bool is_overflow = false;  // the room begins with what had none in the last one, without any break between them
  bool is_in_table = false;
  bool is_tried = false;  // whatever asks for more room than there is may wait, as another height is tried then
};

enum class Outcome : uint8_t {
  done,     // all is placed
  goes_on,  // there is a Rest for the next room
  waits,    // nothing was placed
};
enum class Break : uint8_t { none, column, page };  // what must end behind that which was placed

struct ResultBox {
  Outcome outcome = Outcome::done;
  Break ends = Break::none;
  Unit height = 0;  // that is taken from the room
  Unit below = 0;   // that is to be kept free in front of what follows, if anything does
  RestPtr rest = nullptr;
  Area frame{};  // of a paragraph: its parent draws background and border, as neighbours may share them
};

// Any element that can stand in a column. When it waits, nothing has changed. Behind it the pen is where it was.
ResultBox PlaceContent(PaginationRun& run, const Element& element, const RestPtr& rest,
                       const PlacementContext& context);

// How wide content wants to be: with its words alone on their lines, and with all lines as long as they may get.
struct ContentWidths {
  Unit narrowest = 0, natural = 0;
};
ContentWidths MeasureContent(PaginationRun& run, const Element& element);

}  // namespace qox::Layout

#include "lumosa/QOX_Destination.h"

#include "api/frame/SameValues.h"
#include "api/navigation/Navigation.h"

using namespace qox;
using namespace qox::api;
using PDF::Destination;
using PDF::Page;

static_assert(SameValues({QOX_DestinationFitBV}, {PDF::Destination::e_FitBV}));

namespace {

// The destination as it is: only QOX_DestinationCreate looks names up.
Destination Place(QOX_Destination handle) { return Destination(ObjectOf(handle)); }

}  // namespace

QOX_Exception QOX_DestinationCreateXYZ(QOX_Page page, double left, double top, double zoom, QOX_Destination* result) {
  return Guard([&] { *result = Lend(PDF::Destination::CreateXYZ(ObjectOf(page), left, top, zoom)); });
}
QOX_Exception QOX_DestinationCreateFit(QOX_Page page, QOX_Destination* result) {
  return Guard([&] { *result = Lend(PDF::Destination::CreateFit(ObjectOf(page))); });
}
QOX_Exception QOX_DestinationCreateFitH(QOX_Page page, double top, QOX_Destination* result) {
  return Guard([&] { *result = Lend(PDF::Destination::CreateFitH(ObjectOf(page), top)); });
}
QOX_Exception QOX_DestinationCreateFitV(QOX_Page page, double left, QOX_Destination* result) {
  return Guard([&] { *result = Lend(PDF::Destination::CreateFitV(ObjectOf(page), left)); });
}
QOX_Exception QOX_DestinationCreateFitR(QOX_Page page, double left, double bottom, double right, double top,
                                        QOX_Destination* result) {
  return Guard([&] { *result = Lend(PDF::Destination::CreateFitR(ObjectOf(page), left, bottom, right, top)); });
}
QOX_Exception QOX_DestinationCreateFitB(QOX_Page page, QOX_Destination* result) {
  return Guard([&] { *result = Lend(PDF::Destination::CreateFitB(ObjectOf(page))); });
}
QOX_Exception QOX_DestinationCreateFitBH(QOX_Page page, double top, QOX_Destination* result) {
  return Guard([&] { *result = Lend(PDF::Destination::CreateFitBH(ObjectOf(page), top)); });
}
QOX_Exception QOX_DestinationCreateFitBV(QOX_Page page, double left, QOX_Destination* result) {
  return Guard([&] { *result = Lend(PDF::Destination::CreateFitBV(ObjectOf(page), left)); });
}

QOX_Exception QOX_DestinationCreate(QOX_Obj object, QOX_Destination* result) {
  return Guard([&] { *result = Lend(Destination(ObjectOf(object))); });
}
QOX_Exception QOX_DestinationCopy(QOX_Destination destination, QOX_Destination* result) {
  return Guard([&] { *result = destination; });
}
QOX_Exception QOX_DestinationIsValid(QOX_Destination destination, bool* result) {
  return Guard([&] { *result = Place(destination).IsValid(); });
}
QOX_Exception QOX_DestinationGetFitType(QOX_Destination destination, QOX_DestinationFitType* result) {
  return Guard([&] { *result = static_cast<QOX_DestinationFitType>(Place(destination).GetFitType()); });
}
QOX_Exception QOX_DestinationGetPage(QOX_Destination destination, QOX_Page* result) {
  return Guard([&] { *result = Lend(Place(destination).GetPage()); });
}
QOX_Exception QOX_DestinationSetPage(QOX_Destination destination, QOX_Page page) {
  return Guard([&] { Place(destination).SetPage(ObjectOf(page)); });
}
QOX_Exception QOX_DestinationGetSDFObj(QOX_Destination destination, QOX_Obj* result) {
  return Guard([&] { *result = destination; });
}
QOX_Exception QOX_DestinationGetExplicitDestObj(QOX_Destination destination, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Place(destination).GetExplicitDestObj()); });
}

#include "lumosa/QOX_ViewChangeCollection.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "pdf/field/ViewChangeCollection.h"

using namespace qox::api;
using qox::PDF::ViewChangeCollection;

QOX_Exception QOX_ViewChangeCollectionCreate(QOX_ViewChangeCollection* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_ViewChangeCollection>(new ViewChangeCollection); });
}
QOX_Exception QOX_ViewChangeCollectionAssign(QOX_ViewChangeCollection left, QOX_ViewChangeCollection right) {
  return Guard([&] { Unwrap<ViewChangeCollection>(left) = Unwrap<ViewChangeCollection>(right); });
}
QOX_Exception QOX_ViewChangeCollectionDestroy(QOX_ViewChangeCollection changes) {
  return Guard([&] { Take<ViewChangeCollection>(changes); });
}

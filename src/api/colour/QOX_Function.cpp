/*
 * Wraps PDF functions as heap handles that C callers make from an object, ask for their sizes and
 * evaluate. QOX_FunctionDestroy ends a handle, including one that came from a colour space's tint
 * function.
 */
#include "lumosa/QOX_Function.h"

#include "api/colour/Colour.h"
#include "api/frame/Frame.h"
#include "api/frame/SameValues.h"

using namespace qox;
using namespace qox::api;

// QOX_FunctionGetType returns the library's number as it is, so this constant has to match.
static_assert(SameValues({QOX_FunctionIdentity}, {PDF::FunctionImpl::e_identity}));

namespace {

PDF::Function& Func(QOX_Function handle) { return Unwrap<PDF::Function>(handle); }

}  // namespace

QOX_Exception QOX_FunctionCreate(QOX_Obj object, QOX_Function* result) {
  return Guard([&] { *result = NewHandle(PDF::Function(ObjectOf(object))); });
}
QOX_Exception QOX_FunctionAssign(QOX_Function left, QOX_Function right) {
  return Guard([&] { Func(left) = Func(right); });
}
QOX_Exception QOX_FunctionDestroy(QOX_Function function) {
  return Guard([&] { Take<PDF::Function>(function); });
}
QOX_Exception QOX_FunctionGetType(QOX_Function function, int32_t* result) {
  return Guard([&] { *result = Func(function).GetType(); });
}
QOX_Exception QOX_FunctionGetInputCardinality(QOX_Function function, uint32_t* result) {
  return Guard([&] { *result = Func(function).GetInputCardinality(); });
}
QOX_Exception QOX_FunctionGetOutputCardinality(QOX_Function function, uint32_t* result) {
  return Guard([&] { *result = Func(function).GetOutputCardinality(); });
}
// Neither array's length is passed, so size them by the two cardinalities: a function from 1 input
// to 4 outputs needs one double to read and room for four to write.
QOX_Exception QOX_FunctionEval(QOX_Function function, const double* inputs, double* outputs) {
  return Guard([&] { Func(function).Eval(&Unwrap<const double>(inputs), outputs); });
}
QOX_Exception QOX_FunctionGetSDFObj(QOX_Function function, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Func(function).GetSDFObj()); });
}

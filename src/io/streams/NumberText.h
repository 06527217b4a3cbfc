// The text form of real numbers in everything that the library writes, and the reader of number text.
// Clients can replace them, for the whole process. No locale changes them.
#pragma once

#include <string>

namespace qox::Filters {

// The writer returns the text, which lies somewhere in `buffer`, or null when it does not fit.
using NumberWriteProc = const char* (*)(double value, char* buffer, int buffer_size);
using NumberReadProc = bool (*)(const char* text, double* result);

const char* DefaultNumberWriteProc(double value, char* buffer, int buffer_size);
bool DefaultNumberReadProc(const char* text, double* result);

void SetNumberWriteProc(NumberWriteProc proc) noexcept;  // null: the default
void SetNumberReadProc(NumberReadProc proc) noexcept;
NumberWriteProc GetNumberWriteProc() noexcept;
NumberReadProc GetNumberReadProc() noexcept;

std::string GetNumberText(double value);  // an error for what is no number

}  // namespace qox::Filters

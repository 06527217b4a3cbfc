// Readers of whole files, for the stages of FilterChain.h, which also write what they have read.
#pragma once

#include <string>

void ConvertToPages(const std::string& file);  // office files, messages and pictures, by their content
void ReadXps(const std::string& file);
void DrawSvg(const std::string& file);
void ReadPicture(const std::string& file);  // all its pixels
void UseFont(const std::string& file);

void WritePages(const std::string& pdf);  // as files of all other kinds
void EditPages(const std::string& pdf);   // text is replaced and translated

// On a page of a few lines
void RunEditingCommands(const std::string& xml);
void TranslatePage(const std::string& xliff);

void UseOptions(const std::string& json);            // of conversions
void EvaluateFormulas(const std::string& formulas);  // one a line

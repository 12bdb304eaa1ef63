// Formats of a company, as the keywords of a legacy standard describe them. Further keywords may follow, each on a
// line.
#pragma once

#include <string>

enum FormatUnit : int { Millimetres = 1, Inches = 2 };

inline std::string DescribeNumbers(const std::string& name, FormatUnit unit, const std::string& more = "") {
  return "BEGIN_NUMERICAL_DISPLAY\nNDName," + name + "\nNDType,1\nNDUnit," + std::to_string(unit) +
         "\nNDFact,1\nNDGlobFact,1\nNDFact_1,1\n" + more + "END_NUMERICAL_DISPLAY\n";
}

inline std::string DescribeTolerance(const std::string& name, int layout, const std::string& more = "") {
  return "BEGIN_TOLERANCE\nTolName," + name + "\nTolType," + std::to_string(layout) + "\n" + more + "END_TOLERANCE\n";
}

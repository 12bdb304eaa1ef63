// The public table of ISO fits, in micrometres.
#include <algorithm>
#include <charconv>
#include <cstring>
#include <iterator>
#include <optional>
#include <string>
#include <string_view>

#include "host/drawing/toolboxes.h"

namespace {

constexpr int RangeCount = 13;
constexpr double SmallestSize = 1;
constexpr double RangeEnds[RangeCount] = {3, 6, 10, 18, 30, 50, 80, 120, 180, 250, 315, 400, 500};  // mm, included

constexpr int FirstGrade = 5;
constexpr int Widths[][RangeCount] = {
    {4, 5, 6, 8, 9, 11, 13, 15, 18, 20, 23, 25, 27},                 // 5
    {6, 8, 9, 11, 13, 16, 19, 22, 25, 29, 32, 36, 40},               // 6
    {10, 12, 15, 18, 21, 25, 30, 35, 40, 46, 52, 57, 63},            // 7
    {14, 18, 22, 27, 33, 39, 46, 54, 63, 72, 81, 89, 97},            // 8
    {25, 30, 36, 43, 52, 62, 74, 87, 100, 115, 130, 140, 155},       // 9
    {40, 48, 58, 70, 84, 100, 120, 140, 160, 185, 210, 230, 250},    // 10
    {60, 75, 90, 110, 130, 160, 190, 220, 250, 290, 320, 360, 400},  // 11
};
constexpr int LastGrade = FirstGrade + static_cast<int>(std::size(Widths)) - 1;

// How far the tolerance zone is from the nominal size: its nearer limit.
struct Position {
  char letter;
  bool isAbove;  // else it lies below
  int distances[RangeCount];
};
constexpr Position Positions[] = {
    {'H', true, {}},
    {'f', false, {6, 10, 13, 16, 20, 25, 30, 36, 43, 50, 56, 62, 68}},
    {'g', false, {2, 4, 5, 6, 7, 9, 10, 12, 14, 15, 17, 18, 20}},
    {'h', false, {}},
    {'k', true, {0, 1, 1, 1, 2, 2, 2, 3, 3, 4, 4, 4, 5}},  // up to grade 7, then 0
    {'n', true, {4, 8, 10, 12, 15, 17, 20, 23, 27, 31, 34, 37, 40}},
    {'p', true, {6, 12, 15, 18, 22, 26, 32, 37, 43, 50, 56, 62, 68}},
};
constexpr int LastGradeOfShiftedK = 7;

struct Fit {
  const Position* position;
  int grade;
};

std::string_view GetText(const char* fit) {
  constexpr std::size_t Length = 4;
  const std::string_view text(fit ? fit : "", fit ? strnlen(fit, Length) : 0);
  return text.substr(0, text.find_last_not_of(' ') + 1);
}

std::optional<Fit> ReadFit(const char* fit) {
  const std::string_view text = GetText(fit);
  if (text.size() < 2) return std::nullopt;
  const auto position = std::find_if(std::begin(Positions), std::end(Positions),
                                     [&text](const Position& row) { return row.letter == text.front(); });
  int grade = 0;
  const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), grade);
  const bool isNumber = error == std::errc() && end == text.data() + text.size();
  if (position == std::end(Positions) || !isNumber || grade < FirstGrade || grade > LastGrade) return std::nullopt;
  return Fit{position, grade};
}

}  // namespace

HRESULT QORDrwToleranceServices::ConvertTolerance(double millimetres, const char* fit, const char*, double& upper,
                                                  double& lower) {
  const std::optional<Fit> found = ReadFit(fit);
  if (!found || !(millimetres >= SmallestSize) || millimetres > RangeEnds[RangeCount - 1]) return E_FAIL;
  const auto range = std::lower_bound(std::begin(RangeEnds), std::end(RangeEnds), millimetres) - std::begin(RangeEnds);
  const Position& position = *found->position;
  const bool isUnshifted = position.letter == 'k' && found->grade > LastGradeOfShiftedK;
  const int distance = isUnshifted ? 0 : position.distances[range];
  const int width = Widths[found->grade - FirstGrade][range];
  constexpr double MicrometresInMillimetre = 1000;
  upper = (position.isAbove ? distance + width : -distance) / MicrometresInMillimetre;
  lower = (position.isAbove ? distance : -distance - width) / MicrometresInMillimetre;
  return S_OK;
}

HRESULT QORDrwToleranceServices::CheckAlphaTolerance(const char* fit) {
  // One or two letters, holes in capitals, and a grade.
  constexpr std::string_view letters = " a b c cd d e ef f fg g h j js k m n p r s t u v x y z za zb zc ",
                             grades = " 01 0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 ";
  const std::string text(GetText(fit));
  const std::size_t length = std::min(text.find_first_of("0123456789"), text.size());
  const auto isOneOf = [](std::string_view list, const std::string& word) {
    return !word.empty() && list.find(" " + word + " ") != list.npos;
  };
  std::string letter = text.substr(0, length);
  const bool isHole = std::ranges::all_of(letter, [](char c) { return c >= 'A' && c <= 'Z'; });
  if (isHole)
    for (char& c : letter) c += 'a' - 'A';
  return isOneOf(letters, letter) && isOneOf(grades, text.substr(length)) ? S_OK : E_FAIL;
}

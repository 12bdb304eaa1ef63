// The public table of ISO fits, in micrometres.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>
#include <optional>
#include <string>
#include <string_view>

#include "host/drawing/toolboxes.h"

namespace {

// Sizes in millimetres; GetLimits refuses smaller ones.
constexpr double SmallestSize = 1;
constexpr int RangeCount = 13, FineRangeCount = 25;
// Each end belongs to the range that it closes: 30 is in the fifth range (index 4), 30.5 in the
// sixth.
constexpr double RangeEnds[RangeCount] = {3, 6, 10, 18, 30, 50, 80, 120, 180, 250, 315, 400, 500};  // mm, included
constexpr double FineRangeEnds[FineRangeCount] = {3,   6,   10,  14,  18,  24,  30,  40,  50,  65,  80,  100, 120,
                                                  140, 160, 180, 200, 225, 250, 280, 315, 355, 400, 450, 500};

// Grade g is in row g - FirstWidth of Widths. Holes of grade 5 read the row of grade 4 too, which
// is why that row must stay although grade 4 itself is refused.
constexpr int FirstWidth = 4;  // of no fit here, but holes of the next grade need it
constexpr int Widths[][RangeCount] = {
    {3, 4, 4, 5, 6, 7, 8, 10, 12, 14, 16, 18, 20},                                // 4
    {4, 5, 6, 8, 9, 11, 13, 15, 18, 20, 23, 25, 27},                              // 5
    {6, 8, 9, 11, 13, 16, 19, 22, 25, 29, 32, 36, 40},                            // 6
    {10, 12, 15, 18, 21, 25, 30, 35, 40, 46, 52, 57, 63},                         // 7
    {14, 18, 22, 27, 33, 39, 46, 54, 63, 72, 81, 89, 97},                         // 8
    {25, 30, 36, 43, 52, 62, 74, 87, 100, 115, 130, 140, 155},                    // 9
    {40, 48, 58, 70, 84, 100, 120, 140, 160, 185, 210, 230, 250},                 // 10
    {60, 75, 90, 110, 130, 160, 190, 220, 250, 290, 320, 360, 400},               // 11
    {100, 120, 150, 180, 210, 250, 300, 350, 400, 460, 520, 570, 630},            // 12
    {140, 180, 220, 270, 330, 390, 460, 540, 630, 720, 810, 890, 970},            // 13
    {250, 300, 360, 430, 520, 620, 740, 870, 1000, 1150, 1300, 1400, 1550},       // 14
    {400, 480, 580, 700, 840, 1000, 1200, 1400, 1600, 1850, 2100, 2300, 2500},    // 15
    {600, 750, 900, 1100, 1300, 1600, 1900, 2200, 2500, 2900, 3200, 3600, 4000},  // 16
};
// With thirteen rows this gives 5 to 16, so another row at the end of Widths admits another grade
// by itself.
constexpr int FirstGrade = FirstWidth + 1, LastGrade = FirstWidth + static_cast<int>(std::size(Widths)) - 1;

// How far the tolerance zone of a shaft is from the nominal size: its nearer limit, below up to h and above behind it.
template <int Count>
struct Position {
  std::string_view letter;
  int distances[Count];
};
// The zeros of h and k are real distances here, so None must not be looked for in this table.
constexpr Position<RangeCount> Positions[] = {
    {"d", {20, 30, 40, 50, 65, 80, 100, 120, 145, 170, 190, 210, 230}},
    {"e", {14, 20, 25, 32, 40, 50, 60, 72, 85, 100, 110, 125, 135}},
    {"f", {6, 10, 13, 16, 20, 25, 30, 36, 43, 50, 56, 62, 68}},
    {"g", {2, 4, 5, 6, 7, 9, 10, 12, 14, 15, 17, 18, 20}},
    {"h", {}},
    {"k", {0, 1, 1, 1, 2, 2, 2, 3, 3, 4, 4, 4, 5}},  // up to grade 7, then 0
    {"m", {2, 4, 6, 7, 8, 9, 11, 13, 15, 17, 20, 21, 23}},
    {"n", {4, 8, 10, 12, 15, 17, 20, 23, 27, 31, 34, 37, 40}},
    {"p", {6, 12, 15, 18, 22, 26, 32, 37, 43, 50, 56, 62, 68}},
};
// Zero can serve as the mark because no letter of FinePositions has a real distance of 0.
constexpr int None = 0;  // there is no such fit of these sizes
// Columns follow FineRangeEnds, not RangeEnds, so an index into one kind of table must not be used
// for the other.
constexpr Position<FineRangeCount> FinePositions[] = {
    {"a", {270, 270, 280, 290, 290, 300, 300, 310,  320,  340,  360,  380, 410,
           460, 520, 580, 660, 740, 820, 920, 1050, 1200, 1350, 1500, 1650}},
    {"b", {140, 140, 150, 150, 150, 160, 160, 170, 180, 190, 200, 220, 240,
           260, 280, 310, 340, 380, 420, 480, 540, 600, 680, 760, 840}},
    {"c", {60,  70,  80,  95,  95,  110, 110, 120, 130, 140, 150, 170, 180,
           200, 210, 230, 240, 260, 280, 300, 330, 360, 400, 440, 480}},
    {"r", {10, 15, 19, 23, 23, 28, 28, 34, 34, 41, 43, 51, 54, 63, 65, 68, 77, 80, 84, 94, 98, 108, 114, 126, 132}},
    {"s",
     {14, 19, 23, 28, 28, 35, 35, 43, 43, 53, 59, 71, 79, 92, 100, 108, 122, 130, 140, 158, 170, 190, 208, 232, 252}},
    {"t", {None, None, None, None, None, None, 41,  48,  54,  66,  75,  91, 104,
           122,  134,  146,  166,  180,  196,  218, 240, 268, 294, 330, 360}},
    {"u", {18,  23,  28,  33,  33,  41,  48,  60,  70,  87,  102, 124, 144,
           170, 190, 210, 236, 258, 284, 315, 350, 390, 435, 490, 540}},
    {"v", {None, None, None, None, 39,  47,  55,  68,  81,  102, 120, 146, 172,
           202,  228,  252,  284,  310, 340, 385, 425, 475, 530, 595, 660}},
    {"x", {20,  28,  34,  40,  45,  54,  64,  80,  97,  122, 146, 178, 210,
           248, 280, 310, 350, 385, 425, 475, 525, 590, 660, 740, 820}},
    {"y", {None, None, None, None, None, 63,  75,  94,  114, 144, 174, 214, 254,
           300,  340,  380,  425,  470,  520, 580, 650, 730, 820, 920, 1000}},
    {"z", {26,  35,  42,  50,  60,  73,  88,  112, 136, 172,  210,  258, 310,
           365, 415, 465, 520, 575, 640, 710, 790, 900, 1000, 1100, 1250}},
};

// Zones of j lie on both sides of the nominal size: how far shafts reach below it, and holes above.
constexpr struct {
  bool isHole;
  // Both grades are included, and the distances follow RangeEnds.
  int firstGrade, lastGrade, distances[RangeCount];
} ZonesOfJ[] = {
    {false, 5, 6, {2, 2, 2, 3, 4, 5, 7, 9, 11, 13, 16, 18, 20}},
    {false, 7, 7, {4, 4, 5, 6, 8, 10, 12, 15, 18, 21, 26, 28, 32}},
    {true, 6, 6, {2, 5, 5, 6, 8, 10, 13, 16, 18, 22, 25, 29, 33}},
    {true, 7, 7, {4, 6, 8, 10, 12, 14, 18, 22, 26, 30, 36, 39, 43}},
    {true, 8, 8, {6, 10, 12, 15, 20, 24, 28, 34, 41, 47, 55, 60, 66}},
};

// Finds the first end that is not below the size. Beyond the last end the result would be Count,
// outside the tables, so GetLimits refuses such sizes first.
template <int Count>
int FindRange(const double (&ends)[Count], double millimetres) {
  return static_cast<int>(std::lower_bound(std::begin(ends), std::end(ends), millimetres) - std::begin(ends));
}

// Gives nothing when the table lacks the letter, which lets GetLimits try one table after the
// other.
template <int Count, std::size_t Size>
std::optional<int> FindDistance(const Position<Count> (&positions)[Size], std::string_view letter, int range) {
  const auto found = std::ranges::find(positions, letter, &Position<Count>::letter);
  return found == std::end(positions) ? std::nullopt : std::optional(found->distances[range]);
}

struct Fit {
  std::string letter;  // small ones also of a hole
  bool isHole;
  int grade;
};

// Micrometres from the nominal size, negative below it.
struct Limits {
  double lower, upper;
};

// Behind h, holes of fine grades lie higher by what their grade is wider than the one before, so that they sit on their
// shaft as tightly as the shaft in the other's hole.
std::optional<double> GetUpperLimitOfTightHole(const Fit& fit, int range, int distance) {
  // Indices into RangeEnds: above 3 up to 6 mm, and above 250 up to 315 mm. The range is one of
  // the coarse ones even where the distance came from FinePositions.
  constexpr int from3To6 = 1, from250To315 = 10;
  const bool isTransition = fit.letter == "k" || fit.letter == "m" || fit.letter == "n";
  const int* const width = Widths[fit.grade - FirstWidth];
  if (fit.grade <= (isTransition ? 8 : 7)) {
    // The rule below would give 32 - 23 - 20 = -11 here.
    if (fit.letter == "m" && fit.grade == 6 && range == from250To315) return -9;  // the one exception of the table
    // P7 at 25 mm: grade 7 is 21 wide and grade 6 is 13, so the hole is raised by 8; with the
    // distance 22 its upper limit is 8 - 22 = -14. Up to 3 mm nothing is added.
    return range < from3To6 ? -distance : width[range] - Widths[fit.grade - FirstWidth - 1][range] - distance;
  }
  if (fit.letter == "k") return std::nullopt;
  // In the coarser grades the zone is no longer raised: P9 at 25 mm ends at -22. N9 ends at 0
  // there, but at -4 up to 3 mm.
  return fit.letter == "n" && range >= from3To6 ? 0 : -distance;
}

// The table gives one limit and the width the other. At 25 mm the shaft j6 reaches from -4 to 13 -
// 4 = 9, the hole J7 from 12 - 21 = -9 to 12. Grades without a row, such as j8, have no limits.
std::optional<Limits> GetLimitsOfJ(const Fit& fit, int range, double width) {
  for (const auto& [isHole, firstGrade, lastGrade, distances] : ZonesOfJ) {
    if (isHole != fit.isHole || fit.grade < firstGrade || fit.grade > lastGrade) continue;
    const double distance = distances[range];
    return isHole ? Limits{distance - width, distance} : Limits{-distance, width - distance};
  }
  return std::nullopt;
}

std::optional<Limits> GetLimits(const Fit& fit, double millimetres) {
  // Written as a negation so that a size that is not a number is refused too.
  if (!(millimetres >= SmallestSize) || millimetres > RangeEnds[RangeCount - 1]) return std::nullopt;
  if (fit.grade < FirstGrade || fit.grade > LastGrade) return std::nullopt;
  const int range = FindRange(RangeEnds, millimetres);
  const double width = Widths[fit.grade - FirstWidth][range];
  // Centred on the nominal size, for holes and shafts alike: js7 at 25 mm is 10.5 to each side.
  if (fit.letter == "js") return Limits{-width / 2, width / 2};
  if (fit.letter == "j") return GetLimitsOfJ(fit, range, width);

  std::optional<int> distance = FindDistance(Positions, fit.letter, range);
  if (!distance) {
    distance = FindDistance(FinePositions, fit.letter, FindRange(FineRangeEnds, millimetres));
    // Refuses sizes marked None, and also letters that ReadFit knows but neither table has, such
    // as cd or za.
    if (!distance || distance == None) return std::nullopt;
  }
  // Compares in alphabetical order; j and js have already been dealt with. At 25 mm g6 has the
  // distance 7 and the width 13, so it lies from -20 to -7, while G6 lies from 7 to 20. Adding to
  // 0.0 makes a double of the integer, since braces don't allow that conversion unasked.
  if (fit.letter <= "h")
    return fit.isHole ? Limits{0.0 + *distance, *distance + width} : Limits{-*distance - width, 0.0 - *distance};
  // Must come before k is set to 0 below: K8 still needs the distance from the table, and gets 33
  // - 21 - 2 = 10 as its upper limit at 25 mm.
  if (fit.isHole) {
    const std::optional<double> upper = GetUpperLimitOfTightHole(fit, range, *distance);
    return upper ? std::optional(Limits{*upper - width, *upper}) : std::nullopt;
  }
  constexpr int lastGradeOfShiftedK = 7;
  if (fit.letter == "k" && fit.grade > lastGradeOfShiftedK) distance = 0;
  return Limits{0.0 + *distance, *distance + width};
}

// One or two letters, holes in capitals, and a grade.
std::optional<Fit> ReadFit(const char* fit) {
  // The spaces at both ends let each entry be found as a whole word between spaces, the first and
  // last included.
  constexpr std::string_view letters = " a b c cd d e ef f fg g h j js k m n p r s t u v x y z za zb zc ",
                             grades = " 01 0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 ";
  std::string text = fit ? fit : "";
  // When there is nothing but spaces, npos + 1 wraps to 0 and the text becomes empty.
  text.resize(text.find_last_not_of(' ') + 1);  // it may be padded
  // Without a digit the whole text is the letter; the grade is then empty and refused below.
  const std::size_t length = std::min(text.find_first_of("0123456789"), text.size());
  const auto isOneOf = [](std::string_view list, const std::string& word) {
    // A word with a space inside is refused first, or "a b" would be found as two neighbouring
    // entries.
    return !word.empty() && word.find(' ') == word.npos && list.find(" " + word + " ") != list.npos;
  };
  std::string letter = text.substr(0, length);
  const std::string grade = text.substr(length);
  // True for no letters as well, but isOneOf refuses those. Mixed capitals, as in "Js7", count as
  // a shaft, stay as they are and are not found in the list.
  const bool isHole = std::ranges::all_of(letter, [](char c) { return c >= 'A' && c <= 'Z'; });
  if (isHole)
    for (char& c : letter) c += 'a' - 'A';
  if (!isOneOf(letters, letter) || !isOneOf(grades, grade)) return std::nullopt;
  constexpr int finest = -1;  // 01, before 0
  int number = finest;
  // Read as a number, "01" would become 1 and be taken for another grade.
  if (grade != "01") std::from_chars(grade.data(), grade.data() + grade.size(), number);
  return Fit{letter, isHole, number};
}

}  // namespace

// The limits come out in millimetres: "H7" at 25 gives 0.021 and 0. On E_FAIL both outputs keep
// their values.
HRESULT QORDrwToleranceServices::ConvertTolerance(double millimetres, const char* fit, const char*, double& upper,
                                                  double& lower) {
  const std::optional<Fit> read = ReadFit(fit);
  // Most sizes of drawings end a range, and what is measured is only nearly that large.
  constexpr double NanometresInMillimetre = 1e6;
  // A size of 30.0000000001 becomes 30 and stays in the range up to 30, where H7 is 21 wide;
  // unrounded it would get the 25 of the next range.
  const double size = std::round(millimetres * NanometresInMillimetre) / NanometresInMillimetre;
  const std::optional<Limits> limits = read ? GetLimits(*read, size) : std::nullopt;
  if (!limits) return E_FAIL;
  constexpr double MicrometresInMillimetre = 1000;
  upper = limits->upper / MicrometresInMillimetre;
  lower = limits->lower / MicrometresInMillimetre;
  return S_OK;
}

// Checks the spelling alone. A fit such as "H18" passes here, though ConvertTolerance has no
// limits for it at any size.
HRESULT QORDrwToleranceServices::CheckAlphaTolerance(const char* fit) { return ReadFit(fit) ? S_OK : E_FAIL; }

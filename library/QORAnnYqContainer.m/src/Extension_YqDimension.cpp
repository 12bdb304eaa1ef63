/*
 * Answers calls on a drafting dimension by forwarding them to the legacy dimension behind the
 * extended object. Apart from the two view transform methods, which work on the current display,
 * the methods fetch that dimension anew through GetDimension and have to cope with null. Setters
 * then do nothing, while getters give zero, false or a failure code; some clear their outputs
 * first and others leave them as passed in. Where a caller hands over values for two extension
 * lines, ExtensionLineOrder decides which line takes which, and SetLineSettings, SetLineValues and
 * GetExtensionLineNumbers have to agree on that rule.
 */
#include "library/QORAnnYqContainer.m/LocalInterfaces/Extension_YqDimension.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"
#include "host/legacy/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/YqDimensionRecords.h"

QOR_BOA(Extension_YqDimension, QORIYqDimension)

LegacyDimension* Extension_YqDimension::GetDimension() {
  // An element number that isn't above 0 counts as no dimension, so callers have one null test for
  // both cases.
  TrivexEntity* entity = GetTrivexEntity(GetImpl());
  if (AnnMissing(entity)) return nullptr;
  return AnnFails(entity->GetJele() > 0) ? nullptr : entity->AsDimension();
}

int Extension_YqDimension::GetElementNumber() {
  const LegacyDimension* dimension = GetDimension();
  // 0 can stand for no dimension because GetDimension accepts only numbers above 0.
  return dimension ? dimension->GetJele() : 0;
}

void Extension_YqDimension::SetExtensionLineMode(int side) {
  if (LegacyDimension* dimension = GetDimension()) dimension->SetFunnel(side, true);
}

// Asked for when a false value is to stand instead of the measured one; funnels stay.
void Extension_YqDimension::ResetExtensionLineMode(int) {
  if (LegacyDimension* dimension = GetDimension()) dimension->ShowFalseValue();
}

void Extension_YqDimension::GetDimensionData(YqDimensionData& data) {
  // Cleared first, so that a caller without a dimension gets empty data and not what an earlier
  // call left there.
  data = {};
  if (const LegacyDimension* dimension = GetDimension()) dimension->Placement(data);
}

bool Extension_YqDimension::Isolate(YqDimHead& head, YqDimSel& selection, YqDimVal& value, YqDimGeo& geometry,
                                    YqDimVisu& visualisation) {
  const LegacyDimension* dimension = GetDimension();
  // The five records are filled only when there is a dimension; on false they are still as the
  // caller passed them.
  if (dimension) dimension->Records(head, selection, value, geometry, visualisation);
  return dimension;
}

// --------------------------------------------------------------------------------------------------- The value's place

int Extension_YqDimension::GetControlPoints(QORMathPoint2D& p1, QORMathPoint2D& p2, QORMathPoint2D& p3, double& length,
                                            bool& flag, int& side) {
  const LegacyDimension* dimension = GetDimension();
  // Becomes 1 or 0. Without a dimension the call is skipped and the output arguments keep their
  // values.
  return dimension && dimension->OverrunGeometry(p1, p2, p3, length, flag, side);
}

void Extension_YqDimension::SetValueCodes(double length, int first, int second) {
  if (LegacyDimension* dimension = GetDimension()) dimension->SetOverrun(length, first, second);
}

void Extension_YqDimension::SetCIValue(int value) {
  if (LegacyDimension* dimension = GetDimension()) dimension->SetValueSide(value);
}

int Extension_YqDimension::GetCIValue() {
  const LegacyDimension* dimension = GetDimension();
  return dimension ? dimension->ValueSide() : 0;
}

// What is too small to be meant, or fixed by the standard, stays as it is drawn.
void Extension_YqDimension::SetTextPosition(int, double along, double across) {
  // The absolute value is compared, so a shift to either side counts. Only the place along the
  // line can be dropped this way; across is passed on in both cases.
  const bool isMeant = std::abs(along) >= GetDrwTolerance(DrwLength);
  if (LegacyDimension* dimension = GetDimension())
    dimension->SetPlacement(isMeant ? std::optional(along) : std::nullopt, across);
}

void Extension_YqDimension::GetTextPosition(int, QORMathPoint2D& position, int mode) {
  // The origin is the answer when there is no dimension.
  position = {};
  const LegacyDimension* const dimension = GetDimension();
  if (!dimension) return;
  QORMathPoint2D box[4];
  if (mode == 0) {
    dimension->Box(box);
  } else {
    // For a mode other than 0 the caller wants the place that the value would have without a
    // placement of its own. That is worked out on a copy, since ResetPlacement on the dimension
    // itself would move the drawn value.
    LegacyDimension usual = *dimension;  // who asks moves nothing
    usual.ResetPlacement();
    usual.Box(box);
  }
  // Corners 0 and 2 lie opposite each other, so half way between them is the centre, also for a
  // turned box. With (0, 4) and (10, 0) it is (5, 2).
  position = box[0] + (box[2] - box[0]) / 2;
}

void Extension_YqDimension::ResetTextPosition(int) {
  if (LegacyDimension* dimension = GetDimension()) dimension->ResetPlacement();
}

// --------------------------------------------------------------------------------------------------------------- Lines

void Extension_YqDimension::ModifyFromDescription(QORAnnDescription& description) {
  LegacyDimension* dimension = GetDimension();
  if (!dimension) return;
  const YqDimensionRecords records(description);
  // Nothing is returned to the caller, so a refusal by SetPoints shows only through this check.
  // The records object has to live until the call is over, as its members are the arguments.
  AnnFails(dimension->SetPoints(records.head, records.selection, records.value, records.geometry) == S_OK);
}

void Extension_YqDimension::SetLineSetting(int line, int value) {
  if (LegacyDimension* dimension = GetDimension()) dimension->SetSymbol(line, value);
}

void Extension_YqDimension::SetLineSettings(int first, int second, int version) {
  LegacyDimension* dimension = GetDimension();
  if (!dimension) return;
  int numbers[2], selected[2];
  // Gives the line numbers in order and, for each, whether it was selected. With a single line
  // only the first entry of numbers is used below.
  dimension->ExtensionLineOrder(numbers, selected);
  if (dimension->ExtensionLineCount() == 1) {
    // A single line takes the first symbol. Only for versions before SinceFirstSymbols does a half
    // line take the second one, so both conditions are needed to keep older callers' results.
    const bool takesSecond = version < SinceFirstSymbols && dimension->LineMode() == LegacyHalfLine;
    dimension->SetSymbol(numbers[0], takesSecond ? second : first);
    return;
  }
  if (!selected[0]) std::swap(numbers[0], numbers[1]);
  dimension->SetSymbol(numbers[0], first);
  dimension->SetSymbol(numbers[1], second);
}

void Extension_YqDimension::SetLineValues(double a, double b, double c, double d) {
  LegacyDimension* dimension = GetDimension();
  if (!dimension) return;
  int numbers[2], selected[2];
  dimension->ExtensionLineOrder(numbers, selected);
  const bool isSingle = dimension->ExtensionLineCount() == 1;
  // The same pairing as in SetLineSettings, except that a half line takes the second pair whatever
  // the version. Here the values are swapped and not the numbers, which leaves numbers[0] as the
  // one to write for a single line.
  const bool isSwapped = isSingle ? dimension->LineMode() == LegacyHalfLine : !selected[0];
  if (isSwapped) {
    std::swap(a, c);
    std::swap(b, d);
  }
  // For a half line called with 1, 2, 3, 4 the swap has put 3 and 4 in front, so the line gets
  // these and 1 and 2 are dropped.
  dimension->SetExtensionLine(numbers[0], a, b);
  if (!isSingle) dimension->SetExtensionLine(numbers[1], c, d);
}

void Extension_YqDimension::GetExtensionLineNumbers(int& first, int& second) {
  // 1 and 2 are also the answer when there is no dimension.
  first = 1;
  second = 2;
  const LegacyDimension* dimension = GetDimension();
  if (!dimension) return;
  int numbers[2], selected[2];
  dimension->ExtensionLineOrder(numbers, selected);
  if (dimension->ExtensionLineCount() == 1) {
    // A single line is reported as second, with -1 marking that there is no first. Two lines give
    // 1, 2, or 2, 1 when the first in order isn't selected.
    first = -1;
    second = numbers[0];
  } else if (!selected[0]) {
    std::swap(first, second);
  }
}

void Extension_YqDimension::GetExtensionLineGeometry(QORMathPoint2D& p1, int& flag1, int& line1, QORMathPoint2D& p2,
                                                     int& flag2, int& line2, int& curveFlag, QORMathPoint2D& p3) {
  const LegacyDimension* dimension = GetDimension();
  if (!dimension) return;
  QORMathPoint2D centre;
  // The flag is 1 for an arc and 0 otherwise. Only an arc has a centre to report, so p3 keeps the
  // caller's value for other lines.
  curveFlag = dimension->LineGeometry(p1, p2, centre) == LegacyDimensionItem::ArcPiece;
  if (curveFlag) p3 = centre;
  LegacyExtensionLine lines[2];
  for (int k = 1; k <= dimension->ExtensionLineCount(); ++k) {
    LegacyExtensionLine line;
    dimension->ExtensionLine(k, line);
    lines[line.number - 1] = line;
  }
  flag1 = lines[0].shown;
  line1 = lines[0].number;
  flag2 = lines[1].shown;
  line2 = lines[1].number;
}

void Extension_YqDimension::GetExtensionLines(int&, int& curveFlag, QORMathPoint2D& a1, QORMathPoint2D& b1, int& type1,
                                              int& state1, QORMathPoint2D& a2, QORMathPoint2D& b2, int& type2,
                                              int& state2) {
  // Set before the test for a dimension, so the curve flag is defined in any case. The first
  // argument is unnamed and isn't touched.
  curveFlag = 0;
  const LegacyDimension* dimension = GetDimension();
  if (!dimension) return;
  QORMathPoint2D start, end, centre;
  curveFlag = dimension->LineGeometry(start, end, centre) == LegacyDimensionItem::ArcPiece;
  LegacyExtensionLine line;
  // Unlike GetExtensionLineGeometry, this goes by position: output 1 is the first line there is,
  // and state1 tells its number. The outputs of a line that can't be read stay as they were.
  if (dimension->ExtensionLine(1, line) == S_OK)
    a1 = line.foot, b1 = line.end, type1 = line.shown, state1 = line.number;
  if (dimension->ExtensionLine(2, line) == S_OK)
    a2 = line.foot, b2 = line.end, type2 = line.shown, state2 = line.number;
}

bool Extension_YqDimension::IsExtensionLineShown(int side) {
  const LegacyDimension* dimension = GetDimension();
  LegacyExtensionLine line;
  // Runs until ExtensionLine fails, which ends the search after the last line. A side without a
  // line counts as not shown.
  for (int k = 1; dimension && dimension->ExtensionLine(k, line) == S_OK; ++k)
    if (line.number == side) return line.shown == LegacyShown;
  return false;
}

void Extension_YqDimension::SetGaps(int count1, const double* list1, int count2, const double* list2) {
  LegacyDimension* dimension = GetDimension();
  if (!dimension) return;
  const auto set = [&](int line, int count, const double* list) {
    // A count of 0 or a null list leaves the gaps of that line alone; it doesn't remove them.
    if (count <= 0 || !list) return;
    std::vector<QORMathPoint2D> ends;
    // A gap is two points of two reals, so the list must hold four reals for each gap. With a
    // count of 1 the points are read at list and list + 2, with a count of 2 also at list + 4 and
    // list + 6.
    for (int i = 0; i < 2 * count; ++i) ends.emplace_back(list + 2 * i);
    dimension->SetInterruptions(line, ends);
  };
  set(1, count1, list1);
  set(2, count2, list2);
}

// -------------------------------------------------------------------------------------------------- Texts and settings

HRESULT Extension_YqDimension::SetText(QORUnicodeString text, int position) {
  LegacyDimension* dimension = GetDimension();
  if (!dimension) return E_UNEXPECTED;
  // An empty text is replaced by one blank, so SetText gets a length of 1 and not 0. The length
  // counts bytes of the converted text, not characters.
  const std::string_view bytes = text == "" ? " " : text.ConvertToChar();
  return dimension->SetText(position, bytes.data(), static_cast<int>(bytes.size()));
}

void Extension_YqDimension::GetBox(QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight, QORMathPoint2D& upperLeft,
                                   QORMathPoint2D& upperRight) {
  QORMathPoint2D q[4];
  if (const LegacyDimension* dimension = GetDimension()) dimension->Box(q);
  // The legacy box runs from upper left over upper right and lower right to lower left. Without a
  // dimension all four corners are (0, 0).
  lowerLeft = q[3];
  lowerRight = q[2];
  upperLeft = q[0];
  upperRight = q[1];
}

HRESULT Extension_YqDimension::SetElementParameter(const QORDrwYqStdParam& parameter, const int values[4]) {
  // Checked before the dimension is looked up, so wrong values give E_INVALIDARG even when there
  // is none. 1, 2, 2, 1 passes; 0, 1, 1, 1 is refused as a whole and nothing is written.
  if (!std::all_of(values, values + 4, [](int value) { return value == 1 || value == 2; })) return E_INVALIDARG;
  LegacyDimension* dimension = GetDimension();
  return dimension ? dimension->SetParameter(parameter.name, 4, values) : E_FAIL;
}

HRESULT Extension_YqDimension::ResetSymbolChoice() {
  LegacyDimension* dimension = GetDimension();
  const int none = 0;
  // Writes a single 0. The parameter name is filled up with blanks to eight characters.
  return dimension ? dimension->SetParameter("SCHSYM  ", 1, &none) : E_FAIL;
}

void Extension_YqDimension::GetViewTransform(double& scale, double& radians) {
  scale = LegacyDisplay::Current().scale;
  radians = LegacyDisplay::Current().radians;
}

void Extension_YqDimension::SetViewTransform(double scale, double radians) {
  // This belongs to the current display and not to this dimension, so the change is also seen by
  // the text extension, which reads the same values. A caller who needs it for a while has to put
  // the old values back.
  LegacyDisplay::Current().scale = scale;
  LegacyDisplay::Current().radians = radians;
}

HRESULT Extension_YqDimension::ProjectPoint(const QORMathPoint2D& point, double& abscissa, QORMathPoint2D* result,
                                            QORMathVector2D* tangent) {
  const LegacyDimension* dimension = GetDimension();
  // The foot and direction go to locals first, so result and tangent are written only on success,
  // and either may be null. The abscissa is handed straight to ProjectOnLine.
  QORMathPoint2D foot;
  QORMathVector2D direction;
  if (!dimension || FAILED(dimension->ProjectOnLine(point, abscissa, foot, direction))) return E_FAIL;
  if (result) *result = foot;
  if (tangent) *tangent = direction;
  return S_OK;
}

HRESULT Extension_YqDimension::GetMiddlePoints(QORMathPoint2D& middle, QORMathVector2D& direction) {
  const LegacyDimension* dimension = GetDimension();
  if (!dimension) return E_FAIL;
  dimension->MiddleOfLine(middle, direction);
  return S_OK;
}

HRESULT Extension_YqDimension::GetValueCount(int& count) {
  const LegacyDimension* dimension = GetDimension();
  if (!dimension) return E_FAIL;
  count = dimension->ValueCount();
  // A dimension without values is a failure too, though count is then set to 0.
  return count ? S_OK : E_FAIL;
}

HRESULT Extension_YqDimension::GetElementReal(int& which, double& value) {
  const LegacyDimension* dimension = GetDimension();
  if (!dimension) return E_FAIL;
  value = dimension->Value(which);
  return S_OK;
}

HRESULT Extension_YqDimension::GetValueFormat(int item, int& format, int& factor) {
  const LegacyDimension* dimension = GetDimension();
  return dimension ? dimension->ValueFormat(item, format, factor) : E_FAIL;
}

HRESULT Extension_YqDimension::GetFontNumbers(QORRawCollint& numbers) {
  // Emptied before the test for a dimension, so a failure doesn't leave old numbers in the list.
  numbers.RemoveAll();
  const LegacyDimension* dimension = GetDimension();
  if (!dimension) return E_FAIL;
  const auto add = [&](int number) {
    // Keeps numbers above 0 and each of them once, in the order in which they are met. Values with
    // fonts 3 and 0 and texts with fonts 3 and 5 give 3, 5.
    if (number > 0 && !numbers.Locate(number)) numbers.Append(number);
  };
  for (int item = 1; item <= dimension->ValueCount(); ++item) add(dimension->ValueFont(item));
  for (int item = 1; item <= dimension->TextCount(); ++item) add(dimension->TextFont(item));
  return S_OK;
}

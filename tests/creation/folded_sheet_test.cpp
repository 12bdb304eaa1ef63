// A sheet is folded at other angles. What follows a bend turns with it, and is still the same flange.
#include <algorithm>
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

constexpr double thickness = 2;

struct Folds {
  // Outside, from the one end to the other; then inside, up to the mitres.
  std::vector<QORMathPoint2D> ListCorners() const {
    std::vector<QORMathPoint2D> corners = {{}};
    std::vector<QORMathVector2D> ways;
    double direction = 0;
    for (std::size_t i = 0; i < flanges.size(); ++i) {
      ways.emplace_back(std::cos(direction), std::sin(direction));
      corners.push_back(corners.back() + flanges[i] * ways.back());
      if (i < bends.size()) direction += bends[i] * QORDegreeToRadian;
    }
    for (std::size_t i = corners.size(); i-- > 0;) {
      const QORMathVector2D before = ways[i > 0 ? i - 1 : 0], after = ways[std::min(i, ways.size() - 1)],
                            across = QORMathVector2D(-before.y - after.y, before.x + after.x);
      corners.push_back(corners[i] + 2 * thickness / (across * across) * across);
    }
    return corners;
  }
  std::vector<double> GetProfile() const { return JoinCorners(ListCorners()); }

  std::vector<double> flanges, bends;
};

class FoldedSheet : public PartDimension {
 protected:
  static QORISpecObject_var Fold(const Folds& folds) {
    QORRawColldouble profile;
    for (const double each : folds.GetProfile()) profile.Append(each);
    return QORPartBuilder::AddPad(QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Sheet")), {}, profile, 100);
  }
  static QORDocument* DocumentOf(const QORISpecObject_var& sheet) {
    return QORILinkableObject_var(sheet)->GetDocument();
  }
};

}  // namespace

TEST_F(FoldedSheet, KeepsItsFlangesWhateverAnglesItsBendsGet) {
  const Folds drawn{{25, 60, 100, 60, 25}, {90, 90, 90, 90}};
  const std::pair<const char*, Folds> next[] = {{"one is closed", {drawn.flanges, {90, 135, 90, 90}}},
                                                {"one is opened", {drawn.flanges, {90, 90, 60, 90}}},
                                                {"all are opened", {drawn.flanges, {60, 60, 60, 60}}},
                                                {"with longer flanges", {{30, 70, 105, 65, 20}, {90, 50, 90, 45}}},
                                                {"as before", drawn}};
  for (const bool isEdited : {true, false}) {
    const QORISpecObject_var sheetMetal = Fold(drawn);
    view = sheet.Show(QORPartBuilder::GetRoot(DocumentOf(sheetMetal)), Sheet::Top());
    const std::vector<QORMathPoint2D> corners = drawn.ListCorners();
    std::vector<QORIDrwDimDimension_var> lengths, angles;
    const auto onFlange = [&](std::size_t i) { return corners[i] + 0.4 * (corners[i + 1] - corners[i]); };
    for (std::size_t i = 0; i < drawn.flanges.size(); ++i) {
      lengths.push_back(Create(DrwDimLength, {{onFlange(i)}}, onFlange(i)));
      if (i == 0) continue;
      const QORMathPoint2D first = onFlange(i - 1), second = onFlange(i);
      angles.push_back(Create(DrwDimAngle, {{first}, {second}}, first + 0.5 * (second - first)));
    }
    for (const auto& [what, folds] : next) {
      SCOPED_TRACE(testing::Message() << what << (isEdited ? ", edited" : ", in the next version"));
      if (isEdited)
        QORFields(sheetMetal).SetReals("Profile", folds.GetProfile());
      else
        EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), DocumentOf(Fold(folds))->GetDocId()), S_OK);
      for (std::size_t i = 0; i < lengths.size(); ++i) Expect(lengths[i], folds.flanges[i]);
      for (std::size_t i = 0; i < angles.size(); ++i) Expect(angles[i], QORPI - folds.bends[i] * QORDegreeToRadian);
    }
  }
}

// The constraint features, as the other sources of this folder see them.
#pragma once

#include "host/drawing/constraints.h"
#include "host/features/fields.h"
#include "host/knowledge/parameter.h"
#include "host/sketch/measure.h"

#define QOR_CONSTRAINT_TYPES "ConstraintDRW", "ConstraintDYS", "ConstraintHYB", "PrtConstraint"

struct QORCstElements {
  QORBaseUnknown_var elements[3];
  std::optional<QORMathDirection2D> direction;  // that they are measured along
};

class QORConstraintRecord {
 public:
  explicit QORConstraintRecord(const QORBaseUnknown* constraint) : fields_(constraint) {}

  static QORUnicodeString GetKindText(int kind);
  int GetKind() const { return fields_.GetInt("CstKind"); }
  QORUnicodeString GetMode() const;  // measured unless it was set
  bool IsDriving() const { return GetMode() == QORCstVal_Mode_Constrained; }

  const QORFeatureAttribute* FindElements() const;
  QORBaseUnknown_var GetElement(int index) const;       // null when empty or gone
  std::vector<QORBaseUnknown_var> GetElements() const;  // with those that are
  bool IsComplete() const;                              // none is gone

  QORUnicodeString GetAttribute(const QORUnicodeString& name) const;  // "" when it was never set
  void SetAttribute(const QORUnicodeString& name, const QORUnicodeString& value) const;

  std::vector<double> GetValues() const;                       // as stored: millimetres and degrees
  HRESULT SetValues(const std::vector<double>& values) const;  // fails when a formula drives one

  QORIView_var GetView() const;
  QORCstElements GetMeasured() const;
  QORCstGeometry GetGeometry() const;  // its elements as they are now

  // Its elements have the stored value, or the one that is given.
  bool Holds(std::optional<double> value = {}) const;
  // Where the second element lies, in radians: from the line that a distance is square to or an angle begins at,
  // against its left normal; else against the x axis. Nothing: it was never kept.
  std::optional<double> GetSide() const;
  void KeepSide(double radians) const;

  // Of a distance between a point of a part and a drawn one: the way from the first to the second, seen from where that
  // of the part was when this was last kept. Nothing: it is no such distance.
  std::optional<QORMathVector2D> FindFormerWay() const;
  void KeepSeenPlace() const;

  // Of an angle: its line that was mirrored since it was last measured or driven, 1 or 2, and 0 for none. Negative: it
  // runs the other way round since then.
  int GetMirroredLine() const { return fields_.GetInt("MirroredLine"); }
  void SetMirroredLine(int line) const {
    if (line != GetMirroredLine()) fields_.SetInt("MirroredLine", line);
  }

  std::vector<QORFeature*> ListDimensions() const;  // that show it
  bool IsFromAxis() const;  // one of them shows a radius or diameter that was measured from its axis
  // As QORIMovingByValue has it: parameters of its dimensions, and of all that is measured between what moves.
  std::vector<QORVar<QORFeature>> ListFollowing(const std::vector<QORVar<QORFeature>>& parameters) const;

  bool FollowsItself() const;  // a formula drives its value, and reads what that moves
  // What the formula reads that gives its value. Empty: there is none.
  std::vector<QORVar<QORFeature>> ListInputs() const;

  const QORFields& Fields() const { return fields_; }

 private:
  int FindPointOfPart() const;  // among its elements; negative: it is no distance from one to a drawn point
  std::vector<QOROwnParameter> ListParameters() const;
  void MakeParameters() const;

  QORFields fields_;
};

// Curves that a feature offers without making cells, as applications put them on their own features of a part.
#include <map>

#include "host/drawing/generated.h"
#include "host/drawing/project.h"
#include "host/drawing/records.h"
#include "host/features/fields.h"
#include "host/modeler/operators.h"

namespace {

class NamedCurves final : public QORFeatureData {
 public:
  // The copy has a map of its own, but its handles lead to the same curves. SetCurve therefore
  // puts another handle into the map and leaves the curve behind the old one alone.
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<NamedCurves>(*this); }
  std::map<QORUnicodeString, QORCurve_var> curves;
};

constexpr double reach = 1;  // millimetres from a pick to the curve that it means

}  // namespace

class QORFeatureCurves : public QORImplements<QORIDrwTmpGeomOnFeat> {
  QOR_CLASS(QORFeatureCurves, QORBaseUnknown, QORCodeExtension, "PrtUserFeature", "PrtThread")
 public:
  // A section gets no treatment of its own: the curve where it cuts is not looked at.
  HRESULT IdentifyGenerated(QORDftGenContext* context, const QORMathPlane& plane, const QORPCurve_var& curve,
                            const QORMathPoint2D& pick, QORUnicodeString& name) override {
    return Identify(context, plane, curve, pick, name);
  }
  HRESULT Identify(QORDftGenContext*, const QORMathPlane& plane, const QORPCurve_var&, const QORMathPoint2D& pick,
                   QORUnicodeString& name) override {
    // Starts as the limit and shrinks to the best distance so far, so one comparison serves both.
    // A curve exactly 1 mm away still counts, and of two equally near ones the later in the map's
    // order wins. On E_FAIL the name is left as it was.
    double least = reach;
    HRESULT result = E_FAIL;
    for (const auto& [each, curve] : Curves())
      for (const QORProjectedLine& line : QORProjectCurve(curve, plane)) {
        double distance = pick.DistanceTo(line.point);
        QORCrvParam foot;
        const QORMathPlane support = line.curve ? line.curve->GetSupport()->GetPlane() : QORMathPlane();
        // The distance to the line's point stands only where there is no curve. Otherwise the pick
        // is carried from the plane into space and measured against the curve; one that can't be
        // measured is passed over.
        if (line.curve && !QORCreateDistanceMin(support.EvalPoint(pick.x, pick.y), line.curve, distance, foot))
          continue;
        if (distance > least) continue;
        least = distance;
        name = each;
        result = S_OK;
      }
    return result;
  }
  HRESULT GetGeometry(const QORUnicodeString& name, const QORGeoFactory_var& factory,
                      QORBaseUnknown_var& element) override {
    // Curves gives a reference, so both calls reach the same map and their iterators may be
    // compared.
    const auto found = Curves().find(name);
    if (!factory) return E_INVALIDARG;
    const QORGeometry_var copy = found == Curves().end() ? nullptr : QORCloneManager::Copy(found->second, factory);
    if (!copy) return E_FAIL;
    element = copy;
    return S_OK;
  }
  HRESULT SetCurve(const QORUnicodeString& name, const QORCurve_var& curve) override {
    QORFeature& record = QORFields(this).Record();
    if (record.IsNull()) return E_FAIL;
    auto& curves = record.ChangeData<NamedCurves>().curves;
    if (curve)
      curves[name] = QORGeoTemporary::Create(curve, {});
    else
      curves.erase(name);
    record.Changed();
    return S_OK;
  }
  void ListNames(QORListValQORUnicodeString& names) override {
    for (const auto& [name, curve] : Curves()) names.Append(name);
  }

 private:
  const std::map<QORUnicodeString, QORCurve_var>& Curves() const {
    // Stands in while the feature has no such data; static, because a reference to it is returned.
    static const std::map<QORUnicodeString, QORCurve_var> none;
    const NamedCurves* data = QORFields(this).Record().GetData<NamedCurves>();
    return data ? data->curves : none;
  }
};
QOR_TIE(QORFeatureCurves, QORIDrwTmpGeomOnFeat)

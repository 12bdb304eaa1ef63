// What others ask about the features of parts without knowing their types.
#include "host/part/part.h"
#include "host/part/tool.h"

class QORMmiSetServicesImpl : public QORImplements<QORIMmiSetServices> {
  QOR_CLASS(QORMmiSetServicesImpl, QORBaseUnknown, QORImplementation)
 public:
  int IsGeometryFeature(const QORISpecObject_var& feature) override {
    return static_cast<bool>(QORIMechanicalFeature_var(feature));
  }
  int IsSetMember(const QORISpecObject_var& feature) override { return IsGeometryFeature(feature); }
  HRESULT GetSetOf(const QORISpecObject_var& feature, QORISpecObject_var& set) override {
    const QORISpecObject_var father = feature ? feature->GetFather() : nullptr;
    if (IsSet(father) != S_OK) return E_FAIL;
    set = father;
    return S_OK;
  }
  HRESULT IsSet(const QORISpecObject_var& set) override { return set && set->IsAKindOf("PrtSet") ? S_OK : S_FALSE; }
};

HRESULT QORMmiImplementServicesAccess::CreateMmiSetServices(QORIMmiSetServices_var& services) {
  services = QORVar<QORMmiSetServicesImpl>::Adopt(new QORMmiSetServicesImpl);
  return S_OK;
}

QORISpecObject_var QORMecModServices::GetVisibleFeature(const QORISpecObject_var& feature) { return feature; }

QORISpecObject_var QORMecModServices::GetHighestVisibleMechanicalTool(const QORISpecObject_var& feature) {
  return part::ToolOf(feature);
}

HRESULT QORMecModServices::GetLastAbsorbingFeatureForPDF(const QORISpecObject_var& feature,
                                                         QORISpecObject_var& absorbing) {
  const QORISpecObject_var tool = part::ToolOf(feature);
  if (!tool) return E_FAIL;
  absorbing = tool;
  return S_OK;
}

HRESULT QORMmrSwitchModeServices::IsItASheetMetalPart(QORDocument* document, int& answer) {
  const QORISpecObject_var root = QORPartBuilder::GetRoot(document);
  if (!root) return E_FAIL;
  answer = QORFields(root).GetInt("SheetMetal") != 0;
  return S_OK;
}

static int forcedNumView = 0;
void QOREtiquetteServices::ForceNumView(int number) { forcedNumView = number; }
int QOREtiquetteServices::GetForcedNumView() { return forcedNumView; }

// ------------------------------------------------------------------------------------------------------ Configurations

namespace {

struct AlgoConfiguration : QORFeatureData {
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<AlgoConfiguration>(*this); }
  QORVar<QORSoftwareConfiguration> configuration;
};

}  // namespace

HRESULT QORMfAlgoConfigServices::GetConfiguration(const QORISpecObject_var& feature,
                                                  QORSoftwareConfiguration*& configuration) {
  configuration = nullptr;
  const QORFeature* record = QORFeature::Of(feature);
  const auto* data = record && !record->IsNull() ? record->GetData<AlgoConfiguration>() : nullptr;
  if (!data || !data->configuration) return E_FAIL;
  configuration = data->configuration;
  configuration->AddRef();
  return S_OK;
}

HRESULT QORMfAlgoConfigServices::CreateConfigurationData(const QORISpecObject_var& feature) {
  QORSoftwareConfiguration* present;
  if (SUCCEEDED(GetConfiguration(feature, present))) {
    present->Release();
    return S_OK;
  }
  const auto made = QORVar<QORSoftwareConfiguration>::Adopt(new QORSoftwareConfiguration);
  return StoreConfiguration(feature, made);
}

HRESULT QORMfAlgoConfigServices::StoreConfiguration(const QORISpecObject_var& feature,
                                                    QORSoftwareConfiguration* configuration) {
  QORFeature* record = QORFeature::Of(feature);
  if (!record || record->IsNull() || !configuration) return E_INVALIDARG;
  record->ChangeData<AlgoConfiguration>().configuration = configuration;
  record->Changed(sp_NEUTRAL);
  return S_OK;
}

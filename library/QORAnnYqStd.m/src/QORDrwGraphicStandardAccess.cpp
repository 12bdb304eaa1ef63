/*
 * Finds, for a drawing element, the values of its standard and the nodes above its thickness and
 * linetype entries. The path runs from the element to its standard, then through FindNodeAbove()
 * once per entry. The function at the end creates the object for callers that know it by name.
 */
#include <cstring>
#include <memory>

#include "host/standard/manager.h"
#include "host/standard/services.h"
#include "interfaces/public.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDftStdParameter.h"

namespace {

// The node above a value of the standard; null when there is no such value.
std::unique_ptr<char[]> FindNodeAbove(const QORIDftStandard_var& standard, const char* name) {
  QORDftStdParameter parameter(standard, name);
  if (!parameter.Resolve()) return nullptr;
  const QORUnicodeString father = QORDftStandardServices::GetFatherNode(parameter.GetPath());
  if (father.IsNull()) return nullptr;
  const char* const text = father.ConvertToChar();
  // The text belongs to the local string father, so it needs a copy that outlives this function.
  auto copy = std::make_unique<char[]>(std::strlen(text) + 1);
  std::strcpy(copy.get(), text);
  return copy;
}

class GraphicStandardAccess : public QORDrwGraphicStandardAccess {
 public:
  HRESULT GetAccess(QORBaseUnknown* element, QORIStandardValue** values, char** thicknessNode,
                    char** linetypeNode) override {
    if (!values || !thicknessNode || !linetypeNode) return E_INVALIDARG;
    *values = nullptr;
    *thicknessNode = *linetypeNode = nullptr;
    const QORIDftElementWithStandard_var owner = element;
    QORIDftStandard_var standard;
    if (!owner || FAILED(owner->GetStandard(standard.Receive())) || !standard) return E_FAIL;

    auto thickness = FindNodeAbove(standard, QORDftStdPersistence::QORDftStdNodeThickness);
    auto linetype = FindNodeAbove(standard, QORDftStdPersistence::QORDftStdNodeLinetypes);
    // One node is enough; the other output then stays null. S_FALSE passes SUCCEEDED(), so callers
    // must compare with S_OK. The nodes are released to the caller, as new[] arrays, only after
    // the last step that can fail.
    if ((!thickness && !linetype) || FAILED(standard->GetStandardValueAccess(values))) return S_FALSE;
    *thicknessNode = thickness.release();
    *linetypeNode = linetype.release();
    return S_OK;
  }
};

}  // namespace

extern "C" QOR_EXPORT void* fctCreateQORDrwGraphicStandardAccessInst() {
  // The cast comes before the change to void*, so that the pointer can be turned back into the
  // base class.
  return static_cast<QORDrwGraphicStandardAccess*>(new GraphicStandardAccess);
}
static const QORNamedCreator creator("QORDrwGraphicStandardAccessInst", fctCreateQORDrwGraphicStandardAccessInst);

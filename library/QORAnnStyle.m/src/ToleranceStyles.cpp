// The styles of geometric tolerances and roughness symbols.
#include "host/runtime/is_there.h"
#include "interfaces/kinds.h"
#include "library/QORAnnStyle.m/LocalInterfaces/TextStyleParameters.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORDftElementWithStyle.h"

namespace {

constexpr StyleNames ToleranceTypeNames{{{"Straightness", 1},
                                         {"Flatness", 2},
                                         {"Circularity", 3},
                                         {"Cylindricity", 4},
                                         {"Line profile", 5},
                                         {"Surface profile", 6},
                                         {"Angularity", 7},
                                         {"Perpendicularity", 8},
                                         {"Parallelism", 9},
                                         {"Position", 10},
                                         {"Concentricity", 11},
                                         {"Symmetry", 12},
                                         {"Circular runout", 13},
                                         {"Total runout", 14}},
                                        0};

}  // namespace

class QORDftElementWithStyleForGDT : public QORDftElementWithStyle {
  QOR_CLASS(QORDftElementWithStyleForGDT, QORIDftElementWithStyle, QORInterfaceExtension, "DrwGDT")
 public:
  // A context other than 0 leaves the type and value of the tolerance as they are.
  HRESULT SetStyle(QORIDftStyle* style, int, int context) override {
    if (!QORIsThere(style)) return E_INVALIDARG;
    // Fonts come before the look at the tolerance interface, so they are set whatever the context
    // is, and also when the annotation has no QORIDrwGDT.
    ApplyFonts(style, GetImpl());
    const QORIDrwGDT_var tolerance = GetImpl();
    StyleTransfer with(style, StyleTransfer::ToElement);
    // The outcome of these transfers isn't read: a failure here neither stops the steps below nor
    // changes the S_OK.
    with.Name("Text.OrientationReference", OrientationReferenceNames, tolerance, &QORIDrwGDT::GetOrientationReference,
              &QORIDrwGDT::SetOrientationReference);
    with.Number("Text.Angle", tolerance, &QORIDrwGDT::GetOrientation, &QORIDrwGDT::SetOrientation);
    if (!tolerance || context) return S_OK;
    QORUnicodeString type, value;
    // A style without a readable type leaves the present one. A readable name goes through the
    // table, so "Position" is set as 10.
    if (SUCCEEDED(style->GetStringValue("Type", 1, type)))
      tolerance->SetToleranceType(1, ToleranceTypeNames.Code(type));
    // A tolerance without rows gets no value, though its type has been set by then.
    if (tolerance->GetNbRow() > 0 && SUCCEEDED(style->GetStringValue("Value", 1, value)))
      tolerance->SetTolerance(1, 0, value, 0);
    return S_OK;
  }
  // Nothing of it is kept.
  HRESULT UpdateStyle(QORIDftStyle* style) override { return QORIsThere(style) ? S_OK : E_INVALIDARG; }

 protected:
  const char* GetStyleFamily() const override { return "Tolerance"; }
};
QOR_BOA(QORDftElementWithStyleForGDT, QORIDftElementWithStyle)

// ------------------------------------------------------------------------------------------------- Roughness symbols

namespace {

constexpr StyleNames RoughTypeNames{{{"Basic", 1}, {"Machining required", 2}, {"Machining prohibited", 3}}, 1};
constexpr StyleNames RoughModeNames{
    {{"None", 1}, {"M", 2}, {"C", 3}, {"R", 4}, {"P", 5}, {"X", 6}, {"=", 7}, {"Orthogonal", 8}}, 1};

// The numbers run from 1 to 4 and are exchanged as they are with SetRoughContactArea and
// GetRoughContactArea, so an entry added in the middle would change the meaning of those after it.
enum RoughContact : int {
  WithSpecification = 1,
  WithSpecificationAllAround,
  WithoutSpecification,
  WithoutSpecificationAllAround
};
constexpr StyleNames RoughContactNames{{{"With specifications", WithSpecification},
                                        {"With specifications (All surfaces)", WithSpecificationAllAround},
                                        {"Without specifications", WithoutSpecification},
                                        {"Without specifications (All surfaces)", WithoutSpecificationAllAround}},
                                       0};

// Older styles have the contact in two parameters.
constexpr const char *SpecificationLine = "Values.SpecificationLine", *AllAround = "Values.AllAround";

// Joins the two older answers into one contact: line "No" with around "Yes" gives 4, line "Yes"
// with around "No" gives 1.
int GetOlderContact(const QORUnicodeString& line, const QORUnicodeString& around) {
  const bool isAround = around == "Yes";
  if (line == "Yes") return isAround ? WithSpecificationAllAround : WithSpecification;
  if (line == "No") return isAround ? WithoutSpecificationAllAround : WithoutSpecification;
  return isAround ? WithSpecification : 0;
}

// Tries the single current parameter first and turns to the older pair when the style doesn't take
// it. Contact 4 is then written as line "No" and around "Yes", which GetOlderContact reads back as
// 4. If the line can't be written, its failure is returned and the second parameter isn't tried.
HRESULT UpdateContact(int contact, QORIDftStyle* style) {
  const char* name = RoughContactNames.Name(contact);
  if (SUCCEEDED(style->SetStringValue("Contact", 1, name))) return S_OK;
  const bool hasLine = contact != WithoutSpecification && contact != WithoutSpecificationAllAround;
  const bool isAround = contact != WithSpecification && contact != WithoutSpecification;
  const HRESULT result = style->SetStringValue(SpecificationLine, 1, hasLine ? "Yes" : "No");
  return FAILED(result) ? result : style->SetStringValue(AllAround, 1, isAround ? "Yes" : "No");
}

}  // namespace

// The parameters have a current and an older path: the current one counts where the style has it.
class QORDftElementWithStyleForRough : public QORDftElementWithStyle {
  QOR_CLASS(QORDftElementWithStyleForRough, QORIDftElementWithStyle, QORInterfaceExtension, "DrwRough")
 public:
  HRESULT SetStyle(QORIDftStyle* style, int, int) override {
    if (!QORIsThere(style)) return E_INVALIDARG;
    Transfer(style, StyleTransfer::ToElement);
    if (const QORIDrwRough_var rough = GetImpl()) {
      QORUnicodeString contact, around;
      // A readable Contact decides alone. Otherwise both older parameters must be readable; if one
      // is missing, the symbol keeps its contact area.
      if (SUCCEEDED(style->GetStringValue("Contact", 1, contact)))
        rough->SetRoughContactArea(RoughContactNames.Code(contact));
      else if (SUCCEEDED(style->GetStringValue(SpecificationLine, 1, contact)) &&
               SUCCEEDED(style->GetStringValue(AllAround, 1, around)))
        rough->SetRoughContactArea(GetOlderContact(contact, around));
    }
    ApplyFonts(style, GetImpl());
    return S_OK;
  }

  HRESULT UpdateStyle(QORIDftStyle* style) override {
    if (!QORIsThere(style)) return E_INVALIDARG;
    UpdateFonts(GetImpl(), style);
    const QORIDrwRough_var rough = GetImpl();
    // A failure is held back here so that the anchor point, type and mode are still written.
    // Without QORIDrwRough there is no contact to store, which counts as success.
    const HRESULT contact = rough ? UpdateContact(rough->GetRoughContactArea(), style) : S_OK;
    // Transfer has to stand left of the &&: with the operands swapped, a failed contact would skip
    // it. Whatever failed, the caller gets a plain E_FAIL.
    return SUCCEEDED(Transfer(style, StyleTransfer::ToStyle)) && SUCCEEDED(contact) ? S_OK : E_FAIL;
  }

 protected:
  const char* GetStyleFamily() const override { return "RoughnessSymbol"; }

 private:
  // Serves both directions, so reading and writing choose between the two paths by the same test.
  HRESULT Transfer(QORIDftStyle* style, StyleTransfer::Direction direction) {
    const QORIDrwTextProperties_var text = GetImpl();
    const QORIDrwRough_var rough = GetImpl();
    HRESULT result = S_OK;
    const auto either = [&](const char* current, const char* older, const auto& names, const auto& object, auto get,
                            auto set) {
      int type, count;
      StyleTransfer with(style, direction);
      // The type is asked for just to learn whether the style has the current path; type and count
      // aren't used. The choice is made for each parameter, so one style may use AnchorPoint
      // beside Values.Mode.
      with.Name(SUCCEEDED(style->GetParameterType(current, &type, &count)) ? current : older, names, object, get, set);
      // A later success doesn't clear an earlier failure; of several failures the last is
      // returned. The remaining parameters are transferred in either case.
      if (FAILED(with.Result())) result = with.Result();
    };
    either("AnchorPoint", "Text.AnchorPoint", AnchorPointNames, text, &QORIDrwTextProperties::GetAnchorPoint,
           &QORIDrwTextProperties::SetAnchorPoint);
    either("Type", "Values.Type", RoughTypeNames, rough, &QORIDrwRough::GetRoughType, &QORIDrwRough::SetRoughType);
    either("Mode", "Values.Mode", RoughModeNames, rough, &QORIDrwRough::GetRoughMode, &QORIDrwRough::SetRoughMode);
    return result;
  }
};
QOR_BOA(QORDftElementWithStyleForRough, QORIDftElementWithStyle)

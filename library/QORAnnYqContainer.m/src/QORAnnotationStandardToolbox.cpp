/*
 * Compares a drawing's legacy standard with a drafting standard, and also upgrades, copies or
 * resets it. Check and upgrade share the class Transfer, which walks through the parent name, the
 * dimension parameters and the datum symbol, and either compares the values or writes them; number
 * and tolerance descriptions are only written. The methods that change a standard call Record
 * before they do so, since undo has to hold the state from before. Those that take any element
 * first find its drawing container and the legacy standard there.
 */
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORAnnotationStandardToolbox.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <set>
#include <string_view>
#include <vector>

#include "host/drawing/records.h"
#include "host/legacy/model.h"
#include "host/standard/manager.h"
#include "host/standard/services.h"
#include "interfaces/standard.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnYqContainer.m/LocalInterfaces/QORDrwMappingTable.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwTolerDescr.h"

namespace {

using Persistence = QORDftStdPersistence;

// What the legacy standard may say otherwise: it draws as the parent standard asks for.
bool IsCompared(std::string_view keyword, const QORUnicodeString& parent) {
  for (const char* free : {"STDDimUnderlineModeArcSymbol", "DIMLTail", "CUMLExtLTxtVPos", "DIMTYPos"})
    if (keyword == free) return false;
  // These two are compared unless the parent is ANSI, and the leader gap below unless it is ISO or
  // JIS. Keywords not named here are compared for any parent.
  if (keyword == "DIMTxtJustif" || keyword == "DUAPosReference") return !IsANSI(parent);
  return keyword != "TXTLeaderGap" || (parent != "ISO" && parent != "JIS");
}

// Brings the values of a drafting standard to the legacy standard: to compare, or to write them.
class Transfer {
 public:
  Transfer(QORIAnnotationStandard* legacy, QORIDftStandard* drafting, bool isCheck)
      : legacy_(legacy), drafting_(drafting), isCheck_(isCheck) {}

  HRESULT Run() {
    // The parent has to come first, because it sets parent_, which the comparison of dimensions
    // and the datum symbol step depend on.
    bool isDone = TransferParent();
    // The &= doesn't cut evaluation short, so the later steps run even after one has failed, and
    // as much as possible is brought over.
    isDone &= TransferDimensions();
    if (IsANSI(parent_)) isDone &= TransferDatumSymbol();
    if (!isCheck_) {
      isDone &= TransferDescriptions<QORDrwNumDispDescr>(Persistence::QORDftStdNodeValue, "NDName");
      isDone &= TransferDescriptions<QORDrwTolerDescr>(Persistence::QORDftStdNodeTolerance, "TolName");
    }
    return isDone ? S_OK : E_FAIL;
  }

 private:
  bool TransferParent() {
    const QORUnicodeString path = dimensions_ + "ParentStandard";
    if (FAILED(drafting_->GetStringValue(path.ConvertToChar(), 1, parent_))) {
      // A drafting standard without a parent isn't a failure. The legacy name stays as it is, and
      // the empty name makes the later steps treat it as none of the known ones.
      parent_ = "";
      return true;
    }
    // The drawing may have the file under another one, which its dimensions descend from.
    const QORISpecObject_var standard = drafting_;
    const QORISpecAttribute_var given = standard ? standard->GetAttribute("ParentName") : QORISpecAttribute_var();
    const QORUnicodeString name = given ? given->GetString() : QORUnicodeString();
    // Only a known name replaces the one from the file. With ISO in the file, an attribute of JIS
    // gives JIS, while a name of the user's own leaves ISO.
    if (name == "ISO" || name == "JIS" || IsANSI(name)) parent_ = name;
    if (!isCheck_) {
      legacy_->SetStandardName(parent_);
      return true;
    }
    const QORUnicodeString present = legacy_->GetStandardName();
    // Two names that both count as ANSI are equal here even if they are spelled differently.
    return present == parent_ || (IsANSI(present) && IsANSI(parent_));
  }

  bool TransferDimensions() {
    QORListValQORUnicodeString paths;
    drafting_->ListParameterNames(paths);
    bool isDone = true;
    // Only paths that begin with the dimension node are meant; a match further inside the path
    // doesn't count.
    for (const QORUnicodeString& path : paths)
      if (path.SearchSubString(dimensions_) == 0) isDone &= TransferDimension(path);
    return isDone;
  }

  bool TransferDimension(const QORUnicodeString& path) {
    const QORUnicodeString keyword = QORDftStandardServices::GetAttributeSingleName(path);
    const QORUnicodeString name = QORDftStandardServices::GetParamFromKeyword(keyword);
    const QORDrwYqStdParam* parameter = FindYqStdParam(name.ConvertToChar());
    // A parameter that the legacy standard doesn't know counts as done, and so does one that a
    // check is to pass over.
    if (!parameter || (isCheck_ && !IsCompared(keyword.ConvertToChar(), parent_))) return true;
    QORUnicodeString text;
    // Only a value that can't be read is a failure. One that is read but is no number is skipped
    // as done below.
    if (FAILED(drafting_->GetValueAsText(path.ConvertToChar(), 1, text))) return false;
    int integer = 0;
    double real = 0;
    if (parameter->type == LegacyReal)
      return !QORDrwSTDValue::ToReal(text.ConvertToChar(), real) || TransferValue(*parameter, real);
    if (!QORDrwSTDValue::ToInteger(text.ConvertToChar(), integer)) return true;
    // One keyword sets two legacy parameters, the second of them only when writing. Its result can
    // be dropped because TransferValue returns true in that mode.
    if (keyword == "CUMLTxtReference" && !isCheck_) TransferValue(GetYqStdParam("SRFPOC"), integer);
    return TransferValue(*parameter, integer);
  }

  template <class Number>
  bool TransferValue(const QORDrwYqStdParam& parameter, Number wanted) {
    if (!isCheck_) {
      legacy_->SetStandardParameter(parameter, &wanted, 0);
      return true;
    }
    // The whole parameter is read, so the buffer needs room for all its values and not just for
    // the one compared.
    std::vector<Number> present(parameter.count);
    legacy_->GetStandardParameter(parameter, present.data(), nullptr, 0);
    // Elements count from 1, and 0 is taken as the first: element 3 reads present[2], and 0 or 1
    // read present[0].
    const double difference = static_cast<double>(present[std::max(parameter.element, 1) - 1]) - wanted;
    // Compared with a thousand times the numeric tolerance, so small differences from conversion
    // don't count as a deviation.
    return std::abs(difference) <= GetDrwTolerance(DrwNumeric) * 1000.0;
  }

  // Datum features of type 1 start with a triangle of their own.
  bool TransferDatumSymbol() {
    // Stands if the call leaves it alone, and leads to the value for types other than 1.
    int type = 2;
    legacy_->GetStandardParameter(GetYqStdParam("STYPDF"), &type, nullptr, 0);
    return TransferValue(GetYqStdParam("SNMSC2"), type == 1 ? 11 : 0);
  }

  // Of several with one name, what a company describes counts: it stands behind the predefined one, and before one that
  // a later version has added.
  template <class Description>
  bool TransferDescriptions(const char* node, const char* nameField) {
    int type = 0, count = 0;
    QORListValQORUnicodeString paths;
    if (FAILED(drafting_->GetParameterType(node, &type, &count))) return true;  // it has none
    drafting_->GetRecordFieldPaths(node, paths);
    bool isDone = true;
    std::set<QORUnicodeString> names;
    for (int i = 1; i <= count; ++i) {
      Description description;
      // A description without a readable name is written too, as only a name can set this to
      // false.
      bool counts = true;
      for (const QORUnicodeString& path : paths) {
        const QORUnicodeString field = QORDftStandardServices::GetAttributeSingleName(path);
        QORUnicodeString text;
        // A field that can't be read is left out of the description and doesn't make the transfer
        // fail.
        if (FAILED(drafting_->GetValueAsText(path.ConvertToChar(), i, text))) continue;
        const bool isName = field == "Name";
        // The insertion succeeds only for a name not met before. If a name comes twice, the second
        // is written only when it is a predefined one; otherwise the first stands and the second
        // is skipped.
        if (isName) counts = names.insert(text).second || QORDrwParseStandard::IsPredefinedDescription(text);
        // The drafting standard calls the field Name for both kinds, but each description knows it
        // under a name of its own, which the caller passes in.
        description.Valuate(isName ? nameField : field.ConvertToChar(), text.ConvertToChar());
      }
      if (counts) isDone &= legacy_->WriteDescription(&description) != 0;
    }
    return isDone;
  }

  QORIAnnotationStandard* legacy_;
  QORIDftStandard* drafting_;
  bool isCheck_;
  // Ends with the separator, so that a node whose name merely begins in the same way doesn't
  // match.
  QORUnicodeString dimensions_ =
      QORUnicodeString(Persistence::QORDftStdNodeDimension) + Persistence::QORDftStdNodeSeparator;
  // Set by TransferParent and read by the steps after it; empty when the drafting standard names
  // no parent.
  QORUnicodeString parent_;
};

// Undo takes back what happens to the whole standard.
void Record(QORIAnnotationStandard* standard) {
  TrivexEntity* container = GetTrivexEntity(standard);
  if (container && container->AsContainer()) container->AsContainer()->RecordStandard();
}

// Of a drawing's container, or of anything in it.
QORIContainer_var GetDrwContainer(QORBaseUnknown* element) {
  QORIContainer_var container = element;
  // The element itself is tried first, and only a feature leads on to the container that it is in.
  // Anything else gives null.
  if (const QORISpecObject_var feature = element; !container && feature) container = feature->GetFeatContainer();
  return container;
}

}  // namespace

HRESULT QORAnnotationStandardToolbox::CheckAnnotationStandard(QORIAnnotationStandard* standard,
                                                              QORIDftStandard* draftingStandard) {
  // In this mode Transfer only reads. S_OK means that all compared values agree, and E_FAIL that
  // at least one differs or couldn't be read.
  return standard && draftingStandard ? Transfer(standard, draftingStandard, true).Run() : E_INVALIDARG;
}

HRESULT QORAnnotationStandardToolbox::UpgradeAnnotationStandard(QORIAnnotationStandard* standard,
                                                                QORIDftStandard* draftingStandard) {
  if (!standard || !draftingStandard) return E_INVALIDARG;
  Record(standard);
  const HRESULT result = Transfer(standard, draftingStandard, false).Run();
  // Marked only when every step succeeded. After a failure the values already written stay, and
  // the record made above is there to undo them.
  if (SUCCEEDED(result)) standard->SetUpgraded();
  return result;
}

HRESULT QORAnnotationStandardToolbox::UpgradeYqAnnotationStandard(QORBaseUnknown* element) {
  const QORIContainer_var container = GetDrwContainer(element);
  const QORIDftStandardManager_var manager = container;
  const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(container);
  QORIDftStandard_var draftingStandard;
  // The container must give a manager, a legacy standard and a current drafting standard; nothing
  // has been changed when one of them is lacking.
  if (AnnMissing(manager) || AnnMissing(standard) || FAILED(manager->GetCurrentStandard(draftingStandard.Receive())))
    return E_UNEXPECTED;
  const HRESULT result = UpgradeAnnotationStandard(standard, draftingStandard);
  AnnFails(SUCCEEDED(result), "Internal error");
  return result;
}

HRESULT QORAnnotationStandardToolbox::CopyAnnotationStandard(QORIAnnotationStandard* source,
                                                             QORIAnnotationStandard* target) {
  TrivexEntity* container = GetTrivexEntity(source);
  if (AnnMissing(container) || AnnMissing(target)) return E_UNEXPECTED;
  double *parameters = nullptr, *descriptions = nullptr;
  int parameterCount = 0, descriptionCount = 0;
  source->GetProjectElementData(container, &parameters, &parameterCount, &descriptions, &descriptionCount);
  // Takes over both arrays at once, so they are freed on leaving the method, after
  // CopyProjectElement has read them.
  const std::unique_ptr<double[]> owners[] = {std::unique_ptr<double[]>(parameters),
                                              std::unique_ptr<double[]>(descriptions)};
  Record(target);
  return target->CopyProjectElement(parameters, parameterCount, descriptions, descriptionCount);
}

HRESULT QORAnnotationStandardToolbox::ResetAnnotationStandard(QORIAnnotationStandard* standard,
                                                              unsigned char reinitialize, unsigned char updateFonts) {
  TrivexEntity* container = GetTrivexEntity(standard);
  if (AnnMissing(container)) return E_UNEXPECTED;
  Record(standard);
  // From here on the old content is gone, so the failures further down leave a cleared or partly
  // set up standard behind.
  container->AsContainer()->Standard()->Clear();
  // Without reinitializing, the standard is meant to stay empty, and the fonts aren't touched
  // either.
  if (!reinitialize) return S_OK;
  standard->InitializeStandard();
  auto* fonts = QORExtensionOf<QORDrwMappingTable>(standard);
  if (AnnMissing(fonts)) return E_UNEXPECTED;
  // The fonts are marked in any case, but brought up to date at once only if the caller asks for
  // it. Only then can a failing update fail the reset.
  fonts->MarkForReset();
  return updateFonts && FAILED(fonts->Update(true)) ? E_UNEXPECTED : S_OK;
}

HRESULT QORAnnotationStandardToolbox::ResetYqAnnotationStandard(QORBaseUnknown* element, unsigned char reinitialize,
                                                                unsigned char updateFonts) {
  const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(GetDrwContainer(element));
  // An element that leads to no legacy standard gives E_UNEXPECTED before anything is recorded or
  // cleared.
  return standard ? ResetAnnotationStandard(standard, reinitialize, updateFonts) : E_UNEXPECTED;
}

/*
 * Reads and writes the attributes in which a connector keeps its links, view, version and
 * geometry. A table describes each attribute and says whether a connector lacking it may be given
 * it, which ConnectorAttribute::Add does on demand. Most links are read through Follow, which
 * changes the connector's bind parameter for just that read. Geometry can also be kept as a flat
 * list of numbers, headed by a code for its shape, which SetFurtiveGeomAttribute writes and
 * GetFurtiveGeomAttribute turns back into a line or circle.
 */
#include "library/LightConnector.m/LocalInterfaces/QORDrwCtorModelToolbox.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string_view>
#include <vector>

#include "host/features/number_list.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeometry.h"

// ---------------------------------------------------------------------------------------------------------- Attributes

namespace {

// Words for two columns of the table. Add creates an absent attribute only if its row is addable;
// for a declared one it fails.
constexpr bool addable = true, declared = false, list = true, single = false;
constexpr const char* Numbers = "YqToXqDimGeom";

// In a list row the kind is that of the elements, as Add passes tk_list for the attribute itself.
// The last column goes to AddAttribute as the quality.
constexpr ConnectorAttribute ConnectorAttributeTable[] = {
    {"DoubleAtt", declared, list, tk_double, sp_IN},
    {"AssocData1Double", addable, list, tk_double, sp_IN},
    {"IntAtt", declared, list, tk_integer, sp_IN},
    {"AssocData1Int", addable, list, tk_integer, sp_IN},
    {"OnHlrForUpdate", addable, single, tk_specobject, sp_IN},
    {"SectionDataSketch", addable, single, tk_specobject, sp_IN},
    {"View", declared, single, tk_specobject, sp_NEUTRAL},
    {"CntrView", addable, single, tk_specobject, sp_NEUTRAL},
    {"ListOfItems", addable, list, tk_integer, sp_OUT},
    {Numbers, addable, list, tk_double, sp_NEUTRAL},
    {"Version", declared, single, tk_integer, sp_NEUTRAL},
    {"_LinkProt", addable, single, tk_string, sp_NEUTRAL},
    {"_LinkStack", addable, list, tk_specobject, sp_NEUTRAL},
    {"_LinkName", addable, single, tk_string, sp_NEUTRAL},
    {"TimeStampRef3D", addable, single, tk_integer, sp_NEUTRAL},
    {"TimeStampProduct", addable, single, tk_integer, sp_NEUTRAL},
    {"ShapeOfCell", addable, list, tk_double, sp_NEUTRAL},
    {DfCntrFeatName, declared, single, tk_string, sp_NEUTRAL},
    {"CntrFeatKind", addable, single, tk_integer, sp_NEUTRAL},
    {DfCntrToGeom, declared, single, tk_external, sp_NEUTRAL},
    {DfCntrToFeat, declared, single, tk_external, sp_NEUTRAL},
    {DfCntrTool, addable, single, tk_specobject, sp_NEUTRAL},
    {DfCntrToPrd, declared, single, tk_specobject, sp_NEUTRAL},
};

// Null stands for a missing access as well as a missing attribute, so one test of the key covers
// both for the callers.
QORISpecAttrKey_var FindKey(const QORISpecAttrAccess_var& access, const char* name) {
  return AnnMissing(access) ? nullptr : access->GetAttrKey(name);
}

}  // namespace

const ConnectorAttribute* ConnectorAttribute::Find(const char* name) {
  // The names are compared as text, not as pointers. The name must not be null, since a
  // string_view is made from it.
  for (const std::string_view wanted = name; const ConnectorAttribute& each : ConnectorAttributeTable)
    if (each.name == wanted) return &each;
  return nullptr;
}

QORISpecAttrKey_var ConnectorAttribute::Add(const QORISpecAttrAccess_var& access, const char* name, int start) {
  const ConnectorAttribute* row = Find(name);
  if (AnnFails(row) || AnnMissing(access)) return nullptr;
  // An attribute that is already there is returned untouched, before isAddable is looked at, and
  // start is not written over its value. So "View" gives its key on a connector that has it and
  // null on one that doesn't.
  if (const QORISpecAttrKey_var present = access->GetAttrKey(name)) return present;
  const QORISpecObject_var feature = access;
  if (AnnFails(row->isAddable)) return nullptr;
  const QORISpecAttribute_var added = row->isList ? feature->AddAttribute(name, tk_list, row->kind, row->quality)
                                                  : feature->AddAttribute(name, row->kind, row->quality);
  if (AnnMissing(added)) return nullptr;
  // Only a single integer gets the start value: "CntrFeatKind" does, while the integer list
  // "ListOfItems" stays as it was added.
  if (row->kind == tk_integer && !row->isList) added->SetInt(start);
  return added->GetKey();
}

// --------------------------------------------------------------------------------------------------------------- Links

namespace {

// Links are followed with the connector's own way of resolving them set to this one.
class BoundAs {
 public:
  BoundAs(const QORISpecObject_var& connector, int mode)
      : connector_(connector), before_(connector->GetBindParameter()) {
    connector_->SetBindParameter(mode);
  }
  // A copy would put the bind parameter back a second time, perhaps in the middle of another read.
  BoundAs(const BoundAs&) = delete;
  // Runs on every way out of the scope, an exception included, so the connector doesn't keep the
  // mode of one read.
  ~BoundAs() { connector_->SetBindParameter(before_); }

 private:
  QORISpecObject_var connector_;
  int before_;
};

// The two optional flags tell apart the reasons for a null result. An absent attribute gives 0 and
// 0, an unset one 1 and 0, and a link that is set but leads to no object 1 and 1.
QORILinkableObject_var Follow(const QORISpecAttrAccess_var& access, const char* name, unsigned char* exists,
                              unsigned char* valued) {
  constexpr int asStored = 2;
  if (exists) *exists = 0;
  if (valued) *valued = 0;
  const QORISpecAttrKey_var key = FindKey(access, name);
  if (!key) return nullptr;
  if (exists) *exists = 1;
  if (!access->IsValued(key)) return nullptr;
  if (valued) *valued = 1;
  const QORISpecObject_var connector = access;
  if (AnnMissing(connector)) return nullptr;
  const BoundAs bound(connector, asStored);
  QORILinkableObject_var object;
  access->GetLinkable(key, asStored, object);
  return object;
}

// Old connectors have "View".
QORISpecAttrKey_var FindViewKey(const QORISpecAttrAccess_var& access) {
  const QORISpecAttrKey_var old = FindKey(access, "View");
  // With a null access, old is null too and is returned, so the access is not used for the second
  // name.
  return old || !access ? old : access->GetAttrKey(DfCntrView);
}

}  // namespace

QORILinkableObject_var QORDrwCtorModelToolbox::GetCtorGeometry(const QORISpecAttrAccess_var& access,
                                                               unsigned char* valued) {
  return Follow(access, DfCntrToGeom, nullptr, valued);
}

_SEQUENCE_octet QORDrwCtorModelToolbox::GetCtorGeometryName(const QORISpecAttrAccess_var& access,
                                                            unsigned char* valued) {
  const QORISpecAttrKey_var key = FindKey(access, DfCntrToGeom);
  const bool isValued = key && access->IsValued(key);
  if (valued) *valued = isValued;
  // The name is taken from the link without following it, so the bind parameter stays as it is. An
  // unset link gives an empty sequence.
  return isValued ? access->GetLinkName(key) : _SEQUENCE_octet();
}

QORISpecObject_var QORDrwCtorModelToolbox::GetCtorProduct(const QORISpecAttrAccess_var& access, unsigned char* valued) {
  return Follow(access, DfCntrToPrd, nullptr, valued);
}

QORISpecObject_var QORDrwCtorModelToolbox::GetCtorSectionData(const QORISpecAttrAccess_var& access,
                                                              unsigned char* exists) {
  return Follow(access, "SectionDataSketch", exists, nullptr);
}

QORISpecObject_var QORDrwCtorModelToolbox::GetCtorTool(const QORISpecAttrAccess_var& access) {
  return Follow(access, DfCntrTool, nullptr, nullptr);
}

QORISpecObject_var QORDrwCtorModelToolbox::GetCtorView(const QORISpecAttrAccess_var& access) {
  const QORISpecAttrKey_var key = FindViewKey(access);
  return key ? access->GetSpecObject(key) : nullptr;
}

int QORDrwCtorModelToolbox::GetCtorVersion(const QORISpecAttrAccess_var& access) {
  const QORISpecAttrKey_var key = FindKey(access, "Version");
  // A missing attribute reads as 0, which callers can't tell from a stored 0.
  return AnnMissing(key) ? 0 : access->GetInt(key);
}

HRESULT QORDrwCtorModelToolbox::SetCtorGeometry(const QORISpecAttrAccess_var& access,
                                                const QORILinkableObject_var& object) {
  if (AnnMissing(access) || AnnMissing(object)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = access->GetAttrKey(DfCntrToGeom);
  // The attribute is not created here: a connector without it gets E_FAIL, while E_UNEXPECTED is
  // for a missing argument.
  return key ? access->SetLinkable(key, object) : E_FAIL;
}

HRESULT QORDrwCtorModelToolbox::SetCtorVersion(const QORISpecAttrAccess_var& access, int bits) {
  const QORISpecAttrKey_var key = FindKey(access, "Version");
  return AnnMissing(key) ? E_UNEXPECTED : access->SetInt(key, bits);
}

HRESULT QORDrwCtorModelToolbox::SetCtorView(const QORISpecAttrAccess_var& access, const QORISpecObject_var& view) {
  // Writes to the same attribute that GetCtorView reads, so an old connector goes on using "View".
  const QORISpecAttrKey_var key = FindViewKey(access);
  return AnnMissing(key) ? E_UNEXPECTED : access->SetSpecObject(key, view);
}

HRESULT QORDrwCtorModelToolbox::IsolateCtorAttributes(const QORISpecAttrAccess_var& access) {
  if (AnnMissing(access)) return E_UNEXPECTED;
  // The attributes themselves stay and merely lose their values, so Follow then finds them present
  // but unset. The view, the section data and the geometry kept as numbers are not touched.
  for (const char* name : {DfCntrToGeom, DfCntrTool, DfCntrToFeat, DfCntrToPrd})
    if (const QORISpecAttrKey_var key = access->GetAttrKey(name); key && access->IsValued(key)) access->Unset(key);
  return S_OK;
}

// ------------------------------------------------------------------------------------------- Geometry kept as numbers

namespace {

// The first number of the list.
constexpr double LineCode = 2, CircleCode = 3;

}  // namespace

HRESULT QORDrwCtorModelToolbox::SetFurtiveGeomAttribute(const QORISpecAttrAccess_var& access, FURTIVETYPE type,
                                                        const QORRawColldouble& values) {
  if (AnnMissing(access)) return E_UNEXPECTED;
  const int count = values.Size();
  // A line takes two points of two numbers each. A circle takes centre and radius, or these and
  // two angles for an arc. Any other type or count is refused before the attribute is added.
  const bool fits = type == Line ? count == 4 : type == Circle && (count == 3 || count == 5);
  if (AnnFails(fits)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = ConnectorAttribute::Add(access, Numbers);
  if (!key) return E_UNEXPECTED;
  // The code goes in front, so the stored list is one longer than the values: 5 for a line, 4 for
  // a circle, 6 for an arc. The reader checks these lengths.
  std::vector<double> numbers = {type == Line ? LineCode : CircleCode};
  for (const double value : values) numbers.push_back(value);
  return QORSetNumbers(access, key, numbers);
}

QORVar<QORDftFurtiveGeometry> QORDrwCtorModelToolbox::GetFurtiveGeomAttribute(const QORISpecAttrAccess_var& access) {
  const QORISpecAttrKey_var key = FindKey(access, Numbers);
  if (!key || !access->IsValued(key)) return nullptr;
  const int count = access->GetListSize(key);
  if (AnnFails(count > 0)) return nullptr;
  constexpr int longest = 10;  // old lines have numbers that nobody needs any more
  double values[longest] = {};
  // Positions in the list start at 1, those in the array at 0. Numbers past the tenth are not
  // read, and places without a number keep their zero.
  for (int i = 0; i < std::min(count, longest); ++i) values[i] = access->GetDouble(key, i + 1);

  using Geometry = QORVar<QORDftFurtiveGeometry>;
  // The code is stored as a double, so its fraction is cut off before the comparison: 2.3 counts
  // as 2, but 1.9 as 1.
  const double code = std::trunc(values[0]);
  // Five numbers are the code and two points. The old form of ten is read the same way, and its
  // last five are ignored.
  if (code == LineCode && (count == 5 || count == longest))
    return Geometry::Adopt(new QORDftFurtiveLine(values + 1, values + 3));
  if (code == CircleCode && (count == 4 || count == 6)) {
    // A full circle has only four numbers, so values[4] is still zero and the angles run from 0 to
    // 2 pi. An arc brings both angles itself.
    const bool isArc = count == 6;
    return Geometry::Adopt(
        new QORDftFurtiveCircle(values + 1, values[3], values[4], isArc ? values[5] : 2 * std::numbers::pi));
  }
  // A known code with a wrong length is reported; an unknown code just gives null.
  if (code == LineCode || code == CircleCode) AnnReport("Corrupted model for furtive geom");
  return nullptr;
}

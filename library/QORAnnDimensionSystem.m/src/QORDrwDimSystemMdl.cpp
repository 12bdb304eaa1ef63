/*
 * Keeps the settings of a dimension system as attributes of its feature, answers for its type and
 * direction from the first member, and detaches or holds all members together. Getters and setters
 * go through Read and Write, which find a setting either as a number of its own or as some bits of
 * an integer that several settings share. Reading adds no attribute; writing adds one that is
 * lacking. The setters don't tell a layout engine that exists already: it read the settings when
 * it was made. Calls that hold the members must be paired with those that release them, which then
 * run a layout that is due.
 */
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwDimSystemMdl.h"

#include "host/features/postponed.h"
#include "host/features/spec_object.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/FirstMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMembership.h"

QOR_TIE(QORDrwDimSystemMdl, QORIDrwDimSystemMdl)

// ------------------------------------------------------------------------------------------------------------------
// Stored settings. A system of an older release lacks some of them until they are written.

namespace {

// Some bits of a stored number.
struct Bits {
  const char* attribute;
  // The mask applies to the number after it has been shifted down; without one given, a setting
  // takes the low byte.
  int mask = 0xff, shift = 0;
};
constexpr Bits SystemType{"SystemType"}, OuterSymbol{"OuterSymbol"}, InnerSymbol{"InnerSymbol"},
    DisplayMode{"DisplayMode"};
// Three settings in one byte: offset mode 2, alignment 3 and a funnel are stored as 2 + 3 * 16 +
// 128 = 178. Reading the alignment gives 178 >> 4 = 11, and 11 & 7 = 3.
constexpr Bits OffsetMode{"PositioningMode", 0x0f, 0}, ValueAlignment{"PositioningMode", 0x07, 4},
    AddFunnel{"PositioningMode", 0x01, 7};
constexpr const char *Offset = "PositioningGap", *ValueOffset = "ValueOffset";

QORISpecAttribute_var Find(QORBaseUnknown* system, const char* name) {
  const QORISpecObject_var feature = system;
  return feature ? feature->GetAttribute(name) : QORISpecAttribute_var();
}
// Write counts on getting an attribute that is there already with its value, as it keeps the other
// settings' bits from it.
QORISpecAttribute_var FindOrAdd(QORBaseUnknown* system, const char* name, TCKind kind) {
  const QORISpecObject_var feature = system;
  return feature ? feature->AddAttribute(name, kind, sp_NEUTRAL) : QORISpecAttribute_var();
}

// A lacking attribute gives zero and S_FALSE, which SUCCEEDED takes for success. Who wants another
// default than zero must test for S_OK.
template <class T>
HRESULT Read(QORBaseUnknown* system, const Bits& bits, T& value) {
  value = {};
  const QORISpecAttribute_var stored = Find(system, bits.attribute);
  if (!stored) return S_FALSE;
  value = static_cast<T>(stored->GetInt() >> bits.shift & bits.mask);
  return S_OK;
}
HRESULT Write(QORBaseUnknown* system, const Bits& bits, int value) {
  const QORISpecAttribute_var stored = FindOrAdd(system, bits.attribute, tk_integer);
  if (!stored) return E_FAIL;
  // Clears only this setting's bits. Changing the alignment in 178 to 5 leaves 178 & ~112 = 130,
  // and 130 + 5 * 16 = 210 is stored. A value too large for its mask is cut, not refused: offset
  // mode 17 would be stored as 1.
  const int others = stored->GetInt() & 0xff & ~(bits.mask << bits.shift);
  return stored->SetInt(others | (value & bits.mask) << bits.shift);
}

// As with the bits, a lacking attribute gives 0.0 and S_FALSE.
HRESULT Read(QORBaseUnknown* system, const char* name, double& value) {
  const QORISpecAttribute_var stored = Find(system, name);
  value = stored ? stored->GetDouble() : 0.0;
  return stored ? S_OK : S_FALSE;
}
HRESULT Write(QORBaseUnknown* system, const char* name, double value) {
  const QORISpecAttribute_var stored = FindOrAdd(system, name, tk_double);
  return stored ? stored->SetDouble(value) : E_FAIL;
}

}  // namespace

HRESULT QORDrwDimSystemMdl::SetSystemType(QORDrwDimSystemType type) { return Write(this, SystemType, type); }
HRESULT QORDrwDimSystemMdl::GetSystemType(QORDrwDimSystemType& type) { return Read(this, SystemType, type); }
HRESULT QORDrwDimSystemMdl::SetOffsetMode(int mode) { return Write(this, OffsetMode, mode); }
HRESULT QORDrwDimSystemMdl::GetOffsetMode(int& mode) { return Read(this, OffsetMode, mode); }
HRESULT QORDrwDimSystemMdl::SetOffset(double offset) { return Write(this, Offset, offset); }
HRESULT QORDrwDimSystemMdl::GetOffset(double& offset) { return Read(this, Offset, offset); }
HRESULT QORDrwDimSystemMdl::SetValueAlignment(int alignment) { return Write(this, ValueAlignment, alignment); }
HRESULT QORDrwDimSystemMdl::GetValueAlignment(int& alignment) { return Read(this, ValueAlignment, alignment); }
HRESULT QORDrwDimSystemMdl::SetValueOffset(double offset) { return Write(this, ValueOffset, offset); }
HRESULT QORDrwDimSystemMdl::GetValueOffset(double& offset) { return Read(this, ValueOffset, offset); }
// The comparison makes any flag but 0 a 1. The mask has a single bit, so a 2 would be stored as 0.
HRESULT QORDrwDimSystemMdl::SetAddFunnel(unsigned char flag) { return Write(this, AddFunnel, flag != 0); }
HRESULT QORDrwDimSystemMdl::GetAddFunnel(unsigned char& flag) { return Read(this, AddFunnel, flag); }
HRESULT QORDrwDimSystemMdl::SetOuterSymbol(int symbol) { return Write(this, OuterSymbol, symbol); }
HRESULT QORDrwDimSystemMdl::GetOuterSymbol(int& symbol) { return Read(this, OuterSymbol, symbol); }
HRESULT QORDrwDimSystemMdl::SetInnerSymbol(int symbol) { return Write(this, InnerSymbol, symbol); }
HRESULT QORDrwDimSystemMdl::GetInnerSymbol(int& symbol) { return Read(this, InnerSymbol, symbol); }
HRESULT QORDrwDimSystemMdl::SetDisplayMode(int mode) { return Write(this, DisplayMode, mode); }
HRESULT QORDrwDimSystemMdl::GetDisplayMode(int& mode) { return Read(this, DisplayMode, mode); }

// ------------------------------------------------------------------------------------------------------------------
// The first member gives the system its type and direction

HRESULT QORDrwDimSystemMdl::GetDimensionType(QORDrwDimType* type) {
  if (!type) return E_INVALIDARG;
  // A system without members still sets the type, to DrwDimNoType, along with E_FAIL.
  const QORIDrwDimDimension_var first = GetFirstMember(GetImpl());
  *type = first ? static_cast<QORDrwDimType>(first->GetDimensionType()) : DrwDimNoType;
  return first ? S_OK : E_FAIL;
}

// Without a first member, or where it has no dimension line, the line comes back null and the
// other results are untouched. The line is set before the model is asked, so it may be filled even
// when the call fails after that.
HRESULT QORDrwDimSystemMdl::GetDimLineOrientationAndLine(int& measuring, int& representation,
                                                         QORBaseUnknown_var& element, double& degrees,
                                                         QORIDrwDimDimensionLine_var& line) {
  const QORIDrwDimDimension_var first = GetFirstMember(GetImpl());
  line = first ? first->GetDimensionLine() : QORIDrwDimDimensionLine_var();
  if (!line) return E_FAIL;
  const QORIDrwDimDimensionMdl_var model = first;
  if (AnnMissing(model)) return E_UNEXPECTED;
  return model->GetMeasuringModesAndOrientation(&measuring, &representation, element, &degrees);
}
// Fails too where the first member has no dimension line, though the line itself isn't handed out.
HRESULT QORDrwDimSystemMdl::GetDimLineOrientation(int& measuring, int& representation, QORBaseUnknown_var& element,
                                                  double& degrees) {
  QORIDrwDimDimensionLine_var line;
  return GetDimLineOrientationAndLine(measuring, representation, element, degrees, line);
}

// ------------------------------------------------------------------------------------------------------------------
// All members together

HRESULT QORDrwDimSystemMdl::RemoveAllDimensions(unsigned char listOnly) {
  const QORISpecObject_var system = GetImpl();
  if (AnnMissing(system)) return E_UNEXPECTED;
  // Stays so when there is no member to detach. One that could be detached is enough for S_OK,
  // even if others failed.
  HRESULT result = E_FAIL;
  // Only the list is emptied; the members themselves aren't touched.
  if (listOnly)
    result = system->GetAttribute("DimensionList")->Unset();
  else {
    CatchUp(system);
    for (const QORIDrwDimDimension_var& member : GetMembers(system)) {
      // One that can't be detached isn't made to measure on its own, and the others still get
      // their turn.
      if (FAILED(DetachFromSystem(system, member))) continue;
      MeasureOnItsOwn(member);
      result = S_OK;
    }
  }
  // Else the layout would go on with those that have left.
  if (const QORIDrwDimLineUp_var layout = system) layout->Reset();
  return result;
}

// Each member begun here needs its EndMove from ReleaseMembersUpdate, which goes by the list as it
// is then: one that leaves the system in between isn't reached.
void QORDrwDimSystemMdl::HoldMembersUpdate() {
  for (const QORIDrwDimDimension_var& member : GetMembers(GetImpl())) member->BeginMove();
}
void QORDrwDimSystemMdl::ReleaseMembersUpdate() {
  const QORPostponed::Scope once;
  // All moves end before the layout runs, because the drawing of a member only shifts while its
  // move lasts.
  for (const QORIDrwDimDimension_var& member : GetMembers(GetImpl())) member->EndMove();
  LineUpIfDue(GetImpl());
}

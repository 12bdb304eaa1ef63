// Between what annotations are copied, and in which formats.
#pragma once

#include <initializer_list>

#include "host/features/copy_paste.h"

class QORIView;
using QORIView_var = QORVar<QORIView>;

// Formats that lead from one kind of container to another.
namespace CopyFormat {
inline constexpr const char* LayoutToDrawing = "QORZphDrwCont";
inline constexpr const char* DrawingToLayout = "QORDrwZphCont";
inline constexpr const char* TolerancingToDrawing = "QORQVDDrwCont";
inline constexpr const char* LeadersToDrawing = "QOR3Dto2DLeader";  // 3D leaders become leaders of a 2D drawing

bool IsOneOf(const QORFormat* format, std::initializer_list<const char*> names);  // false without a format

// The format of the object's own container, or one of those above.
bool IsAccepted(const QORBaseUnknown* object, const QORFormat* format);

// The container of the object that is copied or pasted; null, and reported, when it or the format is missing.
QORIContainer_var GetContainer(const QORBaseUnknown* object, const QORFormat* format);

// The view into which something is pasted; null: there is none.
QORIView_var FindTargetView(const QORListValQORBaseUnknown_var* targets);
}  // namespace CopyFormat

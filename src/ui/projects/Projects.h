#pragma once

#include "model/Records.h"

#include <QList>

class QWidget;

// What the menu, the main window and the project dialogs share.

/// The name that users see. The store keeps the two built-in projects under their English names.
QString shownProjectName(const CProjectBean& project);

/// The stored projects, ascending by id, with the number of their devices.
QList<CProjectBean> storedProjects();

/// False when an upgrade or a download runs and the user doesn't want to interrupt it.
bool confirmProjectSwitch(QWidget* parent);

#pragma once

#include "model/Records.h"
#include "widgets/FilterComboBox.h"

/// The project selector of the menu column and of its pop-out card. Typing finds projects by any part of
/// their names.
class ProjectComboBox : public FilterComboBox
{
    Q_OBJECT

public:
    explicit ProjectComboBox(QWidget* parent = nullptr);

    /// Adds, renames and removes items until they match, and keeps the chosen project if it is still there.
    /// Announces no change of the index.
    void setProjects(const QList<CProjectBean>& projects);
    /// Chooses a project without sending a signal.
    void selectSilently(int index);

    /// The id of the project at this index; -1 when there is none.
    qint64 projectId(int index) const;
    qint64 currentProjectId() const { return projectId(currentIndex()); }

protected:
    void keyPressEvent(QKeyEvent* event) override;
    /// Does nothing: a notch would switch the project and end what the page is doing.
    void wheelEvent(QWheelEvent* event) override;

private:
    void restoreText();
};

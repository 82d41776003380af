#include "ConfigPage.h"

#include "base/Common.h"
#include "widgets/CGroupHeading.h"
#include "widgets/FormGrid.h"
#include "widgets/WidgetHelpers.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSettings>

namespace ConfigPage
{

/// Wider than in the device settings, for "Max. Simultaneous Upgrades:".
static constexpr int LabelWidth = 180;

SaveResult store(const QVariantMap& values)
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    QVariantMap before;
    for (auto value = values.cbegin(); value != values.cend(); ++value) {
        const QString key = value.key() + '/' + value.key();
        before.insert(key, settings.value(key));
        settings.setValue(key, *value);
    }
    settings.sync();
    if (settings.status() == QSettings::NoError)
        return Saved;
    // QSettings would go on answering with the new values, and write them along with the next change.
    for (auto value = before.cbegin(); value != before.cend(); ++value) {
        if (value->isValid())
            settings.setValue(value.key(), *value);
        else
            settings.remove(value.key());
    }
    return NotWritten;
}

QGridLayout* addGroup(QWidget* page, const QString& heading)
{
    auto* groups = static_cast<QVBoxLayout*>(page->layout());
    if (!groups) {
        groups = new QVBoxLayout(page);
        groups->setContentsMargins(FormGrid::SideMargin, FormGrid::TopMargin, FormGrid::SideMargin, 0);
        groups->setSpacing(12);
        groups->addStretch();
    }
    QGridLayout* grid = FormGrid::make(1);
    grid->setColumnMinimumWidth(0, LabelWidth);
    auto* group = new QVBoxLayout;
    groups->insertLayout(groups->count() - 1, group);
    group->setSpacing(10);
    group->addWidget(new CGroupHeading(heading));
    group->addLayout(grid);
    return grid;
}

void addNote(QGridLayout* grid, int row, const QString& text)
{
    auto* note = new QLabel(text);
    note->setObjectName("TipText");
    note->setProperty("caption", true);
    note->setWordWrap(true);
    grid->addWidget(note, row, 0, 1, -1);
}

FolderRow addFolderRow(QGridLayout* grid, const QString& label, const QString& buttonText)
{
    const FolderRow row{new QLineEdit, new QPushButton(buttonText)};
    row.edit->setObjectName("oBrowseLineEdit");
    row.edit->setFixedHeight(FormGrid::FieldHeight);
    row.edit->setReadOnly(true);
    row.edit->setFocusPolicy(Qt::NoFocus);
    QObject::connect(row.edit, &QLineEdit::textChanged, row.edit,
                     [edit = row.edit](const QString& path) { edit->setToolTip(plainToolTip(path)); });
    row.browseBtn->setObjectName("oBrowseBtn");
    row.browseBtn->setMinimumSize(FormGrid::LeastButtonWidth, FormGrid::FieldHeight);
    row.browseBtn->setAutoDefault(false);

    auto* field = new QHBoxLayout;
    field->setSpacing(FormGrid::RowGap);
    field->addWidget(row.edit, 1);
    field->addWidget(row.browseBtn);
    grid->addWidget(new QLabel(label), 0, 0);
    grid->addLayout(field, 0, 1, 1, -1);
    return row;
}

} // namespace ConfigPage

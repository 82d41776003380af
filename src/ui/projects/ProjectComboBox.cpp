#include "ProjectComboBox.h"

#include "Projects.h"

#include <QCompleter>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListView>
#include <QScrollBar>
#include <QSet>
#include <QSignalBlocker>
#include <QStyleOptionFrame>
#include <QStylePainter>
#include <QStyledItemDelegate>
#include <QWheelEvent>

#include <utility>

namespace
{
constexpr int WidestPopup = 500;

/// Shows the start of a long name, also after Tab, and ends it in "…" while nobody edits it.
class NameEdit : public QLineEdit
{
protected:
    void focusInEvent(QFocusEvent* event) override
    {
        QLineEdit::focusInEvent(event);
        if (selectedText() == text())
            setSelection(text().size(), -text().size()); // leaves the cursor at the start
    }
    void paintEvent(QPaintEvent* event) override
    {
        QStyleOptionFrame option;
        initStyleOption(&option);
        constexpr int MarginOfLineEdit = 2;
        const QRect room = style()
                               ->subElementRect(QStyle::SE_LineEditContents, &option, this)
                               .adjusted(MarginOfLineEdit, 0, -MarginOfLineEdit, 0);
        const bool isEdited = isModified() || cursorPosition() > 0 || hasSelectedText();
        // Only its own painting scrolls a line edit back to the start, where the next click expects it.
        const bool wasEdited = std::exchange(m_wasEdited, isEdited);
        if (wasEdited && !isEdited)
            update();
        if (wasEdited || isEdited || fontMetrics().horizontalAdvance(text()) <= room.width())
            return QLineEdit::paintEvent(event);
        QStylePainter painter(this);
        painter.drawPrimitive(QStyle::PE_PanelLineEdit, option);
        painter.drawItemText(room, Qt::AlignVCenter, palette(), isEnabled(), text(), QPalette::Text);
    }

private:
    bool m_wasEdited = false; ///< when it was last painted
};
} // namespace

ProjectComboBox::ProjectComboBox(QWidget* parent) : FilterComboBox(parent)
{
    setLineEdit(new NameEdit);
    setInsertPolicy(NoInsert);
    setMaxVisibleItems(8);

    auto* matches = new QCompleter(model(), this);
    matches->setCaseSensitivity(Qt::CaseInsensitive);
    matches->setFilterMode(Qt::MatchContains);
    matches->setCompletionMode(QCompleter::PopupCompletion);
    matches->setMaxVisibleItems(8);
    auto* popup = new QListView;
    popup->setObjectName("CompleterPopup");
    matches->setPopup(popup);
    // Set after the popup, which brings a delegate of its own.
    popup->setItemDelegate(new QStyledItemDelegate(popup));
    setCompleter(matches);

    // An editable box has asked the style sheet for its look before anybody could name it.
    connect(this, &QObject::objectNameChanged, this, [this] {
        for (QWidget* widget : {static_cast<QWidget*>(this), static_cast<QWidget*>(lineEdit())}) {
            style()->unpolish(widget);
            style()->polish(widget);
        }
    });
    connect(this, qOverload<int>(&QComboBox::currentIndexChanged), this, &ProjectComboBox::restoreText);
    connect(this, qOverload<int>(&QComboBox::activated), this, &ProjectComboBox::restoreText);
    connect(lineEdit(), &QLineEdit::editingFinished, this, &ProjectComboBox::restoreText);
}

void ProjectComboBox::setProjects(const QList<CProjectBean>& projects)
{
    const QSignalBlocker blocker(this);

    QSet<qint64> wanted;
    for (const CProjectBean& project : projects)
        wanted.insert(project.m_lProId);
    for (int index = count() - 1; index >= 0; --index) {
        if (!wanted.contains(projectId(index)))
            removeItem(index);
    }

    for (const CProjectBean& project : projects) {
        const QString name = shownProjectName(project);
        int index = findData(project.m_lProId);
        if (index < 0) {
            index = count();
            addItem(name, project.m_lProId);
        }
        setItemText(index, name);
        setItemData(index, name, Qt::ToolTipRole);
    }
    restoreText();
    const int longestName = view()->sizeHintForColumn(0) + view()->verticalScrollBar()->sizeHint().width();
    view()->setMinimumWidth(qMin(longestName, WidestPopup));
}

void ProjectComboBox::selectSilently(int index)
{
    const QSignalBlocker blocker(this);
    setCurrentIndex(index);
    restoreText();
}

qint64 ProjectComboBox::projectId(int index) const
{
    const QVariant id = itemData(index);
    return id.isValid() ? id.toLongLong() : -1;
}

void ProjectComboBox::keyPressEvent(QKeyEvent* event)
{
    QAbstractItemView* const matches = completer()->popup();
    if (!matches->isVisible() || (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)) {
        FilterComboBox::keyPressEvent(event);
        return;
    }
    // Return in the list of matches chooses one: it is left to the completer.
    event->ignore();
    if (matches->currentIndex().isValid())
        return;
    // Without a choice there, it takes the project that is meant beyond doubt, or none.
    int typed = findText(currentText());
    if (typed < 0 && completer()->completionCount() == 1)
        typed = findText(completer()->currentCompletion());
    matches->hide();
    if (typed >= 0)
        setCurrentIndex(typed);
    restoreText();
}

void ProjectComboBox::wheelEvent(QWheelEvent* event)
{
    event->ignore();
}

/// What was typed only looks for a project: the box shows the chosen one.
void ProjectComboBox::restoreText()
{
    setEditText(itemText(currentIndex()));
    lineEdit()->setCursorPosition(0);
    setToolTip(currentData(Qt::ToolTipRole).toString());
}

#include "moc_ProjectComboBox.cpp"

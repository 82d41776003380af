#include "SolutionParts.h"

#include "widgets/Fields.h"
#include "widgets/Messages.h"
#include "widgets/WidgetHelpers.h"

#include <QCoreApplication>
#include <QLabel>
#include <QTextEdit>

QLabel* makeLabel(const QString& text, const QString& name)
{
    auto* label = named<QLabel>(name);
    label->setTextFormat(Qt::PlainText);
    label->setText(text);
    return label;
}

QLabel* makeNote(const QString& text, const QString& name)
{
    QLabel* note = makeLabel(text, name);
    note->setProperty("caption", true);
    return note;
}

QLabel* makeHelpTip(const QString& explanation)
{
    auto* tip = named<QLabel>("oHelpTipLbl");
    tip->setFixedSize(24, 24);
    tip->setToolTip(plainToolTip(explanation));
    return tip;
}

QTextEdit* makeDescription(const QString& name)
{
    auto* description = named<QTextEdit>(name);
    description->setReadOnly(true);
    description->setTextInteractionFlags(Qt::NoTextInteraction);
    description->setUndoRedoEnabled(false);
    description->setFocusPolicy(Qt::NoFocus);
    description->document()->setDocumentMargin(0);
    return description;
}

bool confirmOrder(QWidget* parent, bool anyChosen, bool upgrades)
{
    if (!anyChosen) {
        showWarning(parent, QCoreApplication::translate("CUpgradeCheck", "Please select devices."));
        return false;
    }
    return confirm(parent,
                   upgrades
                       ? QCoreApplication::translate(
                             "CUpgradeCheck", "The upgrade may take some time. Do not disconnect network.")
                       : QCoreApplication::translate(
                             "CUpgradeCheck", "The download may take some time. Do not disconnect network."));
}

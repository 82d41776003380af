#pragma once

#include "configure/ImageRules.h"
#include "widgets/Fields.h"

#include <QComboBox>
#include <QHash>

class CGroupHeading;
class CSlider;
class CVTLineEdit;
class QCheckBox;
class QGridLayout;
class QLabel;
class QRadioButton;

/// A group of the image page: a heading and the fields of one record on the form grid.
class CImageGroup : public QWidget
{
    Q_OBJECT

public:
    /// A group that doesn't listen takes no change of its controls for the user's: it is being filled.
    void setListening(bool listening) { m_listening = listening; }
    /// Gives the heading the check box that folds the group.
    QCheckBox* makeFoldable();
    void setOpen(bool open);

    /// Replaces the entries; each carries its value as item data.
    static void fill(QComboBox* combo, const ImageRules::Choices& choices);

signals:
    /// The user has made a change that is to be saved.
    void changed();

protected:
    CImageGroup(const char* name, const QString& title, int blocks);

    bool isListening() const { return m_listening && isEnabled(); }
    /// Connects a control to a slot that runs for changes by the user only.
    template <class Sender, class Signal, class Group>
    void listen(Sender* sender, Signal signal, void (Group::*slot)())
    {
        connect(sender, signal, this, [this, slot] {
            if (isListening())
                (static_cast<Group*>(this)->*slot)();
        });
    }
    template <class Group>
    void listen(QComboBox* combo, void (Group::*slot)())
    {
        listen(combo, qOverload<int>(&QComboBox::currentIndexChanged), slot);
    }

    /// Puts a field and its label into a block of a row.
    void addField(int row, int block, const QString& label, QWidget* field);
    /// The same for a box that is alone in its row and grows with its entries.
    void addWideField(int row, const QString& label, QComboBox* field);
    /// Shows or hides a field together with its label.
    void showField(QWidget* field, bool shown);
    QGridLayout* grid() const { return m_grid; }

    static CSlider* makeSlider(const char* name, int min, int max);
    static CVTLineEdit* makeEdit(const char* name);
    static QRadioButton* makeRadio(const char* name, const QString& text);
    /// One field of two values around a "~".
    static QWidget* makeRange(QWidget* from, QWidget* to);
    /// One field of two radio buttons.
    static QWidget* makeSwitch(QRadioButton* on, QRadioButton* off);

    /// A value that the box doesn't offer leaves it without a current item.
    static void select(QComboBox* combo, int value);
    /// 0 without a current item.
    static int valueOf(const QComboBox* combo);
    /// A box without a current item leaves the field as it was read.
    static void takeValue(const QComboBox* combo, int32_t& field);
    /// Keeps the edit's text and says whether it differs from the one kept before.
    static bool takeNewText(const CVTLineEdit* edit, QString& kept);
    /// Gives the edit its kept text back whenever the user leaves it empty: it would be sent as 0.
    void keepFilled(CVTLineEdit* edit, const QString& kept);
    /// The same at once, for all these edits.
    void refillEmptyEdits();

private:
    CGroupHeading* m_heading;
    QWidget* m_body;
    QGridLayout* m_grid;
    QHash<QWidget*, QLabel*> m_labels; ///< by field
    QHash<CVTLineEdit*, const QString*> m_keptTexts;
    bool m_listening = false;
};

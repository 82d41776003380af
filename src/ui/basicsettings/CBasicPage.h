#pragma once

#include "model/CUIDeviceBean.h"

#include <QHash>
#include <QWidget>

class CDeviceReads;
class CVTLineEdit;
class IpWidget;
class QComboBox;
class QGridLayout;
class QLabel;
class QRadioButton;

/// A page of the basic settings. It reads its part of a device when the dialog opens, and fills a record when
/// the user saves; the dialog does the writing.
class CBasicPage : public QWidget
{
    Q_OBJECT
public:
    /// Takes the device of these reads and shows its settings.
    void setDevList(CDeviceReads& reads);
    /// The user opens the page. Tells what could not be read; false when the page can't be saved.
    virtual bool enterPage() = 0;

protected:
    /// The name is the page's object name.
    CBasicPage(const char* name, QWidget* parent);
    virtual void load(CDeviceReads& reads) = 0;

    /// Disables the page and says why, unless it was read. Returns whether it was.
    bool enableIfRead(bool wasRead, const QString& failure);
    void showError(const QString& text);
    /// Warns of a wrong entry and returns false.
    bool refuse(const QString& text);

    // The form. Each of these appends a row to the first block.
    QGridLayout* grid() const { return m_grid; }
    void addRow(const QString& label, QWidget* field);
    /// For a field that needs more than a block's width.
    void addWideRow(const QString& label, QWidget* field);
    /// Several controls side by side. Returns what holds them; radio buttons in it exclude each other.
    QWidget* addRow(const QString& label, std::initializer_list<QWidget*> controls);
    /// Puts a field anywhere; rows count from 0.
    void addField(int row, int block, const QString& label, QWidget* field);
    /// Shows or hides fields with their labels.
    void setFieldsVisible(std::initializer_list<QWidget*> fields, bool visible);
    void setFieldsEnabled(std::initializer_list<QWidget*> fields, bool enabled);

    static QComboBox* makeCombo(const char* name, const QStringList& entries = {});
    static CVTLineEdit* makeEdit(const char* name);
    static IpWidget* makeAddress(const char* name);
    static QRadioButton* makeRadio(const char* name, const QString& text);
    /// The number of an edit, which is brought into its range first: Return saves without leaving the edit.
    static uint numberOf(CVTLineEdit* edit);

    CUIDeviceBean m_dev;

private:
    QGridLayout* m_grid;
    QHash<QWidget*, QLabel*> m_labels; ///< by their fields
};

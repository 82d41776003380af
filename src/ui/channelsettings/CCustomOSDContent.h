#pragma once

#include "widgets/CustomBaseComboBox.h"

#include <QLineEdit>

class QLabel;

/// A selector in the table of the on-screen display. It reports presses, and the wheel leaves it alone.
class CCustomComboBox : public CustomBaseComboBox
{
    Q_OBJECT

public:
    static constexpr int Height = 27;

    explicit CCustomComboBox(const QString& name);

signals:
    void pressed();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
};

/// An edit that reports presses.
class CCustomLineEdit : public QLineEdit
{
    Q_OBJECT

public:
    /// Takes only numbers of the range, and tells it in its tooltip.
    void setRange(int maximum, int minimum);

signals:
    void pressed();

protected:
    void mousePressEvent(QMouseEvent* event) override;
};

/// What a row of the on-screen display shows: a type from the list or a typed text, and for a picture its
/// transparency.
class CCustomOSDContent : public QWidget
{
    Q_OBJECT

public:
    CCustomOSDContent();

    /// Neither of the two reports a change.
    void setContentTypes(const QList<uint32_t>& types);
    void setContent(uint32_t type, const QString& text);

    /// The type whose name the selector shows; any other text is a custom one.
    uint32_t type() const;
    /// The custom text, or the transparency as a number.
    QString text() const;
    /// Shows the transparency as the number that text() gives.
    void tidyTransparency();

    CCustomComboBox* const typeCombo;
    CCustomLineEdit* const transparencyEdit;

signals:
    void sigContentPressed();
    void sigCmbPressed();
    void sigCmbChanged(int index);
    void sigContentEdited();
    void sigPicTransEdited();
    void sigShowPicArea(bool show);

public slots:
    void onContentEdited();
    void onContentIDChanged(int index);
    void onPicTransEdted();

private:
    void showCustomText(const QString& text);
    void showTransparency(bool show);

    QLabel* const m_transparencyLabel;
    // What was last loaded or reported
    QString m_storedText;
    QString m_storedTransparency;
};

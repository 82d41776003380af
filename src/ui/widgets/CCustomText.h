#pragma once

#include <QWidget>

/// One chosen type in the device-type selector: its text and a button that removes it.
class CCustomText : public QWidget
{
    Q_OBJECT

public:
    /// The chip starts hidden; the selector shows it when it fits into the box.
    CCustomText(int id, const QString& text, QWidget* parent);

    int getId() const { return m_id; }
    QString getText() const { return m_text; }

signals:
    void closebtn(int id, const QString& text);

public slots:
    void OnClose();

private:
    int m_id;
    QString m_text;
};

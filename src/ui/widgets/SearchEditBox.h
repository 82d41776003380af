#pragma once

#include <QLineEdit>

class CEmbedBtn;

/// A search field: its magnifier becomes a clear button while there is text.
class SearchEditBox : public QLineEdit
{
    Q_OBJECT

public:
    explicit SearchEditBox(QWidget* parent = nullptr);

public slots:
    void slotEditChanged();
    void slotClearEdit();

signals:
    /// After every change, typed or not.
    void sigTextChanged(const QString& text);

protected:
    void showEvent(QShowEvent* event) override;

private:
    CEmbedBtn* m_pSearchBtn;
};

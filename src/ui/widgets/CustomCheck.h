#pragma once

#include <QWidget>

class QCheckBox;
class QLabel;

/// One row of the device-type selector's popup: a check box and its text.
class CustomCheck : public QWidget
{
    Q_OBJECT

public:
    explicit CustomCheck(QWidget* parent = nullptr);
    CustomCheck(int id, const QString& text, QWidget* parent);

    int getId() const { return m_id; }
    void setChecked(bool checked);
    bool isChecked() const;
    void setText(const QString& text);
    void setTextAndId(const QString& text, int id);
    void setTextStyleSheet(const QString& styleSheet);

signals:
    void clicked();
    void clicked(bool checked);
    void toggled(bool checked);
    /// The user clicked the row of this id.
    void clicked(bool checked, int id, const QString& text);

public slots:
    void OnCheckBoxClicked(bool checked);

protected:
    void enterEvent(QEvent* event) override;
    void leaveEvent(QEvent* event) override;

private:
    void buildForm();

    QCheckBox* m_checkBox;
    QLabel* m_label;
    int m_id = -1;
    QString m_text;
};

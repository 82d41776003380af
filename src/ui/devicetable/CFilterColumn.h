#pragma once

#include <QWidget>

#include <array>

class CUICustomMadeBean;
class QCheckBox;

/// Panel over a device table that chooses its optional columns. The choice is saved at each click; the owner
/// applies it when the mouse leaves the panel, or at Escape.
class CFilterColumn : public QWidget
{
    Q_OBJECT

public:
    explicit CFilterColumn(QWidget* parent = nullptr);

    /// Shows what was saved. Called each time before the panel is shown.
    void loadColumnCfg();
    /// Copies the chosen columns. The member for the device status stays as it is: the panel doesn't offer
    /// it.
    void getColumnCfg(CUICustomMadeBean& choice) const;

signals:
    void sigUpdateFilterColumns();

protected:
    void leaveEvent(QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private slots:
    void slotAllBtnClicked();
    void slotFilterColumns();

private:
    void showWhetherAll();

    QCheckBox* m_allBox;
    std::array<QCheckBox*, 6> m_boxes;
};

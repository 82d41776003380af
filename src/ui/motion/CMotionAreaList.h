#pragma once

#include <QFrame>

#include <array>

class QPushButton;

/// The detection areas in use, one row each, with room for all four.
class CMotionAreaList : public QFrame
{
    Q_OBJECT

public:
    static constexpr int AreaCount = 4;

    explicit CMotionAreaList(QWidget* parent = nullptr);

    bool isListed(int area) const;
    void setListed(int area, bool listed);
    /// Marks the row of one area; -1 marks none.
    void setSelected(int area);

signals:
    void sigAreaClicked(int area);
    void sigDeleteClicked(int area);

private:
    std::array<QPushButton*, AreaCount> m_buttons{};
};

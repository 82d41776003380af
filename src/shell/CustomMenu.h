#pragma once

#include <QWidget>

class QFrame;
class QLabel;

/// One entry of the menu column: an icon, a text and a ground that shows its state.
class CustomMenu : public QWidget
{
    Q_OBJECT

public:
    enum State { Normal = 0, Hover = 1, Checked = 2 };
    enum Type {
        Page = -1,  ///< emits nothing when it is clicked again
        Group = 1,  ///< reports every click
        Group2 = 2, ///< the same
    };
    static constexpr int CollapsedWidth = 50;
    static constexpr int ExpandedWidth = 210;

    explicit CustomMenu(QWidget* parent = nullptr);

    /// Whether the event is a press of Space or Enter, which choose an entry as a click does.
    static bool isChoosingKey(const QEvent* event);
    /// Gives an entry's frame the focus ring when Tab reaches it, but not after a click or at the start.
    static void updateFocusRing(QObject* frame, const QEvent* event);

    void setState(int state);
    bool isChecked() const { return m_checked; }
    void setMenuType(int type) { m_type = type; }
    /// Makes the entry a heading: it keeps its look under the mouse, takes no focus and leaves space for
    /// buttons beside it.
    void setStaticEntry(bool isStatic);

    void setText(const QString& text);
    void setIcon(const QIcon& icon);
    void setMenuToolTip(const QString& text);
    /// Where the icon is on the screen.
    QPoint iconGlobalPos() const;

    void hideText();
    void showExpanded();

signals:
    void sigMenuBtnClicked();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void choose();

    QFrame* m_frame;
    QLabel* m_icon;
    QLabel* m_text;
    bool m_checked = false;
    int m_type = Page;
    bool m_static = false;
};

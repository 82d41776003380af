#include "CCheckPswdStrengthWdt.h"

#include <QEvent>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

namespace
{
constexpr int ShortPassword = 8;
enum CharacterClass { Digit = 1, Letter = 2, Other = 4 };

int classOf(QChar character)
{
    const char code = character.toLatin1(); // 0 outside Latin-1
    if (code >= '0' && code <= '9')
        return Digit;
    if ((code >= 'A' && code <= 'Z') || (code >= 'a' && code <= 'z'))
        return Letter;
    return Other;
}
} // namespace

CCheckPswdStrengthWdt::CCheckPswdStrengthWdt(QWidget* parent) : QWidget(parent)
{
    setObjectName(QStringLiteral("CCheckPswdStrengthWdt"));
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(3);
    grid->setVerticalSpacing(5);

    static const char* const names[] = {"Weak", "Middle", "Strong"};
    for (int level = 0; level < 3; ++level) {
        auto* bar = new QPushButton(this);
        bar->setObjectName(QStringLiteral("btn") + names[level]);
        bar->setFixedHeight(6);
        bar->setFocusPolicy(Qt::NoFocus);
        bar->setCheckable(true);
        bar->installEventFilter(this);
        auto* label = new QLabel(this);
        label->setObjectName(QStringLiteral("label") + names[level]);
        label->setAlignment(Qt::AlignCenter);
        grid->addWidget(bar, 0, level);
        grid->addWidget(label, 1, level);
        m_bars[level] = bar;
        m_labels[level] = label;
    }
    retranslateUi();
}

void CCheckPswdStrengthWdt::retranslateUi()
{
    m_labels[0]->setText(tr("Weak"));
    m_labels[1]->setText(tr("Medium"));
    m_labels[2]->setText(tr("Strong"));
}

int CCheckPswdStrengthWdt::getStrengthClasses(const QString& text)
{
    if (text.isEmpty())
        return 0;
    if (text.size() <= ShortPassword)
        return Other;
    int classes = 0;
    for (const QChar character : text)
        classes |= classOf(character);
    return classes;
}

void CCheckPswdStrengthWdt::slotChangeStrength(const QString& text)
{
    const int classes = getStrengthClasses(text);
    const int lit = bool(classes & Digit) + bool(classes & Letter) + bool(classes & Other);
    for (int level = 0; level < 3; ++level)
        m_bars[level]->setChecked(level < lit);
    m_nLevel = lit > 0 ? lit - 1 : 3;
}

bool CCheckPswdStrengthWdt::eventFilter(QObject* watched, QEvent* event)
{
    const bool isClick =
        event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    return (isClick && watched != this) || QWidget::eventFilter(watched, event);
}

#include "moc_CCheckPswdStrengthWdt.cpp"

/*
 * Renders a window onto a paint device that collects text instead of pixels, and judges what was
 * painted together with what the visible widgets hold. A plain vowel outside markup and data
 * counts as English; a trailing ellipsis or too little width counts as cut. Widgets that shorten
 * on purpose are excused from the second fault, but not from the first. Findings accumulate over
 * calls, so one object can read several windows in turn.
 */
#pragma once

#include "support/MadeUpLanguage.h"
#include "widgets/CVTTableModel.h"
#include "widgets/ElidedLabel.h"

#include <QtWidgets>

/// Takes down the texts that are painted on it, as they are painted: shortened ones end in an ellipsis.
class PaintedTexts : public QPaintDevice, private QPaintEngine
{
public:
    // Device and engine are one object, and rendering happens here, so the texts are complete once
    // it is constructed. The image is not painted on; it only supplies the size and resolution
    // that Qt asks a device for.
    explicit PaintedTexts(QWidget* window)
        : QPaintEngine(AllFeatures), m_measures(window->size(), QImage::Format_Mono)
    {
        window->render(this);
    }

    QStringList texts;

private:
    QPaintEngine* paintEngine() const override { return const_cast<PaintedTexts*>(this); }
    int metric(PaintDeviceMetric metric) const override
    {
        return qt_paint_device_metric(&m_measures, metric);
    }

    void drawTextItem(const QPointF&, const QTextItem& item) override { texts << item.text(); }
    // QPainter gives up when this returns false, and no text would arrive.
    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    Type type() const override { return User; }
    void updateState(const QPaintEngineState&) override {}
    // Images and shapes are dropped. The base class turns lines, rectangles and ellipses into
    // paths or polygons, so they end here too.
    void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
    void drawPath(const QPainterPath&) override {}
    void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}

    const QImage m_measures;
};

/// Reads windows that speak the made-up language, and notes what is still English and what is cut.
class Proofreader
{
public:
    /// What matches the pattern is data, which no translation changes.
    explicit Proofreader(const QString& data) : m_data("<[^>]*>|&\\w+;|" + data) {}

    QStringList findings() const { return m_findings; }

    void read(QWidget* window)
    {
        // A painted text doesn't tell which widget drew it, so the excused ones are collected
        // first and recognised by their wording.
        QStringList mayBeShort;
        for (const ElidedLabel* label : window->findChildren<ElidedLabel*>()) {
            if (givesWay(label))
                mayBeShort << label->shownText();
        }
        for (const QLineEdit* edit : window->findChildren<QLineEdit*>()) {
            if (givesWay(edit))
                mayBeShort << edit->text();
        }
        const PaintedTexts painted(window);
        for (const QString& text : painted.texts) {
            const QString words = QString(text).remove(m_data);
            if (MadeUpLanguage::hasEnglish(words))
                note("English", window, text);
            if (words.endsWith(QChar(0x2026)) && !mayBeShort.contains(text))
                note("Cut", window, text);
        }
        for (QWidget* widget : window->findChildren<QWidget*>() + QWidgetList{window}) {
            if (!widget->isVisible())
                continue;
            for (const QString& text : textsOf(widget)) {
                if (MadeUpLanguage::hasEnglish(QString(text).remove(m_data)))
                    note("English", widget, text);
            }
            const QString cut = cutText(widget);
            if (!QString(cut).remove(m_data).isEmpty() && !givesWay(widget))
                note("Cut", widget, cut);
        }
    }

private:
    /// The chips of the type filter and the names of scenes are shortened on purpose, and whole in a tooltip.
    static bool givesWay(const QWidget* widget)
    {
        // Climbs the parents until one matches or none is left, so a label deep inside such a
        // widget is excused too.
        return widget && (widget->inherits("CMultiComboBox") || widget->inherits("CCustomSceneContent") ||
                          givesWay(widget->parentWidget()));
    }

    void note(const QString& fault, const QWidget* widget, const QString& text)
    {
        const QString finding = QStringLiteral("%1 in %2, %3 %4: %5")
                                    .arg(fault, widget->window()->metaObject()->className(),
                                         widget->metaObject()->className(), widget->objectName(), text);
        // A window that is read again, or paints a text twice, adds no second entry.
        if (!m_findings.contains(finding))
            m_findings << finding;
    }

    /// Texts that need not be on show at the moment.
    static QStringList textsOf(QWidget* widget)
    {
        // A widget without this property yields an empty text, which has no vowel and passes.
        QStringList texts{widget->toolTip(), widget->property("placeholderText").toString()};
        if (qobject_cast<QDialog*>(widget))
            texts << widget->windowTitle();
        QList<QAction*> actions = widget->actions();
        // The menu of languages names each in its own words.
        if (auto* button = qobject_cast<QPushButton*>(widget);
            button && button->menu() && button->objectName() != "oLanBtn")
            actions += button->menu()->actions();
        for (const QAction* action : actions)
            texts << action->text();
        if (auto* combo = qobject_cast<QComboBox*>(widget))
            texts += textsOf(combo->model());
        if (auto* view = qobject_cast<QAbstractItemView*>(widget); view && view->model())
            texts += textsOf(view->model());
        return texts;
    }

    static QStringList textsOf(const QAbstractItemModel* model)
    {
        QStringList texts;
        for (int column = 0; column < model->columnCount(); ++column) {
            texts << model->headerData(column, Qt::Horizontal).toString();
            for (int row = 0; row < model->rowCount(); ++row) {
                const QVariant value =
                    model->index(row, column)
                        .data(qobject_cast<const CVTTableModel*>(model) ? int(CVTTableModel::CellTextRole)
                                                                        : int(Qt::DisplayRole));
                // A number, for instance, is skipped rather than converted.
                if (value.type() == QVariant::String)
                    texts << value.toString();
            }
        }
        return texts;
    }

    /// The widget's width, less what its parents cut off. What can be scrolled into view is not cut off.
    static int shownWidth(const QWidget* widget)
    {
        // Kept in the coordinates of the current parent while climbing. A label 200 wide at x =
        // 150 in a parent 300 wide spans 150 to 350, is clipped at 300 and leaves 150. Heights
        // play no part.
        QRect shown = widget->rect();
        for (; !widget->isWindow(); widget = widget->parentWidget()) {
            // The content of a scroll area lies in its viewport, so the area is the parent's
            // parent. Its visible scroll bar ends the climb with the width found so far.
            auto* area = qobject_cast<QAbstractScrollArea*>(widget->parentWidget()->parentWidget());
            if (area && area->horizontalScrollBar()->isVisible())
                break;
            shown.translate(widget->x(), 0);
            shown &= QRect(0, 0, widget->parentWidget()->width(), shown.height());
        }
        return shown.width();
    }

    static QString cutText(QWidget* widget)
    {
        const int width = shownWidth(widget);
        const QFontMetrics metrics = widget->fontMetrics();
        if (auto* label = qobject_cast<QLabel*>(widget)) {
            // A wrapped label needs the height for its lines at this width, and room for its
            // widest unbreakable word. Otherwise QLabel's own hint is asked for, past any override
            // in a subclass.
            const bool fits = label->wordWrap() ? label->heightForWidth(width) <= label->height() &&
                                                      label->minimumSizeHint().width() <= width
                                                : label->QLabel::sizeHint().width() <= width;
            return fits ? QString() : label->text();
        }
        // Judged by what the parents clip, not by the width of its text.
        if (auto* button = qobject_cast<QAbstractButton*>(widget); button && width < button->width())
            return button->text();
        if (auto* combo = qobject_cast<QComboBox*>(widget)) {
            QStyleOptionComboBox option;
            option.initFrom(combo);
            const int room =
                combo->style()
                    ->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, combo)
                    .width();
            // The current item isn't enough, as the user can choose another; the first that is too
            // wide is reported.
            for (int item = 0; item < combo->count(); ++item) {
                if (metrics.horizontalAdvance(combo->itemText(item)) > room)
                    return combo->itemText(item);
            }
        }
        return {};
    }

    // Markup comes before the caller's pattern: "&quot;" would otherwise count as English for its
    // u and o.
    const QRegularExpression m_data;
    QStringList m_findings;
};

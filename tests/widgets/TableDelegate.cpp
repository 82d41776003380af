/*
 * Paints single cells with CVTNoFocusDelegate into an off-screen image, then checks either which
 * buttons the view was asked for or which colours reached the pixels. Table ties together one row,
 * a model that answers from a map of roles, a recording view and the delegate. A test fills the
 * map, calls paint() with a column and looks at the result. The view is neither shown nor given
 * the model, because the index goes straight to the delegate.
 */
#include "base/CCustomizedProduct.h"
#include "model/CUIDeviceBean.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/CVTTableModel.h"
#include "widgets/CVTTableView.h"
#include "widgets/StatusCell.h"

#include <QPainter>
#include <QTest>

namespace
{

/// One row; every cell answers with the roles of the test.
class CellModel : public CVTTableModel
{
public:
    explicit CellModel(QList<CUIDeviceBean>* rows) : CVTTableModel(nullptr)
    {
        setRows(rows, &CUIDeviceBean::m_lDevId);
        setCheckable(false);
    }
    int columnCount(const QModelIndex& = {}) const override { return 12; }
    void initHeaderLabels() override {}
    QVariant data(const QModelIndex& index, int role) const override
    {
        // The map takes no notice of the column, so one entry answers for the whole row. The base
        // class is asked even when the map has the role, since the fallback argument is evaluated
        // first.
        return roles.value(role, CVTTableModel::data(index, role));
    }

    QMap<int, QVariant> roles;
};

/// Remembers which buttons the delegate asked for.
class RecordingView : public CVTTableView
{
public:
    QString btnIconPath(int, int btnId) override
    {
        // Ids pile up in the order they are asked for, and a repeated request is stored again, so
        // comparing the list also checks order and number.
        buttons.append(btnId);
        return {};
    }
    QString btnTextColor(int, int) override { return {}; }
    using CVTTableView::optRect;

    QList<int> buttons;

protected:
    void btnPressed(int, int, const QModelIndex&) override {}
    void btnHovered(int, int, const QModelIndex&) override {}
};

struct Table {
    // Members are built in the order they are declared. The model keeps working on rows, and the
    // delegate is given both view and rows, so these must stay declared before it; destruction
    // then runs the other way round.
    explicit Table(int type) : rows{CUIDeviceBean()}, model(&rows), delegate(&view, &rows, type, nullptr) {}

    /// The cell, 200 x 48 at 10,10 on white, as the delegate paints it.
    QImage paint(int column)
    {
        QImage image(260, 80, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        QStyleOptionViewItem option;
        // initFrom() also sets the rectangle from the view, so the cell's own rectangle has to be
        // assigned after it.
        option.initFrom(&view);
        option.rect = QRect(10, 10, 200, 48);
        delegate.paint(&painter, option, model.index(0, column));
        return image;
    }

    QList<CUIDeviceBean> rows;
    CellModel model;
    RecordingView view;
    CVTNoFocusDelegate delegate;
};

// The match is exact, so blended pixels at the edges of glyphs don't count; the tests therefore
// write full blocks to get solid colour. Both edges of the area are included, and it must lie
// within the image.
bool hasColor(const QImage& image, const QRect& area, const QColor& color)
{
    for (int y = area.top(); y <= area.bottom(); ++y) {
        for (int x = area.left(); x <= area.right(); ++x) {
            if (image.pixelColor(x, y) == color)
                return true;
        }
    }
    return false;
}

} // namespace

class TableDelegate : public QObject
{
    Q_OBJECT

private slots:
    void offersTheOperationsOfTheTable_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<int>("column");
        QTest::addColumn<bool>("cloud");
        QTest::addColumn<int>("login");
        QTest::addColumn<QList<int>>("buttons");
        using Ids = QList<int>;
        QTest::newRow("device list") << int(TABLE_DEVICE_LIST) << 11 << true << int(LOGIN_STATE_ONLINE)
                                     << Ids{10, 0, 7, 4, 15};
        // Compared with the first row, a missing cloud service takes away button 7 alone; the
        // failed login in the next row takes away 15 alone.
        QTest::newRow("no cloud service")
            << int(TABLE_DEVICE_LIST) << 11 << false << int(LOGIN_STATE_ONLINE) << Ids{10, 0, 4, 15};
        QTest::newRow("not logged in")
            << int(TABLE_DEVICE_LIST) << 11 << true << int(LOGIN_STATE_FAILED) << Ids{10, 0, 7, 4};
        QTest::newRow("configuration centre")
            << int(TABLE_CONFIG_CENTRE) << 11 << true << int(LOGIN_STATE_ONLINE) << Ids{0, 7, 4};
        QTest::newRow("projects") << int(TABLE_PROJECT) << 6 << true << int(LOGIN_STATE_ONLINE)
                                  << Ids{10, 13, 14};
        QTest::newRow("any other column")
            << int(TABLE_DEVICE_LIST) << 5 << true << int(LOGIN_STATE_ONLINE) << Ids{};
    }
    void offersTheOperationsOfTheTable()
    {
        QFETCH(int, type);
        QFETCH(int, column);
        QFETCH(bool, cloud);
        QFETCH(int, login);
        // The product settings are one shared instance, so the flag is set for each data row
        // before painting rather than carried over from the row before.
        CCustomizedProduct::instance()->m_oProductInfo.m_nCloudService = cloud;
        Table table(type);
        table.model.roles = {{CVTTableModel::LoginStateRole, login},
                             {CVTTableModel::DeviceTypeRole, int(DT_IPC_1)}};
        table.paint(column);
        QTEST(table.view.buttons, "buttons");
        QCOMPARE(table.rows.size(), 1);
        // The button band starts 10 pixels inside the cell and ends with it: 20 + 190 = 210 = 10 +
        // 200. Without buttons the band isn't looked at.
        if (!table.view.buttons.isEmpty())
            QCOMPARE(table.view.optRect(0), QRect(20, 10, 190, 48));

        // The recorder only appends, so the ids of the first paint have to go before the second
        // can show that nothing was asked for.
        table.view.buttons.clear();
        table.delegate.setCustomPaint(false);
        table.paint(column);
        QCOMPARE(table.view.buttons, QList<int>());
    }

    void repeatsWhatFailed_data()
    {
        QTest::addColumn<QList<int>>("buttons");
        // The tag of each row is the status itself and the test reads it back as a number, so a
        // descriptive tag would turn into status 0.
        for (int status : {41, 67})
            QTest::addRow("%d", status) << QList<int>{CVTNoFocusDelegate::BtnRetryDownload};
        for (int status : {8, 16, 19, 66, 68})
            QTest::addRow("%d", status) << QList<int>{CVTNoFocusDelegate::BtnRetryUpgrade};
        for (int status : {7, 20, 42})
            QTest::addRow("%d", status) << QList<int>();
    }
    void repeatsWhatFailed()
    {
        Table table(TABLE_SOLUTION_DEVICE);
        table.rows[0].m_enUpgradeStatus = QByteArray(QTest::currentDataTag()).toInt();
        table.model.roles = {{CVTTableModel::CellKindRole, int(CVTNoFocusDelegate::CellRetry)}};
        table.paint(8);
        QTEST(table.view.buttons, "buttons");
    }

    void coloursResults_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QColor>("color");
        QTest::addColumn<bool>("hasSign");
        QTest::newRow("failed") << 8 << QColor("#B7262D") << true;
        QTest::newRow("timed out") << 45 << QColor("#B7262D") << true;
        QTest::newRow("succeeded") << 7 << QColor(Qt::black) << true;
        QTest::newRow("upgradeable") << 61 << QColor(Qt::black) << true;
        QTest::newRow("downloading") << 39 << QColor(Qt::black) << false;
        QTest::newRow("waiting") << 14 << QColor("#666666") << false;
    }
    void coloursResults()
    {
        QFETCH(int, status);
        QFETCH(QColor, color);
        Table table(TABLE_UPGRADE_DEVICE);
        const auto paint = [&](StatusCell::Kind kind) {
            // Eight full blocks give the text large areas of pure colour, which hasColor() can
            // find whatever the font.
            table.model.roles = {{CVTTableModel::StatusCellRole,
                                  QVariant::fromValue(StatusCell{kind, QString("█").repeated(8)})}};
            return table.paint(9);
        };
        const QImage image = paint(StatusCell::kindOf(status));
        // The area covers x 38 to 207, right of the place for the sign and still inside the cell,
        // which ends at 209. A coloured sign therefore can't pass for coloured text.
        QVERIFY(hasColor(image, QRect(38, 10, 170, 46), color));
        const QRect sign(16, 12, 16, 40);
        // A Busy cell with the same text serves as the picture without a sign; any difference in
        // the sign's place counts as one. Downloading (39) has to match it there.
        QTEST(image.copy(sign) != paint(StatusCell::Busy).copy(sign), "hasSign");
    }

    void drawsTheProgressOfAnUpgrade()
    {
        Table table(TABLE_SOLUTION_DEVICE);
        const auto isFilledAtTheMiddle = [&](int percent) {
            table.model.roles = {
                {CVTTableModel::StatusCellRole,
                 QVariant::fromValue(StatusCell{StatusCell::Busy, "Upgrading", {}, percent})}};
            // The strip starts at x 115, just right of the cell's middle at 110, so a bar at 10
            // percent ends before it and one at 90 percent runs through it.
            return hasColor(table.paint(9), QRect(115, 34, 5, 20), QColor("#2C66C8"));
        };
        QVERIFY(!isFilledAtTheMiddle(10));
        QVERIFY(isFilledAtTheMiddle(90));
    }

    void makesRoomForAReasonThatWraps()
    {
        const QFontMetrics metrics(QApplication::font());
        const StatusCell status{StatusCell::Failed, "Failed", "wwwwwwwwww wwwwwwwwww wwwwwwwwww"};
        QCOMPARE(status.height(metrics, 2000), 48);
        // The width holds one word but not two, so the reason takes three lines. The first fits
        // the usual 48 pixels and the other two add 16 each, giving 80.
        QCOMPARE(status.height(metrics, metrics.horizontalAdvance("wwwwwwwwww") + 40), 48 + 2 * 16);
    }

    void endsLongTextsInsideTheCell()
    {
        Table table(TABLE_DEVICE_LIST);
        table.model.roles = {{CVTTableModel::CellTextRole, QString("█").repeated(100)}};
        const QImage image = table.paint(1);
        // The first 20 pixels of the cell stay free of text, so it may start at x 30 at the
        // earliest.
        QVERIFY(!hasColor(image, QRect(10, 10, 20, 46), Qt::black));
        QVERIFY(hasColor(image, QRect(30, 10, 180, 46), Qt::black));
        // The image is 50 pixels wider than the right edge of the cell. That strip must still be
        // white, which shows that the text was cut and not merely painted on.
        QImage beside(50, 80, image.format());
        beside.fill(Qt::white);
        QCOMPARE(image.copy(210, 0, 50, 80), beside);
    }
};

QTEST_MAIN(TableDelegate)
#include "TableDelegate.moc"

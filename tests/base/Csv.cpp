/*
 * Checks writing and reading of CSV text and the comparison of a serial number with a cell that a
 * spreadsheet may have changed. Values go through toCsvLine() and back through readCsv(), then
 * readCsv() gets text from other writers, including quotes that nothing closes. holdsSerial() is
 * tested on its own with pairs of cell and serial number.
 */
#include "base/Csv.h"

#include <QtTest>

class CsvTest : public QObject
{
    Q_OBJECT
private slots:
    void readsBackWhatItWrites_data()
    {
        QTest::addColumn<QString>("value");
        QTest::addColumn<QString>("cell");
        // Separators, tabs and line breaks make a cell quoted, and so does a quote at its start. A
        // quote further inside does not, as in 19" rack; only within a quoted cell are quotes
        // doubled.
        const struct {
            const char* name;
            const char* value;
            const char* cell;
        } rows[] = {
            {"usual", "Gate 1", "Gate 1"},
            {"empty", "", ""},
            {"comma", "Lobby, north", "\"Lobby, north\""},
            {"semicolon", "Gate; east", "\"Gate; east\""},
            {"tab", "\t007", "\"\t007\""},
            {"inches", "19\" rack", "19\" rack"},
            {"comma and quotes", "\"Old\" gate, 19\"", "\"\"\"Old\"\" gate, 19\"\"\""},
            {"in quotes", "\"Lobby\"", "\"\"\"Lobby\"\"\""},
            {"two lines", "Gate\n1", "\"Gate\n1\""},
        };
        for (const auto& row : rows)
            QTest::newRow(row.name) << QString(row.value) << QString(row.cell);
    }
    void readsBackWhatItWrites()
    {
        QFETCH(QString, value);
        QFETCH(QString, cell);
        // The value stands once in the middle and once at the end, since a separator ends the one
        // and the line end the other.
        const QStringList values{"first", value, value};
        const QString line = toCsvLine(values);
        QCOMPARE(line, "first," + cell + ',' + cell);
        // toCsvLine() adds no line end, so it is put between the lines here. The parentheses keep
        // the preprocessor from taking the comma in the braces for the next macro argument.
        QCOMPARE(readCsv(line + '\n' + line), (QList<QStringList>{values, values}));
    }

    void readsWhatOthersWrite_data()
    {
        using Lines = QList<QStringList>;
        QTest::addColumn<QString>("text");
        QTest::addColumn<Lines>("lines");
        // A comma at the end of a line still starts a cell, so "1,2," has three, the last one
        // empty.
        QTest::newRow("spreadsheet") << "\"a\",\"b \"\"c\"\"\",\"\"\r\n1,2,\r\n"
                                     << Lines{{"a", "b \"c\"", ""}, {"1", "2", ""}};
        // The quote after b is followed by c, neither a separator nor a line end, so it closes
        // nothing. The first quote then counts as text and the cell ends at the comma.
        QTest::newRow("quotes that nothing closes") << "\"a,b\"c,\n\"d,e\n"
                                                    << Lines{{"\"a", "b\"c", ""}, {"\"d", "e"}};
        // Lines without any character are dropped, but a lone comma is a line of two empty cells.
        QTest::newRow("empty lines") << "\n\na\n\n,\n" << Lines{{"a"}, {"", ""}};
        QTest::newRow("nothing") << "" << Lines{};
    }
    void readsWhatOthersWrite()
    {
        QFETCH(QString, text);
        QFETCH(QList<QStringList>, lines);
        QCOMPARE(readCsv(text), lines);
    }

    void knowsARoundedSerialNumber_data()
    {
        QTest::addColumn<QString>("cell");
        QTest::addColumn<QString>("serial");
        QTest::addColumn<bool>("holds");
        // Spreadsheets drop leading zeros and keep 15 digits of a number. With 6 digits
        // 210235800000123 becomes 2.10236E+14, and with 15 digits 21023580000012375678 becomes
        // 21023580000012400000. A cell matches only if rounding the serial number to its digits
        // gives the same value: 21023580000012345678 rounds down to ...123 and so does not fit
        // ...124. A cell that shows all 20 digits was not rounded and must agree in each of them.
        const struct {
            const char* name;
            const char* cell;
            const char* serial;
            bool holds;
        } rows[] = {
            {"text", "SIM1", "SIM1", true},
            {"other text", "SIM1", "SIM2", false},
            {"nothing", "", "210235800000123", false},
            {"without its zeros", "1234", "001234", true},
            {"nothing but zeros", "0", "000000000000", true},
            {"E of its own", "12E4567", "12E4568", false},
            {"number with an E of its own", "12345678E1", "12345679E1", false},
            {"6 digits", "2.10236E+14", "210235800000123", true},
            {"decimal comma", "2,10236E+14", "210235800000123", true},
            {"other 6 digits", "2.10237E+14", "210235800000123", false},
            {"15 digits", "2.10235800000123E+19", "21023580000012345678", true},
            {"other 15 digits, short", "2.10235800000125E+19", "21023580000012345678", false},
            {"not rounded", "210235800000124", "210235800000123", false},
            {"15 digits of 20", "21023580000012300000", "21023580000012345678", true},
            {"other 15 digits", "21023580000012500000", "21023580000012345678", false},
            {"rounded up", "21023580000012400000", "21023580000012375678", true},
            {"next 15 digits", "21023580000012400000", "21023580000012345678", false},
            {"20 digits", "21023580000012345679", "21023580000012345678", false},
        };
        for (const auto& row : rows)
            QTest::newRow(row.name) << QString(row.cell) << QString(row.serial) << row.holds;
    }
    void knowsARoundedSerialNumber()
    {
        QFETCH(QString, cell);
        QFETCH(QString, serial);
        QTEST(holdsSerial(cell, serial), "holds");
    }

    void endsAQuotedCellAtItsLineWhenAskedTo()
    {
        // By default the quote before "one" would be closed by the one after "two" and swallow a
        // line break. In this mode both become plain text and each line stays a record, while
        // "x,y" closes within its line and is still unquoted.
        QCOMPARE(readCsv("a,\"one\nb,two\"\nc,\"x,y\"\n", QuotedCells::EndAtTheirLine),
                 (QList<QStringList>{{"a", "\"one"}, {"b", "two\""}, {"c", "x,y"}}));
    }
};

QTEST_GUILESS_MAIN(CsvTest)
#include "Csv.moc"

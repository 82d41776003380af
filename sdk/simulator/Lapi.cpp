#include "Lapi.h"

QByteArray answerLapi(Device&, const QByteArray&, int, const QByteArray&)
{
    return R"({"Response":{"ResponseString":"Not Supported","StatusString":"Not Supported","StatusCode":1}})";
}

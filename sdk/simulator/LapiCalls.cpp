#include "Call.h"
#include "Lapi.h"

#include <cstdlib>
#include <cstring>

int32_t KAVRIX_HttpSendWithWait(void* login, const char* path, int32_t method, const char* body, char** reply,
                                int32_t* length)
{
    const Request request{"KAVRIX_HttpSendWithWait", method, -1, path};
    return onDevice(login, request, [=](Call& call) {
        if (!path || !reply)
            return KAVRIX_ERROR_PARAMETER;
        QByteArray text = answerLapi(*call.device, path, method, body);
        for (const Fault& fault : call.faults) {
            if (fault.hasReply)
                text = fault.reply;
        }
        char* const copy = strdup(text.constData());
        call.site.replies.insert(copy);
        *reply = copy;
        if (length)
            *length = text.size();
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_HttpSendDataFree(char* reply)
{
    if (!reply)
        return 1;
    Call call({"KAVRIX_HttpSendDataFree"});
    if (!call.site.replies.erase(reply))
        return call.finish(KAVRIX_ERROR_PARAMETER);
    free(reply);
    return call.finish(KAVRIX_ERROR_NONE);
}

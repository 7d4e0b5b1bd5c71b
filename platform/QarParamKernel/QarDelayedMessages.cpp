#include "QarMsgCatalog.h"
#include "QarSysWeakRef.h"
#include "QarTellOfFailure.h"
#include "QarUserHandler.h"
#include "QarZebRunningText.h"
#include "QarZebValueServices.h"

#include <list>
#include <map>
#include <utility>

namespace
{
struct Queue {
    using Messages = std::list<QarDelayedMessage>;
    static constexpr std::size_t most = 10'000; // a host may never show them

    Messages messages;
    int leftOut = 0; // how many of the oldest were dropped
    // Messages with flag 1, each of which replaces the former one of its object and key. Checks send one after every
    // evaluation, so finding the former one must be cheap.
    struct Latest {
        Messages::iterator message;
        QarBaseUnknown_WR object;
        std::uint64_t run = QarZebRunningText::Chain();
        int count = 1; // of the messages for which the run has asked for this key
    };
    std::map<std::pair<std::int64_t, QarUnicodeString>, Latest> latest;

    // Never destroyed: an error can still be reported after `main`.
    static Queue& Get()
    {
        static auto* queue = new Queue;
        return *queue;
    }

    void Add(const QarDelayedMessage& message, const QarBaseUnknown_WR& object)
    {
        const auto added = messages.insert(messages.end(), message);
        if (message.flag == 1) ReplaceFormer({added, object});
        if (messages.size() > most) LeaveOutFirst();
    }

    void ReplaceFormer(const Latest& added)
    {
        const auto [former, isFirst] = latest.try_emplace({added.message->identity, added.message->key}, added);
        if (isFirst) return;
        if (former->second.object == added.object) messages.erase(former->second.message);
        former->second = added;
    }

    QarUnicodeString KeyInRun(QarUnicodeString key, std::int64_t identity)
    {
        const std::uint64_t run = QarZebRunningText::Chain();
        const auto find = [&] { return latest.find({identity, key}); };
        for (auto sent = find(); run && sent != latest.end() && sent->second.run == run; sent = find())
            key += "\x1f" + QarNumberText(++sent->second.count);
        return key;
    }

    void LeaveOutFirst()
    {
        const QarDelayedMessage& first = messages.front();
        const auto known = latest.find({first.identity, first.key});
        if (known != latest.end() && known->second.message == messages.begin()) latest.erase(known);
        leftOut += first.result != 1;
        messages.pop_front();
    }
};

std::int64_t IdentityOf(const QarBaseUnknown_var& object)
{
    return reinterpret_cast<std::int64_t>(object ? object->Identity() : nullptr);
}

// The message's own title, unless it only repeats the text. The object's path stands in front, unless title or text
// name the object already.
QarUnicodeString TitleOf(const QarDelayedMessage& message)
{
    const QarUnicodeString title = message.title == message.text ? "" : message.title.Strip(1, ' ');
    const std::u16string_view path = message.objectName.Units();
    const QarUnicodeString name(path.substr(path.rfind(u'\\') + 1));
    if (!name.GetLengthInChar() || title.SearchSubString(name) >= 0) return title;
    if (message.text.SearchSubString("\"" + message.objectName + "\"") >= 0) return title;
    return title.GetLengthInChar() ? message.objectName + ": " + title : message.objectName;
}

const char* KindOf(const QarDelayedMessage& message)
{
    return message.kind == "E" ? "Error" : message.kind == "W" ? "Warning" : "Information";
}

} // namespace

void QarZebValueServices::AddDelayedMessage(const QarIContainer_var& container, const QarUnicodeString& objectName,
                                            const QarUnicodeString& text, const QarUnicodeString& title,
                                            const QarUnicodeString& kind, int flag, const QarUnicodeString& key,
                                            std::int64_t identity, int result)
{
    if (!messagesEnabled_) return;
    QarTellOfFailure([&] {
        Queue::Get().Add({container, objectName, text, title, kind, flag, key, identity, result}, {});
    });
}

void QarZebValueServices::AddDelayedMessage(const QarIContainer_var& container, const QarUnicodeString& objectName,
                                            const QarUnicodeString& text, const QarUnicodeString& title,
                                            const QarUnicodeString& kind, int flag, const QarUnicodeString& key,
                                            const QarBaseUnknown_var& object, int result)
{
    if (!messagesEnabled_) return;
    QarTellOfFailure([&] {
        Queue::Get().Add({container, objectName, text, title, kind, flag, key, IdentityOf(object), result}, object);
    });
}

QarUnicodeString QarZebValueServices::KeyInRun(const QarUnicodeString& key, const QarBaseUnknown_var& object)
{
    return Queue::Get().KeyInRun(key, IdentityOf(object));
}

std::vector<QarDelayedMessage> QarZebValueServices::DelayedMessages()
{
    const Queue::Messages& messages = Queue::Get().messages;
    return {messages.begin(), messages.end()};
}

void QarZebValueServices::ShowDelayedMessages()
{
    // Messages that the handler causes while it shows these wait for the next call.
    const Queue shown = std::exchange(Queue::Get(), {});
    if (shown.leftOut)
        QarUserHandler::Get().Show(
            {"Information", "", QarGetNlsString("QarParamKernel", "MessagesLeftOut", {QarNumberText(shown.leftOut)})});
    for (const QarDelayedMessage& message : shown.messages)
        if (message.result != 1) QarUserHandler::Get().Show({KindOf(message), TitleOf(message), message.text});
    if (std::exchange(lacksMemory_, false))
        QarUserHandler::Get().Show({"Error", "", QarGetNlsString("QarDuvEvaluationErrors", "NoMemory")});
}

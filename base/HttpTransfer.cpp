#include "base/HttpTransfer.h"

#include <sys/socket.h>

using std::chrono::steady_clock;

namespace Quillmere {

namespace {

/// Bytes of a body that may wait for its reader; the connection pauses beyond them.
constexpr size_t MostWaiting = 1024 * 1024;
constexpr size_t LongestTrailer = 64 * 1024;

HttpTransfer& Self(void* transfer)
{
    return *static_cast<HttpTransfer*>(transfer);
}

QByteArray Line(const HttpHeader& header)
{
    const QByteArray line = header.Value.isEmpty() ? header.Name + ";" : header.Name + ": " + header.Value;
    if (line.contains('\r') || line.contains('\n'))
        throw Exception(ErrorKind::Argument, "A header contains a line break");
    return line;
}

/// Programs that we start must not inherit our connections.
curl_socket_t OpenSocket(void*, curlsocktype, curl_sockaddr* address)
{
    return socket(address->family, address->socktype | SOCK_CLOEXEC, address->protocol);
}

ErrorKind KindOf(CURLcode code)
{
    if (code == CURLE_ABORTED_BY_CALLBACK)
        return ErrorKind::Cancelled;
    return code == CURLE_OPERATION_TIMEDOUT ? ErrorKind::TimeOut : ErrorKind::Network;
}

}

HttpClientState::HttpClientState(const HttpSettings& settings)
    : Settings(settings), CertificateFile(qgetenv("SSL_CERT_FILE"))
{
}

HttpClientState::~HttpClientState()
{
    if (m_share)
        Curl().share_cleanup(m_share);
}

CURLSH* HttpClientState::Share()
{
    if (!m_share) {
        m_share = Curl().share_init();
        Curl().share_setopt(m_share, CURLSHOPT_SHARE, CURL_LOCK_DATA_SSL_SESSION);
        if (Settings.KeepsCookies)
            Curl().share_setopt(m_share, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
    }
    return m_share;
}

HttpTransfer::HttpTransfer(const HttpRequest& request, std::shared_ptr<HttpClientState> client)
    : m_request(request), m_client(std::move(client))
{
    // A name without a value keeps libcurl from adding a header of its own.
    for (const char* unwanted : {"Accept:", "Content-Type:", "Expect:"})
        AddHeaderLine(unwanted);
    for (const HttpHeader& header : request.Headers)
        AddHeaderLine(Line(header));
}

void HttpTransfer::AddHeaderLine(const QByteArray& line)
{
    m_headerLines.reset(Curl().slist_append(m_headerLines.release(), line.constData()));
}

/// Waits for the condition. Throws when the server is silent for too long; bytes that are being sent prolong the wait.
template <class Condition>
void HttpTransfer::Await(Lock& lock, const std::stop_token& stop, Condition condition)
{
    const auto limit = m_client->Settings.SilenceLimit;
    m_lastMove = steady_clock::now();
    while (!m_changed.wait_until(lock, stop, m_lastMove + limit, condition)) {
        ThrowIfCancelled(stop);
        if (steady_clock::now() < m_lastMove + limit)
            continue;
        m_client->LastSilence = steady_clock::now();
        throw Exception(ErrorKind::TimeOut, "The server was silent for too long");
    }
    ThrowIfCancelled(stop);
}

void HttpTransfer::AwaitReply(std::stop_token stop, HttpReply& reply)
{
    Lock lock(m_mutex);
    Await(lock, stop, [this] { return m_status || m_hasEnded; });
    if (!m_status)
        throw *m_failure;
    reply.Status = m_status;
    reply.Headers = m_headers;
}

bool HttpTransfer::NextBlock(std::stop_token stop, std::string& block)
{
    block.clear();
    Lock lock(m_mutex);
    Await(lock, stop, [this] { return !m_arrived.empty() || m_hasEnded; });
    if (m_arrived.empty() && m_failure)
        throw *m_failure;
    block.swap(m_arrived);
    return std::exchange(m_isPaused, false);
}

bool HttpTransfer::HasEnded()
{
    std::scoped_lock lock(m_mutex);
    return m_hasEnded;
}

CURLcode HttpTransfer::Prepare()
{
    m_handle.reset(Curl().easy_init());
    m_setup = CURLE_OK;
    SetRequest();
    SetConnection();
    SetReuse();
    SetReceivers();
    return m_setup;
}

template <class Value>
void HttpTransfer::Set(CURLoption option, Value value)
{
    if (m_setup == CURLE_OK)
        m_setup = Curl().easy_setopt(m_handle.get(), option, value);
}

void HttpTransfer::SetRequest()
{
    Set(CURLOPT_URL, m_request.Url.constData());
    Set(CURLOPT_HTTPHEADER, m_headerLines.get());
    if (m_request.Method == "GET")
        return;
    Set(CURLOPT_POSTFIELDS, m_request.Body.constData());
    Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(m_request.Body.size()));
    Set(CURLOPT_CUSTOMREQUEST, m_request.Method.constData());
    // A reused connection may turn out dead, and libcurl would silently send the request again.
    Set(CURLOPT_FRESH_CONNECT, long(m_request.IfRepeated == Repeat::Harmful));
}

void HttpTransfer::SetConnection()
{
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    Set(CURLOPT_SSLVERSION, long(CURL_SSLVERSION_TLSv1_2));
    Set(CURLOPT_CONNECTTIMEOUT_MS, long(m_client->Settings.ConnectLimit.count()));
    Set(CURLOPT_OPENSOCKETFUNCTION, &OpenSocket);
    Set(CURLOPT_NOSIGNAL, 1L);
    // Without it, ending a transfer waits for the name look-up, and all others with it.
    Set(CURLOPT_QUICK_EXIT, 1L);
    Set(CURLOPT_SHARE, m_client->Share());
    if (m_client->Settings.KeepsCookies)
        Set(CURLOPT_COOKIEFILE, "");
    if (m_client->ForgetsCookies.exchange(false))
        Set(CURLOPT_COOKIELIST, "ALL");
    if (!m_client->Settings.UsesSystemProxy)
        Set(CURLOPT_PROXY, "");
    Set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
    // With a folder of certificates libcurl doesn't keep what it has read, which then costs 23 ms a connection.
    Set(CURLOPT_CAPATH, nullptr);
    if (!m_client->CertificateFile.isEmpty())
        Set(CURLOPT_CAINFO, m_client->CertificateFile.constData());
}

/// After a sleep or in another network, kept connections are dead without a sign: each would cost a whole wait.
void HttpTransfer::SetReuse()
{
    const auto sinceSilence = steady_clock::now() - m_client->LastSilence.load();
    Set(CURLOPT_MAXAGE_CONN, 15L); // unused
    Set(CURLOPT_MAXLIFETIME_CONN, long(1 + std::chrono::floor<std::chrono::seconds>(sinceSilence).count()));
}

void HttpTransfer::SetReceivers()
{
    using Receiver = size_t (*)(const char*, size_t, size_t, void*);
    const Receiver header = [](const char* text, size_t, size_t size, void* self) {
        return Self(self).TakeHeader({text, size});
    };
    const Receiver body = [](const char* data, size_t, size_t size, void* self) {
        return Self(self).TakeBody({data, size});
    };
    using Progress = int (*)(void*, curl_off_t, curl_off_t, curl_off_t, curl_off_t);
    const Progress progress = [](void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent) {
        Self(self).NoteSent(sent);
        return 0;
    };
    Set(CURLOPT_HEADERFUNCTION, header);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_WRITEFUNCTION, body);
    Set(CURLOPT_WRITEDATA, this);
    Set(CURLOPT_XFERINFOFUNCTION, progress);
    Set(CURLOPT_XFERINFODATA, this);
    Set(CURLOPT_NOPROGRESS, 0L);
}

void HttpTransfer::NoteSent(curl_off_t size)
{
    std::scoped_lock lock(m_mutex);
    if (std::exchange(m_sent, size) != size)
        m_lastMove = steady_clock::now();
}

size_t HttpTransfer::TakeHeader(std::string_view text)
{
    const QByteArray line = QByteArray(text.data(), qsizetype(text.size())).trimmed();
    const qsizetype colon = line.indexOf(':');
    std::scoped_lock lock(m_mutex);
    if (m_status) { // what follows a chunked body belongs to no one, and libcurl keeps it
        m_trailer += text.size();
        return m_trailer > LongestTrailer ? 0 : text.size();
    }
    if (line.startsWith("HTTP/"))
        m_headers.clear();
    else if (line.isEmpty())
        TakeStatus();
    else if (colon > 0)
        m_headers.push_back({line.first(colon), line.sliced(colon + 1).trimmed()});
    return text.size();
}

/// A status below 200 only announces the reply.
void HttpTransfer::TakeStatus()
{
    long status = 0;
    Curl().easy_getinfo(m_handle.get(), CURLINFO_RESPONSE_CODE, &status);
    m_status = status >= 200 ? int(status) : 0;
    m_changed.notify_one();
}

size_t HttpTransfer::TakeBody(std::string_view block)
{
    std::scoped_lock lock(m_mutex);
    m_isPaused = m_arrived.size() + block.size() > MostWaiting;
    if (m_isPaused)
        return CURL_WRITEFUNC_PAUSE;
    m_arrived.append(block);
    m_changed.notify_one();
    return block.size();
}

bool HttpTransfer::CanStartAgain(CURLcode code)
{
    long newConnections = 0;
    Curl().easy_getinfo(m_handle.get(), CURLINFO_NUM_CONNECTS, &newConnections);
    if (code != CURLE_SEND_ERROR || newConnections > 0 || m_status)
        return false;
    return Curl().easy_setopt(m_handle.get(), CURLOPT_FRESH_CONNECT, 1L) == CURLE_OK;
}

void HttpTransfer::End(CURLcode code)
{
    m_handle.reset();
    m_request.Body.clear(); // so that its owner alone has it again, and can reuse its memory
    std::scoped_lock lock(m_mutex);
    m_hasEnded = true;
    if (code == CURLE_OK && !m_status) // closed within the headers, which libcurl takes for an end
        code = CURLE_GOT_NOTHING;
    if (code != CURLE_OK) // libcurl's more detailed text can hold the password of a proxy
        m_failure = Exception(KindOf(code), Curl().easy_strerror(code));
    if (code == CURLE_ABORTED_BY_CALLBACK)
        m_arrived.clear();
    m_changed.notify_one();
}

}

#pragma once

#include "base/Http.h"

#include <QTemporaryFile>

#include <atomic>
#include <list>
#include <thread>

using EVP_PKEY = struct evp_pkey_st;
using SSL = struct ssl_st;
using SSL_CTX = struct ssl_ctx_st;

namespace Quillmere {

/// Answers in place of other hosts over real TLS: to its clients it is a proxy on loopback, but the tunnels that it
/// opens end here, at an `HttpClient`. Where that one fails, the connection breaks.
class TlsServer
{
public:
    /// `hosts` are the names in its certificate; they can begin with "*.".
    TlsServer(std::shared_ptr<HttpClient> answers, const QList<QByteArray>& hosts);
    /// Breaks all connections, and ends what `answers` is doing.
    ~TlsServer();

    /// Leads this process, and those that it starts from now on, to the server: libcurl reads these variables.
    void SetEnvironment() const;

    QByteArray ProxyAddress() const { return m_address; }
    QString CertificateFile() const { return m_certificate.fileName(); }

private:
    struct Connection
    {
        /// Breaks it.
        ~Connection();

        const int Socket;
        std::atomic<bool> IsOver = false;
        std::thread Thread = {};
    };

    void MakeCertificate(const QList<QByteArray>& hosts);
    void Accept();
    void Serve(int socket);
    void ServeRequests(SSL* tls);
    void Answer(SSL* tls, const HttpRequest& request);

    const std::shared_ptr<HttpClient> m_answers;
    const std::unique_ptr<SSL_CTX, void (*)(SSL_CTX*)> m_context;
    QTemporaryFile m_certificate;
    const int m_listener;
    QByteArray m_address;
    std::list<Connection> m_connections; // of the accepting thread
    std::thread m_accepting;
};

}

/*
 * Plays an HTTPS proxy and the hosts behind it. A CONNECT is granted whatever its target, but TLS
 * ends right here, with a certificate made for the given hosts. The decrypted requests go to an
 * HttpClient in the same process, and its replies go back over the connection. One thread accepts,
 * and each connection has its own, which answers one request after the other. Clients find the
 * server through SetEnvironment, which has to be called before they are started.
 */
#include "tests/e2e/TlsServer.h"

#include "base/Errors.h"

#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <csignal>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Quillmere {

namespace {

constexpr qsizetype BlockSize = 256 * 1024;

int Listen()
{
    // SOCK_CLOEXEC keeps the socket out of the programs that a test starts. Port 0 lets the system
    // choose a free one, so that several servers can run at once.
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address{
        .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    if (bind(listener, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 || listen(listener, 64) != 0)
        ThrowSystemError(errno, "loopback");
    return listener;
}

// Asks the socket for the port that the system chose. The scheme is http because a client speaks
// to its proxy in the clear until CONNECT is granted.
QByteArray AddressOf(int listener)
{
    sockaddr_in address;
    socklen_t size = sizeof address;
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    return "http://127.0.0.1:" + QByteArray::number(ntohs(address.sin_port));
}

/// A request or a CONNECT, with its target in place of an address.
HttpRequest Parse(const QByteArray& head)
{
    QList<QByteArray> lines = head.split('\n');
    const QList<QByteArray> words = lines.takeFirst().split(' ');
    HttpRequest request{.Method = words.value(0), .Url = words.value(1)};
    for (const QByteArray& line : lines) {
        // Splits at the first colon alone, so that "Host: a:80" gives "a:80". Trimming removes the
        // carriage return, and the empty lines at the end have no colon and are skipped.
        if (const qsizetype colon = line.indexOf(':'); colon > 0)
            request.Headers.push_back({line.first(colon), line.sliced(colon + 1).trimmed()});
    }
    return request;
}

/// Reads up to the empty line that ends a head, byte by byte, since what follows belongs to others. Empty at the end.
template <class ReadByte>
QByteArray ReadHead(ReadByte readByte)
{
    QByteArray head;
    char byte = 0;
    while (!head.endsWith("\r\n\r\n")) {
        if (!readByte(&byte))
            return {};
        head += byte;
    }
    return head;
}

bool WriteAll(SSL* tls, const QByteArray& bytes)
{
    // SSL_write has no defined result for zero bytes, so an empty text counts as written.
    return bytes.isEmpty() || SSL_write(tls, bytes.constData(), int(bytes.size())) > 0;
}

}

TlsServer::TlsServer(std::shared_ptr<HttpClient> answers, const QList<QByteArray>& hosts)
    : m_answers(std::move(answers)),
      m_context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free),
      m_listener(Listen()),
      m_address(AddressOf(m_listener))
{
    // Before the thread starts, since connections are made from the context that this fills.
    MakeCertificate(hosts);
    m_accepting = std::thread([this] { Accept(); });
}

TlsServer::~TlsServer()
{
    m_answers->Dispose();
    // Makes accept4 fail, which ends the accepting thread. Only after its join may the list be
    // cleared, since that thread changes it, and the listener is closed last so that its number
    // can't be given to another file while still in use.
    shutdown(m_listener, SHUT_RDWR);
    m_accepting.join();
    m_connections.clear();
    close(m_listener);
}

TlsServer::Connection::~Connection()
{
    // Wakes the thread if it waits for the client. The socket is closed after the join, because
    // the thread uses it until then.
    shutdown(Socket, SHUT_RDWR);
    Thread.join();
    close(Socket);
}

// Changes the environment of the whole process, which programs started later inherit. The proxy
// variable leads them here, and the certificate file makes OpenSSL trust what they meet.
void TlsServer::SetEnvironment() const
{
    qunsetenv("TARVANE_SAMPLE_SERVICE");
    qputenv("https_proxy", m_address);
    qputenv("SSL_CERT_FILE", m_certificate.fileName().toLocal8Bit());
}

/// Self-signed, so that it is also the authority to trust.
void TlsServer::MakeCertificate(const QList<QByteArray>& hosts)
{
    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::unique_ptr<X509, void (*)(X509*)> certificate(X509_new(), X509_free);
    // Extensions, and so the host names below, need version 3.
    X509_set_version(certificate.get(), X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
    // Valid from a day before now until a day after, so that the start isn't a matter of seconds.
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -86'400);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 86'400);
    X509_set_pubkey(certificate.get(), key.get());

    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uchar*>("Test server"), -1, -1, 0);
    X509_set_issuer_name(certificate.get(), name);
    // Two hosts a and b become "DNS:a,DNS:b", the form in which OpenSSL takes alternative names.
    const QByteArray names = "DNS:" + hosts.join(",DNS:");
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, names.constData());
    X509_add_ext(certificate.get(), extension, -1);
    // X509_add_ext has added a copy, so this one is still ours to free.
    X509_EXTENSION_free(extension);
    // Comes after all fields are set, since the signature covers them.
    X509_sign(certificate.get(), key.get(), EVP_sha256());

    // The context takes its own references to certificate and key, so the local owners may let go
    // at the end.
    SSL_CTX_use_certificate(m_context.get(), certificate.get());
    SSL_CTX_use_PrivateKey(m_context.get(), key.get());
    const std::unique_ptr<BIO, void (*)(BIO*)> text(BIO_new(BIO_s_mem()), BIO_free_all);
    PEM_write_bio_X509(text.get(), certificate.get());
    char* data = nullptr;
    const auto size = BIO_get_mem_data(text.get(), &data);
    // Flushed because other processes read the file by its name while it is still open here.
    if (!m_certificate.open() || m_certificate.write(data, size) != size || !m_certificate.flush())
        ThrowSystemError(errno, "certificate");
}

void TlsServer::Accept()
{
    int socket = -1;
    while ((socket = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0) {
        const int sendsAtOnce = 1; // else a body waits 40 ms for the receipt of its headers
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &sendsAtOnce, sizeof sendsAtOnce);
        // Clears away finished connections whenever a new one comes. Destroying one joins its
        // thread, which has nothing left to do once IsOver is set.
        m_connections.remove_if([](const Connection& connection) { return connection.IsOver.load(); });
        // The thread keeps this reference, which stays valid while other elements of the list come
        // and go.
        Connection& connection = m_connections.emplace_back(socket);
        connection.Thread = std::thread([this, &connection] {
            Serve(connection.Socket);
            connection.IsOver = true;
        });
    }
}

void TlsServer::Serve(int socket)
{
    // A client that has gone is an error of the write, not the end of the process.
    sigset_t broken;
    sigemptyset(&broken);
    sigaddset(&broken, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &broken, nullptr);

    const QByteArray head = ReadHead([&](char* byte) { return recv(socket, byte, 1, 0) == 1; });
    // Anything but a CONNECT, also a connection that ends before its head does, is closed without
    // an answer.
    if (Parse(head).Method == "CONNECT") {
        const QByteArray established = "HTTP/1.1 200 Connection established\r\n\r\n";
        send(socket, established.constData(), size_t(established.size()), 0);
        const std::unique_ptr<SSL, void (*)(SSL*)> tls(SSL_new(m_context.get()), SSL_free);
        SSL_set_fd(tls.get(), socket);
        if (SSL_accept(tls.get()) == 1)
            ServeRequests(tls.get());
    }
    // Tells the client that it is over, but leaves closing to the destructor of Connection, which
    // still uses the descriptor.
    shutdown(socket, SHUT_RDWR);
}

void TlsServer::ServeRequests(SSL* tls)
{
    while (true) {
        const QByteArray head = ReadHead([&](char* byte) { return SSL_read(tls, byte, 1) == 1; });
        if (head.isEmpty())
            return;
        HttpRequest request = Parse(head);
        request.Url.prepend("https://" + ValueOf(request.Headers, "Host"));
        // Without a Content-Length this is 0, and the loop below is passed over.
        request.Body.resize(ValueOf(request.Headers, "Content-Length").toLongLong());
        for (qsizetype size = 0; size < request.Body.size();) {
            // One SSL_read gives at most one TLS record, so a larger body takes several.
            const int count = SSL_read(tls, request.Body.data() + size, int(request.Body.size() - size));
            if (count <= 0)
                return;
            size += count;
        }
        try {
            Answer(tls, request);
        } catch (const Exception&) {
            // Whatever fails in the answer ends the connection, perhaps in the middle of a body,
            // just as a broken network would.
            return;
        }
    }
}

void TlsServer::Answer(SSL* tls, const HttpRequest& request)
{
    const auto reply = m_answers->Send(request, {});
    QByteArray head = "HTTP/1.1 " + QByteArray::number(reply->Status) + " Test\r\n";
    // Headers go out as they are and the body is sent without chunking, so they alone tell the
    // client where it ends.
    for (const HttpHeader& header : reply->Headers)
        head += header.Name + ": " + header.Value + "\r\n";
    bool isOpen = WriteAll(tls, head + "\r\n");

    QByteArray block(BlockSize, 0);
    // Passes on each block as soon as it is read, so a large file is never whole in memory here. A
    // size of 0 is the end.
    while (const size_t size = reply->Read(std::span(block.data(), size_t(block.size())), {})) {
        isOpen = isOpen && SSL_write(tls, block.constData(), int(size)) > 0;
        // Stops reading a reply that nobody receives; ServeRequests catches this and ends the
        // connection.
        if (!isOpen)
            throw Exception(ErrorKind::Network, "The client has gone");
    }
}

}

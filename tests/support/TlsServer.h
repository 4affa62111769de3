#pragma once

#include <openssl/pem.h>
#include <openssl/ssl.h>

#include <memory>
#include <string>

#include "sample/servers/LoopbackServer.h"

/// An HTTPS server that sends the same answer to every request. Its certificate is self-signed, so a client refuses it
/// unless it is told to trust `Certificate`.
class TlsServer {
public:
    /// `answer` is the whole response, beginning with its status line.
    explicit TlsServer(std::string answer) : answer_(std::move(answer)) {
        X509_gmtime_adj(X509_getm_notBefore(certificate_.get()), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate_.get()), 3600);
        X509_set_pubkey(certificate_.get(), key_.get());
        X509_NAME* name = X509_get_subject_name(certificate_.get());
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("localhost"), -1, -1, 0);
        X509_set_issuer_name(certificate_.get(), name);
        X509_sign(certificate_.get(), key_.get(), EVP_sha256());
        SSL_CTX_use_certificate(context_.get(), certificate_.get());
        SSL_CTX_use_PrivateKey(context_.get(), key_.get());
    }

    std::string Url() const { return "https://localhost:" + std::to_string(server_.Port()) + "/"; }
    /// In the PEM format.
    std::string Certificate() const {
        const Owner<BIO, BIO_free_all> text(BIO_new(BIO_s_mem()));
        PEM_write_bio_X509(text.get(), certificate_.get());
        return Take(text.get());
    }

private:
    template <class T, auto Free>
    struct Freed {
        void operator()(T* object) const { Free(object); }
    };
    template <class T, auto Free>
    using Owner = std::unique_ptr<T, Freed<T, Free>>;

    static std::string Take(BIO* bio) {
        std::string bytes(BIO_ctrl_pending(bio), '\0');
        BIO_read(bio, bytes.data(), static_cast<int>(bytes.size()));
        return bytes;
    }

    void Serve(const sample::LoopbackServer::Connection& connection) const {
        const Owner<SSL, SSL_free> tls(SSL_new(context_.get()));
        BIO *received = BIO_new(BIO_s_mem()), *sent = BIO_new(BIO_s_mem());
        SSL_set_bio(tls.get(), received, sent);
        SSL_set_accept_state(tls.get());
        std::string request;
        while (request.find("\r\n\r\n") == std::string::npos) {
            char block[4096];
            const int size = SSL_read(tls.get(), block, sizeof block);  // does the handshake, too
            request.append(block, size > 0 ? size : 0);
            std::string bytes;
            if (!connection.Send(Take(sent)) || (size <= 0 && !connection.Receive(bytes))) {
                return;
            }
            BIO_write(received, bytes.data(), static_cast<int>(bytes.size()));
        }
        SSL_write(tls.get(), answer_.data(), static_cast<int>(answer_.size()));
        SSL_shutdown(tls.get());
        connection.Send(Take(sent));
    }

    const std::string answer_;
    const Owner<EVP_PKEY, EVP_PKEY_free> key_{EVP_EC_gen("P-256")};
    const Owner<X509, X509_free> certificate_{X509_new()};
    const Owner<SSL_CTX, SSL_CTX_free> context_{SSL_CTX_new(TLS_server_method())};
    // It is last, so its threads end before the other members are destroyed.
    sample::LoopbackServer server_{[this](const auto& connection) { Serve(connection); }};
};

#include "core/secrets.hpp"

#include "core/store.hpp"
#include "platform/log.hpp"

#include <fstream>
#include <memory>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

namespace {
constexpr std::size_t keySize = 32, nonceSize = 12, tagSize = 16;

struct Failed : std::runtime_error {
    using std::runtime_error::runtime_error;
};
unsigned char* raw(std::string& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

std::string random(std::size_t size) {
    std::string bytes(size, '\0');
    if (RAND_bytes(raw(bytes), int(size)) != 1) throw Failed("this system gives no random bytes");
    return bytes;
}

std::string asHex(std::string bytes) {
    std::string text(2 * bytes.size() + 1, '\0');
    OPENSSL_buf2hexstr_ex(text.data(), text.size(), nullptr, raw(bytes), bytes.size(), '\0');
    text.pop_back();
    return text;
}
std::string fromHex(const std::string& text) {
    std::string bytes(text.size() / 2, '\0');
    if (OPENSSL_hexstr2buf_ex(raw(bytes), bytes.size(), nullptr, text.c_str(), '\0') != 1) return {};
    return bytes;
}

// AES-256-GCM. The name goes into the tag, so that no secret can be put in another one's place.
std::string ciphered(bool open, std::string key, std::string nonce, std::string name, std::string text, std::string& tag) {
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> made{EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free};
    auto* state = made.get();
    std::string out(text.size(), '\0');
    int size = 0;
    bool good = EVP_CipherInit_ex(state, EVP_aes_256_gcm(), nullptr, raw(key), raw(nonce), !open) == 1 &&
                EVP_CipherUpdate(state, nullptr, &size, raw(name), int(name.size())) == 1 &&
                EVP_CipherUpdate(state, raw(out), &size, raw(text), int(text.size())) == 1 &&
                (!open || EVP_CIPHER_CTX_ctrl(state, EVP_CTRL_GCM_SET_TAG, int(tagSize), tag.data()) == 1) &&
                EVP_CipherFinal_ex(state, raw(out) + size, &size) == 1 &&
                (open || EVP_CIPHER_CTX_ctrl(state, EVP_CTRL_GCM_GET_TAG, int(tagSize), tag.data()) == 1);
    if (!good) throw Failed(open ? "it was changed, or its key was" : "the cipher failed");
    return out;
}

std::string keyIn(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    std::string key(std::istreambuf_iterator<char>(in), {});
    return key.size() == keySize ? key : "";
}
}

void Secrets::set(const std::string& name, const std::string& secret) {
    std::string kept = sealed(name, secret);
    kept.empty() ? store.remove(name) : store.set(name, kept);
}
std::string Secrets::get(const std::string& name) const { return opened(name, store.text(name).value_or("")); }

std::string Secrets::sealed(const std::string& name, const std::string& secret) const {
    if (secret.empty()) return {};
    try {
        std::string key = keyIn(keyFile), nonce = random(nonceSize), tag(tagSize, '\0');
        if (key.empty()) {
            std::error_code none;                       // a damaged one may be mended some day
            std::filesystem::rename(keyFile, keyFile.string() + ".damaged", none);
            writeWhole(keyFile, key = random(keySize), forOwner);
        }
        std::string text = ciphered(false, key, nonce, name, secret, tag);
        return asHex(nonce + tag + text);
    } catch (const std::exception& error) {
        LogError("a secret is not saved: " + std::string(error.what()));
        return {};
    }
}

std::string Secrets::opened(const std::string& name, const std::string& sealed) const {
    std::string kept = fromHex(sealed), key = keyIn(keyFile);
    if (kept.size() < nonceSize + tagSize || key.empty()) return {};
    try {
        std::string tag = kept.substr(nonceSize, tagSize);
        return ciphered(true, key, kept.substr(0, nonceSize), name, kept.substr(nonceSize + tagSize), tag);
    } catch (const Failed&) {
        return {};
    }
}

#include "core/digest.hpp"

#include <algorithm>
#include <fstream>
#include <iconv.h>
#include <openssl/evp.h>

namespace {
EVP_MD_CTX* context(const std::shared_ptr<void>& state) { return static_cast<EVP_MD_CTX*>(state.get()); }

std::string codePage936(std::string_view text) {
    std::string out;
    iconv_t converter = iconv_open("CP936", "UTF-8");
    if (converter == iconv_t(-1)) throw std::runtime_error("this system can't write code page 936");
    auto* in = const_cast<char*>(text.data());
    for (size_t left = text.size(); left;) {
        char piece[256], *to = piece;
        size_t room = sizeof piece;
        bool whole = iconv(converter, &in, &left, &to, &room) != size_t(-1);
        out.append(piece, to);
        if (whole || errno == E2BIG) continue;
        out += '?';                                     // a character that the code page lacks
        do ++in, --left;
        while (left && (*in & 0xC0) == 0x80);
    }
    iconv_close(converter);
    return out;
}
}

Md5::Md5() : state(EVP_MD_CTX_new(), [](void* state) { EVP_MD_CTX_free(static_cast<EVP_MD_CTX*>(state)); }) {
    EVP_DigestInit_ex(context(state), EVP_md5(), nullptr);
}
void Md5::add(std::string_view bytes) { EVP_DigestUpdate(context(state), bytes.data(), bytes.size()); }
std::string Md5::digits() {
    unsigned char digest[16];
    EVP_DigestFinal_ex(context(state), digest, nullptr);
    std::string out;
    for (int byte : digest)
        for (int digit : {byte >> 4, byte & 15}) out += "0123456789abcdef"[digit];
    return out;
}

std::string GetMD5WithString(std::string_view bytes) {
    Md5 md5;
    md5.add(bytes);
    return md5.digits();
}

std::string Md5file(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    Md5 md5;
    char piece[1 << 16];
    while (in.read(piece, sizeof piece) || in.gcount()) md5.add({piece, size_t(in.gcount())});
    if (!in.eof()) throw std::runtime_error(file.string() + " can't be read");
    return md5.digits();
}

bool IsPassword(std::string_view text) { return std::ranges::count(codePage936(text), '?') == std::ranges::count(text, '?'); }
std::string EncryptData(std::string_view password) { return GetMD5WithString(codePage936(password)); }

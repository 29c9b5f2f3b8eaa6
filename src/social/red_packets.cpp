// Red packets: opened from the chat, and sent from the bag.
#include "social/red_packets.hpp"

#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"

namespace {
Currency paidIn(const RedPacket::Reply& packet) { return packet.currency == 1 ? Currency::spiritStones : Currency::coins; }

Text GetTypeStr(u8 marks) {
    Text all;
    if (marks & RedPacket::fastest) all += {"，速度最快", ", Fastest"};
    if (marks & RedPacket::best) all += {"，手气最佳", ", Best Luck"};
    if (marks & RedPacket::worst) all += {"，手气最差", ", Worst Luck"};
    return all;
}

struct TakenPackets { std::set<std::string> numbers = {}; };         // a share counts once, however often a slow server was asked

class HongBaoLayer : public GameBase {
public:
    explicit HongBaoLayer(RedPacket::Reply reply) : packet(std::move(reply)) {
        elements.Plain({"拆红包", "Open Red Packet"}, [this] { return take(); }).When([this] { return !isOpen(); });
        shares = &elements.List({"红包", "Red Packet"}, [this] { return told(); }, &Text::zh, [](auto& line) { return line; }, [](auto& line) { PlayTextSound(line); })
                      .When([this] { return isOpen(); });
    }

private:
    RedPacket::Reply packet;
    ScreenElement* shares;

    bool isOpen() const { return packet.own || packet.taken >= packet.shares; }
    std::vector<Text> told() const {
        std::vector<Text> all{Text{"{0}{1}红包，共{2}份，已拆开{3}份，剩余{4}份", "A red packet of {0} {1}, {3} of {2} shares opened"}(
            packet.money, NameOf(paidIn(packet)), packet.shares, packet.taken, std::max(0, packet.shares - packet.taken))};
        if (packet.own) all.push_back(Text{"你拆到的金额：{0}", "You got {1}"}(packet.own, Money(paidIn(packet), packet.own)) + GetTypeStr(packet.marks));
        for (auto& [money, marks, name] : packet.all) all.push_back(Text{"{0}拆到了{1}", "{0} got {1}"}(name, Money(paidIn(packet), money)) + GetTypeStr(marks));
        return all;
    }

    Routine take() {
        packet = co_await net().ask<RedPacket>({packet.number, 1}, [book = Booking()](auto& packet) {
            if (home<TakenPackets>().numbers.insert(packet.number).second) book(paidIn(packet), packet.own);
            return packet;
        });
        PlayAudio(packet.own ? "Sound/Game/EnvelopeSucess" : "Sound/Game/EnvelopeFailure");
        if (isOpen()) focus.JumpToLayer(*shares, 0, false);
        if (!packet.own) co_return Msg({"很遗憾，红包被抢光了", "Too late, nothing is left"});
        Msg(Text{"恭喜你抢到了{0}", "You got {0}!"}(Money(paidIn(packet), packet.own)), {.isGain = true});
    }
};

class ChatHongbao : public GameBase {
public:
    explicit ChatHongbao(int item) {
        holdsWork = true;
        if (item == idiomPacket) {
            elements.Plain({"请输入一个四字成语", "Enter a four-character idiom"});
            elements.Input({"成语", "Idiom"}, words);
            elements.Button({"确定发送", "Confirm Send"}, [this] { return SendCYJLHongbao(); });
            return;
        }
        elements.Plain({"请输入口令，限制3到10个字", "Enter the password, 3 to 10 characters"});
        elements.Input({"口令", "Password"}, words);
        elements.Input({"遮挡字符序号", "First hidden character"}, from)
            .Detail({"从第几个字符开始遮挡，填0或不填则不遮挡", "From which character on shall the password be hidden? Nothing or 0 hides none."});
        elements.Input({"遮挡字符长度", "Hidden characters"}, length)
            .Detail({"遮挡几个字符，填0或不填则不遮挡", "How many characters shall be hidden? Nothing or 0 hides none."});
        elements.Button({"确定发送", "Confirm Send"}, [this] { return SendCipherHongbao(); });
    }

private:
    Entry words, from{.limit = 3, .digits = true}, length{.limit = 3, .digits = true};

    Routine SendCipherHongbao() {
        int start = wholeNumber<u8>(from.text).value_or(0), masked = wholeNumber<u8>(length.text).value_or(0);
        co_await RefuseIf(PasswordRefusal(words.text, start, masked));
        bool isMasked = start && masked;
        co_await send({passwordPacket, SendRedPacket::password, words.text, u8(isMasked ? start - 1 : 0), u8(isMasked ? masked : 0)});
    }
    Routine SendCYJLHongbao() {
        if (::length(words.text) != 4) co_await Refuse({"请输入合理的四字成语", "That isn't a four-character idiom"});
        co_await send({idiomPacket, SendRedPacket::idiom, words.text, 0, 0});
    }
    Routine send(SendRedPacket::Request packet) {
        co_await net().ask<SendRedPacket>(packet);
        leave();
        Msg({"发送红包成功", "Red packet sent"});
    }
};
}

Text PasswordRefusal(const std::string& password, int maskFrom, int masked) {
    int all = length(password);
    if (all < 3 || all > 10) return {"请输入合理的口令，限制3到10字", "A password has 3 to 10 characters"};
    for (auto sign : {"*", ","})
        if (password.find(sign) != password.npos) return Text{"口令中不能含有符号{0}", "The password can't contain {0}"}(sign);
    if (maskFrom > all) return Text{"请输入合理的遮挡字符起始位置，限制{0}以内", "Only characters up to {0} can be the first"}(all);
    if (masked > all / 2) return Text{"请输入合理的遮挡字符长度，限制{0}以内", "Only {0} characters can be hidden"}(all / 2);
    return {};
}

void redPackets(Feature& f) {
    f.screen<HongBaoLayer, RedPacket>("HongBao");
    f.screen<ChatHongbao>("ChatHongbao");
    f.door("GetHongBaoMoney", [](const std::string& number) { open("HongBao", number, 0); });
    f.on<SendRedPacket>([](auto& left) { home<Bag>().SetBagItemNum({{"", left.item, left.free, left.limited}}); });
}

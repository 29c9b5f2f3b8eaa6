#include "client.hpp"

#include <gtest/gtest.h>

namespace {
struct Form : GameBase {
    Form() {
        elements.Input("name", name);
        elements.Input("password", password);
        elements.Input("number", number);
    }
    Entry name{.limit = 4}, password{.hidden = true}, number{.text = "12", .digits = true};
};
}

TEST(Typing, IsHeardButForPasswords) {
    Client client;
    auto& form = screens().LoadScene<Form>();
    EXPECT_EQ(client.heard("key Up\ntype a\ntype bc\nkey Backspace\ntype 墨川x\nkey Backspace\nkey Return"),
        "Typing\na\nbc\nc\n墨川, At most 4 characters\n川\nname Input box, typed: ab墨, click to type\n");
    EXPECT_EQ(form.name.text, "ab墨");
    EXPECT_EQ(client.heard("key Right\nkey Up\ntype secret\nkey Backspace\nkey Return"),
        "password Input box, click to type\nTyping\npassword Input box, 5 characters typed, click to type\n");
    EXPECT_EQ(form.password.text, "secre");
    EXPECT_EQ(client.heard("key Right\nkey Up\ntype 3x4\nkey Escape"),
        "number Input box, typed: 12, click to type\nTyping, 12\n34, Digits only\nnumber Input box, typed: 34, click to type\n");
    EXPECT_EQ(form.number.text, "34");
    platform().copy("5\n6");
    EXPECT_EQ(client.heard("key Up\nkey Ctrl+V\nkey Return"), "Typing, 34\n56, Digits only\nnumber Input box, typed: 56, click to type\n");
}

TEST(Typing, AnswersTheKeysThatFieldsHaveElsewhere) {
    Client client;
    auto& form = screens().LoadScene<Form>();
    EXPECT_EQ(client.heard("key Up\ntype a\nkey Tab\ntype secret\nkey Tab\nkey Shift+Tab"),
        "Typing\na\npassword, typing\nnumber, typing, 12\npassword, typing\n");
    EXPECT_EQ(form.name.text + form.password.text, "asecret");
    EXPECT_EQ(client.heard("key Tab\nkey Ctrl+A\nkey Ctrl+C\nkey Ctrl+X\nkey Ctrl+V\nkey Home\nkey Ctrl+A\nkey Delete"),
        "number, typing, 12\nAll selected\nCopied\nCut\n12\n1\nAll selected\n12\n");
    for (auto* key : {"Delete", "Backspace", "Insert", "Ctrl+Z", "Ctrl+C", "Ctrl+Backspace", "Ctrl+Left", "End", "Ctrl+M", "Alt+Y"}) {
        client.heard(std::string("key ") + key);
        client.out.str("");
        client.script.line(std::string("key ") + key);
        EXPECT_NE(client.out.str(), "") << key;
    }
    EXPECT_TRUE(screens().find("TtsSetting"));
}

TEST(Typing, TheCursorGoesWhereSomethingIsToBeMended) {
    Client client;
    auto& form = screens().LoadScene<Form>();
    EXPECT_EQ(client.heard("key Up\ntype a墨c\nkey Left\nkey Left\nkey Backspace\ntype 川\nkey Delete\nkey End\nkey Home\nkey Left\nkey Return"),
        "Typing\na墨c\nc\n墨\na\n川\n墨\nEnd\n川\n川\nname Input box, typed: 川c, click to type\n");
    form.password.text = "secret";
    EXPECT_EQ(client.heard("key Right\nkey Up\nkey Left\nkey Left\nkey End\nkey Left\ntype x\nkey Return"),
        "password Input box, 6 characters typed, click to type\nTyping\nEnd\npassword Input box, 7 characters typed, click to type\n");
    EXPECT_EQ(form.password.text, "secrext");
    form.number.digits = false;
    form.number.text = "from the moor";
    EXPECT_EQ(client.heard("key Right\nkey Up\nkey Ctrl+Left\nkey Ctrl+Left\nkey Ctrl+Right\nkey Ctrl+Right"),
        "number Input box, typed: from the moor, click to type\nTyping, from the moor\nmoor\nthe \nmoor\nEnd\n");
    form.number.text.clear();                           // sent meanwhile
    EXPECT_EQ(client.heard("type x"), "x\n");
}

TEST(Typing, EndsWithItsScreenWhoeverClosesIt) {
    Client client;
    client.heard("open Login\nkey PageUp");
    screens().LoadScene<Form>();
    client.heard("key Up\ntype a");
    screens().closeAll({"Login"});                      // as a lost connection does
    EXPECT_EQ(client.heard("key Right"), "Password Input box, click to type\n");
    client.heard("key Up");
    open("Help");
    EXPECT_EQ(client.heard("key Right"), "Walking and Directions\n");
}

TEST(Typing, AnInputMethodIsHeardLetterByLetter) {
    Client client;
    auto& form = screens().LoadScene<Form>();
    client.script.line("key Up");
    const Input steps[] = {{.composed = "n"}, {.composed = "ni"}, {.composed = "n"}, {.composed = "你"}, {.composed = "你们"},
        {.keys = {"Return"}},                           // belongs to the input method
        {.typed = "你们", .composed = ""}};
    client.out.str("");
    for (auto& step : steps) client.game.Update(step);
    EXPECT_EQ(client.out.str(), "0.022 say 0 n\n0.022 say 0 i\n0.022 say 0 i\n0.022 say 0 你\n0.022 say 0 们\n0.022 say 0 你们\n");
    EXPECT_EQ(form.name.text, "你们");
}

TEST(Typing, APasswordTakesWhatKeysWriteAndTellsWhatCantBeSeen) {
    const struct {
        Input input;
        const char *heard, *text;
    } cases[] = {
        {{.composed = "n"}, "A password takes the keys alone. Switch the input method off first", ""},
        {{.typed = "！"}, "A password takes the keys alone. Switch the input method off first", ""},
        {{.typed = "é€"}, "", "é€"},                    // some keyboards have them
        {{.typed = "a"}, "", "a"},
        {{.typed = "A", .capitals = true}, "Caps Lock is on", "A"},
        {{.typed = "7", .capitals = true}, "", "7"},
    };
    for (auto& [input, heard, text] : cases) {
        Client client;
        auto& form = screens().LoadScene<Form>();
        client.heard("key Right\nkey Up");
        client.out.str("");
        client.game.Update(input);
        client.game.Update({});
        EXPECT_EQ(client.out.str().find(" say 0 ") != std::string::npos, *heard != 0) << input.typed;
        EXPECT_NE(client.out.str().find(heard), std::string::npos) << client.out.str();
        EXPECT_EQ(form.password.text, text);
    }
}

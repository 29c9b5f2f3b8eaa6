#pragma once
#include "net/http.hpp"

// Asks the service that keeps accounts. Refused or out of reach, the player hears why and the routine ends here. What is sent is
// secret: it leaves over https only, or to this machine.
Routine AskAccounts(std::string path, Http::Fields fields);

// Is there such a service for the server that is chosen? The practice world keeps the accounts of its own.
bool HasAccounts();
void noAccounts();                                      // says that there is none

// What that service answers in the practice world: nothing is done where a Refusal is thrown.
class Feature;
void answerAccounts(Feature& f, const std::string& path, std::function<void(std::map<std::string, std::string>& fields)> step);

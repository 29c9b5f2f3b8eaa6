#pragma once

struct Abroad { bool isThere = false; };                // a practice role: on the server that all zones share

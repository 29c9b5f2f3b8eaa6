#pragma once

void MoveOthers();                              // for one tick; one hears the steps of the nearest, and whom one runs into

#pragma once

/// Waits until no other thread of the process has anything to compute, but at most 20 ms.
///
/// The frames of a test advance the game's clock without taking that time. On a busy machine, seconds of the game would
/// pass before a worker has read a small file. With this wait before each frame, a test sees what it sees on an idle
/// one. A thread that waits for the network or sleeps does not delay it. It allocates nothing.
void LetWorkersFinish();

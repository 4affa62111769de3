#pragma once

/// Loads what the client shows until a game takes over: an evening at a lake, drawn with everything that the layer
/// beneath offers. The line of text and the moon come from the content folder.
void LoadFirstScene();
